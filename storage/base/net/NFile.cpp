#include "storage/base/net/NFile.h"

#include <algorithm>
#include <span>

#include "storage/base/net/FileThread.h"

namespace Norvale::NetFramework {

constexpr unsigned kDefaultBuffers = 4;

CNFile* CNFile::Open(long owner, const char* path, const char* mode, CNStorDev_IF* device) {
    auto file = new CNFile(owner, device ? device : new CDefaultStorDev);
    if (file->m_device->Open(path, mode) < 0) {
        file->Close();
        return nullptr;
    }
    NFile_Info info;
    file->Stat(info);
    file->SetBufferSize(CNFileBuf::kSize, kDefaultBuffers);
    return file;
}

int CNFile::SetBufferSize(unsigned size, unsigned count) {
    std::lock_guard lock(m_mutex);
    const auto inUse = [](const CNFileBuf& b) { return b.dirty || b.state != CNFileBuf::idle; };
    if (m_scheduled || std::any_of(m_buffers.begin(), m_buffers.end(), inUse)) return -1;
    if (CFileThread::GetFileThreadState() == 0 || !m_device->NeedAIO())
        count = 0;
    else if (size == 0 || count == 0)
        count = kDefaultBuffers;
    if (count != m_buffers.size()) m_buffers = std::vector<CNFileBuf>(count);
    m_nextToReuse = 0;
    return 0;
}

int CNFile::Stat(NFile_Info& info) {
    std::lock_guard lock(m_mutex);
    if (!m_info) {
        NFile_Info found;
        if (const int result = m_device->Stat(&found); result < 0) return result;
        m_info = found;
    }
    info = *m_info;
    return 0;
}

int CNFile::Read(void* buffer, unsigned length, bool& eof) {
    std::unique_lock lock(m_mutex);
    eof = false;
    if (m_readerWaits) return 0;
    if (!buffer || length == 0) {
        tell(kFailed);
        return 0;
    }
    auto to = static_cast<char*>(buffer);
    if (isDirect()) return readDirectly(to, length, eof);

    unsigned total = 0;
    while (total < length && !eof) {
        CNFileBuf* found = findReadBuffer();
        if (!found) break;
        const unsigned count = found->Read(to + total, length - total, m_offset);
        total += count;
        m_offset += count;
        eof = found->endOfFile && m_offset == found->end();
    }
    ask(lock);
    return static_cast<int>(total);
}

int CNFile::Write(const void* data, unsigned length) {
    std::unique_lock lock(m_mutex);
    if (m_writerWaits) return 0;
    if (!data || length == 0) {
        tell(kFailed);
        return 0;
    }
    auto from = static_cast<const char*>(data);
    if (isDirect()) return writeDirectly(from, length);

    unsigned total = 0;
    while (total < length) {
        CNFileBuf* found = findWriteBuffer();
        if (!found) break;
        const unsigned count = found->Write(from + total, length - total, m_offset);
        total += count;
        m_offset += count;
        if (found->isFull()) submitWrite(*found);
    }
    ask(lock);
    return static_cast<int>(total);
}

int CNFile::Seek(long offset, int origin) {
    std::unique_lock lock(m_mutex);
    if (isDirect()) return m_device->Seek(offset, origin);
    const int64_t target = origin == 1 ? m_offset + offset : offset;
    if (target < 0) return -1;
    m_offset = target;
    submitAllBuffers();
    ask(lock);
    return 0;
}

bool CNFile::Close() {
    std::unique_lock lock(m_mutex);
    if (isDirect()) {
        finish(lock);
        return true;
    }
    submitAllBuffers();
    m_closing = m_asked = true;
    ask(lock);  // the file may be gone now
    return true;
}

int CNFile::handle_close(CNetHandler* /*self*/) {
    delete this;
    return -1;
}

int CNFile::readDirectly(char* to, unsigned length, bool& eof) {
    unsigned total = 0;
    while (total < length) {
        const int count = m_device->Read(to + total, length - total);
        if (count < 0) tell(kFailed);
        eof = count == 0;
        if (count <= 0) break;
        total += static_cast<unsigned>(count);
    }
    return static_cast<int>(total);
}

int CNFile::writeDirectly(const char* from, unsigned length) {
    unsigned total = 0;
    while (total < length) {
        const int count = m_device->Write(from + total, length - total);
        if (count < 0) tell(kFailed);
        if (count <= 0) break;
        total += static_cast<unsigned>(count);
    }
    return static_cast<int>(total);
}

// A buffer with valid bytes at the offset; without one asks for them.
CNFileBuf* CNFile::findReadBuffer() {
    if (CNFileBuf* found = findBuffer(false)) return found;
    m_readerWaits = m_asked = true;
    if (CNFileBuf* taken = takeBuffer()) {
        taken->state = CNFileBuf::reading;
        m_read = taken;
    }
    return nullptr;
}

// A buffer that can take bytes at the offset; without one the writer waits.
CNFileBuf* CNFile::findWriteBuffer() {
    if (CNFileBuf* found = findBuffer(true)) return found;
    CNFileBuf* taken = takeBuffer();
    if (!taken) m_writerWaits = m_asked = true;
    for (CNFileBuf& buffer : m_buffers)
        if (buffer.state == CNFileBuf::idle) buffer.endOfFile = false;  // the file may grow
    return taken;
}

// Looks among the idle buffers. Those that would overlap with a new one at the offset are
// released, so that each byte is in one idle buffer at most.
CNFileBuf* CNFile::findBuffer(bool forWriting) {
    for (CNFileBuf& buffer : m_buffers) {
        if (buffer.state != CNFileBuf::idle || !buffer.covers(m_offset)) continue;
        if (m_offset < buffer.end()) return &buffer;
        const bool onlyTellsTheEnd = buffer.endOfFile && m_offset == buffer.begin();
        if (m_offset == buffer.end() && (forWriting || onlyTellsTheEnd)) return &buffer;
        release(buffer);
    }
    for (CNFileBuf& buffer : m_buffers)
        if (buffer.state == CNFileBuf::idle && buffer.begin() > m_offset &&
            buffer.begin() <= m_offset + CNFileBuf::kSize)
            release(buffer);
    return nullptr;
}

// A buffer for the offset: an unassigned one, else one that only repeats what the device has.
// Null when there is none; then all that is dirty is on its way to the device.
CNFileBuf* CNFile::takeBuffer() {
    CNFileBuf* taken = nullptr;
    for (CNFileBuf& buffer : m_buffers)
        if (!taken && buffer.state == CNFileBuf::idle && !buffer.isAssigned()) taken = &buffer;
    for (size_t i = 0; !taken && i < m_buffers.size(); i++) {
        CNFileBuf& buffer = m_buffers[(m_nextToReuse + i) % m_buffers.size()];
        if (buffer.state != CNFileBuf::idle || buffer.dirty) continue;
        buffer.Reset();
        taken = &buffer;
        m_nextToReuse = (m_nextToReuse + 1) % m_buffers.size();
    }
    if (taken)
        taken->Assign(m_offset);
    else
        submitAllBuffers();
    return taken;
}

void CNFile::release(CNFileBuf& buffer) {
    if (buffer.dirty)
        submitWrite(buffer);
    else
        buffer.Reset();
}

void CNFile::submitWrite(CNFileBuf& buffer) {
    buffer.state = CNFileBuf::writing;
    m_writes.push_back(&buffer);
    m_asked = true;
}

void CNFile::submitAllBuffers() {
    std::vector<CNFileBuf*> dirty;
    for (CNFileBuf& buffer : m_buffers)
        if (buffer.state == CNFileBuf::idle && buffer.dirty) dirty.push_back(&buffer);
    std::sort(dirty.begin(), dirty.end(),
              [](const CNFileBuf* a, const CNFileBuf* b) { return a->begin() < b->begin(); });
    for (CNFileBuf* buffer : dirty) submitWrite(*buffer);
}

// Ends a caller's operation: hands the file to the file threads when there is something to do.
void CNFile::ask(std::unique_lock<std::mutex>& lock) {
    if (!m_asked || m_scheduled) return;
    m_scheduled = true;
    lock.unlock();
    if (!CFileThread::RegisterEvent(*this)) handle_io();  // the threads have ended: do it here
}

void CNFile::handle_io() {
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_asked = false;
        const bool written = handleWrites(lock);
        handleRead(lock, written);
        if (!m_asked) break;
        lock.unlock();
        if (CFileThread::RegisterEvent(*this)) return;  // behind the other files
        lock.lock();
    }
    m_scheduled = false;
    if (m_closing) finish(lock);
}

