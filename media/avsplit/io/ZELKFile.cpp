#include "media/avsplit/io/ZELKFile.h"

#include <algorithm>
#include <chrono>
#include <climits>
#include <thread>

#include "media/avsplit/io/System.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kFileModeRead = 1;
constexpr int kNoDataYet = 0;
constexpr int kBadHandle = -1;

constexpr auto kRetryPause = std::chrono::milliseconds(10);
constexpr auto kLongestWait = std::chrono::seconds(15);

template <class Function>
void bind(void* library, const char* name, Function*& function) {
    function = reinterpret_cast<Function*>(CSPSystem::GetProcAddress(library, name));
}

}  // namespace

bool ZelkFunctions::load() {
    void* library = CSPSystem::Load("libZelkAdapter.so");
    if (!library) return false;
    bind(library, "zelkCreate", zelkCreate);
    bind(library, "zelkClose", zelkClose);
    bind(library, "zelkOpenFile", zelkOpenFile);
    bind(library, "zelkRead", zelkRead);
    bind(library, "zelkSeek", zelkSeek);
    bind(library, "zelkTell", zelkTell);
    bind(library, "zelkCloseFile", zelkCloseFile);
    bind(library, "isZELKHandleValid", isZELKHandleValid);
    bind(library, "isZELKFileHandleValid", isZELKFileHandleValid);
    return zelkCreate != nullptr;
}

CZELKFile::CZELKFile(const URLInfo& url) {
    if (!m_zelk.load()) return;
    ZelkFunctions::Config config;
    config.address = url.strIP.c_str();
    config.port = static_cast<uint32_t>(url.nPort);
    config.userName = url.strUserName.c_str();
    config.password = url.strPassword.c_str();
    m_zelkHandle = m_zelk.zelkCreate(&config);
    m_bInited = true;
}

CZELKFile::~CZELKFile() {
    CloseFile();
    if (m_bInited && m_zelk.zelkClose && m_zelk.isZELKHandleValid &&
        m_zelk.isZELKHandleValid(m_zelkHandle) == 1)
        m_zelk.zelkClose(m_zelkHandle);
}

bool CZELKFile::OpenFile(const char* name, OPEN_MODE mode) {
    if (!m_bInited || !name || mode != READ_ONLY || !m_zelk.zelkOpenFile ||
        !m_zelk.isZELKHandleValid || m_zelk.isZELKHandleValid(m_zelkHandle) != 1)
        return false;
    CloseFile();
    m_szFileName = name;
    m_fileSize = -1;
    URLInfo url;
    if (!ParseUrl(m_szFileName, url)) return false;
    m_fileHandle = m_zelk.zelkOpenFile(m_zelkHandle, url.strFileName.c_str(), kFileModeRead);
    return IsOpen();
}

bool CZELKFile::CloseFile() {
    if (!m_bInited) return false;
    if (m_zelk.zelkCloseFile && IsOpen()) m_zelk.zelkCloseFile(m_fileHandle);
    m_fileHandle = nullptr;
    return true;
}

bool CZELKFile::IsOpen() {
    return m_bInited && m_fileHandle && m_zelk.isZELKFileHandleValid &&
           m_zelk.isZELKFileHandleValid(m_fileHandle) == 1;
}

long CZELKFile::ReadFile(void* buffer, long length) {
    if (!m_zelk.zelkRead || !IsOpen()) return 0;
    long done = 0;
    auto lastData = std::chrono::steady_clock::now();
    while (done < length) {
        auto wanted = static_cast<uint32_t>(std::min<long>(length - done, INT_MAX));
        int got = m_zelk.zelkRead(m_fileHandle, static_cast<char*>(buffer) + done, wanted);
        if (got > 0) {
            done += got;
            lastData = std::chrono::steady_clock::now();
        } else if (got == kNoDataYet) {
            if (std::chrono::steady_clock::now() - lastData >= kLongestWait) break;
            std::this_thread::sleep_for(kRetryPause);
        } else {
            if (got == kBadHandle) CloseFile();
            break;  // the end of the file or an error
        }
    }
    return done;
}

bool CZELKFile::SetPos(long position, MOVE_MODE from) {
    return m_zelk.zelkSeek && IsOpen() && m_zelk.zelkSeek(m_fileHandle, position, from) == 1;
}

long CZELKFile::GetSize() {
    if (!m_bInited || !m_zelk.zelkSeek || !m_zelk.zelkTell) return -1;
    if (m_fileSize < 0 && IsOpen()) {
        long position = m_zelk.zelkTell(m_fileHandle);
        if (!SetPos(0, SP_FILE_END)) return -1;
        m_fileSize = m_zelk.zelkTell(m_fileHandle);
        SetPos(position, SP_FILE_BEGIN);
    }
    return m_fileSize;
}

}  // namespace Norvale::Avsplit
