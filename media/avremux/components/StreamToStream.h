#pragma once

#include <vector>

#include "media/avremux/FrameConversion.h"
#include "media/avremux/components/FileTarget.h"

namespace Norvale::Avremux {

// Opened by its construction; without an opened target every operation fails. Used by one thread at
// a time.
class CStreamToStream final : public IStreamToStream {
  public:
    CStreamToStream(const Infra::CString& streamType, const Infra::CString& target);

    Infra::CVersion getVersion() override { return componentVersion(); }
    bool put(const void* data, unsigned length) override;
    bool get(Memory::TSharedPtr<IAvremuxData>& data) override;
    bool setParam(const char* key, long value) override;
    bool setExtInfo(const char* key, const void* data, unsigned length) override;
    bool putOneFrame(const void* data, unsigned length) override;
    bool getOneFrame(Memory::CPacket& packet) override;
    bool getParam(const char* key, long& value) override;
    bool getExtInfo(const char* key, void* buffer, unsigned& length) override;

    class CFactory : public IFactory {
      public:
        CFactory() { registerFactory("StreamToStream"); }
        ~CFactory() override { unregisterFactory("StreamToStream"); }
        const char* clsid() override { return "Local"; }
        IStreamToStream* create(const Infra::CString& streamType,
                                const Infra::CString& target) override {
            return new CStreamToStream(streamType, target);
        }
    };

  private:
    static void packetCallback(unsigned char* data, int length, void* user);

    const SC_TYPE m_dstType;
    // Pieces of output. RTP packets stay apart; of the other targets there is one that grows.
    std::vector<std::vector<uint8_t>> m_packets;
    size_t m_taken = 0;          // pieces that were given out
    Conversion::Ptr m_scHandle;  // one of both, or none
    FrameConversion::Ptr m_frameHandle;
};

}  // namespace Norvale::Avremux
