#pragma once

// Conversions among UTF-8, 16-bit units of one character each (characters beyond U+FFFF lose
// their high bits), code page 936 (here called GB2312, its subset) and code page 1252.
// Characters that the target lacks are left out.
namespace Norvale::Utils {

// One character of code page 936: the bytes written or read (1 or 2), or -1. A pair without a
// character gives -1 and the unit 0.
int uni2char(unsigned short code, unsigned char* out, int room);
int char2uni(const unsigned char* in, int room, unsigned short* out);

// One character of UTF-8: its bytes (1 to 6 read, 1 to 3 written), or -1.
int utf8_mbtowc(unsigned short* out, const unsigned char* in, int room);
int utf8_wctomb(unsigned char* out, unsigned short code, int room);

// Texts that end at a zero. `room` counts UTF-8 bytes in both; no terminator is written. Both
// return what they wrote, units or bytes; the units are never more than the bytes of the input.
int utf8_mbstowcs(unsigned short* out, const unsigned char* in, int room);
int utf8_wcstombs(unsigned char* out, const unsigned short* in, int room);

// The first character of a text of one- to three-byte characters. `length` receives the length
// that its lead byte declares, which may pass the end of a damaged text; 0 with length 0 when the
// text does not begin with such a character.
unsigned short GetUnicodeFromUtf8(const char* text, int* length);

// Units to code page 936; out is always terminated. Returns the units consumed.
int UniTGb2312(const unsigned short* in, int count, char* out, int outSize);
// Code page 936 to at most `count` units; returns their number.
int Gb2312ToUni(const char* in, unsigned short* out, int count);

// At most inRoom bytes are read; returns the characters consumed.
int utf8TGb2312(const char* in, char* out, int inRoom, int outSize);
// Returns the bytes written. The text is terminated unless it fills out.
int Gb2312TUtf8(const char* in, unsigned char* out, int outSize);

// 0; or the size needed, with out untouched, when it is too small; -1 for no input. A byte that
// the code page leaves undefined and all behind it become zeros.
int cp1252_to_utf8(unsigned char* out, int outSize, const unsigned char* in, int inLength);

}  // namespace Norvale::Utils
