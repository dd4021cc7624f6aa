#include "uif/appearance.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/windows/main_window.h"

#include <Xm/Form.h>
#include <Xm/Label.h>
#include <Xm/List.h>

#include <string_view>

static constexpr wchar_t nothing[] = L"   "; // keeps the height of a line while there is no text

static xp_arguments message_look() {
    int foreground, background;
    _uif_color_res_type(attribute::message_color, &foreground, &background);
    xp_arguments look;
    look.add_colors(foreground, background);
    return look;
}

static Widget create_label(Widget form, uif_attr *attributes, int n) {
    return message_look()
        .add_font(XmNfontList, attribute::label_font, attributes, n)
        .add_string(XmNlabelString, nothing)
        .add(XmNalignment, XmALIGNMENT_BEGINNING)
        .add(XmNbottomAttachment, XmATTACH_FORM)
        .add(XmNleftAttachment, XmATTACH_FORM)
        .add(XmNrightAttachment, XmATTACH_FORM)
        .create(XmCreateLabel, form, "message_label");
}

static Widget create_list(Widget form, const char *name, int lines, Widget label, uif_attr *attributes, int n) {
    const wchar_t *const items[] = {nothing};
    xp_arguments look = message_look();
    look.add_font(XmNfontList, attribute::label_font, attributes, n)
        .add_items(items, 1)
        .add(XmNlistSizePolicy, XmCONSTANT)
        .add(XmNbottomAttachment, XmATTACH_WIDGET)
        .add(XmNbottomWidget, label)
        .add(XmNtopAttachment, XmATTACH_FORM)
        .add(XmNleftAttachment, XmATTACH_FORM)
        .add(XmNrightAttachment, XmATTACH_FORM);
    lines > 0 ? look.add(XmNvisibleItemCount, lines) : look.add(XmNheight, 1);
    return look.create(XmCreateScrolledList, form, name);
}

// Both texts begin at the same distance from the edge.
static void align_label(Widget label, Widget list, Widget form) {
    const int margin = xp_get<Dimension>(list, XmNlistMarginWidth) + xp_get<Dimension>(list, XmNhighlightThickness) +
                       xp_get<Dimension>(list, XmNshadowThickness) + 1;
    xp_set(label, {{XmNmarginWidth, margin}, {XmNmarginHeight, xp_get<Dimension>(form, XmNmarginHeight)}});
    xp_set(label, {{XmNrecomputeSize, False}}); // from now on: a long text must not widen the application
}

Widget XpCreateMessage(Widget parent, const char *list_name, int lines, xp_main_window *window, uif_attr *attributes,
                       int n) {
    Widget form = message_look().add(XmNskipAdjust, True).create(XmCreateForm, parent, "messageform");
    Widget label = create_label(form, attributes, n);
    Widget list = create_list(form, list_name, lines, label, attributes, n);
    align_label(label, list, form);
    XtManageChild(label);
    if (lines > 0) XtManageChild(list);
    XtManageChild(form);
    window->message_form = form;
    window->message_label = label;
    window->message_list = list;
    return form;
}

// Keeps the last 100 messages, and shows the newest.
static void append(Widget list, std::wstring_view line) {
    constexpr int most = 100;
    const xp_string item = wstrtoXpStringLen(line.data(), static_cast<int>(line.size()));
    if (xp_get<int>(list, XmNitemCount) == 1 && XmListItemExists(list, wstrtoXpString(nothing).get()))
        XmListDeletePos(list, 1);
    if (xp_get<int>(list, XmNitemCount) >= most) XmListDeletePos(list, 1);
    XmListAddItemUnselected(list, item.get(), 0);
    XmListSetBottomPos(list, 0);
}

int XpMessagePut(Widget list, const wchar_t *text) {
    if (!list) return 0;
    std::wstring_view rest = text ? text : L"";
    while (!rest.empty()) {
        const std::wstring_view line = rest.substr(0, rest.find(L'\n'));
        if (!line.empty()) append(list, line);
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    }
    return 1;
}

int XpHelpMsgPut(Widget label, const wchar_t *text) {
    if (label) xp_set_string(label, XmNlabelString, text);
    return 0;
}
