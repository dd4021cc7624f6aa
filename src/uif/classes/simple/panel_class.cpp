// InputPanel, Prompt and DisplayPanel: one line of text that stands for a number or a string.
#include "base/text_codec.h"
#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/texts.h"
#include "uif/xp_controls.h"

#include <span>

static bool is_editable(const uif_component *component) {
    return component->class_id == component_class::input_panel || component->class_id == component_class::prompt;
}

static void set_output_format(PanelData *panel, const wchar_t *format) {
    panel->output_format.clear();
    if (!format) return;
    for (; *format; format++) {
        char bytes[codec_most_bytes];
        panel->output_format.append(bytes, codec_encode(*format, bytes));
    }
}

Widget _uifPanelCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    if (!is_editable(component) && component->class_id != component_class::display_panel) return nullptr;
    auto *panel = new_class_data<PanelData>(component);
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        switch (given.id) {
        case attribute::data_type:
            panel->data_type = attr_value<int>(given);
            break;
        case attribute::output_format:
            set_output_format(panel, attr_value<wchar_t *>(given));
            break;
        default:
            rest.push_back(given);
        }
    }
    const auto create = is_editable(component) ? XpCreateInputPanel : XpCreateInfoPanel;
    return create(parent, name, component, rest.data(), rest.size());
}

int _uifPanelModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *panel = class_data_of<PanelData>(component);
    if (!panel) return 0;
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id == attribute::output_format) set_output_format(panel, attr_value<wchar_t *>(given));
    const auto modify = is_editable(component) ? XpInputPanelModify : XpInfoPanelModify;
    modify(component, widget, attributes, n);
    return 1;
}

int _uifPanelInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return XpInputPanelInquire(component, widget, attributes, n);
}

int _uifPanelManage(Widget widget, uif_component *) {
    return XpPanelManage(widget);
}

int _uifPanelUnmanage(Widget widget, uif_component *) {
    return XpPanelUnmanage(widget);
}

int _uifPanelDestroy(Widget widget, uif_component *component) {
    delete_class_data<PanelData>(component);
    return XpInputPanelDestroy(widget);
}

static void enter_integer(uif_component *component, int reason, const wchar_t *text) {
    int value;
    if (*text && watoi_chk(text, &value)) uif_id_callback(component, reason, &value);
}

// A text that still stands as the program has shown it means the number behind it, with all its digits.
static void enter_real(uif_component *component, const PanelData &panel, int reason, const wchar_t *text) {
    if (!*text) return;
    double value;
    if (text == panel.shown_text)
        value = panel.double_value;
    else if (!watof_chk(text, &value))
        return;
    uif_id_callback(component, reason, &value);
}

void uif_id_InputPanelcallback(uif_component *component, int reason, wchar_t *text) {
    const auto *panel = class_data_of<PanelData>(component);
    switch (panel ? panel->data_type : panel_type::string) {
    case panel_type::unset:
    case panel_type::string:
        uif_id_callback(component, reason, text);
        break;
    case panel_type::integer:
        enter_integer(component, reason, text);
        break;
    case panel_type::real:
        enter_real(component, *panel, reason, text);
        break;
    }
}
