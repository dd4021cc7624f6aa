/*
 * Builds the Motif widgets around a graph and turns what the user does into calls of the graph's
 * own actions. An outer form holds the label and an inner form, which holds the scroll bars and a
 * frame with the drawing area. One xp_graph record ties them together: it hangs on the outer form
 * and is also the data of the event handlers and callbacks. Input goes from Motif through these to
 * the graph, and positions come back through XpGraphSetScrollbars. Destroying the widget clears
 * the record's graph pointer, which the handlers test before they act.
 */
#include "uif/xp/graph/graph_widget.h"

#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/component_values.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/placed_label.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"
#include "uif/xp_drawing.h"

#include <Xm/DrawingA.h>
#include <Xm/Form.h>
#include <Xm/Label.h>
#include <Xm/ScrollBar.h>

#include <algorithm>
#include <iterator>
#include <span>
#include <string_view>

// The record is found through the outermost widget, so graph->widget must be what XpGraphCreate
// returned.
xp_graph *xp_graph_of(const uifGraphTop *graph) {
    return graph ? xp_user_data<xp_graph>(graph->widget) : nullptr;
}

// --- what the user does ---

// Brings the window around the area to the front of the application.
static void activate_client(const xp_graph *own) {
    uif_component *const window = own->component->top_window;
    if (window->class_id != component_class::client) return;
    modify_attribute(window, attribute::make_current, 1);
    uif_id_callback(window, reason::activate);
}

static bool is_double_click(xp_graph *own, Time time) {
    const bool is_second = own->has_clicked && xp_is_double_click(own->last_click, time);
    // A pair uses up both clicks, so a quick third click starts a new pair: three clicks make one
    // double click, four make two.
    own->has_clicked = !is_second;
    own->last_click = time;
    return is_second;
}

static void button_used(xp_graph *own, const XButtonEvent &event) {
    uifGraphTop *const graph = own->graph;
    const int x = event.x + graph->horizontal.origin, y = event.y + graph->vertical.origin;
    if (event.type == ButtonPress) {
        // Window and keyboard focus come first, so the selection happens in a window that has
        // already been made current.
        activate_client(own);
        XmProcessTraversal(own->area, XmTRAVERSE_CURRENT);
        // The activate callback may have led to XpGraphDestroy, which clears own->graph. The local
        // copy would not show that, so the record is asked again.
        if (event.button == Button1 && own->graph) _uif_graph_process_select_action(graph, nullptr, x, y);
    } else if (event.button == Button1 && is_double_click(own, event.time)) {
        // Runs on release, so the times compared are those of two releases. No node is given, only
        // the place in graph coordinates; the keys do the reverse and give the current node with
        // the place 0, 0.
        _uif_graph_process_activate_action(graph, nullptr, x, y);
    }
}

// Null for other events, too.
static uifGraphTop *graph_of_key(Widget area, const XEvent *event) {
    // Three steps up from the area: frame, inner form, outer form, where the record hangs. A
    // further widget between them would need a further step here.
    const auto *const own = xp_user_data<xp_graph>(XtParent(XtParent(XtParent(area))));
    // Actions can be bound to any event, but move_by_key reads the key part of it, which only key
    // events have.
    return own && event->type == KeyPress ? own->graph : nullptr;
}

static void activate_by_key(Widget area, XEvent *event, String *, Cardinal *) {
    uifGraphTop *const graph = graph_of_key(area, event);
    if (graph && graph->current) _uif_graph_process_activate_action(graph, graph->current, 0, 0);
}

static void select_by_key(Widget area, XEvent *event, String *, Cardinal *) {
    uifGraphTop *const graph = graph_of_key(area, event);
    if (graph && graph->current) _uif_graph_process_select_action(graph, graph->current, 0, 0);
}

static void move_by_key(Widget area, XEvent *event, String *parameters, Cardinal *count) {
    // The names must be spelt as in the translations of add_keys; a name not found here does
    // nothing.
    static constexpr std::pair<std::string_view, int> moves[] = {
        {"Up", graph_move::up},       {"Down", graph_move::down},      {"Left", graph_move::left},
        {"Right", graph_move::right}, {"PageUp", graph_move::page_up}, {"PageDown", graph_move::page_down},
        {"Home", graph_move::home},   {"End", graph_move::end},
    };
    uifGraphTop *const graph = graph_of_key(area, event);
    if (!graph || *count != 1) return;
    // The translations name no modifiers and so match with Ctrl held too; the state of the event
    // tells the two cases apart.
    for (const auto &[name, move] : moves)
        if (name == parameters[0])
            _uif_graph_process_user_navigate_action(graph, move, event->xkey.state & ControlMask);
}

