// The directories of texts, menus and help, for the user's language and for the default one. A language is the
// lower-case name of its directory, empty for the default language.
#pragma once
#include "base/text_destination.h"

// Set the search components of each kind. Those of the language are only set with use_language.
void set_text_path(int unused, const char *language, int use_language);
void set_menu_path(const char *application_directory, const char *language, int use_language);
void set_help_path(int unused, const char *language, int use_language);
int set_obj_path(int unused); // returns it

// The text directory of the current language, valid until the next call.
const char *get_text_dir(narrow_destination result = nullptr);

void init_qel_path_list(); // fills the lists of text_file_paths.h
