// The directories in which documentation files are looked for: the current one, those of the current product, and the
// documentation roots. Each language has its own list.
#pragma once
#include <string>
#include <string_view>
#include <vector>

// The roots that KOV_DOCS names, separated by blanks, ';', ',' or ':'. A value that is a directory as it stands is one
// root, so that directories may have blanks in their names.
std::vector<std::string> get_documentation_roots();

const std::vector<std::string> &get_dir_list(const std::string &language);
void append_to_dir_list(const std::string &language, const std::string &directory);
void destroy_dir_list(); // they are made again when they are needed, for the current product

// A documentation file of the current language, else of the default one. Empty when there is none.
std::string doc_find_path(const std::string &name);
bool doc_fexists(const std::string &name);
