#include "media/avremux/Conversion.h"

using namespace Norvale::Avremux;

namespace {

std::atomic<bool> g_hasOpened = false;  // any conversion, in this process

// What a handle points to. Each call keeps the conversion, as its callback may close the handle.
using Held = std::shared_ptr<Conversion>;
Held conversionOf(SCHANDLE handle) {
    return *static_cast<Held*>(handle);
}

int give(int result, Conversion::Ptr conversion, SCHANDLE* handle) {
    if (result == SCERR_NoError) {
        g_hasOpened = true;
        *handle = new Held(std::move(conversion));
    }
    return result;
}

}  // namespace

bool SC_Init() {
    return true;
}

bool SC_Cleanup() {
    return true;
}

int SC_Open(SC_TYPE eSCType, pfSCPacketsCallback fSCPacketsCallback, void* lUser,
            SCHANDLE* pSCHandle) {
    if (!pSCHandle) return SCERR_Param;
    Conversion::Ptr conversion;
    const int result = Conversion::Open(eSCType, fSCPacketsCallback, lUser, conversion);
    return give(result, std::move(conversion), pSCHandle);
}

int SC_OpenFile(SC_TYPE eSCType, const char* szFileName, int nlen, SCHANDLE* pSCHandle) {
    if (nlen <= 0 || !pSCHandle) return SCERR_Param;
    Conversion::Ptr conversion;
    const int result = Conversion::OpenFile(eSCType, szFileName, 0, conversion);
    return give(result, std::move(conversion), pSCHandle);
}

int SC_InputData(SCHANDLE hSCHandle, unsigned char* pData, int iLen) {
    if (!hSCHandle) return g_hasOpened ? SCERR_Param : SCERR_ErrorOrder;
    return conversionOf(hSCHandle)->InputData(pData, iLen);
}

int SC_EndInput(SCHANDLE hSCHandle) {
    return hSCHandle ? conversionOf(hSCHandle)->EndPut() : int{SCERR_InvalidHandle};
}

int SC_Close(SCHANDLE hSCHandle) {
    if (!hSCHandle) return SCERR_InvalidHandle;
    conversionOf(hSCHandle)->Silence();
    delete static_cast<Held*>(hSCHandle);
    return SCERR_NoError;
}