// Nobody else uses the file any more; it is gone afterwards, or soon.
void CNFile::finish(std::unique_lock<std::mutex>& lock) {
    lock.unlock();
    m_device->Close();
    if (!CNetHandler::Close()) handle_close(this);  // without a pool nobody else calls it
}

// False when the device failed: the buffer stays, and is tried again with the next request.
bool CNFile::handleWrites(std::unique_lock<std::mutex>& lock) {
    while (!m_writes.empty()) {
        CNFileBuf& buffer = *m_writes.front();
        lock.unlock();
        const bool written = writeBuffer(buffer);
        lock.lock();
        if (!written) {
            m_writerWaits = false;
            tell(kFailed);
            return false;
        }
        m_writes.pop_front();
        buffer.Reset();
    }
    if (m_writerWaits) tell(kCanWrite);
    m_writerWaits = false;
    return true;
}

void CNFile::handleRead(std::unique_lock<std::mutex>& lock, bool written) {
    bool retry = written;
    if (m_read) {
        CNFileBuf& buffer = *m_read;
        lock.unlock();
        const bool read = readBuffer(buffer);
        lock.lock();
        m_read = nullptr;
        buffer.state = CNFileBuf::idle;
        if (!read) tell(kFailed);
        // Bytes that were written meanwhile are newer than those just read.
        const bool valid = read && !isOverlapped(buffer);
        if (!valid) buffer.Reset();
        if (hasBytesBehind(buffer)) buffer.endOfFile = false;
        retry = valid || (read && written);
    }
    if (m_readerWaits && retry) tell(kCanRead);
    m_readerWaits = false;
}

