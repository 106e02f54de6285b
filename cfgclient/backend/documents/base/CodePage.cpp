#include "cfgclient/backend/documents/base/CodePage.h"

#include <iconv.h>

#include <QList>
#include <QString>
#include <algorithm>
#include <cstdint>

namespace zunp_client {
namespace {

constexpr const char* kGbk = "CP936";
constexpr const char* kUtf8 = "UTF-8";

class Converter {
  public:
    Converter(const char* to, const char* from) : m_converter(iconv_open(to, from)) {}
    ~Converter() {
        if (isOpen()) iconv_close(m_converter);
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    // Takes what can be converted from the front of `text`, and returns it converted.
    std::string convert(std::string_view& text) {
        std::string result(text.size() * 3, '\0');  // no character grows more
        char *in = const_cast<char*>(text.data()), *out = result.data();
        size_t left = text.size(), room = result.size();
        if (isOpen()) iconv(m_converter, &in, &left, &out, &room);
        result.resize(result.size() - room);
        text.remove_prefix(text.size() - left);
        return result;
    }

  private:
    bool isOpen() const { return m_converter != reinterpret_cast<iconv_t>(-1); }

    iconv_t m_converter;
};

std::string escaped(const QString& character, CodePage::Lacking lacking) {
    if (lacking == CodePage::Lacking::kXmlReference)
        return QString::asprintf("&#x%X;", character.toUcs4().front()).toStdString();
    QString units;
    for (QChar unit : character) units += QString::asprintf("\\u%04X", unit.unicode());
    return units.toStdString();
}

}  // namespace

std::string CodePage::decode(const std::string& bytes, bool isDeclaredGbk) {
    m_isGbk = false;
    // Chinese takes three bytes in UTF-8; what has shorter characters only may be GBK as well.
    const bool hasLongCharacters =
        std::ranges::any_of(bytes, [](char byte) { return static_cast<uint8_t>(byte) >= 0xE0; });
    if (QUtf8StringView(bytes).isValidUtf8() && (hasLongCharacters || !isDeclaredGbk)) return bytes;

    std::string_view rest = bytes;
    std::string text = Converter(kUtf8, kGbk).convert(rest);
    std::string_view back = text;
    m_isGbk = rest.empty() && Converter(kGbk, kUtf8).convert(back) == bytes;
    return m_isGbk ? text : bytes;
}

std::optional<std::string> CodePage::encode(std::string_view text, Lacking lacking) const {
    if (!m_isGbk) return std::string(text);
    Converter converter(kGbk, kUtf8);
    std::string bytes = converter.convert(text);
    while (!text.empty()) {
        size_t length = 1;
        while (length < text.size() && (text[length] & 0xC0) == 0x80) ++length;
        const QUtf8StringView character(text.data(), static_cast<qsizetype>(length));
        if (!character.isValidUtf8())
            bytes += text.substr(0, length);  // from a file whose bytes passed as they are
        else if (lacking == Lacking::kRefused)
            return std::nullopt;
        else
            bytes += escaped(character.toString(), lacking);
        text.remove_prefix(length);
        bytes += converter.convert(text);
    }
    return bytes;
}

}  // namespace zunp_client
