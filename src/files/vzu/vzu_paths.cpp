/*
 * Converts paths between the neutral form and those of the systems, and splits, joins and compares
 * them as text; the current directory comes from vzu_getwd. make_neutral produces the form that
 * comparisons rest on: one kind of separator, and none at the end except in a root.
 * vzu_path_to_abs and vzu_is_parent_path bring their arguments into it through neutral_path, while
 * vzu_path_tail, vzu_split_path and vzu_cat_path take the text as it stands and therefore look for
 * all three separators.
 */
#include "files/vzu/vzu_paths.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/vzu/misuse.h"
#include "files/vzu/path_argument.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <string_view>
#include <unistd.h>

namespace {

constexpr std::string_view separators = "|/\\";
constexpr std::size_t longest_joined_path = 255;

bool is_separator(char ch) {
    return separators.find(ch) != separators.npos;
}

// How much of a path says where it begins: "|", "d:|" or nothing.
std::size_t root_length(std::string_view path) {
    const bool has_drive = path.size() > 1 && std::isalpha(static_cast<unsigned char>(path[0])) && path[1] == ':';
    const std::size_t start = has_drive ? 2 : 0;
    // "|a" gives 1 and "d:|a" gives 3, but "d:a" gives 0: a drive without a separator after it is
    // no root.
    return path.size() > start && is_separator(path[start]) ? start + 1 : 0;
}

void make_neutral(char *path) {
    std::replace_if(path, path + std::strlen(path), is_separator, '|');
    std::size_t length = std::strlen(path);
    // A root keeps its bar: "d:|a|" is cut to "d:|a", while "d:|" stays because its root length is
    // 3. Without this bound "|" would become empty and count as relative.
    while (length > root_length(path) && path[length - 1] == '|')
        length--;
    path[length] = '\0';
}

path_argument copy_of(const char *path) {
    path_argument copy;
    if (strcpy_limit(path ? path : "", sizeof copy.text, copy.text) != 0) dbg_crash_msg("WSTRCOPY_X", "OVERFLOW.");
    return copy;
}

} // namespace

path_argument system_path(const char *path) {
    path_argument result = copy_of(path);
    vzu_path_to_os(result.text, unix_paths);
    return result;
}

path_argument neutral_path(const char *path) {
    path_argument result = copy_of(path);
    make_neutral(result.text);
    return result;
}

int vzu_path_to_neut(char *path) {
    const std::size_t length = std::strcspn(path, " \t");
    if (!path[length]) {
        make_neutral(path);
        return 1;
    }
    // Only the part before the blank is converted, and nothing is cut from the end: "a\b c\d"
    // becomes "a|b c\d".
    std::replace_if(path, path + length, is_separator, '|');
    return 0;
}

void vzu_neut_path_to_os(char *path, int kind) {
    if (kind != unix_paths && kind != dos_paths) return;
    std::replace(path, path + std::strlen(path), '|', kind == unix_paths ? '/' : '\\');
}

const char *vzu_path_tail(const char *path) {
    const std::string_view text = path;
    return text.empty() ? nullptr : path + (text.find_last_of(separators) + 1); // npos + 1 is 0
}

int vzu_split_path(const char *path, narrow_destination parent, narrow_destination tail) {
    const std::string text = path; // a destination may be the path itself
    const std::string_view all = text;
    const std::size_t tail_start = all.find_last_of(separators) + 1;
    // At a root the separator stays with the parent. "|a|b" has tail_start 3 and gives "|a";
    // "d:|a" has 3 as well, but the colon before the separator makes the parent "d:|".
    const bool is_at_root = tail_start == 1 || (tail_start > 1 && all[tail_start - 2] == ':');
    store_text(tail, all.substr(tail_start));
    store_text(parent, all.substr(0, is_at_root || tail_start == 0 ? tail_start : tail_start - 1));
    return is_at_root && tail_start == all.size() ? vzu_root_directory : vzu_success;
}

int vzu_get_parent_path(const char *path, narrow_destination parent, narrow_destination tail) {
    path_argument directory;
    const int status = vzu_split_path(path, directory.text, tail);
    // For a root this returns before parent is written, though tail already is.
    if (status != vzu_success) return status;
    if (!*directory.text) return vzu_getwd(parent);
    return store_text(parent, directory.text) ? vzu_success : vzu_too_long;
}

int vzu_cat_path(const char *directory, const char *name, narrow_destination result) {
    std::string path = directory;
    // No bar follows an empty directory or one that ends in a separator, and none precedes an
    // empty name: "|" and "a" give "|a".
    if (!path.empty() && *name && !is_separator(path.back())) path += '|';
    path += name;
    if (path.size() <= longest_joined_path && store_text(result, path)) return 1;
    dbg_error_msg("vzu_cat_path", 'A', "Overflow!");
    store_text(result, "");
    return 0;
}

int vzu_is_abs_path(char *path) {
    make_neutral(path);
    if (root_length(path) > 0) return 1;
    if (!std::isalpha(static_cast<unsigned char>(path[0])) || path[1] != ':') return 0;
    // The answer after the report is 1, so vzu_path_to_abs does not put the current directory in
    // front of a drive.
    dbg_crash_msg("vzu_abs_path", "relative paths of the form 'd:rel_path' are not recognized.");
    return 1;
}

int vzu_path_to_abs(const char *path, narrow_destination result) {
    path_argument name = neutral_path(path), directory;
    if (vzu_is_abs_path(name.text)) return store_text(result, name.text) ? vzu_success : vzu_too_long;
    if (const int status = vzu_getwd(directory.text); status != vzu_success) return status;
    return vzu_cat_path(directory, name, result) ? vzu_success : vzu_too_long;
}

int vzu_is_parent_path(const char *child, const char *parent, narrow_destination rest) {
    // Both are copies, so clearing rest below does no harm when it is the buffer of child or
    // parent.
    const path_argument child_path = neutral_path(child), parent_path = neutral_path(parent);
    std::string_view below = child_path.text;
    const std::string_view above = parent_path.text;
    store_text(rest, "");
    if (below.empty()) {
        dbg_crash_msg("vzu_is_parent_path", "child path cannot be empty.");
        return 0;
    }
    if (!below.starts_with(above)) return 0;
    below.remove_prefix(above.size());
    // The match must end between two names. For "|a|bc" and "|a|b" the remainder is "c", so the
    // answer is 0; for "|a|b|c" and "|a" it is "|b|c", and rest receives "b|c". A parent "|"
    // brings its own bar, and equal paths leave rest empty.
    const bool is_below = above.empty() || above.ends_with('|') || below.empty() || below.starts_with('|');
    if (is_below && !above.empty() && below.starts_with('|')) below.remove_prefix(1);
    return is_below && store_text(rest, below);
}

int vzu_getwd(narrow_destination buffer) {
    path_argument directory;
    if (!getcwd(directory.text, sizeof directory.text)) {
        store_text(buffer, "");
        // vzu_map_error has no entry for ERANGE, which getcwd sets when the buffer is too small.
        return errno == ERANGE ? int{vzu_too_long} : vzu_map_error();
    }
    make_neutral(directory.text);
    return store_text(buffer, directory.text) ? vzu_success : vzu_too_long;
}
