#pragma once

#include <string>

#include "platform/kbl/Pugi.h"

namespace zunp_client {

// Parses a file; false when it is missing or not well-formed, and then the DOM is empty.
// Comments and processing instructions are not kept.
bool loadXml(const std::string& path, kbl::pugi::xml_document& dom);

// Writes the DOM, indented by tabs, in place of the file.
bool saveXml(const std::string& path, const kbl::pugi::xml_document& dom);

}  // namespace zunp_client
