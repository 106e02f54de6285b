#pragma once

namespace Norvale::ZELK {

struct CProtocolVersion {
    static void printProtocolVersion();  // into the storage log
};

}  // namespace Norvale::ZELK