// In place of Motif's own, with which Return would press the default button of the window.
static void add_keys(Widget area) {
    static XtActionsRec actions[] = {{const_cast<char *>("activate_TR"), activate_by_key},
                                     {const_cast<char *>("select_TR"), select_by_key},
                                     {const_cast<char *>("key_TR"), move_by_key}};
    // The static initializer runs once, so the first graph registers the actions for the whole
    // application, while the translations are set on every area.
    static const bool known = (XtAppAddActions(XpgetAppContext(), actions, XtNumber(actions)), true);
    if (known)
        XtOverrideTranslations(area, xp_translations(":<Key>KP_Enter: activate_TR()\n"
                                                     ":<Key>osfActivate: activate_TR()\n"
                                                     "<Key>Return: activate_TR()\n"
                                                     ":<Key>osfLeft: key_TR(Left)\n"
                                                     ":<Key>osfRight: key_TR(Right)\n"
                                                     ":<Key>osfUp: key_TR(Up)\n"
                                                     ":<Key>osfDown: key_TR(Down)\n"
                                                     ":<Key>osfPageUp: key_TR(PageUp)\n"
                                                     "<Key>Prior: key_TR(PageUp)\n"
                                                     ":<Key>osfPageDown: key_TR(PageDown)\n"
                                                     "<Key>Next: key_TR(PageDown)\n"
                                                     ":<Key>osfBeginLine: key_TR(Home)\n"
                                                     "<Key>Home: key_TR(Home)\n"
                                                     ":<Key>osfEndLine: key_TR(End)\n"
                                                     "<Key>End: key_TR(End)\n"
                                                     ":<Key>osfSelect: select_TR(Select)\n"
                                                     "<Key>space: select_TR(Select)"));
}

static void used(Widget, XtPointer data, XEvent *event, Boolean *) {
    auto *const own = static_cast<xp_graph *>(data);
    // Xt may still deliver events after XpGraphDestroy, since it destroys widgets in a later
    // phase.
    if (!own->graph) return;
    switch (event->type) {
    case ButtonPress:
    case ButtonRelease:
        return button_used(own, event->xbutton);
    case FocusIn:
    case FocusOut:
        // The border is always there and only changes colour. In the colour of the frame it can't
        // be seen, and gaining focus moves nothing.
        xp_set(own->frame, {{XmNborderColor, event->type == FocusIn ? own->highlight : own->frame_background}});
    }
}

// --- the size and what shows ---

static void resized(Widget area, XtPointer data, XtPointer) {
    auto *const own = static_cast<xp_graph *>(data);
    if (!own->graph) return;
    // The view of an axis is the size of the area in pixels. It must be set before the scroll bars
    // are updated, as their range depends on it.
    own->graph->horizontal.view = xp_get<Dimension>(area, XmNwidth);
    own->graph->vertical.view = xp_get<Dimension>(area, XmNheight);
    _uif_graph_update_scrollbars(own->graph, false);
}

// Also of parts that were covered while the contents were moved.
static void exposed(Widget area, XtPointer data, XEvent *event, Boolean *) {
    auto *const own = static_cast<xp_graph *>(data);
    if (!own->graph || (event->type != Expose && event->type != GraphicsExpose)) return;
    // The first exposure opens the way for drawing and takes over the real size, so that the part
    // below is drawn with a valid view. XpGraphUnManage resets the flag, and the same happens when
    // the graph is shown again.
    if (!own->is_exposed) {
        own->is_exposed = true;
        resized(area, data, nullptr);
    }
    const XExposeEvent &part = event->xexpose; // a GraphicsExpose begins alike
    // With an origin of 100, a part at 20 that is 50 wide becomes 120 to 170 in the graph.
    const int left = part.x + own->graph->horizontal.origin, top = part.y + own->graph->vertical.origin;
    _uif_graph_process_expose_action(own->graph, left, top, left + part.width, top + part.height);
}

