// The files that come with the program: resource files of the windows, message files, and full help texts. Paths are
// empty when there is nothing.
#pragma once
#include <cstdio>
#include <string>

const char *lmx_platform_name_by_id(int id); // "" when unknown

// The framework and the message catalogue find these two by name; main binds them. The path may be null. Null when the
// file is not there.
constexpr const char *resource_search_name = "lumidex_uif_search_func";
std::FILE *lmx_resource_search(const wchar_t *name, const wchar_t *extension, wchar_t *path, const char *mode,
                               int version, wchar_t *full_path);
std::FILE *lmx_message_search(const wchar_t *name, wchar_t *path); // bound as message_search_name

std::string get_fullhelp_dir();
std::string get_fullhelp_list_file();
std::string get_reference_list_file();
