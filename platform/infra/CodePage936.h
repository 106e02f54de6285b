#pragma once

#include <cstdint>

// The double-byte part of code page 936, the Chinese code page.
namespace Norvale::Utils {

// The character of a pair; 0 when the code page has none.
char16_t codePage936Character(uint8_t lead, uint8_t trail);

// The pair for a character above U+00FF, lead byte high; 0 when there is none. A few characters
// that the code page lacks get a similar one.
uint16_t codePage936Code(char16_t character);

}  // namespace Norvale::Utils
