#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <string>

#include "storage/messages/Fc2csOpenFileMessage.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "storage/protocol/transport/ProtoParser.h"

using namespace Norvale::ZELK;

namespace {

// What the opening of a file costs here: the request is built and serialised, the response
// comes out of the parser and is read.
void openFilePair(benchmark::State& state) {
    CProtoParser::setPacketFactory(kResponse, 21006, newCResFc2csOpenFileMessage);
    CResFc2csOpenFileMessage answer;
    answer.setFileId(9);
    const char* bytes = answer.getData();
    const std::string response(bytes, answer.getDataLen());
    CProtoParser parser;

    uint32_t sequence = 0;
    for (auto _ : state) {
        TSmartObjectPtr<CFc2csOpenFileMessage> request(new CFc2csOpenFileMessage(++sequence));
        request->setBucketName("recordings");
        request->setFileName("2016/04/21/camera-0001.nvav");
        benchmark::DoNotOptimize(request->getData());

        memcpy(parser.getBuffer(), response.data(), response.size());
        parser.putDataLen(static_cast<uint32_t>(response.size()));
        auto opened = dynamic_pointer_cast<CResFc2csOpenFileMessage>(parser.getPacket());
        if (opened->getFileId() != 9) state.SkipWithError("wrong response");
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(openFilePair);

// What a piece of a block costs to send and to receive, besides the socket. The reference copies
// it once into new memory.
void copyBlock(benchmark::State& state) {
    const std::string piece(static_cast<size_t>(state.range(0)), 'x');
    for (auto _ : state) {
        auto copy = std::make_unique_for_overwrite<char[]>(piece.size());
        memcpy(copy.get(), piece.data(), piece.size());
        benchmark::DoNotOptimize(copy.get());
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(copyBlock)->Arg(65536)->Arg(1 << 20)->Arg(4 << 20);

void writeBlock(benchmark::State& state) {
    const std::string piece(static_cast<size_t>(state.range(0)), 'x');
    for (auto _ : state) {
        COc2dnWriteBlockMessage message;
        message.setBuffer(piece.data(), static_cast<int>(piece.size()), 0, false);
        benchmark::DoNotOptimize(message.getData());
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(writeBlock)->Arg(65536)->Arg(1 << 20)->Arg((4 << 20) - 100);

// The parser's buffer stands for what the socket has just filled.
void readBlock(benchmark::State& state) {
    CProtoParser::setPacketFactory(kResponse, OC2DN_READ_BLOCK_MESSAGE,
                                   newCResOc2dnReadBlockMessage);
    const std::string piece(static_cast<size_t>(state.range(0)), 'x');
    CResOc2dnReadBlockMessage answer;
    answer.setBuffer(piece.data(), static_cast<int>(piece.size()), false);
    const char* bytes = answer.getData();
    const uint32_t length = answer.getDataLen();
    CProtoParser parser;
    parser.setBufferSize(163840);
    for (auto _ : state) {
        for (uint32_t done = 0; done < length; done += parser.getLength())
            parser.parser(bytes + done, std::min(parser.getLength(), length - done));
        auto read = dynamic_pointer_cast<CResOc2dnReadBlockMessage>(parser.getPacket());
        if (read->getBufferLen() != state.range(0)) state.SkipWithError("wrong response");
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(readBlock)->Arg(65536)->Arg(1 << 20)->Arg((4 << 20) - 100);

}  // namespace
