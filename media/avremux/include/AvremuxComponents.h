#pragma once

#include "avremux.h"
#include "platform/component/AttrMap.h"
#include "platform/component/ComponentData.h"
#include "platform/component/Packet.h"
#include "platform/component/SharedPtr.h"
#include "platform/component/Unimplemented.h"
#include "platform/component/Unknown.h"
#include "platform/infra/Function.h"

// The media converter as components: factories "FileToFile", "StreamToFile" and "StreamToStream".
// Each is made with the name of its target in capitals or in small letters. Operations answer false
// on failure.
namespace Norvale::Avremux {

using Component::AttrMap;
using IAvremuxData = Component::IComponentData;  // bytes of the output

// Takes a file piece by piece, with "fileoffset" and "offsettype" (0 from the start, 1 from the
// current position, 2 from the end).
using Proc = Infra::TFunction2<bool, AttrMap&, IAvremuxData&>;
// Told of an error, an SCERR_ code, on the thread that converts.
using ExceptionProc = Infra::TFunction1<bool, int>;

// To files: "ASF", "FLV", "MP4", "MP4NOSEEK", "MP464", "MOV", "MOV64", "AVI", "NAV" or "WAV". With
// a Proc, all of them but "NAV".
//
// setParam knows "preheaderlen", before open: what an MP4 file keeps free for its index, which then
// stands in front; and "convertmode", after open: 1 lets an MP4 target begin another file when the
// pictures' format changes. getParam knows "filecount", after close: how many MP4 files there are.
// setExtInfo knows "encryptkey_aes", the key of encrypted frames.
//
// getbackup gives the index of an MP4 target as it stands, to save a file whose writing breaks off,
// with "seekpos" and "seektype" of its place. It is good until the next one, or close.

// Converts a whole file on a thread of its own:
//     open, startTransform, getProcess until it says 100, close
// The procedures run on that thread, and must neither open, close nor destroy the component.
class IFileToFile : public Component::IUnknown {
  public:
    // The source is converted as long as it is now. False also when both are the same file.
    virtual bool open(const char* /*src*/, const char* /*dst*/) {
        return Component::unimplemented();
    }
    virtual bool startTransform(ExceptionProc) { return Component::unimplemented(); }
    virtual bool getProcess(uint32_t& /*percent*/) { return Component::unimplemented(); }
    // Ends the conversion where it is. Another open does so too.
    virtual bool close() { return Component::unimplemented(); }
    virtual bool setParam(const char* /*key*/, long /*value*/) {
        return Component::unimplemented();
    }
    virtual bool open(const char* /*src*/, Proc) { return Component::unimplemented(); }
    virtual bool getbackup(Memory::TSharedPtr<IAvremuxData>& /*data*/, AttrMap& /*place*/) {
        return Component::unimplemented();
    }
    virtual bool setExtInfo(const char* /*key*/, const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    virtual bool getParam(const char* /*key*/, long& /*value*/) {
        return Component::unimplemented();
    }
    COMPONENT_RESERVED_22

    class IFactory : public Component::IFactoryUnknown {
      public:
        virtual IFileToFile* create(const Infra::CString& streamType,
                                    const Infra::CString& packetType) = 0;
    };
};

// Writes what the caller puts in into a file.
class IStreamToFile : public Component::IUnknown {
  public:
    virtual bool open(const char* /*dst*/) { return Component::unimplemented(); }
    // False also while the first blocks don't tell their format yet: the caller goes on.
    virtual bool put(const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    // Completes the file; false when something of it could not be written, or nothing be read.
    virtual bool close() { return Component::unimplemented(); }
    virtual bool setParam(const char* /*key*/, long /*value*/) {
        return Component::unimplemented();
    }
    virtual bool open(Proc) { return Component::unimplemented(); }
    virtual bool getbackup(Memory::TSharedPtr<IAvremuxData>& /*data*/, AttrMap& /*place*/) {
        return Component::unimplemented();
    }
    virtual bool setExtInfo(const char* /*key*/, const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    virtual bool getParam(const char* /*key*/, long& /*value*/) {
        return Component::unimplemented();
    }
    COMPONENT_RESERVED_23

    class IFactory : public Component::IFactoryUnknown {
      public:
        virtual IStreamToFile* create(const Infra::CString& streamType,
                                      const Infra::CString& packetType) = 0;
    };
};

// Gives back as another stream what the caller puts in: "ASF", "FLV", "AVI", "NAV", "PS", "GDPS",
// "GAYSPS", "TS" or "RTP". The stream type "RTP" says that the source is RTP; others are found out.
//
// With "TS_NEW" and "PS_NEW" the caller puts one frame in and takes one packet out. These two need
// the components of the parser and of the packager.
class IStreamToStream : public Component::IUnknown {
  public:
    virtual bool put(const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    // All that has come since the last time, good until the next put; of RTP one packet.
    virtual bool get(Memory::TSharedPtr<IAvremuxData>& /*data*/) {
        return Component::unimplemented();
    }
    // "package_rtp_ssrc" and so on of an RTP target, "parser_rtp_payload_type" and so on of an RTP
    // source.
    virtual bool setParam(const char* /*key*/, long /*value*/) {
        return Component::unimplemented();
    }
    // "encryptkey_aes"; "package_rtp_extension_data" and "package_rtp_custom_data".
    virtual bool setExtInfo(const char* /*key*/, const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    virtual bool putOneFrame(const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    virtual bool getOneFrame(Memory::CPacket& /*packet*/) { return Component::unimplemented(); }
    virtual bool getParam(const char* /*key*/, long& /*value*/) {
        return Component::unimplemented();
    }
    // `length`: the room, and then what the data fills; 0 when the room is too small.
    virtual bool getExtInfo(const char* /*key*/, void* /*buffer*/, unsigned& /*length*/) {
        return Component::unimplemented();
    }
    COMPONENT_RESERVED_23

    class IFactory : public Component::IFactoryUnknown {
      public:
        virtual IStreamToStream* create(const Infra::CString& streamType,
                                        const Infra::CString& packetType) = 0;
    };
};

}  // namespace Norvale::Avremux

// Makes the factories known to the process. The host calls it once.
extern "C" SC_API void initAvremuxComponentLibrary();
