// The mouse in the cells. Once the button is down, all that the mouse does belongs to the table until it comes up: it
// selects a range, and scrolls the table when it leaves the cells that show.
#include "uif/components/component_watch.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/input.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/user_selection.h"
#include "uif/xp/table/view.h"
#include "uif/xp_app.h"

#include <algorithm>
#include <cstdint>

namespace {
// What the mouse does now; there is one.
struct {
    // Set for the extended policy only. Motion and release are ignored for a table that doesn't
    // stand here.
    xp_table *table; // null while no range is being selected
    // Kept from the press to the release, which then activates the cell instead of finishing a
    // range.
    bool is_double_click;
    // Stays true until the drag ends, and decides what a pointer over the locked columns means.
    bool has_scrolling_columns; // has it been in them
    int x, y;                   // of the pointer on the screen
    XtIntervalId timer;         // runs while the pointer is outside of the cells that show; 0 for none
    table_selection selected;   // before the press
    range_selection range;
} drag;

struct {
    // Only compared, never followed.
    const xp_table *table;
    // Stays valid when the table here has been set to null: release() still compares with it.
    cell_place cell;
    Time time;
} last_click;
} // namespace

static bool is_second_click(const xp_table *table, cell_place cell, Time time) {
    constexpr std::uint32_t most = 500; // milliseconds
    // The subtraction stays right when the time wraps around: from 4294967200 to 100 it gives 196,
    // which is a second click.
    const bool is_second = last_click.table == table && last_click.cell == cell &&
                           static_cast<std::uint32_t>(time - last_click.time) < most; // X counts time in 32 bits
    // After a second click the table is null, so a third quick one counts as a first again and
    // doesn't activate once more.
    last_click = {is_second ? nullptr : table, cell, time};
    return is_second;
}

// --- where the pointer is ---

static std::pair<int, int> position_in(Widget view, int x_root, int y_root) {
    // The view's origin on the screen is subtracted, so places to the left of it or above come out
    // negative.
    Position left, top;
    XtTranslateCoords(view, 0, 0, &left, &top);
    return {x_root - left, y_root - top};
}

namespace {
struct pointed_cell {
    cell_place cell;
    bool shows;    // else the pointer is beside the cells that show, and this is the next one in that direction
    bool is_there; // else the pointer is behind the last row or column, and this is the last one
};
} // namespace

// A pointer outside is drawn back to just beyond the cells that show. However far away it is, a
// drag thus goes on in small steps.
static pointed_cell cell_at_pointer(const xp_table &table, int x_root, int y_root, bool from_scrolling_columns) {
    const auto [x, y] = position_in(table.scrolling.view, x_root, y_root);
    const int locked = locked_width(table);
    // The locked columns lie to the left of the scrolling ones. A drag that comes from the
    // scrolling ones reaches them only when view_x is 0; until then, a pointer there scrolls back.
    const bool is_in_locked = x < 0 && locked > 0 && (table.view_x == 0 || !from_scrolling_columns);
    // With 80 pixels locked, view_x 200 and a width of 300, the positions 280 to 579 show. A
    // pointer far to the left gives 80 + 200 - 1 = 279, and one far to the right 80 + 200 + 301 =
    // 581.
    const int column_position = is_in_locked
                                    ? std::min(position_in(table.locked.view, x_root, y_root).first, locked - 1)
                                    : locked + table.view_x + std::clamp(x, -1, table.view_width + 1);
    const int row_position = table.view_y + std::clamp(y, -1, table.view_height + 1);
    const cell_place cell{table.row_axis.at(row_position), table.column_axis.at(column_position)};
    // Within the view there may be empty space behind the last row or column, so a cell can show
    // without being there. The totals are asked for that.
    return {cell, y >= 0 && y < table.view_height && (is_in_locked || (x >= 0 && x < table.view_width)),
            has_cell(table, cell) && row_position < table.row_axis.total() &&
                column_position < table.column_axis.total()};
}

// --- ranges ---

static void stop_timer() {
    if (drag.timer) XtRemoveTimeOut(drag.timer);
    drag.timer = 0;
}

