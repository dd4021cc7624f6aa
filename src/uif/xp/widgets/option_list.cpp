// While the list is open it has the pointer and the keyboard, so all that the user does arrives here, in coordinates of
// the list: also what happens on the list's scroll bar, which gets it from here, and beside the list, which closes it.
#include "uif/xp/widgets/option_list.h"

#include "uif/class_operations.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/held_input.h"
#include "uif/xp/widgets/list_rows.h"
#include "uif/xp/widgets/option_button.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"
#include "uif/xp_windows.h"

#include <X11/Shell.h>
#include <Xm/List.h>

#include <algorithm>
#include <cstdint>
#include <utility>

// --- numbers ---

xp_point xp_place_option_list(const xp_box &face, int width, int height, int screen_width, int screen_height) {
    // Below the button if it fits, else above it, else against the bottom of the screen. With a
    // face at 700, 30 high, and a screen of 768, a list of 200 would end at 930, so it goes to
    // 500. One of 900 fits nowhere and ends up at 0, its top in view.
    int y = face.y + face.height;
    if (y + height > screen_height) y = face.y - height;
    if (y < 0 || y + height > screen_height) y = screen_height - height;
    // Moves left as far as needed to fit; a list wider than the screen starts at its left edge.
    const int x = std::min(face.x, screen_width - width);
    return {static_cast<short>(std::max(x, 0)), static_cast<short>(std::max(y, 0))};
}

// The letters are the parameters in the list's translations. Moves stop at the ends and don't
// wrap. A page is one row less than is visible, so one row stays in sight: with 10 rows, 5
// visible, '+' goes from row 3 to 7 and then to 9. An unknown letter changes nothing.
int xp_option_row_after(const OptionButtonData &options, char move) {
    const int last = static_cast<int>(options.labels.size()) - 1, row = options.highlighted;
    const int page = std::max(options.visible_items - 1, 1);
    switch (move) {
    case 'u':
        return std::max(row - 1, 0);
    case 'd':
        return std::min(row + 1, last);
    case 'h':
        return 0;
    case 'e':
        return last;
    case '+':
        return std::min(row + page, last);
    case '-':
        return std::max(row - page, 0);
    }
    return row;
}

// --- where things are ---

static Widget shell_of(const xp_option_menu &menu) {
    // XmCreateScrolledList puts a scrolled window between the list and the shell.
    return XtParent(XtParent(menu.list));
}

// --- the keyboard ---

static void highlight(xp_option_menu *menu, OptionButtonData *options, int row) {
    // The options and the Motif list each hold the current row, so both must change together. This
    // chooses nothing: the list's callbacks stay silent.
    options->highlighted = row;
    XpOptUtilScrollListSelection(menu->list, row);
}

void XpOptionListTraverse(Widget list, XEvent *, String *parameters, Cardinal *count) {
    auto *menu = xp_user_data<xp_option_menu>(list);
    OptionButtonData *options = menu->options();
    if (options && *count == 1) highlight(menu, options, xp_option_row_after(*options, parameters[0][0]));
}

void XpOptionListUnpost(Widget list, XEvent *, String *, Cardinal *) {
    XpOptUtilUnpostMenu(xp_user_data<xp_option_menu>(list));
}

static void key_pressed(Widget, XtPointer data, XEvent *event, Boolean *) {
    auto *menu = static_cast<xp_option_menu *>(data);
    OptionButtonData *options = menu->options();
    // A negative result means that no row matches, and the highlight stays.
    const int row = _uifOptionButtonKeyToIndex(xp_typed_character(*event), options, 1);
    if (row >= 0) highlight(menu, options, row);
}

// --- the mouse ---

