// The values of panels. The user sees a number as the panel's OutputFormat writes it; while that text stands, the
// number keeps all its digits.
#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "uif/class_operations.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/texts.h"
#include "uif/warning.h"

#include <cstring>

namespace {

bool is_panel(const uif_component *component) {
    const int class_id = _uif_id_type_component(component);
    return class_id == component_class::input_panel || class_id == component_class::prompt ||
           class_id == component_class::display_panel;
}

// Null for anything but a panel. The functions that read values then treat the component as a
// string.
PanelData *panel_data_of(const uif_component *component) {
    return is_panel(component) ? class_data_of<PanelData>(component) : nullptr;
}

uif_component *find_panel(const char *window, const char *panel) {
    return uif_get_component_of_entity(window, panel, component_db::instances);
}

// --- reading ---

int read_real(const PanelData &data, const wchar_t *text, double *value) {
    // If the text is still the one shown_value made, the stored number is returned with all its
    // digits. With 3.14159 shown as "3.14" the caller gets 3.14159; once the user types "3.15",
    // the text is parsed and gives 3.15.
    if (data.shown_text != text) return watof_chk(text, value) ? 1 : -1;
    *value = data.double_value;
    return 1;
}

int read_text(uif_component *panel, const wchar_t *text, wchar_t **value) {
    // The text handed out belongs to this function and lasts until the next call, for whichever
    // panel. A caller that needs it longer must copy it.
    static wchar_t *given;
    wchar_t *const before = given;
    *value = given = _uif_convert_file_resource(panel, text, file_text::value, file_text::to_generic);
    rlsmem(before);
    return 1;
}

// --- showing ---

bool has_one_conversion(const char *format) {
    // formatted passes exactly one number, so the format has to use exactly one. "%d%%" counts as
    // one because "%%" is only a percent sign; "%d of %d" counts as two and an empty format as
    // none, so both are turned down.
    int conversions = 0;
    for (const char *sign = std::strchr(format, '%'); sign; sign = std::strchr(sign + 1, '%')) {
        if (sign[1] == '%')
            sign++;
        else
            conversions++;
    }
    return conversions == 1;
}

// A format that doesn't fit the number fails, and the usual one takes its place.
template <class Number> std::wstring formatted(const PanelData &data, const char *usual, Number number) {
    wchar_t text[256];
    const char *const format = data.output_format.c_str();
    // The usual format steps in when the count is wrong and also when kov_wsprintf returns 0.
    if (!has_one_conversion(format) || !kov_wsprintf(text, format, number)) kov_wsprintf(text, usual, number);
    return text;
}

// The type of the panel decides what value points to: an int, a double or a wide text. Numbers are
// stored in data before they are formatted, which is what lets read_real return them in full.
std::wstring shown_value(uif_component *panel, PanelData *data, const void *value) {
    switch (data->data_type) {
    case panel_type::integer:
        data->int_value = *static_cast<const int *>(value);
        return formatted(*data, "%d", data->int_value);
    case panel_type::real:
        data->double_value = *static_cast<const double *>(value);
        return formatted(*data, "%lf", data->double_value);
    // Warns, then goes on as for a string.
    case panel_type::unset:
        uif_warning(warning_type::warning, "Set Value: No Input Panel Type Set (default)");
        break;
    case panel_type::string:
        break;
    // An unknown type shows an empty text, and value isn't touched.
    default:
        return {};
    }
    wchar_t *const text =
        _uif_convert_file_resource(panel, static_cast<const wchar_t *>(value), file_text::value, file_text::to_system);
    // The text is copied before it is released, and a null one becomes empty.
    const std::wstring shown = text ? text : L"";
    rlsmem(text);
    return shown;
}

} // namespace

// Returns 1 with a value, 0 if there is no panel, no place for the value or no text, and -1 if the
// text isn't a number of the panel's type.
int uif_input_panel_id_get_value(uif_component *panel, void *value) {
    if (!panel || !value) return 0;
    const auto *const text = inquire_attribute<const wchar_t *>(panel, attribute::value);
    if (!text || !*text) return 0;
    const PanelData *const data = panel_data_of(panel);
    // A component without panel data is read as a string.
    switch (data ? data->data_type : panel_type::string) {
    case panel_type::integer:
        // Unlike a real, an integer is parsed from the text each time.
        return watoi_chk(text, static_cast<int *>(value)) ? 1 : -1;
    case panel_type::real:
        return read_real(*data, text, static_cast<double *>(value));
    case panel_type::unset:
    case panel_type::string:
        return read_text(panel, text, static_cast<wchar_t **>(value));
    }
    return 1; // nobody knows what the caller expects
}

int uif_input_panel_get_value(const char *window, const char *panel, void *value) {
    return uif_input_panel_id_get_value(find_panel(window, panel), value);
}

int uif_input_panel_id_set_value(uif_component *panel, const void *value) {
    if (!panel) return 0;
    PanelData *const data = panel_data_of(panel);
    // Kept so that read_real can tell whether the user has changed the text since.
    if (data) data->shown_text = shown_value(panel, data, value);
    // A component that has no panel data gets a null value, and the result is still 1.
    modify_attribute(panel, attribute::value, data ? data->shown_text.c_str() : nullptr);
    return 1;
}

int uif_input_panel_set_value(const char *window, const char *panel, const void *value) {
    return uif_input_panel_id_set_value(find_panel(window, panel), value);
}

// Changes only how later calls read and write the value; the text on show stays.
void uif_id_input_panel_set_type(uif_component *panel, int panel_type) {
    if (PanelData *const data = panel_data_of(panel)) data->data_type = panel_type;
}

int uif_get_input_type(const char *window, const char *panel) {
    const uif_component *const found = find_panel(window, panel);
    // 0 means that there is no such panel, whereas a panel without data counts as a string.
    if (!is_panel(found)) return 0;
    const PanelData *const data = panel_data_of(found);
    return data ? data->data_type : panel_type::string;
}
