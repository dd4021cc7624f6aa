#include "files/vzo/name_parser.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/system/system_info.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/path_form.h"
#include "files/vzo/vzo_trace.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <optional>
#include <utility>

constexpr std::size_t longest_name = 255;

// Versions

std::optional<int> read_version(std::string_view text) {
    std::int16_t version;
    const char *end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, version);
    if (error != std::errc{} || stop != end || text.front() == '0') return std::nullopt;
    return version;
}

bool is_vers_string(const char *text) {
    return text && read_version(text).has_value();
}

// Host and device

namespace {

// A host or a device of the neutral notation ends at the "/" of an absolute path, or at a "|" in front of a relative
// one.
bool take_neutral_part(std::string_view *text, std::size_t slashes, narrow_destination part) {
    const std::string_view behind = text->substr(slashes);
    const std::size_t end = behind.find_first_of("/|");
    if (end == 0 || end == behind.npos || store_name(behind.substr(0, end), part) != 0) return false;
    *text = behind.substr(behind[end] == '|' ? end + 1 : end);
    return true;
}

// "host::name" and "host:/name"; what is left may begin with a device, "$device/name". Anything else is the name
// itself.
void take_colon_prefix(std::string_view *text, KovFile *rec) {
    const std::size_t colon = text->find(':');
    const std::string_view host = text->substr(0, colon), behind = text->substr(colon + 1);
    const bool is_host = host.find('/') == host.npos && (behind.starts_with(':') || behind.starts_with('/'));
    if (is_host && store_name(host, rec->host) == 0) *text = behind.substr(behind.front() == ':');

    const std::size_t slash = text->find('/');
    const bool has_device = text->starts_with('$') && slash != text->npos && text->find(':') == text->npos;
    if (has_device && store_name(text->substr(1, slash - 1), rec->device) == 0) text->remove_prefix(slash);
}

// "\\host\C$\name": the drive letter is the device.
bool take_share(std::string_view *text, KovFile *rec) {
    const std::string_view behind = text->substr(2);
    if (behind.find_first_not_of('\\') == behind.npos) return true;
    const std::string_view share = behind.substr(std::min(behind.find('\\'), behind.size()));
    const bool is_drive =
        share.size() > 3 && uppercase(share[1]) >= 'A' && uppercase(share[1]) <= 'Z' && share.substr(2, 2) == "$\\";
    if (!is_drive || store_name(behind.substr(0, behind.size() - share.size()), rec->host) != 0) return false;
    store_name(share.substr(1, 1), rec->device);
    *text = share.substr(3);
    return true;
}

// Stores host and device and takes them off the text. False when the text begins like a prefix that it does not have.
bool take_prefix(std::string_view *text, KovFile *rec) {
    if (text->starts_with("/////"))
        return take_neutral_part(text, 5, rec->host) &&
               (!text->starts_with("///") || take_neutral_part(text, 3, rec->device));
    if (text->starts_with("////")) {
        text->remove_prefix(3);
        return true;
    }
    if (text->starts_with("///") && text->size() > 3) return take_neutral_part(text, 3, rec->device);
    if (text->find(':') != text->npos)
        take_colon_prefix(text, rec);
    else if (text->starts_with("\\\\"))
        return take_share(text, rec);
    return true;
}

// Outside of "[usr.model]", a bracket is a character like any other.
std::size_t directory_length(std::string_view text) {
    for (const char end : text.find('[') == text.npos ? std::string_view("/\\") : std::string_view("]/\\"))
        if (const std::size_t last = text.rfind(end); last != text.npos) return last + 1;
    return 0;
}

struct file_name {
    std::string_view name, extension = {};
    int version = 0;
    bool may_be_object = false;
};

// A file name has up to three parts, name.extension.version, or with a ";" in front of the version. The first line that
// fits says which of them there are:
//
//     .cshrc   README   a.b.     no dot with something on both sides      the whole is the name
//     part1.12                   a version, and nothing behind it         name and version
//     notes.text   a..b          no extension has this length             the whole is the name
//     a.b.c   a.b.2c             what follows is no version               the whole is the name
//     a.c   part1.prt.3                                                   name, extension, perhaps a version
//
// In a name that begins with a dot the last one counts: ".abc.def" has the extension "def". Where the name can't be
// that of an object, three digits are an extension: "my file.123".
file_name split_file_name(std::string_view text) {
    const file_name whole = {text};
    const std::size_t dot = text.front() == '.' ? text.rfind('.') : text.find('.');
    if (dot == 0 || dot == text.npos || text.back() == '.') return whole;

    const std::string_view name = text.substr(0, dot), rest = text.substr(dot + 1);
    const std::size_t end = std::min(rest.find(rest.find(';') == rest.npos ? '.' : ';'), rest.size());
    const std::string_view first = rest.substr(0, end), second = rest.substr(std::min(end + 1, rest.size()));
    const bool is_object = is_object_name(name) && first.size() == 3;
    const int first_version = read_version(first).value_or(0), second_version = read_version(second).value_or(0);

    if (first_version && second.empty() && (is_object || first.size() != 3)) return {name, "", first_version};
    if (first.empty() || first.size() > 3) return whole;
    if (!second.empty() && !second_version) return whole;
    return {name, first, second_version, is_object};
}

int parse_name(std::string_view text, KovFile *rec) {
    const std::size_t length = directory_length(text);
    std::string directory(text.substr(0, length));
    std::string_view name = text.substr(length);
    if (directory.empty() && name.find('[') != name.npos) return VZO_E_INVALID_INPUT;
    if (name == "..") directory += "../";
    if (name == "." || name == "..") name = {};

    std::string path;
    if (!directory.empty() && !read_directory(directory, &path)) return VZO_E_INVALID_INPUT;
    if (!put_directory(rec, path)) return VZO_E_INVALID_INPUT;
    if (name.empty()) return vzo_put_obj_type(rec, vzo_directory);

    const file_name parts = split_file_name(name);
    if (!put_file_name(rec, parts.name)) return VZO_E_INVALID_INPUT;
    store_name(parts.extension, rec->extension);
    rec->version = static_cast<std::int16_t>(parts.version);
    rec->obj_type = static_cast<std::int16_t>(parts.may_be_object ? type_of_extension(rec->extension) : vzo_plain_file);
    return VZO_E_NO_ERROR;
}

} // namespace