// Makes the list believe that the mouse went down in it, at the nearest row.
static void start_selecting(xp_option_menu *menu, int x_root, int y_root) {
    const xp_box box = xp_box_on_screen(menu->list);
    // Keeps the press off the list's border, where there is no row.
    const int edge = xp_get<Dimension>(menu->list, XmNlistMarginHeight) + menu->shadow + 3;
    XEvent press{};
    press.xbutton.type = ButtonPress;
    press.xbutton.display = XtDisplay(menu->list);
    press.xbutton.window = XtWindow(menu->list);
    press.xbutton.x = x_root - box.x;
    // In a list 100 high with an edge of 5, y is held between 5 and 94. The inner max keeps the
    // upper bound from falling below the lower one in a very low list, which std::clamp doesn't
    // allow.
    press.xbutton.y = std::clamp(y_root - box.y, edge, std::max(box.height - edge - 1, edge));
    press.xbutton.button = Button1;
    press.xbutton.same_screen = True;
    // The action is called directly, so the made-up press doesn't pass through mouse_used.
    XtCallActionProc(menu->list, "ListBeginSelect", &press, nullptr, 0);
    // From here on the list gets the real motions and the release, which complete the selection.
    menu->awaits_pointer = false;
}

static void take_keyboard(Widget list) {
    XtGrabKeyboard(list, False, GrabModeAsync, GrabModeAsync, CurrentTime);
}

static void take_mouse(Widget list) {
    // Motion counts only while a button is held, which is enough to follow a drag.
    constexpr unsigned events =
        ButtonPressMask | ButtonReleaseMask | EnterWindowMask | LeaveWindowMask | ButtonMotionMask;
    XtGrabPointer(list, False, events, GrabModeAsync, GrabModeAsync, 0, XpGetCursor(cursor_shape::normal), CurrentTime);
}

// A scroll bar takes the keyboard as long as it is dragged.
static void pass_to_scrollbar(xp_option_menu *menu, XEvent event) {
    Widget scrollbar = xp_get<Widget>(XtParent(menu->list), XmNverticalScrollBar);
    const xp_box box = xp_box_on_screen(scrollbar);
    // The event came by value, so the list's own event keeps its window and place. The new place
    // is derived from the root coordinates, which don't depend on a window.
    event.xbutton.window = XtWindow(scrollbar);
    event.xbutton.x = event.xbutton.x_root - box.x;
    event.xbutton.y = event.xbutton.y_root - box.y;
    XtDispatchEventToWidget(scrollbar, &event);
    if (event.type == ButtonRelease) take_keyboard(menu->list);
}

// Runs ahead of the list's own handlers and decides through list_gets_it whether they see the
// event. A press on the list goes to the list; one elsewhere in the shell starts scrolling, and
// all goes to the scroll bar until the release; one outside closes the menu. After an opening
// press, awaits_pointer holds events back until the pointer reaches the list.
static void mouse_used(Widget list, XtPointer data, XEvent *event, Boolean *list_gets_it) {
    auto *menu = static_cast<xp_option_menu *>(data);
    if (!menu->posted) return;
    const XButtonEvent &mouse = event->xbutton; // motions have their place at the same offset
    const bool in_list = xp_is_over(list, mouse.x_root, mouse.y_root);
    if (event->type != ButtonPress) {
        // A release can start the selection too. The list then gets the press and the release one
        // after the other, and so chooses the row under the pointer.
        if (menu->awaits_pointer && in_list) start_selecting(menu, mouse.x_root, mouse.y_root);
    } else if (xp_is_over(shell_of(*menu), mouse.x_root, mouse.y_root)) {
        menu->scrolls |= !in_list;
    } else {
        // Higher buttons, which X uses for the wheel, don't close the list, but it doesn't see
        // them either.
        if (mouse.button <= Button3) XpOptUtilUnpostMenu(menu);
        *list_gets_it = False;
        return;
    }
    if (menu->scrolls) pass_to_scrollbar(menu, *event);
    *list_gets_it = !menu->scrolls && !menu->awaits_pointer;
    // Cleared last, because the lines above still need the flags to send the release to the right
    // place.
    if (event->type == ButtonRelease) menu->scrolls = menu->awaits_pointer = false;
}

// The release of the click that opened the list comes too early to choose something.
static bool ends_opening_click(const xp_option_menu &menu, const XEvent *event) {
    if (!event || event->type != ButtonRelease) return false;
    // The cast makes the difference survive the clock's wrap: opened at 4294967290 and released at
    // 5, it is 11 milliseconds.
    const auto since = static_cast<std::uint32_t>(event->xbutton.time - menu.posted_at); // X counts time in 32 bits
    return since <= static_cast<std::uint32_t>(xp_get<int>(menu.list, XmNdoubleClickInterval));
}

