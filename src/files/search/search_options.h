// The configuration options that add directories to the search for objects. "search_path" names directories, and
// "search_path_file" a directory whose file "search.kov" has them line by line.
#pragma once

// The handlers of both options. 1, or 0 when there is no such file, which is also reported.
int file_path_search_new(int option, const wchar_t *value);
int process_search_path_file(int option, const wchar_t *value);

int read_search_file(const wchar_t *value); // 0, or 100 when it can't be read

const wchar_t *get_search_path(); // all of these directories, with blanks between them; null when there are none
