// Panels: one line of text with a label. The user types into an input panel, and can only read an info panel.
#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/warning.h"
#include "uif/xp/app/replaceable_text.h"
#include "uif/xp/widgets/text_entry.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"

#include <Xm/Form.h>
#include <Xm/TextF.h>
#include <Xm/Transfer.h>

// The user data of the form.
struct xp_panel {
    uif_component *component;
    Widget field = nullptr;
    Widget label = nullptr; // null for none
    bool secret = false;
};

// --- what the user does ---

static void value_changed(Widget field, XtPointer data, XtPointer) {
    const auto *panel = static_cast<xp_panel *>(data);
    if (xp_text_change::is_under_way() || xp_is_going(field) || panel->secret) return;
    uif_id_callback(panel->component, reason::modify);
}

static void return_pressed(Widget field, XtPointer data, XtPointer) {
    const auto *panel = static_cast<xp_panel *>(data);
    if (xp_text_change::is_under_way() || xp_is_going(field)) return;
    char *value = XmTextFieldGetString(field);
    std::wstring text = xp_wide(value);
    XtFree(value);
    uif_id_InputPanelcallback(panel->component, reason::input, text.data());
    if (!xp_is_going(field)) XmProcessTraversal(field, XmTRAVERSE_CURRENT);
}

// --- creation ---

static Widget create_panel(Widget parent, const char *name, uif_component *component, std::span<uif_attr> attributes,
                           std::initializer_list<xp_resource> look) {
    xp_text_change change;
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes.data(), static_cast<int>(attributes.size()));
    arguments.add(XmNnavigationType, XmNONE).add_window_colors(component);
    Widget form = arguments.create(XmCreateForm, parent, ("FRM-" + std::string(name)).c_str());

    auto *panel = new xp_panel{component};
    xp_keep_record(form, panel);
    xp_arguments of_field = xp_text_arguments(component, attributes);
    for (const xp_resource &resource : look)
        of_field.add(resource);
    panel->field = of_field.add(XmNnavigationType, XmNONE).create(XmCreateTextField, form, name);
    panel->label = xp_label_text(form, panel->field, component, attributes);
    XtManageChild(panel->field);
    xp_prepare_text(panel->field);
    return form;
}

Widget XpCreateInputPanel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    std::vector<uif_attr> given{attr(attribute::max_length, 256)}; // unless another one follows
    given.insert(given.end(), attributes, attributes + n);
    Widget form = create_panel(parent, name, component, given, {});
    auto *panel = xp_user_data<xp_panel>(form);
    XtAddCallback(panel->field, XmNvalueChangedCallback, value_changed, panel);
    XtAddCallback(panel->field, XmNactivateCallback, return_pressed, panel);
    xp_prepare_replacement(panel->field);
    return form;
}

Widget XpCreateInfoPanel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    static XmTextScanType clicks_select[] = {XmSELECT_POSITION}; // nothing, however many there are
    return create_panel(parent, name, component, std::span(attributes, n),
                        {{XmNeditable, False},
                         {XmNcursorPositionVisible, False},
                         {XmNselectionArray, clicks_select},
                         {XmNselectionArrayCount, std::size(clicks_select)},
                         {XmNshadowThickness, 0},
                         {XmNmarginWidth, 2},
                         {XmNmarginHeight, 2}});
}

// --- changes and questions of the program ---

static void set_texts(Widget field, wchar_t **texts, int count) {
    if (!texts || count <= 0) return;
    if (count > 1) uif_warning(warning_type::warning, "input_panel: too many strings for set (%d)", count);
    const wchar_t *line;
    switch (uif_check_1line_ws(texts[0], &line)) {
    case 1:
        uif_warning(warning_type::warning, "input_panel: NULL string");
        break;
    case 2:
        uif_warning(warning_type::warning, "input_panel: illegal embedded <CR>: %ws", texts[0]);
        break;
    }
    XmTextFieldSetString(field, xp_narrow(line).data());
}

// The text stands in the colour behind it, and no other window gets it as a selection.
static void keep_secret(xp_panel *panel) {
    if (panel->secret) return;
    panel->secret = true;
    xp_set(panel->field, {{XmNforeground, xp_get<Pixel>(panel->field, XmNbackground)}});
    const auto refuse = [](Widget, XtPointer, XtPointer request) {
        static_cast<XmConvertCallbackStruct *>(request)->status = XmCONVERT_REFUSE;
    };
    XtAddCallback(panel->field, XmNconvertCallback, refuse, nullptr);
}

int XpInputPanelModify(uif_component *component, Widget form, uif_attr *attributes, int n) {
    xp_text_change change;
    auto *panel = xp_user_data<xp_panel>(form);
    const xp_replacement_pause pause(panel->field);
    wchar_t **texts = nullptr;
    int count = 0;
    for (uif_attr &given : std::span(attributes, n)) {
        switch (given.id) {
        case attribute::lines:
            texts = attr_value<wchar_t **>(given);
            break;
        case attribute::line_count:
            count = attr_value<int>(given);
            break;
        case attribute::label:
            if (panel->label) xp_set_string(panel->label, XmNlabelString, attr_value<wchar_t *>(given));
            break;
        case attribute::value: // set as a resource, Motif would show it to its callbacks as wide characters
            XmTextFieldSetString(panel->field, xp_narrow(attr_value<const wchar_t *>(given)).data());
            break;
        case attribute::visible:
            Xp_standard_modify(component, form, &given, 1);
            break;
        case attribute::return_widget:
            xp_set(form, {{XmNdefaultButton, attr_value<Widget>(given)}});
            break;
        case attribute::secret:
            keep_secret(panel);
            break;
        default:
            Xp_standard_modify(component, panel->field, &given, 1);
        }
    }
    set_texts(panel->field, texts, count);
    return 1;
}

int XpInfoPanelModify(uif_component *component, Widget form, uif_attr *attributes, int n) {
    std::vector<uif_attr> allowed(attributes, attributes + n);
    std::erase_if(allowed, [](const uif_attr &given) { return given.id == attribute::text_editable; });
    return XpInputPanelModify(component, form, allowed.data(), static_cast<int>(allowed.size()));
}

int XpInputPanelInquire(uif_component *component, Widget form, uif_attr *attributes, int n) {
    const auto *panel = xp_user_data<xp_panel>(form);
    for (uif_attr &asked : std::span(attributes, n)) {
        if (asked.id == attribute::focus_component)
            attr_answer<Widget>(asked, panel->field);
        else
            Xp_standard_inquire(component, panel->field, &asked, 1);
    }
    return 1;
}

int XpPanelManage(Widget form) {
    return form ? XpManage(form) : 0;
}

// It stays in its window, which is hidden as a whole.
int XpPanelUnmanage(Widget form) {
    return form != nullptr;
}

int XpInputPanelDestroy(Widget form) {
    return Xp_standard_destroy(form);
}

uif_component *XpPanelWidgetToID(Widget form) {
    const auto *panel = xp_user_data<xp_panel>(form);
    return panel ? panel->component : nullptr;
}
