#include "files/by_name/versioned_names.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/dotted_name.h"
#include "files/by_name/name_parts.h"

#include <climits>
#include <cstdlib>

namespace {

bool is_digit(int ch) {
    return ch >= '0' && ch <= '9';
}

// A version runs to the end of the name: "x.3dm" has none.
bool is_number(const wchar_t *text) {
    if (*text == L'-') text++;
    return *text && !text[std::wcsspn(text, L"0123456789")];
}

int to_number(const wchar_t *text) {
    return static_cast<int>(std::clamp<long>(std::wcstol(text, nullptr, 10), INT_MIN, INT_MAX));
}

// The last such character of the file name, unless the name begins with it.
template <class Character> std::size_t last_mark(const dotted_name<Character> &parts, Character mark) {
    const std::size_t place = parts.name.rfind(mark);
    return place != parts.name.npos && place > parts.file ? place : parts.name.npos;
}

template <class Character> int strip_version(const Character *name, text_destination<Character> result) {
    const dotted_name<Character> parts(name);
    return store_text(result, parts.name.substr(0, parts.second_dot));
}

template <class Character> int strip_extension(const Character *name, text_destination<Character> result) {
    const dotted_name<Character> parts(name);
    return store_text(result, parts.name.substr(0, parts.first_dot));
}

} // namespace

int get_path_name_ext(const wchar_t *name, wide_destination directory, wide_destination base,
                      wide_destination extension) {
    const dotted_name<wchar_t> parts(name);
    return store_text(directory, parts.directory()) & store_text(base, parts.base()) &
           store_text(extension, parts.name.substr(parts.first_dot));
}

int get_path_name_ext_ver(const wchar_t *name, wide_destination directory, wide_destination base,
                          wide_destination extension, wide_destination version) {
    const dotted_name<wchar_t> parts(name);
    return store_text(directory, parts.directory()) & store_text(base, parts.base()) &
           store_text(extension, parts.extension()) & store_text(version, parts.version());
}

bool fname_has_version(const wchar_t *name) {
    const std::wstring version(dotted_name<wchar_t>(name).version());
    return !version.empty() && iswsnum(version.c_str());
}

int get_version_num(const wchar_t *name, int *version, wide_destination rest) {
    const dotted_name<wchar_t> parts(name);
    std::size_t mark = last_mark(parts, L';');
    if (mark == parts.name.npos) mark = last_mark(parts, L'.');
    const bool has_number = mark != parts.name.npos && is_number(name + mark + 1);
    *version = has_number ? to_number(name + mark + 1) : 0;
    return store_text(rest, parts.name.substr(0, *version ? mark : parts.name.npos));
}

int get_asked_version(const wchar_t *name, wide_destination rest) {
    const dotted_name<wchar_t> parts(name);
    const std::size_t dot = last_mark(parts, L'.');
    const bool has_number = dot != parts.name.npos && is_number(name + dot + 1);
    const int version = has_number ? to_number(name + dot + 1) : 0;
    return store_text(rest, parts.name.substr(0, has_number ? dot : parts.name.npos)) ? version : 0;
}

int get_version_from_ascii_fname(const char *name, narrow_destination result) {
    std::string_view text(name);
    if (text.ends_with('/')) {
        store_text(result, text.substr(0, text.size() - 1));
        return 0;
    }
    const std::size_t dot = last_mark(dotted_name<char>(text), '.');
    const bool has_version =
        dot != text.npos && name[dot + 1] && std::all_of(text.begin() + dot + 1, text.end(), is_digit);
    const long version = has_version ? std::strtol(name + dot + 1, nullptr, 10) : 0;
    return store_text(result, text.substr(0, has_version ? dot : text.npos)) ? std::min<long>(version, INT_MAX) : 0;
}

int strip_version_from_fname(const wchar_t *name, wide_destination result) {
    return strip_version(name, result);
}
int strip_version_from_ascii_fname(const char *name, narrow_destination result) {
    return strip_version(name, result);
}
int strip_version_from_char_name(const char *name, narrow_destination result) {
    return strip_version(name, result);
}

int strip_extension_from_fname(const wchar_t *name, wide_destination result) {
    return strip_extension(name, result);
}
int strip_ext_from_ascii_fname(const char *name, narrow_destination result) {
    return strip_extension(name, result);
}

int add_version_to_fname(const wchar_t *name, int version, wide_destination result) {
    return store_text(result, std::wstring(name) + L"." + std::to_wstring(std::max(version, 1)));
}

int cnvrt_filenm_only_to_lower(const wchar_t *name, wide_destination result) {
    std::wstring folded(name);
    wchar_t *file = folded.data() + dotted_name<wchar_t>(name).file;
    wcnvrt_to_lower(file, file);
    return store_text(result, folded);
}

int file_name_cnvrt_to_lower(const wchar_t *name, wide_destination result) {
    return cnvrt_filenm_only_to_lower(name, result);
}
