#include "storage/client/session/ZelkError.h"

#include "storage/base/infra/LastError.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

const char* getErrorMsg(int code) {
    return errorcode2msg(code);
}
int getLastError() {
    return Infra::getLastError();
}
void setError(int code) {
    Infra::setLastError(code);
}

const char* getZOSErrorMsg(int code) {
    return getErrorMsg(code);
}
int getZOSLastError() {
    return getLastError();
}
void setZOSError(int code) {
    setError(code);
}

}  // namespace Norvale::ZELK
