#pragma once

#include "media/avremux/components/FileTarget.h"

namespace Norvale::Avremux {

// Used by one thread at a time.
class CStreamToFile final : public FileTarget<IStreamToFile> {
  public:
    using FileTarget::FileTarget;

    bool open(const char* dst) override {
        close();
        return openFile(dst);
    }
    bool open(Proc proc) override {
        close();
        return !proc.empty() && openProc(proc);
    }
    bool put(const void* data, unsigned length) override;
    bool close() override;

    class CFactory : public IFactory {
      public:
        CFactory() { registerFactory("StreamToFile"); }
        ~CFactory() override { unregisterFactory("StreamToFile"); }
        const char* clsid() override { return "Local"; }
        IStreamToFile* create(const Infra::CString&, const Infra::CString& target) override {
            return new CStreamToFile(target);
        }
    };
};

}  // namespace Norvale::Avremux
