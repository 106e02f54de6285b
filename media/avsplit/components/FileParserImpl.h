#pragma once

#include <string>

#include "media/avsplit/frontends/FileAnalyzer.h"
#include "media/avsplit/include/AvsplitComponents.h"

namespace Norvale::Avsplit {

// The file parser as a component. The delegate runs on the parser's thread, where the component
// must not be closed or destroyed.
class CFileParserImpl : public IFileParser {
  public:
    ~CFileParserImpl() override { close(); }

    Infra::CVersion getVersion() override;
    bool open(const char* file) override;
    bool close() override;
    bool startParse(Proc proc) override;
    bool getProcess(unsigned& percent) override;
    bool getFrameDataByIndexInfo(AttrMap& index, Memory::TSharedPtr<IAvsplitData>& data) override;
    bool getFileInfo(AttrMap& info) override;
    bool setExtInfo(const char* type, const void* data, unsigned length) override;

    class CFactory : public IFactory {
      public:
        CFactory() { registerFactory("FileParser"); }
        ~CFactory() override { unregisterFactory("FileParser"); }
        const char* clsid() override { return "Local"; }
        IFileParser* create(const Infra::CString&) override { return new CFileParserImpl; }
    };

  private:
    static int OnFileIndex(void* parser, SP_FRAME_INFO* frame, SP_INDEX_INFO* index, int progress,
                           void* user);
    int onIndex(const SP_FRAME_INFO* frame, const SP_INDEX_INFO* index, int progress);

    CFileAnalyzer m_fpParserImpl;
    std::string m_fileName;
    long m_fileSize = -1;  // -1: no file is open
    Proc m_callBackObj;
};

}  // namespace Norvale::Avsplit
