#pragma once

#include <string>

#include "media/avsplit/io/FileManipulate.h"
#include "platform/infra/File.h"

namespace Norvale::Avsplit {

// A local file.
class CSPFile : public IFileManipulate {
  public:
    bool OpenFile(const char* name, OPEN_MODE mode) override;
    bool CloseFile() override;
    bool IsOpen() override { return m_cFile.isOpen(); }
    long WriteFile(const char* data, long length) override;
    long ReadFile(void* buffer, long length) override;
    long GetSize() override;
    bool SetPos(long position, MOVE_MODE from) override;
    const char* GetFileName() override { return m_szFileName.c_str(); }

  private:
    std::string m_szFileName;
    Infra::CLfsFile m_cFile;
};

}  // namespace Norvale::Avsplit
