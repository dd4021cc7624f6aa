#include "files/by_name/name_parts.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/by_name/dotted_name.h"
#include "files/by_name/full_names.h"
#include "files/by_name/versioned_names.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"

#include <cstdlib>
#include <optional>

namespace {

template <class Character> struct name_parts { std::basic_string<Character> directory, base, extension, version; };

template <class Character> void give(const Character **result, const std::basic_string<Character> &part) {
    if (result) *result = part.empty() ? nullptr : part.c_str();
}

// Keeps what a parser has found, which may be nothing, for its caller.
template <class Character>
int give_parts(const std::optional<name_parts<Character>> &found, name_parts<Character> *kept,
               const Character **directory, const Character **base, const Character **extension,
               const Character **version) {
    *kept = found.value_or(name_parts<Character>());
    give(directory, kept->directory);
    give(base, kept->base);
    give(extension, kept->extension);
    give(version, kept->version);
    return found ? 0 : name_not_parsed;
}

template <class Character> bool is_too_long(const Character *name) {
    if (std::basic_string_view<Character>(name).size() <= 256) return false;
    if (get_run_mode() != 0) kov_printf("parse_file: Filename too long\n");
    return true;
}

template <class Character> std::optional<name_parts<Character>> split_os_name(const Character *name) {
    using text = std::basic_string<Character>;
    if (is_too_long(name)) return std::nullopt;
    const dotted_name<Character> split(name);
    std::basic_string_view<Character> extension = split.extension(), version = split.version();
    if (const std::size_t mark = extension.find(';'); version.empty() && mark != extension.npos) {
        version = extension.substr(mark + 1);
        extension = extension.substr(0, mark);
    }
    return name_parts<Character>{text(split.directory()), text(split.base()), text(extension), text(version)};
}

// Without a number in the place of the version, the whole file name is the base name.
std::optional<name_parts<wchar_t>> split_numbered_name(const wchar_t *name) {
    auto parts = split_os_name(name);
    if (parts && !iswsnum(parts->version.c_str())) parts = {parts->directory, name + parts->directory.size(), L"", L""};
    return parts;
}

// The device and the path; nothing on other hosts.
std::wstring directory_of(const KovFile &file) {
    char directory[vzo_name_room] = "";
    const bool has_directory = *file.path || *file.device;
    if (has_directory && vzo_is_local(&file) == 1)
        vzo_get_file_name(&file, *file.path ? vzo_directory_parts : vzo_device_part, directory);
    return to_wide(directory);
}

std::optional<name_parts<wchar_t>> parse_name(const wchar_t *name) {
    KovFile file;
    if (is_too_long(name) || parse_to_vzo(&file, to_narrow(name).c_str()) != 0) return std::nullopt;
    if (file.obj_type == vzo_directory) return name_parts<wchar_t>{directory_of(file), L"", L"", L""};
    char base[vzo_name_room] = "";
    vzo_get_name(&file, base);
    name_parts<wchar_t> parts = {directory_of(file), to_wide(base), to_wide(file.extension), L""};
    if (file.obj_type == vzo_plain_file && parts.extension.empty()) {
        // Records keep an extension that is longer than those of objects in the name.
        const auto longer = split_numbered_name(parts.base.c_str());
        parts = {parts.directory, longer->base, longer->extension, longer->version};
    }
    if (file.version) parts.version = std::to_wstring(file.version);
    return parts;
}

// The full form in its parts, taken off its text one after the other.
struct full_name {
    std::wstring host, device, directory, base, extension;
    int version = 0;

