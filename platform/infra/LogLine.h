#pragma once

#include <cstdarg>

namespace Norvale::Infra::Detail {

// The one way of every log call. A null library leaves the library's tag out.
int printPiece(int level, const char* library, const char* format, va_list arguments);

}  // namespace Norvale::Infra::Detail

// The body of a printf-like log function whose last named parameter is `format`.
#define PRINT_PIECE(level, library)                                                       \
    va_list arguments;                                                                    \
    va_start(arguments, format);                                                          \
    int length = ::Norvale::Infra::Detail::printPiece(level, library, format, arguments); \
    va_end(arguments);                                                                    \
    return length
