/*
 * Finds menus and items by their keys, and takes commands apart and puts them together. Searches
 * among all items of a menu go through find_key, which is told how many characters count and
 * prefers an exact match to one that differs in case. find_slot repeats a search over the menus on
 * the screen, starting at the highest slot, so that the newest menu wins. Commands are tried as a
 * whole before they are split at a separator, since a key may contain that character itself.
 */
#include "graphics/menus/lookup.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/table.h"

#include <algorithm>
#include <locale.h>
#include <wctype.h>

namespace {

constexpr wchar_t menu_separator = L'@';

// Umlauts have capitals wherever the program runs.
wchar_t fold(wchar_t letter) {
    // Made at the first call and kept. Should it fail, the null sends every letter through
    // wlowercase.
    static const locale_t any_language = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const bool is_plain = letter < 128 || !any_language;
    return is_plain ? wlowercase(letter) : static_cast<wchar_t>(towlower_l(letter, any_language));
}

// Values whose keys agree in the first menu_key_length characters, apart from case, get the same
// folded key.
std::wstring folded_key(const wchar_t *key) {
    std::wstring folded(key, wcsnlen(key, menu_key_length));
    std::ranges::transform(folded, folded.begin(), fold);
    return folded;
}

// A list may have thousands of values, and users may pick them all.
const std::vector<int> &values_like(item_access_info *info, const wchar_t *key) {
    // Built at the first search and not renewed here, so the keys must not change afterwards.
    // Indices are added in rising order, which keeps the first of several similar values in front.
    if (info->alike.empty())
        for (int i = 0; i < info->count; i++)
            info->alike[folded_key(info->keys[i])].push_back(i);
    // The answer is a reference, so even an empty one has to outlive the call.
    static const std::vector<int> none;
    const auto found = info->alike.find(folded_key(key));
    return found == info->alike.end() ? none : found->second;
}

int find_key(int menu, const wchar_t *key, int length) {
    const auto *record = get_kov_menu(menu);
    const wchar_t first = fold(*key);
    int similar = -1;
    // Besides answering, this notes the first candidate that matches apart from case, for use when
    // no exact one turns up.
    const auto is_exact = [&](int i) {
        const wchar_t *candidate = item_key(*record, i);
        // With length 0 every key matches, so the first letter must not rule any out: an empty
        // text finds item 0.
        if (length > 0 && fold(*candidate) != first) return false; // most of them
        if (!is_same_key(candidate, key, length)) return false;
        if (similar < 0) similar = i;
        return !std::wcsncmp(candidate, key, length);
    };
    int begin = 0;
    // The index is sorted by menu_key_length characters, so it can't serve a shorter length: it
    // would miss keys that merely begin with the text. For a greater length it narrows the choice,
    // and is_exact compares the rest. The usual items behind the values are still walked through
    // below.
    if (record && record->access_info && length >= menu_key_length) {
        begin = record->access_info->count;
        for (const int i : values_like(record->access_info.get(), key))
            if (is_exact(i)) return i;
    }
    for (int i = begin, count = items_count_of_menu(menu); i < count; i++)
        if (is_exact(i)) return i;
    return similar;
}

// The newest menu on the screen that has what is sought, and where.
template <class Find> int find_slot(Find find, int *place) {
    // number_active_menus is the highest slot in use, not a count; place is left alone when
    // nothing is found.
    for (int slot = number_active_menus(); slot >= 0; slot--) {
        const int found = find(slot);
        if (found < 0) continue;
        if (place) *place = found;
        return slot;
    }
    return -1;
}

} // namespace

bool is_same_key(const wchar_t *a, const wchar_t *b, int length) {
    for (int i = 0; i < length; i++) {
        // Comparing the letters as they are first saves folding equal ones. A key that ends early
        // differs here from the longer one, so the line below sees the end of both.
        if (a[i] != b[i] && fold(a[i]) != fold(b[i])) return false;
        if (!a[i]) return true;
    }
    return true;
}

int find_menu_(const wchar_t *menu_key) {
    // Of several menus with the same key the one with the highest number is found. Numbers without
    // a record are skipped.
    for (int number = number_of_menus() - 1; number >= 0; number--)
        if (get_kov_menu(number) && is_same_key(key_text_of_menu(number), menu_key)) return number;
    return -1;
}

int find_item_in_menu_num(int menu, const wchar_t *item_key) {
    return find_key(menu, item_key, menu_key_length);
}

int find_whole_item_in_menu_num(int menu, const wchar_t *text) {
    return find_key(menu, text, INT_MAX);
}

int find_command_in_menu_num(int menu, const wchar_t *command) {
    const int whole = find_whole_item_in_menu_num(menu, command);
    if (whole >= 0) return whole;
    for (const wchar_t *at = command; (at = std::wcschr(at, menu_separator)); at++)
        if (is_same_key(at + 1, key_text_of_menu(menu)))
            return find_item_in_menu_num(menu, std::wstring(command, at).c_str());
    const command_parts parts = menu_item_from_full_command(command);
    // A command that names some other menu isn't found here, even if this menu has such an item.
    return parts.menu.empty() ? find_item_in_menu_num(menu, parts.item.c_str()) : -1;
}

