// A libFuzzer program over the converter; scripts/fuzz builds and runs it. The input is the target,
// a byte of settings, and the source.
#include <algorithm>
#include <memory>
#include <span>
#include <vector>

#include "media/avremux/Conversion.h"

using namespace Norvale::Avremux;

namespace {

constexpr int64_t kMostOutput = 256 << 20;  // of a few thousand bytes: that fills disks
int64_t outputSize = 0;

// Looks at all bytes, for the sanitizers.
void takePacket(unsigned char* data, int length, void*) {
    outputSize += length;
    if (outputSize > kMostOutput) __builtin_trap();
    static volatile unsigned char sum = 0;
    for (const unsigned char byte : std::span(data, static_cast<size_t>(length)))
        sum = static_cast<unsigned char>(sum ^ byte);
}
void takePiece(unsigned char* data, int length, int64_t, int64_t, void*) {
    takePacket(data, length, nullptr);
}

// Every block has an allocation of its own, which is gone before the next call.
void put(Conversion& conversion, std::span<const uint8_t> source, size_t blockSize) {
    while (!source.empty()) {
        const std::span<const uint8_t> part = source.first(std::min(blockSize, source.size()));
        const auto block = std::make_unique<uint8_t[]>(part.size());
        std::ranges::copy(part, block.get());
        conversion.InputData(block.get(), static_cast<int>(part.size()));
        source = source.subspan(part.size());
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 3) return -1;
    const Target* target = findTarget(data[0]);
    if (!target) return -1;
    enum Setting { kIsStream = 1, kSplitsFile = 2, kHasKey = 4, kKeepsIndexRoom = 8 };
    const int settings = data[1];
    const bool isStream = !(target->ways & Target::kProc) || settings & kIsStream;
    Conversion::Ptr conversion;
    if (isStream)
        Conversion::Open(target->type, takePacket, nullptr, conversion);
    else
        Conversion::OpenProc(target->type, takePiece, nullptr,
                             settings & kKeepsIndexRoom ? 10000 : 0, conversion);
    if (!conversion) return -1;
    conversion->SetConvertMode((settings & kSplitsFile) != 0);
    if (settings & kHasKey) conversion->SetEncryptKey(SP_ENCRYPT_AES, "0123456789abcdef", 16);

    outputSize = 0;
    // The parser decides about no less than 4096 bytes.
    std::vector<uint8_t> source(data + 2, data + size);
    source.resize(std::max<size_t>(source.size(), 4096));
    put(*conversion, source, size_t{100} << (settings >> 4));
    Norvale::Avpack::SGOutputData index{};
    if (conversion->GetBackup(index)) takePacket(index.data_pointer, index.data_size, nullptr);
    conversion->EndPut();
    return 0;
}
