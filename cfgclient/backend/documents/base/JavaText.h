#pragma once

#include <QString>
#include <string>
#include <string_view>

namespace zunp_client {

// How Java writes the values of properties files, with a backslash before what isn't plain text.

// Each UTF-16 unit as "\uXXXX".
std::string javaEscapes(const QString& text);

// Java reads the result as the text. Letters beyond ASCII are escaped unless the file has them
// plainly: whether it may depends on who reads it.
std::string toJavaText(std::string_view text, bool hasPlainLetters);

// A backslash that begins no escape of these stays, though Java drops it: it was meant as one.
std::string fromJavaText(std::string_view stored);

}  // namespace zunp_client
