// The language of the program, decided from LANG at its first use, and with it the locale, unless the program has
// chosen one. Converting a text is such a use, so the names of files are read and written in one form, from the first
// to the last.
#pragma once

enum language_id {
    language_usascii,
    language_japanese,
    language_french,
    language_german,
    language_russian,
    language_italian,
    language_other, // a locale that the language table does not know
};

int get_language();
int set_language(int id);   // returns the previous id
int set_local(int a);       // decides the language from LANG again; returns a
int reset_language(int a);  // falls back to US ASCII, also in LANG
bool language_is_unicode(); // its texts are UTF-8, and their wide characters those of Unicode

// Takes the locale that the environment asks for, where LC_ALL and LC_CTYPE come before LANG. Letters are in UTF-8 when
// it isn't installed, and with LANG=german and the like, which are names of languages.
void take_locale_of_user();

int lang_id_by_name(const char *name); // -1 when unknown
const char *lang_name_by_id(int id);   // the language's level in search paths; "" when unknown
int is_valid_language(int id);

int set_lang_propagate(int flag);
int get_lang_propagate();

// Whether menus, help and messages are shown translated; all are at start.
int set_translate_menu(int flag);
int set_translate_help(int flag);
int set_translate_msg(int flag);
int translate_menu();
int translate_help();
int translate_msg();
