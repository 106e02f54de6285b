#pragma once

// The storage client's error codes (ErrorCode.h) as its callers get them. The last error is the
// one of the base runtime, Infra::getLastError; CError keeps another value.
namespace Norvale::ZELK {

const char* getZOSErrorMsg(int code);  // "" for a code without a text
int getZOSLastError();                 // the calling thread's
void setZOSError(int code);

}  // namespace Norvale::ZELK
