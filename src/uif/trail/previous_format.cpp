#include "uif/trail/previous_format.h"

#include "base/text_conversions.h"
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/trail/decoders.h"
#include "uif/trail/reader.h"
#include "uif/warning.h"
#include "uif/xp_table.h"

#include <algorithm>
#include <cstdio>

namespace {
struct data_row {
    int first = 0, second = 0, third = 0;
    std::wstring text; // with its percent sign; empty for none
};

struct old_event {
    std::string device, component;
    int class_id = 0, reason = 0;
    number_pair cell{}; // of tables: {column, row} from 1
    std::vector<data_row> rows;
};

// --- reading ---

bool parse_event(std::string_view line, old_event &event) {
    line.remove_prefix(1);
    if (!take_trail_name(line, event.device) || !take_trail_name(line, event.component)) return false;
    int ignored, row, column;
    if (std::sscanf(std::string(line).c_str(), " %d %d %d %d %d", &event.class_id, &event.reason, &ignored, &row,
                    &column) != 5)
        return false;
    event.cell = {column + 1, row + 1};
    return true;
}

bool parse_row(const std::wstring &line, data_row &row) {
    const std::string text = to_narrow(line.c_str());
    int length = 0;
    if (std::sscanf(text.c_str(), " %d,%d %d%n", &row.first, &row.second, &row.third, &length) != 3) return false;
    const std::size_t begin = text.find_first_not_of(" \t", static_cast<std::size_t>(length));
    if (begin == std::string::npos) return true;
    row.text = to_wide(text.c_str() + begin);
    return text[begin] == '%';
}

int read_event(old_event &event) {
    using namespace trail_input;
    std::wstring line;
    const line_kind kind = next_line(line);
    if (kind == end_of_file) return 0;
    begin_event();
    if (kind == read_error) return -1;
    if (kind != event_line || !parse_event(to_narrow(line.c_str()), event)) return -2;

    const line_kind next = next_line(line);
    if (next == read_error) return -1;
    if (next != block_begin) {
        if (next != end_of_file) push_back(next, line);
        return 1;
    }
    line_kind inside;
    while ((inside = next_line(line)) == data_line)
        if (!parse_row(line, event.rows.emplace_back())) return -2;
    return inside == block_end ? 1 : -2;
}

// --- applying ---

std::vector<std::wstring> texts_of(const old_event &event) {
    std::vector<std::wstring> texts;
    for (const data_row &row : event.rows)
        texts.push_back(row.text);
    return texts;
}

void *press(uif_component *button, old_event &) {
    press_in_trail(button, nullptr);
    return nullptr;
}

void *open_and_close(uif_component *cascade, old_event &) {
    open_and_close_in_trail(cascade, nullptr);
    return nullptr;
}

void *switch_toggle(uif_component *toggle, old_event &event) {
    static int state;
    state = event.rows.empty() ? 0 : event.rows[0].third;
    uif_toggle_set_state(toggle->top_window->name, toggle->name, state);
    return &state;
}

void *select_items(uif_component *list, old_event &event) {
    static std::vector<std::wstring> texts;
    static std::vector<wchar_t *> names;
    static std::vector<int> positions;
    static list_selection selection;
    texts = texts_of(event);
    names.clear();
    positions.clear();
    for (std::size_t i = 0; i < texts.size(); i++) {
        names.push_back(texts[i].data());
        positions.push_back(event.rows[i].first);
    }
    selection = {static_cast<int>(texts.size()), names.data(), positions.data()};
    modify_attribute(list, attribute::value, &selection);
    return &selection;
}

void *choose_option(uif_component *button, old_event &event) {
    static std::wstring name;
    static option_choice choice;
    choice = {-1, nullptr};
    if (event.rows.size() == 1) {
        name = event.rows[0].text;
        choice = {event.rows[0].first, name.data()};
    }
    modify_attribute(button, attribute::value, &choice);
    return &choice;
}

void *set_text(uif_component *component, old_event &event) {
    set_lines_in_trail(component, texts_of(event));
    return nullptr;
}

void *make_current_client(uif_component *client, old_event &) {
    modify_attribute(client, attribute::make_current, 1);
    return nullptr;
}

void *change_cell(uif_component *table, old_event &event) {
    std::wstring text;
    for (const data_row &row : event.rows)
        text += (&row == event.rows.data() ? L"" : L"\n") + row.text;
    uif_attr attributes[] = {attr(attribute::cell, &event.cell), attr(attribute::cell_modified, 1),
                             attr(attribute::value, text.c_str()), attr(table_attribute::relayout, 1)};
    uif_id_modify_component(table, attributes, static_cast<int>(std::size(attributes)));
    return &event.cell;
}

void *select_cells(uif_component *table, old_event &event) {
    static table_cells cells;
    cells.clear();
    for (const data_row &row : event.rows)
        cells.push_back({row.first, row.second});
    modify_attribute(table, attribute::selected_cells, &cells);
    return &cells;
}

struct old_action {
    int class_id, reason, result;
    void *(*apply)(uif_component *, old_event &); // answers the call data
};
namespace on = component_class;
using namespace replay_result;
constexpr int posted = 2; // a reason of those days
constexpr old_action actions[] = {
    {on::push_button, reason::activate, apply, press},
    {on::push_button, reason::arm, accepted, nullptr},
    {on::push_button, reason::disarm, accepted, nullptr},
    {on::cascade_button, reason::activate, apply, open_and_close},
    {on::cascade_button, posted, accepted, nullptr},
    {on::check_button, reason::activate, apply_and_call, switch_toggle},
    {on::radio_button, reason::activate, apply_and_call, switch_toggle},
    {on::radio_button, posted, accepted, nullptr},
    {on::toggle_button, reason::activate, apply_and_call, switch_toggle},
    {on::popup_button, posted, accepted, nullptr},
    {on::popup_button, reason::activate, call, nullptr},
    {on::popup_button, reason::arm, accepted, nullptr},
    {on::popup_button, reason::disarm, accepted, nullptr},
    {on::list, reason::select, apply_and_call, select_items},
    {on::list, reason::activate, apply_and_call, select_items},
    {on::text_area, reason::modify, apply_and_call, set_text},
    {on::input_panel, reason::modify, apply_and_call, set_text},
    {on::input_panel, reason::input, call, nullptr},
    {on::prompt, reason::modify, apply_and_call, set_text},
    {on::prompt, reason::input, apply_and_call, nullptr},
    {on::client, reason::activate, apply_and_call, make_current_client},
    {on::popup, reason::activate, call, nullptr},
    {on::main, reason::activate, call, nullptr},
    {on::option_button, reason::activate, call, nullptr},
    {on::option_button, reason::option_pick, apply_and_call, choose_option},
    {on::input_table, reason::modify, apply_and_call, change_cell},
    {on::input_table, reason::select, apply_and_call, select_cells},
    {on::input_table, reason::activate, apply_and_call, select_cells},
};

const char *action_name(const uif_component *component, int reason) {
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
} // namespace

int replay_previous_event(bool &has_error, replayed_names &names) {
    if (has_error) return startup_failed;
    static old_event event;
    event = {};
    const int found = read_event(event);
    if (found <= 0) return found == 0 ? end_of_file : unreadable;
    names = {event.device, event.component, event.reason};

    uif_component *const component =
        uif_get_component_of_entity(event.device.c_str(), event.component.c_str(), component_db::instances);
    if (!component) return no_component;
    uif_warning(warning_type::trace, "%d:: \"%s\"@\"%s\" %s\n", trail_input::event_line_number(), component->name,
                component->top_window->name, action_name(component, event.reason));
    const auto action = std::ranges::find_if(actions, [&](const old_action &row) {
        return row.class_id == component->class_id && row.reason == event.reason;
    });
    if (action == std::end(actions)) return no_action;
    if (event.class_id != component->class_id) return wrong_class;
    if (action->result == accepted) return accepted;
    if (is_blocked_by_popup(component)) return blocked;

    void *call_data = nullptr;
    if (has_to_apply(action->result) && action->apply) call_data = action->apply(component, event);
    if (has_error) return update_failed;
    if (has_to_call(action->result)) uif_id_callback(component, event.reason, call_data);
    return has_error ? callback_failed : accepted;
}
