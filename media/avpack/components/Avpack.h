#pragma once

#include <vector>

#include "media/avpack/core/Package.h"
#include "media/avpack/include/AvpackComponents.h"

namespace Norvale::Avpack {

class CRtpPacket;

// The stream writers as a component. Used by one thread at a time.
class CAvpack : public IAvpack {
  public:
    explicit CAvpack(const Infra::CString& container);  // without a writer for an unknown name
    ~CAvpack() override;

    Infra::CVersion getVersion() override;
    bool inputFrame(const void* data, unsigned length, const AttrMap& frame) override;
    bool getPacket(Memory::TSharedPtr<IAvpackData>& piece) override;
    bool inputFrameEx(const void* data, unsigned length, const AttrMap& frame,
                      Memory::CPacket& packet) override;
    bool setParam(const Infra::CString& key, int64_t value) override;
    bool getParam(const Infra::CString& key, int64_t& value) override;
    bool setExtInfo(const Infra::CString& key, const void* data, unsigned length) override;
    bool getExtInfo(const Infra::CString& key, Memory::TSharedPtr<IAvpackData>& data) override;

    class CFactory : public IFactory {
      public:
        CFactory() { registerFactory("Avpack"); }
        ~CFactory() override { unregisterFactory("Avpack"); }
        const char* clsid() override { return "Local"; }
        IAvpack* create(const Infra::CString& container) override { return new CAvpack(container); }
    };

  private:
    static void StreamDataCB(SGOutputData* output, void* user);
    void dropPieces();
    CRtpPacket* rtp() const;  // null for the other writers

    std::unique_ptr<CPackage> m_handle;
    // What the last frame gave, and how much of it was taken. A writer may use its own buffer for
    // one piece after the other.
    std::vector<uint8_t> m_output;
    std::vector<uint32_t> m_pieces;
    size_t m_piecesTaken = 0;
    size_t m_bytesTaken = 0;
};

}  // namespace Norvale::Avpack
