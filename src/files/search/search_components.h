// The places where files are looked for. Each is a component with a name, regardless of case; a search list is a text
// of such names, "CURRENT_DIR,USER_MENU_DIR", which file_search.h tries one after the other. Components are there for
// as long as the program runs.
#pragma once
#include "base/text_destination.h"

#include <string>
#include <vector>

using narrow_path = char[256];
using wide_path = wchar_t[256];

enum search_component_kind {
    search_directory = 0,
    search_nothing = 1,
    search_nested_list = 2,       // extra: a wide text with a search list
    search_current_directory = 4, // whichever it is when files are looked for
    search_path_array = 5,        // extra: a path_array
    search_project_baseline = 6,
    search_object_library = 7, // text: a directory with a catalogue
};

struct path_array {
    wide_path *directories; // a growable array
    int count;              // -1 as long as there is none
};

struct search_component {
    int kind;
    wide_path text;
    void *extra; // owned by whoever set the component
};

void kov_search_initialize(); // makes the table; everybody else does so at need

// Null when the name is unknown, or too long for a new component: names have at most 31 characters.
search_component *get_search_component(const wchar_t *name, int create);

// Set the whole component and return it. A text of more than 255 characters is no directory, and leaves it empty.
search_component *kov_search_component_set(const wchar_t *name, const wchar_t *text);
search_component *kov_search_cmplx_component_set(const wchar_t *name, const wchar_t *text, int kind, void *extra);

// The directory, or null when the component is unknown or empty. It changes with the component.
const wchar_t *kov_search_get_path(const wchar_t *name);

std::vector<std::wstring> search_list_components(const wchar_t *list);

// Components that hold several directories, which an empty one ends. Only directories that exist get in, and in their
// absolute form.
const wchar_t *kov_search_init_srch_array(const wchar_t *name, const narrow_path *directories);

// Add the directories of a text. One that is no directory itself names several, with ';', ',' or blanks between them:
// the first of these marks that occurs in it separates them. The second answers false when not all of them had room.
const wchar_t *add_to_search_path_array(const wchar_t *name, const wchar_t *directories);
bool add_path_to_array(const wchar_t *text, wide_path **directories, int *count);

// Returns the count, or: -4 the component is unknown, -3 of another kind, -2 without an array.
int get_search_array(const wchar_t *name, wide_path **directories);
bool is_search_array_path(const wchar_t *name, const wchar_t *path); // whether it begins with one of the directories
int put_search_array(const wchar_t *name, path_array *array);
int free_search_array(const wchar_t *name);
