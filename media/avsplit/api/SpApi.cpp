#include <cstdint>
#include <iterator>
#include <new>

#include "media/avsplit/Formats.h"
#include "media/avsplit/api/HandleMgr.h"
#include "media/avsplit/api/ToldFrame.h"
#include "media/avsplit/io/System.h"

using namespace Norvale::Avsplit;

namespace {

int slotOf(void* handle) {
    auto value = reinterpret_cast<uintptr_t>(handle);
    return value < CHandleMgr::kSlots ? static_cast<int>(value) : 0;
}

void* handleOf(int slot) {
    return reinterpret_cast<void*>(static_cast<intptr_t>(slot));
}

// Nothing leaves the interface by an exception.
template <class Call>
void* create(Call call) try {
    return handleOf(call());
} catch (const std::exception&) {
    return nullptr;
}

// Runs `call` with the handle's parser, which cannot go away meanwhile.
template <class Parser, class Call>
int with(Parser* (CHandleMgr::*get)(int), void* handle, Call call) {
    int slot = slotOf(handle);
    Parser* parser = (g_handleMgr.*get)(slot);
    if (!parser) return SP_ERROR_INVALID_HANDLE;
    int result;
    try {
        result = call(*parser);
    } catch (const std::bad_alloc&) {
        result = SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    }
    g_handleMgr.ReleaseRefCount(slot);
    return result;
}

template <class Call>
int withStream(void* handle, Call call) {
    return with(&CHandleMgr::GetStreamAnalyzer, handle, call);
}

template <class Call>
int withFile(void* handle, Call call) {
    return with(&CHandleMgr::GetFileAnalyzer, handle, call);
}

struct RtpParameter {
    const char* key;
    uint32_t SP_RTP_PARSER_PARAM::*field;
};
constexpr RtpParameter kRtpParameters[] = {
    {"rtp_payload_type", &SP_RTP_PARSER_PARAM::payload_type},
    {"rtp_encode_type", &SP_RTP_PARSER_PARAM::encode_type},
    {"rtp_audio_sample", &SP_RTP_PARSER_PARAM::audio_sample_rate},
    {"rtp_audio_channels", &SP_RTP_PARSER_PARAM::audio_channels},
    {"rtp_channel_count", &SP_RTP_PARSER_PARAM::channel_count},
    {"rtp_channel_id", &SP_RTP_PARSER_PARAM::channel_id},
    {"rtp_discard_flag", &SP_RTP_PARSER_PARAM::discard_flag},
};

constexpr const char* kErrorTexts[] = {
    "Success!",
    "Invalid handle!",
    "File type no supported!",
    "Stream type no supported!",
    "Create thread failed!",
    "Close thread failed!",
    "Null parameters",
    "Index out of range",
    "File size is 0",
    "File bad formatted!",
    "File read error!",
    "File open error!",
    "Buffer inside dll is overflow!",
    "System is out of memory!",
    "list is empty",
    "IVS version is wrong!",
};

}  // namespace

int SP_LoadLibrary(SP_INIT_INFO* initInfo) {
    if (initInfo) CSPSystem::SetModuleHandle(initInfo->moduleHandle);
    return SP_SUCCESS;
}

int SP_ReleaseLibrary() {
    return SP_SUCCESS;
}

void* SP_CreateAvsplit(int nBufferSize) {
    return create([&] { return g_handleMgr.CreateStreamAnalyzer(nBufferSize); });
}

void* SP_CreateAvsplitEx(int nType, int nBufferSize) {
    return create([&] { return g_handleMgr.CreateStreamAnalyzer(nType, nBufferSize); });
}

void* SP_CreateFileParser(const char* file, fFileIndex fileIndex, void* userData) {
    return create([&] { return g_handleMgr.CreateFileAnalyzer(file, fileIndex, userData); });
}

void* SP_CreateFileParserEx(int nType, const char* file, fFileIndex fileIndex, void* userData) {
    return create([&] { return g_handleMgr.CreateFileAnalyzer(nType, file, fileIndex, userData); });
}

void* SP_CreateSliceParser(const char* file, fFileIndex fileIndex, void* userData,
                           int64_t sliceoffset, int64_t slicesize) {
    return create([&] {
        return g_handleMgr.CreateSliceAnalyzer(file, fileIndex, userData, sliceoffset, slicesize);
    });
}

int SP_Destroy(void* handle) {
    return g_handleMgr.DestroyAnalyzer(slotOf(handle));
}

int SP_GetLastError(void* handle) {
    return g_handleMgr.GetLastError(slotOf(handle));
}

int SP_ParseData(void* handle, unsigned char* stream, int length) {
    return withStream(handle, [&](CStreamAnalyzer& p) { return p.ParseData(stream, length); });
}

int SP_GetOneFrame(void* handle, SP_FRAME_INFO* frameInfo) {
    return withStream(handle, [&](CStreamAnalyzer& p) { return p.GetOneFrame(frameInfo); });
}

int Norvale::Avsplit::SP_GetToldFrame(void* handle, SP_FRAME_INFO* frame, Told* told) {
    return withStream(handle, [&](CStreamAnalyzer& p) { return p.GetOneFrame(frame, told); });
}

