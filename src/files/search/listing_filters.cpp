#include "files/search/listing_filters.h"

#include "base/growable_array.h"
#include "base/name_patterns.h"
#include "base/text_conversions.h"
#include "files/by_name/directories.h"
#include "files/by_name/full_names.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_names.h"
#include "files/search/wide_texts.h"
#include "files/system/system_info.h"
#include "files/vzo/object_types.h"

#include <span>

namespace {

bool is_dot_name(const wchar_t *name) {
    return std::wcscmp(name, L".") == 0 || std::wcscmp(name, L"..") == 0;
}

struct listed_name {
    std::wstring file;
    int version = 0;
};

listed_name split_listed_name(const char *name) {
    char file[256];
    const int version = get_version_from_ascii_fname(name, file);
    return {to_wide(file), version};
}

// Within braces a ',' belongs to the mask: "*{.prt,.asm}*".
std::vector<std::wstring> split_masks(std::wstring_view masks) {
    std::vector<std::wstring> split(1);
    int braces = 0;
    for (const wchar_t ch : masks) {
        braces += (ch == L'{') - (ch == L'}');
        if (ch == L',' && braces <= 0)
            split.emplace_back();
        else
            split.back() += ch;
    }
    return split;
}

bool is_directory_below(const wchar_t *device, const wchar_t *directory, const kov_dirent *entry) {
    wchar_t path[256];
    return kov_cat_full_path_name(nullptr, device, directory, to_wide(entry->name).c_str(), 0, path) &&
           kov_is_directory(path);
}

} // namespace

// For kov_scandir

int include_files(const wchar_t *directory, const wchar_t *name, const wchar_t *masks, int version) {
    if (is_dot_name(name) || std::wcslen(directory) + std::wcslen(name) >= 256) return 0;
    for (const std::wstring &mask : split_masks(masks))
        if (include_files_matchmask(directory, name, mask.c_str(), version)) return 1;
    return kov_is_local_directory(directory, name);
}

int include_files_matchmask(const wchar_t *, const wchar_t *name, const wchar_t *mask, int version) {
    if (is_dot_name(name)) return 0;
    if (std::wcscmp(mask, L"*") == 0) return 1;
    const listed_name listed = split_listed_name(to_narrow(name).c_str());
    if (version != -1 && version != 0 && version != listed.version) return 0;
    const std::wstring file = lower_case(listed.file), base = file.substr(0, file.rfind(L'.'));
    return !invalid_string(base.c_str()) &&
           (kov_glob_match(mask, file.c_str(), 0) || kov_glob_match(lower_case(mask).c_str(), file.c_str(), 0));
}

int include_directories(const wchar_t *directory, const wchar_t *name, const wchar_t *mask, int) {
    return !is_dot_name(name) && (kov_glob_match(mask, name, 0) || kov_glob_match(lower_case(mask).c_str(), name, 0)) &&
           kov_is_local_directory(directory, name);
}

// For listings

int filter_out_directories(kov_dirent **entries, int count, int start, const wchar_t *device,
                           const wchar_t *directory) {
    const auto is_removed = [&](const kov_dirent *entry) { return is_directory_below(device, directory, entry); };
    return static_cast<int>(std::remove_if(entries + std::min(start, count), entries + count, is_removed) - entries);
}

static int keep_version(std::span<kov_dirent *> entries, int version) {
    const auto others = std::ranges::remove_if(
        entries, [=](const kov_dirent *entry) { return split_listed_name(entry->name).version != version; });
    return static_cast<int>(others.begin() - entries.begin());
}

static int keep_highest_versions(std::span<kov_dirent *> entries) {
    int kept = 0;
    listed_name newest; // of the last name kept
    for (kov_dirent *entry : entries) {
        listed_name listed = split_listed_name(entry->name);
        const bool is_same = kept > 0 && selected_filename_compare(listed.file.c_str(), newest.file.c_str()) == 0;
        if (is_same && listed.version < newest.version) continue;
        if (!is_same) kept++;
        entries[kept - 1] = entry;
        newest = std::move(listed);
    }
    return kept;
}

int filter_version(const wchar_t *, kov_dirent **entries, int version, int count) {
    if (version < 0 || count <= 0) return count;
    const std::span<kov_dirent *> all(entries, count);
    return version == 0 ? keep_highest_versions(all) : keep_version(all, version);
}

void separate_dirents(kov_dirent *const *entries, int count, int start, const wchar_t *device, const wchar_t *directory,
                      kov_dirent ***files, int *file_count, kov_dirent ***directories, int *directory_count) {
    static kov_dirent **listed_files, **listed_directories;
    xar_alloc_or_resize(&listed_files, 0, 10);
    xar_alloc_or_resize(&listed_directories, 0, 10);
    for (int k = 0; k < count; k++) {
        const bool is_directory = k >= start && is_directory_below(device, directory, entries[k]);
        xar_append(is_directory ? &listed_directories : &listed_files, 1, &entries[k]);
    }
    *files = listed_files;
    *file_count = xar_count_func(&listed_files);
    *directories = listed_directories;
    *directory_count = xar_count_func(&listed_directories);
}

// Names and filters

// Each piece is taken where it comes first, which leaves the most room for those behind it; the last one ends the text.
bool wstring_matches_filter(const wchar_t *text, const wchar_t *filter) {
    std::wstring_view rest = text, pieces = filter;
    const std::wstring_view start = pieces.substr(0, pieces.find(L'*'));
    if (start == pieces) return rest == start;
    if (!rest.starts_with(start)) return false;
    rest.remove_prefix(start.size());
    pieces.remove_prefix(start.size() + 1);
    for (std::size_t star; (star = pieces.find(L'*')) != pieces.npos; pieces.remove_prefix(star + 1)) {
        const std::size_t place = rest.find(pieces.substr(0, star));
        if (place == rest.npos) return false;
        rest.remove_prefix(place + star);
    }
    return rest.ends_with(pieces);
}

int filter_string_to_obj_type(const wchar_t *filter) {
    if (!filter) return -1;
    const wchar_t *extension = std::wcsstr(filter, L"*.");
    return extension ? ext_to_type(std::wstring(extension + 2, wcsnlen(extension + 2, 3)).c_str()) : -2;
}

int selected_filename_compare(const wchar_t *first, const wchar_t *second) {
    const int order = std::wcscmp(first, second);
    return (order > 0) - (order < 0);
}
