#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// Messages between the configuration client and the configuration agent: a header, a fixed
// body whose length depends on the command, and for file transfers the file. All integers on
// the wire are little-endian, like this machine's.
namespace opt_net {

enum ZunpCommand : int {
    ZUNP_CMD_HEARTBEAT = 2,  // login and keep-alive
    ZUNP_CMD_SEND_FILE = 7,  // push a file to the peer
    ZUNP_CMD_GET_FILE = 8,   // ask the peer for a file
    ZUNP_CMD_EXEC = 11,      // run a program on the server
};

enum ZunpKind : uint32_t { ZUNP_KIND_REPLY = 0, ZUNP_KIND_REQUEST = 1 };

constexpr uint32_t kZunpMagic = 0x504e555a;  // "ZUNP"
constexpr uint32_t kZunpVersion = 515;

struct ZunpMsgHeader {
    uint32_t randomA;
    uint32_t randomB;
    uint32_t magic;
    uint32_t version;
    uint32_t command;
    uint32_t kind;
    uint64_t total;     // bytes of the whole message, this header included
    uint32_t sequence;  // of a request: stamped by the sending writer; a reply repeats it
    uint32_t reserved[3];
};
static_assert(sizeof(ZunpMsgHeader) == 48);

// Length of a command's header and fixed body; -1 for an unknown command.
int32_t RequestLength(int32_t command);
int32_t ReplyLength(int32_t command);

void BuildRequestHeader(ZunpMsgHeader& header, int32_t command);
void BuildReplyHeader(ZunpMsgHeader& header, uint32_t kind, const ZunpMsgHeader& request);

uint32_t randomWord();

// Where the fixed bodies hold their texts and sizes, from the start of the message.
constexpr size_t kBodyOffset = sizeof(ZunpMsgHeader);
constexpr size_t kPathWidth = 1024;
constexpr size_t kStatusWidth = 64;
constexpr size_t kPushSizeOffset = kBodyOffset + kPathWidth;     // in a request of command 7
constexpr size_t kReplySizeOffset = kBodyOffset + kStatusWidth;  // in a reply of command 8

// The fixed part of a message, zero where nothing was put.
class ZunpFixedPart {
  public:
    static ZunpFixedPart request(int32_t command);
    static ZunpFixedPart reply(const ZunpMsgHeader& request);

    // A longer text is cut, so that the field always ends with a zero.
    ZunpFixedPart& putText(size_t offset, size_t width, std::string_view text);
    // Announces a file behind the fixed part.
    ZunpFixedPart& putFileSize(size_t offset, uint64_t size);

    const ZunpMsgHeader& header() const {
        return *reinterpret_cast<const ZunpMsgHeader*>(m_bytes.data());
    }
    const char* data() const { return m_bytes.data(); }
    int size() const { return static_cast<int>(m_bytes.size()); }

  private:
    explicit ZunpFixedPart(const ZunpMsgHeader& header);

    std::vector<char> m_bytes;
};

// The text of a fixed field that the peer filled, up to its zero or its end.
std::string_view fieldText(const char* field, size_t width);

}  // namespace opt_net
