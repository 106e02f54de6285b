#include "cfgclient/backend/zunp/ZunpFrameReader.h"

#include <algorithm>
#include <new>

namespace opt_net {

namespace {

// Peers send pieces of 32 KiB.
constexpr uint32_t kLargestFrame = 16 << 20;

}  // namespace

ZunpFrameReader::ZunpFrameReader() {
    if (inflateInit(&m_zlib) != Z_OK) throw std::bad_alloc();
}

ZunpFrameReader::~ZunpFrameReader() {
    inflateEnd(&m_zlib);
}

int ZunpFrameReader::FeedBytes(const char* data, int length, int* consumed) {
    *consumed = 0;
    int result = ZUNP_PARSE_ERROR;
    while (*consumed < length) {
        size_t taken = 0;
        result = ParseFrame(data + *consumed, static_cast<size_t>(length - *consumed), &taken);
        if (result == ZUNP_PARSE_ERROR) break;
        *consumed += static_cast<int>(taken);
        if (result == ZUNP_PARSE_COMPLETE) break;
    }
    return result;
}

int ZunpFrameReader::ParseFrame(const char* data, size_t length, size_t* consumed) {
    const size_t buffered = m_frame.size();
    auto keepAll = [&] {
        m_frame.append(data, length);
        *consumed = length;
        return ZUNP_PARSE_NEED_MORE;
    };

    ZunpFrameHeader header;
    if (buffered + length < sizeof header) return keepAll();
    const size_t old = std::min(buffered, sizeof header);
    if (old) memcpy(&header, m_frame.data(), old);
    memcpy(reinterpret_cast<char*>(&header) + old, data, sizeof header - old);
    UnmaskFrameHeader(header);
    if (header.padded < header.compressed || std::max(header.padded, header.raw) > kLargestFrame)
        return ZUNP_PARSE_ERROR;

    const size_t frameSize = sizeof header + header.padded;
    if (buffered + length < frameSize) return keepAll();
    *consumed = frameSize - buffered;
    const char* frame = data;
    if (buffered) {
        m_frame.append(data, *consumed);
        frame = m_frame.data();
    }
    const int result = decode(header, frame + sizeof header);
    m_frame.clear();
    return result;
}

int ZunpFrameReader::decode(const ZunpFrameHeader& header, const char* payload) {
    if (!(header.flags & ZUNP_FRAME_ZLIB)) return ZUNP_PARSE_ERROR;
    if (header.flags & ZUNP_FRAME_FIRST) {
        m_message.clear();
        m_received = 0;
    }

    // Handlers count in int.
    if (m_message.size() + header.raw > INT32_MAX) return ZUNP_PARSE_ERROR;
    char* piece = m_message.extend(header.raw);
    if (!decompress(header, payload, piece)) {
        m_message.dropBack(header.raw);
        return ZUNP_PARSE_ERROR;
    }

    const uint64_t before = m_received;
    m_received += header.raw;
    if (before < sizeof m_header) {
        const size_t missing = sizeof m_header - before;
        memcpy(reinterpret_cast<char*>(&m_header) + before, piece,
               std::min<size_t>(missing, header.raw));
        if (m_received < sizeof m_header) return ZUNP_PARSE_HEADER_PART;
        if (m_header.magic != kZunpMagic) return ZUNP_PARSE_ERROR;
    }
    return m_received == m_header.total ? ZUNP_PARSE_COMPLETE : ZUNP_PARSE_BODY_PART;
}

bool ZunpFrameReader::decompress(const ZunpFrameHeader& header, const char* payload, char* out) {
    inflateReset(&m_zlib);
    m_zlib.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(payload));
    m_zlib.avail_in = header.compressed;
    m_zlib.next_out = reinterpret_cast<Bytef*>(out);
    m_zlib.avail_out = header.raw;
    return inflate(&m_zlib, Z_FINISH) == Z_STREAM_END && m_zlib.avail_out == 0;
}

const ZunpMsgHeader* ZunpFrameReader::MessageHeader() const {
    return m_received >= sizeof m_header ? &m_header : nullptr;
}

int ZunpFrameReader::ConsumeMessage(size_t count) {
    if (count > m_message.size()) return -1;
    m_message.dropFront(count);
    return 0;
}

}  // namespace opt_net
