// Where the message catalogues lie. The start-up of the program sets the directories:
//
//     char(*paths)[256] = Get_Msg_Sys_Paths();
//     Initialize_Utility_Msg_sys(paths);
//     relmem(&paths);
#pragma once
#include "files/records/kov_file.h"

constexpr int message_path_room = 256;

// The directories of message files for the platform and the language, in the order of the search; an empty one ends
// the list.
char (*Get_Msg_Sys_Paths())[message_path_room];

// Also sets the directories of texts, menus and help.
int Initialize_Utility_Msg_sys(const char (*paths)[message_path_room]);

// The search lists of message files and of the index. They return their argument, as do the next two, which make the
// current directory the last resort.
const wchar_t *mstg_set_message_srch_path(const wchar_t *search_list);
const wchar_t *mstg_set_message_index_path(const wchar_t *search_list);
int mstg_bind_current_dir(int x);
int mstg_initialise_search_paths(int x);

const wchar_t *mstg_message_srch_path(); // null before it is set
const wchar_t *mstg_message_index_path();

// Opens a file along a search list, or with the function that the application has bound for it.
int mstg_search_fopen(KovFile *rec, const wchar_t *search_list, const char *mode, int version);

// That function: finds a message file by its name and opens it for reading; null when there is none. path, unless null,
// receives its full name of at most 255 characters.
constexpr const char *message_search_name = "lumidex_mstg_search_func";
using message_search_function = std::FILE *(const wchar_t *name, wchar_t *path);