// Serves both callbacks, for a row selected with the mouse and for one activated with the
// keyboard. Motif counts positions from 1.
static void row_chosen(Widget, XtPointer data, XtPointer call_data) {
    auto *menu = static_cast<xp_option_menu *>(data);
    const auto &choice = *static_cast<XmListCallbackStruct *>(call_data);
    const int row = choice.item_position - 1;
    if (ends_opening_click(*menu, choice.event)) {
        // The list stays open with this row highlighted, so that the arrow keys go on from there.
        if (OptionButtonData *options = menu->options()) options->highlighted = row;
        return;
    }
    // The label takes the text while the callback's item is still at hand. Closing comes before
    // choose, so the grabs are released by the time the choice is passed on.
    xp_set(menu->button, {{XmNlabelString, choice.item}});
    XpOptUtilUnpostMenu(menu);
    menu->choose(row);
}

// --- the list ---

void XpOptUtilCreatePopupList(xp_option_menu *menu, int visible_items) {
    // An override shell is left alone by the window manager: it gets no frame and stays where
    // show_at puts it.
    Widget shell = XtVaCreatePopupShell("transshell", overrideShellWidgetClass, menu->button, XmNborderWidth, 0,
                                        XmNallowShellResize, True, nullptr);
    // Motif's own search by typed letters is off, since key_pressed does that. The menu as user
    // data is how the two actions find their way back from the widget.
    menu->list = xp_arguments({{XmNfontList, xp_get<XmFontList>(menu->button, XmNfontList)},
                               {XmNselectionPolicy, XmBROWSE_SELECT},
                               {XmNautomaticSelection, False},
                               {XmNmatchBehavior, XmNONE},
                               {XmNvisibleItemCount, std::max(visible_items, 1)},
                               {XmNlistSpacing, 1},
                               {XmNlistMarginWidth, 0},
                               {XmNspacing, 0},
                               {XmNhighlightThickness, 1},
                               {XmNtraversalOn, False},
                               {XmNuserData, menu}})
                     .add_input_colors(menu->component)
                     .create(XmCreateScrolledList, shell, "OMSL");
    // Cancel first ends a selection under way in the list, then closes the menu.
    XtOverrideTranslations(menu->list, xp_translations("<Key>osfUp: XpOptionListTraverse(u)\n"
                                                       "<Key>osfDown: XpOptionListTraverse(d)\n"
                                                       "c <Key>osfBeginLine: XpOptionListTraverse(h)\n"
                                                       "c <Key>osfEndLine: XpOptionListTraverse(e)\n"
                                                       "~c <Key>osfPageDown: XpOptionListTraverse(+)\n"
                                                       "~c <Key>osfPageUp: XpOptionListTraverse(-)\n"
                                                       "<Key>osfCancel: ListKbdCancel() XpOptionListUnpost()"));
    // ListKbdActivate leads to the default action callback and so to row_chosen. Alt or Meta with
    // an arrow thus takes the highlighted row, as the select key and the space bar do.
    XtOverrideTranslations(menu->list, xp_translations("a <Key>osfDown: ListKbdActivate()\n"
                                                       "m <Key>osfDown: ListKbdActivate()\n"
                                                       "a <Key>osfUp: ListKbdActivate()\n"
                                                       "m <Key>osfUp: ListKbdActivate()\n"
                                                       "~s <Key>osfSelect: ListKbdActivate()\n"
                                                       "~s ~m ~a <Key>space: ListKbdActivate()"));
    // It must stand at the head: behind the list's own handlers it could no longer hold an event
    // back from them.
    XtInsertEventHandler(menu->list, ButtonPressMask | ButtonReleaseMask | ButtonMotionMask, False, mouse_used, menu,
                         XtListHead);
    XtAddEventHandler(menu->list, KeyPressMask, False, key_pressed, menu);
    XtAddCallback(menu->list, XmNbrowseSelectionCallback, row_chosen, menu);
    XtAddCallback(menu->list, XmNdefaultActionCallback, row_chosen, menu);
    XtManageChild(menu->list);
}

