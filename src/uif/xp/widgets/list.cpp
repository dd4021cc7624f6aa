// Lists with their label. Motif's own search for typed letters chooses what it finds at once, so it is off.
#include "base/growable_array.h"
#include "uif/class_operations.h"
#include "uif/components/postponed_work.h"
#include "uif/help.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/placed_label.h"
#include "uif/xp/widgets/list_rows.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"
#include "uif/xp_drawing.h"

#include <Xm/Form.h>
#include <Xm/List.h>

#include <algorithm>
#include <numeric>
#include <utility>

// The user data of the form and of Motif's list.
struct xp_list {
    ListData *data; // null when the component is gone
    Widget list = nullptr;
    Widget label = nullptr;     // null for none
    Widget cr_button = nullptr; // a double click presses it
    bool has_old_items = false; // the new ones come before anybody needs them
    int click_time = 0;         // the longest one between the clicks of a double click, in milliseconds
    int pressed_item = 0;       // the last one, from 1

    // When the form goes first, the component's data must not keep a pointer to this record. When
    // the component went first, XpListDestroy has set data to null and there is nothing to undo.
    ~xp_list() {
        if (data) data->xp_list = nullptr;
    }
};

// Fills Motif's list from the labels when XpListUpdateContents has marked the items as old.
// Deleting the items drops the selection with them. Motif copies the items it is given, so the
// converted labels may go at the end.
static void update_items(xp_list &own) {
    if (!std::exchange(own.has_old_items, false)) return;
    XmListDeleteAllItems(own.list);
    if (own.data->labels.empty()) return;
    xp_string_list labels = wstrListToXpStrList(own.data->labels);
    xp_set(own.list, {{XmNitems, labels.data()}, {XmNitemCount, labels.size()}});
}

// Asking for the list through here puts waiting items in first, so positions match the program's
// data. Null when the data or the widgets are gone.
static Widget list_of(const ListData *data) {
    if (!data || !data->xp_list) return nullptr;
    update_items(*data->xp_list);
    return data->xp_list->list;
}

Widget XpListGetId(ListData *data) {
    return list_of(data);
}

ListData *XpListGetUserData(Widget widget) {
    const auto *own = xp_user_data<xp_list>(widget);
    return own ? own->data : nullptr;
}

// --- selections ---

// The list whose callbacks run. Its selection can't be changed meanwhile.
static const ListData *reporting;

// Returns the count, 0 also for a list that is gone, in which case the selection isn't touched.
// Positions count from 0, so Motif's 3 becomes 2. The names point to the characters of the items
// in data and are no copies, so they hold only as long as the items do.
int XpListGetSelections(ListData *data, list_selection *selection) {
    Widget list = list_of(data);
    if (!list) return 0;
    int *positions = nullptr;
    selection->count = 0;
    if (!XmListGetSelectedPos(list, &positions, &selection->count)) selection->count = 0;
    xar_alloc_or_resize(&selection->names, selection->count, 1);
    xar_alloc_or_resize(&selection->positions, selection->count, 1);
    for (int i = 0; i < selection->count; i++) {
        selection->positions[i] = positions[i] - 1;
        selection->names[i] = data->items[positions[i] - 1].data();
    }
    XtFree(reinterpret_cast<char *>(positions));
    return selection->count;
}

static void set_policy(Widget list, int policy) {
    // In add mode the keyboard moves the cursor without selecting, which key_pressed takes into
    // account. With automatic selection, items are reported while the pointer is dragged over
    // them. A policy that isn't in the table changes nothing.
    static constexpr struct {
        int policy;
        unsigned char motif_policy, mode;
        Boolean automatic;
    } policies[] = {
        {selection_policy::single, XmSINGLE_SELECT, XmADD_MODE, False},
        {selection_policy::extended, XmEXTENDED_SELECT, XmNORMAL_MODE, False},
        {selection_policy::browse, XmBROWSE_SELECT, XmNORMAL_MODE, True},
    };
    for (const auto &known : policies)
        if (known.policy == policy)
            xp_set(list, {{XmNselectionPolicy, known.motif_policy},
                          {XmNselectionMode, known.mode},
                          {XmNautomaticSelection, known.automatic}});
}

