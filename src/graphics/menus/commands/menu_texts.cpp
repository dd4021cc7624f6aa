/*
 * Answers questions about the texts around menus and changes some of them: the next command,
 * button labels, the lines that show the path through the menus, and the names of object types.
 * Keys of titles and internal items can be given a suffix and lose it again, which changes the
 * stored items in place. Names of object types come from one table, where only the words for a
 * drawing can be replaced. Short messages go through a function that has to be installed first.
 */
#include "graphics/menus/commands/menu_texts.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_format.h"
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/table.h"

#include <algorithm>

namespace {

// The table below holds the addresses of these two arrays, so new contents take effect there
// although the table is constant.
char drawing_name[32] = "WORD_DRAWING", short_drawing_name[32] = "WORD_DRAWING";

// The two keys are message keys that are looked up for the user; the word is given out as it
// stands. Several types may share a row's texts, as 7, 11 and 16 do.
constexpr struct object_word {
    int type;
    const char *key, *short_key, *word;
} object_words[] = {
    {1, "WORD_ASSEMBLY", "WORD_ASSY", "ASSY"},
    {2, "WORD_PART", "WORD_PART", "PART"},
    {4, drawing_name, short_drawing_name, "DRAWING"},
    {7, "WORD_SECTION", "WORD_SECTION", "SECTION"},
    {11, "WORD_SECTION", "WORD_SECTION", "SECTION"},
    {16, "WORD_SECTION", "WORD_SECTION", "SECTION"},
    {19, "WORD_LAYOUT", "WORD_LAYOUT", "LAYOUT"},
    {33, "WORD_DWGFORM", "WORD_DWGFORM", "DWGFORM"},
    {37, "WORD_MFG", "WORD_MFG", "MFG"},
    {46, "WORD_ECO", "WORD_ECO", "ECO"},
    {105, "WORD_REPORT", "WORD_REPORT", "REPORT"},
    {112, "WORD_WRKFLOW", "WORD_WRKFLOW", "WRKFLOW"},
    {113, "WORD_SUBFORM", "WORD_SUBFORM", "SUBFORM"},
    {116, "WORD_MARKUP", "WORD_MARKUP", "MARKUP"},
    {121, "WORD_DIAGRAM", "WORD_DIAGRAM", "DIAGRAM"},
    {122, "WORD_DRAFT", "WORD_DRAFT", "DRAFT"},
    {124, "WORD_INTERCH", "WORD_INTERCH", "INT_DOMAIN"},
    {132, "WORD_IDXFILE", "WORD_IDXFILE", "IDXFILE"},
    {303, "WORD_INTEGR_PROJ", "WORD_INTEGR_PROJ", "INTEGR_PRJ"},
    {331, "WORD_RIBBON", "WORD_RIBBON", "????"},
};

const object_word *find_object_word(int type) {
    const auto *word = std::ranges::find(object_words, type, &object_word::type);
    return word == std::end(object_words) ? nullptr : word;
}

// A null means that the caller doesn't care, and so never counts as different.
bool is_asked_and_other(const char *wanted, const std::string &found) {
    return wanted && u_strcmp(wanted, found.c_str());
}

void append_key(std::wstring *key, const std::wstring &suffix) {
    *key = (*key + suffix).substr(0, menu_key_length);
}

// A suffix longer than the key empties it; without the limit the subtraction would wrap around.
void cut_end(std::wstring *key, std::size_t length) {
    key->resize(key->size() - std::min(key->size(), length));
}

// Those whose names follow the menu's.
template <class Work> int change_internal_items(const char *menu, Work work) {
    const int number = find_menu_named(menu);
    if (number < 0) return 0;
    // Internal items with other endings stay as they are. The answer is 1 for any known menu, even
    // if no item matched.
    for (const auto &internal : get_kov_menu(number)->internal_items)
        if (internal->key.ends_with(key_text_of_menu(number))) work(&internal->key);
    return 1;
}

std::wstring path_line(const wchar_t *format, const std::wstring &indentation, int menu, const wchar_t *information,
                       const wchar_t *picked) {
    // Starts empty, so that there is a valid text whatever the format yields. The line has room
    // for 255 characters.
    wchar_t line[256] = L"";
    msg_fmt(line, std::size(line), format, indentation.c_str(), title_of_menu(menu), information, picked);
    return line;
}

} // namespace

int is_next_command(const char *command) {
    return !u_strcmp(what_is_next_command(), command);
}

// The command is found by its place on the screen, which is then turned into a menu number. Both
// strings are filled before the number is judged, so only the result tells whether they mean
// anything.
int kovmenu_next_menu_command(std::string *item, std::string *menu) {
    int index = -1;
    const int number = index_of_active_menu(find_menu_of_command(what_is_next_full_command(), &index));
    if (item) *item = to_narrow(key_text_of_menu_item(number, index));
    if (menu) *menu = to_narrow(key_text_of_menu(number));
    return number >= 0;
}

int is_next_menu_command(const char *item, const char *menu) {
    std::string next_item, next_menu;
    return kovmenu_next_menu_command(&next_item, &next_menu) && !is_asked_and_other(item, next_item) &&
           !is_asked_and_other(menu, next_menu);
}

