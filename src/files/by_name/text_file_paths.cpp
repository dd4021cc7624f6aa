#include "files/by_name/text_file_paths.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/by_name/full_names.h"
#include "files/by_name/own_files.h"
#include "files/by_name/versioned_files.h"
#include "files/vzo/name_writer.h"

#include <array>
#include <utility>
#include <vector>

namespace {

std::array<std::vector<std::wstring>, text_file_kinds> directories_of_kind;

std::FILE *error_file;
bool has_errors, has_warned;

} // namespace

int add_qelpath_to_array(int kind, const wchar_t *directory) {
    if (kind < 1 || kind > text_file_kinds) return 0;
    directories_of_kind[kind - 1].emplace_back(directory);
    return 1;
}

int search_for_qel_file(const wchar_t *name, int kind, wide_destination result) {
    if (kind < 1 || kind > text_file_kinds) return 0;
    for (const std::wstring &directory : directories_of_kind[kind - 1]) {
        wchar_t path[vzo_name_room];
        make_filepath(name, directory.c_str(), nullptr, path);
        if (*path && qel_access(path, 0) == 0) return store_text(result, path);
    }
    return 0;
}

std::FILE *open_qel_file(const wchar_t *name, int kind, bool report) {
    if (std::FILE *file = qel_fopen(name, "r")) return file;
    wchar_t path[vzo_name_room];
    std::FILE *file = search_for_qel_file(name, kind, path) ? qel_fopen(path, "r") : nullptr;
    if (file || !report) return file;
    kov_printf("Could not find file %ws\n", name);
    msg_append_error((std::wstring(L"\nFile Not Found:\nCould not find file ") + name + L"\n").c_str());
    close_error_file();
    return nullptr;
}

int msg_append_error(const wchar_t *text) {
    has_errors = true;
    if (!error_file) error_file = fopen_own(L"msgerror.txt", "a");
    if (!error_file) {
        if (!std::exchange(has_warned, true)) kov_printf("Can not open file to log errors!\n");
        return 0;
    }
    kov_fprintf(error_file, "%ws", text);
    return !std::ferror(error_file);
}

void close_error_file() {
    if (error_file) std::fclose(std::exchange(error_file, nullptr));
}

int errors_in_file() {
    return has_errors;
}
