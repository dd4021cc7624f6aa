// Lists of strings (base/string_lists.h) in files, one on each line.
#pragma once
#include "files/vzu/vzu_handles.h"

// The rest of the file as a new list. Null after an error, when a line has 10000 characters or more, or when there are
// more lines than a list can hold, which is some 150,000.
char **xtext_read_file(vzu_handle *file);
wchar_t **xwtext_read_file(vzu_handle *file);

int xtext_write_file(vzu_handle *file, char **arr);
int xwtext_write_file(vzu_handle *file, wchar_t **arr);
