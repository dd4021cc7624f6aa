/*
 * Turns a recorded trail event into a decoded_event: the component, the reason, the data and how
 * the replay goes on. decode_trail_event finds the component, by a shortcut or by names, and
 * decode_action looks up the row of the decoders table for its class and reason. The row's reader
 * makes a record of the data lines, and its apply function is handed back for bringing the
 * component to the recorded state. Records are static and get overwritten by later events, so an
 * event must be used up before the next is decoded.
 */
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
#include "uif/texts.h"
#include "uif/trail/reader.h"
#include "uif/trail/trail_text.h"
#include "uif/windows.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using lines = std::vector<std::wstring>;

// --- data lines to records, each of which stays until the next event of its kind ---

bool gives(decoded_event *event, void *record) {
    // The apply functions cast state back to the record's type, and call_data is meant for
    // callbacks; here both get the same record.
    event->state = event->call_data = record;
    return true;
}

// "4 "a.txt"" in trails of version 2, ""a.txt" "First file"" in later ones.
bool read_item(const std::wstring &line, int *position, std::wstring *item) {
    constexpr int version_with_positions = 2;
    trail_words words(line);
    *position = 0;
    const bool has_position = words.number(position);
    // Version 2 refuses a line without its number. In other versions the number may be missing:
    // "a.txt" "First file" gives position 0 and the item a.txt, and the second text is not read.
    return (has_position || configured_trail_version() != version_with_positions) && words.text(item);
}

bool read_list(const lines &data, decoded_event *event) {
    static lines items;
    static std::vector<wchar_t *> names;
    static std::vector<int> positions;
    static list_selection selection;
    // Both get their full size before the loop, because names points into the strings of items,
    // which would move if items grew.
    items.assign(data.size(), {});
    positions.assign(data.size(), 0);
    names.clear();
    for (std::size_t i = 0; i < data.size(); i++) {
        if (!read_item(data[i], &positions[i], &items[i])) return false;
        names.push_back(items[i].data());
    }
    // Filled in last, since the array of names can move while it grows. No lines at all make an
    // empty selection, not an error.
    selection = {static_cast<int>(data.size()), names.data(), positions.data()};
    return gives(event, &selection);
}

bool read_option(const lines &data, decoded_event *event) {
    static std::wstring name;
    static option_choice choice;
    choice = {-1, nullptr};
    // With no line, or with several, the choice stays at -1 without a name.
    if (data.size() == 1) {
        if (!read_item(data[0], &choice.index, &name)) return false;
        choice.name = name.data();
    }
    return gives(event, &choice);
}

// Callbacks ask the component for its text.
bool read_lines(const lines &data, decoded_event *event) {
    static lines texts;
    texts.assign(data.size(), {});
    for (std::size_t i = 0; i < data.size(); i++)
        if (!trail_words(data[i]).text(&texts[i])) return false;
    // call_data is left alone; set_lines_for_trail gets the texts through state.
    event->state = &texts;
    return true;
}

// Trails don't say what the Return key entered, because the panel still holds it.
bool read_entered_value(const lines &, decoded_event *event) {
    // The value is read during decoding, so the modify event that filled the panel must have been
    // applied by then.
    event->call_data = entered_value(event->component);
    return true;
}

bool read_scroll_step(const lines &data, decoded_event *event) {
    static ScrollbarData step;
    std::wstring name;
    // Without a line the empty view yields no number, and the event is refused without touching
    // data[0].
    trail_words words(data.empty() ? std::wstring_view() : data[0]);
    if (!words.number(&step.value) || !words.text(&name)) return false;
    step.reason = find_scroll_step(name);
    return gives(event, &step);
}

// --- cells ---

// A row or a column, by its number or its name.
bool read_index(trail_words *words, wchar_t **names, int *index) {
    std::wstring name;
    if (words->number(index)) return *index >= 0;
    if (!words->text(&name)) return false;
    const auto known = xar_elements(names);
    *index = find_by_name(name, [&](const std::wstring &wanted) {
        // Entries without a name are null; they are passed over but still count. With null, "a"
        // and "b" in the list, the name "b" gives 2.
        const auto found = std::ranges::find_if(known, [&](const wchar_t *row) { return row && wanted == row; });
        return found == known.end() ? -1 : static_cast<int>(found - known.begin());
    });
    // A name that is not found, as it stands or with its letters restored, is -1 and makes the
    // line bad data.
    return *index >= 0;
}

