// Text between the C library's edge and the system. Inside, text is wide strings; narrow strings appear where files,
// the environment and the C library want them. This codec is the only place that converts: the C library's own
// functions know neither the system's process code nor what to do with bytes that are no text.
//
// In Japanese the narrow form is EUC and a wide character carries its code set in the upper bits. Elsewhere it is
// UTF-8 or one byte a character, as the locale says. Bytes that can't be decoded become characters that turn back
// into the same bytes, so nothing is ever lost. A character never needs more than 3 bytes.
#pragma once
#include "base/text_destination.h"

#include <cstdio>

constexpr int codec_most_bytes = 3;

// These bits of a Japanese or Russian character say its code set; no other character has them. A code set that has no
// upper byte stands for a single byte, in Russian for a letter and in EUC for a byte that is part of no character.
constexpr wchar_t codec_code_set_bits = 0x30000000;
constexpr wchar_t codec_code_set_1 = 0x30000000, codec_code_set_2 = 0x10000000, codec_code_set_3 = 0x20000000;

// In UTF-8, a byte that is part of no character of up to 3 bytes becomes this plus the byte: a value that no character
// has.
constexpr wchar_t codec_stray_byte = 0xDC00;

// Old files hold Latin-1 letters, which are such bytes in UTF-8. This makes letters of them again, in place, and leaves
// every other character alone: for texts that are shown or compared, but never for names of files. Returns the text.
wchar_t *restore_letters(wchar_t *text);

// Whole strings. What does not fit an array is cut at a character boundary.
wchar_t *strtows(wide_destination dst, const char *src);
char *wstostr(narrow_destination dst, const wchar_t *src);
wchar_t *codec_widen(wide_destination dst, const char *src, std::size_t length); // a part of a string
wchar_t *kov_str_to_wstr(wide_destination dst, const char *src);
char *kov_wstr_to_str(narrow_destination dst, const wchar_t *src);

// Short-lived conversions: the next of four rotating buffers of 256 wide characters; one buffer of 768 bytes; the
// decimal text of n in a buffer of its own.
wchar_t *wstr_ret(const char *src);
char *str_ret(const wchar_t *src);
wchar_t *itowstr(int n);

// One character: the bytes it takes (at least 1, never past the terminator; 0 at the end of the text).
int codec_decode(const char *bytes, wchar_t *character);
int codec_encode(wchar_t character, char *bytes); // writes up to codec_most_bytes, no terminator
int codec_length(const char *bytes);

// How many of the text's first most bytes are whole characters: where to cut it.
std::size_t codec_fitting(const char *text, std::size_t most);

// Reads a line with its newline, as fgets does; null at the end of the file.
wchar_t *codec_fgetws(std::FILE *stream, wchar_t *buffer, int room);

// Looks at the language and the locale again; to be called by whoever changes either.
void codec_refresh();

// The length that the first byte of an EUC character announces. Texts that may be in another form are walked with
// codec_length.
int kov_csetlen(unsigned char byte);

int ct_wc_eq_char(wchar_t wc, char ch);
int ct_wsisinteger(const wchar_t *ws);
int ct_wsisfloat(const wchar_t *ws);

// Reads a line from standard input, without its newline, while the terminal does not show what is typed. What does not
// fit is lost; through a plain pointer at most 255 characters are stored.
wchar_t *kov_getws_no_echo(wide_destination buffer);
