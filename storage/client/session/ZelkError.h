#pragma once

// The storage client's error codes (ErrorCode.h) as its callers get them. The last error is the
// one of the base runtime, Infra::getLastError; CError keeps another value.
namespace Norvale::ZELK {

const char* getErrorMsg(int code);  // "" for a code without a text
int getLastError();                 // the calling thread's
void setError(int code);

// The same for callers of the object system.
const char* getZOSErrorMsg(int code);
int getZOSLastError();
void setZOSError(int code);

}  // namespace Norvale::ZELK
