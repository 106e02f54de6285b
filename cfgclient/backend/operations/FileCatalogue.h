#pragma once

#include <map>
#include <span>
#include <string>

#include "cfgclient/backend/documents/base/DataXmlBase.h"

namespace opt_net {

// The document of the data centre that holds a file's settings.
struct SettingsDocument {
    zunp_client::QDATAXmlBase* (*get)();
    int (*load)(const char* path, int length, int* status);  // this file of the document's
};

// One configuration file of the platform. Its id is its place in the catalogue.
struct ConfigFile {
    const char* serverPath;            // "*" is the server's install root; the agent knows it
    const char* localPath;             // of the mirrored copy, below the program's folder
    const SettingsDocument* document;  // null for a file that is only transferred
};

std::span<const ConfigFile> ConfigFileCatalogue();

// Loads every document from its mirrored copy. A document that fails doesn't stop the others.
void loadDocuments(const std::map<int, std::string>& localPaths);

// Saves every document into its mirrored copy. False when one could not be written: an upload
// would send it as it was.
bool SaveAllDocuments();

}  // namespace opt_net
