#include "uif/trail/previous_format.h"

#include "base/text_conversions.h"
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/trail/decoders.h"
#include "uif/trail/reader.h"
#include "uif/trail/trail_text.h"
#include "uif/warning.h"
#include "uif/xp_table.h"

#include <algorithm>
#include <cstdio>

namespace {

struct data_row {
    int first = 0, second = 0, third = 0;
    std::wstring text; // with its percent sign; empty for none
};

struct previous_event {
    std::string device, component;
    int class_id = 0, reason = 0;
    cell_place cell; // of tables
    std::vector<data_row> rows;
};

// --- reading ---

bool parse_event(std::string_view line, previous_event *event) {
    line.remove_prefix(1);
    if (!take_trail_name(&line, &event->device) || !take_trail_name(&line, &event->component)) return false;
    int ignored, row, column;
    if (std::sscanf(line.data(), " %d %d %d %d %d", &event->class_id, &event->reason, &ignored, &row, &column) != 5)
        return false;
    event->cell = {row, column};
    return true;
}

bool parse_row(std::string_view line, data_row *row) {
    int length = 0;
    if (std::sscanf(line.data(), " %d,%d %d%n", &row->first, &row->second, &row->third, &length) != 3) return false;
    line.remove_prefix(static_cast<std::size_t>(length));
    const std::size_t begin = line.find_first_not_of(" \t");
    if (begin == line.npos) return true;
    row->text = to_wide(line.data() + begin);
    return line[begin] == '%';
}

int uif_trl_get_command_prev(previous_event *event) {
    const trail_line line = next_trail_event();
    if (line.kind == trail_line::end_of_file) return 0;
    if (line.kind != trail_line::event || !parse_event(line.text, event)) return -2;

    trail_line next = next_trail_line();
    if (next.kind != trail_line::block_begin) {
        push_back_trail_line();
        return 1;
    }
    while ((next = next_trail_line()).kind == trail_line::data)
        if (!parse_row(next.text, &event->rows.emplace_back())) return -2;
    return next.kind == trail_line::block_end ? 1 : -2;
}

// --- data rows to records, which stay until the next event ---

std::vector<std::wstring> texts;
std::vector<wchar_t *> names;

void read_texts(const previous_event &from) {
    texts.clear();
    for (const data_row &row : from.rows)
        texts.push_back(row.text);
    names.clear();
    for (std::wstring &text : texts)
        names.push_back(text.data());
}

void read_lines(const previous_event &from, decoded_event *event) {
    read_texts(from);
    event->state = &texts;
}

void read_entered_value(const previous_event &, decoded_event *event) {
    event->call_data = entered_value(event->component);
}

void read_toggle(const previous_event &from, decoded_event *event) {
    static int on;
    on = from.rows.empty() ? 0 : from.rows[0].third;
    event->state = event->call_data = &on;
}

void read_list(const previous_event &from, decoded_event *event) {
    static std::vector<int> positions;
    static list_selection selection;
    read_texts(from);
    positions.clear();
    for (const data_row &row : from.rows)
        positions.push_back(row.first);
    selection = {static_cast<int>(names.size()), names.data(), positions.data()};
    event->state = event->call_data = &selection;
}

void read_option(const previous_event &from, decoded_event *event) {
    static option_choice choice;
    read_texts(from);
    choice = names.size() == 1 ? option_choice{from.rows[0].first, names[0]} : option_choice{-1, nullptr};
    event->state = event->call_data = &choice;
}

void read_cells(const previous_event &from, decoded_event *event) {
    static table_cells cells;
    cells.clear();
    for (const data_row &row : from.rows)
        cells.push_back({row.second - 1, row.first - 1});
    event->state = event->call_data = &cells;
}

struct changed_cell {
    cell_place cell;
    std::wstring text;
};

void read_changed_cell(const previous_event &from, decoded_event *event) {
    static changed_cell change;
    change = {from.cell, {}};
    for (const data_row &row : from.rows)
        change.text.append(&row == &from.rows.front() ? L"" : L"\n").append(row.text);
    event->state = &change;
    event->call_data = &change.cell;
}

// --- records to components ---

void switch_toggle(uif_component *toggle, void *on) {
    uif_toggle_set_state(toggle->top_window->name, toggle->name, *static_cast<int *>(on));
}

void set_value(uif_component *component, void *value) {
    modify_attribute(component, attribute::value, value);
}

void change_cell(uif_component *table, void *state) {
    auto &change = *static_cast<changed_cell *>(state);
    uif_attr attributes[] = {attr(attribute::cell, &change.cell), attr(attribute::cell_modified, 1),
                             attr(attribute::value, restore_letters(change.text.data())),
                             attr(table_attribute::relayout, 1)};
    uif_id_modify_component(table, attributes, static_cast<int>(std::size(attributes)));
}

void select_cells(uif_component *table, void *cells) {
    modify_attribute(table, attribute::selected_cells, cells);
}

struct previous_decoder {
    int class_id, reason, result;
    void (*read)(const previous_event &, decoded_event *);
    void (*apply)(uif_component *, void *);
};
namespace on = component_class;
using namespace replay_result;
constexpr int posted = 2; // a reason that components no longer have
constexpr previous_decoder decoders[] = {
    {on::push_button, reason::activate, apply, nullptr, press_for_trail},
    {on::push_button, reason::arm, accepted, nullptr, nullptr},
    {on::push_button, reason::disarm, accepted, nullptr, nullptr},
    {on::cascade_button, reason::activate, apply, nullptr, open_and_close_for_trail},
    {on::cascade_button, posted, accepted, nullptr, nullptr},
    {on::check_button, reason::activate, apply_and_call, read_toggle, switch_toggle},
    {on::radio_button, reason::activate, apply_and_call, read_toggle, switch_toggle},
    {on::radio_button, posted, accepted, nullptr, nullptr},
    {on::toggle_button, reason::activate, apply_and_call, read_toggle, switch_toggle},
    {on::popup_button, posted, accepted, nullptr, nullptr},
    {on::popup_button, reason::activate, call, nullptr, nullptr},
    {on::popup_button, reason::arm, accepted, nullptr, nullptr},
    {on::popup_button, reason::disarm, accepted, nullptr, nullptr},
    {on::list, reason::select, apply_and_call, read_list, set_value},
    {on::list, reason::activate, apply_and_call, read_list, set_value},
    {on::text_area, reason::modify, apply_and_call, read_lines, set_lines_for_trail},
    {on::input_panel, reason::modify, apply_and_call, read_lines, set_lines_for_trail},
    {on::input_panel, reason::input, call, read_entered_value, nullptr},
    {on::prompt, reason::modify, apply_and_call, read_lines, set_lines_for_trail},
    {on::prompt, reason::input, apply_and_call, read_entered_value, nullptr},
    {on::client, reason::activate, apply_and_call, nullptr, make_current_for_trail},
    {on::popup, reason::activate, call, nullptr, nullptr},
    {on::main, reason::activate, call, nullptr, nullptr},
    {on::option_button, reason::activate, call, nullptr, nullptr},
    {on::option_button, reason::option_pick, apply_and_call, read_option, set_value},
    {on::input_table, reason::modify, apply_and_call, read_changed_cell, change_cell},
    {on::input_table, reason::select, apply_and_call, read_cells, select_cells},
    {on::input_table, reason::activate, apply_and_call, read_cells, select_cells},
};

const char *reason_name(const uif_component *component, int reason) {
    if (component == component->top_window) return "Focus";
    switch (reason) {
    case reason::activate:
        return "Pick";
    case reason::option_pick:
        return "Option Pick";
    case reason::input:
        return "<CR>";
    case reason::select:
        return "Select";
    case reason::modify:
        return "Modify";
    }
    return "";
}

decoded_event decode(const previous_event &from) {
    decoded_event event;
    event.component = uif_get_component_of_entity(from.device.c_str(), from.component.c_str(), component_db::instances);
    event.reason = from.reason;
    if (!event.component) return {.result = no_component};
    const auto decoder = std::ranges::find_if(decoders, [&](const previous_decoder &row) {
        return row.class_id == event.component->class_id && row.reason == from.reason;
    });
    event.result = decoder == std::end(decoders)                ? no_action
                   : from.class_id != event.component->class_id ? wrong_class
                                                                : decoder->result;
    if (!has_to_apply(event.result) && !has_to_call(event.result)) return event;
    if (decoder->read) decoder->read(from, &event);
    event.apply = decoder->apply;
    return event;
}

} // namespace

int uif_do_trail_event_prev(uif_trl_event *event) {
    previous_event read;
    const int found = uif_trl_get_command_prev(&read);
    if (found <= 0) return found == 0 ? end_of_file : unreadable;
    event->device = read.device;
    event->component = read.component;
    event->reason = read.reason;
    const decoded_event decoded = decode(read);
    if (const uif_component *const component = decoded.component)
        uif_warning(warning_type::trace, "%d:: \"%s\"@\"%s\" %s\n", uif_trl_get_line_number(), component->name,
                    component->top_window->name, reason_name(component, decoded.reason));
    return replay_event(decoded);
}
