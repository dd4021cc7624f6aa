#include "browser/documents/paths.h"

#include "browser/documents/file_trace.h"
#include "browser/text/text_case.h"
#include "files/system/directory_entries.h"

#include <initializer_list>
#include <memory>
#include <sys/stat.h>

std::string dir_append_file(std::string directory, std::string_view name) {
    if (!directory.ends_with('/')) directory += '/';
    return directory.append(name);
}

std::string get_path_directory(std::string_view path) {
    const std::size_t slash = path.rfind('/');
    return slash == path.npos ? "./" : std::string(path.substr(0, slash + 1));
}

std::string get_path_tail(std::string_view path) {
    return std::string(path.substr(path.rfind('/') + 1));
}

bool is_full_path(std::string_view path) {
    return path.starts_with('/');
}

std::string plain_file_name(std::string_view path) {
    const std::string name = get_path_tail(path);
    return in_lower_case(name.substr(0, name.rfind(';')));
}

int file_cmp(std::string_view a, std::string_view b) {
    return plain_file_name(a).compare(plain_file_name(b));
}

bool doc_fexists_(const std::string &path) {
    trace_file_operation("doc_fexists", path);
    struct stat status;
    return stat(path.c_str(), &status) == 0;
}

namespace {

enum name_form { as_given, lower_case, upper_case, lower_case_version_1, upper_case_version_1 };

name_form current_form = lower_case; // the one that last led to a file

std::string hsfs_dir_append(const std::string &directory, std::string_view name, name_form form) {
    const std::string given(name);
    switch (form) {
    case lower_case:
    case lower_case_version_1:
        return dir_append_file(directory, in_lower_case(given));
    case upper_case:
    case upper_case_version_1:
        return dir_append_file(directory, in_upper_case(given));
    default:
        return dir_append_file(directory, given);
    }
}

std::string hsfs_file_append(const std::string &directory, std::string_view name, name_form form) {
    const bool has_version = form == lower_case_version_1 || form == upper_case_version_1;
    return hsfs_dir_append(directory, name, form) + (has_version ? ";1" : "");
}

using append_in_form = std::string (*)(const std::string &directory, std::string_view name, name_form form);

std::string find_in_forms(append_in_form append, std::initializer_list<name_form> forms, const std::string &directory,
                          std::string_view name) {
    if (directory.empty() || name.empty()) return "";
    const name_form latest = current_form;
    std::string path = append(directory, name, latest);
    if (doc_fexists_(path)) return path;
    for (const name_form form : forms) {
        if (form == latest) continue;
        path = append(directory, name, form);
        if (!doc_fexists_(path)) continue;
        current_form = form;
        return path;
    }
    return "";
}

} // namespace

std::string find_file_in_dir(const std::string &directory, std::string_view name) {
    return find_in_forms(hsfs_file_append,
                         {lower_case, upper_case, upper_case_version_1, lower_case_version_1, as_given}, directory,
                         name);
}

std::string find_dir_in_dir(const std::string &directory, std::string_view name) {
    return find_in_forms(hsfs_dir_append, {lower_case, upper_case, as_given}, directory, name);
}

std::string locate_file(const std::string &directory, std::string_view subdirectory, std::string_view name) {
    return find_file_in_dir(find_dir_in_dir(directory, subdirectory), name);
}

std::vector<std::string> list_files_in_dir(const std::string &directory, std::string_view pattern) {
    trace_file_operation("list_files_in_dir", directory + "," + std::string(pattern));
    if (pattern.starts_with('*')) pattern.remove_prefix(1);
    const std::unique_ptr<DIR, int (*)(DIR *)> open_directory(opendir(directory.c_str()), closedir);
    std::vector<std::string> paths;
    if (!open_directory) return paths;
    each_directory_entry(open_directory.get(), [&](std::string_view name) {
        const auto match = std::ranges::search(name, pattern, is_same_letter);
        if (!match.empty() || pattern.empty()) paths.push_back(dir_append_file(directory, name));
    });
    std::ranges::sort(paths);
    return paths;
}
