// Files whose names the program has chosen itself, in a directory where others may leave things under the same name.
#pragma once
#include <cstdio>

// Opens only what is a file, reads none that is larger than any text of the program, and writes to none that has
// another name, too. Null when there is no such file, or it can't be opened.
std::FILE *fopen_own(const wchar_t *name, const char *mode);
