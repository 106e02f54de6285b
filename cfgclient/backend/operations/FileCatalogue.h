#pragma once

#include <map>
#include <span>
#include <string>

namespace opt_net {

// One configuration file of the platform. Its id is its place in the catalogue.
struct ConfigFile {
    const char* serverPath;  // "*" is the server's install root; the agent knows it
    const char* localPath;   // of the mirrored copy, below the program's folder
    // Loads the mirrored copy into its document; null for a file that is only transferred.
    int (*load)(const char* path, int length, int* status);
};

std::span<const ConfigFile> ConfigFileCatalogue();

// Loads every document from its mirrored copy. A document that fails doesn't stop the others.
void loadDocuments(const std::map<int, std::string>& localPaths);

}  // namespace opt_net
