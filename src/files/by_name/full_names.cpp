#include "files/by_name/full_names.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/name_parts.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"

#include <algorithm>

namespace {

constexpr std::size_t longest_name = 255;

template <class Character> std::basic_string<Character> text_of(const Character *part) {
    return part ? part : std::basic_string<Character>();
}

template <class Character>
std::basic_string<Character> join_parts(const Character *host, const Character *device, const Character *directory,
                                        const Character *name) {
    std::basic_string<Character> path = text_of(host), levels = text_of(directory);
    if (!path.empty())
        path += ':';
    else if (device && *device)
        path = Character('$') + text_of(device);
    if (levels.empty() ? !path.empty() : !levels.ends_with('/')) levels += '/';
    return path + levels + text_of(name);
}

template <class Character>
int store_family_name(const Character *instance, const Character *generic, text_destination<Character> result) {
    const std::basic_string<Character> first = text_of(instance), second = text_of(generic);
    if (first.empty() || first == second) return store_text(result, second);
    return store_text(result, second.empty() ? first : first + Character('<') + second + Character('>'));
}

// Puts the levels of "%text%color" below the directory, which may be an empty record.
bool enter_folder(const wchar_t *folder, KovFile *directory) {
    std::string levels = to_narrow(folder) + "/";
    std::ranges::replace(levels, '%', '/');
    levels.erase(0, levels.find_first_not_of('/'));
    if (levels.empty()) return true;
    KovFile below;
    if (parse_to_vzo(&below, levels.c_str()) != 0) return false;
    return (*directory->path ? vzo_build_path(directory, &below, directory) : vzo_copy_kov_file(&below, directory)) ==
           0;
}

} // namespace

int kov_cat_full_path_name(const wchar_t *host, const wchar_t *device, const wchar_t *directory, const wchar_t *name,
                           int version, wide_destination result) {
    std::size_t length = 0;
    for (const wchar_t *part : {host, device, directory, name})
        length += text_of(part).size();
    if (!result.text || length > longest_name) return 0;
    std::wstring path = join_parts(host, device, directory, name);
    const std::wstring suffix = version ? L"." + std::to_wstring(version) : L"";
    if (path.size() + suffix.size() <= longest_name) path += suffix;
    return path.size() < result.room && store_text(result, path);
}

int kov_cat_full_path_name_ext(const wchar_t *host, const wchar_t *device, const wchar_t *directory,
                               const wchar_t *base, const wchar_t *extension, int version, wide_destination result) {
    std::wstring name = text_of(base);
    if (extension && *extension) (name += L'.') += extension;
    return kov_cat_full_path_name(host, device, directory, name.c_str(), version, result);
}

int proj_make_full_filename(const char *host, const char *device, const char *directory, const char *name,
                            const char *extension, int version, narrow_destination result) {
    std::string path = join_parts(host, device, directory, name);
    if (extension && *extension) (path += '.') += extension;
    if (version > 0) path += "." + std::to_string(version);
    return result.text && store_text(result, path) ? 0 : 3;
}

wchar_t *kov_cat_host_and_file_name(const wchar_t *host, const wchar_t *path, wide_destination result) {
    static wchar_t kept[longest_name + 1];
    const wchar_t *device, *directory, *base, *extension;
    int version;
    if (!result.text) result = kept;
    const int status = get_host_path_name(path, nullptr, &device, &directory, &base, &extension, &version);
    store_text(result, L"");
    if (status == 0) kov_cat_full_path_name_ext(host, device, directory, base, extension, version, result);
    return result.text;
}

const wchar_t *make_full_name(const wchar_t *path, const wchar_t *extension) {
    static wchar_t kept[longest_name + 1];
    const wchar_t *directory, *base, *old_extension;
    const int status = get_host_path_name(path, nullptr, nullptr, &directory, &base, &old_extension, nullptr);
    std::wstring file = text_of(base), ending = extension && *extension ? extension : text_of(old_extension);
    wcnvrt_to_lower(file.c_str(), file.data());
    wcnvrt_to_lower(ending.c_str(), ending.data());
    store_text<wchar_t>(kept, L"");
    if (status == 0) kov_cat_full_path_name_ext(nullptr, nullptr, directory, file.c_str(), ending.c_str(), 0, kept);
    return kept;
}

const wchar_t *make_filepath(const wchar_t *name, const wchar_t *directory, const wchar_t *subdirectory,
                             wide_destination result) {
    KovFile folder, file;
    char path[vzo_name_room] = "", file_name[vzo_name_room] = "";
    const bool is_joined = (!directory || !*directory || parse_directory(directory, &folder)) &&
                           (!subdirectory || enter_folder(subdirectory, &folder)) &&
                           parse_to_vzo(&file, to_narrow(name).c_str()) == 0 && vzo_get_full_name(&folder, path) == 0 &&
                           vzo_get_file_name(&file, vzo_file_parts, file_name) == 0;
    store_text(result, is_joined ? to_wide(path) + to_wide(file_name) : L"");
    return name;
}

int make_family_name(const wchar_t *instance, const wchar_t *generic, wide_destination result) {
    return store_family_name(instance, generic, result);
}

int proj_make_family_name(const char *instance, const char *generic, narrow_destination result) {
    return store_family_name(instance, generic, result);
}
