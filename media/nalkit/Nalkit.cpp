#include "media/nalkit/Nalkit.h"

#include <cstdio>

#include "media/nalkit/Context.h"
#include "media/nalkit/Errors.h"
#include "media/nalkit/FrameParser.h"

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