// The parent must be a form, since these are resources that a form gives its children.
void xp_fill_form(Widget child) {
    xp_set(child, {{XmNtopAttachment, XmATTACH_FORM},
                   {XmNbottomAttachment, XmATTACH_FORM},
                   {XmNleftAttachment, XmATTACH_FORM},
                   {XmNrightAttachment, XmATTACH_FORM}});
}

// --- scroll bars ---

static int scroll_reason_of(int motif_reason) {
    switch (motif_reason) {
    case XmCR_INCREMENT:
        return graph_scroll::increment;
    case XmCR_DECREMENT:
        return graph_scroll::decrement;
    case XmCR_PAGE_INCREMENT:
        return graph_scroll::page_increment;
    case XmCR_PAGE_DECREMENT:
        return graph_scroll::page_decrement;
    }
    // Dragging and a changed value end here, as do jumps to either end.
    return graph_scroll::moved;
}

// A page is a full view, whatever value Motif reports, because the page increment of the bars
// isn't set here. For the rest the distance is the new value less the origin: 130 with an origin
// of 100 gives 30. The result for a page isn't limited to the range of the axis.
int xp_graph_bar_distance(const XmScrollBarCallbackStruct &change, const graph_axis &axis) {
    switch (change.reason) {
    case XmCR_PAGE_DECREMENT:
        return -axis.view;
    case XmCR_PAGE_INCREMENT:
        return axis.view;
    }
    return change.value - axis.origin;
}

static void scrolled(Widget bar, XtPointer data, XtPointer call_data) {
    auto *const own = static_cast<xp_graph *>(data);
    if (!own->graph) return;
    const auto &change = *static_cast<XmScrollBarCallbackStruct *>(call_data);
    // Both bars share this callback, and only the widget tells them apart.
    const bool is_vertical = bar == own->vertical_bar;
    const graph_axis &axis = is_vertical ? own->graph->vertical : own->graph->horizontal;
    const int reason = scroll_reason_of(change.reason), distance = xp_graph_bar_distance(change, axis);
    if (is_vertical)
        _uif_graph_process_v_scroll(own->graph, reason, distance);
    else
        _uif_graph_process_h_scroll(own->graph, reason, distance);
}

// Motif lets the value run up to maximum less slider size, so the slider is added to the largest
// origin. A view of 200 with a largest origin of 500 gives a slider of 200 and a maximum of 700,
// and the value ends at 500. With a largest origin of 50 the slider shrinks to 50 and the maximum
// is 100.
void xp_set_graph_bar(Widget bar, const graph_axis &axis) {
    const bool can_scroll = axis.largest_origin > 0;
    // Motif demands a slider of at least 1, even when there is nothing to scroll.
    const int slider = can_scroll ? std::max(1, std::min(axis.view, axis.largest_origin)) : 1;
    // Set in one go, because Motif checks value, slider and maximum against each other and would
    // complain about a mixture of old and new. The origin must lie between 0 and the largest
    // origin.
    xp_set(bar, {{XmNminimum, 0},
                 {XmNmaximum, axis.largest_origin + slider},
                 {XmNsliderSize, slider},
                 {XmNvalue, axis.origin},
                 {XmNsensitive, can_scroll}});
}

void XpGraphSetScrollbars(const uifGraphTop *graph) {
    const xp_graph *const own = xp_graph_of(graph);
    if (!own) return;
    xp_set_graph_bar(own->vertical_bar, graph->vertical);
    xp_set_graph_bar(own->horizontal_bar, graph->horizontal);
}

// Starts as a bar with nothing to scroll, until XpGraphSetScrollbars gives it a range.
static Widget create_bar(xp_graph *own, const char *name, unsigned char orientation) {
    Widget bar = xp_arguments({{XmNorientation, orientation},
                               {XmNsensitive, False},
                               {XmNmaximum, 1},
                               {XmNsliderSize, 1},
                               {XmNhighlightThickness, 2},
                               {XmNtraversalOn, True}})
                     .create(XmCreateScrollBar, own->form, name);
    // Motif reports a step or a page as a plain change of value when its own callback is missing,
    // and scroll_reason_of could then not tell them apart.
    for (const char *callback : {XmNvalueChangedCallback, XmNdragCallback, XmNincrementCallback, XmNdecrementCallback,
                                 XmNpageIncrementCallback, XmNpageDecrementCallback})
        XtAddCallback(bar, callback, scrolled, own);
    return bar;
}

