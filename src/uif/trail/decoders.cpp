#include "uif/trail/decoders.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "uif/application.h"
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/graph_calls.h"
#include "uif/menus.h"
#include "uif/menus/cascades.h"
#include "uif/table_calls.h"
#include "uif/trail/trail_text.h"
#include "uif/windows.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <utility>

namespace {
using lines = std::vector<std::wstring>;

constexpr int version_with_positions = 2;

// --- data lines to call data; each record stays until the next event of its kind ---

// "4 "a.txt"" in trails of version 2, ""a.txt" "First file"" in later ones.
bool read_item(const std::wstring &line, int &position, std::wstring &item) {
    trail_words words(line);
    position = 0;
    const bool has_position = words.number(position);
    return (has_position || uif_trail_version() != version_with_positions) && words.text(item);
}

void *read_list(const lines &data, uif_component *) {
    static lines items;
    static std::vector<wchar_t *> names;
    static std::vector<int> positions;
    static list_selection selection;
    items.assign(data.size(), {});
    positions.assign(data.size(), 0);
    names.clear();
    for (std::size_t i = 0; i < data.size(); i++) {
        if (!read_item(data[i], positions[i], items[i])) return nullptr;
        names.push_back(items[i].data());
    }
    selection = {static_cast<int>(data.size()), names.data(), positions.data()};
    return &selection;
}

void *read_option(const lines &data, uif_component *) {
    static std::wstring name;
    static option_choice choice;
    choice = {-1, nullptr};
    if (data.size() != 1) return &choice;
    if (!read_item(data[0], choice.index, name)) return nullptr;
    choice.name = name.data();
    return &choice;
}

void *read_lines(const lines &data, uif_component *) {
    static lines texts;
    texts.assign(data.size(), {});
    for (std::size_t i = 0; i < data.size(); i++)
        if (!trail_words(data[i]).text(texts[i])) return nullptr;
    return &texts;
}

void *read_scroll_step(const lines &data, uif_component *) {
    static ScrollbarData step;
    std::wstring name;
    if (data.empty()) return nullptr;
    trail_words words(data[0]);
    if (!words.number(step.value) || !words.text(name)) return nullptr;
    step.reason = find_scroll_step(name);
    return &step;
}

// --- cells ---

bool read_index(trail_words &words, wchar_t **names, int &index) {
    std::wstring name;
    if (words.number(index)) return index >= 0;
    if (!words.text(name)) return false;
    const int count = static_cast<int>(xar_elements(names).size());
    for (index = 0; index < count; index++)
        if (names[index] && name == names[index]) return true;
    return false;
}

// From 1, the column first.
bool read_pair(const std::wstring &line, uif_component *table, number_pair &pair) {
    trail_words words(line);
    int row, column;
    if (!read_index(words, _uif_id_table_row_names(table), row) ||
        !read_index(words, _uif_id_table_col_names(table), column))
        return false;
    pair = {column + 1, row + 1};
    return true;
}

void *read_cell(const lines &data, uif_component *table) {
    static number_pair cell;
    return !data.empty() && read_pair(data[0], table, cell) ? &cell : nullptr;
}

void *read_navigation(const lines &data, uif_component *table) {
    static table_navigation target;
    number_pair cell;
    if (data.empty() || !read_pair(data[0], table, cell)) return nullptr;
    target = {cell.second - 1, cell.first - 1, 1};
    return &target;
}

void *read_cells(const lines &data, uif_component *table) {
    static table_cells cells;
    cells.resize(data.size());
    for (std::size_t i = 0; i < data.size(); i++)
        if (!read_pair(data[i], table, cells[i])) return nullptr;
    return &cells;
}

struct changed_cell {
    number_pair cell; // what callbacks get
    std::wstring text;
};

void *read_changed_cell(const lines &data, uif_component *table) {
    static changed_cell change;
    if (data.size() < 2 || !read_pair(data[0], table, change.cell)) return nullptr;
    change.text.clear();
    std::wstring line;
    for (std::size_t i = 1; i < data.size() && trail_words(data[i]).text(line); i++)
        change.text += (i > 1 ? L"\n" : L"") + line;
    return &change;
}

// --- nodes; they are selected while they are read ---

void *read_nodes(const lines &data, uif_component *component) {
    static std::vector<std::string> texts;
    static std::vector<char *> names;
    static graph_selection selection;
    uifGraphTop *const graph = uif_graph_of(component);
    if (!graph) return nullptr;
    _uif_graph_unselect_all_nodes(graph);
    texts.clear();
    for (const std::wstring &line : data) {
        std::wstring name;
        if (!trail_words(line).text(name)) return nullptr;
        texts.push_back(to_narrow(name.c_str()));
        uifGraphNode *const node = _uif_graph_find_node(graph, texts.back().c_str());
        if (!node) return nullptr;
        _uif_graph_select_node(graph, node, 1);
    }
    names.clear();
    for (std::string &text : texts)
        names.push_back(text.data());
    selection = {static_cast<int>(names.size()), names.data()};
    return &selection;
}

// --- drawing areas ---

bool read_input_kind(trail_words &words, uif_gwindow_cb_data &event) {
    std::wstring device, change;
    if (!words.word(device)) return false;
    const auto changes = [&](int pressed, int released) {
        if (!words.word(change)) return false;
        event.kind = change.front() == L'R' ? released : pressed;
        return true;
    };
    switch (device.front()) {
    case L'L':
    case L'M':
    case L'R':
        event.detail = device.front() == L'L' ? 1 : device.front() == L'M' ? 2 : 4;
        return changes(graphics_kind::button_press, graphics_kind::button_release);
    case L'K':
        return changes(graphics_kind::key_press, graphics_kind::key_release);
    case L'B':
        event.kind = graphics_kind::drag;
        return true;
    case L'P':
        event.kind = graphics_kind::motion;
        return true;
    }
    return false;
}

void read_modifiers(trail_words &words, uif_gwindow_cb_data &event) {
    trail_words next = words;
    std::wstring modifiers;
    if (!next.word(modifiers) || modifiers.front() != L'+') return;
    words = next;
    constexpr std::pair<const wchar_t *, int> bits[] = {{L"+Shift", 8}, {L"+Ctrl", 16}, {L"+CapsLock", 32}};
    for (const auto &[name, bit] : bits)
        if (modifiers.find(name) != std::wstring::npos) event.state |= bit;
}

// The trail has places as parts of the area's size, which may be another one now.
void *read_input(const lines &data, uif_component *area) {
    static uif_gwindow_cb_data event;
    event = {};
    if (data.empty()) return nullptr;
    trail_words words(data[0]);
    if (!read_input_kind(words, event)) return nullptr;
    read_modifiers(words, event);
    if (!words.decimal(event.x) || !words.decimal(event.y)) return nullptr;
    const bool is_key = event.kind == graphics_kind::key_press || event.kind == graphics_kind::key_release;
    if (is_key && !words.number(event.third)) return nullptr;

    int width = 0, height = 0;
    uif_pixmap_get_sizes(area->top_window->name, area->name, &width, &height);
    event.width = static_cast<float>(width);
    event.height = static_cast<float>(height);
    event.x = static_cast<float>(static_cast<int>(event.x * event.width + 0.5f));
    event.y = static_cast<float>(static_cast<int>(event.y * event.height + 0.5f));
    return &event;
}

void *read_application_text(const lines &data, uif_component *) {
    static std::wstring text;
    static uif_gwindow_cb_data event;
    text.clear();
    for (const std::wstring &line : data)
        text += line.substr(line.starts_with(L' '));
    event = {};
    event.kind = graphics_kind::x_event;
    event.width = event.height = 1;
    event.replayed_text = text.data();
    return &event;
}

// --- call data to components ---

// The button that opens a menu, somewhere below a menu bar or another menu.
uif_component *find_cascade(const uif_component *entries, const uif_component *menu) {
    for (uif_component *entry : children_of(entries)) {
        if (entry->class_id != component_class::cascade_button) continue;
        const uif_component *const opened = menu_of(entry);
        if (opened == menu) return entry;
        if (uif_component *const below = find_cascade(opened, menu)) return below;
    }
    return nullptr;
}

void open_menus_above(uif_component *component) {
    const uif_component *const menu = component->top_window;
    if (menu->class_id != component_class::menu) return;
    uif_component *const cascade = find_cascade(_uif_get_main_menubar(), menu);
    if (!cascade) return;
    open_menus_above(cascade);
    uif_sub_entity(cascade);
}

void press(uif_component *button, void *) {
    open_menus_above(button);
    press_in_trail(button, nullptr);
}

void open_and_close(uif_component *cascade, void *) {
    open_menus_above(cascade);
    open_and_close_in_trail(cascade, nullptr);
}

void switch_toggle(uif_component *toggle, void *on) {
    open_menus_above(toggle);
    _uif_id_toggle_set_state(toggle, *static_cast<int *>(on));
}

void set_selection(uif_component *component, void *selection) {
    modify_attribute(component, attribute::replayed_selection, selection);
}

void set_lines(uif_component *component, void *texts) {
    set_lines_in_trail(component, *static_cast<lines *>(texts));
}

void scroll(uif_component *scrollbar, void *data) {
    const auto &step = *static_cast<ScrollbarData *>(data);
    modify_attribute(scrollbar, attribute::scroll_reason, step.reason);
    modify_attribute(scrollbar, attribute::replayed_scroll_value, step.value);
}

void make_current_client(uif_component *client, void *) {
    if (modify_attribute(client, attribute::make_current, 1)) _uif_set_clientstack_focus(client);
}

void change_cell(uif_component *table, void *data) {
    const auto &change = *static_cast<changed_cell *>(data);
    _uif_table_update_mods(table, &change.cell, change.text.c_str());
}

void select_cells(uif_component *table, void *cells) {
    modify_attribute(table, attribute::replayed_cells, cells);
}

void edit_cell(uif_component *table, void *cell) {
    _uif_table_set_edited_cell(table, static_cast<number_pair *>(cell));
}

void begin_edit_cell(uif_component *table, void *cell) {
    _uif_table_set_begin_edit_cell(table, static_cast<number_pair *>(cell));
}

void go_to_cell(uif_component *table, void *data) {
    const auto &target = *static_cast<table_navigation *>(data);
    _uif_id_table_set_current_cell(table, target.row, target.column, 1, 1);
}

// --- the table ---

struct decoder {
    int class_id, reason, result;
    void *(*read)(const lines &, uif_component *); // null when lines that don't make sense; none for no call data
    trail_applier apply;
};
namespace on = component_class;
using namespace replay_result;
constexpr decoder decoders[] = {
    {on::push_button, reason::activate, apply, nullptr, press},
    {on::push_button, reason::arm, accepted, nullptr, nullptr},
    {on::push_button, reason::disarm, accepted, nullptr, nullptr},
    {on::scrollbar, reason::activate, apply_and_call, read_scroll_step, scroll},
    {on::cascade_button, reason::activate, apply, nullptr, open_and_close},
    {on::check_button, reason::activate, apply_and_call, nullptr, switch_toggle},
    {on::radio_button, reason::activate, apply_and_call, nullptr, switch_toggle},
    {on::toggle_button, reason::activate, apply_and_call, nullptr, switch_toggle},
    {on::popup_button, reason::activate, call, nullptr, nullptr},
    {on::popup_button, reason::arm, accepted, nullptr, nullptr},
    {on::popup_button, reason::disarm, accepted, nullptr, nullptr},
    {on::list, reason::select, apply_and_call, read_list, set_selection},
    {on::list, reason::activate, apply_and_call, read_list, set_selection},
    {on::text_area, reason::modify, apply_and_call, read_lines, set_lines},
    {on::input_panel, reason::modify, apply_and_call, read_lines, set_lines},
    {on::input_panel, reason::input, call, nullptr, nullptr},
    {on::prompt, reason::modify, apply_and_call, read_lines, set_lines},
    {on::prompt, reason::input, apply_and_call, nullptr, nullptr},
    {on::client, reason::activate, apply_and_call, nullptr, make_current_client},
    {on::popup, reason::activate, call, nullptr, nullptr},
    {on::main, reason::activate, call, nullptr, nullptr},
    {on::option_button, reason::activate, call, nullptr, nullptr},
    {on::option_button, reason::option_pick, apply_and_call, read_option, set_selection},
    {on::input_table, reason::modify, apply_and_call, read_changed_cell, change_cell},
    {on::input_table, reason::select, apply_and_call, read_cells, select_cells},
    {on::input_table, reason::activate, apply_and_call, read_cells, select_cells},
    {on::input_table, reason::edit, apply, read_cell, edit_cell},
    {on::input_table, reason::navigate, apply, read_navigation, go_to_cell},
    {on::input_table, reason::begin_edit, apply_and_call, read_cell, begin_edit_cell},
    {on::graphics, reason::graphics_input, call, read_input, nullptr},
    {on::graphics, reason::graphics_event, call, read_application_text, nullptr},
    {on::tree, reason::activate, apply_and_call, read_nodes, nullptr},
    {on::tree, reason::select, apply_and_call, read_nodes, nullptr},
    {on::graph, reason::activate, apply_and_call, read_nodes, nullptr},
    {on::graph, reason::select, apply_and_call, read_nodes, nullptr},
};

// --- components ---

uif_component *find_component(const uif_trl_event &event) {
    const char *window = event.device.c_str();
    const char *const component = event.component.c_str();
    const uif_component *const menu_bar = _uif_get_main_menubar();
    const bool is_in_menu_bar =
        event.operation == trail_operation::pick && menu_bar && menu_bar != _uif_get_default_menubar() &&
        u_strcmp(window, uif_get_main_window_id()->name) == 0 && u_strcmp(window, component) != 0;
    if (is_in_menu_bar) window = menu_bar->name;
    if (uif_component *found = uif_get_component_of_entity(window, component, component_db::instances)) return found;
    if (uif_component *found = _uif_find_trail_alias(window, component, component_db::instances)) return found;
    uif_component *const top = find_window_by_trail_name(window);
    if (!top) return nullptr;
    return u_strcmp(window, component) == 0 ? top : uif_id_get_component(top, component);
}

int reason_of(int operation) {
    switch (operation) {
    case trail_operation::cr:
        return reason::input;
    case trail_operation::select:
        return reason::select;
    case trail_operation::modify:
        return reason::modify;
    case trail_operation::option:
        return reason::option_pick;
    case trail_operation::edit:
        return reason::edit;
    case trail_operation::input:
        return reason::graphics_input;
    case trail_operation::ext:
        return reason::graphics_event;
    case trail_operation::navigate:
        return reason::navigate;
    case trail_operation::begin_edit:
        return reason::begin_edit;
    }
    return reason::activate;
}

// Some operations only belong to some classes; buttons with a state get the one that they will have.
bool fits(int operation, uif_component *component, int &state) {
    const int class_id = component->class_id;
    switch (operation) {
    case trail_operation::focus:
        return component == component->top_window;
    case trail_operation::on:
    case trail_operation::off:
        state = operation == trail_operation::on;
        return class_id == on::check_button;
    case trail_operation::pick:
        state = !_uif_id_toggle_get_state(component);
        break;
    }
    return true;
}

bool is_toggle(int class_id) {
    return class_id == on::check_button || class_id == on::radio_button || class_id == on::toggle_button;
}
} // namespace

