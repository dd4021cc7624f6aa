#include "files/search/newest_files.h"

#include "base/hash_table.h"
#include "base/name_patterns.h"
#include "base/narrow_strings.h"
#include "base/string_lists.h"
#include "files/os/full_names.h"
#include "files/os/object_types.h"
#include "files/os/text_conversions.h"
#include "files/os/versioned_names.h"
#include "files/search/file_search.h"
#include "files/search/search_components.h"
#include "files/search/search_directories.h"

namespace {

// Listed names have up to 40 characters.
struct newest_file {
    const wchar_t *directory; // null in a new item
    int version;
    char name[44]; // as it stands there
};
constexpr int key_room = 80; // a multiple of the items' alignment

newest_file *find_item(hash_table *table, const char *file) {
    return static_cast<newest_file *>(hash_access_item(table, file, hash_narrow_key, 0, hash_find_or_create));
}

void note_file(hash_table *table, const wchar_t *directory, const char *name) {
    char file[key_room];
    const int version = get_version_from_ascii_fname(name, file);
    newest_file *newest = find_item(table, file);
    if (!newest || (newest->directory && version <= newest->version)) return;
    newest->directory = directory;
    newest->version = version;
    store_text<char>(newest->name, name);
}

} // namespace

hash_table *kov_search_highest_versions(const wchar_t *directory, const char *pattern, hash_table *table) {
    const auto names = names_in_directory(directory);
    if (!names) return nullptr;
    std::string lower = pattern, upper = pattern;
    convert_to_lower(pattern, lower.data());
    kov_cnvrt_to_upper(pattern, upper.data());
    for (const std::string_view name : names->all()) {
        if (!kov_glob_match_ascii(lower.c_str(), name.data(), 0) &&
            !kov_glob_match_ascii(upper.c_str(), name.data(), 0))
            continue;
        if (!table) table = hash_initialize(sizeof(newest_file), 32, hash_narrow_key, nullptr, key_room, 0);
        note_file(table, directory, name.data());
    }
    return table;
}

wchar_t **kov_search_find_files_(const char *pattern, const wchar_t *const *directories, int *count) {
    hash_table *table = nullptr;
    for (; directories && *directories; directories++)
        if (hash_table *added = kov_search_highest_versions(*directories, pattern, table)) table = added;
    wchar_t **files = nullptr;
    *count = 0;
    if (!table) return nullptr;
    hash_seq_start(table);
    while (const auto *file = static_cast<const newest_file *>(hash_seq_access(table))) {
        wide_path path;
        if (!kov_cat_full_path_name(nullptr, nullptr, file->directory, to_wide(file->name).c_str(), 0, path)) continue;
        xwtext_insert(&files, -1, path);
        ++*count;
    }
    hash_remove_table(table);
    return files;
}

wchar_t **kov_search_find_files(const int *types, int type_count, const wchar_t *list, int *count) {
    const wchar_t *const *directories;
    kov_search_list_dirs(to_narrow(list).c_str(), &directories);
    return kov_search_find_files_(get_object_extension_filter(types, type_count), directories, count);
}
