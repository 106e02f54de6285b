#include "platform/infra/File.h"

#include <stdio_ext.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstring>
#include <new>
#include <string>

#include "platform/infra/Assert.h"
#include "platform/infra/FileDefaultOpt.h"
#include "platform/infra/Log.h"
#include "platform/infra/SystemCall.h"

namespace Norvale::Infra {
namespace {

constexpr uint32_t kAccessMode = 0xF;

template <class File>
const char* modeText(uint32_t flags) {
    const bool keep = flags & File::modeNoTruncate;
    switch (flags & kAccessMode) {
        case File::modeRead:
            return "rb";
        case File::modeWrite:
            return keep ? "ab" : "wb";
        case File::modeReadWrite:
            if (!(flags & File::modeCreate)) return "rb+";
            return keep ? "ab+" : "wb+";
        default:
            return "";
    }
}

}  // namespace

template <class Position>
struct TFile<Position>::Internal {
    void* handle = nullptr;
    std::unique_ptr<uint8_t[]> m_buffer;  // of load
    Position length = 0;                  // 0: not known
    Position position = 0;
    IFileSystem* m_opt = FileDefaultOpt::instance();
};

template <class Position>
TFile<Position>::TFile() : m_internal(new Internal) {}

template <class Position>
TFile<Position>::~TFile() {
    TFile::unload();
}

template <class Position>
bool TFile<Position>::open(const char* name, uint32_t flags) {
    unload();
    m_internal->m_opt = findFileSystem(name);
    INFRA_ASSERT(m_internal->m_opt);
    m_internal->handle = m_internal->m_opt->fopen(name, modeText<TFile>(flags));
    if (!m_internal->handle) return false;

    m_internal->position = tell();
    m_internal->length = 0;
    FileInfo info;
    bool emptied = (flags & modeCreate) && !(flags & modeNoTruncate);
    if (!emptied && m_internal->m_opt->stat(name, info) == 0)
        m_internal->length = static_cast<Position>(info.size);
    return true;
}

template <class Position>
void TFile<Position>::close() {
    if (!m_internal->handle) return;
    m_internal->m_opt->fclose(m_internal->handle);
    *m_internal = Internal();
}

template <class Position>
uint8_t* TFile<Position>::load(const char* name) {
    INFRA_ASSERT(!m_internal->m_buffer);
    if (!open(name, modeNoTruncate)) return nullptr;
    Position length = getLength();
    if (length == 0) return nullptr;

    m_internal->m_buffer.reset(new (std::nothrow) uint8_t[length]);
    seek(0, begin);
    long done =
        m_internal->m_buffer ? read(m_internal->m_buffer.get(), static_cast<Length>(length)) : 0;
    if (done == static_cast<long>(length)) return m_internal->m_buffer.get();

    // What the system says about the descriptor may tell why.
    const int error = errno;
    std::string command =
        "ls -lh /proc/" + std::to_string(gettid()) + "/fd/" + std::to_string(descriptor());
    systemCall(command.c_str());
    if constexpr (kLarge)
        LOG_OBJECT(logLevelError, "libInfra",
                   "CLfsFile::load(): filename(%s), length(%ju), ret(%jd), %s\n", name,
                   uintmax_t{length}, intmax_t{done}, std::strerror(error));
    else
        LOG_OBJECT(logLevelError, "libInfra",
                   "CFile::load(): filename(%s), length(%d), ret(%d), %s\n", name,
                   static_cast<int>(length), static_cast<int>(done), std::strerror(error));
    unload();
    return nullptr;
}

template <class Position>
void TFile<Position>::unload() {
    close();
    m_internal->m_buffer.reset();
}

// Calls step(bytes done, bytes left) until all are done or it gets no further; the small file
// class calls it once. A call that gives nothing is logged with `verb` and `lineEnd`.
template <class Position>
template <class Step>
size_t TFile<Position>::transfer(const char* verb, const char* lineEnd, Length length, Step step) {
    const size_t total = length > 0 ? static_cast<size_t>(length) : 0;
    size_t done = 0;
    while (done < total) {
        const size_t expected = total - done;
        const size_t result = step(done, expected);
        const bool failed = result == 0 || result > expected;
        if (!failed) done += result;
        if (!kLarge) break;
        if (!failed) continue;
        LOG_OBJECT(logLevelError, "libInfra",
                   "f%s get error,total %jd has %s %jd,expected %zu return %zu%s", verb,
                   static_cast<intmax_t>(total), verb, static_cast<intmax_t>(done), expected,
                   result, lineEnd);
        break;
    }
    return done;
}

template <class Position>
long TFile<Position>::read(void* buffer, Length length) {
    if (!m_internal->handle) return -1;
    size_t done = transfer("read", "\n", length, [&](size_t at, size_t count) {
        return m_internal->m_opt->fread(static_cast<uint8_t*>(buffer) + at, 1, count,
                                        m_internal->handle);
    });
    m_internal->position += static_cast<Position>(done);
    return static_cast<long>(done);
}

template <class Position>
long TFile<Position>::write(const void* buffer, Length length) {
    if (!m_internal->handle) return -1;
    size_t done = transfer("write", "", length, [&](size_t at, size_t count) {
        return m_internal->m_opt->fwrite(static_cast<const uint8_t*>(buffer) + at, 1, count,
                                         m_internal->handle);
    });
    moveTo(tell());
    return static_cast<long>(done);
}

template <class Position>
bool TFile<Position>::flush() {
    if (!m_internal->handle) return false;
    bool done = m_internal->m_opt->fflush(m_internal->handle) == 0;
    moveTo(tell());
    return done;
}

template <class Position>
bool TFile<Position>::handOver() {
    if (!m_internal->handle || descriptor() < 0) return flush();
    return std::fflush(static_cast<FILE*>(m_internal->handle)) == 0;
}

template <class Position>
bool TFile<Position>::truncate(Position length) {
    if (!m_internal->handle || descriptor() < 0) return false;
    auto* stream = static_cast<FILE*>(m_internal->handle);
    ::__fpurge(stream);
    std::clearerr(stream);
    const bool done = ::ftruncate(descriptor(), static_cast<off_t>(length)) == 0;
    ::fseeko(stream, static_cast<off_t>(length), SEEK_SET);
    m_internal->position = tell();
    m_internal->length = length;
    return done;
}

template <class Position>
long TFile<Position>::seek(long offset, SeekPosition origin) {
    if (!m_internal->handle) return 0;
    long position = static_cast<long>(m_internal->position);
    if (origin != end && offset + (origin == current ? position : 0) == position) return position;
    int result = kLarge ? m_internal->m_opt->fseek64(m_internal->handle, offset, origin)
                        : m_internal->m_opt->fseek(m_internal->handle, offset, origin);
    if (result < 0) return 0;
    m_internal->position = tell();
    return static_cast<long>(m_internal->position);
}

template <class Position>
Position TFile<Position>::getPosition() {
    return m_internal->position;
}

template <class Position>
Position TFile<Position>::getLength() {
    if (m_internal->handle && m_internal->length == 0) {
        Position before = getPosition();
        m_internal->length = static_cast<Position>(seek(0, end));
        seek(static_cast<long>(before), begin);
    }
    return m_internal->length;
}

template <class Position>
char* TFile<Position>::gets(char* buffer, Length size) {
    if (!m_internal->handle) return nullptr;
    if (kLarge && size > INT_MAX) {
        LOG_OBJECT(logLevelError, "libInfra",
                   "Bytes need to be seeked has been over the NORVALE_MAX_INT_VALUE.\n");
        return nullptr;
    }
    int room = static_cast<int>(std::min<long>(static_cast<long>(size), INT_MAX));
    char* line = m_internal->m_opt->fgets(buffer, room, m_internal->handle);
    if (line) m_internal->position += static_cast<Position>(std::strlen(line));
    return line;
}

template <class Position>
long TFile<Position>::puts(const char* text) {
    if (!m_internal->handle) return 0;
    int result = m_internal->m_opt->fputs(text, m_internal->handle);
    moveTo(m_internal->position + static_cast<Position>(result == -1 ? 0 : std::strlen(text)));
    return result;
}

template <class Position>
bool TFile<Position>::isOpen() {
    return m_internal->handle != nullptr;
}

template <class Position>
long TFile<Position>::writev(const io_vec* buffers, int count) {
    if (!m_internal->handle) return -1;
    // The write passes the stream by: what the stream holds goes out before it, and the stream
    // learns the new position after it.
    const int file = descriptor();
    FILE* stream = file < 0 ? nullptr : static_cast<FILE*>(m_internal->handle);
    if (stream && std::fflush(stream) != 0) return -1;
    long result = m_internal->m_opt->writev(file, buffers, count);
    if (result > 0) moveTo(m_internal->position + static_cast<Position>(result));
    if (stream) ::fseeko(stream, ::lseek(file, 0, SEEK_CUR), SEEK_SET);
    return result;
}

// The file system's position, 0 when it has none.
template <class Position>
Position TFile<Position>::tell() {
    int64_t position = kLarge ? m_internal->m_opt->ftell64(m_internal->handle)
                              : m_internal->m_opt->ftell(m_internal->handle);
    return position < 0 ? 0 : static_cast<Position>(position);
}

template <class Position>
void TFile<Position>::moveTo(Position position) {
    m_internal->position = position;
    m_internal->length = std::max(m_internal->length, position);
}

// Only the default file system's handles are known to be streams; -1 for all others.
template <class Position>
int TFile<Position>::descriptor() {
    bool isStream = m_internal->m_opt == FileDefaultOpt::instance();
    return isStream ? ::fileno(static_cast<FILE*>(m_internal->handle)) : -1;
}

template <class Position>
bool TFile<Position>::stat(const char* path, FileInfo& info) {
    return findFileSystem(path)->stat(path, info) == 0;
}

template <class Position>
bool TFile<Position>::access(const char* path, int mode) {
    return findFileSystem(path)->access(path, mode) == 0;
}

template <class Position>
bool TFile<Position>::statFS(const char* path, unsigned long& userFree, unsigned long& total,
                             unsigned long& free) {
    return findFileSystem(path)->statfs(path, userFree, total, free) == 0;
}

template <class Position>
bool TFile<Position>::removeDirectory(const char* path) {
    return findFileSystem(path)->rmdir(path) == 0;
}

template <class Position>
bool TFile<Position>::makeDirectory(const char* path) {
    return findFileSystem(path)->mkdir(path) == 0;
}

template <class Position>
bool TFile<Position>::remove(const char* path) {
    return findFileSystem(path)->remove(path) == 0;
}

template <class Position>
bool TFile<Position>::rename(const char* from, const char* to) {
    return findFileSystem(from)->rename(from, to) == 0;
}

template class TFile<uint64_t>;
template class TFile<uint32_t>;

}  // namespace Norvale::Infra
