// Editors that open over a cell. There is one at a time, and as long as it is open, the mouse belongs to it.
#include "uif/xp/app/held_input.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/check_toggle.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/input.h"
#include "uif/xp/table/layout.h"
#include "uif/xp/table/popup_place.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/view.h"
#include "uif/xp/widgets/option_menu.h"
#include "uif/xp/widgets/text_entry.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <Xm/Text.h>
#include <Xm/ToggleB.h>

namespace {
// A table with a null editor means that one is about to open. Closing empties the whole record, so
// functions that need table or cell afterwards copy them first.
struct {
    xp_table *table; // null when none is open or about to open
    cell_place cell;
    Widget editor;      // null until it opens
    XtIntervalId timer; // until it opens, while the button is down that shall open it; 0 for none
    bool is_held;       // the button that has opened it is still down
} popup;
} // namespace

// --- opening and closing ---

// How far what the editor shows is from its left edge.
static int text_start(Widget editor) {
    // With a border of 2, a shadow of 2 and a margin of 5, the text starts at 9.
    int start = xp_get<Dimension>(editor, XmNborderWidth) + xp_get<Dimension>(editor, XmNshadowThickness) +
                xp_get<Dimension>(editor, XmNmarginWidth);
    if (XmIsToggleButton(editor)) start += xp_get<Dimension>(editor, XmNmarginLeft); // with the indicator
    return start;
}

// What it shows stands where the cell shows the same.
static void open_over_cell(Widget editor, int start) {
    XtRealizeWidget(editor); // only then it has its size
    // Both boxes are on the screen, and their difference is the place within the form, the
    // editor's parent.
    const xp_box form = xp_box_on_screen(popup.table->form);
    xp_box cell = xp_box_on_screen(xp_widget_of(*popup.table, popup.cell));
    // With a start of 9 and a cell margin of 2, the editor stands 7 pixels to the left of the
    // cell, and the two texts lie upon each other.
    cell.x -= form.x + start - cell_margin;
    cell.y -= form.y;
    // The width and height of a widget leave out its border, but the place is sought for the
    // whole.
    const int borders = 2 * xp_get<Dimension>(editor, XmNborderWidth);
    const int width = xp_get<Dimension>(editor, XmNwidth), height = xp_get<Dimension>(editor, XmNheight);
    const xp_point place = xp_place_over_cell(cell, width + borders, height + borders, form.width, form.height);
    XtManageChild(editor); // with the size of the last time
    // The size was read before managing, which may bring back the old one, so it is set again
    // together with the place.
    xp_place(editor, place.x, place.y, width, height);
    XRaiseWindow(XtDisplay(editor), XtWindow(editor));
    // Until now the mouse handlers have ignored their events, as they ask for this first.
    popup.editor = editor;
}

static void take_mouse(Widget editor) {
    constexpr unsigned events =
        ButtonPressMask | ButtonReleaseMask | EnterWindowMask | LeaveWindowMask | ButtonMotionMask;
    XmProcessTraversal(editor, XmTRAVERSE_CURRENT);
    // Without owner events, the editor gets presses anywhere on the screen. That is how one
    // outside of it is noticed.
    XtGrabPointer(editor, False, events, GrabModeAsync, GrabModeAsync, 0, XpGetCursor(cursor_shape::normal),
                  CurrentTime);
    // The table is captured, since the record may belong to another one by then; xp_close_editor
    // does nothing in that case.
    xp_note_opened(editor, [table = popup.table] { xp_close_editor(table); });
}

void xp_close_editor(const xp_table *table) {
    // May be called at any time: a table without an editor isn't affected.
    if (popup.table != table) return;
    // A check cell may still be waiting to open, and must not do so after this.
    if (popup.timer) XtRemoveTimeOut(popup.timer);
    // The record is emptied before the widgets are touched. xp_close_opened can lead back here
    // through the function that take_mouse has noted, and then finds nothing left to close.
    if (Widget editor = std::exchange(popup, {}).editor) {
        xp_close_opened(); // a list of options, too
        XtUngrabPointer(editor, CurrentTime);
        XtUnmanageChild(editor);
        // The keyboard goes back to the table, as its editor no longer takes it.
        XmProcessTraversal(table->focus_gadget, XmTRAVERSE_CURRENT);
    }
}

// What the editors of all three kinds have in common, so that they get the same frame.
static xp_arguments over_cells(const xp_table &table) {
    xp_arguments arguments{{XmNleftAttachment, XmATTACH_FORM},
                           {XmNtopAttachment, XmATTACH_FORM},
                           {XmNborderWidth, 2},
                           {XmNborderColor, xp_get<Pixel>(table.scrolling.board, XmNforeground)}};
    return arguments;
}

// The third button outside of the editor closes it, and opens that of another cell.
static void press_outside(XEvent *event) {
    // Kept, because closing empties the record.
    xp_table *const table = popup.table;
    xp_close_editor(table);
    // Goes the whole way of a first press, so it may also end without an editor, such as beside
    // the cells.
    xp_press_for_editor(table, event);
}

// --- texts ---

