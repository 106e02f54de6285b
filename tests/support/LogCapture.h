#pragma once

#include <mutex>
#include <string>
#include <utility>

#include "platform/infra/Log.h"

// Collects what is logged while it lives, at every level up to `level`.
class LogCapture {
  public:
    explicit LogCapture(int level = Norvale::Infra::logLevelWarn) {
        Norvale::Infra::setPrintOptions({.noTimeStamp = true, .noColor = true});
        Norvale::Infra::setPrintLogLevel(level);
        take();
        Norvale::Infra::setLogPrinter(&LogCapture::add);
    }
    ~LogCapture() {
        Norvale::Infra::setLogPrinter({});
        Norvale::Infra::setPrintLogLevel(Norvale::Infra::logLevelWarn);
        Norvale::Infra::setPrintOptions({});
    }
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;

    // What came since the last call.
    std::string take() {
        std::lock_guard lock(record().mutex);
        return std::exchange(record().text, {});
    }
    bool has(const std::string& part) {
        std::lock_guard lock(record().mutex);
        return record().text.find(part) != std::string::npos;
    }

  private:
    // Outlives every capture: a thread that prints while one ends still adds its piece.
    struct Record {
        std::mutex mutex;
        std::string text;
    };
    static Record& record() {
        static Record& record = *new Record;
        return record;
    }
    static void add(const char* piece) {
        std::lock_guard lock(record().mutex);
        record().text += piece;
    }
};
