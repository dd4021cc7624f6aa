// Message files of the numbered catalogue in compiled form: a header, the hash table as it is used, and the texts.
#pragma once
#include "files/messages/numbered_catalogue.h"

// Whether the file begins as one, and the range that it declares.
bool read_compiled_file_range(std::FILE *stream, int *first, int *last);

// Fills the bank's table and pool. False when anything in the file points outside of it.
bool load_compiled_file(std::FILE *stream, mstg_bank *bank);
