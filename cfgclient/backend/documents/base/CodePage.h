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

    enum class Declared { kNothing, kUtf8, kGbk };

    // Finds the code page of a file and gives its text. What the file says of itself decides where
    // its bytes can be read either way.
    std::string decode(const std::string& bytes, Declared declared = Declared::kNothing);

    // The bytes for the file; nothing when a character is refused.
    std::optional<std::string> encode(std::string_view text, Lacking lacking) const;

  private:
    bool m_isGbk = false;
};

}  // namespace zunp_client