bool read_cell(const std::wstring &line, uif_component *table, cell_place *cell) {
    trail_words words(line);
    // Both calls move the same cursor, so the row has to be read before the column.
    return read_index(&words, _uif_id_table_row_names(table), &cell->row) &&
           read_index(&words, _uif_id_table_col_names(table), &cell->column);
}

bool read_one_cell(const lines &data, decoded_event *event) {
    // The edit and begin_edit rows of the table share this record.
    static cell_place cell;
    return !data.empty() && read_cell(data[0], event->component, &cell) && gives(event, &cell);
}

bool read_navigation(const lines &data, decoded_event *event) {
    static table_navigation target;
    // The line holds just a cell, so the kind is set here; go_to_cell hands it to the table.
    target.kind = table_navigation::by_user;
    return !data.empty() && read_cell(data[0], event->component, &target.cell) && gives(event, &target);
}

bool read_cells(const lines &data, decoded_event *event) {
    static table_cells cells;
    // No lines leave an empty list of cells, while one bad line refuses the whole event.
    cells.resize(data.size());
    for (std::size_t i = 0; i < data.size(); i++)
        if (!read_cell(data[i], event->component, &cells[i])) return false;
    return gives(event, &cells);
}

// The record of a table's modify event: state points to all of it, for change_cell, and call_data
// to the cell alone.
struct changed_cell {
    cell_place cell; // all that callbacks know of
    std::wstring text;
};

bool read_changed_cell(const lines &data, decoded_event *event) {
    static changed_cell change;
    // The first line is the cell, and at least one more line must follow it.
    if (data.size() < 2 || !read_cell(data[0], event->component, &change.cell)) return false;
    change.text.clear();
    std::wstring line;
    // The lines "ab" and "cd" become "ab\ncd". A line that holds no text ends the loop, and what
    // was joined so far is kept.
    for (std::size_t i = 1; i < data.size() && trail_words(data[i]).text(&line); i++)
        change.text.append(i > 1 ? L"\n" : L"").append(line);
    event->state = &change;
    event->call_data = &change.cell;
    return true;
}

// --- nodes; they are selected while they are read ---

bool read_nodes(const lines &data, decoded_event *event) {
    static std::vector<std::string> texts;
    static std::vector<char *> names;
    static graph_selection selection;
    uifGraphTop *const graph = uif_graph_of(event->component);
    if (!graph) return false;
    std::vector<uifGraphNode *> nodes;
    // Sized before the loop, because names keeps pointers into these strings.
    texts.assign(data.size(), {});
    names.clear();
    for (std::size_t i = 0; i < data.size(); i++) {
        std::wstring name;
        if (!trail_words(data[i]).text(&name)) return false;
        texts[i] = to_narrow(name.c_str());
        names.push_back(texts[i].data());
        uifGraphNode *const node = _uif_graph_find_node(graph, names.back());
        // The nodes are collected first, so an unknown one refuses the event before the selection
        // has been touched.
        if (!node) return false;
        nodes.push_back(node);
    }
    // The rows for trees and graphs have no apply function because the selection is already made
    // here.
    _uif_graph_change_selection(graph, nodes);
    selection = {static_cast<int>(names.size()), names.data()};
    return gives(event, &selection);
}

// --- drawing areas ---

bool read_change(trail_words *words, int pressed, int released, int *kind) {
    // The first letter decides: R is a release, and whatever else stands there counts as a press.
    std::wstring_view change;
    if (!words->word(&change)) return false;
    *kind = change.front() == L'R' ? released : pressed;
    return true;
}

bool read_button(trail_words *words, int button, uif_gwindow_cb_data *input) {
    // kind is the same for the three buttons, so detail has to tell them apart.
    input->detail = button;
    return read_change(words, graphics_kind::button_press, graphics_kind::button_release, &input->kind);
}

