#include "cfgclient/backend/documents/base/XmlFile.h"

#include <strings.h>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

namespace pugi = kbl::pugi;

// pugixml turns Unicode and Latin-1 files into UTF-8 and passes the bytes of all others
// through. Those need their declaration when they are written back.
bool needsDeclaration(const pugi::xml_node& declaration, pugi::xml_encoding parsedAs) {
    const char* encoding = declaration.attribute("encoding").value();
    return parsedAs == pugi::encoding_utf8 && *encoding && strcasecmp(encoding, "utf-8") != 0 &&
           strcasecmp(encoding, "utf8") != 0;
}

struct StringWriter : pugi::xml_writer {
    std::string text;
    void write(const void* data, size_t size) override {
        text.append(static_cast<const char*>(data), size);
    }
};

}  // namespace

bool loadXml(const std::string& path, XmlDom& dom) {
    dom.reset();
    dom.codePage = {};
    std::string bytes;
    if (!windows::readFileWhole(path, bytes)) return false;
    auto parse = [&dom](const std::string& text) {
        return dom.load_buffer(text.data(), text.size(),
                               pugi::parse_default | pugi::parse_declaration);
    };
    pugi::xml_parse_result result = parse(bytes);
    if (result && result.encoding == pugi::encoding_utf8 && !dom.hasUtf8Texts) {
        const char* encoding = dom.first_child().attribute("encoding").value();
        const std::string text = dom.codePage.decode(bytes, strncasecmp(encoding, "gb", 2) == 0);
        if (text != bytes) result = parse(text);
    }
    if (!result) {
        dom.reset();
        return false;
    }
    pugi::xml_node declaration = dom.first_child();
    if (declaration.type() == pugi::node_declaration &&
        !needsDeclaration(declaration, result.encoding))
        dom.remove_child(declaration);
    return true;
}

bool saveXml(const std::string& path, const XmlDom& dom) {
    StringWriter writer;
    dom.save(writer, "\t", pugi::format_indent);
    const auto bytes = dom.codePage.encode(writer.text, CodePage::Lacking::kXmlReference);
    return bytes && windows::writeFileWhole(path, *bytes);
}

}  // namespace zunp_client
