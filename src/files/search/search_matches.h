// Finds all files of a name, or of a pattern, in the places of a search list (search_components.h). Without a pattern,
// a directory has one match: the highest version, or the one that the name asks for.
//
// Matches are full names in a growable array of blocks, to be released with xar_pblock_free; null when there are none.
// With first_only, they are those of the first place that has any.
#pragma once
#include <cstdint>
#include <functional>

wchar_t **kov_search_find_matches(const wchar_t *list, const wchar_t *name, int *count, int first_only);
wchar_t **kov_search_component_matches(const wchar_t *component, const wchar_t *name, int *count, int first_only);
wchar_t **kov_search_dir_matches(const wchar_t *directory, const wchar_t *name, int *count, int first_only);

// The same with first_only, as if files that don't pass the test were not there.
using file_test = std::function<bool(const wchar_t *path)>;
wchar_t **find_usable_matches(const wchar_t *list, const wchar_t *name, const file_test &is_usable);
inline bool is_any_file(const wchar_t *) {
    return true;
}

// The hook "proj_search_baseline" searches the project baseline. It answers 0 when the file is not there.
using baseline_finder = std::intptr_t(const wchar_t *name, wchar_t (*path)[256]);
