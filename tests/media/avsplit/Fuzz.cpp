// A libFuzzer program over every analyzer; scripts/fuzz builds and runs it. The input is the stream
// type, a seed for the cuts (of RTP, the encoding), and the stream, which is also read as a file.
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "media/avsplit/Formats.h"
#include "media/avsplit/detection/ParserCreator.h"
#include "media/avsplit/io/FileFactory.h"
#include "tests/media/avsplit/AnyCut.h"

using namespace Norvale::Avsplit;

namespace {

// Reads every frame back as soon as it is reported.
struct ReadBack : IIndexCallBack {
    std::unique_ptr<IFileAnalyzer> analyzer;

    int OnIndex(SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override {
        SP_FRAME_INFO again = *frame;
        if (analyzer->GetFrameByIndex(index, &again) == SP_SUCCESS && again.framePointer)
            for (int i = 0; i < again.frameLen; ++i) sum += again.framePointer[i];
        return 0;
    }
    volatile unsigned char sum = 0;
};

void parseAsFile(unsigned streamType, std::span<const uint8_t> bytes) {
    int memory = memfd_create("fuzz", 0);
    if (write(memory, bytes.data(), bytes.size()) != static_cast<ssize_t>(bytes.size())) abort();
    const std::string name = "/proc/self/fd/" + std::to_string(memory);
    IFileManipPtr file = CFileFactory::createFileManipObj(name.c_str(), READ_ONLY);
    ReadBack receiver;
    receiver.analyzer = CParserCreator::CreateFileAnalyzer(streamType);
    receiver.analyzer->ParseFile(file, &receiver);
    close(memory);
}

// A recorder's frame is delivered before the next one can show that its length is wrong, so only
// whole streams give the same frames however they are cut. Frames of LVFF number their attempts.
bool dependsOnCuts(int streamType, std::span<const uint8_t> stream) {
    if (streamType == SP_STREAM_TYPE_LVFF) return true;
    // What follows the blocks of sound is told by the bytes that have come with its beginning.
    if (streamType == SP_STREAM_TYPE_AUDIO) return true;
    if (streamType < SP_STREAM_TYPE_HENGYI) return false;
    return std::ranges::any_of(
        parseInBlocks(streamType, stream, {stream.size()}),
        [](const OwnedFrame& frame) { return frame.info.errorFlags == SP_ERROR_FLAGS_LENGTH; });
}

// Every packet stands behind its length, and is a block of its own.
void receiveRtp(uint32_t encodeType, std::span<const uint8_t> packets) {
    void* parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_RTP, 0);
    SP_RTP_PARSER_PARAM param{sizeof param, encodeType, 96, 8000, 1, 1, 1, 1};
    SP_SetParam(parser, SP_PARAM_RTPTYPE_PARSER, &param, sizeof param);
    while (!packets.empty()) {
        const size_t size = std::min<size_t>(packets[0], packets.size() - 1);
        std::vector<uint8_t> packet(packets.begin() + 1,
                                    packets.begin() + 1 + static_cast<long>(size));
        SP_ParseData(parser, packet.data(), static_cast<int>(size));
        SP_FRAME_INFO frame;
        while (SP_GetOneFrame(parser, &frame) == SP_SUCCESS) own(frame);
        packets = packets.subspan(1 + size);
    }
    SP_Destroy(parser);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 3) return -1;
    const std::span<const uint8_t> stream(data + 2, size - 2);
    const Format* format = findFormat(int{data[0]});
    if (!format || !(format->make.stream || format->make.file)) return -1;
    if (data[0] == SP_STREAM_TYPE_RTP) {
        receiveRtp(data[1], stream);
        return 0;
    }
    if (format->make.file) parseAsFile(data[0], stream);
    if (!format->make.stream) return 0;
    std::string differences = differencesByCut(data[0], stream, data[1]);
    if (differences.empty() || dependsOnCuts(data[0], stream)) return 0;
    std::fputs(differences.c_str(), stderr);
    std::abort();
}
