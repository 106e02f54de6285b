#include "cfgclient/backend/documents/SaveDocuments.h"

namespace zunp_client {

bool saveDocuments(const std::vector<QDATAXmlBase*>& documents) {
    bool complete = true;
    for (QDATAXmlBase* document : documents) {
        int result = document->Save();
        if ((result == kFailed || result == kNoFile) && document->IsFileExist()) complete = false;
        if (document->IsWriteFailed()) complete = false;
    }
    return complete;
}

}  // namespace zunp_client
