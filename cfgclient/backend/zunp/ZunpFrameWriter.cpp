#include "cfgclient/backend/zunp/ZunpFrameWriter.h"

#include <ctime>
#include <new>

#include "cfgclient/backend/zunp/ZunpFrame.h"

namespace opt_net {
namespace {

constexpr size_t kPadding = 64;

}  // namespace

ZunpFrameWriter::ZunpFrameWriter() {
    constexpr unsigned kSeedFactor = 2654435761u;
    srand(static_cast<unsigned>(time(nullptr)) * kSeedFactor);
    if (deflateInit(&m_zlib, Z_DEFAULT_COMPRESSION) != Z_OK) throw std::bad_alloc();
}

ZunpFrameWriter::~ZunpFrameWriter() {
    deflateEnd(&m_zlib);
}

bool ZunpFrameWriter::beginMessage(const char* data, size_t length) {
    ZunpMsgHeader header;
    if (length < sizeof header) return false;
    memcpy(&header, data, sizeof header);
    // Signed: the total of an unknown command is -1.
    if (static_cast<int64_t>(length) > static_cast<int64_t>(header.total)) return false;
    if (header.kind == ZUNP_KIND_REQUEST) header.sequence = m_sequence++;
    m_header = header;
    m_total = header.total;
    m_written = 0;
    return true;
}

size_t ZunpFrameWriter::compressPiece(std::string_view header, std::string_view rest, char* out,
                                      size_t room) {
    auto feed = [this](std::string_view bytes, int flush) {
        m_zlib.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
        m_zlib.avail_in = static_cast<uInt>(bytes.size());
        return deflate(&m_zlib, flush);
    };
    deflateReset(&m_zlib);
    m_zlib.next_out = reinterpret_cast<Bytef*>(out);
    m_zlib.avail_out = static_cast<uInt>(room);
    if (!header.empty() && feed(header, Z_NO_FLUSH) != Z_OK) return 0;
    return feed(rest, Z_FINISH) == Z_STREAM_END ? m_zlib.total_out : 0;
}

int ZunpFrameWriter::WriteChunk(const void* data, size_t length) {
    std::string_view piece(static_cast<const char*>(data), length);
    if (m_written == m_total) {
        if (!beginMessage(piece.data(), length)) return -1;
    } else if (length > m_total - m_written) {
        return -1;
    }

    const bool first = m_written == 0;
    std::string_view header;
    if (first) {  // the stamped copy goes out in place of the caller's header
        header = {reinterpret_cast<const char*>(&m_header), sizeof m_header};
        piece.remove_prefix(sizeof m_header);
    }
    m_output.clear();
    const size_t room = compressBound(length);
    char* frame = m_output.extend(sizeof(ZunpFrameHeader) + room + kPadding);
    char* payload = frame + sizeof(ZunpFrameHeader);
    const size_t compressed = compressPiece(header, piece, payload, room);
    if (compressed == 0) {
        m_output.clear();
        m_total = m_written = 0;
        return -1;
    }

    const size_t padded = (compressed + kPadding) / kPadding * kPadding;
    memset(payload + compressed, 0, padded - compressed);
    m_output.dropBack(room + kPadding - padded);

    m_written += length;
    ZunpFrameHeader frameHeader{
        .random = {},
        .padded = static_cast<uint32_t>(padded),
        .compressed = static_cast<uint32_t>(compressed),
        .raw = static_cast<uint32_t>(length),
        .flags = ZUNP_FRAME_ZLIB | (first ? ZUNP_FRAME_FIRST : 0u) |
                 (m_written == m_total ? ZUNP_FRAME_LAST : 0u),
    };
    MaskFrameHeader(frameHeader);
    memcpy(frame, &frameHeader, sizeof frameHeader);
    return 0;
}

}  // namespace opt_net