    explicit full_name(std::wstring_view text) {
        take_host(&text);
        take_device(&text);
        take_directory(&text);
        take_version(&text);
        const std::size_t dot = text.rfind(L'.');
        const bool has_extension = dot != text.npos && dot > 0;
        base = text.substr(0, has_extension ? dot : text.npos);
        if (has_extension) extension = text.substr(dot + 1);
    }

private:
    void take_host(std::wstring_view *text) {
        const std::size_t colon = text->find(L':');
        if (colon == text->npos) return;
        const std::wstring_view rest = text->substr(colon + 1);
        const bool is_double = rest.starts_with(L':');
        if (!is_double && !rest.starts_with(L'/')) return;
        host = text->substr(0, colon);
        *text = rest.substr(is_double);
    }
    void take_device(std::wstring_view *text) {
        const std::size_t colon = text->find(L':'), slash = text->find(L'/');
        if (colon != text->npos) {
            device = text->substr(0, colon);
            text->remove_prefix(colon + 1);
        } else if (text->starts_with(L'$') && slash != text->npos) {
            device = text->substr(1, slash - 1);
            text->remove_prefix(slash);
        }
    }
    void take_directory(std::wstring_view *text) {
        std::size_t end = text->npos;
        for (const wchar_t delimiter : {L'/', L']', L'\\'})
            if (end == text->npos) end = text->rfind(delimiter);
        directory = text->substr(0, end + 1);
        text->remove_prefix(end + 1);
    }
    void take_version(std::wstring_view *text) {
        wchar_t rest[257];
        if (get_version_num(text->data(), &version, rest)) *text = text->substr(0, std::wcslen(rest));
    }
};

} // namespace

int parse_filename(const wchar_t *name, const wchar_t **directory, const wchar_t **base, const wchar_t **extension,
                   const wchar_t **version) {
    static name_parts<wchar_t> kept;
    return give_parts(parse_name(name), &kept, directory, base, extension, version);
}

int parse_os_filename(const wchar_t *name, const wchar_t **directory, const wchar_t **base, const wchar_t **extension,
                      const wchar_t **version) {
    static name_parts<wchar_t> kept;
    return give_parts(split_numbered_name(name), &kept, directory, base, extension, version);
}

int proj_parse_filename(const char *name, const char **directory, const char **base, const char **extension,
                        const char **version) {
    static name_parts<char> kept;
    return give_parts(split_os_name(name), &kept, directory, base, extension, version);
}

int generic_parse_filename(const wchar_t *name, const wchar_t **directory, const wchar_t **instance,
                           const wchar_t **generic, const wchar_t **extension, const wchar_t **version) {
    static name_parts<wchar_t> kept;
    static std::wstring kept_generic;
    std::wstring member(name), family;
    const std::size_t open = member.find(L'<'), close = member.find(L'>');
    const bool has_brackets = open != member.npos || close != member.npos;
    const bool is_sound = !has_brackets || (close != member.npos && open < close);
    if (has_brackets && is_sound) {
        family = member.substr(open + 1, close - open - 1);
        member.erase(open, close - open + 1);
    }
    auto found = is_sound ? parse_name(member.c_str()) : std::nullopt;
    if (found && !has_brackets) family.swap(found->base);
    give(generic, kept_generic = found ? family : L"");
    return give_parts(found, &kept, directory, instance, extension, version);
}

int get_gen_name(const wchar_t *name, wide_destination result) {
    const wchar_t *directory, *generic, *extension, *version;
    const int status = generic_parse_filename(name, &directory, nullptr, &generic, &extension, &version);
    if (status != 0) return status;
    if (!generic) return 4;
    const int number = version ? static_cast<int>(std::wcstol(version, nullptr, 10)) : 0;
    const bool fits = kov_cat_full_path_name_ext(nullptr, nullptr, directory, generic, extension, number, result);
    return fits ? 0 : name_not_parsed;
}

int get_host_path_name(const wchar_t *path, const wchar_t **host, const wchar_t **device, const wchar_t **directory,
                       const wchar_t **base, const wchar_t **extension, int *version) {
    static full_name kept(L"");
    const bool is_refused = is_too_long(path);
    kept = full_name(is_refused ? L"" : path);
    give(host, kept.host);
    give(device, kept.device);
    give(directory, kept.directory);
    give(base, kept.base);
    give(extension, kept.extension);
    if (version) *version = kept.version;
    return is_refused ? name_not_parsed : 0;
}

bool is_path_absolute(const wchar_t *path) {
    if (const wchar_t *colon = std::wcschr(path, L':')) return colon[colon[1] == L':' ? 2 : 1] == L'/';
    return path[std::wcsspn(path, L" \t\n\v\f\r")] == L'/';
}

bool filepath_is_local(const wchar_t *path) {
    KovFile file;
    return parse_to_vzo(&file, to_narrow(path).c_str()) == 0 && vzo_is_local(&file) == 1;
}

bool iswsnum(const wchar_t *text) {
    if (!*text) return true;
    if (*text == L'+' || *text == L'-') text++;
    return *text && !text[std::wcsspn(text, L"0123456789")];
}
