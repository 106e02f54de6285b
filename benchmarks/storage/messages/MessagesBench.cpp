#include <benchmark/benchmark.h>

#include <cstring>
#include <string>

#include "storage/messages/Fc2csOpenFileMessage.h"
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

void writeBlock(benchmark::State& state) {
    const std::string piece(static_cast<size_t>(state.range(0)), 'x');
    for (auto _ : state) {
        COc2dnWriteBlockMessage message;
        message.setBuffer(piece.data(), static_cast<int>(piece.size()), 0, false);
        benchmark::DoNotOptimize(message.getData());
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(writeBlock)->Arg(65536)->Arg(1 << 20);

}  // namespace
