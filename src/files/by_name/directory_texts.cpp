/*
 * Takes directory names apart and joins them purely as text, without asking the file system. The
 * extracting functions share two helpers that return views into the caller's text, so nothing is
 * copied until the result is stored. Names that differ only in one '/' at the end are treated
 * alike there.
 */
#include "files/by_name/directory_texts.h"

#include "base/text_conversions.h"

#include <algorithm>
#include <cstring>

namespace {

// Without a '/' at its end, unless it is the root.
template <class Character> std::basic_string_view<Character> without_delimiter(const Character *directory) {
    std::basic_string_view<Character> text(directory);
    if (text.size() > 1 && text.ends_with('/')) text.remove_suffix(1);
    return text;
}

// Empty when the text has no '/'.
template <class Character> std::basic_string_view<Character> parent_of(const Character *directory) {
    const auto text = without_delimiter(directory);
    const std::size_t end = text.rfind('/');
    // "/usr/lib/" gives "/usr", and "/usr" gives "/", which is also its own parent.
    return text.substr(0, end == 0 ? 1 : end == text.npos ? 0 : end);
}

std::string_view without_blanks(const char *text) {
    std::string_view rest(text ? text : "");
    // For a text of blanks only, the search finds nothing and the minimum limits the removal to
    // the whole text; without it the removal would go past the end.
    rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size()));
    return rest.substr(0, rest.find_last_not_of(" \t") + 1);
}

} // namespace

int extract_head_from_dir(const char *directory, narrow_destination result) {
    return store_text(result, parent_of(directory));
}

int extract_tail_from_dir(char *directory, narrow_destination result) {
    const std::string_view text = without_delimiter(directory);
    // This changes the caller's text as well: "/usr/lib/" becomes "/usr/lib", and the result is
    // "lib". For the root the result is empty.
    directory[text.size()] = '\0';
    return store_text(result, text.substr(text.rfind('/') + 1));
}

int extract_parent_from_dir(const wchar_t *directory, wide_destination result) {
    const std::wstring_view parent = parent_of(directory);
    return store_text(result, parent) && !parent.empty();
}

int extract_relative_path(const char *base, const char *path, narrow_destination result) {
    if (!base || !path || !*path) return 0;
    std::string_view above(base), rest(path);
    if (above.ends_with('/')) above.remove_suffix(1);
    if (!rest.starts_with(above)) return 0;
    rest.remove_prefix(above.size());
    if (*base) {
        // The match must end at a whole name: below "/usr", "/usr/lib" gives "lib", but
        // "/usrlocal" is refused. An empty base skips this and gives the path as it is.
        if (!rest.empty() && rest.front() != '/') return 0;
        rest.remove_prefix(std::min(rest.find_first_not_of('/'), rest.size()));
    }
    return store_text(result, rest);
}

int kov_cat_dirs(const char *first, const char *second, narrow_destination result) {
    // Emptied first, so that it is empty when first is null. The result must therefore not share
    // its memory with either input.
    store_text(result, "");
    if (!first || !result.text) return 0;
    std::string_view head = without_blanks(first), tail = without_blanks(second);
    if (head.empty() || tail.empty()) return store_text(result, head.empty() ? tail : head);
    // One '/' is taken from each side and one is put between, so "a/" and "/b" give "a/b", and the
    // root and "lib" give "/lib".
    if (head.ends_with('/')) head.remove_suffix(1);
    if (tail.starts_with('/')) tail.remove_prefix(1);
    return store_text(result, std::string(head) + "/" + std::string(tail));
}

int kov_cat_path(const char *directory, const char *name, narrow_destination result) {
    if (!directory || !name || !result.text) return 0;
    std::string path(directory);
    // An empty directory gets no '/', which would turn a relative name into one below the root.
    if (!path.empty() && !path.ends_with('/')) path += '/';
    return store_text(result, path + name);
}

char *after_char(char *text, char character) {
    char *place = std::strchr(text, character);
    // strchr also finds the terminating zero, and the place after that is outside the text; so a
    // zero character is treated like one that isn't found, with the empty end of the text as the
    // answer.
    if (!place || !character) return text + std::strlen(text);
    *place = '\0';
    // For "a=b" and '=', the text is cut to "a" and the answer points to "b" in the same memory.
    return place + 1;
}