static void accept_text() {
    // The record is copied and the text read before closing, which empties the one and hides the
    // other.
    const auto [table, cell, editor, timer, is_held] = popup;
    const std::wstring text = xp_text_in(editor);
    xp_close_editor(table);
    // The edit is reported only if the cell is still there, its text differs and the change is
    // accepted. An unchanged text just closes the editor.
    if (!has_cell(*table, cell) || cell_value(*table, cell) == text || !xp_change_text(table, cell, text)) return;
    XpTableSetText(table);
    XpTableProcessValidEdit(table, cell, true);
}

static void mouse_used_for_text(Widget editor, XtPointer, XEvent *event, Boolean *) {
    if (!popup.editor || event->xbutton.button != Button3) return;
    // A press inside takes the text over; one outside drops it.
    if (xp_is_over(editor, event->xbutton.x_root, event->xbutton.y_root))
        accept_text();
    else
        press_outside(event);
}

void XpTableTextPopupCancel(Widget, XEvent *, String *, Cardinal *) {
    if (popup.table) xp_close_editor(popup.table);
}

// Tabs belong to texts of several lines; others would pass the keyboard on.
void dummy_tab(Widget text, XEvent *event, String *parameters, Cardinal *count) {
    // Only the plain Tab is bound with a parameter, which names the action to run. With Control or
    // Shift the count is 0, and the key does nothing.
    if (*count == 1 && xp_get<int>(text, XmNeditMode) == XmMULTI_LINE_EDIT)
        XtCallActionProc(text, parameters[0], event, nullptr, 0);
}

static Widget create_text(xp_table *table) {
    Widget text = over_cells(*table)
                      .add(XmNfontList, table->cell_font)
                      .add(XmNhighlightThickness, 0)
                      .add_input_colors(table->component)
                      .create(XmCreateText, table->form, "Ttext");
    // Return starts a new line in a Motif text of several lines, so Enter on the keypad is bound
    // to accept the text in both modes.
    XtOverrideTranslations(text, xp_translations("~s ~c ~m ~a <Key>KP_Enter: activate()\n"
                                                 "c<Key>Tab: dummy_tab()\n"
                                                 "s<Key>Tab: dummy_tab()\n"
                                                 "<Key>Tab: dummy_tab(process-tab)\n"
                                                 "<Key>osfCancel: XpTableTextPopupCancel()\n"
                                                 "<Btn2Down>: DummyDrag()"));
    xp_prepare_typing(text);
    XtAddCallback(
        text, XmNactivateCallback, [](Widget, XtPointer, XtPointer) { accept_text(); }, nullptr);
    XtAddEventHandler(text, ButtonPressMask, False, mouse_used_for_text, nullptr);
    return text;
}

static void open_text() {
    xp_table *const table = popup.table;
    // Made at the first use and then kept for all text cells of the table.
    if (!table->text_popup) table->text_popup = create_text(table);
    const std::wstring &value = cell_value(*table, popup.cell);
    const bool is_multi = XpTableMulti(*table, popup.cell);
    // The form's size limits the editor, counted in characters.
    const text_size room =
        room_for_text(xp_get<Dimension>(table->form, XmNwidth), xp_get<Dimension>(table->form, XmNheight),
                      table->character_width, table->character_height);
    // A cell of several lines brings along the lines that its row has; others count as one.
    const text_size size = size_for_text(value, room, is_multi ? table->rows[popup.cell.row].lines : 1);
    Widget text = table->text_popup;
    // The widget has served other cells before, so all that depends on the cell is set at each
    // opening.
    xp_set(text, {{XmNeditMode, is_multi ? XmMULTI_LINE_EDIT : XmSINGLE_LINE_EDIT},
                  {XmNcolumns, size.columns},
                  {XmNrows, is_multi ? size.rows : 1},
                  {XmNmaxLength, table->max_length}});
    XmTextSetString(text, xp_narrow(value.c_str()).data());
    XmTextSetInsertionPosition(text, 0);
    open_over_cell(text, text_start(text));
    take_mouse(text);
}

// --- check cells: a short click switches them, a longer one shows first what it would do ---

static int choice_of(const xp_table &table, cell_place cell) {
    // Expects a cell that is there.
    return table.rows[cell.row].cells[cell.column].choice;
}

static void accept_choice(int choice) {
    // Also serves a short click, when no editor has opened yet: closing then only stops the timer.
    // The choice is changed after that, with the copies.
    const auto [table, cell, editor, timer, is_held] = popup;
    xp_close_editor(table);
    xp_change_choice(table, cell, choice);
}

