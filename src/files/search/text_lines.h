// Lines of any length from an open file.
#pragma once
#include "files/vzo/kov_file.h"

// Replaces what a growable array of characters holds with the next line, without its newline and without a terminator.
// 0, or VZO_E_QUIT at the end of the file.
int get_vzo_text_file_line(KovFile *file, wchar_t **line);
