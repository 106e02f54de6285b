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
    int ways;
    Maker make;
    bool streamHasEnd = false;  // SC_EndInput completes its streams too, not only its files
};

const Target* findTarget(int type);  // null for none

}  // namespace Norvale::Avremux
