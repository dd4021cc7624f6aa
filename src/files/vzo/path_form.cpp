/*
 * Translates directories between the notations of operating systems and the form in records:
 * "/usr/my dir/../x" becomes " usr my/dir ^ x ". Reading splits the text with take_component and
 * appends the components one by one, with "^" for the parent in whatever notation. os_directory
 * goes the other way and cancels components against parents in a single pass, while resolve_path
 * stays in the stored form and leaves no such pair.
 */
#include "files/vzo/path_form.h"

#include "base/text_conversions.h"
#include "files/vzo/kov_file.h"

#include <algorithm>

int store_name(std::string_view text, narrow_destination dst) {
    if (!dst.text) return VZO_E_NOT_VALID;
    return store_text(dst, text) ? VZO_E_NO_ERROR : VZO_E_INVALID_NAME;
}

std::string exchange_blanks(std::string_view text) {
    std::string exchanged(text);
    for (char &ch : exchanged)
        ch = ch == ' ' ? '/' : ch == '/' ? ' ' : ch;
    return exchanged;
}

// Both halves are views of the caller's text, which must outlive them. " usr x" gives " usr " and
// "x".
path_halves halves_of(std::string_view path) {
    const std::size_t end = path.rfind(' ') + 1; // 0 when there is no blank
    return {path.substr(0, end), path.substr(end)};
}

namespace {

struct path_notation {
    std::string_view separators, parent;
};
// The brackets are separators like the dots, so "[usr.x]" falls apart into "usr" and "x" with no
// special step.
constexpr path_notation unix_notation = {"/", ".."}, dos_notation = {"\\/", ".."}, vms_notation = {"[.]/", "-"};
constexpr std::string_view kept_parent = "^";

// Takes the first component off the text; empty at the end.
std::string_view take_component(std::string_view &text, std::string_view separators) {
    text.remove_prefix(std::min(text.find_first_not_of(separators), text.size()));
    const std::string_view component = text.substr(0, text.find_first_of(separators));
    text.remove_prefix(component.size());
    return component;
}

// A directory that is really called "^" is refused, as everybody would take it for the parent.
bool append_components(std::string_view text, const path_notation &notation, std::string *path) {
    while (true) {
        const std::string_view component = take_component(text, notation.separators);
        if (component.empty()) return true;
        if (component == kept_parent) return false;
        if (component == ".") continue;
        *path += component == notation.parent ? std::string(kept_parent) : exchange_blanks(component);
        *path += ' ';
    }
}

bool read_plain_directory(std::string_view text, const path_notation &notation, std::string *path) {
    *path = notation.separators.find(text.front()) == notation.separators.npos ? "" : " ";
    return append_components(text, notation, path);
}

// What follows the bracket can only be the file of a directory: "[usr]x.DIR" is "[usr.x]".
bool read_vms_directory(std::string_view text, std::string *path) {
    if (text.front() != '[') return false;
    const std::size_t bracket = text.find(']');
    // When there is no closing bracket the position is npos, which is not smaller, so the text is
    // read as it is. Otherwise "[usr]x.DIR;1" is cut to "[usr]x"; a version may follow, as only
    // the beginning of the suffix is compared.
    if (bracket < text.size() - 1) {
        const std::size_t suffix = std::min(text.find('.', bracket), text.size());
        if (!text.substr(suffix).starts_with(".DIR")) return false;
        text = text.substr(0, suffix);
    }
    *path = text.starts_with("[.") || text.starts_with("[-") ? "" : " ";
    return append_components(text, vms_notation, path);
}

} // namespace

bool read_unix_directory(std::string_view text, std::string *path) {
    path->clear();
    return text.empty() || read_plain_directory(text, unix_notation, path);
}

bool read_directory(std::string_view text, std::string *path) {
    // A "[" anywhere selects this notation, which must begin with one. So "/a[1]/" is refused
    // here, while read_unix_directory takes it.
    if (text.find('[') != text.npos) return read_vms_directory(text, path);
    if (text.find('\\') != text.npos) return read_plain_directory(text, dos_notation, path);
    return read_unix_directory(text, path);
}

namespace {

// Leaves out "x ^ ", but then reads on where it was before the text closed up. So the second of two near pairs may
// stay, and stored names keep the form that they have always had.
void cancel_parents(std::string *path) {
    // For example, " a b ^ ^ " loses "b ^ " and becomes " a ^ ", but the search goes on at 6,
    // behind the end, so this pair stays.
    for (std::size_t blank = 0; (blank = path->find(" ^ ", blank)) != path->npos; blank += 2) {
        // At 0 there is nothing before the blank, and blank - 1 would wrap round and search the
        // whole text.
        const std::size_t start = blank == 0 ? 0 : path->rfind(' ', blank - 1) + 1;
        const std::string_view before = std::string_view(*path).substr(start, blank - start);
        if (!before.empty() && before != kept_parent) path->erase(start, blank + 3 - start);
    }
}

} // namespace

std::string os_directory(std::string_view path) {
    if (path.find('^') == path.npos) return exchange_blanks(path);
    std::string text(path);
    cancel_parents(&text);
    std::string directory = exchange_blanks(text);
    // Only a whole component is the parent, so "a^/" stays as it is.
    for (std::size_t at = 0; (at = directory.find("^/", at)) != directory.npos; at += 2)
        if (at == 0 || directory[at - 1] == '/') directory.replace(at, 1, "..");
    return directory;
}

std::string last_component(std::string_view path) {
    path = halves_of(path).directory;
    if (path.size() < 2) return "";
    path.remove_suffix(1);
    const std::string_view component = halves_of(path).long_name;
    return component == kept_parent ? ".." : exchange_blanks(component);
}

std::string resolve_path(std::string_view path) {
    const auto [directory, long_name] = halves_of(path);
    const std::string root = is_absolute(path) ? " " : "";
    std::string resolved = root;
    for (std::string_view rest = directory;;) {
        const std::string_view component = take_component(rest, " ");
        if (component.empty()) return resolved.append(long_name);
        const std::string before = last_component(resolved);
        // A parent is kept only where nothing can cancel it: "x ^ ^ y " becomes "^ y ". In an
        // absolute path it is dropped at the root, so " ^ y " becomes " y ".
        if (component != kept_parent || (root.empty() && (before.empty() || before == "..")))
            resolved.append(component) += ' ';
        else if (!before.empty())
            resolved.resize(resolved.size() - before.size() - 1);
    }
}