int kovmenu_get_button_label(const char *menu, const char *item, int length, wchar_t *out) {
    const int number = find_menu_named(menu);
    // Every refusal comes before the first write, so a 0 leaves the caller's buffer as it was. A
    // label that is too long is cut to the given length.
    if (number < 0 || !item || !out || length <= 0) return 0;
    const int index = find_item_in_menu_num(number, item_name_to_ws(item).c_str());
    if (index < 0) return 0;
    cut_text<wchar_t>({out, static_cast<std::size_t>(length)}, user_string_of_menu_item_ws(number, index));
    return 1;
}

// Only the left side is filled: "abcd" in a width of 10 leaves 6 and gets 3 blanks. An odd
// remainder is rounded down, and a text wider than the window gets none.
std::wstring center_window_label(const wchar_t *text, int width) {
    const int room = width - static_cast<int>(std::wcslen(text));
    return std::wstring(std::max(room / 2, 0), L' ') + text;
}

std::vector<std::wstring> *kovmenu_prepare_menu_path(std::vector<std::wstring> *lines, int count, int *width,
                                                     const wchar_t *format, const wchar_t *format_with_information) {
    int shown_menu = -1;
    for (int level = 0; level < count; level++) {
        const open_menu *open = get_command_level(level);
        if (!open || open->menu < 0) continue;
        // A menu made of several parts is shown under the title of its first part, while the
        // picked item is still looked up in the part it belongs to.
        if ((open->type & menu_type::base) != menu_type::further_part)
            shown_menu = open->menu; // the group's first part
        // A level without a picked item is left out, except the last one asked for, where the user
        // is now.
        if (open->item < 0 && level != count - 1) continue;
        const std::wstring indentation(2 * get_menu_level(level), L' ');
        const std::wstring &information = open->information;
        lines->push_back(path_line(information.empty() ? format : format_with_information, indentation, shown_menu,
                                   information.c_str(), user_string_of_menu_item_ws(open->menu, open->item)));
        // The width is only ever raised, so the caller has to give it a starting value and can
        // collect over several calls.
        if (width) *width = std::max(*width, static_cast<int>(indentation.size() + lines->back().size()) + 1);
    }
    return lines;
}

int kovmenu_append_title(const char *menu, const char *suffix) {
    item *title = get_kov_menu_title(find_menu_named(menu));
    if (!title || title->kind != ordinary_item) return 0;
    append_key(&title->key, to_wide(suffix));
    return 1;
}

// Unlike with the internal items, the title is cut only if it really ends with the suffix;
// otherwise the answer is 0.
int kovmenu_truncate_title(const char *menu, const char *suffix) {
    item *title = get_kov_menu_title(find_menu_named(menu));
    const std::wstring end = to_wide(suffix);
    if (!title || !title->key.ends_with(end)) return 0;
    cut_end(&title->key, end.size());
    return 1;
}

int kovmenu_append_internals(const char *menu, const char *suffix) {
    const std::wstring end = to_wide(suffix);
    return change_internal_items(menu, [&](std::wstring *key) { append_key(key, end); });
}

// Only the length of the suffix counts: "_2" takes two characters off each matching key, whatever
// they are.
int kovmenu_truncate_internals(const char *menu, const char *suffix) {
    const std::size_t length = to_wide(suffix).size();
    return change_internal_items(menu, [&](std::wstring *key) { cut_end(key, length); });
}

// The internal items go first, while their endings still match the menu's key text. If the menu is
// unknown, the title isn't tried.
int kovmenu_append_selfnames(const char *menu, const char *suffix) {
    return kovmenu_append_internals(menu, suffix) && kovmenu_append_title(menu, suffix);
}

int kovmenu_truncate_selfnames(const char *menu, const char *suffix) {
    return kovmenu_truncate_internals(menu, suffix) && kovmenu_truncate_title(menu, suffix);
}

// A known type is written to the static buffer, so its text lasts until the next call; an unknown
// one gives a constant.
const wchar_t *kovmenu_type_string(int type, int short_form) {
    static wchar_t text[81];
    const object_word *word = find_object_word(type);
    if (!word) return L"????";
    smsg_put_buffer(text, std::size(text), short_form ? word->short_key : word->key);
    return text;
}

const char *type_ascii_string(int type) {
    const object_word *word = find_object_word(type);
    return word ? word->word : "????";
}

int kovmenu_set_drawing_name(const char *name, const char *short_name) {
    // Both lengths are checked before either name is stored, so a refusal leaves the old pair
    // whole. 31 characters fit, with the closing zero.
    if (std::strlen(name) >= std::size(drawing_name) || std::strlen(short_name) >= std::size(short_drawing_name))
        return 0;
    store_text<char>(drawing_name, name);
    store_text<char>(short_drawing_name, short_name);
    return 1;
}

// Null until set_mgr_smsg_func installs one; until then mgr_smsg_put_ answers null and writes
// nothing.
static wchar_t *(*short_message)(wide_destination out, int size, const char *key, format_args args);

void set_mgr_smsg_func(wchar_t *(*function)(wide_destination out, int size, const char *key, format_args args)) {
    short_message = function;
}

wchar_t *mgr_smsg_put_(wide_destination out, int size, const char *key, format_args args) {
    return short_message ? short_message(out, size, key, args) : nullptr;
}

// Takes out the first "@" in place: in "A@B" the length from the "@" on is 2, which is just the
// "B" and the closing zero that move down, giving "AB". Any further "@" stays.
wchar_t *strip_at(wchar_t *text) {
    if (wchar_t *at = std::wcschr(text, L'@')) std::wmemmove(at, at + 1, std::wcslen(at));
    return text;
}