int SP_GetRemainData(void* handle, unsigned char** dataPointer, int* sizePointer) {
    return withStream(
        handle, [&](CStreamAnalyzer& p) { return p.GetRemainData(dataPointer, sizePointer); });
}

int SP_ClearBuffer(void* handle) {
    return withStream(handle, [](CStreamAnalyzer& p) { return p.ClearBuffer(); });
}

int SP_FlushBuffer(void* handle) {
    return withStream(handle, [](CStreamAnalyzer& p) { return p.FlushBuffer(); });
}

int SP_GetStreamType(void* handle, int* streamType) {
    if (!streamType) return SP_ERROR_PARAMETER;
    *streamType = SP_STREAM_TYPE_UNKNOWN;
    return withStream(handle, [&](CStreamAnalyzer& p) {
        *streamType = p.GetStreamType();
        return SP_SUCCESS;
    });
}

int SP_StreamEncryptKey(void* handle, unsigned int type, unsigned char* key, int keylen) {
    return withStream(handle, [&](CStreamAnalyzer& p) { return p.SetExtInfo(type, key, keylen); });
}

int SP_GetParam(void* handle, int nParamType, void* pParam, unsigned int* nParamLength) {
    return withStream(handle, [&](CStreamAnalyzer& p) -> int {
        if (!pParam || !nParamLength) return SP_ERROR_PARAMETER;
        if (nParamType != SP_PARAM_RTPTYPE_PARSER) {
            *nParamLength = 0;
            return SP_SUCCESS;
        }
        if (*nParamLength < sizeof(SP_RTP_PARSER_PARAM)) return SP_ERROR_PARAMETER;
        auto* block = static_cast<SP_RTP_PARSER_PARAM*>(pParam);
        long value = 0;  // a key without an answer repeats the value before
        for (const RtpParameter& parameter : kRtpParameters) {
            p.GetParam(parameter.key, value);
            block->*parameter.field = static_cast<uint32_t>(value);
        }
        *nParamLength = sizeof(SP_RTP_PARSER_PARAM);
        return SP_SUCCESS;
    });
}

int SP_SetParam(void* handle, int nParamType, void* pParam, int nParamLength) {
    return withStream(handle, [&](CStreamAnalyzer& p) -> int {
        if (!pParam) return SP_ERROR_PARAMETER;
        if (nParamType != SP_PARAM_RTPTYPE_PARSER) return SP_SUCCESS;
        if (nParamLength < static_cast<int>(sizeof(SP_RTP_PARSER_PARAM))) return SP_ERROR_PARAMETER;
        const auto* block = static_cast<const SP_RTP_PARSER_PARAM*>(pParam);
        for (const RtpParameter& parameter : kRtpParameters)
            p.SetParam(parameter.key, static_cast<long>(block->*parameter.field));
        return SP_SUCCESS;
    });
}

int SP_FileEncryptKey(void* handle, unsigned int type, unsigned char* key, int keylen) {
    return withFile(handle, [&](CFileAnalyzer& p) { return p.SetExtInfo(type, key, keylen); });
}

int SP_GetProcess(void* handle, int* process) {
    return withFile(handle, [&](CFileAnalyzer& p) { return p.GetProcess(process); });
}

int SP_GetIndexCount(void* handle, int flags, int* indexCount) {
    return withFile(handle, [&](CFileAnalyzer& p) { return p.GetIndexCount(flags, indexCount); });
}

int SP_GetOneIndex(void* handle, int nIndex, SP_INDEX_INFO* indexInfo, SP_FRAME_INFO* frameInfo) {
    return withFile(handle,
                    [&](CFileAnalyzer& p) { return p.GetOneIndex(nIndex, indexInfo, frameInfo); });
}

int SP_GetAllIndex(void* handle, int flags, SP_INDEX_INFO* indexInfo, SP_FRAME_INFO* frameInfo,
                   int structCount, int* indexCount) {
    return withFile(handle, [&](CFileAnalyzer& p) {
        return p.GetAllIndex(flags, indexInfo, frameInfo, structCount, indexCount);
    });
}

int SP_GetFrameByIndex(void* handle, SP_INDEX_INFO* indexInfo, SP_FRAME_INFO* frameInfo) {
    return withFile(handle,
                    [&](CFileAnalyzer& p) { return p.GetFrameByIndex(indexInfo, frameInfo); });
}

int SP_GetParseType(int streamType, int* parseType) {
    if (!parseType) return SP_ERROR_PARAMETER;
    const Format* format = findFormat(streamType);
    *parseType = format ? format->parseType : SP_PARSE_TYPE_NOT_SUPPORT;
    return SP_SUCCESS;
}

int SP_ErrorToString(int error, const char** text) {
    if (!text) return SP_ERROR_PARAMETER;
    bool known = error >= 0 && error < static_cast<int>(std::size(kErrorTexts));
    *text = known ? kErrorTexts[error] : "Unknown error!";
    return SP_SUCCESS;
}
