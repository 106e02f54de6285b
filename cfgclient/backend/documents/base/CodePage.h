#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace zunp_client {

// The code page of a settings file: UTF-8, or 936 (GBK) as Chinese Windows writes it. In memory
// the text is UTF-8. Bytes that are neither pass as they are, both ways.
class CodePage {
  public:
    // What becomes of a character that the file's code page lacks.
    enum class Lacking { kXmlReference, kJavaEscape, kRefused };

    // Finds the code page of a file and gives its text. A file that says that it is GBK may hold
    // nothing yet that tells it from UTF-8.
    std::string decode(const std::string& bytes, bool isDeclaredGbk = false);

    // The bytes for the file; nothing when a character is refused.
    std::optional<std::string> encode(std::string_view text, Lacking lacking) const;

  private:
    bool m_isGbk = false;
};

}  // namespace zunp_client
