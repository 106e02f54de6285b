#pragma once

#include "platform/component/AttrMap.h"
#include "platform/component/ComponentData.h"
#include "platform/component/Packet.h"
#include "platform/component/SharedPtr.h"
#include "platform/component/Unimplemented.h"
#include "platform/component/Unknown.h"
#include "platform/infra/Function.h"
#include "sg_api.h"

// The media packager as components: factories "Avpack" and "FilePackage". Frames are described by
// attribute maps, as the parser's components give them. Operations answer false on failure and
// leave a FuncResult as the thread's last error.
namespace Norvale::Avpack {

using Component::AttrMap;
using IAvpackData = Component::IComponentData;  // bytes of the output

// Packages one frame at a time. Made with the name of a container in capitals or in small letters:
// "ASF", "FLV", "NAV", "RTP", "TS", "PS", "NVPS" or "GAYSPS". ASF has the kind of sound that comes
// before its first picture, or else mono PCM of 16 kHz and 16 bits.
class IAvpack : public Component::IUnknown {
  public:
    virtual bool inputFrame(const void* /*data*/, unsigned /*length*/, const AttrMap& /*frame*/) {
        return Component::unimplemented();
    }
    // The next piece of what the last frame gave; good until the next frame.
    virtual bool getPacket(Memory::TSharedPtr<IAvpackData>& /*piece*/) {
        return Component::unimplemented();
    }
    // Packages the frame into the caller's packet.
    virtual bool inputFrameEx(const void* /*data*/, unsigned /*length*/, const AttrMap& /*frame*/,
                              Memory::CPacket& /*packet*/) {
        return Component::unimplemented();
    }
    // "rtp_ssrc" and so on, of the RTP writer. Others take them without effect.
    virtual bool setParam(const Infra::CString& /*key*/, int64_t /*value*/) {
        return Component::unimplemented();
    }
    virtual bool getParam(const Infra::CString& /*key*/, int64_t& /*value*/) {
        return Component::unimplemented();
    }
    // "rtp_extension_data", and to set only "rtp_custom_data".
    virtual bool setExtInfo(const Infra::CString& /*key*/, const void* /*data*/,
                            unsigned /*length*/) {
        return Component::unimplemented();
    }
    virtual bool getExtInfo(const Infra::CString& /*key*/,
                            Memory::TSharedPtr<IAvpackData>& /*data*/) {
        return Component::unimplemented();
    }
    COMPONENT_RESERVED_24

    class IFactory : public Component::IFactoryUnknown {
      public:
        virtual IAvpack* create(const Infra::CString& container) = 0;
    };
};

// Writes a whole file. Made with the name of a format in capitals or in small letters: "MP4",
// "MP464", "MP4NOSEEK", "MOV", "MOV64", "3GP", "ASF", "MKV", "AVI", "NAV", "FLV" or "WAV".
class IFilePackage : public Component::IUnknown {
  public:
    // Takes the output piece by piece, with "fileoffset" and "offsettype" (0 from the start, 1 from
    // the current position, 2 from the end).
    using Proc = Infra::TFunction2<bool, AttrMap&, IAvpackData&>;

    virtual bool open(const char* /*file*/) { return Component::unimplemented(); }
    virtual bool inputFrame(const void* /*data*/, unsigned /*length*/, const AttrMap& /*frame*/) {
        return Component::unimplemented();
    }
    // Completes the file, also one that has filled its disk: it plays up to there, but close fails.
    virtual bool close() { return Component::unimplemented(); }
    virtual bool open(Proc) { return Component::unimplemented(); }
    // The index as it stands, to save a file whose writing breaks off, with "seekpos" and
    // "seektype" of its place. Good until the next call.
    virtual bool getbackup(Memory::TSharedPtr<IAvpackData>& /*data*/, AttrMap& /*place*/) {
        return Component::unimplemented();
    }
    COMPONENT_RESERVED_26

    class IFactory : public Component::IFactoryUnknown {
      public:
        virtual IFilePackage* create(const Infra::CString& format) = 0;
    };
};

}  // namespace Norvale::Avpack

// Makes both factories known to the process. The host calls it once.
extern "C" SG_API void initAvpackComponentLibrary();
