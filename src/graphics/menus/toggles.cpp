/*
 * Works toggle menus by scrolling: the current item is whichever one stands in the first regular
 * row, and no other record of it is kept. The setters turn names into numbers and meet in
 * set_menu_toggle_item, which chooses the target and scrolls it to that row. Around this there is
 * a table from object types to words, in which the keys for drawings can be replaced, and a switch
 * for marks in lists shown as menus.
 */
#include "graphics/menus/toggles.h"

#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_format.h"
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/modes.h"
#include "graphics/trail.h"

#include <algorithm>

namespace {

// The table below points to these two buffers, so a new name takes effect there without a change
// to the table.
char drawing_name[32] = "WORD_DRAWING", short_drawing_name[32] = "WORD_DRAWING";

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

int shown_item(int menu) {
    return menu_is_toggle_menu(menu) ? menu_item_of_visible_index(menu, first_regular_item_in(menu)) : -1;
}

// The next item that can be picked. The one that is shown ends the search, so that there always is one.
int item_behind(int menu, int item, int shown) {
    const int count = items_count_of_menu(menu);
    // The step comes before the test, so the search begins behind `item` and wraps: after item 3
    // of 4 comes 0. The shown item is accepted even when it can't be picked. There must be at
    // least one item, which a valid `shown` implies.
    do
        item = (item + 1) % count;
    while (item != shown && !accessible_of_menu_item(menu, item));
    return item;
}

} // namespace

const char *kovmenu_get_toggle_item(const char *menu) {
    static std::string key;
    const int number = find_menu_named(menu), shown = shown_item(number);
    if (shown < 0) return nullptr;
    return (key = to_narrow(key_text_of_menu_item(number, shown))).c_str();
}

int kovmenu_set_toggle_item(const char *menu, const char *item) {
    // A null item is refused here, because the call below would take it for the current one.
    return item ? kovmenu_set_toggle_item_(menu, item, 0) : 0;
}

int kovmenu_set_toggle_item_(const char *menu, const char *item, int advance) {
    const int number = find_menu_named(menu);
    // An index of -1 has two meanings: with a name the item is unknown, without one the current
    // item is meant. The next test keeps them apart.
    const int index = item ? find_item_in_menu_num(number, item_name_to_ws(item).c_str()) : -1;
    if (number < 0 || (item && index < 0)) return 0;
    return set_menu_toggle_item(number, index, advance).to >= 0;
}

toggle_step set_menu_toggle_item(int menu, int item, int advance) {
    const int shown = shown_item(menu);
    if (shown < 0) return {-1, item};
    const int from = item < 0 ? shown : item;
    // With items 0 to 3, 1 shown and 2 given, advancing tries 3, then 0, and ends at 1. Without
    // advance the item is taken as it is, whether or not it can be picked.
    const int to = advance ? item_behind(menu, from, shown) : from;
    const int place = visible_index_of_menu_item(menu, to);
    if (place < 0) return {-1, from};
    // The distance is counted in visible items, from the target to the shown one: shown at place 1
    // and target at 3 give -2.
    if (to != shown) _scroll_menu_num_(menu, visible_index_of_menu_item(menu, shown) - place);
    return {to, from};
}

int kovmenu_next_toggle_item(const char *menu) {
    trail_line line;
    // Looking leaves the line in the trail, so a line without the @ stays there for whoever reads
    // next, and the menu steps on as usual.
    if (get_input_mode() == input_modes::trail && trl_look_ws(line) && line[0] == L'@') {
        trl_getw(line);
        std::wstring item = line + 1;
        if (item.ends_with(L'\n')) item.pop_back();
        const int result = kovmenu_set_toggle_item(menu, to_narrow(item.c_str()).c_str());
        // The line is written out again even if the item couldn't be set.
        trl_putw((L"@" + item + L"\n").c_str());
        return result;
    }
    const int result = kovmenu_set_toggle_item_(menu, nullptr, 1);
    // This comes after the step, so the trail gets the item that is shown now. A menu that shows
    // none writes nothing.
    if (const char *item = kovmenu_get_toggle_item(menu)) trl_putw((L"@" + to_wide(item) + L"\n").c_str());
    if (get_input_mode() != input_modes::trail) enter_item_kov(get_current_menu());
    return result;
}

const wchar_t *kovmenu_type_string(int type, int short_form) {
    static wchar_t text[81];
    const object_word *word = find_object_word(type);
    if (!word) return L"????";
    // The text lands in a static buffer that the next call overwrites, so two results can't be
    // held at once.
    smsg_put_buffer(text, std::size(text), short_form ? word->short_key : word->key);
    return text;
}

const char *type_ascii_string(int type) {
    const object_word *word = find_object_word(type);
    // This word is fixed, and kovmenu_set_drawing_name doesn't change it.
    return word ? word->word : "????";
}

int kovmenu_set_drawing_name(const char *name, const char *short_name) {
    // Both lengths are checked before either name is stored, so a refusal leaves the old pair
    // whole.
    if (std::strlen(name) >= std::size(drawing_name) || std::strlen(short_name) >= std::size(short_drawing_name))
        return 0;
    store_text<char>(drawing_name, name);
    store_text<char>(short_drawing_name, short_name);
    return 1;
}

int toggle_list_pick(toggle_list *list, int index) {
    // The flag is switched first, so the mark in the menu follows the new state and `picked`
    // already sees it. The index isn't checked.
    list->flags[index] = !list->flags[index];
    const char *item = list->commands[index];
    list->flags[index] ? kovmenu_set_item(list->menu, item) : kovmenu_reset_item(list->menu, item);
    return list->picked ? list->picked(list->data, index) : 0;
}
