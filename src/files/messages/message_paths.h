// Where the message catalogues lie. The start-up of the program sets the directories:
//
//     narrow_path *paths = Get_Msg_Sys_Paths();
//     Initialize_Utility_Msg_sys(paths);
//     relmem(&paths);
#pragma once
#include "files/search/search_components.h"
#include "files/vzo/kov_file.h"

// The directories of message files for the platform and the language, in the order of the search; an empty one ends
// the list.
narrow_path *Get_Msg_Sys_Paths();

// Also sets the directories of texts, menus and help.
void Initialize_Utility_Msg_sys(const narrow_path *paths);

// The search lists of message files and of the index. The setters return their argument, as do the last two, which set
// the component MSTG_CWD to the current directory.
const wchar_t *mstg_set_message_srch_path(const wchar_t *search_list);
const wchar_t *mstg_set_message_index_path(const wchar_t *search_list);
const wchar_t *mstg_message_srch_path(); // null before it is set
const wchar_t *mstg_message_index_path();
int mstg_bind_current_dir(int x);
int mstg_initialise_search_paths(int x);

// Opens a file along a search list, or with the function that the application has bound for it. 0 on success.
int mstg_search_fopen(KovFile *rec, const wchar_t *search_list, const char *mode, int version);

// That function: finds a message file by its name and opens it for reading; null when there is none. path, unless null,
// receives its full name of at most 255 characters.
constexpr const char *message_search_name = "lumidex_mstg_search_func";
using message_search_function = std::FILE *(const wchar_t *name, wchar_t *path);
