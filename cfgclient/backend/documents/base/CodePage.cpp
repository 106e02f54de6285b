#include "cfgclient/backend/documents/base/CodePage.h"

#include <iconv.h>

#include <QList>
#include <QString>
#include <algorithm>
#include <cstdint>

#include "cfgclient/backend/documents/base/JavaText.h"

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
    return javaEscapes(character);
}

// Chinese takes three bytes in UTF-8.
bool hasLongCharacters(std::string_view utf8) {
    return std::ranges::any_of(utf8, [](char byte) { return static_cast<uint8_t>(byte) >= 0xE0; });
}

enum class Alphabet { kNone, kLatin, kGreek, kCyrillic };

Alphabet alphabetOf(char lead) {
    const auto byte = static_cast<uint8_t>(lead);
    if (byte >= 0xC3 && byte <= 0xC5) return Alphabet::kLatin;
    if (byte == 0xCE || byte == 0xCF) return Alphabet::kGreek;
    if (byte >= 0xD0 && byte <= 0xD2) return Alphabet::kCyrillic;
    return Alphabet::kNone;
}

// Whether neighbouring two-byte characters are of no common alphabet. A word has one; two Chinese
// characters of GBK that happen to be valid UTF-8 rarely do.
bool mixesAlphabets(std::string_view utf8) {
    auto isLead = [&](size_t at) { return at < utf8.size() && (utf8[at] & 0xC0) == 0xC0; };
    for (size_t i = 0; i < utf8.size(); ++i) {
        if (!isLead(i) || !isLead(i + 2)) continue;
        const Alphabet alphabet = alphabetOf(utf8[i]);
        if (alphabet == Alphabet::kNone || alphabet != alphabetOf(utf8[i + 2])) return true;
    }
    return false;
}

bool isUtf8(const std::string& bytes, CodePage::Declared declared) {
    if (!QUtf8StringView(bytes).isValidUtf8()) return false;
    if (declared == CodePage::Declared::kUtf8 || hasLongCharacters(bytes)) return true;
    return declared == CodePage::Declared::kNothing && !mixesAlphabets(bytes);
}

}  // namespace

std::string CodePage::decode(const std::string& bytes, Declared declared) {
    m_isGbk = false;
    if (isUtf8(bytes, declared)) return bytes;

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
