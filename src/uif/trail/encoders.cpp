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
#include <cwctype>

namespace {
struct action {
    uif_component *component;
    void *call_data;
    int version;
    bool with_scroll_drags;

    template <class T> const T &data() const { return *static_cast<const T *>(call_data); }
    const char *window() const { return component->top_window->name; }
    const char *name() const { return component->name; }
};
using lines = std::vector<std::wstring>;

constexpr int version_with_positions = 2; // of items, where later ones have labels

std::wstring quoted_or_empty(const wchar_t *text) {
    return trail_quoted(text ? text : L"");
}

// --- lists and option buttons ---

std::wstring item_line(const action &action, int position, const wchar_t *item, const wchar_t *label) {
    if (action.version == version_with_positions) return std::to_wstring(position) + L" " + quoted_or_empty(item);
    return quoted_or_empty(item) + L" " + quoted_or_empty(label);
}

encoding encode_list(const action &action, lines &data) {
    const auto &selection = action.data<list_selection>();
    for (int i = 0; i < selection.count; i++) {
        wchar_t *item = nullptr, *label = nullptr;
        _uif_get_list_item_and_label(action.component, selection.positions[i], &item, &label);
        data.push_back(item_line(action, selection.positions[i], item, label));
    }
    return encoding::written;
}

encoding encode_option(const action &action, lines &data) {
    const auto &choice = action.data<option_choice>();
    if (!choice.name) return encoding::written;
    item_query label{0, choice.index, nullptr};
    uif_attr inquiry = attr(attribute::option_label, &label);
    uif_id_inquire_component(action.component, &inquiry, 1);
    data.push_back(item_line(action, choice.index, choice.name, label.result));
    return encoding::written;
}

// --- texts ---

encoding encode_text_area(const action &action, lines &data) {
    const int count = uif_line_count(action.window(), action.name());
    for (int line = 0; line < count; line++)
        data.push_back(quoted_or_empty(uif_get_line(action.window(), action.name(), line)));
    return count > 0 ? encoding::written : encoding::left_out;
}

std::wstring panel_value(const action &action) {
    wchar_t text[64] = L"";
    switch (uif_get_input_type(action.window(), action.name())) {
    case panel_type::integer:
        if (int value; uif_input_panel_id_get_value(action.component, &value) == 1) kov_wsprintf(text, "%d", value);
        return text;
    case panel_type::real:
        if (double value; uif_input_panel_id_get_value(action.component, &value) == 1) kov_wsprintf(text, "%f", value);
        return text;
    }
    const wchar_t *value = nullptr;
    return uif_input_panel_id_get_value(action.component, &value) == 1 && value ? value : L"";
}

encoding encode_panel(const action &action, lines &data) {
    data.push_back(trail_quoted(panel_value(action)));
    return encoding::written;
}

// --- tables ---

// A name only helps when all rows, or columns, have one.
std::wstring cell_word(uif_component *table, wchar_t **names, int index, int count,
                       int (*set_names)(uif_component *, int, wchar_t **), const char *complaint) {
    const int name_count = static_cast<int>(xar_elements(names).size());
    if (name_count > 0 && name_count < count) {
        set_names(table, 0, nullptr);
        uif_warning(warning_type::error, complaint);
    } else if (index < name_count && names[index]) {
        return trail_quoted(names[index]);
    }
    return std::to_wstring(index);
}

std::wstring cell_text(uif_component *table, trail_cell cell) {
    return cell_word(table, _uif_id_table_row_names(table), cell.row,
                     inquire_attribute<int>(table, attribute::row_count), _uif_id_table_set_row_names,
                     "trail record error, not enough row names for table data") +
           L" " +
           cell_word(table, _uif_id_table_col_names(table), cell.column,
                     inquire_attribute<int>(table, attribute::actual_columns), _uif_id_table_set_col_names,
                     "trail record error, not enough col names for table data");
}

std::wstring cell_with_text(const action &action, trail_cell cell) {
    return cell_text(action.component, cell) + L"  " +
           quoted_or_empty(uif_table_get_line_(action.window(), action.name(), cell.row, cell.column, 0));
}

trail_cell cell_of(const number_pair &pair) { // {column, row} from 1
    return {std::max(pair.first, 1) - 1, std::max(pair.second, 1) - 1};
}

encoding encode_changed_cell(const action &action, lines &data) {
    const auto &cell = action.data<trail_cell>();
    const auto line = [&](int i) {
        return uif_table_get_line_(action.window(), action.name(), cell.row, cell.column, i);
    };
    if (!line(0)) return encoding::left_out;
    data.push_back(cell_text(action.component, cell));
    for (int i = 0; const wchar_t *text = line(i); i++)
        data.push_back(trail_quoted(text));
    return encoding::written;
}

encoding encode_cells(const action &action, lines &data) {
    for (const number_pair &pair : action.data<table_cells>())
        data.push_back(cell_with_text(action, cell_of(pair)));
    return encoding::written;
}

encoding encode_cell(const action &action, lines &data) {
    data.push_back(cell_text(action.component, cell_of(action.data<number_pair>())));
    return encoding::written;
}

encoding encode_navigation(const action &action, lines &data) {
    const auto &target = action.data<table_navigation>();
    data.push_back(cell_with_text(action, {target.column, target.row}));
    return encoding::written;
}

// --- others ---

encoding encode_scrollbar(const action &action, lines &data) {
    const auto &scrollbar = action.data<ScrollbarData>();
    const char *step = scroll_step_name(scrollbar.reason);
    if (!step) return encoding::failed;
    if (scrollbar.reason == scroll_reason::drag && !action.with_scroll_drags) return encoding::left_out;
    data.push_back(std::to_wstring(scrollbar.value) + L"  " + trail_quoted(step));
    return encoding::written;
}

encoding encode_nodes(const action &action, lines &data) {
    const auto &selection = action.data<graph_selection>();
    for (int i = 0; i < selection.count; i++)
        data.push_back(trail_quoted(selection.names[i]));
    return encoding::written;
}

struct input_kind {
    int kind;
    const char *device, *change; // of buttons and keys
};
constexpr input_kind input_kinds[] = {
    {graphics_kind::button_press, nullptr, "Press"}, {graphics_kind::button_release, nullptr, "Release"},
    {graphics_kind::key_press, "Key", "Press"},      {graphics_kind::key_release, "Key", "Release"},
    {graphics_kind::drag, "ButtonMove", ""},         {graphics_kind::motion, "Pointer", ""},
};

const char *button_word(int button) {
    return button == 1 ? "LeftButton" : button == 2 ? "MiddleButton" : button == 4 ? "RightButton" : nullptr;
}

std::string modifier_word(int state) {
    return std::string(state & 8 ? "+Shift" : "") + (state & 16 ? "+Ctrl" : "") + (state & 32 ? "+CapsLock" : "");
}

// Positions are parts of the window's size, so that they fit a window of another size.
encoding encode_input(const action &action, lines &data) {
    const auto &event = action.data<uif_gwindow_cb_data>();
    const auto kind = std::ranges::find(input_kinds, event.kind, &input_kind::kind);
    if (kind == std::end(input_kinds)) return encoding::left_out;
    const char *device = kind->device ? kind->device : button_word(event.detail);
    if (!device) return encoding::left_out;

    wchar_t line[160];
    const auto part = [](float place, float size) { return size > 0 ? place / size : 0.0; };
    kov_wsprintf(line, "%s %s %s %f %f", device, kind->change, modifier_word(event.state).c_str(),
                 part(event.x, event.width), part(event.y, event.height));
    std::wstring text = line;
    if (event.kind == graphics_kind::key_press || event.kind == graphics_kind::key_release) {
        text += L" " + std::to_wstring(event.third);
        const auto key = static_cast<wchar_t>(event.third);
        if (event.third > 0 && event.third < 128 && std::iswalpha(key)) text += std::wstring(L" (") + key + L")";
    }
    data.push_back(text);
    return encoding::written;
}

encoding encode_application_text(const action &action, lines &data) {
    const wchar_t *text = action.data<uif_gwindow_cb_data>().trail_text;
    if (!text) return encoding::left_out;
    std::wstring_view rest = text;
    while (!rest.empty()) {
        const std::size_t end = std::min(rest.find(L'\n'), rest.size());
        data.emplace_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return encoding::written;
}

struct encoder {
    int class_id, reason;
    encoding (*encode)(const action &, lines &); // null for an action without data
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

encoding encode_trail_data(const uif_component *component, int reason, void *call_data, int version,
                           bool with_scroll_drags, std::vector<std::wstring> &lines) {
    const encoder *encoder = find_encoder(component->class_id, reason);
    if (!encoder) return encoding::failed;
    if (!encoder->encode) return encoding::written;
    if (!call_data && reason != reason::modify) return encoding::failed;
    return encoder->encode({const_cast<uif_component *>(component), call_data, version, with_scroll_drags}, lines);
}
