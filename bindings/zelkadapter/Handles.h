#pragma once

#include <atomic>
#include <cstddef>
#include <cstring>
#include <deque>
#include <memory>
#include <mutex>
#include <string>

#include "bindings/zelkadapter/include/zelk_api.h"
#include "storage/client/include/ZelkGlobalFileSystem.h"

namespace Norvale::ZelkAdapter {

// What a handle points to. The mark tells its kind while it is in use and is 0 afterwards. Records
// are never freed, so a released handle can be recognised; they are used again, the oldest first.
template <class Content, uint32_t kMark>
class Record {
  public:
    static Record* create(Content content) {
        Pool& all = pool();
        std::lock_guard lock(all.mutex);
        Record* record;
        if (all.released.empty()) {
            record = new Record;
        } else {
            record = all.released.front();
            all.released.pop_front();
        }
        record->m_content = std::make_unique<Content>(std::move(content));
        record->m_mark = kMark;
        return record;
    }

    // The content of a handle in use, else null.
    static Content* find(void* handle) {
        auto* record = static_cast<Record*>(handle);
        return record && record->m_mark == kMark ? record->m_content.get() : nullptr;
    }

    // The content is destroyed by the caller. Null when the handle isn't in use.
    static std::unique_ptr<Content> release(void* handle) {
        auto* record = static_cast<Record*>(handle);
        uint32_t mark = kMark;
        if (!record || !record->m_mark.compare_exchange_strong(mark, 0)) return nullptr;
        std::unique_ptr<Content> content = std::move(record->m_content);
        Pool& all = pool();
        std::lock_guard lock(all.mutex);
        all.released.push_back(record);
        return content;
    }

  private:
    struct Pool {
        std::mutex mutex;
        std::deque<Record*> released;
    };
    static Pool& pool() {
        static Pool& leaked = *new Pool;
        return leaked;
    }

    std::atomic<uint32_t> m_mark{0};  // first, where callers of any kind look for it
    std::unique_ptr<Content> m_content;
};

// Passes a listener's calls to a C callback, with the handle that it was set for.
struct StateListener final : ZELK::IZELKListener {
    StateListener(ZELKHandle owner, ZELKStateCallBack proc) : handle(owner), callback(proc) {}
    void onZELKStateChanged(ZELK::CZFileSystem*, ZELK::ZELKState state) override {
        callback(handle, static_cast<int>(state));
    }
    const ZELKHandle handle;
    const ZELKStateCallBack callback;
};
struct FileListener final : ZELK::IFileListener {
    FileListener(ZELKFileHandle owner, ZELKFileStateCallBack proc)
        : handle(owner), callback(proc) {}
    void onFileStateChanged(ZELK::CFile*, ZELK::FileState state) override {
        callback(handle, static_cast<int>(state));
    }
    const ZELKFileHandle handle;
    const ZELKFileStateCallBack callback;
};

struct FileSystem {
    std::unique_ptr<ZELK::CZFileSystem> own{};  // null when a region's
    ZELK::CZFileSystem* object = nullptr;
    std::unique_ptr<StateListener> listener{};
};
struct File {
    ZELK::CFile object;
    std::unique_ptr<FileListener> listener{};
};
struct Global {
    std::unique_ptr<ZELK::CZGlobalFileSystem> object;
    bool isSingleDomain;
};

constexpr uint32_t mark(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    return a | b << 8 | c << 16 | d << 24;
}
using FileSystemRecord = Record<FileSystem, mark(1, 4, 7, 10)>;
using FileRecord = Record<File, mark(2, 5, 8, 11)>;
using BucketRecord = Record<ZELK::CBucket, mark(3, 6, 9, 12)>;
using TokenRecord = Record<ZELK::CToken, mark(13, 14, 15, 0)>;
using GlobalRecord = Record<Global, mark(17, 18, 19, 20)>;

inline FileSystem* find(ZELKHandle handle) {
    return FileSystemRecord::find(handle.record);
}
inline File* find(ZELKFileHandle handle) {
    return FileRecord::find(handle.record);
}
inline ZELK::CBucket* find(ZELKBucketHandle handle) {
    return BucketRecord::find(handle);
}
inline ZELK::CToken* find(ZELKTokenHandle handle) {
    return TokenRecord::find(handle);
}
inline Global* find(ZELKGlobalHandle handle) {
    return GlobalRecord::find(handle);
}

// The reserved bytes begin with the default region.
static_assert(offsetof(ZELKConfig, reserved) == offsetof(ZELK::Config, defaultRegion));
inline ZELK::Config configOf(const ZELKConfig& config) {
    ZELK::Config result;
    memcpy(static_cast<void*>(&result), &config, sizeof result);
    return result;
}

// With its terminator; a longer text is cut.
template <size_t kSize>
void copyText(const std::string& text, char (&field)[kSize]) {
    memset(field, 0, kSize);
    text.copy(field, kSize - 1);
}

}  // namespace Norvale::ZelkAdapter
