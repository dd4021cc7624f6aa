// The rows of a tree's attribute window are level with the nodes in the graph's area, and move up and down with them.
#include "uif/classes/tree/tree_model.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/rubber_band.h"
#include "uif/xp/graph/graph_widget.h"
#include "uif/xp_tree.h"
#include "uif/xp_windows.h"

#include <Xm/DrawingA.h>
#include <Xm/Form.h>
#include <Xm/PushB.h>
#include <Xm/ScrollBar.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <utility>

constexpr int text_margin = 3;
constexpr int smallest_sash = 5, largest_sash = 95; // percent

struct xp_attribute_window {
    xp_graph *graph = nullptr;
    uifTreeData *tree = nullptr;
    Widget frame = nullptr, area = nullptr, bar = nullptr, sash = nullptr;
    bool is_exposed = false;
    bool is_sash_held = false;
    int sash_target = -1; // in the form; -1 until the mouse moves
};

static xp_attribute_window *window_of(const uifGraphTop *graph) {
    const xp_graph *const own = xp_graph_of(graph);
    return own && graph->tree && graph->tree->has_attributes ? own->attributes : nullptr;
}

static xp_attribute_window *drawable(const uifGraphTop *graph) {
    xp_attribute_window *const own = window_of(graph);
    return own && own->is_exposed && XtIsRealized(own->area) ? own : nullptr;
}

// --- rows ---

static void fill(const xp_attribute_window *own, int x, int y, int width, int height) {
    if (width > 0 && height > 0) XClearArea(XtDisplay(own->area), XtWindow(own->area), x, y, width, height, False);
}

static unsigned char motif_alignment(int justification) {
    return justification == justification::center  ? XmALIGNMENT_CENTER
           : justification == justification::right ? XmALIGNMENT_END
                                                   : XmALIGNMENT_BEGINNING;
}

void XpTreeDrawAttributes(const uifGraphNode *node) {
    const xp_attribute_window *const own = drawable(node->graph);
    if (!own || !own->graph->fonts || !node->is_placed()) return;
    const uifGraphTop *const graph = node->graph;
    const int y = node->y - graph->vertical.origin + text_margin;
    if (y + graph->node_height < 0 || y > graph->vertical.view) return;
    int x = graph->node_width / 4 - own->tree->attributes.origin;
    for (const auto &column : own->tree->columns) {
        if (!column->is_visible) continue;
        const int width = column->width * graph->char_width;
        if (x > own->tree->attributes.view) break;
        const std::wstring &text = _uif_tree_attr_string_get_by_col(node, column.get());
        if (x + width >= 0 && !text.empty()) {
            XRectangle clip{static_cast<short>(x), static_cast<short>(y), static_cast<unsigned short>(width),
                            static_cast<unsigned short>(graph->node_height)};
            XmStringDraw(XtDisplay(own->area), XtWindow(own->area), own->graph->fonts,
                         wstrtoXpString(text.c_str()).get(), own->graph->pen, x, y, width,
                         motif_alignment(column->justification), XmSTRING_DIRECTION_L_TO_R, &clip);
        }
        x += width;
    }
}

void XpTreeEraseAttributes(const uifGraphNode *node) {
    if (const xp_attribute_window *const own = drawable(node->graph); own && node->is_placed())
        fill(own, 0, node->y - node->graph->vertical.origin, own->tree->attributes.view, node->graph->node_height + 1);
}

// --- moving ---

static void repaint(uifTreeData *tree, int x, int y, int width, int height) {
    const xp_attribute_window *const own = drawable(tree->graph);
    if (!own || width <= 0 || height <= 0) return;
    fill(own, x, y, width, height);
    const int top = tree->graph->vertical.origin + y;
    _uif_tree_process_expose_action(tree, top, top + height);
}

void XpTreeExposeAll(uifTreeData *tree) {
    repaint(tree, 0, 0, tree->attributes.view, tree->graph->vertical.view);
}

// Whole rows are drawn again, so a move that uncovers a strip at the side is drawn as a whole.
void XpTreeShift(uifTreeData *tree, int right, int down) {
    const xp_attribute_window *const own = drawable(tree->graph);
    if (!own || tree->graph->is_deferred() || (right == 0 && down == 0)) return;
    const int width = tree->attributes.view, height = tree->graph->vertical.view;
    if (right != 0 || std::abs(down) >= height) return XpTreeExposeAll(tree);
    XCopyArea(XtDisplay(own->area), XtWindow(own->area), XtWindow(own->area), own->graph->pen, 0, std::max(0, -down),
              width, height - std::abs(down), 0, std::max(0, down));
    repaint(tree, 0, down > 0 ? 0 : height + down, width, std::abs(down));
}

void XpTreeSetScrollbar(const uifTreeData *tree) {
    if (const xp_attribute_window *const own = window_of(tree->graph)) xp_set_graph_bar(own->bar, tree->attributes);
}

// --- what happens to it ---

