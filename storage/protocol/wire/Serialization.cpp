#include "storage/protocol/wire/Serialization.h"

#include <algorithm>

namespace Norvale::ZELK {

void Serialization::setDeserialize(const char* buf, long len) {
    m_readBuffer = buf;
    m_readLength = len;
    m_readPosition = 0;
}

bool Serialization::skip(int n) {
    if (n < 0 || m_readLength - m_readPosition < n) return false;
    m_readPosition += n;
    return true;
}

int Serialization::readBytes(void* out, long n) {
    if (!out || n < 1 || !canRead(n)) return -1;
    memcpy(out, m_readBuffer + m_readPosition, static_cast<size_t>(n));
    m_readPosition += n;
    return 0;
}

int Serialization::readData(const char** data, long& len) {
    int count = 0;
    if (!data || readInt32(&count) != 0) return -1;
    if (count < 1) {
        len = 0;
        return 0;
    }
    if (!canRead(count)) return -1;
    *data = m_readBuffer + m_readPosition;
    len = count - 1;
    m_readPosition += count;
    return 0;
}

int Serialization::readString(std::string& out) {
    const char* text = "";
    long len = 0;
    if (readData(&text, len) != 0) return -1;
    out.assign(text, static_cast<size_t>(len));
    return 0;
}

int Serialization::readString(char* buf, long bufSize, long& outLen) {
    if (!buf || bufSize < 1) return -1;
    buf[0] = 0;
    outLen = 0;
    int count = 0;
    if (readInt32(&count) != 0) return -1;
    if (count < 1) return 0;
    if (count > bufSize + 1 || !canRead(count)) {
        m_readPosition -= 4;
        outLen = count;
        return -1;
    }
    memcpy(buf, m_readBuffer + m_readPosition, static_cast<size_t>(std::min<long>(count, bufSize)));
    outLen = count - 1;
    m_readPosition += count;
    return 0;
}

int Serialization::setSerialize(long size) {
    if (size < 0) return -1;
    if (size > m_writeCapacity) {
        m_writeBuffer = newPacketBuffer(static_cast<size_t>(size));
        m_writeCapacity = size;
    }
    m_writePosition = 0;
    return 0;
}

char* Serialization::getSerialize(int& len) const {
    len = static_cast<int>(m_writePosition);
    return m_writeBuffer.get();
}

int Serialization::writeBytes(const void* data, long n) {
    if (!data || n < 0 || !canWrite(n)) return -1;
    memcpy(m_writeBuffer.get() + m_writePosition, data, static_cast<size_t>(n));
    m_writePosition += n;
    return 0;
}

int Serialization::writeString(const std::string& s) {
    if (s.size() >= INT32_MAX) return -1;
    return writeString(s.empty() ? nullptr : s.data(), static_cast<int>(s.size()));
}

int Serialization::writeString(const char* data, int len) {
    if (data && len < 0) return -1;
    long count = data ? len + 1L : 0;
    if (!canWrite(4 + count)) return -1;
    writeInt32(static_cast<int>(count));
    if (!data) return 0;
    writeBytes(data, len);
    return writeInt8(0);
}

}  // namespace Norvale::ZELK