bool CNFile::writeBuffer(CNFileBuf& buffer) {
    if (m_device->Seek(buffer.begin(), 0) < 0) return false;
    std::span<const char> rest = buffer.bytes();
    while (!rest.empty()) {
        const int count = m_device->Write(rest.data(), static_cast<unsigned>(rest.size()));
        if (count <= 0) return false;
        rest = rest.subspan(static_cast<size_t>(count));
    }
    return true;
}

bool CNFile::readBuffer(CNFileBuf& buffer) {
    if (m_device->Seek(buffer.begin(), 0) < 0) return false;
    while (!buffer.isFull() && !buffer.endOfFile) {
        const std::span<char> room = buffer.room();
        const int count = m_device->Read(room.data(), static_cast<unsigned>(room.size()));
        if (count < 0) return false;
        buffer.fill(static_cast<unsigned>(count));
        buffer.endOfFile = count == 0;
    }
    return true;
}

bool CNFile::isOverlapped(const CNFileBuf& buffer) const {
    return std::any_of(m_buffers.begin(), m_buffers.end(), [&](const CNFileBuf& other) {
        return &other != &buffer && other.isAssigned() &&
               other.begin() < buffer.begin() + CNFileBuf::kSize &&
               buffer.begin() < other.begin() + CNFileBuf::kSize;
    });
}

bool CNFile::hasBytesBehind(const CNFileBuf& buffer) const {
    return std::any_of(m_buffers.begin(), m_buffers.end(),
                       [&](const CNFileBuf& other) { return other.end() > buffer.end(); });
}

}  // namespace Norvale::NetFramework
