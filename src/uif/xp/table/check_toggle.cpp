/*
 * Lets the user switch a check cell through a toggle button that stands for the current cell.
 * xp_show_check takes the labels from the cell's column and sets the state. Presses and pointer
 * moves change just the label, while a switch or a key goes through choose, which shows the new
 * choice and then reports it by chosen. The callbacks hold the toggle itself, so it must live as
 * long as the widget.
 */
#include "uif/xp/table/check_toggle.h"

#include "uif/class_operations.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/input.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/widgets/list_rows.h"

#include <Xm/ToggleB.h>

static void show_label(const check_toggle *toggle, bool other) {
    // The comparison gives the index: choice 1 picks labels[0] when other is true, and labels[1]
    // when it is false.
    xp_set_string(toggle->widget, XmNlabelString, toggle->labels[toggle->choice != other].c_str());
}

void xp_show_check(check_toggle *toggle, int choice) {
    const cell_place cell = xp_current_cell(*toggle->table);
    if (cell.row < 0) return;
    const std::vector<std::wstring> &labels = toggle->table->columns[cell.column].options.labels;
    for (std::size_t i = 0; i < std::size(toggle->labels); i++)
        toggle->labels[i] = i < labels.size() ? labels[i] : L"";
    toggle->choice = choice != 0;
    // The last False keeps Motif from calling the value changed callback, which would lead back
    // here through choose.
    XmToggleButtonSetState(toggle->widget, choice != 0, False);
    show_label(toggle, false);
}

// --- what the user does ---

static void pressed_or_released(Widget, XtPointer data, XtPointer call_data) {
    auto *const toggle = static_cast<check_toggle *>(data);
    toggle->is_pressed = static_cast<XmToggleButtonCallbackStruct *>(call_data)->reason == XmCR_ARM;
    show_label(toggle, toggle->is_pressed);
}

static void pointer_moved(Widget, XtPointer data, XEvent *event, Boolean *) {
    const auto *const toggle = static_cast<check_toggle *>(data);
    if (toggle->is_pressed) show_label(toggle, event->type == EnterNotify);
}

static void choose(check_toggle *toggle, int choice) {
    // XpTableDestroy sets data to null, and events may still reach the button after that.
    if (!toggle->table->data || xp_current_cell(*toggle->table).row < 0) return;
    xp_show_check(toggle, choice);
    toggle->chosen(choice);
}

static void switched(Widget, XtPointer data, XtPointer call_data) {
    auto *const toggle = static_cast<check_toggle *>(data);
    // Once the switch is done, moving in or out of the button must no longer show the other label.
    toggle->is_pressed = false;
    choose(toggle, static_cast<XmToggleButtonCallbackStruct *>(call_data)->set != 0);
}

int xp_option_of_key(xp_table *table, cell_place cell, const XEvent &event) {
    OptionButtonData &options = table->columns[cell.column].options;
    // The options belong to the whole column, so the search has to be given this cell's choice
    // each time; it goes on from there when several options begin alike.
    options.highlighted = table->rows[cell.row].cells[cell.column].choice;
    return _uifOptionButtonKeyToIndex(xp_typed_character(event), &options, 1);
}

static void key_pressed(Widget, XtPointer data, XEvent *event, Boolean *) {
    auto *const toggle = static_cast<check_toggle *>(data);
    const cell_place cell = toggle->table->data ? xp_current_cell(*toggle->table) : cell_place{};
    const int choice = cell.row < 0 ? -1 : xp_option_of_key(toggle->table, cell, *event);
    if (choice >= 0) choose(toggle, choice);
}

void XpTableToggleLeft(Widget widget, XEvent *, String *parameters, Cardinal *count) {
    const auto *const toggle = xp_user_data<check_toggle>(widget);
    // The translations below pass accept or cancel, and the first letter tells them apart.
    if (toggle->table->data) toggle->left(*count == 1 && parameters[0][0] == 'a');
}

// --- the widget ---

void xp_create_check_toggle(check_toggle *toggle, Widget parent) {
    toggle->widget = xp_arguments({{XmNalignment, XmALIGNMENT_BEGINNING}, {XmNfontList, toggle->table->cell_font}})
                         .add_input_colors(toggle->table->component)
                         .create(XmCreateToggleButton, parent, "Tcheck");
    // XpTableToggleLeft gets just the widget and finds the toggle by this record.
    xp_keep_record(toggle->widget, toggle);
    XtOverrideTranslations(toggle->widget, xp_translations("<Key>osfCancel: XpTableToggleLeft(cancel)\n"
                                                           "<Key>osfActivate: XpTableToggleLeft(accept)\n"
                                                           "<Key>Return: XpTableToggleLeft(accept)"));
    for (const char *callback : {XmNarmCallback, XmNdisarmCallback})
        XtAddCallback(toggle->widget, callback, pressed_or_released, toggle);
    XtAddCallback(toggle->widget, XmNvalueChangedCallback, switched, toggle);
    XtAddEventHandler(toggle->widget, EnterWindowMask | LeaveWindowMask, False, pointer_moved, toggle);
    XtAddEventHandler(toggle->widget, KeyPressMask, False, key_pressed, toggle);
}
