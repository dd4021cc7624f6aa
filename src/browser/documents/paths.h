// Where documentation files lie. Media spell the same name in different ways (lower or upper case, with the version
// suffix ";1" or without), so every look-up tries these spellings, the one that last succeeded first. A path that
// isn't there is empty.
#pragma once
#include <string>
#include <string_view>
#include <vector>

// Parts of paths.
std::string dir_append_file(std::string directory, std::string_view name); // with one '/' in between
std::string get_path_directory(std::string_view path);                     // with its '/'; "./" when there is none
std::string get_path_tail(std::string_view path);
bool is_full_path(std::string_view path);

// Which file a path names, whatever its directory, case and version suffix: 0 when both name the same.
std::string plain_file_name(std::string_view path);
int file_cmp(std::string_view a, std::string_view b);

// The name may also hold directories, as in "guide/p0001.img"; locate_file looks for the subdirectory first.
std::string find_file_in_dir(const std::string &directory, std::string_view name);
std::string find_dir_in_dir(const std::string &directory, std::string_view name);
std::string locate_file(const std::string &directory, std::string_view subdirectory, std::string_view name);

bool doc_fexists_(const std::string &path);

// The paths of all entries whose names hold the pattern, without regard to case, in the order of their names.
std::vector<std::string> list_files_in_dir(const std::string &directory, std::string_view pattern);