void xp_end_drag(const xp_table *table) {
    // Lets callers end the drag of their table without knowing whether there is one.
    if (drag.table != table) return;
    stop_timer();
    drag = {};
}

void xp_cancel_drag(xp_table *table) {
    if (drag.table != table) return;
    // Has to be moved out before xp_end_drag, which empties the record.
    table->selected = std::move(drag.selected);
    table->range = std::move(drag.range);
    xp_end_drag(table);
    xp_draw_selection(table);
}

static void extend_to_pointer();

static void timer_expired(XtPointer, XtIntervalId *) {
    // Xt has already dropped this timer. With its id still here, stop_timer would remove it a
    // second time.
    drag.timer = 0;
    extend_to_pointer();
}

static void extend_to_pointer() {
    constexpr unsigned long pause = 100; // milliseconds between two steps
    // The place comes from the record and not from an event, because the timer calls this too.
    const pointed_cell pointed = cell_at_pointer(*drag.table, drag.x, drag.y, drag.has_scrolling_columns);
    // Columns count from 0, so with 2 locked ones, column 2 is the first that scrolls.
    drag.has_scrolling_columns |= pointed.cell.column >= locked_count(*drag.table);
    xp_extend_range(drag.table, pointed.cell);
    // Motion and timer both lead here; without this, each motion outside would add another timer.
    stop_timer();
    if (pointed.shows) return;
    // Scrolling brings new cells to a pointer that rests, and no event tells of it. So the timer
    // repeats the step every 100 milliseconds until the pointer is back or the drag ends.
    XpTableShowEditCell(drag.table, pointed.cell);
    drag.timer = XtAppAddTimeOut(XpgetAppContext(), pause, timer_expired, nullptr);
}

// --- the button ---

static void press_for_range(xp_table *table, cell_place cell, unsigned modifiers, bool is_double_click) {
    drag.table = table;
    drag.is_double_click = is_double_click;
    drag.has_scrolling_columns = cell.column >= locked_count(*table);
    // Saved before the range changes them, for xp_cancel_drag to put back.
    drag.selected = table->selected;
    drag.range = table->range;
    // Control begins a further range, which does the opposite of what the pressed cell is: it
    // deselects if that cell is selected. Shift alone begins none, so the old range is extended to
    // the cell. With both held, Control wins.
    if (modifiers & ControlMask)
        xp_begin_further_range(table, cell, !xp_is_selected(*table, cell));
    else if (!(modifiers & ShiftMask))
        xp_begin_range(table, cell);
    xp_extend_range(table, cell);
    // Only a table without a current cell enters one at the press; otherwise the release does it.
    if (xp_current_cell(*table).row < 0) xp_go_to_cell(table, cell, true);
}

// False when the window's callbacks have closed the table.
static bool take_focus(const xp_table *table) {
    GrabClientFocus(table->focus_gadget, nullptr, nullptr, nullptr);
    // The table's record can still be asked after its window has closed; null data tells so.
    if (!table->data) return false;
    XmProcessTraversal(table->focus_gadget, XmTRAVERSE_CURRENT);
    return true;
}

static void press(xp_table *table, const XButtonEvent &event) {
    if (!take_focus(table)) return;
    const pointed_cell pointed = cell_at_pointer(*table, event.x_root, event.y_root, false);
    // A press in the empty space only takes the focus, and isn't remembered as a click.
    if (!pointed.is_there) return;
    // Asked under either policy, since this also notes the click for the next one.
    const bool is_double_click = is_second_click(table, pointed.cell, event.time);
    if (table->selection_policy == table_policy::extended)
        return press_for_range(table, pointed.cell, event.state, is_double_click);
    // If the cell can't be entered, the click neither selects nor activates it.
    if (!xp_go_to_cell(table, pointed.cell, true)) return;
    if (is_double_click)
        xp_activate_cell(table, pointed.cell, nullptr);
    else
        xp_toggle_selected(table, pointed.cell);
}

