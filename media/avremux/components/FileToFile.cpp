#include "media/avremux/components/FileToFile.h"

#include <algorithm>
#include <filesystem>
#include <utility>

namespace Norvale::Avremux {

bool CFileToFile::open(const char* src, const char* dst) {
    std::error_code notThere;
    if (!src || !dst || std::filesystem::equivalent(src, dst, notThere)) return false;
    return openSource(src) && openFile(dst);
}

bool CFileToFile::open(const char* src, Proc proc) {
    return src && !proc.empty() && openSource(src) && openProc(proc);
}

bool CFileToFile::openSource(const char* src) {
    if (m_scHandle && !close()) return false;
    if (!m_srcFile.open(src, Infra::CLfsFile::modeRead)) return false;
    m_srcFileLen = m_srcFile.getLength();
    m_process = 0;
    m_errorNo = 0;
    m_isWriteErrorTold = false;
    return true;
}

bool CFileToFile::startTransform(ExceptionProc exception) {
    if (!exception.empty()) m_exception = exception;
    if (m_scHandle)
        m_scHandle->SetExceptionCallBack(
            [](int error, void* user) { static_cast<CFileToFile*>(user)->m_errorNo = error; },
            this);
    return createThread();
}

bool CFileToFile::getProcess(uint32_t& percent) {
    percent = m_process;
    return true;
}

void CFileToFile::threadProc() {
    if (!m_scHandle) return;
    uint8_t block[10240];
    while (looping()) {
        const uint64_t left = m_srcFileLen - m_srcFile.getPosition();
        const long size = m_srcFile.read(block, std::min<uint64_t>(left, sizeof block));
        if (size <= 0) return finish();
        const int error = m_scHandle->InputData(block, static_cast<int>(size));
        report(std::exchange(m_errorNo, 0));
        report(error);
        const double done = double(m_srcFile.getPosition()) / double(m_srcFileLen);
        m_process = std::min(kDone - 1, static_cast<uint32_t>(done * kDone));
    }
}

void CFileToFile::finish() {
    if (m_srcFile.getPosition() < m_srcFileLen) report(SCERR_FileRead);
    const int result = end();
    report(std::exchange(m_errorNo, 0));
    report(result);
    m_process = kDone;
}

void CFileToFile::report(int error) {
    // While the format isn't known yet, blocks are no error.
    if (error == SCERR_NoError || error == SCERR_Param || m_exception.empty()) return;
    if (error == SCERR_FileWrite && std::exchange(m_isWriteErrorTold, true)) return;
    m_exception(error);
}

bool CFileToFile::close() {
    const bool isOwnThread = !isThreadOver() && getThreadID() == getCurrentThreadID();
    if (!m_scHandle || isOwnThread) return false;
    stopAndWait();
    if (m_process != kDone) {
        end();
        m_process = kDone;
    }
    m_scHandle.reset();
    return true;
}

}  // namespace Norvale::Avremux