void press_in_trail(uif_component *button, void *) {
    modify_attribute(button, attribute::activate_now, 1);
}

void open_and_close_in_trail(uif_component *cascade, void *) {
    modify_attribute(cascade, attribute::activate_now, 1);
    modify_attribute(cascade, attribute::activate_now, 0);
}

void set_lines_in_trail(uif_component *component, const lines &texts) {
    std::vector<const wchar_t *> strings;
    for (const std::wstring &text : texts)
        strings.push_back(text.c_str());
    uif_manage_text(component->top_window->name, component->name, 1, static_cast<int>(strings.size()), strings.data(),
                    nullptr, 0);
}

decoded_event decode_trail_event(const uif_trl_event &event) {
    static int state;
    decoded_event decoded;
    int operation = event.operation;
    if (operation == trail_operation::shortcut) {
        decoded.component = _uif_get_indirect_by_shortcut(event.device.c_str());
        if (!decoded.component) return {.result = no_shortcut};
        const bool is_switch = decoded.component->class_id == on::check_button;
        const bool is_on = is_switch && _uif_get_command_state(decoded.component);
        operation = !is_switch ? trail_operation::pick : is_on ? trail_operation::off : trail_operation::on;
    } else {
        decoded.component = find_component(event);
        if (!decoded.component) return {.result = no_component};
        if (!decoded.component->sensitive || !decoded.component->visible) {
            decoded.result = insensitive;
            return decoded;
        }
    }

    decoded.reason = reason_of(operation);
    if (!fits(operation, decoded.component, state)) {
        decoded.result = wrong_class;
        return decoded;
    }
    if (is_toggle(decoded.component->class_id)) decoded.call_data = &state;

    const auto decoder = std::ranges::find_if(decoders, [&](const auto &row) {
        return row.class_id == decoded.component->class_id && row.reason == decoded.reason;
    });
    if (decoder == std::end(decoders)) {
        decoded.result = no_action;
        return decoded;
    }
    decoded.result = decoder->result;
    decoded.apply = decoder->apply;
    if (decoder->read) {
        decoded.call_data = decoder->read(event.data, decoded.component);
        const bool has_no_cells = decoder->read == read_cells && event.data.empty();
        if (!decoded.call_data && !has_no_cells) decoded.result = bad_data;
    }
    return decoded;
}
