#include "files/system/temporary_names.h"

#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/system/system_info.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <sys/random.h>
#include <sys/stat.h>

namespace {

constexpr std::size_t name_length = 12, longest_prefix = 5;

bool is_unused(const std::string &path) {
    struct stat status;
    return lstat(path.c_str(), &status) != 0 && errno == ENOENT;
}

// Letters and digits of the prefix, then characters that nobody can foresee.
std::string random_name(const char *prefix) {
    constexpr std::string_view characters = "abcdefghijklmnopqrstuvwxyz0123456789";
    std::string name;
    for (; prefix && *prefix && name.size() < longest_prefix; prefix++)
        if (const char ch = lowercase(*prefix); characters.find(ch) != characters.npos) name += ch;

    unsigned char random[name_length];
    if (getrandom(random, sizeof random, 0) != sizeof random) return "";
    for (std::size_t k = name.size(); k < name_length; k++)
        name += characters[random[k] % characters.size()];
    return name;
}

} // namespace

std::string place_of_temporary_files() {
    const char *const wanted = std::getenv("TMPDIR");
    std::string directory = wanted && kov_is_directory(wanted) ? wanted : P_tmpdir;
    if (!directory.ends_with('/')) directory += '/';
    return directory;
}

std::string temporary_name(const char *directory, const char *prefix, const char *extension) {
    constexpr int most_attempts = 100;
    std::string start = directory ? directory : place_of_temporary_files();
    if (!kov_is_directory(start.c_str())) return "";
    if (!start.ends_with('/')) start += '/';

    for (int attempt = 0; attempt < most_attempts; attempt++) {
        const std::string path = start + random_name(prefix) + extension;
        if (is_unused(path)) return path;
    }
    return "";
}

int kov_temp_fname(const wchar_t *directory, const wchar_t *prefix, const wchar_t *extension, wide_destination result) {
    if (!result.text) return 0;
    const std::string name =
        temporary_name(directory ? to_narrow(directory).c_str() : nullptr, prefix ? to_narrow(prefix).c_str() : nullptr,
                       extension ? to_narrow(extension).c_str() : ".tmp");
    return !name.empty() && store_text(result, to_wide(name.c_str()));
}

int get_temp_fname(wide_destination result, const wchar_t *directory, const wchar_t *extension) {
    return kov_temp_fname(directory, nullptr, extension, result);
}

int kov_temp_path(narrow_destination buffer) {
    if (!buffer.text) {
        kov_printf("*** Warning: kov_temp_path: NULL string pointer\n");
        return 0;
    }
    return store_text(buffer, P_tmpdir "/");
}
