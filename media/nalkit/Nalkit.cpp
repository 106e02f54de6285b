#include "media/nalkit/Nalkit.h"

#include <cstdio>

#include "media/nalkit/Context.h"
#include "media/nalkit/Errors.h"
#include "media/nalkit/FrameParser.h"
#include "media/nalkit/NalDecoder.h"
#include "media/nalkit/NalWriter.h"
#include "media/nalkit/RepeatPicture.h"
#include "media/nalkit/SequenceSetWriter.h"

using namespace Norvale::Nalkit;

void* H264_Parser_Open() {
    std::printf("%s, %s, %s.\n\n", __DATE__, __TIME__, H264_Parser_lib_get_version());
    std::unique_ptr<H264_PARSER_CTX> context(new (std::nothrow) H264_PARSER_CTX);
    if (!context || !context->work.reserve(H264_PARSER_CTX::kUsualBufferSize) ||
        !context->sequenceSetCopy.storage.reserve(ParameterSetCopy::kUsualSize) ||
        !context->pictureSetCopy.storage.reserve(ParameterSetCopy::kUsualSize)) {
        std::puts("H264_Stream_Open: malloc fail");
        return nullptr;
    }
    return context.release();
}

int H264_Parser_Start(void* handle, const NVSP_INPUT_PARAM* input, NVSP_FRAME_INFO* frame) {
    if (!handle || !input || !frame) {
        reportNullPointer();
        return kNothingToRead;
    }
    auto& context = *static_cast<H264_PARSER_CTX*>(handle);
    std::span<const uint8_t> stream;
    if (input->pstream && input->stream_len > 0)
        stream = {input->pstream, static_cast<size_t>(input->stream_len)};

    int result = kNothingToRead;
    size_t length = 0;
    FrameParser parser(context, stream);
    if (!input->pstream) {
        reportNullPointer();
    } else {
        // Without the memory every unit fails.
        if (!context.work.reserve(stream.size()))
            std::printf("%s:%d: realloc fail\n", __FILE__, __LINE__);
        result = parser.parse(length);
        if (result >= 0)
            context.displayOrder.add(context.activeSequenceSet,
                                     context.firstField.value_or(context.slice), parser.sawIdr());
    }

    frame->width = context.width;
    frame->height = context.height;
    frame->frame_type = parser.sawSequenceSet() ? 0 : 1;
    frame->frame_length = static_cast<int32_t>(length);
    frame->frame_rate = context.frameRate;
    frame->ref_frame_count = static_cast<int32_t>(context.activeSequenceSet.max_num_ref_frames);
    frame->picture_structure = context.slice.pictureStructure;
    frame->org_width = context.codedWidth;
    frame->org_height = context.codedHeight;
    frame->sps = context.sequenceSetCopy.storage.data();
    frame->pps = context.pictureSetCopy.storage.data();
    frame->sps_len = context.sequenceSetCopy.length;
    frame->pps_len = context.pictureSetCopy.length;
    return std::min(result, 0);
}

int H264_Parser_Display_Place(const void* handle, int64_t* place) {
    if (!handle || !place) {
        reportNullPointer();
        return -1;
    }
    const auto told = static_cast<const H264_PARSER_CTX*>(handle)->displayOrder.place();
    if (!told) return -1;
    *place = *told;
    return 0;
}

void H264_Parser_Close(void* handle) {
    if (!handle) {
        reportNullPointer();
        return;
    }
    delete static_cast<H264_PARSER_CTX*>(handle);
}

const char* H264_Parser_lib_get_version() {
    return "svn version: 37059.\nsvn path: media/nalkit";
}

int H264_Enc_Iframe(void* handle, const NVSP_INPUT_PARAM* param) {
    if (!handle || !param || !param->pstream) {
        reportNullPointer();
        return -1;
    }
    constexpr uint8_t kHeader = 3 << 5 | kNalSequenceSet;
    constexpr size_t kCapacity = 64000;
    SequenceSet& set = static_cast<H264_PARSER_CTX*>(handle)->activeSequenceSet;
    if (!set.valid) return -1;
    if (set.num_units_in_tick == 0) set.num_units_in_tick = 1;  // the stream had no timing
    const int64_t timeScale = int64_t{2} * param->frame_rate;
    if (timeScale <= 0 || timeScale > UINT32_MAX / set.num_units_in_tick) return -1;
    set.time_scale = static_cast<uint32_t>(timeScale * set.num_units_in_tick);
    try {
        BitWriter payload = H264_Parser_GenerateSeq_parameter_set_rbsp(set);
        return H264_Parser_writeUnit(kHeader, H264_Parser_RBSPtoEBSP(payload.bytes()),
                                     param->pstream, kCapacity);
    } catch (const std::bad_alloc&) {
        std::puts("AllocNALU: n->buf");
        return -1;
    }
}

int H264_Enc_Double_Frame(void* handle, uint8_t* out) {
    if (!handle || !out) {
        reportNullPointer();
        return -1;
    }
    const auto& context = *static_cast<H264_PARSER_CTX*>(handle);
    try {
        const size_t capacity = size_t{4} * context.width * context.height + 5;
        return writeRepeatPicture(context, out, capacity);
    } catch (const std::bad_alloc&) {
        std::puts("malloc_slice: StreamBuffer");
        return -1;
    }
}