int parse_to_vzo(KovFile *rec, const char *text) {
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    rec->host[0] = rec->device[0] = rec->path[0] = rec->name[0] = rec->extension[0] = '\0';
    rec->obj_type = vzo_unclassified;
    rec->version = 0;
    if (!text) return VZO_E_INVALID_INPUT;
    std::string_view rest = text;
    return take_prefix(&rest, rec) ? parse_name(rest, rec) : VZO_E_INVALID_INPUT;
}

// Empty when the file is on another host.
static std::string name_on_this_host(const KovFile *rec) {
    char name[vzo_name_room];
    return vzo_is_local(rec) == 1 && vzo_get_file_name(rec, vzo_os_parts, name) == 0 ? name : "";
}

int vzo_to_standard_form(KovFile *rec) {
    if (!kov_file_is_valid(rec) || rec->obj_type != vzo_unclassified) return VZO_E_NOT_VALID;
    const std::string given = name_on_this_host(rec);
    if (kov_is_directory(given.c_str())) return vzo_put_obj_type(rec, vzo_directory);
    const bool is_object = rec->name[0] && is_object_name(rec->name);
    rec->obj_type = static_cast<std::int16_t>(is_object ? type_of_extension(rec->extension) : vzo_plain_file);

    // The name of an object is written in lower case, and may lead to a directory only now.
    const std::string written = name_on_this_host(rec);
    const bool is_directory = written != given && kov_is_directory(written.c_str());
    return is_directory ? vzo_put_obj_type(rec, vzo_directory) : VZO_E_NO_ERROR;
}

// Variables

// What stands around the value of a variable takes on the form of the value: "[$HOME.x]a.c" is "/home/u/x/a.c".
static void write_like_unix(std::string *before, std::string *behind) {
    if (before->find('[') != before->npos) {
        std::ranges::replace(*before, '[', '/');
        std::ranges::replace(*before, '.', '/');
    } else {
        std::ranges::replace(*before, '\\', '/');
    }
    if (const std::size_t bracket = behind->rfind(']'); bracket != behind->npos) {
        std::replace(behind->begin(), behind->begin() + static_cast<std::ptrdiff_t>(bracket), '.', '/');
        (*behind)[bracket] = '/';
    } else {
        std::ranges::replace(*behind, '\\', '/');
    }
}

static std::string with_variables(std::string text) {
    bool is_first = true;
    for (std::size_t dollar = 0; (dollar = text.find('$', dollar)) != text.npos;) {
        const std::size_t end = std::min(text.find_first_of("./]\\", dollar), text.size());
        const char *value = std::getenv(text.substr(dollar + 1, end - dollar - 1).c_str());
        if (!value) {
            dollar = end;
            continue;
        }
        std::string before = text.substr(0, dollar), behind = text.substr(end);
        if (std::exchange(is_first, false)) write_like_unix(&before, &behind);
        text = before + value + behind;
        dollar = text.size() - behind.size();
    }
    return text;
}

int vzo_parse_to_kov_file(KovFile *rec, const char *text) {
    vzo_trace("vzo_parse_to_kov_file: parsing %s into a structure\n", text);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (is_cur_dir_record(rec) || !text || std::strlen(text) > longest_name) return VZO_E_INVALID_INPUT;
    const std::string name = with_variables(text);
    if (name.size() > longest_name) return VZO_E_INVALID_INPUT;
    if (const int code = parse_to_vzo(rec, name.c_str())) return code;
    if (rec->obj_type == vzo_directory) return VZO_E_NO_ERROR;
    rec->obj_type = vzo_unclassified;
    return vzo_to_standard_form(rec);
}

bool parse_directory(const wchar_t *name, KovFile *directory) {
    if (!name) return false;
    std::string text = *name ? to_narrow(name) : "./";
    for (const char *end : {"", "/"}) // without a '/', a directory that is not there yet looks like a file
        if (vzo_parse_to_kov_file(directory, (text += end).c_str()) == 0 && directory->obj_type == vzo_directory)
            return true;
    return false;
}

// Components

int vzo_parse_to_components(const wchar_t *wtext, wide_destination whost, wide_destination wdevice,
                            wide_destination wpath, wide_destination wname, wide_destination wext, int *version) {
    if (!wtext || std::wcslen(wtext) > longest_name) return VZO_E_INVALID_INPUT;
    KovFile file;
    const int code = parse_to_vzo(&file, to_narrow(wtext).c_str());
    char path[vzo_name_room], name[sizeof file.path];
    vzo_get_path(&file, path);
    vzo_get_name(&file, name);
    const bool fits = store_wide(whost, file.host) && store_wide(wdevice, file.device) && store_wide(wpath, path) &&
                      store_wide(wname, name) && store_wide(wext, file.extension);
    if (version) *version = file.version;
    return code || fits ? code : VZO_E_INVALID_NAME;
}
