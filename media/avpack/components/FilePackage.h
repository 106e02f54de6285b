#pragma once

#include "media/avpack/core/Package.h"
#include "media/avpack/include/AvpackComponents.h"
#include "platform/infra/File.h"

namespace Norvale::Avpack {

// The file writers as a component: puts the output into a file, or hands it to a procedure when no
// file is open. Used by one thread at a time, but for getbackup where the writer allows it.
class CFilePackage : public IFilePackage {
  public:
    explicit CFilePackage(const Infra::CString& format);  // without a writer for an unknown name

    Infra::CVersion getVersion() override;
    bool open(const char* file) override;
    bool inputFrame(const void* data, unsigned length, const AttrMap& frame) override;
    bool close() override;
    bool open(Proc proc) override;
    bool getbackup(Memory::TSharedPtr<IAvpackData>& data, AttrMap& place) override;

    class CFactory : public IFactory {
      public:
        CFactory() { registerFactory("FilePackage"); }
        ~CFactory() override { unregisterFactory("FilePackage"); }
        const char* clsid() override { return "Local"; }
        IFilePackage* create(const Infra::CString& format) override {
            return new CFilePackage(format);
        }
    };

  private:
    static void FileDataCB(SGOutputData* output, void* user);
    void write(SGOutputData& output);
    bool begin();

    Infra::CLfsFile m_file;
    Proc m_proc;
    bool m_isOpen = false;  // a header was written, and no tailer yet
    // The file couldn't take everything. It gets no more frames, but what completes it.
    bool m_isBroken = false;
    uint64_t m_end = 0;  // of what the file has taken
    std::unique_ptr<CPackage> m_handle;
};

}  // namespace Norvale::Avpack