// Positions count from 0. Returns 0 without a change when the list is gone or its own callbacks
// are running; an n of 0 clears the selection.
int XpListSetSelections(ListData *data, const int *positions, int n) {
    Widget list = list_of(data);
    if (!list || data == reporting) return 0;
    XmListDeselectAllItems(list);
    if (n == 0) return 1;
    const bool several = xp_get<unsigned char>(list, XmNselectionPolicy) == XmEXTENDED_SELECT;
    // Just an extended list takes several items; any other takes the last one given. For 2, 5 and
    // 7 the vector then holds 7 alone, which becomes 8 as Motif counts from 1.
    std::vector<int> selected(several ? positions : positions + n - 1, positions + n);
    for (int &position : selected)
        position++;
    // Taken before sorting, since the list scrolls to the item given last: 7 and 2 become 8 and 3,
    // and 3 is what comes to the bottom of the view.
    const int last = selected.back();
    std::ranges::sort(selected);
    xp_set(list, {{XmNselectedPositions, selected.data()}, {XmNselectedPositionCount, selected.size()}});
    XmListSetBottomPos(list, last);
    return 1;
}

int XpListSetMode(Widget, ListData *data, int mode) {
    Widget list = list_of(data);
    if (!list) return 0;
    if (data == reporting) {
        uif_warning(warning_type::warning, "List cannot change selection policy during callback from list");
        return 0;
    }
    set_policy(list, mode);
    return 1;
}

// --- what the user does ---

static void report(const xp_list *own, void (*callback)(uif_component *, list_selection *), list_selection *selection) {
    // The list reported before is kept and put back, for a callback may lead to a report from
    // another list. Own isn't read after the callback, in which the list may go.
    const ListData *outer = std::exchange(reporting, own->data);
    XpListGetSelections(own->data, selection);
    callback(own->data->component, selection);
    reporting = outer;
}

static void report_selection(const xp_list *own) {
    static list_selection selection;
    report(own, _uifListSelect_CB, &selection);
}

static void items_selected(Widget, XtPointer data, XtPointer) {
    const auto *own = static_cast<xp_list *>(data);
    if (own->data) report_selection(own);
}

// Motif looks only at the time between two clicks, and would activate the first of two items.
static void button_pressed(Widget list, XtPointer data, XEvent *event, Boolean *) {
    auto *own = static_cast<xp_list *>(data);
    if (event->xbutton.button != Button1) return;
    // Xt runs event handlers before translations, so the interval is in force when Motif judges
    // this press. A click on item 3 and a quick one on item 4 make no pair, as the second sets 0;
    // another on item 4 sets the full time and can complete a double click.
    const int item = XmListYToPos(list, static_cast<Position>(event->xbutton.y));
    const bool is_same = std::exchange(own->pressed_item, item) == item;
    xp_set(list, {{XmNdoubleClickInterval, is_same ? own->click_time : 0}});
}

// Where only one item can be selected, the first click of two takes the selection away from the one that had it.
static void select_again(const xp_list *own, const XmListCallbackStruct &activation) {
    const bool by_mouse = activation.event && activation.event->type != KeyPress;
    if (!by_mouse || xp_get<unsigned char>(own->list, XmNselectionPolicy) != XmSINGLE_SELECT ||
        XmListPosSelected(own->list, activation.item_position))
        return;
    // False keeps Motif from calling the selection callbacks, so the report follows by hand.
    XmListSelectPos(own->list, activation.item_position, False);
    report_selection(own);
}

static void item_activated(Widget list, XtPointer data, XtPointer call_data) {
    const auto *own = static_cast<xp_list *>(data);
    const auto &activation = *static_cast<XmListCallbackStruct *>(call_data);
    if (own->data) select_again(own, activation);
    // Asked again, because the application may have removed the component during the report in
    // select_again.
    if (!own->data) return;
    static list_selection selection;
    report(own, _uifListActivate_CB, &selection);
    if (xp_is_going(list) || !own->cr_button) return;

    XmPushButtonCallbackStruct press{activation.reason, activation.event, 1};
    XtCallCallbacks(own->cr_button, XmNactivateCallback, &press);
}

