#pragma once

#include "avsplit.h"
#include "platform/component/AttrMap.h"
#include "platform/component/ComponentData.h"
#include "platform/component/SharedPtr.h"
#include "platform/component/Unimplemented.h"
#include "platform/component/Unknown.h"
#include "platform/infra/Function.h"

// The media parser as components: factories "Avsplit" and "FileParser". Frames come as attribute
// maps. Operations answer false on failure and leave a FuncResult as the thread's last error.
namespace Norvale::Avsplit {

using Component::AttrMap;
using IAvsplitData = Component::IComponentData;  // the bytes of one frame

// Cuts a stream into frames. Made with a format's name, such as "PS", or "UNKNOWN" to detect it.
class IAvsplit : public Component::IUnknown {
  public:
    virtual bool put(const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    // The next frame; false when there is none. Its bytes are good until the next put.
    virtual bool get(AttrMap& /*frame*/, Memory::TSharedPtr<IAvsplitData>& /*data*/) {
        return Component::unimplemented();
    }
    virtual bool clearBuffer() { return Component::unimplemented(); }
    virtual bool setParam(const char* /*key*/, long /*value*/) {
        return Component::unimplemented();
    }
    virtual bool getParam(const char* /*key*/, long& /*value*/) {
        return Component::unimplemented();
    }
    // "encryptkey_aes": the key of encrypted frames.
    virtual bool setExtInfo(const char* /*type*/, const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    COMPONENT_RESERVED_25

    class IFactory : public Component::IFactoryUnknown {
      public:
        virtual IAvsplit* create(const Infra::CString& type) = 0;
    };
};

// Indexes a file and reads its frames.
class IFileParser : public Component::IUnknown {
  public:
    // Told of each frame, with its place and the progress; at the end of the progress alone.
    using Proc = Infra::TFunction2<bool, AttrMap&, IAvsplitData&>;

    virtual bool open(const char* /*file*/) { return Component::unimplemented(); }
    virtual bool close() { return Component::unimplemented(); }
    virtual bool startParse(Proc) { return Component::unimplemented(); }
    virtual bool getProcess(unsigned& /*percent*/) { return Component::unimplemented(); }
    // `index` says "fileoffset" and "headerlen" of a frame, and gets the rest.
    virtual bool getFrameDataByIndexInfo(AttrMap& /*index*/,
                                         Memory::TSharedPtr<IAvsplitData>& /*data*/) {
        return Component::unimplemented();
    }
    virtual bool getFileInfo(AttrMap& /*info*/) { return Component::unimplemented(); }
    // Before startParse. "encryptkey_aes": the key of encrypted frames.
    virtual bool setExtInfo(const char* /*type*/, const void* /*data*/, unsigned /*length*/) {
        return Component::unimplemented();
    }
    COMPONENT_RESERVED_24

    class IFactory : public Component::IFactoryUnknown {
      public:
        virtual IFileParser* create(const Infra::CString& type) = 0;
    };
};

}  // namespace Norvale::Avsplit

// Makes both factories known to the process. The host calls it once.
extern "C" SP_API void initAvsplitComponentLibrary();
