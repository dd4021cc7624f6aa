// The text conversion of streams whose record asks for one. In memory text is EUC; in the file it is one byte a
// character (encode 1), JIS (2) or Shift-JIS (3).
#pragma once
#include "files/vzo/kov_file.h"

// Reads at most size bytes of converted text, up to and with the stop character. VZO_E_QUIT when there is none left.
int read_encoded(std::FILE *stream, int encode, int size, int *count, char *buf, char stop);

// Writes len bytes of text. VZO_E_INVALID_INPUT for bytes that are no characters.
int write_encoded(std::FILE *stream, int encode, int len, const char *text);
