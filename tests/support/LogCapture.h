#pragma once

#include <mutex>
#include <string>

#include "platform/infra/Log.h"

// Collects what is logged while it lives, at every level up to `level`.
class LogCapture {
  public:
    explicit LogCapture(int level = Norvale::Infra::logLevelWarn) {
        Norvale::Infra::setPrintOptions({.noTimeStamp = true, .noColor = true});
        Norvale::Infra::setPrintLogLevel(level);
        Norvale::Infra::setLogPrinter({&LogCapture::add, this});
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
        std::lock_guard lock(m_mutex);
        return std::move(m_text);
    }
    bool has(const std::string& part) {
        std::lock_guard lock(m_mutex);
        return m_text.find(part) != std::string::npos;
    }

  private:
    void add(const char* piece) {
        std::lock_guard lock(m_mutex);
        m_text += piece;
    }

    std::mutex m_mutex;
    std::string m_text;
};
