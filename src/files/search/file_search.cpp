/*
 * Looks for files along search lists, either to open one or to tell its name. Opening goes through
 * open_first, which tries a copy of the caller's record in one directory after the other and
 * stores back the copy that could be opened. Finding takes the wanted name apart, settles its
 * extension, and gives the first match that passes the caller's test. In both, a name that has a
 * directory of its own bypasses the list.
 */
#include "files/search/file_search.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/pointer_lists.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/full_names.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_names.h"
#include "files/search/search_components.h"
#include "files/search/search_directories.h"
#include "files/system/io.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/versions.h"

#include <cstring>
#include <optional>
#include <unistd.h>

namespace {

template <class... Arguments> void trace_search(const char *format, const Arguments &...arguments) {
    if (get_run_mode() == trace_searches) kov_printf(format, arguments...);
}

} // namespace

// The array belongs to this function and is filled anew by the next call. It holds pointers and
// not copies of the texts, so it also depends on the search components staying as they are.
int kov_search_list_dirs(const char *list, const wchar_t *const **directories) {
    static std::vector<const wchar_t *> found;
    found.clear();
    for (const std::wstring &name : search_list_components(to_wide(list).c_str())) {
        const search_component *component = get_search_component(name.c_str(), 0);
        if (component && component->kind == search_path_array) {
            wide_path *entries;
            get_search_array(name.c_str(), &entries);
            for (const wide_path &entry : xar_elements(entries))
                found.push_back(entry);
        } else if (component) {
            kov_search_get_path(name.c_str()); // notes where the current directory is now
            found.push_back(component->text);
        }
    }
    // Counted before the closing null is added. When nothing was found the caller gets a null
    // pointer instead of an array with just the null.
    const auto count = static_cast<int>(found.size());
    found.push_back(nullptr);
    *directories = count ? found.data() : nullptr;
    return count;
}

// Opening

namespace {

// Moves the record to another directory; its name, extension and version stay as they were.
bool put_into_directory(const wchar_t *directory, KovFile *rec) {
    KovFile place;
    char path[vzo_name_room];
    return parse_directory(directory, &place) && vzo_get_path(&place, path) == 0 &&
           vzo_put_host(rec, place.host) == 0 && vzo_put_device(rec, place.device) == 0 && vzo_put_path(rec, path) == 0;
}

using path_test = bool(const char *path);

// Anybody may leave a pipe or an endless file where files are looked for, and nobody could read on behind it.
bool is_strange(KovFile file, int version_mode, path_test *is_good) {
    char name[vzo_name_room];
    // Where no version can be chosen there is nothing to judge, and vzo_fopen decides.
    if (choose_version(&file, version_mode) != 0) return false;
    if (file.version == 1 && !vzo_access(&file, F_OK)) file.version = 0; // the first version may lack its number
    // Strange means that something is there and fails the test. A missing file is not strange, or
    // no new file could be written.
    return vzo_get_file_name(&file, vzo_os_parts, name) == 0 && access(name, F_OK) == 0 && !is_good(name);
}

bool open_found(KovFile *rec, const char *mode, int version, path_test *is_good) {
    const bool is_written = *mode == 'w';
    // A version of 0 asks for the highest one, and so does writing, even when a version was given.
    const int version_mode = is_written || version == 0 ? vzo_highest_version : vzo_own_version;
    // The test has to come before the opening, since opening a pipe can block until somebody opens
    // its other end.
    if (is_strange(*rec, version_mode, is_good) || vzo_fopen(rec, version_mode, mode) != 0) return false;
    char name[vzo_name_room] = "";
    vzo_get_full_name(rec, name);
    trace_search(is_written ? "vzo_search_fopen 1 : opening %s\n" : "vzo_search_fopen 2 : opening %s\n", name);
    return true;
}

// Returns 0 when a file was opened and 1 otherwise, unlike the searches further down, which return
// 1 for success.
int open_first(KovFile *rec, const wchar_t *list, const char *mode, int version, path_test *is_good) {
    // One empty entry makes the loop below run once for a name with a directory, and the record is
    // then used unchanged.
    static const wchar_t *const as_it_stands[] = {L"", nullptr};
    char name[vzo_name_room];
    if (vzo_get_full_name(rec, name) != 0 || (version > 0 && vzo_put_version(rec, version) != 0)) return 1;
    const bool has_directory = std::strchr(name, '/');
    const wchar_t *const *directories = as_it_stands;
    if (!has_directory) kov_search_list_dirs(to_narrow(list).c_str(), &directories);
    for (; directories && *directories; directories++) {
        // A fresh copy for each directory: a failed attempt leaves no traces in the next one, nor
        // in the caller's record.
        KovFile file = *rec;
        if (!has_directory && !put_into_directory(*directories, &file)) continue;
        if (!open_found(&file, mode, version, is_good)) continue;
        *rec = file;
        return 0;
    }
    return 1;
}

} // namespace