// What was used, and how: "LeftButton Press", "Key Release", "Pointer".
bool read_device(trail_words *words, uif_gwindow_cb_data *input) {
    std::wstring_view device;
    if (!words->word(&device)) return false;
    // One letter tells the devices apart. "LeftButton Press" gives detail 1 and button_press, "Key
    // Release" gives key_release. B and P take no second word, and an unknown letter refuses the
    // event.
    switch (device.front()) {
    case L'L':
        return read_button(words, 1, input);
    case L'M':
        return read_button(words, 2, input);
    case L'R':
        return read_button(words, 4, input);
    case L'K':
        return read_change(words, graphics_kind::key_press, graphics_kind::key_release, &input->kind);
    case L'B':
        input->kind = graphics_kind::drag;
        return true;
    case L'P':
        input->kind = graphics_kind::motion;
        return true;
    }
    return false;
}

// "+Shift+Ctrl", or nothing.
int read_modifiers(trail_words *words) {
    // Reads ahead on a copy: without modifiers this word is already the first number of the place
    // and must be left for read_place.
    trail_words next = *words;
    std::wstring_view modifiers;
    if (!next.word(&modifiers) || modifiers.front() != L'+') return 0;
    *words = next;
    int bits = 0;
    // "+Shift+Ctrl" gives 8 | 16 = 24; the order within the word does not matter.
    constexpr std::pair<std::wstring_view, int> known[] = {{L"+Shift", 8}, {L"+Ctrl", 16}, {L"+CapsLock", 32}};
    for (const auto &[name, bit] : known)
        if (modifiers.find(name) != modifiers.npos) bits |= bit;
    return bits;
}

// The trail has a place as a part of the area's size, which may be another one now. False when no X event could have
// it.
bool read_place(trail_words *words, float size, float *place) {
    constexpr float farthest = 32767;
    float part;
    // The result is rounded to the nearest whole number: a part of 0.25 in an area 150 wide is
    // 37.5 and becomes 38.
    if (!words->decimal(&part)) return false;
    *place = std::floor(part * size + 0.5f);
    return std::abs(*place) <= farthest;
}

// The words come in a fixed order: device, modifiers, x, y and, for keys, the key. In an area of
// 400 by 200, "Key Press +Shift 0.5 0.25 97" gives key_press, state 8, x 200, y 50 and key 97.
bool read_input(const lines &data, decoded_event *event) {
    static uif_gwindow_cb_data input;
    int width = 0, height = 0;
    uif_pixmap_get_sizes(event->component->top_window->name, event->component->name, &width, &height);
    // The record is static, so what the last event left in it, such as its key, has to go first.
    input = {};
    input.width = static_cast<float>(width);
    input.height = static_cast<float>(height);
    trail_words words(data.empty() ? std::wstring_view() : data[0]);
    if (!read_device(&words, &input)) return false;
    input.state = read_modifiers(&words);
    if (!read_place(&words, input.width, &input.x) || !read_place(&words, input.height, &input.y)) return false;
    const bool is_key = input.kind == graphics_kind::key_press || input.kind == graphics_kind::key_release;
    return (!is_key || words.number(&input.key)) && gives(event, &input);
}

bool read_application_text(const lines &data, decoded_event *event) {
    static std::wstring text;
    static uif_gwindow_cb_data input;
    text.clear();
    // The lines are joined as they stand, without taking words out of them. The first is known by
    // its address, so a later line with the same text still gets its newline.
    for (const std::wstring &line : data)
        text.append(&line == &data.front() ? L"" : L"\n").append(line);
    // The pointer is taken after the last append, since appending can move the characters.
    input = {.kind = graphics_kind::x_event, .width = 1, .height = 1, .replayed_text = text.data()};
    return gives(event, &input);
}

// --- records to components ---

// The menus that the user went through.
void open_menus_above(const uif_component *entry) {
    uif_component *const cascade = cascade_that_opens(entry->top_window);
    if (!cascade) return;
    // The recursion comes first so that the outer menus open before the inner ones; it ends at a
    // window that no cascade opens.
    open_menus_above(cascade);
    uif_sub_entity(cascade);
}

