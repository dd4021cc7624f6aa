/*
 * Shows two kinds of help for menu items: a short line in the help window, and whole texts that
 * are looked up by a key. enter_item_kov puts out the line when help is both wanted and enabled,
 * cut to what the window can hold. hlp_full makes a key of the open menus and the item and gives
 * it to kov_display_help, which tries the browser, the help files and the application's own lines
 * in an order that depends on the program number. When nothing is found, a user gets a message,
 * and other run modes ask for a file name.
 */
#include "graphics/menus/commands/item_help.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/channel/help_link.h"
#include "files/search/file_search.h"
#include "graphics/device_shims.h"
#include "graphics/menus/access.h"
#include "graphics/menus/rows.h"
#include "graphics/menus/table.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdio>
#include <memory>

#include <unistd.h>

namespace {

constexpr char help_directories[] = "CURRENT_DIR,KOV_LANG_HELP_DIR,KOV_HELP_DIR";
constexpr int longest_name = 256;

// Two flags, so that enabling help again after a question doesn't switch it on for somebody who
// never wanted it.
int is_set;         // what the user wants
int is_enabled = 1; // not while he is asked something

// The line of help.

std::wstring help_with_names(int menu, const item &described) {
    std::wstring text = L"<" + std::wstring(key_text_of_menu(menu)) + L"><" + menu_item_string_ws(described);
    // Two places are kept free for the closing bracket and the blank, so the names stay bracketed
    // however long they are. The help itself gets what remains of menu_help_length.
    text.resize(std::min<std::size_t>(text.size(), menu_help_length - 2));
    text += L"> ";
    return (text + menu_item_shorthelp(described)).substr(0, menu_help_length);
}

// The result is either the item's own text or the static one below, which the next call
// overwrites. The index serves the trace only.
const wchar_t *item_help_text(int menu, int index, const item *described) {
    if (!described) return nullptr;
    if (get_run_mode() == trace_menu_help)
        kov_printf("%s %d %d %ws %ws %ws\n", described->kind == list_item ? "R" : "L", menu, index,
                   menu_item_string_ws(*described), menu_item_text_ws(*described), menu_item_shorthelp(*described));
    if (!put_button_name_in_help()) return menu_item_shorthelp(*described);
    static std::wstring text;
    text = help_with_names(menu, *described);
    return text.c_str();
}

// How many characters the help window has room for.
int room_for_help() {
    kov_window *const window = get_help_window_ptr();
    double width = 0, height = 0;
    device_shim<&graph_fns::get_text_outline>(window, L"W", &width, &height);
    // Without a usable width there is nothing to divide by, so the full length is allowed.
    if (width <= 0) return menu_help_length;
    // A canvas 800 wide with a "W" of 10 gives 80 - 5 = 75 characters, if menu_help_length allows
    // as many. One that is 40 wide gives 4 - 5 = -1, which becomes 0.
    return std::clamp(static_cast<int>(get_window_canvas(window)->width / width) - 5, 0, menu_help_length);
}

// Help keys: "MENU@MENU&MENU@ITEM", first the menus on the screen, then where the item is. A blank is a "#".

std::wstring open_menus() {
    std::wstring keys;
    // The slot that number_active_menus() names is itself included. Two menus MAIN and FILE give
    // "MAIN@FILE".
    for (int slot = 0; slot <= number_active_menus(); slot++)
        keys += (slot ? L"@" : L"") + std::wstring(m_key_text_ws(slot));
    return keys;
}

// A key has to stay a single word, because the index is read as two words a line.
std::wstring as_help_key(std::wstring text) {
    std::ranges::replace(text, L' ', L'#');
    return text;
}

// The file that the index names. A line for the whole key goes before those for the item alone.
std::wstring find_in_index(const wchar_t *help_key) {
    std::wstring file;
    wchar_t path[longest_name];
    if (!kov_perform_search(L"hlpfiles", L".txt", help_directories, path)) return file;
    // The file may fail to open; the loop then doesn't start, and the pointer doesn't call fclose
    // for a null.
    const std::unique_ptr<std::FILE, int (*)(std::FILE *)> index(std::fopen(to_narrow(path).c_str(), "r"), std::fclose);
    const wchar_t *const separator = std::wcschr(help_key, L'&');
    wchar_t line[longest_name + 1], key[longest_name + 1], name[longest_name + 1];
    while (index && codec_fgetws(index.get(), line, std::size(line))) {
        if (kov_wsscanf(line, " %ws %ws ", key, name) != 2) continue;
        if (!wu_strcmp(key, help_key)) return name;
        // A match of the part behind the "&" is only remembered, as a line for the whole key may
        // still follow. Of several such lines the last one counts.
        if (separator && !wu_strcmp(key, separator + 1)) file = name;
    }
    return file;
}

// The index is read only when the browser shows nothing. A key that isn't in it gives an empty
// name, which display_help_file answers with 0.
int show_by_key(const wchar_t *help_key) {
    return display_lumidex_help(help_key) || display_help_file(find_in_index(help_key).c_str());
}

// The browser takes lines of a fixed length, so it gets cut copies; if it shows nothing, the uncut
// lines are typed out instead.
int show_lines(const text_line *lines, int count) {
    const auto cut = std::make_unique<wchar_t[][lumidex_line_length]>(count);
    for (int i = 0; i < count; i++)
        cut_text<wchar_t>(cut[i], lines[i]);
    return display_lumidex_text(cut.get(), count) || kov_typearr(lines, count);
}

// Asks until a file is shown, the answer holds no word, or msg_get returns a code other than 0.
void ask_for_help_file() {
    wchar_t answer[longest_name], name[longest_name] = L"";
    int code = msg_get(msg_line, answer, longest_name, "Help File Name :");
    while (!code && kov_wsscanf(answer, " %ws ", name) == 1 && !display_help_file(name))
        code = msg_get(msg_line, answer, longest_name, "help file not found ", name);
}

} // namespace

