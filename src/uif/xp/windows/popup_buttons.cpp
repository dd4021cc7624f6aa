#include "uif/xp/windows/popup_buttons.h"

#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/components.h"
#include "uif/xp/app/arguments.h"

#include <Xm/Form.h>
#include <Xm/Frame.h>
#include <Xm/PushB.h>

#include <algorithm>
#include <span>

namespace {
struct button_rule {
    const char *name;
    int shown, label;  // attributes
    std::wstring text; // a label that one popup has been given stays for the next ones
};
button_rule rules[] = {
    {"ok", attribute::ok_button, attribute::ok_label, L"Ok"},
    {"apply", attribute::apply_button, attribute::apply_label, L"Apply"},
    {"cancel", attribute::cancel_button, attribute::cancel_label, L"Cancel"},
    {"help", attribute::help_button, attribute::help_label, L"Help"},
};

void press(const xp_popup *popup, const char *button) {
    const std::string name = popup->name;
    uif_callback(name.c_str(), button, reason::activate);
}

void press_button(Widget button, XtPointer popup, XtPointer) {
    press(static_cast<xp_popup *>(popup), XtName(button));
}

void press_help_key(Widget, XtPointer popup, XtPointer) {
    press(static_cast<xp_popup *>(popup), "help");
}

bool is_wanted(const button_rule &rule, std::span<const uif_attr> attributes) {
    return std::ranges::count(attributes, rule.shown, &uif_attr::id) > 0;
}

Widget create_row(const xp_popup *popup, Widget main_layout) {
    xp_arguments look{{XmNleftAttachment, XmATTACH_FORM},
                      {XmNrightAttachment, XmATTACH_FORM},
                      {XmNbottomAttachment, XmATTACH_FORM},
                      {XmNnavigationType, XmNONE}};
    return look.add_offsets(2).add_window_colors(popup->component).create(XmCreateForm, main_layout, "dflt_but_layout");
}

Widget create_anchor(Widget row) {
    xp_arguments look{{XmNwidth, 1},
                      {XmNheight, 1},
                      {XmNmappedWhenManaged, False},
                      {XmNnavigationType, XmNONE},
                      {XmNleftAttachment, XmATTACH_POSITION}};
    Widget anchor = look.create(XmCreateFrame, row, "std_frame");
    XtManageChild(anchor);
    return anchor;
}

xp_popup_button create_button(xp_popup *popup, Widget row, const button_rule &rule, uif_attr *attributes, int n) {
    const xp_popup_button made{nullptr, create_anchor(row)};
    xp_arguments look{{XmNdefaultButtonShadowThickness, 1},
                      {XmNleftAttachment, XmATTACH_OPPOSITE_WIDGET},
                      {XmNleftWidget, made.anchor}};
    look.add_string(XmNlabelString, rule.text.c_str())
        .add_font(XmNfontList, attribute::user_font, attributes, n)
        .add_input_colors(popup->component);
    Widget button = look.create(XmCreatePushButton, row, rule.name);
    XtOverrideTranslations(button, xp_translations("~s ~m ~a <Key>Return: ArmAndActivate()"));
    XtOverrideTranslations(button, xp_translations(xp_no_drag));
    XtAddCallback(button, XmNactivateCallback, press_button, popup);

    const uif_component *const component = find_child(popup->component, rule.name); // none below its layouts
    if (component && component->gdata) component->gdata->widget = button;
    return {button, made.anchor};
}

bool shows(Widget button) {
    return XtIsManaged(button) && xp_get<Boolean>(button, XmNmappedWhenManaged);
}

int preferred_width(Widget button) {
    XtWidgetGeometry preferred;
    XtQueryGeometry(button, nullptr, &preferred);
    return preferred.width;
}
} // namespace

Widget xp_create_popup_buttons(xp_popup *popup, Widget main_layout, uif_attr *attributes, int n) {
    const std::span all(attributes, static_cast<std::size_t>(n));
    Widget row = create_row(popup, main_layout);
    for (button_rule &rule : rules) {
        for (const uif_attr &attribute : all) {
            if (attribute.id == rule.label) rule.text = attr_value<const wchar_t *>(attribute);
        }
        const bool wanted = is_wanted(rule, all);
        if (!wanted && rule.shown != attribute::cancel_button) continue;
        popup->buttons.push_back(create_button(popup, row, rule, attributes, n));
        if (!wanted) continue;
        Widget button = popup->buttons.back().button;
        XtManageChild(button);
        XtManageChild(row);
        if (!popup->focus_widget) popup->focus_widget = button;
        if (rule.shown == attribute::cancel_button) xp_set(main_layout, {{XmNcancelButton, button}});
    }
    XtAddCallback(main_layout, XmNhelpCallback, press_help_key, popup);
    xp_lay_out_popup_buttons(popup);
    return row;
}

void xp_lay_out_popup_buttons(xp_popup *popup) {
    std::vector<xp_popup_button> shown;
    int width = 0;
    for (const xp_popup_button &button : popup->buttons) {
        width = std::max(width, preferred_width(button.button));
        if (shows(button.button)) shown.push_back(button);
    }
    const int count = static_cast<int>(shown.size());
    for (int i = 0; i < count; i++) {
        const int highlight = xp_get<Dimension>(shown[i].button, XmNhighlightThickness);
        xp_set(shown[i].anchor, {{XmNleftPosition, (50 + 100 * i) / count}});
        xp_set(shown[i].button, {{XmNleftOffset, highlight - width / 2}});
        xp_set(shown[i].button, {{XmNwidth, width}});
    }
}