// --- the widget ---

static void create_area(xp_graph *own) {
    constexpr int first_width = 200, first_height = 300;
    // The border of 2 pixels is what shows the focus; used() changes its colour.
    own->frame = xp_arguments({{XmNmarginWidth, 0},
                               {XmNmarginHeight, 0},
                               {XmNshadowThickness, 0},
                               {XmNborderWidth, 2},
                               {XmNnavigationType, XmNONE}})
                     .add_input_colors(own->component)
                     .create(XmCreateForm, own->form, "da_form");
    own->area = xp_arguments({{XmNwidth, first_width}, {XmNheight, first_height}, {XmNborderWidth, 1}})
                    .add_input_colors(own->component)
                    .create(XmCreateDrawingArea, own->frame, "draw_area");
    xp_fill_form(own->area);
    // Read back from the finished widgets, so these are the colours really in use. The pens are
    // made from them later.
    own->highlight = xp_get<Pixel>(own->frame, XmNhighlightColor);
    own->frame_background = xp_get<Pixel>(own->frame, XmNbackground);
    own->foreground = xp_get<Pixel>(own->area, XmNforeground);
    own->background = xp_get<Pixel>(own->area, XmNbackground);
    xp_set(own->frame, {{XmNborderColor, own->frame_background}});

    add_keys(own->area);
    constexpr EventMask by_user = ButtonPressMask | ButtonReleaseMask | FocusChangeMask;
    XtAddEventHandler(own->area, by_user, False, used, own);
    // True asks for events without a mask as well. GraphicsExpose is one of them, and without it
    // parts that were covered during a copy would stay unpainted after scrolling.
    XtAddEventHandler(own->area, ExposureMask, True, exposed, own);
    XtAddCallback(own->area, XmNresizeCallback, resized, own);
}

// The horizontal bar lies along the bottom and stops short by the width of the vertical one, which
// leaves the corner free. The vertical bar stands on it, and the frame takes the room that
// remains.
static void attach(xp_graph *own) {
    const auto bar_width = xp_get<Dimension>(own->vertical_bar, XmNwidth);
    xp_set(own->horizontal_bar, {{XmNbottomAttachment, XmATTACH_FORM},
                                 {XmNleftAttachment, XmATTACH_FORM},
                                 {XmNrightAttachment, XmATTACH_FORM},
                                 {XmNrightOffset, bar_width}});
    xp_set(own->vertical_bar, {{XmNtopAttachment, XmATTACH_FORM},
                               {XmNrightAttachment, XmATTACH_FORM},
                               {XmNbottomAttachment, XmATTACH_WIDGET},
                               {XmNbottomWidget, own->horizontal_bar}});
    xp_set(own->frame, {{XmNtopAttachment, XmATTACH_FORM},
                        {XmNleftAttachment, XmATTACH_FORM},
                        {XmNbottomAttachment, XmATTACH_WIDGET},
                        {XmNbottomWidget, own->horizontal_bar},
                        {XmNrightAttachment, XmATTACH_WIDGET},
                        {XmNrightWidget, own->vertical_bar}});
}

// The fonts of a label: those that the attributes ask for, or Motif's own.
static XmFontList fonts_for(xp_graph *own, uif_attr *attributes, int n) {
    // The label must have been created before, if there is to be one, since its fonts are the
    // second choice.
    if (XmFontList fonts = XpExtractFontList(attribute::user_font, attributes, n)) return fonts;
    // Without a label, one that is never managed is made just to learn Motif's default fonts.
    Widget probe = own->label ? own->label : XmCreateLabel(own->frame, const_cast<char *>("temp"), nullptr, 0);
    // Copied because the list belongs to the label, and the probe is destroyed right after.
    XmFontList fonts = XmFontListCopy(xp_get<XmFontList>(probe, XmNfontList));
    if (probe != own->label) XtDestroyWidget(probe);
    return fonts;
}