void hlp_set() {
    is_set = 1;
}
void hlp_unset() {
    is_set = 0;
}
void hlp_enable() {
    is_enabled = 1;
}
void hlp_disable() {
    is_enabled = 0;
}
int hlp_able() {
    return is_set == 1 && is_enabled == 1;
}
void get_hlp_status(int *set, int *enabled) {
    *set = is_set;
    *enabled = is_enabled;
}
// Takes back what get_hlp_status gave out. Both values have to be exactly 1 for hlp_able.
void set_hlp_status(int set, int enabled) {
    is_set = set;
    is_enabled = enabled;
}

const wchar_t *s_m_item_shorthelp(int slot, int row) {
    if (!s_m_item_exists(slot, row)) return nullptr;
    row_content shown;
    decode_menu_item(index_of_active_menu(slot), row, &shown);
    return item_help_text(index_of_active_menu(slot), shown.index, get_s_m_item(slot, row));
}

const wchar_t *kovmenu_item_shorthelp(int menu, int index) {
    return item_help_text(menu, index, get_kov_menu_item(menu, index));
}

std::wstring hlp_get_message(const menu_row &item) {
    const wchar_t *const help = s_m_item_shorthelp(item.slot, item.row);
    return std::wstring(help ? help : L"").substr(0, room_for_help());
}

void enter_item_kov(const menu_row &item) {
    if (!hlp_able() || !get_graphics_type() || !get_help_window_ptr()) return;
    const std::wstring help = hlp_get_message(item);
    if (!help.empty()) return msg_putwstr(help.c_str(), 1, 0);
    if (get_run_mode() == trace_menu_help) kov_printf("help message %d %d not found", item.row, item.slot);
    hlp_msg_put("help message not found");
}

// For "Save As" in FILE, opened from MAIN, the key is "MAIN@FILE&FILE@Save#As".
void hlp_full(const menu_row &item) {
    if (!s_m_item_exists(item.slot, item.row)) return;
    const std::wstring path = as_help_key(open_menus());
    const std::wstring key =
        as_help_key(std::wstring(m_key_text_ws(item.slot)) + L"@" + s_m_item_key_text_ws(item.slot, item.row));
    if (!kov_display_help(s_m_item_prognum(item.slot, item.row), (path + L"&" + key).c_str())) {
        if (user_run_mode()) {
            msg_put("no help file found", key.c_str(), path.c_str());
            return;
        }
        ask_for_help_file();
    }
    erprompt();
}

// Program 0 tries the browser and the files first, then the application's lines. Any other program
// asks the application first, and turns to browser and files only when no function is bound for
// that.
int kov_display_help(int program, const wchar_t *help_key) {
    if (!program && show_by_key(help_key)) return 1;
    const text_line *lines = nullptr;
    int count = 0;
    if (bound::kov_get_help_array(program, help_key, &lines, &count) && lines && count > 0)
        return show_lines(lines, count);
    return program && !bound::kov_get_help_array && show_by_key(help_key);
}

int display_help_file(const wchar_t *name) {
    if (!*name) return 0;
    const std::wstring beside = std::wstring(name) + L".hlp";
    // access() answers 0 when the file can be read. A file found under the name as given comes
    // before those in the help directories.
    if (!access(to_narrow(beside.c_str()).c_str(), R_OK)) return typefile(beside.c_str());
    wchar_t path[longest_name];
    return kov_perform_search(name, L".hlp", help_directories, path) && typefile(path);
}
