#pragma once

#include "media/avremux/components/FileTarget.h"
#include "platform/infra/Thread.h"

namespace Norvale::Avremux {

// The conversion runs on the thread; the caller asks for the progress and the index meanwhile.
class CFileToFile final : public FileTarget<IFileToFile>, private Infra::CThread {
  public:
    explicit CFileToFile(const Infra::CString& target)
        : FileTarget(target), CThread("FileToFileThread") {}
    ~CFileToFile() override { stopAndWait(); }

    bool open(const char* src, const char* dst) override;
    bool open(const char* src, Proc proc) override;
    bool startTransform(ExceptionProc exception) override;
    bool getProcess(uint32_t& percent) override;
    bool close() override;  // not from a procedure that the conversion calls

    class CFactory : public IFactory {
      public:
        CFactory() { registerFactory("FileToFile"); }
        ~CFactory() override { unregisterFactory("FileToFile"); }
        const char* clsid() override { return "Local"; }
        IFileToFile* create(const Infra::CString&, const Infra::CString& target) override {
            return new CFileToFile(target);
        }
    };

  private:
    static constexpr uint32_t kDone = 100;

    bool openSource(const char* src);
    void threadProc() override;
    void finish();
    void report(int error);

    Infra::CLfsFile m_srcFile;
    uint64_t m_srcFileLen = 0;
    std::atomic<uint32_t> m_process = 0;  // percent
    ExceptionProc m_exception;
    int m_errorNo = 0;  // told by the target during a block
    bool m_isWriteErrorTold = false;
};

}  // namespace Norvale::Avremux
