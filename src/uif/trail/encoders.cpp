#include "uif/trail/encoders.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/graph_calls.h"
#include "uif/table_calls.h"
#include "uif/trail/trail_event.h"
#include "uif/trail/trail_text.h"
#include "uif/warning.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <unordered_set>

namespace {

using lines = std::vector<std::wstring>;

// Call data that is missing is that of nothing selected.
template <class T> T data_of(const trail_action &action) {
    return action.call_data ? *static_cast<const T *>(action.call_data) : T{};
}

const char *window_of(const trail_action &action) {
    return action.component->top_window->name;
}
const char *name_of(const trail_action &action) {
    return action.component->name;
}

lines split(std::wstring_view text) {
    lines pieces;
    for (std::size_t begin = 0, end = 0; end != text.npos; begin = end + 1) {
        end = text.find(L'\n', begin);
        pieces.emplace_back(text.substr(begin, end - begin));
    }
    return pieces;
}

// --- lists and option buttons ---

constexpr int version_with_positions = 2; // of items, where later ones have labels

// Which texts stand further up already: a trail of any version tells these by their positions.
std::vector<bool> repeated(const std::vector<std::wstring> &texts) {
    std::unordered_set<std::wstring_view> known;
    std::vector<bool> result;
    for (const std::wstring &text : texts)
        result.push_back(!known.insert(text).second);
    return result;
}

encoding encode_list(const trail_action &action, lines *data) {
    const auto selection = data_of<list_selection>(action);
    const std::vector<bool> is_repeated = repeated(class_data_of<ListData>(action.component)->items);
    for (int i = 0; i < selection.count; i++) {
        const int position = selection.positions[i];
        wchar_t *item = nullptr, *label = nullptr;
        _uif_get_list_item_and_label(action.component, position, &item, &label);
        const bool by_position = action.version == version_with_positions || (item && is_repeated[position]);
        data->push_back(by_position ? L' ' + std::to_wstring(position) + L' ' + trail_quoted(item)
                                    : trail_quoted(item) + L' ' + trail_quoted(label));
    }
    return encoding::written;
}

encoding encode_option(const trail_action &action, lines *data) {
    const auto choice = data_of<option_choice>(action);
    if (!choice.name) return encoding::written;
    const std::wstring name = trail_quoted(choice.name);
    const std::vector<std::wstring> &names = class_data_of<OptionButtonData>(action.component)->names;
    const bool is_repeated = std::ranges::find(names, choice.name) - names.begin() < choice.index;
    if (action.version == version_with_positions || is_repeated) {
        data->push_back(std::to_wstring(choice.index) + L' ' + name);
        return encoding::written;
    }
    item_query label{0, choice.index, nullptr};
    uif_attr inquiry = attr(attribute::option_label, &label);
    uif_id_inquire_component(action.component, &inquiry, 1);
    data->push_back(name + L' ' + trail_quoted(label.result));
    relmem(&label.result);
    return encoding::written;
}

// --- texts ---

encoding encode_text_area(const trail_action &action, lines *data) {
    const wchar_t *text = nullptr;
    uif_query_value(window_of(action), name_of(action), &text);
    for (const std::wstring &line : split(text ? text : L""))
        data->push_back(trail_quoted(line));
    return encoding::written;
}

// Six decimals where they say it all.
std::wstring exact_text(double value) {
    const std::wstring usual = std::to_wstring(value);
    if (std::wcstod(usual.c_str(), nullptr) == value) return usual;
    char digits[32] = "";
    std::to_chars(digits, std::end(digits) - 1, value);
    return to_wide(digits);
}

std::wstring exact_text(int value) {
    return std::to_wstring(value);
}

// What is no number is written as it was typed, so that the replay refuses it, too.
template <class T> std::wstring number_in(uif_component *panel) {
    T value;
    if (uif_input_panel_id_get_value(panel, &value) == 1) return exact_text(value);
    const auto *const typed = inquire_attribute<const wchar_t *>(panel, attribute::value);
    return typed ? typed : L"";
}

std::wstring value_of(uif_component *panel, int type) {
    if (type == panel_type::integer) return number_in<int>(panel);
    if (type == panel_type::real) return number_in<double>(panel);
    const wchar_t *text = nullptr;
    return uif_input_panel_id_get_value(panel, &text) == 1 && text ? text : L"";
}

encoding encode_panel(const trail_action &action, lines *data) {
    const int type = uif_get_input_type(window_of(action), name_of(action));
    data->push_back(trail_quoted(value_of(action.component, type)));
    return encoding::written;
}

// --- tables ---

// Rows and columns go by their names when all of them have one.
std::wstring row_or_column(uif_component *table, int index, wchar_t **names, int count,
                           int (*set_names)(uif_component *, int, const wchar_t *const *), const char *complaint) {
    const int name_count = static_cast<int>(xar_elements(names).size());
    if (name_count > 0 && name_count < count) {
        set_names(table, 0, nullptr);
        uif_warning(warning_type::error, complaint);
    } else if (index < name_count && names[index]) {
        return trail_quoted(names[index]);
    }
    return std::to_wstring(index);
}

std::wstring cell_text(uif_component *table, cell_place cell) {
    const std::wstring row = row_or_column(
        table, cell.row, _uif_id_table_row_names(table), inquire_attribute<int>(table, attribute::row_count),
        _uif_id_table_set_row_names, "trail record error, not enough row names for table data");
    return row + L' ' +
           row_or_column(table, cell.column, _uif_id_table_col_names(table),
                         inquire_attribute<int>(table, attribute::actual_columns), _uif_id_table_set_col_names,
                         "trail record error, not enough col names for table data");
}

const wchar_t *line_of_cell(const trail_action &action, cell_place cell, int line) {
    return uif_table_get_line_(window_of(action), name_of(action), cell.row, cell.column, line);
}

std::wstring cell_with_text(const trail_action &action, cell_place cell) {
    const std::wstring name = cell_text(action.component, cell);
    return name + L"  " + trail_quoted(line_of_cell(action, cell, 0));
}

// A whole row or column goes by its first cell.
cell_place first_cell(cell_place cell) {
    return {std::max(cell.row, 0), std::max(cell.column, 0)};
}

// A cell that was emptied has one line without text.
encoding encode_changed_cell(const trail_action &action, lines *data) {
    const auto cell = data_of<cell_place>(action);
    uif_attr reference = attr(attribute::cell_reference, &cell);
    const int count = uif_line_count(window_of(action), name_of(action), &reference, 1);
    data->push_back(cell_text(action.component, cell));
    for (int line = 0; line < std::max(count, 1); line++)
        data->push_back(trail_quoted(line_of_cell(action, cell, line)));
    return encoding::written;
}

encoding encode_cells(const trail_action &action, lines *data) {
    for (const cell_place &cell : data_of<table_cells>(action))
        data->push_back(cell_with_text(action, first_cell(cell)));
    return encoding::written;
}

encoding encode_cell(const trail_action &action, lines *data) {
    data->push_back(cell_text(action.component, first_cell(data_of<cell_place>(action))));
    return encoding::written;
}

encoding encode_navigation(const trail_action &action, lines *data) {
    data->push_back(cell_with_text(action, data_of<table_navigation>(action).cell));
    return encoding::written;
}

// --- scroll bars, graphs and trees ---

encoding encode_scrollbar(const trail_action &action, lines *data) {
    const auto scrollbar = data_of<ScrollbarData>(action);
    const char *const step = scroll_step_name(scrollbar.reason);
    if (!step) return encoding::failed;
    if (scrollbar.reason == scroll_reason::drag && !action.with_scroll_drags) return encoding::left_out;
    data->push_back(std::to_wstring(scrollbar.value) + L"  " + trail_quoted(to_wide(step)));
    return encoding::written;
}

encoding encode_nodes(const trail_action &action, lines *data) {
    const auto selection = data_of<graph_selection>(action);
    for (const char *const name : std::span(selection.names, std::max(selection.count, 0)))
        data->push_back(trail_quoted(to_wide(name)));
    return encoding::written;
}

// --- drawing areas ---

constexpr struct {
    int kind;
    const char *device, *change; // no device: the button's
} input_kinds[] = {
    {graphics_kind::button_press, nullptr, "Press"}, {graphics_kind::button_release, nullptr, "Release"},
    {graphics_kind::key_press, "Key", "Press"},      {graphics_kind::key_release, "Key", "Release"},
    {graphics_kind::drag, "ButtonMove", ""},         {graphics_kind::motion, "Pointer", ""},
};

const char *button_word(int button) {
    switch (button) {
    case 1:
        return "LeftButton";
    case 2:
        return "MiddleButton";
    case 4:
        return "RightButton";
    }
    return nullptr;
}

// Areas tell of every step of the pointer, whether anybody asked or not.
bool is_wanted(const uif_component *area, int kind) {
    if (kind != graphics_kind::drag && kind != graphics_kind::motion) return true;
    for (const uif_callback_rec *callback = area->callbacks; callback; callback = callback->next)
        if (callback->reason == reason::graphics_input && (callback->event_mask & kind)) return true;
    return false;
}

// Places are parts of the area's size, so that they fit one of another size.
encoding encode_input(const trail_action &action, lines *data) {
    const auto event = data_of<uif_gwindow_cb_data>(action);
    const auto kind = std::ranges::find(input_kinds, event.kind, [](const auto &row) { return row.kind; });
    if (kind == std::end(input_kinds) || !is_wanted(action.component, event.kind)) return encoding::left_out;
    const char *const device = kind->device ? kind->device : button_word(event.detail);
    if (!device) return encoding::left_out;

    wchar_t line[200];
    const auto part = [](float place, float size) { return size > 0 ? place / size : 0.0f; };
    kov_wsprintf(line, "%s %s %s%s%s %f %f", device, kind->change, event.state & 8 ? "+Shift" : "",
                 event.state & 16 ? "+Ctrl" : "", event.state & 32 ? "+CapsLock" : "", part(event.x, event.width),
                 part(event.y, event.height));
    std::wstring text = line;
    if (event.kind == graphics_kind::key_press || event.kind == graphics_kind::key_release) {
        const int key = event.key;
        text += L' ' + std::to_wstring(key);
        const bool is_letter = (key >= 'a' && key <= 'z') || (key >= 'A' && key <= 'Z');
        if (is_letter) text += std::wstring(L" (") + static_cast<wchar_t>(key) + L')';
    }
    data->push_back(text);
    return encoding::written;
}

encoding encode_application_text(const trail_action &action, lines *data) {
    const wchar_t *const text = data_of<uif_gwindow_cb_data>(action).trail_text;
    if (!text) return encoding::left_out;
    *data = split(text);
    return encoding::written;
}

// --- the table ---

struct encoder {
    int class_id, reason;
    encoding (*encode)(const trail_action &, lines *); // null for an action without data
};
namespace on = component_class;
constexpr encoder encoders[] = {
    {on::push_button, reason::activate, nullptr},
    {on::cascade_button, reason::activate, nullptr},
    {on::check_button, reason::activate, nullptr},
    {on::radio_button, reason::activate, nullptr},
    {on::toggle_button, reason::activate, nullptr},
    {on::popup_button, reason::activate, nullptr},
    {on::scrollbar, reason::activate, encode_scrollbar},
    {on::list, reason::select, encode_list},
    {on::list, reason::activate, encode_list},
    {on::text_area, reason::modify, encode_text_area},
    {on::input_panel, reason::modify, encode_panel},
    {on::input_panel, reason::input, nullptr},
    {on::prompt, reason::modify, encode_panel},
    {on::prompt, reason::input, nullptr},
    {on::client, reason::activate, nullptr},
    {on::popup, reason::activate, nullptr},
    {on::main, reason::activate, nullptr},
    {on::option_button, reason::activate, nullptr},
    {on::option_button, reason::option_pick, encode_option},
    {on::input_table, reason::modify, encode_changed_cell},
    {on::input_table, reason::select, encode_cells},
    {on::input_table, reason::activate, encode_cells},
    {on::input_table, reason::edit, encode_cell},
    {on::input_table, reason::begin_edit, encode_cell},
    {on::input_table, reason::navigate, encode_navigation},
    {on::notify, reason::notify, nullptr},
    {on::graphics, reason::graphics_input, encode_input},
    {on::graphics, reason::graphics_event, encode_application_text},
    {on::tree, reason::activate, encode_nodes},
    {on::tree, reason::select, encode_nodes},
    {on::graph, reason::activate, encode_nodes},
    {on::graph, reason::select, encode_nodes},
};

const encoder *find_encoder(int class_id, int reason) {
    for (const encoder &encoder : encoders)
        if (encoder.class_id == class_id && encoder.reason == reason) return &encoder;
    return nullptr;
}

} // namespace

bool has_trail_encoder(int class_id, int reason) {
    return find_encoder(class_id, reason) != nullptr;
}

encoding encode_trail_data(const trail_action &action, int reason, std::vector<std::wstring> *lines) {
    const encoder *const encoder = find_encoder(action.component->class_id, reason);
    if (!encoder) return encoding::failed;
    return encoder->encode ? encoder->encode(action, lines) : encoding::written;
}
