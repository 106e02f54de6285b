#include "cfgclient/backend/zunp/ZunpMessage.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdlib>
#include <cstring>

namespace opt_net {
namespace {

static_assert(std::endian::native == std::endian::little);

struct Lengths {
    int32_t request, reply;
};
constexpr Lengths kLengths[] = {
    {-1, -1},                                            // no command 0
    {560, 368},  {1072, 112}, {48, 1224},  {1072, 112},  // 1 to 4
    {1072, 112}, {1072, 112}, {1080, 112}, {1072, 120},  // 5 to 8
    {1072, 112}, {48, 112},   {2096, 120}, {56, 112},    // 9 to 12
    {120, 112},  {2096, 112}, {112, 112},                // 13 to 15
};

Lengths lengthsOf(int32_t command) {
    return kLengths[command >= 1 && command <= 15 ? command : 0];
}

ZunpMsgHeader newHeader(uint32_t command, uint32_t kind, int32_t length, uint32_t sequence) {
    ZunpMsgHeader header{};
    header.randomA = randomWord();
    header.randomB = randomWord();
    header.magic = kZunpMagic;
    header.version = kZunpVersion;
    header.command = command;
    header.kind = kind;
    header.total = static_cast<uint64_t>(int64_t{length});
    header.sequence = sequence;
    return header;
}

}  // namespace

int32_t RequestLength(int32_t command) {
    return lengthsOf(command).request;
}
int32_t ReplyLength(int32_t command) {
    return lengthsOf(command).reply;
}

uint32_t randomWord() {
    auto high = static_cast<uint32_t>(rand());
    auto low = static_cast<uint32_t>(rand());
    return (high << 16) | (low & 0xffff);
}

void BuildRequestHeader(ZunpMsgHeader& header, int32_t command) {
    header =
        newHeader(static_cast<uint32_t>(command), ZUNP_KIND_REQUEST, RequestLength(command), 0);
}

void BuildReplyHeader(ZunpMsgHeader& header, uint32_t kind, const ZunpMsgHeader& request) {
    header = newHeader(request.command, kind, ReplyLength(static_cast<int32_t>(request.command)),
                       request.sequence);
}

ZunpFixedPart::ZunpFixedPart(const ZunpMsgHeader& header) : m_bytes(header.total) {
    memcpy(m_bytes.data(), &header, sizeof header);
}

ZunpFixedPart ZunpFixedPart::request(int32_t command) {
    ZunpMsgHeader header;
    BuildRequestHeader(header, command);
    return ZunpFixedPart(header);
}

ZunpFixedPart ZunpFixedPart::reply(const ZunpMsgHeader& request) {
    ZunpMsgHeader header;
    BuildReplyHeader(header, ZUNP_KIND_REPLY, request);
    return ZunpFixedPart(header);
}

ZunpFixedPart& ZunpFixedPart::putText(size_t offset, size_t width, std::string_view text) {
    std::copy_n(text.data(), std::min(text.size(), width - 1), m_bytes.data() + offset);
    return *this;
}

ZunpFixedPart& ZunpFixedPart::putFileSize(size_t offset, uint64_t size) {
    uint64_t total = m_bytes.size() + size;
    memcpy(m_bytes.data() + offsetof(ZunpMsgHeader, total), &total, sizeof total);
    memcpy(m_bytes.data() + offset, &size, sizeof size);
    return *this;
}

std::string_view fieldText(const char* field, size_t width) {
    return {field, strnlen(field, width)};
}

}  // namespace opt_net
