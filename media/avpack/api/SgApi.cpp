#include <new>

#include "media/avpack/Formats.h"
#include "media/avpack/api/TimedInput.h"
#include "media/avpack/rtppacket/RtpParams.h"

namespace Norvale::Avpack {
namespace {

CPackage* writerOf(void* handle) {
    return static_cast<CPackage*>(handle);
}

// The writer, when the parameters of the given type are its own.
CRtpPacket* withParams(void* handle, unsigned type) {
    const bool has =
        writerOf(handle)->type() == SG_STREAM_TYPE_RTP && type == SG_RTP_PARAM_TYPE_PACKAGE;
    return has ? static_cast<CRtpPacket*>(writerOf(handle)) : nullptr;
}

// Nothing is thrown at callers, who may be written in C.
template <class Call>
int withoutThrowing(Call call) {
    try {
        return call();
    } catch (const std::bad_alloc&) {
        return SG_ERR_MEMORY_OUT;
    }
}

int input(void* handle, const SGFrameInfo* frame, std::optional<int64_t> sourceTime,
          int64_t delay) {
    if (!handle) return SG_ERR_HANDLE_EMPTY;
    if (!frame || frame->struct_size != sizeof *frame) return SG_ERR_PARAM_ERR;
    return withoutThrowing([&] { return writerOf(handle)->InputFrame(frame, sourceTime, delay); });
}

}  // namespace

void* SG_CreateHandle(unsigned int type, const SGCreateParam* param) {
    try {
        return makeWriter(type, param).release();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

int SG_DestroyHandle(void* handle) {
    if (!handle) return SG_ERR_HANDLE_EMPTY;
    delete writerOf(handle);
    return SG_ERR_NOERR;
}

int SG_CreateHeader(void* handle, const SGHeaderInfo* header) {
    if (!handle) return SG_ERR_HANDLE_EMPTY;
    CPackage& writer = *writerOf(handle);
    int failed = withoutThrowing([&] {
        int error = writer.Begin();
        return error ? error : writer.CreateHeader(header, 0);
    });
    return failed ? SG_ERR_PARAM_ERR : SG_ERR_NOERR;
}

int SG_InputFrame(void* handle, const SGFrameInfo* frame) {
    return input(handle, frame, {}, 0);
}

int SG_InputTimedFrame(void* handle, const SGFrameInfo* frame, int64_t time, int64_t delay) {
    return input(handle, frame, time, delay);
}

int SG_CreateTailer(void* handle, const SGTailerInfo* tailer) {
    if (!handle) return SG_ERR_HANDLE_EMPTY;
    CPackage& writer = *writerOf(handle);
    int failed = withoutThrowing([&] {
        int error = writer.CreateTailer(tailer, 0);
        return error ? error : writer.Deinit();
    });
    return failed ? SG_ERR_PARAM_ERR : SG_ERR_NOERR;
}

int SG_GetBackup(void* handle, SGOutputData* output) {
    if (!handle) return SG_ERR_HANDLE_EMPTY;
    if (!output) return SG_ERR_PARAM_ERR;
    return withoutThrowing([&] { return writerOf(handle)->GetFileHeader(output); });
}

int SG_GetParam(void* handle, unsigned int type, void* param, unsigned int* size) {
    if (!handle) return SG_ERR_HANDLE_EMPTY;
    if (!param || !size) return SG_ERR_PARAM_ERR;
    CRtpPacket* rtp = withParams(handle, type);
    if (rtp && *size < sizeof(SGRtpPackageParam)) return SG_ERR_PARAM_ERR;
    if (rtp) getRtpParams(*rtp, *static_cast<SGRtpPackageParam*>(param));
    *size = rtp ? sizeof(SGRtpPackageParam) : 0;
    return SG_ERR_NOERR;
}

int SG_SetParam(void* handle, unsigned int type, const void* param, unsigned int size) {
    if (!handle) return SG_ERR_HANDLE_EMPTY;
    if (!param) return SG_ERR_PARAM_ERR;
    CRtpPacket* rtp = withParams(handle, type);
    if (!rtp) return SG_ERR_NOERR;
    if (size < sizeof(SGRtpPackageParam)) return SG_ERR_PARAM_ERR;
    return withoutThrowing([&]() -> int {
        bool isSet = setRtpParams(*rtp, *static_cast<const SGRtpPackageParam*>(param));
        return isSet ? SG_ERR_NOERR : SG_ERR_PARAM_ERR;
    });
}

}  // namespace Norvale::Avpack