static void mouse_used_for_check(Widget, XtPointer data, XEvent *event, Boolean *) {
    auto *const toggle = static_cast<check_toggle *>(data);
    // Events that arrive after closing, or before opening has finished, are ignored.
    if (!popup.editor) return;
    const XButtonEvent &mouse = event->xbutton; // motions have their place at the same offset
    const bool is_inside = xp_is_over(toggle->widget, mouse.x_root, mouse.y_root);
    const int before = choice_of(*popup.table, popup.cell);
    if (event->type == MotionNotify && popup.is_held) {
        // While the button is held, the toggle shows what letting go would give: with 0 in the
        // cell, 1 inside and 0 outside. It is drawn again only when that changes.
        if (const int choice = is_inside ? !before : before; choice != toggle->choice) xp_show_check(toggle, choice);
    } else if (event->type == ButtonRelease && mouse.button == Button3 && popup.is_held) {
        // Letting go outside hands over the choice that the cell has already, and so closes the
        // editor without switching.
        accept_choice(is_inside ? !before : before);
    } else if (event->type == ButtonPress && mouse.button == Button3) {
        // For a toggle that stays open with no button held. This goes by the toggle's choice, not
        // the cell's, since it may have been switched meanwhile.
        if (is_inside)
            accept_choice(!toggle->choice);
        else
            press_outside(event);
    }
}

static void create_check(xp_table *table) {
    const auto leave = [=](bool accepted) {
        if (accepted)
            accept_choice(table->check_popup->choice);
        else
            xp_close_editor(table);
    };
    // A choice made in the toggle isn't taken over at once; that waits until it is left, and only
    // if it is accepted then.
    table->check_popup = new check_toggle{.table = table, .chosen = [](int) {}, .left = leave};
    xp_create_check_toggle(table->check_popup, table->form);
    Widget toggle = table->check_popup->widget;
    over_cells(*table).add(XmNhighlightThickness, 0).set(toggle);
    XtAddEventHandler(toggle, ButtonPressMask | ButtonReleaseMask | ButtonMotionMask, False, mouse_used_for_check,
                      table->check_popup);
}

static void open_check() {
    xp_table *const table = popup.table;
    // The timer that leads here has run out, so closing must not remove it.
    popup.timer = 0;
    if (!table->check_popup) create_check(table);
    const int choice = choice_of(*table, popup.cell);
    // With the button held, the pointer is taken to be inside at first, so the toggle opens with
    // the opposite choice.
    xp_show_check(table->check_popup, popup.is_held ? !choice : choice);
    Widget toggle = table->check_popup->widget;
    XtRealizeWidget(toggle);
    xp_set(toggle, {{XmNrecomputeSize, False}}); // its label changes under the pointer
    // Wide enough for the column behind the indicator: a start of 20 and a column of 100 give 120.
    xp_set(toggle, {{XmNwidth, text_start(toggle) + table->column_axis.size(popup.cell.column)}});
    open_over_cell(toggle, text_start(toggle));
    take_mouse(toggle);
}

static void start_check(const XEvent &event) {
    constexpr unsigned long short_click = 180; // milliseconds
    // Anything but a press, such as a key, holds no button and opens the toggle at once.
    popup.is_held = event.type == ButtonPress;
    // If the button comes up within 180 milliseconds, XpTablePopupRelease switches the cell and
    // the toggle isn't shown.
    if (popup.is_held)
        popup.timer = XtAppAddTimeOut(
            XpgetAppContext(), short_click, [](XtPointer, XtIntervalId *) { open_check(); }, nullptr);
    else
        open_check();
}

void XpTablePopupRelease(Widget, XEvent *, String *, Cardinal *count) {
    // Only a check cell that waits to open has a timer. Once the toggle is open, the release
    // belongs to mouse_used_for_check.
    if (!popup.timer) return;
    // Without parameters the release switches the cell, from 1 to 0 or back; with one it only
    // calls the opening off.
    if (*count == 0)
        accept_choice(!choice_of(*popup.table, popup.cell));
    else
        xp_close_editor(popup.table);
}

// --- options ---

static void open_options(const XEvent &event) {
    xp_table *const table = popup.table;
    if (!table->option_popup) {
        // Made at the first use. The table is captured, so that leaving the list closes the editor
        // of the right one.
        table->option_popup = xp_create_option_editor(table, table->form, [=] { xp_close_editor(table); });
        over_cells(*table).set(table->option_popup->form);
        // The third button does in the list what the first does by default, since it is the one
        // that opens the editor.
        XtOverrideTranslations(table->option_popup->list, xp_translations("Button3<Motion>: ListButtonMotion()\n"
                                                                          "<Btn3Down>: ListBeginSelect()\n"
                                                                          "<Btn3Up>: ListEndSelect()"));
    }
    // Brought up to date at each opening, as the list serves all option cells of the table.
    XpOptUtilUpdateOptions(table->option_popup);
    constexpr int frames = 6; // of the form and the button
    open_over_cell(table->option_popup->form, frames);
    XpOptUtilPostMenu(table->option_popup, &event, -1);
}

// --- all ---

void xp_open_editor(xp_table *table, cell_place cell, const XEvent &event) {
    // An editor that is open or about to open stays. A cell without a widget has no place on the
    // screen to open over.
    if (popup.table || !xp_widget_of(*table, cell)) return;
    // Filled before an editor is chosen, because the functions that open one take table and cell
    // from here.
    popup = {table, cell, nullptr, 0, false};
    switch (table->columns[cell.column].kind) {
    case column_kind::check:
        return start_check(event);
    case column_kind::option:
        return open_options(event);
    }
    // Text columns come here, and so would a kind without a case above.
    open_text();
}
