/*
 * Takes file paths apart into records and puts them together again. Directories enter a record
 * through kov_update_file_path_base, which converts them to general form, and generate_file_spec
 * makes the full name from the parts, in the form of the system. Where a directory has to be
 * changed for one answer, this is done on a copy of the record.
 */
#include "files/search/file_paths.h"

#include "base/pointer_lists.h"
#include "base/string_lists.h"
#include "base/text_conversions.h"
#include "files/by_name/full_names.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_files.h"
#include "files/search/path_forms.h"
#include "files/search/wide_texts.h"
#include "files/system/system_info.h"

namespace {

bool is_empty(const wchar_t *text) {
    return !text || !*text;
}

// Looks at the beginning of the path; a null directory counts as empty and passes.
bool leads_out(const wchar_t *directory) {
    const std::wstring_view path = directory ? directory : L"";
    return path.starts_with(L"./") || path.starts_with(L"../") || path == L"..";
}

} // namespace

int kov_make_default_filepath(kov_file_path *record, const wchar_t *name) {
    if (!record) return 0;
    *record = {};
    record->version = -1;
    return store_text<wchar_t>(record->name, lower_case(name ? name : L""));
}

int kov_get_filepath_version(const kov_file_path *record) {
    return record ? record->version : -2;
}

const wchar_t *kov_get_filepath_name(const kov_file_path *record) {
    static std::wstring name;
    const wchar_t *base = nullptr;
    if (record) parse_filename(record->name, nullptr, &base, nullptr, nullptr);
    // A null record, or a name without a base, gives an empty text and not null.
    return (name = base ? base : L"").c_str();
}

int kov_get_filepath_directory(const kov_file_path *record, wide_destination result, bool with_relative) {
    if (!record) return 0;
    kov_file_path path = *record;
    if (!with_relative) path.relative_directory[0] = L'\0';
    wchar_t name[256];
    const wchar_t *directory;
    // The full name is made first and its directory taken from that, so that base and relative
    // directory are joined in one place. A record without directories yields a bare name, hence
    // the test for null.
    return generate_file_spec(&path, nullptr, 0, name) &&
           get_host_path_name(name, nullptr, nullptr, &directory, nullptr, nullptr, nullptr) == 0 && directory &&
           store_text(result, directory);
}

// Host, device and base directory are left out, so the same file below two different bases has the
// same identifier.
int kov_make_filepath_identifier(const kov_file_path *record, wide_destination result) {
    wchar_t directory[256];
    return record && result.text && get_system_path_format(nullptr, record->relative_directory, directory) &&
           kov_cat_full_path_name(nullptr, nullptr, directory, kov_get_filepath_name(record), 0, result);
}

int kov_update_file_path_base(const wchar_t *directory, kov_file_path *record) {
    if (!directory || !record) return 0;
    std::wstring path = directory;
    // Without the closing slash the last level would be taken for a file name: "/a/b" would give
    // the directory "/a".
    if (!path.ends_with(L'/')) path += L'/';
    const wchar_t *host, *device, *levels;
    if (get_host_path_name(path.c_str(), &host, &device, &levels, nullptr, nullptr, nullptr) != 0) return 0;
    kov_file_path changed = *record;
    const bool fits = store_text<wchar_t>(changed.host, host ? host : L"") &&
                      store_text<wchar_t>(changed.device, device ? device : L"") &&
                      get_general_path_format(levels, changed.base_directory);
    if (fits) *record = changed;
    return fits;
}

int generate_file_path(const wchar_t *base, const wchar_t *relative, kov_file_path *record) {
    if ((is_empty(base) && is_empty(relative)) || leads_out(base) || leads_out(relative) || !record) return 0;
    // An empty base skips the update below, and the record's former base would remain.
    record->host[0] = record->device[0] = record->base_directory[0] = L'\0';
    if (!is_empty(base) && !kov_update_file_path_base(base, record)) return 0;
    wchar_t path[256];
    // The relative directory is stored before the disk is asked, so the record has changed even
    // when the answer is 0.
    return get_general_path_format(relative, record->relative_directory) &&
           get_system_path_format(record->base_directory, record->relative_directory, path) && kov_is_directory(path);
}

int generate_file_spec(const kov_file_path *record, const wchar_t *directory, int versioned, wide_destination result) {
    if (!record || !result.text) return 0;
    kov_file_path file = *record;
    if (!is_empty(directory) && !kov_update_file_path_base(directory, &file)) return 0;
    // Without a directory the bare name is the answer, with no version even when one is asked for.
    // An empty name gives 0.
    if (!*file.base_directory && !*file.relative_directory) return *file.name && store_text(result, file.name);

    wchar_t levels[256], path[256];
    if (!get_system_path_format(file.base_directory, file.relative_directory, levels) ||
        !kov_cat_full_path_name(file.host, file.device, levels, file.name, 0, path))
        return 0;
    int version = 0;
    // A record with version 3 gives 3, one with -1 the highest on disk. A directory has no
    // version, and 0 stands for none.
    if (versioned > 0 && !kov_is_directory(path))
        version = file.version > 0 ? file.version : kov_get_highest_version(path);
    return kov_cat_full_path_name(file.host, file.device, levels, file.name, version, result);
}

// Components

int components_to_kov_file_path(kov_file_path *record, const wchar_t *const *components, int count) {
    // No components leave the record as it was, and that counts as success.
    if (count <= 0) return 1;
    std::wstring directory;
    // The last component is the name: "a", "b", "c.prt" become the relative directory "/a/b" and
    // the name "c.prt".
    for (int level = 0; level < count - 1; level++)
        (directory += L'/') += components[level];
    kov_file_path changed = *record;
    const bool fits = store_text<wchar_t>(changed.relative_directory, directory) &&
                      store_text<wchar_t>(changed.name, components[count - 1]);
    if (fits) *record = changed;
    return fits;
}

int kov_file_path_to_components(wchar_t ***components, const kov_file_path *record) {
    // The array is used again, so what an earlier call left in it has to go first.
    if (*components) xar_pblock_reset(components);
    for (const std::wstring &level : split_text(record->relative_directory, L'/'))
        xwtext_insert(components, -1, level.c_str());
    // An empty name adds no component, so the last one can then be a directory level.
    if (*record->name) xwtext_insert(components, -1, record->name);
    return xar_count_func(components);
}
