#pragma once

#include "media/avsplit/frontends/StreamAnalyzer.h"
#include "media/avsplit/include/AvsplitComponents.h"

namespace Norvale::Avsplit {

// The stream parser as a component. Used by one thread at a time.
class CAvsplitImpl : public IAvsplit {
  public:
    explicit CAvsplitImpl(int streamType);  // 0: finds out the type

    Infra::CVersion getVersion() override;
    bool put(const void* data, unsigned length) override;
    bool get(AttrMap& frame, Memory::TSharedPtr<IAvsplitData>& data) override;
    bool clearBuffer() override;
    bool setParam(const char* key, long value) override;
    bool getParam(const char* key, long& value) override;
    bool setExtInfo(const char* type, const void* data, unsigned length) override;

    class CFactory : public IFactory {
      public:
        CFactory() { registerFactory("Avsplit"); }
        ~CFactory() override { unregisterFactory("Avsplit"); }
        const char* clsid() override { return "Local"; }
        IAvsplit* create(const Infra::CString& type) override;
    };

  private:
    CStreamAnalyzer m_spParserImpl;
};

}  // namespace Norvale::Avsplit
