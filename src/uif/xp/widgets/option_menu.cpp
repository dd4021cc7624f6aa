#include "uif/xp/widgets/option_menu.h"

#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/placed_label.h"
#include "uif/xp/widgets/list_rows.h"
#include "uif/xp/widgets/option_button.h"
#include "uif/xp/widgets/option_list.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"

#include <Xm/Form.h>
#include <Xm/List.h>

#include <algorithm>
#include <span>

// --- the menu of a button and a list ---

void XpOptionBtnPost(Widget button, XEvent *event, String *, Cardinal *) {
    XmProcessTraversal(button, XmTRAVERSE_CURRENT);
    XpOptUtilPostMenu(xp_user_data<xp_option_menu>(button), event, -1);
}

void XpOptionBtnIndex(Widget button, XEvent *event, String *, Cardinal *) {
    auto *menu = xp_user_data<xp_option_menu>(button);
    const int row = _uifOptionButtonKeyToIndex(xp_typed_character(*event), menu->options(), 0);
    if (row >= 0) XpOptUtilPostMenu(menu, event, row);
}

static void activated(Widget, XtPointer menu, XtPointer) {
    XpOptUtilPostMenu(static_cast<xp_option_menu *>(menu), nullptr, -1);
}

void XpOptUtilCreateMenu(xp_option_menu *menu, Widget parent, XmFontList fonts, int visible_items) {
    menu->form = xp_arguments({{XmNshadowThickness, 0}, {XmNnavigationType, XmNONE}})
                     .add_window_colors(menu->component)
                     .create(XmCreateForm, parent, "Topt");
    xp_keep_record(menu->form, menu);
    XpOptUtilCreateOptBtn(menu, fonts);
    XtOverrideTranslations(menu->button, xp_translations("<Btn1Down>: GrabClientFocus() XpOptionBtnPost()\n"
                                                         "<Btn1Up>: DummyDrag()\n"
                                                         "<Btn2Down>: DummyDrag()\n"
                                                         "~s ~m ~a <Key>Return: ArmAndActivate()\n"
                                                         ":<Key>osfActivate: ArmAndActivate()"));
    XtOverrideTranslations(menu->button, xp_translations(xp_option_menu_keys));
    XtAugmentTranslations(menu->button, xp_translations("<Key>: XpOptionBtnIndex()"));
    XtAddCallback(menu->button, XmNactivateCallback, activated, menu);
    XpOptUtilCreatePopupList(menu, visible_items);
    XtManageChild(menu->button);
}

void XpOptUtilUpdateOptions(xp_option_menu *menu) {
    const OptionButtonData *options = menu->options();
    if (!options) return;
    xp_string_list labels = wstrListToXpStrList(options->labels);
    XmFontList fonts = xp_get<XmFontList>(menu->button, XmNfontList);
    menu->widest_choice = 0;
    for (int i = 0; i < labels.size(); i++)
        menu->widest_choice = std::max<int>(menu->widest_choice, XmStringWidth(fonts, labels.data()[i]));
    xp_set(menu->list, {{XmNitems, labels.data()}, {XmNitemCount, labels.size()}});
    if (options->selection >= 0 && options->selection < labels.size())
        xp_set(menu->button, {{XmNlabelString, labels.data()[options->selection]}});
    else
        xp_set_string(menu->button, XmNlabelString, L"");
    XpOptUtilResizeBtn(*menu, options->columns);
}

// --- the class OptionButton ---

static xp_option_menu *menu_of(Widget form) {
    return xp_user_data<xp_option_menu>(form);
}

Widget XpCreateOptionMenu(Widget parent, const char *, uif_component *component, XmFontList button_fonts,
                          XmFontList label_fonts, int label_placement, const wchar_t *label, uif_attr *attributes,
                          int n) {
    auto *menu = new xp_option_menu{component, [=] { return class_data_of<OptionButtonData>(component); },
                                    [=](int row) { _uifOptionButtonSelectCB(component, row); }};
    XpOptUtilCreateMenu(menu, parent, button_fonts, menu->options()->visible_items);
    Xp_standard_modify(component, menu->form, attributes, n);
    menu->label = XpCreatePlacedLabel(menu->form, menu->button, wstrtoXpString(label).get(), label_placement,
                                      label_fonts, 2, 2, 0, component->foreground, component->background);
    XpOptUtilUpdateOptions(menu);
    return menu->form;
}

int XpManageOptionmenu(Widget form) {
    return Xp_standard_manage(form);
}

int XpUnmanageOptionmenu(Widget form) {
    XpOptUtilUnpostMenu(menu_of(form));
    return Xp_standard_unmanage(form);
}

int XpDestroyOptionMenu(Widget form) {
    XpOptUtilUnpostMenu(menu_of(form));
    return Xp_standard_destroy(form);
}

int XpOptionMenuModify(uif_component *component, Widget form, uif_attr *attributes, int n) {
    return Xp_standard_modify(component, form, attributes, n);
}

int XpOptionMenuInquire(uif_component *component, Widget form, uif_attr *attributes, int n) {
    for (uif_attr &asked : std::span(attributes, n)) {
        if (asked.id == attribute::focus_component)
            attr_answer<Widget>(asked, menu_of(form)->button);
        else
            Xp_standard_inquire(component, form, &asked, 1);
    }
    return 1;
}

int XpOptionButtonUpdateOptions(OptionButtonData *, Widget form) {
    XpOptUtilUpdateOptions(menu_of(form));
    return 1;
}

int XpOptionButtonSetLabel(Widget form, const wchar_t *label) {
    if (Widget widget = menu_of(form)->label) xp_set_string(widget, XmNlabelString, label);
    return 1;
}

int XpOptionButtonSetSensitive(Widget form, int sensitive) {
    XtSetSensitive(menu_of(form)->button, sensitive != 0);
    return 1;
}

uif_component *XpOptionButtonWidgetToID(Widget form) {
    const xp_option_menu *menu = menu_of(form);
    return menu ? menu->component : nullptr;
}