int vzo_search_fopen(KovFile *rec, const wchar_t *list, const char *mode, int version) {
    return open_first(rec, list, mode, version, is_regular);
}

// Differs from vzo_search_fopen in its test alone: may_be_own_text decides here which files are
// acceptable.
int search_fopen_own_text(KovFile *rec, const wchar_t *list, const char *mode, int version) {
    return open_first(rec, list, mode, version, may_be_own_text);
}

// Finding

namespace {

// A name that is searched for, taken apart.
struct wanted_file {
    bool has_directory;
    std::wstring base, extension, version;

    std::wstring name() const {
        return base + (extension.empty() ? L"" : L"." + extension) + (version.empty() ? L"" : L"." + version);
    }
};

std::optional<wanted_file> split_wanted_name(const wchar_t *name) {
    const wchar_t *directory, *base, *extension, *version;
    if (generic_parse_filename(name, &directory, nullptr, &base, &extension, &version) != 0 || !base)
        return std::nullopt;
    // A slash counts as a directory even where the parser reports none.
    return wanted_file{directory || std::wcschr(name, L'/'), base, extension ? extension : L"",
                       version ? version : L""};
}

std::optional<wanted_file> check_request(const wchar_t *name, const wchar_t *extension, const char *list,
                                         wide_destination result) {
    // The extension may be missing, but if given it must begin with its dot: ".prt" is accepted,
    // "prt" is not.
    const bool is_sound = name && *name && (!extension || !*extension || *extension == L'.') && list && *list;
    return is_sound && result.text ? split_wanted_name(name) : std::nullopt;
}

// Names with several dots are no names of objects and have their extension in the base name: "my.trail.txt".
bool ends_with_extension(const std::wstring &base, const wchar_t *extension) {
    wchar_t file[vzo_name_room];
    get_asked_version(base.c_str(), file);
    // Something must stand before the extension, so ".txt" alone does not end with ".txt". In
    // "my.trail.txt" the comparison starts at 12 - 4 = 8, which is the last dot.
    const std::size_t length = std::wcslen(file), extension_length = std::wcslen(extension);
    return length > extension_length && wu_strcmp(file + length - extension_length, extension) == 0;
}

// False when the name has another extension, which then counts.
bool complete_extension(const wchar_t *extension, wanted_file *file) {
    if (!extension || !*extension) return true;
    if (file->extension.empty() && ends_with_extension(file->base, extension)) return true;
    if (file->extension.empty()) file->extension = extension + 1;
    return wu_strcmp(file->extension.c_str(), extension + 1) == 0;
}

// Adds to the name as the caller wrote it, with its directory. An extension that is already there
// is kept, even when it is another one.
std::wstring with_extension(const wchar_t *name, const wchar_t *extension, const wanted_file &file) {
    const bool lacks_it = extension && file.extension.empty() && !ends_with_extension(file.base, extension);
    return std::wstring(name) + (lacks_it ? extension : L"");
}

bool exists(const wchar_t *name) {
    KovFile file;
    char path[vzo_name_room];
    // vzo_access may accept the name, yet what lies there can be a directory or a pipe; so the
    // name for the system is tested as well.
    return vzo_parse_to_kov_file(&file, to_narrow(name).c_str()) == 0 && vzo_access(&file, F_OK) &&
           vzo_get_file_name(&file, vzo_os_parts, path) == 0 && is_regular(path);
}

} // namespace