// Gets the state that decode_action worked out, so this sets a value and does not turn the toggle
// over again. The menus are opened first, as the toggle may be an entry in one.
void switch_toggle(uif_component *toggle, void *on) {
    open_menus_above(toggle);
    _uif_id_toggle_set_state(toggle, *static_cast<int *>(on));
}

// Serves lists and option buttons: the attribute gets a list_selection or an option_choice,
// whichever the row's reader made.
void set_selection(uif_component *component, void *selection) {
    modify_attribute(component, attribute::replayed_selection, selection);
}

void scroll(uif_component *scrollbar, void *data) {
    const auto &step = *static_cast<ScrollbarData *>(data);
    // The reason goes first, so that it is in place when the value is set.
    modify_attribute(scrollbar, attribute::scroll_reason, step.reason);
    modify_attribute(scrollbar, attribute::replayed_scroll_value, step.value);
}

// Takes the whole changed_cell, not the cell that callbacks get. The letters are restored in
// place, within the static record.
void change_cell(uif_component *table, void *data) {
    auto &change = *static_cast<changed_cell *>(data);
    _uif_table_update_mods(table, &change.cell, restore_letters(change.text.data()));
}

void select_cells(uif_component *table, void *cells) {
    modify_attribute(table, attribute::replayed_cells, cells);
}

void edit_cell(uif_component *table, void *cell) {
    _uif_table_set_edited_cell(table, static_cast<cell_place *>(cell));
}

void begin_edit_cell(uif_component *table, void *cell) {
    _uif_table_set_begin_edit_cell(table, static_cast<cell_place *>(cell));
}

// Unlike the two edit functions, this one gets a table_navigation, which holds the kind of move
// besides the cell.
void go_to_cell(uif_component *table, void *data) {
    const auto &target = *static_cast<table_navigation *>(data);
    _uif_id_table_set_current_cell(table, target.cell.row, target.cell.column, target.kind, 1);
}

// --- the table ---

struct decoder {
    // A row is found by class_id and reason together; result is what decode_action answers once
    // the lines have been read.
    int class_id, reason, result;
    bool (*read)(const lines &, decoded_event *); // false for lines that make no sense; null for an event without data
    // Takes the state that the reader left. It can be null even where the result is
    // apply_and_call, as for trees, so it needs a test before the call.
    void (*apply)(uif_component *, void *);
};
namespace on = component_class;
using namespace replay_result;
// The reader and the apply function of a row must agree on the type behind state, because the
// casts check nothing: read_cells leaves table_cells for select_cells, read_list a list_selection
// for set_selection. The rows with switch_toggle have no reader and get the int from state_after.
// A class and reason without a row end as no_action.
constexpr decoder decoders[] = {
    {on::push_button, reason::activate, apply, nullptr, press_for_trail},
    {on::push_button, reason::arm, accepted, nullptr, nullptr},
    {on::push_button, reason::disarm, accepted, nullptr, nullptr},
    {on::scrollbar, reason::activate, apply_and_call, read_scroll_step, scroll},
    {on::cascade_button, reason::activate, apply, nullptr, open_and_close_for_trail},
    {on::check_button, reason::activate, apply_and_call, nullptr, switch_toggle},
    {on::radio_button, reason::activate, apply_and_call, nullptr, switch_toggle},
    {on::toggle_button, reason::activate, apply_and_call, nullptr, switch_toggle},
    {on::popup_button, reason::activate, call, nullptr, nullptr},
    {on::popup_button, reason::arm, accepted, nullptr, nullptr},
    {on::popup_button, reason::disarm, accepted, nullptr, nullptr},
    {on::list, reason::select, apply_and_call, read_list, set_selection},
    {on::list, reason::activate, apply_and_call, read_list, set_selection},
    {on::text_area, reason::modify, apply_and_call, read_lines, set_lines_for_trail},
    {on::input_panel, reason::modify, apply_and_call, read_lines, set_lines_for_trail},
    {on::input_panel, reason::input, call, read_entered_value, nullptr},
    {on::prompt, reason::modify, apply_and_call, read_lines, set_lines_for_trail},
    {on::prompt, reason::input, apply_and_call, read_entered_value, nullptr},
    {on::client, reason::activate, apply_and_call, nullptr, make_current_for_trail},
    {on::popup, reason::activate, call, nullptr, nullptr},
    {on::main, reason::activate, call, nullptr, nullptr},
    {on::option_button, reason::activate, call, nullptr, nullptr},
    {on::option_button, reason::option_pick, apply_and_call, read_option, set_selection},
    {on::input_table, reason::modify, apply_and_call, read_changed_cell, change_cell},
    {on::input_table, reason::select, apply_and_call, read_cells, select_cells},
    {on::input_table, reason::activate, apply_and_call, read_cells, select_cells},
    {on::input_table, reason::edit, apply, read_one_cell, edit_cell},
    {on::input_table, reason::navigate, apply, read_navigation, go_to_cell},
    {on::input_table, reason::begin_edit, apply_and_call, read_one_cell, begin_edit_cell},
    {on::graphics, reason::graphics_input, call, read_input, nullptr},
    {on::graphics, reason::graphics_event, call, read_application_text, nullptr},
    {on::tree, reason::activate, apply_and_call, read_nodes, nullptr},
    {on::tree, reason::select, apply_and_call, read_nodes, nullptr},
    {on::graph, reason::activate, apply_and_call, read_nodes, nullptr},
    {on::graph, reason::select, apply_and_call, read_nodes, nullptr},
};

