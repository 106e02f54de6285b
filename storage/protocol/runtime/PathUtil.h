#pragma once

#include <string>

namespace Norvale::ZELK {

namespace strings {

enum Mode { Prefix = 0, Suffix = 1, All = 2 };

// `text` without `part` at its begin or end, or without every occurrence, also those that a
// removal brings about. `part` is not empty for All.
std::string remove(const std::string& text, const std::string& part, Mode mode);

}  // namespace strings

namespace path {

// Joins with one "/", in place of one that ends `a` and one that begins `b`.
std::string join(const std::string& a, const std::string& b);

// Makes the directory and those above it. 0, or -1 with a line on standard error.
int mkDir(const std::string& path);

}  // namespace path
}  // namespace Norvale::ZELK
