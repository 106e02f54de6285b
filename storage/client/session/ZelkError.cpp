#include "storage/client/session/ZelkError.h"

#include "platform/infra/LastError.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

const char* getZOSErrorMsg(int code) {
    return errorcode2msg(code);
}

int getZOSLastError() {
    return Infra::getLastError();
}

void setZOSError(int code) {
    Infra::setLastError(code);
}

}  // namespace Norvale::ZELK
