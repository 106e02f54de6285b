#pragma once

#include <memory>

#include "media/avremux/core/Output.h"
#include "media/avremux/core/StreamConv.h"

namespace Norvale::Avremux {

struct Target {
    // The ways in which a conversion to it can be opened.
    enum Way { kStream = 1, kFile = 2, kProc = 4 };
    using Maker = std::unique_ptr<IStreamConv> (*)(IOutput& output, uint32_t preHeaderLen);

    SC_TYPE type;
    std::string_view streamName, fileName;  // for components; empty: not offered
    int ways;
    Maker make;
    bool streamHasEnd = false;  // SC_EndInput completes its streams too, not only its files
};

const Target* findTarget(int type);  // null for none

// The target that a component knows by a name, given all in capitals or all in small letters.
// SC_NONE for any other.
SC_TYPE streamTarget(std::string_view name);
SC_TYPE fileTarget(std::string_view name);

}  // namespace Norvale::Avremux
