#pragma once

#include <string>

#include "cfgclient/backend/documents/base/CodePage.h"
#include "platform/kbl/Pugi.h"

namespace zunp_client {

// The content of an XML file, in UTF-8.
struct XmlDom : kbl::pugi::xml_document {
    CodePage codePage;          // of the file
    bool hasUtf8Texts = false;  // whatever code page the file has: its bytes are left as they are
};

// Parses a file; false when it is missing or not well-formed, and then the DOM is empty.
bool loadXml(const std::string& path, XmlDom& dom);

// Writes the DOM, indented by tabs and in the code page it came in, in place of the file. One that
// says the same already stays as it is.
bool saveXml(const std::string& path, const XmlDom& dom);

}  // namespace zunp_client
