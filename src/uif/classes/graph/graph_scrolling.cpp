/*
 * Moves the visible part of the graph along two axes and keeps each origin between 0 and its
 * largest value. Scroll actions and requests to show a node both end in move_origin() and shift(),
 * and the scrollbars are set afterwards. While drawing is deferred, a scroll is merely noted in
 * has_scrolled. A change of size goes through _uif_graph_fit() instead, which works out the limits
 * again.
 */
#include "uif/classes/graph/graph_model.h"
#include "uif/xp_graph.h"

#include <algorithm>
#include <utility>

static int move_origin(graph_axis &axis, int distance) {
    // The result is how far the picture moves, opposite to the origin and after clamping: from
    // origin 90 with a limit of 100, a distance of 30 gives origin 100 and returns -10.
    const int before = axis.origin;
    axis.origin = std::clamp(before + distance, 0, axis.largest_origin);
    return before - axis.origin;
}

static void shift(uifGraphTop *graph, int right, int down) {
    if (!graph->is_deferred())
        XpGraphShift(graph, right, down);
    else if (right != 0 || down != 0)
        graph->has_scrolled = true;
}

int _uif_graph_process_h_scroll(uifGraphTop *graph, int, int distance) {
    shift(graph, move_origin(graph->horizontal, distance), 0);
    XpGraphSetScrollbars(graph);
    return 1;
}

int _uif_graph_process_v_scroll(uifGraphTop *graph, int reason, int distance) {
    _uif_graph_catch_up(graph);
    // A step shows the next node whole.
    const bool up = reason == graph_scroll::decrement, down = reason == graph_scroll::increment;
    const uifGraphNode *const edge = up     ? graph->hooks.top_node(graph)
                                     : down ? graph->hooks.bottom_node(graph)
                                            : nullptr;
    if (edge) {
        // At the end of the graph the edge node itself is brought fully into view. The nested call
        // scrolls with the reason "moved", so it doesn't come back to this branch.
        const uifGraphNode *const next = up ? _uif_graph_get_node_above(edge) : _uif_graph_get_node_below(edge);
        _uif_graph_scroll_node_visible(graph, next ? next : edge, false, true);
        return 1;
    }
    shift(graph, 0, move_origin(graph->vertical, distance));
    XpGraphSetScrollbars(graph);
    return 1;
}

// How far the axis has to move so that a node shows, with a little room before or behind it.
static int distance_into_view(const graph_axis &axis, int begin, int end, int before, int behind) {
    if (begin < axis.origin) return begin - axis.origin - before;
    // With origin 100 and view 200, a node that ends at 320 with 5 behind it needs 320 + 5 - 100 -
    // 200 = 25.
    if (end > axis.origin + axis.view) return end + behind - axis.origin - axis.view;
    return 0;
}

void _uif_graph_scroll_node_visible(uifGraphTop *graph, const uifGraphNode *node, bool horizontally, bool vertically) {
    _uif_graph_catch_up(graph);
    const int width = graph->node_width, height = graph->node_height;
    if (horizontally)
        if (const int distance =
                distance_into_view(graph->horizontal, node->x, node->x + node->width, width / 4, width / 4))
            _uif_graph_process_h_scroll(graph, graph_scroll::moved, distance);
    if (vertically)
        if (const int distance =
                distance_into_view(graph->vertical, node->y, node->y + height, height / 4 - 1, height / 4))
            _uif_graph_process_v_scroll(graph, graph_scroll::moved, distance);
}

void _uif_graph_show_current(uifGraphTop *graph) {
    // Showing is put off while a layout is pending or the view is lower than one node.
    graph->must_show_current = graph->layout_pending || graph->vertical.view < graph->node_height;
    if (!graph->must_show_current && graph->current && graph->current->is_visible)
        _uif_graph_scroll_node_visible(graph, graph->current, true, true);
}

void _uif_graph_fit(graph_axis &axis) {
    const int growth = axis.view - std::exchange(axis.previous_view, axis.view);
    // Keeps the far edge in place when the view grows: origin 80 with a view growing from 100 to
    // 150 becomes 30, and both end at 180.
    if (growth > 0 && growth < axis.origin) axis.origin -= growth;
    axis.largest_origin = std::max(0, axis.extent - axis.view);
    axis.origin = std::min(axis.origin, axis.largest_origin);
}

int _uif_graph_update_scrollbars(uifGraphTop *graph, bool redraw) {
    // Remembered so that the graph is exposed without a redraw request just when fitting moved an
    // origin.
    const int left = graph->horizontal.origin, top = graph->vertical.origin;
    _uif_graph_fit(graph->horizontal);
    _uif_graph_fit(graph->vertical);
    XpGraphSetScrollbars(graph);
    if (redraw || left != graph->horizontal.origin || top != graph->vertical.origin) XpGraphExposeAll(graph);
    return 1;
}