// --- components ---

// The entries of menu bars are recorded under the main window.
bool is_in_other_menu_bar(const uif_trl_event &event) {
    // All of this must hold: a pick, a main menu bar that is not the default one, an entry rather
    // than the window itself, and the application's name in place of the window's.
    return event.operation == trail_operation::pick && _uif_get_main_menubar() &&
           _uif_get_main_menubar() != _uif_get_default_menubar() && event.device != event.component &&
           u_strcmp(event.device.c_str(), uif_application_name()) == 0;
}

// Tries the recorded names, then an alias, then the window's name for trails; the first hit
// counts. When device and component are equal, the event concerns the window itself, so the last
// search answers the window and not a component in it.
uif_component *find_component(const uif_trl_event &event) {
    const char *const component = event.component.c_str();
    const char *const window = is_in_other_menu_bar(event) ? _uif_get_main_menubar()->name : event.device.c_str();
    if (uif_component *const found = uif_get_component_of_entity(window, component, component_db::instances))
        return found;
    if (uif_component *const found = _uif_find_trail_alias(window, component, component_db::instances)) return found;
    uif_component *const named_for_trails = find_window_by_trail_name(window);
    return event.device == event.component ? named_for_trails : uif_id_get_component(named_for_trails, component);
}

// The keys of a switch turn it over.
int operation_of_shortcut(uif_component *command) {
    // The recorded keys do not say on or off, so the present state decides: a switch that is on
    // gets the operation off.
    if (command->class_id != on::check_button) return trail_operation::pick;
    return _uif_get_command_state(command) ? trail_operation::off : trail_operation::on;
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
    // Operations without a case of their own, such as pick, on, off and focus, are activations.
    return reason::activate;
}

bool fits(int operation, const uif_component *component) {
    // Focus needs a component that is its own top window, and on and off need a check button.
    // Other mismatches are left to the decoders table, which has no row for them.
    if (operation == trail_operation::focus) return component == component->top_window;
    const bool is_switch = operation == trail_operation::on || operation == trail_operation::off;
    return !is_switch || component->class_id == on::check_button;
}

// Whether a button will be on; -1 for those that are neither on nor off.
int state_after(int operation, uif_component *component) {
    // These two name the new state themselves, on gives 1 and off gives 0, whatever the present
    // state is.
    if (operation == trail_operation::on || operation == trail_operation::off) return operation == trail_operation::on;
    switch (component->class_id) {
    case on::check_button:
    case on::radio_button:
    case on::toggle_button:
        // A pick turns over what is there: a toggle button that is on gives 0.
        return !_uif_id_toggle_get_state(component);
    }
    return -1;
}

// The user also leaves the cells of a table that a callback has locked or hidden meanwhile.
bool is_usable(const uif_component *component, int operation) {
    // Navigation, and a component that is_cancel_of_popup accepts, pass even when the component is
    // locked or hidden.
    return (component->sensitive && component->visible) || operation == trail_operation::navigate ||
           is_cancel_of_popup(component);
}