static void resized(Widget area, XtPointer data, XtPointer) {
    const auto *const own = static_cast<xp_attribute_window *>(data);
    if (!own->graph->graph) return;
    own->tree->attributes.view = xp_get<Dimension>(area, XmNwidth);
    _uif_tree_update_scrollbar(own->tree);
}

static void exposed(Widget area, XtPointer data, XEvent *event, Boolean *) {
    auto *const own = static_cast<xp_attribute_window *>(data);
    if (!own->graph->graph || (event->type != Expose && event->type != GraphicsExpose)) return;
    own->is_exposed = true;
    resized(area, data, nullptr);
    repaint(own->tree, 0, event->xexpose.y, own->tree->attributes.view, event->xexpose.height);
}

static void scrolled(Widget, XtPointer data, XtPointer call_data) {
    const auto *const own = static_cast<xp_attribute_window *>(data);
    if (!own->graph->graph) return;
    const auto &change = *static_cast<XmScrollBarCallbackStruct *>(call_data);
    _uif_tree_process_h_scroll(own->tree, xp_graph_bar_distance(change, own->tree->attributes));
}

// --- the sash: a line follows the mouse, and the windows on both sides follow when it is let go ---

static void draw_sash_line(const xp_attribute_window *own) {
    Widget area = XpGetMainClientArea(), form = own->graph->form;
    if (!area || !XtIsRealized(area)) return;
    int left, top;
    Window child;
    XTranslateCoordinates(XtDisplay(form), XtWindow(form), XtWindow(area), 0, 0, &left, &top, &child);
    const auto x = static_cast<short>(left + own->sash_target);
    const int bottom = top + xp_get<Dimension>(form, XmNheight);
    const XPoint line[] = {{x, static_cast<short>(top)}, {x, static_cast<short>(bottom)}};
    XpDrawClientRbPoly(line, 2);
}

static void sash_pressed(Widget, XtPointer data, XtPointer) {
    auto *const own = static_cast<xp_attribute_window *>(data);
    own->is_sash_held = true;
    own->sash_target = -1;
}

static void sash_dragged(Widget sash, XtPointer data, XEvent *event, Boolean *) {
    auto *const own = static_cast<xp_attribute_window *>(data);
    if (event->type != MotionNotify) return;
    if (!own->is_sash_held) {
        uif_warning(warning_type::warning, "In sash_EH but sash_drag_underway = FALSE");
        return;
    }
    const int width = xp_get<Dimension>(own->graph->form, XmNwidth);
    const int x = xp_get<Position>(sash, XmNx) + event->xmotion.x + xp_get<Dimension>(sash, XmNwidth) / 2;
    const int target = std::clamp(x, width * smallest_sash / 100, width * largest_sash / 100);
    if (target == std::exchange(own->sash_target, target)) return;
    draw_sash_line(own);
}

static void sash_released(Widget sash, XtPointer data, XtPointer) {
    auto *const own = static_cast<xp_attribute_window *>(data);
    own->is_sash_held = false;
    if (!own->graph->graph) return;
    if (own->sash_target > 0) {
        XpEndClientRb();
        const int width = xp_get<Dimension>(own->graph->form, XmNwidth);
        const int percent = (own->sash_target + xp_get<Dimension>(sash, XmNwidth) / 2) * 100 / std::max(1, width);
        own->tree->sash_percent = std::clamp(percent, smallest_sash, largest_sash);
        // The form would grow until neither side is smaller than before.
        Widget form = own->graph->form;
        const auto policy = xp_get<unsigned char>(form, XmNresizePolicy);
        xp_set(form, {{XmNresizePolicy, XmRESIZE_NONE}});
        xp_set(sash, {{XmNleftPosition, own->tree->sash_percent}});
        xp_set(form, {{XmNresizePolicy, policy}});
    }
    XmProcessTraversal(own->graph->area, XmTRAVERSE_CURRENT);
}

// --- the widgets ---

static void attach_to(Widget widget, const char *attachment, const char *neighbour, Widget other, const char *offset,
                      int distance) {
    xp_set(widget, {{attachment, XmATTACH_WIDGET}, {neighbour, other}, {offset, distance}});
}

