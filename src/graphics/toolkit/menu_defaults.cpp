/*
 * Reads the menu defaults files and turns their lines into calls of the menu functions.
 * set_kov_menu_default_def gives three paths in turn to has_errors, which fetches joined lines
 * through read_file_long_line and passes them to run_command. A line that begins with "@" goes to
 * the function its command names, any other to proc_setdefault_def. These functions take the names
 * apart with take_item and answer 0 or 99, and has_errors turns a 99 into a printed message. The
 * two config_ functions enter at the same place with the value of an option.
 */
#include "graphics/toolkit/menu_defaults.h"

#include "base/formatter.h"
#include "base/string_twins.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/full_names.h"
#include "files/by_name/own_files.h"
#include "files/search/installation.h"
#include "files/search/search_components.h"
#include "graphics/menus.h"

#include <algorithm>
#include <cwchar>
#include <optional>

namespace {

constexpr wchar_t file_name[] = L"menu_def.kov";
// take_item refuses names from this size on, so 39 characters are the most.
constexpr std::size_t name_room = 40; // of menus and items
constexpr int not_valid = 99;

struct command {
    const char *word;
    int (*run)(const wchar_t *arguments);
};
constexpr command commands[] = {
    {"SETBUTTON", proc_setbutton_def},   {"UNSETBUTTON", proc_unsetbutton_def}, {"SETSTICKY", proc_setsticky_def},
    {"SETDEFAULT", proc_setdefault_def}, {"SETBUTTON_EXEC", proc_setexec_def},
};

const wchar_t *skip_blanks(const wchar_t *text) {
    while (is_white_space(*text))
        text++;
    return text;
}
// Moves *text behind the word, so that calls in a row give one word after the other. At the end of
// the text the word is empty, which is how take_item notices that a name is missing.
std::wstring take_word(const wchar_t **text) {
    const wchar_t *const begin = skip_blanks(*text), *end = begin;
    while (*end && !is_white_space(*end))
        end++;
    *text = end;
    return {begin, end};
}

// What stands between two double quotes; nothing without both of them.
std::optional<std::wstring> take_quoted(const wchar_t **text) {
    // A failure leaves *text where it was. Two quotes side by side give an empty string, which is
    // not the same as nothing.
    if (**text != L'"') return {};
    const wchar_t *const begin = *text + 1, *const end = std::wcschr(begin, L'"');
    if (!end) return {};
    *text = end + 1;
    return std::wstring(begin, end);
}

struct item_name {
    std::string menu, item;
};
std::optional<item_name> take_item(const wchar_t **arguments) {
    std::wstring menu = take_word(arguments), item = take_word(arguments);
    // The menu needs no test of its own for being empty: the words are taken in order, so without
    // a menu there is no item either.
    if (item.empty() || menu.size() >= name_room || item.size() >= name_room) return {};
    cleanstr(menu.data());
    cleanstr(item.data());
    // cleanstr works on the characters in place and cannot change the size of the string, hence
    // c_str(), which ends at the first null.
    return item_name{to_narrow(menu.c_str()), to_narrow(item.c_str())};
}

int change_item(const wchar_t *arguments, int (*change)(const char *menu, const char *item)) {
    const std::optional<item_name> name = take_item(&arguments);
    if (!name) return not_valid;
    // The answer of the function is dropped: 0 says that the line could be read, not that the menu
    // has such an item.
    change(name->menu.c_str(), name->item.c_str());
    return 0;
}

int run_command(const wchar_t *line) {
    if (*line != L'@') return proc_setdefault_def(line);
    const wchar_t *arguments = line + 1;
    const std::wstring word = take_word(&arguments);
    for (const command &known : commands)
        if (wu_strcmp_s(word.c_str(), known.word) == 0) return known.run(skip_blanks(arguments));
    return not_valid;
}

bool has_errors(const wchar_t *path) {
    std::FILE *const stream = fopen_own(path, "r");
    // A file that cannot be opened is no error, as none of the three has to exist.
    if (!stream) return false;
    bool found = false;
    config_line line;
    // A message gives the first of the joined lines: when 4 to 6 belong together, count is 3, the
    // message says 4 and the next line is 7.
    for (int number = 1, count; (count = read_file_long_line(stream, line)) > 0; number += count) {
        // Only a "!" in the very first column makes a comment. An empty line names no item and is
        // reported.
        if (*line == L'!' || run_command(line) == 0) continue;
        kov_printf("ERROR - %ws, line %-2d: '%ws' is not valid.\n", file_name, number, line);
        found = true;
    }
    std::fclose(stream);
    return found;
}

} // namespace