// A table that is locked ends the edit of its cell by itself, in a replay as well.
int result_without_use(int operation) {
    return operation == trail_operation::edit ? accepted : insensitive;
}

int decode_action(const uif_trl_event &event, int operation, decoded_event *decoded) {
    // Static because the decoded event keeps its address after the return, for switch_toggle to
    // read.
    static int state;
    uif_component *const component = decoded->component;
    if (!fits(operation, component)) return wrong_class;
    decoded->reason = reason_of(operation);
    const auto decoder = std::ranges::find_if(decoders, [&](const auto &row) {
        return row.class_id == component->class_id && row.reason == decoded->reason;
    });
    if (decoder == std::end(decoders)) return no_action;
    state = state_after(operation, component);
    // The classes that have such a state have no reader in the table, so nothing below replaces
    // this pointer.
    if (state >= 0) gives(decoded, &state);
    if (decoder->read && !decoder->read(event.data, decoded)) return bad_data;
    // An event that is refused further up does not get the row's apply function.
    decoded->apply = decoder->apply;
    return decoder->result;
}

} // namespace

// There is one static value for each type, so the result holds until the next panel of that type
// is read. T must fit the type of the panel; an answer other than 1 gives null.
template <class T> static void *value_in(uif_component *panel) {
    static T value;
    return uif_input_panel_id_get_value(panel, &value) == 1 ? &value : nullptr;
}

void *entered_value(uif_component *panel) {
    static std::wstring text;
    switch (uif_get_input_type(panel->top_window->name, panel->name)) {
    case panel_type::integer:
        return value_in<int>(panel);
    case panel_type::real:
        return value_in<double>(panel);
    }
    const wchar_t *value = nullptr;
    // The text is copied, so the result does not depend on the panel's memory. A failed read or a
    // null value gives an empty text, where the numbers above give null.
    text = uif_input_panel_id_get_value(panel, &value) == 1 && value ? value : L"";
    return text.data();
}

void press_for_trail(uif_component *button, void *) {
    open_menus_above(button);
    modify_attribute(button, attribute::activate_now, 1);
}

void open_and_close_for_trail(uif_component *cascade, void *) {
    open_menus_above(cascade);
    // The two calls belong together: without the second the attribute would be left at 1.
    modify_attribute(cascade, attribute::activate_now, 1);
    modify_attribute(cascade, attribute::activate_now, 0);
}

void make_current_for_trail(uif_component *client, void *) {
    // The focus follows when modify_attribute answers nonzero; otherwise it stays where it is.
    if (modify_attribute(client, attribute::make_current, 1)) _uif_set_clientstack_focus(client);
}

void set_lines_for_trail(uif_component *component, void *texts) {
    std::vector<const wchar_t *> strings;
    for (std::wstring &text : *static_cast<lines *>(texts))
        strings.push_back(restore_letters(text.data()));
    // The pointers lead into the texts that read_lines keeps, with their letters restored in
    // place; the array of pointers lasts just for this call.
    uif_manage_text(component->top_window->name, component->name, 1, static_cast<int>(strings.size()), strings.data(),
                    nullptr, 0);
}

decoded_event decode_trail_event(const uif_trl_event &event) {
    const bool by_keys = event.operation == trail_operation::shortcut;
    decoded_event decoded;
    // For a shortcut, device holds the keys, and the event's component is not looked at.
    decoded.component = by_keys ? _uif_get_indirect_by_shortcut(event.device.c_str()) : find_component(event);
    // An unusable component does not reach decode_action: a pick on a locked button gives
    // insensitive, an edit in a locked table accepted. A command found by its keys goes there
    // directly, with pick, on or off in place of shortcut.
    if (!decoded.component)
        decoded.result = by_keys ? no_shortcut : no_component;
    else if (by_keys)
        decoded.result = decode_action(event, operation_of_shortcut(decoded.component), &decoded);
    else
        decoded.result = is_usable(decoded.component, event.operation) ? decode_action(event, event.operation, &decoded)
                                                                       : result_without_use(event.operation);
    return decoded;
}
