#pragma once

#include <string>

namespace Norvale::Infra {

// The calling thread's last error code: 0 until the thread stores one, and never cleared on
// success.
bool setLastError(int code);
int getLastError();

// The process-wide table of error texts. A code without a text has the empty text.
void setErrorMessage(int code, const std::string& text);
std::string getErrorMessage(int code);

// The same for C texts. The returned text is never null and stays valid until the text of that
// code is replaced.
void setErrMsg(int code, const char* text);
const char* getErrMsg(int code);

}  // namespace Norvale::Infra
