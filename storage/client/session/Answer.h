#pragma once

#include <string>

#include "storage/protocol/transport/PacketBase.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

// What an operation writes to the log when it fails: lines without their front and end.
struct CallTexts {
    enum Level { kError, kWarn };

    std::string noAnswer;
    std::string error;
    Level noAnswerLevel = kError;
    Level errorLevel = kError;
    int noAnswerCode = 0;         // 0: the network error of the session
    int quietError = 0;           // an error of the server that the caller expects, not logged
    bool codeStandsLast = false;  // the error's code ends its line instead of beginning it
    const char* function = __builtin_FUNCTION();
    int line = __builtin_LINE();
};

// How a call went, before anybody looks into the response.
struct CallResult {
    PacketPtr response;       // null when none came
    bool wasSent = false;     // false: the session was not logged in
    bool isRepeated = false;  // the link was lost meanwhile, so the server may have got it twice
};

// The response of a request, or the code of its failure.
template <class Response>
struct Answer {
    TSmartObjectPtr<Response> response;  // null when none came, or one of another class
    int error = 0;
    bool isDelivered = false;  // the server answered, well or not
    bool isRepeated = false;

    explicit operator bool() const { return error == 0; }
    Response* operator->() const { return response.get(); }
};

// The code of a failed call, or 0 for a good response of the expected class.
template <class Response>
int errorOf(const PacketPtr& response, int noAnswer) {
    if (!response) return noAnswer;
    auto* answer = dynamic_cast<const Response*>(response.get());
    if (!answer) return kErrorMessageParse;
    if (answer->isError() != 0)
        return answer->getErrorType() != 0 ? answer->getErrorType() : kErrorFailed;
    return answer->isUndecodable() ? kErrorMessageParse : 0;
}

}  // namespace Norvale::ZELK