// Locked columns aren't scrolled away, so only the others are limited. With rows 10 to 20 visible,
// a release beside row 21 counts for row 20.
static cell_place nearest_that_shows(const xp_table &table, cell_place cell) {
    const cell_area &visible = table.visible;
    if (cell.column >= locked_count(table))
        cell.column = std::clamp(cell.column, visible.first_column, visible.last_column);
    return {std::clamp(cell.row, visible.first_row, visible.last_row), cell.column};
}

static void release(xp_table *table, const XButtonEvent &event) {
    const cell_place cell = nearest_that_shows(
        *table, cell_at_pointer(*table, event.x_root, event.y_root, drag.has_scrolling_columns).cell);
    // Worked out first, since both branches empty the record. The release must be on the pressed
    // cell, or the double click becomes a range.
    const bool activates = drag.is_double_click && cell == last_click.cell;
    if (activates) {
        // A double click isn't meant to select, so what was selected before its second press comes
        // back.
        xp_cancel_drag(table);
    } else {
        xp_extend_range(table, cell);
        xp_end_drag(table);
    }
    if (!xp_go_to_cell(table, cell, true)) return;
    if (activates)
        xp_activate_cell(table, cell, nullptr);
    else
        xp_report_selection(table);
}

static void mouse_used(Widget, XtPointer data, XEvent *event, Boolean *) {
    auto *const table = static_cast<xp_table *>(data);
    // Events may still arrive after the window has closed.
    if (!table->data) return;
    if (event->type == MotionNotify && drag.table == table) {
        drag.x = event->xmotion.x_root;
        drag.y = event->xmotion.y_root;
        extend_to_pointer();
    } else if (event->type == ButtonPress && event->xbutton.button == Button1) {
        press(table, event->xbutton);
    } else if (event->type == ButtonRelease && event->xbutton.button == Button1 && drag.table == table) {
        release(table, event->xbutton);
    }
}

void xp_add_table_mouse(xp_table *table, Widget view) {
    constexpr unsigned all = ButtonPressMask | ButtonReleaseMask | EnterWindowMask | LeaveWindowMask | ButtonMotionMask;
    XtOverrideTranslations(view, xp_translations("<Btn1Down>: DummyDrag()\n<Btn2Down>: DummyDrag()"));
    // The grab sends motion and release to the view even when the pointer has left it, which a
    // drag needs to scroll and to end.
    XtGrabButton(view, Button1, AnyModifier, False, all, GrabModeAsync, GrabModeAsync, 0, 0);
    XtAddEventHandler(view, ButtonPressMask | ButtonReleaseMask | Button1MotionMask, False, mouse_used, table);
}

// Neither record may keep the address of a table that goes: a new one could get the same address
// and inherit a click.
void xp_forget_clicks(const xp_table *table) {
    xp_end_drag(table);
    if (last_click.table == table) last_click.table = nullptr;
}

// --- the third button ---

void xp_edit_cell(xp_table *table, cell_place cell, const XEvent &event) {
    if (!XpTableEditable(*table, cell.column)) {
        XpBeep();
        return;
    }
    const component_watch watch(table->component);
    // The callback gets the address of the cell, so the editor opens at the place that it leaves
    // there.
    const int is_allowed = _uif_table_process_begin_edit(table->component, &cell);
    // The watch is asked first, as the table may have gone with its window.
    if (watch && is_allowed) xp_open_editor(table, cell, event);
}

void xp_press_for_editor(xp_table *table, XEvent *event) {
    const pointed_cell pointed = cell_at_pointer(*table, event->xbutton.x_root, event->xbutton.y_root, false);
    // A cell beside those that show is not taken here, in contrast to a drag with the first
    // button.
    if (!pointed.shows || !pointed.is_there || !xp_go_to_cell(table, pointed.cell, true)) return;
    if (!take_focus(table)) return;
    xp_edit_cell(table, pointed.cell, *event);
}

void XpTablePopupPress(Widget cell, XEvent *event, String *, Cardinal *) {
    xp_table *const table = xp_table_of_cell(cell);
    if (table->data) xp_press_for_editor(table, event);
}