int set_kov_menu_default_def(int value) {
    wide_path installed, home;
    make_filepath(file_name, system_dir(), L"%text", installed);
    make_filepath(file_name, home_dir(), nullptr, home);
    int errors = 0;
    for (const wchar_t *const path :
         {static_cast<const wchar_t *>(installed), static_cast<const wchar_t *>(home), file_name})
        errors += has_errors(path);
    // errors counts files and not lines, and the report comes once, after all three were read.
    if (errors) report_file_errors("Error(s) in menu defaults file(s)", ".\n");
    return value;
}

int read_file_long_line(std::FILE *stream, config_line &line) {
    int count = 0;
    bool goes_on = true;
    std::size_t length = 0;
    for (config_line piece; goes_on && read_config_line(stream, piece); count++) {
        std::wstring_view text = piece;
        const bool has_newline = text.ends_with(L'\n');
        if (has_newline) text.remove_suffix(1);
        // A backslash counts only right before a newline, so the last line of a file without one
        // ends the joining in any case.
        goes_on = has_newline && text.ends_with(L'\\');
        if (goes_on) text.remove_suffix(1);
        // A piece that does not fit is left out whole but still counted, which keeps the line
        // numbers right. A shorter piece after it may still be added.
        if (length + text.size() <= longest_config_line) length += text.copy(line + length, text.size());
    }
    line[length] = 0;
    return count;
}

int proc_setbutton_def_(const wchar_t *arguments,
                        int (*add)(const char *menu, const char *item, const wchar_t *help, const wchar_t *action)) {
    const std::optional<item_name> name = take_item(&arguments);
    if (!name) return not_valid;
    arguments = skip_blanks(arguments);
    // Without a quote all the rest is the action, blanks included, and there is no help.
    if (*arguments != L'"') {
        add(name->menu.c_str(), name->item.c_str(), nullptr, arguments);
        return 0;
    }
    const std::optional<std::wstring> action = take_quoted(&arguments);
    if (!action) return not_valid;
    arguments = skip_blanks(arguments);
    std::optional<std::wstring> help;
    if (*arguments) {
        help = take_quoted(&arguments);
        // After the help only blanks may follow. Nothing has been added yet at this point, so a
        // refused line leaves the menu as it was.
        if (!help || *skip_blanks(arguments)) return not_valid;
    }
    add(name->menu.c_str(), name->item.c_str(), help ? help->c_str() : nullptr, action->c_str());
    return 0;
}

int proc_setbutton_def(const wchar_t *arguments) {
    return proc_setbutton_def_(arguments, kovmenu_add_user_item);
}
int proc_setexec_def(const wchar_t *arguments) {
    return proc_setbutton_def_(arguments, kovmenu_exec_user_item);
}

int proc_unsetbutton_def(const wchar_t *arguments) {
    return change_item(arguments, kovmenu_delete_item);
}
int proc_setsticky_def(const wchar_t *arguments) {
    return change_item(arguments,
                       [](const char *menu, const char *item) { return kovmenu_set_item_sticky(menu, item, 1); });
}
int proc_setdefault_def(const wchar_t *arguments) {
    return change_item(arguments, kovmenu_set_default_item);
}

int config_set_user_button(const wchar_t *value) {
    return proc_setbutton_def(value);
}
int config_unset_user_button(const wchar_t *value) {
    return proc_unsetbutton_def(value);
}