// From the far end of what is selected to the item that was found.
static std::vector<int> extended_range(Widget list, int current, int found) {
    // Current and found count from 0, Motif's positions from 1. With positions 3 to 6 selected and
    // the cursor on 3, current is 2 and the anchor 5, so a found of 8 gives 5 to 8. With the
    // cursor on 6 the anchor is 2 and the range 2 to 8. With nothing selected it starts at the
    // cursor.
    int anchor = current, count, *selected;
    if (XmListGetSelectedPos(list, &selected, &count)) {
        const auto [lowest, highest] = std::ranges::minmax(std::span(selected, count));
        anchor = (current == lowest - 1 ? highest : lowest) - 1;
        XtFree(reinterpret_cast<char *>(selected));
    }
    std::vector<int> range(std::abs(found - anchor) + 1);
    std::iota(range.begin(), range.end(), std::min(anchor, found));
    return range;
}

// A letter goes to the next item that begins with it, and selects it unless the user moves through the list without
// selecting.
static void key_pressed(Widget list, XtPointer data, XEvent *event, Boolean *) {
    const auto *own = static_cast<xp_list *>(data);
    const wchar_t character = xp_typed_character(*event);
    if (!own->data || own->data == reporting || !character) return;
    const int current = XmListGetKbdItemPos(list) - 1;
    const int found = _uifListKeyToIndex(own->data, current, character);
    if (found < 0) return;

    const bool add_mode = xp_get<unsigned char>(list, XmNselectionMode) == XmADD_MODE;
    const int policy = xp_get<unsigned char>(list, XmNselectionPolicy);
    if (event->xkey.state & ShiftMask && policy == XmEXTENDED_SELECT) {
        const std::vector<int> range = extended_range(list, current, found);
        XpListSetSelections(own->data, range.data(), static_cast<int>(range.size()));
        // XpListSetSelections doesn't set the cursor, from which the next letter is searched and
        // the next range extended.
        XmListSetKbdItemPos(list, found + 1);
    } else if (add_mode || policy == XmSINGLE_SELECT) {
        // The selection stays as it was, so nothing is reported.
        XmListSetKbdItemPos(list, found + 1);
        return;
    } else {
        XpOptUtilScrollListSelection(list, found);
    }
    report_selection(own);
}

static void focus_changed(Widget, XtPointer data, XEvent *event, Boolean *) {
    const auto *own = static_cast<xp_list *>(data);
    if (own->data)
        _uif_display_help_text(own->data->component,
                               event->type == FocusIn ? help_display::enter : help_display::leave);
}

// --- the widgets ---

// What places a component in its window is for the form only.
static bool is_placement(const uif_attr &given) {
    // The flag for inherited attributes is taken off first. The comparisons need the ids of each
    // group to stay together and in order.
    const int id = given.id & ~inherited_attribute;
    return (id >= attribute::place_below && id <= attribute::place_to_left_of) ||
           (id >= attribute::attach_left_to_form && id <= attribute::attach_bottom_to_form);
}

constexpr int least_click_time = 400; // the 200 milliseconds of Xt are too few for many people

static Widget create_list(Widget form, const char *name, uif_component *component, std::vector<uif_attr> attributes,
                          xp_list *own) {
    const ListData &data = *own->data;
    // Attributes came by value, so the caller's array stays whole.
    std::erase_if(attributes, is_placement);
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes.data(), static_cast<int>(attributes.size()));
    if (data.user_font) arguments.add(XmNfontList, data.user_font);
    arguments.add_input_colors(component)
        .add(XmNvisibleItemCount, data.visible_items)
        .add(XmNselectionPolicy, XmEXTENDED_SELECT)
        .add(XmNmatchBehavior, XmNONE)
        .add(XmNlistSpacing, 1)
        .add(XmNlistMarginWidth, 1)
        .add(XmNlistMarginHeight, 1)
        .add(XmNlistSizePolicy, data.columns > 0 ? XmCONSTANT : XmVARIABLE)
        .add(XmNresizable, False)
        .add(XmNnavigationType, XmTAB_GROUP)
        .add(XmNuserData, own);
    // Motif puts the list into a scrolled window of its own. That window is the parent of the
    // list, and XpListCreate places the label beside it.
    Widget list = arguments.create(XmCreateScrolledList, form, name);
    // Xt's usual 200 becomes 400, while a user's setting of 600 stays.
    own->click_time = std::max(xp_get<int>(list, XmNdoubleClickInterval), least_click_time);
    if (data.columns > 0) {
        unsigned short character_width;
        XpGetFontDims(xp_get<XmFontList>(list, XmNfontList), &character_width, nullptr);
        // 20 columns of 8 pixels make a width of 166. Without a column count the size policy is
        // variable, and the list grows with its longest item.
        xp_set(list, {{XmNwidth, data.columns * character_width + 6}});
    }
    return list;
}