// The order matters: the area comes before the bars are attached to it, the label before fonts_for
// looks at it, and the colours read in create_area before the pens. The outer form is returned
// unmanaged.
Widget XpGraphCreate(Widget parent, const char *name, uif_component *component, uifGraphTop *graph,
                     uif_attr *attributes, int n) {
    auto *const own = new xp_graph{.component = component, .graph = graph};
    const wchar_t *text = nullptr;
    int placement = attribute::label_to_left;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::label) text = attr_value<const wchar_t *>(given);
        // Relies on the placements having consecutive ids from label_above to no_label. If several
        // are given, the last one counts.
        if (given.id >= attribute::label_above && given.id <= attribute::no_label) placement = given.id;
    }
    Widget top = uif_xlate_attrs_to_args(component, attributes, n)
                     .add(XmNnavigationType, XmNONE)
                     .add_window_colors(component)
                     .create(XmCreateForm, parent, ("form-" + std::string(name)).c_str());
    // Must come before any event can arrive, since xp_graph_of and graph_of_key both look for the
    // record on this widget.
    xp_keep_record(top, own);
    own->form = xp_arguments({{XmNnavigationType, XmNONE}})
                    .add_window_colors(component)
                    .create(XmCreateForm, top, "graph_form");
    create_area(own);
    own->vertical_bar = create_bar(own, "vsb", XmVERTICAL);
    own->horizontal_bar = create_bar(own, "hsb", XmHORIZONTAL);
    attach(own);

    // An empty text or no_label gives no label, even if the other attribute asks for one.
    const bool has_label = text && *text && placement != attribute::no_label;
    own->label = XpCreatePlacedLabel(top, own->form, has_label ? wstrtoXpString(text).get() : nullptr, placement,
                                     XpExtractFontList(attribute::label_font, attributes, n), 2, 2, 0,
                                     component->foreground, component->background);
    own->fonts = fonts_for(own, attributes, n);
    xp_make_graph_pens(own);
    // Children come before the forms around them, so a form knows its contents when it is managed
    // itself. The label may be null.
    for (Widget widget : {own->area, own->frame, own->horizontal_bar, own->vertical_bar, own->form, own->label})
        if (widget) XtManageChild(widget);
    return top;
}

int XpGraphModify(uifGraphTop *graph, const uif_attr *attributes, int n) {
    const xp_graph *const own = xp_graph_of(graph);
    if (!own) return 0;
    // Taken by value, because Xp_standard_modify gets a pointer to a single attribute that isn't
    // const.
    for (uif_attr given : std::span(attributes, n)) {
        if (given.id == attribute::label) {
            // A graph created without a label doesn't gain one later; the new text is then
            // dropped.
            if (own->label) xp_set_string(own->label, XmNlabelString, attr_value<const wchar_t *>(given));
        } else if (given.id == attribute::sensitive) {
            // Set on the inner form, which passes it down to the area and both bars; the outer
            // form keeps its own state.
            XtSetSensitive(own->form, given.value != 0);
        } else {
            Xp_standard_modify(own->component, graph->widget, &given, 1);
        }
    }
    return 1;
}

int XpGraphInquire(uifGraphTop *graph, const uif_attr *attributes, int n) {
    const xp_graph *const own = xp_graph_of(graph);
    int answered = 0;
    // Without a record the span is empty, so nothing is answered and 0 is returned.
    for (const uif_attr &asked : std::span(attributes, own ? n : 0)) {
        if (asked.id == attribute::focus_component) {
            // The focus belongs to the drawing area, the widget that carries the key translations,
            // and not to the outer form.
            attr_answer<Widget>(asked, own->area);
            answered = 1;
        } else {
            uif_warning(warning_type::warning, "XpGraphInquire: Unprocessed attribute %%x%x", asked.id);
        }
    }
    // One answered attribute is enough for 1, even if others only brought a warning.
    return answered;
}

int XpGraphManage(Widget widget) {
    return Xp_standard_manage(widget, nullptr);
}

int XpGraphUnManage(Widget widget) {
    // Stops drawing while the graph is hidden. The next exposure allows it again and reads the
    // size anew.
    if (auto *const own = xp_user_data<xp_graph>(widget)) own->is_exposed = false;
    return Xp_standard_unmanage(widget, nullptr);
}

int XpGraphDestroy(Widget widget) {
    if (auto *const own = xp_user_data<xp_graph>(widget)) {
        // Cleared before the widgets go, so that late events and callbacks find no graph and
        // return. The pens are freed here because their display is reached through the area.
        own->graph = nullptr;
        xp_free_graph_pens(own);
    }
    return Xp_standard_destroy(widget, nullptr);
}
