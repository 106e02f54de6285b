#include "media/nalkit/NalWriter.h"

#include "media/common/Bytes.h"

namespace Norvale::Nalkit {

std::vector<uint8_t> H264_Parser_RBSPtoEBSP(std::span<const uint8_t> rbsp, size_t minimum) {
    std::vector<uint8_t> payload;
    payload.reserve(rbsp.size() + minimum + 2);
    int zeros = 0;
    for (uint8_t byte : rbsp) {
        if (zeros == 2 && byte <= 3) {
            payload.push_back(3);
            zeros = 0;
        }
        payload.push_back(byte);
        zeros = byte == 0 ? zeros + 1 : 0;
    }
    while (payload.size() < minimum) payload.insert(payload.end(), {0, 0, 3});
    return payload;
}

int H264_Parser_writeUnit(uint8_t header, std::span<const uint8_t> payload, uint8_t* out,
                          size_t capacity) {
    const size_t length = 5 + payload.size();
    if (length > capacity) return -1;
    out = Media::write8(Media::writeBe32(out, 1), header);
    Media::writeBytes(out, payload.data(), payload.size());
    return static_cast<int>(length);
}

}  // namespace Norvale::Nalkit
