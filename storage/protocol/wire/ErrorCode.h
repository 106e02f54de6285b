#pragma once

#include <map>
#include <string>

namespace Norvale::ZELK {

// Error codes of the storage system: 0 is success, errors are negative and grouped by
// ten-thousands. Servers send them and clients return them. Only the codes that the client
// itself raises or tells apart have a name; errorcode2msg knows all of them.
enum ErrorCode : int {
    kErrorFailed = -10000,
    kErrorFileInvalid = -10002,
    kErrorParameter = -10003,
    kErrorMode = -10004,
    kErrorUnsupported = -10005,
    kErrorOffsetInvalid = -10006,
    kErrorClientsLimited = -10007,
    kErrorNotEmpty = -10008,
    kErrorBucketInvalid = -10009,
    kErrorMdsNetwork = -10010,
    kErrorClientInternal = -10011,
    kErrorDataNodeLimit = -10012,
    kErrorClientNotReady = -10013,
    kErrorErasureCode = -10014,
    kErrorMetadata = -10015,
    kErrorCatalogNetwork = -10016,
    kErrorSmallFileLimited = -10017,
    kErrorFileTruncated = -10018,
    kErrorFileRange = -10019,
    kErrorContainersLimited = -10020,
    kErrorDataNodeNetwork = -10021,
    kErrorDescriptorsLimited = -10022,
    kErrorNetwork = -20001,
    kErrorMessageParse = -20006,
    kErrorResponseTimeout = -20007,
    kErrorEcRuleUnsupported = -40003,
    kErrorHandlingObjectsLimited = -40011,
    kErrorObjectBucketMissing = -40015,
    kErrorDataNodesNotReady = -40021,
    kErrorBlockMissing = -70003,
    kErrorReadOffset = -70006,
    kErrorBlockClosed = -70014,
    kErrorFileMissing = -80002,
    kErrorBucketMissing = -80004,
};

// The text of each code.
class zelk_error_map_t {
  public:
    zelk_error_map_t();

    // Keeps the text that a code already has.
    void insert_pair(int code, std::string text);

    // "" for a code without a text; valid as long as the table.
    const char* find(int code) const;

  private:
    std::map<int, std::string> m_texts;
};

// The code's text, or "" when it has none. Valid until the process ends.
const char* errorcode2msg(int code);

// The calling thread's last storage error; apart from the one of the base runtime.
class CError {
  public:
    static const char* getErrMsg(int code) { return errorcode2msg(code); }
    static void setLastError(int code);
    static int getLastError();
};

}  // namespace Norvale::ZELK