static void attach(const xp_attribute_window *own) {
    const xp_graph *const graph = own->graph;
    const int bar_width = xp_get<Dimension>(graph->vertical_bar, XmNwidth);
    const bool is_center = own->tree->scrollbar == scrollbar_place::center;
    constexpr int beside_sash = 2;
    xp_set(own->sash, {{XmNtopAttachment, XmATTACH_FORM},
                       {XmNbottomAttachment, XmATTACH_FORM},
                       {XmNbottomOffset, is_center ? xp_get<Dimension>(graph->horizontal_bar, XmNheight) : 0},
                       {XmNleftAttachment, XmATTACH_POSITION},
                       {XmNleftPosition, own->tree->sash_percent}});
    xp_set(own->bar, {{XmNbottomAttachment, XmATTACH_FORM}, {XmNrightAttachment, XmATTACH_FORM}});
    xp_set(own->frame, {{XmNtopAttachment, XmATTACH_FORM}, {XmNrightAttachment, XmATTACH_FORM}});
    for (Widget widget : {own->bar, own->frame})
        attach_to(widget, XmNleftAttachment, XmNleftWidget, own->sash, XmNleftOffset, beside_sash);
    attach_to(own->frame, XmNbottomAttachment, XmNbottomWidget, own->bar, XmNbottomOffset, 0);
    attach_to(graph->horizontal_bar, XmNrightAttachment, XmNrightWidget, own->sash, XmNrightOffset, beside_sash);
    switch (own->tree->scrollbar) {
    case scrollbar_place::left:
        xp_set(graph->vertical_bar, {{XmNrightAttachment, XmATTACH_NONE}, {XmNleftAttachment, XmATTACH_FORM}});
        xp_set(graph->horizontal_bar, {{XmNleftOffset, bar_width}, {XmNrightOffset, bar_width}});
        attach_to(graph->frame, XmNleftAttachment, XmNleftWidget, graph->vertical_bar, XmNleftOffset, 0);
        attach_to(graph->frame, XmNrightAttachment, XmNrightWidget, own->sash, XmNrightOffset, beside_sash);
        break;
    case scrollbar_place::center:
        attach_to(graph->vertical_bar, XmNrightAttachment, XmNrightWidget, own->sash, XmNrightOffset, 0);
        xp_set(graph->horizontal_bar, {{XmNrightOffset, bar_width}});
        break;
    default:
        xp_set(own->bar, {{XmNrightOffset, bar_width}});
        attach_to(own->frame, XmNrightAttachment, XmNrightWidget, graph->vertical_bar, XmNrightOffset, 0);
        attach_to(graph->frame, XmNrightAttachment, XmNrightWidget, own->sash, XmNrightOffset, beside_sash);
    }
}

int XpTreeCreateAttributeWindow(uifTreeData *tree) {
    xp_graph *const graph = xp_graph_of(tree->graph);
    if (!graph) return 0;
    const uif_component *const component = graph->component;
    auto *const own = new xp_attribute_window{.graph = graph, .tree = tree};
    graph->attributes = own;
    own->frame = xp_arguments({{XmNmarginWidth, 0},
                               {XmNmarginHeight, 0},
                               {XmNshadowThickness, 0},
                               {XmNborderWidth, 2},
                               {XmNborderColor, graph->frame_background},
                               {XmNresizePolicy, XmRESIZE_NONE},
                               {XmNnavigationType, XmNONE},
                               {XmNtraversalOn, False}})
                     .add_input_colors(component)
                     .create(XmCreateForm, graph->form, "da_form");
    XtAddCallback(
        own->frame, XmNdestroyCallback,
        [](Widget, XtPointer data, XtPointer) {
            const std::unique_ptr<xp_attribute_window> own(static_cast<xp_attribute_window *>(data));
            if (own->is_sash_held) XpEndClientRb();
        },
        own);
    own->area = xp_arguments({{XmNwidth, 200}, {XmNheight, 300}, {XmNborderWidth, 1}, {XmNnavigationType, XmNONE}})
                    .add_input_colors(component)
                    .create(XmCreateDrawingArea, own->frame, "draw_area");
    xp_fill_form(own->area);
    own->bar = xp_arguments({{XmNorientation, XmHORIZONTAL},
                             {XmNsensitive, False},
                             {XmNmaximum, 1},
                             {XmNsliderSize, 1},
                             {XmNincrement, std::max(1, tree->graph->char_width)},
                             {XmNhighlightThickness, 2}})
                   .create(XmCreateScrollBar, graph->form, "att_h_sb");
    own->sash = xp_arguments({{XmNwidth, std::max(1, tree->graph->char_width / 2)},
                              {XmNmarginWidth, 1},
                              {XmNmarginHeight, 0},
                              {XmNshadowThickness, 0},
                              {XmNborderWidth, 1},
                              {XmNnavigationType, XmNONE},
                              {XmNtraversalOn, False},
                              {XmNmultiClick, XmMULTICLICK_DISCARD},
                              {XmNrecomputeSize, False}})
                    .add_input_colors(component)
                    .create(XmCreatePushButton, graph->form, "");
    attach(own);

    for (const char *callback : {XmNvalueChangedCallback, XmNdragCallback, XmNincrementCallback, XmNdecrementCallback,
                                 XmNpageIncrementCallback, XmNpageDecrementCallback})
        XtAddCallback(own->bar, callback, scrolled, own);
    XtAddEventHandler(own->area, ExposureMask, True, exposed, own);
    XtAddCallback(own->area, XmNresizeCallback, resized, own);
    XtAddCallback(own->sash, XmNarmCallback, sash_pressed, own);
    XtAddCallback(own->sash, XmNdisarmCallback, sash_released, own);
    XtAddEventHandler(own->sash, ButtonMotionMask, False, sash_dragged, own);
    for (Widget widget : {own->area, own->frame, own->bar, own->sash})
        XtManageChild(widget);
    return 1;
}