Widget XpListCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *data = class_data_of<ListData>(component);
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add(XmNnavigationType, XmNONE).add_window_colors(component);
    Widget form = arguments.create(XmCreateForm, parent, name);

    // The record must exist before create_list, which reads data through it and puts it into the
    // list's user data.
    auto *own = data->xp_list = new xp_list{data};
    xp_keep_record(form, own);
    Widget list = own->list = create_list(form, name, component, {attributes, attributes + n}, own);
    own->label =
        XpCreatePlacedLabel(form, XtParent(list), wstrtoXpString(data->label.c_str()).get(), data->label_position,
                            data->label_font, 2, 2, 0, component->foreground, component->background);

    // The last line doesn't name Control, so Shift extends the selection with or without it.
    // Control alone toggles an item.
    XtOverrideTranslations(list, xp_translations("~s ~c ~m ~a <Btn1Down>: GrabClientFocus() ListBeginSelect()\n"
                                                 "c ~s ~m ~a <Btn1Down>: GrabClientFocus() ListBeginToggle()\n"
                                                 "s ~m ~a <Btn1Down>: GrabClientFocus() ListBeginExtend()"));
    XtOverrideTranslations(list, xp_translations(xp_no_drag));
    XtAddEventHandler(list, KeyPressMask, False, key_pressed, own);
    XtAddEventHandler(list, ButtonPressMask, False, button_pressed, own);
    XtAddEventHandler(list, FocusChangeMask, False, focus_changed, own);
    // Added for all three policies, since XpListSetMode may change the policy later and Motif
    // calls the one that fits.
    for (const char *selection : {XmNextendedSelectionCallback, XmNsingleSelectionCallback, XmNbrowseSelectionCallback})
        XtAddCallback(list, selection, items_selected, own);
    XtAddCallback(list, XmNdefaultActionCallback, item_activated, own);
    return form;
}

int XpListManage(Widget form, ListData *data) {
    // Waiting items go in through list_of before the form is managed, so it appears with its
    // contents.
    Widget list = list_of(data);
    if (!form || !list) return 0;
    XtManageChild(list);
    XtManageChild(form);
    return 1;
}

int XpListUnmanage(Widget form, ListData *data) {
    Widget list = list_of(data);
    if (!form || !list) return 0;
    XtUnmanageChild(form);
    if (xp_get<unsigned char>(list, XmNselectionMode) == XmADD_MODE) XmListSetAddMode(list, False);
    return 1;
}

// Leaves the widgets alone and just cuts the link. The record stays behind, and callbacks that
// still come find data null and report nothing.
int XpListDestroy(Widget, ListData *data) {
    if (data && data->xp_list) data->xp_list->data = nullptr;
    return 1;
}

// --- changes by the program ---

void XpListModify(uif_component *component, Widget form, ListData *data, uif_attr *attributes, int n) {
    if (!data || !data->xp_list) return;
    xp_list &own = *data->xp_list;
    for (uif_attr &given : std::span(attributes, n)) {
        switch (given.id & ~inherited_attribute) {
        case attribute::label:
            Xp_standard_modify(component, own.label, &given, 1);
            break;
        case attribute::sensitive:
            Xp_standard_modify(component, own.label, &given, 1);
            Xp_standard_modify(component, own.list, &given, 1);
            break;
        case attribute::return_widget:
            own.cr_button = attr_value<Widget>(given);
            break;
        default:
            Xp_standard_modify(component, form, &given, 1);
        }
    }
}

int XpListUpdateContents(Widget, ListData *data) {
    if (!data || !data->xp_list) return 0;
    // Many changes in a row cost one refill. The first marks the items as old and postpones the
    // work; further ones see the mark and add nothing. If list_of is called in between, it fills
    // the list and clears the mark, and the postponed call finds nothing left to do.
    const bool is_waiting = std::exchange(data->xp_list->has_old_items, true);
    if (!data->managed)
        list_of(data); // the window takes its size from them
    else if (!is_waiting)
        postpone_work(data->component, [](uif_component *list) { list_of(class_data_of<ListData>(list)); });
    return 1;
}
