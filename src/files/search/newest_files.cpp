/*
 * Collects the newest version of each file that fits a pattern. Directories are read one after the
 * other into a single hash table, whose key is the file name without its version; a later
 * directory replaces an entry only with a higher version. At the end the entries become full names
 * in a growable array, and the table is released. Entries point to the caller's directory texts,
 * which have to stay in place until then.
 */
#include "files/search/newest_files.h"

#include "base/growable_array.h"
#include "base/hash_table.h"
#include "base/name_patterns.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/by_name/full_names.h"
#include "files/by_name/versioned_names.h"
#include "files/search/file_search.h"
#include "files/search/search_components.h"
#include "files/search/search_directories.h"
#include "files/vzo/object_types.h"

#include <climits>

namespace {

constexpr int name_room = NAME_MAX + 1;

struct newest_file {
    const wchar_t *directory; // null in a new item
    int version;
    char name[name_room]; // as it stands there
};

// A bucket is an array, which has its limit. The files that would go beyond it are left out.
void *add_while_there_is_room(int entry_size, hash_bucket *bucket, int remove, int index) {
    // If the limit were ten entries, most would be 9: the ninth still gets in and the next is
    // refused. A removal needs no room and always passes.
    const int most = xar_largest_bytes / entry_size - 1;
    return remove || bucket->count < most ? hash_xar_memory(entry_size, bucket, remove, index) : nullptr;
}

hash_table *make_table() {
    return hash_initialize(sizeof(newest_file), 256, hash_narrow_key, add_while_there_is_room, name_room, 0);
}

newest_file *find_item(hash_table *table, const char *file) {
    return static_cast<newest_file *>(hash_access_item(table, file, hash_narrow_key, 0, hash_find_or_create));
}

void note_file(hash_table *table, const wchar_t *directory, const char *name) {
    char file[name_room];
    const int version = get_version_from_ascii_fname(name, file);
    newest_file *newest = find_item(table, file);
    // Version 5 replaces 3, but a second 5 changes nothing, which is how the first directory wins.
    if (!newest || (newest->directory && version <= newest->version)) return;
    newest->directory = directory;
    newest->version = version;
    // The entry's own spelling, version included, since the key ignores case and couldn't name the
    // file again.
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
        // Made at the first match, so a directory without any leaves a null table null.
        if (!table) table = make_table();
        note_file(table, directory, name.data());
    }
    return table;
}

wchar_t **kov_search_find_files_(const char *pattern, const wchar_t *const *directories, int *count) {
    hash_table *table = nullptr;
    for (; directories && *directories; directories++)
        if (hash_table *added = kov_search_highest_versions(*directories, pattern, table)) table = added;
    wchar_t **files = nullptr;
    if (table) hash_seq_start(table);
    while (const auto *file = static_cast<const newest_file *>(table ? hash_seq_access(table) : nullptr)) {
        wide_path path;
        if (kov_cat_full_path_name(nullptr, nullptr, file->directory, to_wide(file->name).c_str(), 0, path))
            add_match(path, &files);
    }
    hash_remove_table(table);
    *count = xar_count_func(&files);
    return files;
}

wchar_t **kov_search_find_files(const int *types, int type_count, const wchar_t *list, int *count) {
    const wchar_t *const *directories;
    kov_search_list_dirs(to_narrow(list).c_str(), &directories);
    return kov_search_find_files_(get_object_extension_filter(types, type_count), directories, count);
}
