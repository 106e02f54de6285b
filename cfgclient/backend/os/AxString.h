#pragma once

#include <cstddef>

// Helpers for zero-terminated texts. A bounded copy takes at most size - 1 characters and
// always ends with a terminator. Indexes count from 0, occurrences from 1; -1 means none.

int AX_IndexOfChar(const char* text, char character);
int AX_IndexOfNthChar(int n, const char* text, char character);
int AX_IndexOfString(const char* text, const char* part);
// -3 when the part is longer than the text.
int AX_IndexOfNthString(int n, const char* text, const char* part);

// Convert ASCII letters in place; return the length.
int AX_StrUpper(char* text);
int AX_StrLower(char* text);

// The characters from `start` up to, not including, `end`; returns `out`.
char* AX_SubString(const char* text, int start, int end, char* out, int size);
// Up to the first separator or line end ("\r\n"), whichever is nearer.
int AX_CopyToSeparator(const char* text, char separator, char* out, int size);
// The same for what follows the (n - 1)-th separator; -1 when there are fewer.
int AX_GetField(const char* text, char separator, int n, char* out, int size);
int AX_CopyAfterChar(const char* text, char character, char* out, int size);
int AX_CopyBeforeChar(const char* text, char character, char* out, int size);
// Up to and including the first blank line; -1 when there is none, or nothing before it.
int AX_CopyHeaderBlock(const char* text, char* out, int size);
// Removes white space from both ends, in place; returns `text`.
char* AX_Trim(char* text);

// Return the number of characters copied.
int AX_StrCat(char* destination, const char* source, int size);
int AX_StrCopy(char* destination, const char* source, int size);
int AX_StrCopyN(char* destination, int size, const char* source, int n);

// Returns the length of what `buffer` holds afterwards, or -1.
int AX_Snprintf(char* buffer, int size, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
