// Reads the text files with which applications fill lists, texts and tables.
#pragma once
#include <string>
#include <vector>

// The lines of a file, or its words: blanks part them, double quotes hold them together, and a doubled quote between
// quotes stands for one. No word goes on in the next line. A file that can't be read is reported and has none. mode is
// one of file_mode.
std::vector<std::wstring> _uif_read_text_file(const char *name, int mode);
