/*
 * Gives the other searches the entries of a directory, the real name of a file's version, and a
 * growable array in which they collect their matches.
 */
#include "files/search/search_directories.h"

#include "base/growable_array.h"
#include "base/string_lists.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/versions.h"

std::shared_ptr<const directory_names> names_in_directory(const wchar_t *directory) {
    std::shared_ptr<const directory_names> names;
    KovFile place;
    if (parse_directory(directory, &place)) read_directory_of(&place, directory_trust::as_set, &names);
    return names;
}

int find_version(const wchar_t *name, wide_destination result) {
    if (kov_get_version_name(name, result, false) < 1) return 0;
    get_real_name(result.text, result); // the first version may lack its number, and others differ in case
    return 1;
}

void add_match(const wchar_t *path, wchar_t ***matches) {
    // A null array skips the test, and the first insert makes it. Once it is full, further matches
    // are left out.
    if (!*matches || !xar_is_full(matches)) xwtext_insert(matches, -1, path);
}
