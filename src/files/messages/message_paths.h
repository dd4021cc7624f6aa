// Where the message catalogues lie.
#pragma once
#include "files/search/search_components.h"
#include "files/vzo/kov_file.h"

// Every program sets the directories at its start, behind Initialize_Toolkit_File_Man: those of messages, texts, menus
// and help. Messages are looked for in the paths, or, for null, where Get_Msg_Sys_Paths says.
void Initialize_Utility_Msg_sys(const narrow_path *paths = nullptr);

// The current directory, and those in the installation for the platform and the language, in the order of the search.
// An empty path ends the list, which is the caller's (relmem).
narrow_path *Get_Msg_Sys_Paths();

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
