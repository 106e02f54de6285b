#include "storage/protocol/runtime/ProtocolVersion.h"

#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

void CProtocolVersion::printProtocolVersion() {
    zelkLogWarn("#%d,[libProtocol] [*] %s V%d.%03d.%04d.%04d Built in %s %s[*]\n", 0,
                "ZELK-PROTOCOL", 1, 43, 2, 18706, __DATE__, __TIME__);
}

}  // namespace Norvale::ZELK