// The scroll bar stands below the glyph.
static void set_size(const xp_option_menu &menu, const OptionButtonData &options, int width) {
    // With 20 choices, 8 visible, a face of 100 and a glyph area of 15, the list is 85 wide and
    // the shell 100. If the widest choice needs 120 and the shadow is 2, the list becomes 128 and
    // the shell 143. With no more choices than rows, no room is set aside for a scroll bar.
    const int count = static_cast<int>(options.labels.size());
    const int rows = std::min(count, std::max(options.visible_items, 1));
    const int scrollbar = count > rows ? xp_option_glyph_area(menu) : 0;
    const int list_width = std::max(width - scrollbar, menu.widest_choice + 4 + 2 * menu.shadow);
    xp_set(menu.list, {{XmNvisibleItemCount, rows}});
    xp_set(menu.list, {{XmNwidth, list_width}});
    xp_set(shell_of(menu), {{XmNwidth, list_width + scrollbar}});
}

// Reads the shell's size to place it, so set_size must have run before.
static void show_at(const xp_option_menu &menu, const xp_box &face) {
    Widget shell = shell_of(menu);
    int screen_width, screen_height;
    XpGetScreenSize(&screen_width, &screen_height);
    const xp_point place = xp_place_option_list(face, xp_get<Dimension>(shell, XmNwidth),
                                                xp_get<Dimension>(shell, XmNheight), screen_width, screen_height);
    xp_set(shell, {{XmNx, place.x}, {XmNy, place.y}});
    XtPopup(shell, XtGrabExclusive);
}

// The application hears of it first, and may change the options, or close the window.
static OptionButtonData *options_to_show(const xp_option_menu &menu) {
    OptionButtonData *options = menu.options();
    if (options && !options->labels.empty() && menu.component->class_id == component_class::option_button) {
        _uifOptionButtonMapCB(menu.component);
        // The callback may have replaced the options or begun to destroy the button, so the
        // earlier pointer is dropped and asked for again. The labels are tested a second time for
        // the same reason.
        options = xp_is_going(menu.button) ? nullptr : menu.options();
    }
    return options && !options->labels.empty() ? options : nullptr;
}

// Opens the list, unless it is open already or has nothing to show. A negative row stands for the
// current selection, or the first row if there is none. The event may be null; it matters only if
// it is the press that opened the menu.
void XpOptUtilPostMenu(xp_option_menu *menu, const XEvent *event, int row) {
    OptionButtonData *options = menu->posted ? nullptr : options_to_show(*menu);
    if (!options) return;
    xp_box face = xp_box_on_screen(menu->button);
    const int border = xp_get<Dimension>(menu->button, XmNhighlightThickness);
    // Without the highlight border the face is the area of the drawn boxes, so the list lines up
    // with them.
    face = {face.x + border, face.y + border, face.width - 2 * border, face.height - 2 * border};

    XtRealizeWidget(shell_of(*menu));
    set_size(*menu, *options, face.width);
    highlight(menu, options, row < 0 ? std::max(options->selection, 0) : row);
    show_at(*menu, face);
    // The grabs come after the popup, because X refuses them for a window that isn't viewable.
    take_keyboard(menu->list);
    take_mouse(menu->list);
    menu->posted = true;
    // Gives others a way to close this list; XpOptUtilUnpostMenu takes the note back.
    xp_note_opened(menu->button, [=] { XpOptUtilUnpostMenu(menu); });
    XpOptUtilDrawOptionBtn(*menu);
    if (!event || event->type != ButtonPress) return;
    // The button is still down. Its time lets row_chosen recognize a quick release, and the list
    // waits for the pointer to arrive.
    menu->posted_at = event->xbutton.time;
    menu->awaits_pointer = true;
}

// May be called at any time after creation: a closed menu returns at once. The flags are cleared
// first, so a nested call does nothing and the redraw shows the glyph cell raised. The closed
// handler, if there is one, runs last, when the list is down and both grabs are gone.
void XpOptUtilUnpostMenu(xp_option_menu *menu) {
    if (!menu->posted) return;
    menu->posted = menu->awaits_pointer = menu->scrolls = false;
    xp_note_closed();
    XtPopdown(shell_of(*menu));
    XtUngrabKeyboard(menu->list, CurrentTime);
    XtUngrabPointer(menu->list, CurrentTime);
    XpOptUtilDrawOptionBtn(*menu);
    if (menu->closed) menu->closed();
}