int find_trunc_item_in_menu_num(int menu, const wchar_t *item_key) {
    // Compares no more characters than the text has, so "fi" finds "FILE".
    return find_key(menu, item_key, static_cast<int>(wcsnlen(item_key, menu_key_length)));
}

int find_internal_item_in_menu_num(int menu, const wchar_t *key) {
    for (int i = 0; i < internal_items_count_of_menu(menu); i++)
        if (is_same_key(key_text_of_internal_menu_item(menu, i), key, menu_key_length)) return i;
    return -1;
}

int find_menu_item_(const wchar_t *menu_key, const wchar_t *item_key) {
    return find_item_in_menu_num(find_menu_(menu_key), item_key);
}

int find_menu_item_str(const char *menu_key, const char *item_key) {
    return find_menu_item_(to_wide(menu_key).c_str(), to_wide(item_key).c_str());
}

std::wstring item_name_to_ws(const char *name) {
    return to_wide(name).substr(0, menu_key_length);
}

int find_menu_named(const char *menu) {
    return menu ? find_menu_(item_name_to_ws(menu).c_str()) : -1;
}

int find_active_menu_ws_(const wchar_t *menu_key) {
    // The 0 merely says that the slot matches; the answer is the slot.
    return find_slot([&](int slot) { return is_same_key(m_key_text_ws(slot), menu_key) ? 0 : -1; }, nullptr);
}

int find_active_menu_(const char *menu_key) {
    return find_active_menu_ws_(to_wide(menu_key).c_str());
}

int find_menu_of_item_ws(const wchar_t *item_key, int *item) {
    return find_slot([&](int slot) { return find_item_in_menu_num(index_of_active_menu(slot), item_key); }, item);
}

int find_menu_of_item(const char *item_key, int *item) {
    return find_menu_of_item_ws(to_wide(item_key).c_str(), item);
}

// Neither slot nor item is written unless both the menu and the item are found.
int find_active_menu_item_(const wchar_t *menu_key, const wchar_t *item_key, int *slot, int *item) {
    const int found = find_active_menu_ws_(menu_key);
    if (found < 0) return 0;
    const int place = find_item_in_menu_num(index_of_active_menu(found), item_key);
    if (place < 0) return 0;
    if (slot) *slot = found;
    if (item) *item = place;
    return 1;
}

int find_active_item_in_menu_(int slot, const wchar_t *item_key) {
    for (int row = 0; s_m_item_exists(slot, row); row++)
        if (is_same_key(s_m_item_key_text_ws(slot, row), item_key, menu_key_length)) return row;
    return -1;
}

int find_active_menu_of_item(const wchar_t *item_key, int *row) {
    return find_slot([&](int slot) { return find_active_item_in_menu_(slot, item_key); }, row);
}

int find_screen_menu_item_(const wchar_t *menu_key, const wchar_t *item_key, int *slot, int *row) {
    const int found = find_active_menu_ws_(menu_key);
    const int place = found < 0 ? -1 : find_active_item_in_menu_(found, item_key);
    if (place < 0) return 0;
    if (slot) *slot = found;
    if (row) *row = place;
    return 1;
}

int find_menu_of_command(const wchar_t *command, int *item) {
    const int whole =
        find_slot([&](int slot) { return find_whole_item_in_menu_num(index_of_active_menu(slot), command); }, item);
    if (whole >= 0) return whole;
    return find_slot([&](int slot) { return find_command_in_menu_num(index_of_active_menu(slot), command); }, item);
}

int find_menu_of_item_in_cmd_path(const wchar_t *item_key, int *item) {
    // From the last level of the path back to the first. The answer is the number of a menu, not a
    // slot.
    for (int level = num_of_commands_menu(); level >= 0; level--) {
        const int menu = command_path_menu_id(level), found = find_item_in_menu_num(menu, item_key);
        if (found < 0) continue;
        if (item) *item = found;
        return menu;
    }
    return -1;
}

command_parts menu_item_from_full_command(const wchar_t *command) {
    const std::wstring_view text = command;
    // The first separator counts: "OPEN@FILES" gives "OPEN" and "FILES", while "a@b@c" gives "a"
    // and "b@c". Without one, npos makes the item the whole text, cut to menu_key_length.
    const std::size_t separator = text.starts_with(L'/') ? text.npos : text.find(menu_separator);
    command_parts parts{std::wstring(text.substr(0, std::min<std::size_t>(separator, menu_key_length))), L""};
    if (separator != text.npos) parts.menu = text.substr(separator + 1);
    return parts;
}

std::wstring full_command_from_menu_item(const wchar_t *item_key, const wchar_t *menu_key) {
    std::wstring command = item_key;
    if (menu_key && *menu_key) (command += menu_separator) += menu_key;
    return command;
}

std::wstring menu_item_to_cur_command(int menu, int item) {
    const wchar_t *item_key = key_text_of_menu_item(menu, item);
    // The menu may be left out when it is that of the last command, or when searching the path for
    // the key ends at this very menu. If a later level has an item of the same key, the menu must
    // be named. The leaving command names it every time.
    const bool is_found_anyway =
        std::wcscmp(item_key, leave_command) &&
        (menu == find_last_commands_menu() || menu == find_menu_of_item_in_cmd_path(item_key, nullptr));
    return full_command_from_menu_item(item_key, is_found_anyway ? nullptr : key_text_of_menu(menu));
}
