#include "cfgclient/backend/documents/base/XmlFile.h"

#include <strings.h>

#include <algorithm>
#include <string_view>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

namespace pugi = kbl::pugi;

CodePage::Declared declaredBy(const XmlDom& dom) {
    const char* encoding = dom.first_child().attribute("encoding").value();
    if (!strcasecmp(encoding, "utf-8") || !strcasecmp(encoding, "utf8"))
        return CodePage::Declared::kUtf8;
    return strncasecmp(encoding, "gb", 2) ? CodePage::Declared::kNothing : CodePage::Declared::kGbk;
}

// Letters beyond ASCII seldom meet in a Latin-1 text. Where they do, it holds other text under a
// wrong declaration.
bool isLatin1(std::string_view bytes) {
    return std::ranges::adjacent_find(bytes, [](char a, char b) { return a & b & 0x80; }) ==
           bytes.end();
}

struct StringWriter : pugi::xml_writer {
    std::string text;
    void write(const void* data, size_t size) override {
        text.append(static_cast<const char*>(data), size);
    }
};

// Comments go on lines of their own, which would add blanks to a value. Beside text they don't.
struct CommentsInValues : pugi::xml_tree_walker {
    bool for_each(pugi::xml_node& node) override {
        auto isElement = [](pugi::xml_node child) { return child.type() == pugi::node_element; };
        pugi::xml_node parent = node.parent();
        if ((node.type() == pugi::node_comment || node.type() == pugi::node_pi) &&
            !parent.find_child(isElement)) {
            parent.insert_child_before(pugi::node_pcdata, node);
            parent.insert_child_after(pugi::node_pcdata, node);
        }
        return true;
    }
};

std::string textOf(const XmlDom& dom) {
    pugi::xml_document copy;
    copy.reset(dom);
    CommentsInValues comments;
    copy.traverse(comments);
    StringWriter writer;
    copy.save(writer, "\t", pugi::format_indent);
    return writer.text;
}

}  // namespace

bool loadXml(const std::string& path, XmlDom& dom) {
    dom.reset();
    dom.codePage = {};
    std::string bytes;
    if (!windows::readFileWhole(path, bytes)) return false;
    auto parse = [&dom](const std::string& text, pugi::xml_encoding encoding) {
        return dom.load_buffer(text.data(), text.size(), pugi::parse_full, encoding);
    };
    // pugixml turns Unicode and Latin-1 files into UTF-8 and passes the bytes of all others
    // through. Only those keep their declaration, which tells their encoding.
    pugi::xml_parse_result result = parse(bytes, pugi::encoding_auto);
    const auto declared = declaredBy(dom);
    const bool isPassed = result.encoding == pugi::encoding_utf8 ||
                          (result.encoding == pugi::encoding_latin1 && !isLatin1(bytes));
    if (result && isPassed)
        result = parse(dom.hasUtf8Texts ? bytes : dom.codePage.decode(bytes, declared),
                       pugi::encoding_utf8);
    if (!result) {
        dom.reset();
        return false;
    }
    const pugi::xml_node declaration = dom.first_child();
    if (declaration.type() == pugi::node_declaration && !isPassed) dom.remove_child(declaration);
    return true;
}

bool saveXml(const std::string& path, const XmlDom& dom) {
    const std::string text = textOf(dom);
    XmlDom old;
    old.hasUtf8Texts = dom.hasUtf8Texts;
    if (loadXml(path, old) && textOf(old) == text) return true;
    const auto bytes = dom.codePage.encode(text, CodePage::Lacking::kXmlReference);
    return bytes && windows::writeFileWhole(path, *bytes);
}

}  // namespace zunp_client
