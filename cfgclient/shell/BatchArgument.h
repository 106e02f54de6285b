#pragma once

#include <optional>
#include <string>

// A text as one argument of a command in a batch file: as it is where no character has a meaning
// there, else in double quotes. Nothing for a text that can't be written: it holds a double quote
// or a line break.
std::optional<std::string> batchArgument(const std::string& text);
