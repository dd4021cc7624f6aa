// The everyday ways to choose: texts from a list, a file by its extension, objects of some types, files in folders that
// the caller names. kovmenu_select_inquire_files stands in commands.h.
#pragma once
#include "base/text_destination.h"
#include "graphics/menus/selection/files.h"

// The strings end with an empty one or a null; the helps may be null. With -1 all may be chosen. Answers how many were;
// they are valid until the next call, null for none.
using selected_string = wchar_t[32];
int kov_select_strings(const wchar_t *title, const wchar_t *const *strings, int most, const wchar_t *const *helps,
                       selected_string **selected);

// From the directory of the pattern that the user has typed last, if any.
int sel_file_name_with_extn(const wchar_t *extension, wide_destination out); // 0, or 26 when none was chosen

// One object file of these types: its full name, valid until the next call, or null.
const wchar_t *srch_obj_file_name_by_folder(const std::vector<int> &types, unsigned folders, bool shows_directory);
const wchar_t *search_for_obj_file_name(const std::vector<int> &types); // in the usual folders

// The same for an object that the user may type: 0, or -1 when there is none, and then the name is null. An empty
// answer leaves the name as it is. With a search list, what is found there is offered: of each object the newest
// version in the first directory that has it.
int kov_search_inquire_files(const std::vector<int> &types, const char *search_list, const wchar_t *default_name,
                             const wchar_t **name);

// The newest version of each object file of these types in a directory.
std::vector<std::wstring> scan_dir_for_type(const wchar_t *directory, const std::vector<int> &types);

// Arrays end with null; the helps may be null, then the keys serve as helps. An empty directory is the current one.
int kovmenu_select_files_from_dirs(const wchar_t *const *directories, const wchar_t *const *keys,
                                   const wchar_t *const *helps, int most, const wchar_t *pattern,
                                   std::vector<file_selection> **chosen);

// Whether that call also offers to type a name. Answers the setting before.
int set_show_enter_name_menu(int on);

int kov_up_dir_level(const wchar_t *path, wide_destination out); // "/" for a name alone; 0 for null