int kov_perform_search(const wchar_t *name, const wchar_t *extension, const char *list, wide_destination result) {
    return search_usable_file(name, extension, list, result, is_any_file);
}

int search_usable_file(const wchar_t *name, const wchar_t *extension, const char *list, wide_destination result,
                       const file_test &is_usable) {
    std::optional<wanted_file> file = check_request(name, extension, list, result);
    if (!file) {
        if (get_run_mode() != 0) kov_printf("KOV_PERFORM_SEARCH: invalid input arguments\n");
        return 0;
    }
    if (file->has_directory) {
        // Without a version, find_version chooses the file. A name with its version is taken as it
        // stands, and is_usable alone judges it.
        const int is_found = file->version.empty()
                                 ? find_version(with_extension(name, extension, *file).c_str(), result)
                                 : store_text(result, name);
        return is_found && is_usable(result.text);
    }
    // This call also fills in a missing extension, so it must come before the name is used. In run
    // mode 0 a mismatch does not end the search, which goes on with the name's own extension.
    if (!complete_extension(extension, &*file) && get_run_mode() != 0) {
        kov_printf("KOV_PERFORM_SEARCH: extension mismatch.\n");
        return 0;
    }
    trace_search("kov_perform_search:  searching for %ws\n", file->name().c_str());
    trace_search("    in %s\n\n", list);
    wchar_t **matches = find_usable_matches(to_wide(list).c_str(), file->name().c_str(), is_usable);
    // The first match is copied into the result before the whole list is freed. No matches, or a
    // result that is too small, give 0.
    const int is_found = matches && store_text(result, matches[0]);
    xar_pblock_free(&matches);
    return is_found;
}

int kov_perform_search_no_ver(const wchar_t *name, const wchar_t *extension, const char *list,
                              wide_destination result) {
    return search_usable_file_no_ver(name, extension, list, result, is_any_file);
}

// Walks through the list itself and joins the name to each directory with version 0, so the result
// gets no version added.
int search_usable_file_no_ver(const wchar_t *name, const wchar_t *extension, const char *list, wide_destination result,
                              const file_test &is_usable) {
    static constexpr const char *caller = "KOV_PERFORM_SEARCH_NO_VER";
    std::optional<wanted_file> file = check_request(name, extension, list, result);
    if (!file) {
        dbg_print_info(caller, "invalid input arguments\n");
        return 0;
    }
    // The test sees the text as the caller will get it. It is stored before it is tested, so after
    // a 0 the result may hold a name that was refused.
    const auto take = [&](const std::wstring &path) { return store_text(result, path) && is_usable(result.text); };
    if (file->has_directory) return take(with_extension(name, extension, *file));
    if (!complete_extension(extension, &*file)) {
        dbg_print_info(caller, "extension mismatch.\n");
        // As in search_usable_file, a mismatch ends the search in run modes other than 0.
        if (get_run_mode() != 0) return 0;
    }
    trace_search("kov_perform_search_no_ver:  searching for %ws\n", file->name().c_str());
    trace_search("    in %s\n\n", list);
    for (const std::wstring &component : search_list_components(to_wide(list).c_str())) {
        wide_path path;
        const wchar_t *directory = kov_search_get_path(component.c_str());
        // The order matters: the path must fit and exist before it is stored and put to the
        // caller's test. A failure at one of these steps leads on to the next component.
        if (kov_cat_full_path_name(nullptr, nullptr, directory, file->name().c_str(), 0, path) && exists(path) &&
            take(path))
            return 1;
    }
    return 0;
}
