/*
 * Brings directory texts into the forms that the search code needs. The general and system forms
 * are made from the text alone; kov_get_full_directory_spec asks the system whether the directory
 * is there and gives back an absolute path, the form in which path arrays keep their entries.
 * Results go to the caller's array, apart from the two conversions of file names, which keep
 * theirs in static strings.
 */
#include "files/search/path_forms.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/directories.h"
#include "files/by_name/versioned_names.h"
#include "files/search/installation.h"
#include "files/system/system_info.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"

#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

static std::wstring text_of(const wchar_t *directory) {
    return directory ? directory : L"";
}

static std::wstring without_delimiter(std::wstring directory) {
    // Stops at one character, so "/" stays the root and doesn't become empty.
    while (directory.size() > 1 && directory.ends_with(L'/'))
        directory.pop_back();
    return directory;
}

int get_general_path_format(const wchar_t *directory, wide_destination result) {
    return store_text(result, without_delimiter(text_of(directory)));
}

int get_system_path_format(const wchar_t *base, const wchar_t *relative, wide_destination result) {
    std::wstring path = text_of(base), below = text_of(relative);
    for (std::wstring *part : {&path, &below})
        if (!part->empty() && !part->starts_with(L'/')) part->insert(0, 1, L'/');
    // A root base is dropped, since below brings its own '/': "/" and "text" give "/text", not
    // "//text". With nothing below, the base keeps a '/' at its end.
    if (!below.empty()) path = path == L"/" ? L"" : without_delimiter(path);
    return store_text(result, path + below);
}

int get_system_path_to_directory(const char *subdirectory, wide_destination result) {
    return get_system_path_format(system_dir(), to_wide(subdirectory).c_str(), result);
}

// The directory is only looked at. Entering it to ask where that is would leave the process there if anything went
// wrong on the way back.
bool kov_get_full_directory_spec(const wchar_t *directory, wide_destination result) {
    if (!directory || blankstr(directory)) return dir_get(result);
    KovFile place;
    char name[vzo_name_room];
    if (vzo_parse_to_kov_file(&place, to_narrow(directory).c_str()) != 0 || vzo_is_local(&place) != 1 ||
        vzo_get_file_name(&place, vzo_os_parts, name) != 0 || !kov_is_directory(name) ||
        faccessat(AT_FDCWD, name, X_OK, AT_EACCESS) != 0)
        return false;
    if (*name == '/') return vzo_get_full_name(&place, name) == 0 && store_wide(result, name);
    std::error_code error;
    // canonical resolves links and dots from the current directory and gives no '/' at the end,
    // except for the root. In "/work", "lib" becomes "/work/lib/".
    const std::string path = std::filesystem::canonical(name, error).string();
    return !error && store_wide(result, path == "/" ? "/" : (path + "/").c_str());
}

void check_dir_delim(wide_destination directory) {
    const std::size_t length = std::wcslen(directory.text);
    // A text of 254 characters still gets its '/'; with the zero that fills 256 places, the size
    // of a wide_path.
    const bool has_room = length + 1 < directory.room && length < 255;
    // An empty text stays empty, for '/' would make it the root.
    if (length == 0 || directory.text[length - 1] == L'/' || !has_room) return;
    directory.text[length] = L'/';
    directory.text[length + 1] = L'\0';
}

bool dir_syntax_valid(const wchar_t *directory) {
    return directory && *directory;
}

const wchar_t *sys_generic_to_filename(const wchar_t *name) {
    static std::wstring kept;
    return name ? (kept = name).c_str() : nullptr;
}

const wchar_t *sys_filename_to_generic(const wchar_t *name) {
    static std::wstring kept;
    return name ? (kept = name).c_str() : nullptr;
}

int lower_filespec(const wchar_t *name, wide_destination result) {
    return cnvrt_filenm_only_to_lower(name, result);
}
