#pragma once

#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"

namespace zunp_client {

// Saves each document into its file, whatever becomes of the others. False when a file that
// exists could not be written: an upload would send it as it was.
bool saveDocuments(const std::vector<QDATAXmlBase*>& documents);

}  // namespace zunp_client
