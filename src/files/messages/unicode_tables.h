// Turns Unicode into the characters of Japanese wide strings, by the mapping files jis0201.txt, jis0208.txt and
// jis0212.txt. They are looked for in the current directory, then in text/<language>/unicode below KOV_DIRECTORY.
#pragma once

// Returns count, or the index of the first code that has no character; 0 when there is no memory for the table.
int unicode_to_wstr(int count, const unsigned short *codes, wchar_t *out);

wchar_t unitowc(unsigned short code); // 0 when there is none, or before the first call of unicode_to_wstr

wchar_t wchar_usr_def_translate(wchar_t ch); // a user-defined character to its code, 0 for any other
