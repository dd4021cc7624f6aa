/*
 * Draws the nodes and links of a graph in two stages: changes put them into queues, and the end of
 * a batch lays out if needed, draws, and then brings the extent and scrollbars up to date. A
 * layout writes new_x and new_y, while x and y tell where a node was last drawn until it has been
 * erased there. Erased places are gathered in one rectangle, from which the nodes and links to
 * draw again are found. What can differ between kinds of graph goes through the graph's hooks, and
 * the last function fills in the default ones.
 */
#include "uif/classes/graph/graph_model.h"

#include "uif/components/postponed_work.h"
#include "uif/graph_calls.h"
#include "uif/warning.h"
#include "uif/xp_graph.h"

#include <algorithm>
#include <utility>

// --- what stands where ---

int _uif_graph_point_in_node(const uifGraphTop *graph, const uifGraphNode *node, int x, int y) {
    // The border doesn't count: a node at x 10 with width 20 is hit from 11 to 29. The height
    // comes from the graph, since nodes share one, while each has its own width.
    return x > node->x && x < node->x + node->width && y > node->y && y < node->y + graph->node_height;
}

// Unlike the test for a point, this one counts edges that merely touch. The corners have to come
// sorted, x1 <= x2 and y1 <= y2.
int _uif_graph_node_in_rect(const uifGraphTop *graph, const uifGraphNode *node, int x1, int y1, int x2, int y2) {
    return node->x <= x2 && node->x + node->width >= x1 && node->y <= y2 && node->y + graph->node_height >= y1;
}

// In a tree, left and right are both the node's own x, so the horizontal test holds anyway and
// only the rows in view decide.
int _uif_graph_node_on_screen(const uifGraphTop *graph, const uifGraphNode *node) {
    const graph_axis &h = graph->horizontal, &v = graph->vertical;
    // Trees draw attributes beside their nodes, also of those that stand further left or right.
    const int left = graph->tree ? node->x : h.origin, right = graph->tree ? node->x : h.origin + h.view;
    return node->is_visible && _uif_graph_node_in_rect(graph, node, left, v.origin, right, v.origin + v.view);
}

// An expanded node gets no mark, nor does one without child links, or any node while the mark is
// empty.
int _uif_graph_display_child_indication(const uifGraphTop *graph, const uifGraphNode *node) {
    return graph->marks_children && !graph->children_mark.empty() && node->child_links > 0 && !node->is_expanded;
}

// --- the extent ---

static void take_in(uifGraphTop *graph, int x, int y, int width) {
    // A quarter of the graph's node width is kept free at the right, and likewise below. With a
    // node_width of 80, a node at x 100 that is 60 wide needs 100 + 60 + 20 = 180. The extent only
    // grows here; find_extent is what makes it smaller.
    const int right = x + width + graph->node_width / 4;
    const int bottom = y + graph->node_height + graph->node_height / 4;
    if (right > graph->horizontal.extent) graph->horizontal.extent = right, graph->extent_changed = true;
    if (bottom > graph->vertical.extent) graph->vertical.extent = bottom, graph->extent_changed = true;
}

void _uif_graph_grow_extent(uifGraphTop *graph, const uifGraphNode *node) {
    take_in(graph, node->x, node->y, node->width);
}

// A node at the edge leaves: the extent is looked for when the drawing is complete.
static void node_leaves(uifGraphTop *graph, const uifGraphNode *node) {
    const int right = node->x + node->width + graph->node_width / 4;
    const int bottom = node->y + graph->node_height + graph->node_height / 4;
    // The same sums as in take_in, so a node that reaches the extent is one that may have set it.
    // Nodes further inside can leave without a new search.
    if (right >= graph->horizontal.extent || bottom >= graph->vertical.extent) graph->extent_stale = true;
}

// Goes through the nodes only if one at the edge has left. It measures by new_x and new_y, where
// the nodes are going to stand, and leaves out those without a place (-1).
static void find_extent(uifGraphTop *graph) {
    if (!std::exchange(graph->extent_stale, false)) return;
    graph->horizontal.extent = graph->vertical.extent = 0;
    for (const uifGraphNode *node : graph->nodes)
        if (node->is_visible && node->new_x != -1) take_in(graph, node->new_x, node->new_y, node->width);
    // Set even if the extent only shrank, which take_in can't tell after the reset to 0, so that
    // the scrollbars follow.
    graph->extent_changed = true;
}

// --- queues ---

void _uif_graph_set_node_redraw(uifGraphNode *node) {
    // The flag keeps a node from being appended twice, which would break the links of the queue.
    // It is reset when draw_queues takes the node out.
    if (std::exchange(node->is_queued, true)) return;
    node->graph->node_queue.append(node);
}

void _uif_graph_set_link_redraw(uifGraphLink *link) {
    if (std::exchange(link->is_queued, true)) return;
    link->parent->graph->link_queue.append(link);
}

void _uif_graph_draw_node(uifGraphTop *graph, uifGraphNode *node) {
    // Nothing is drawn by this function itself: the node is queued, and draw_queues does the work.
    const graph_batch batch(graph);
    _uif_graph_set_node_redraw(node);
}

void _uif_graph_draw_link(uifGraphTop *graph, uifGraphLink *link) {
    const graph_batch batch(graph);
    _uif_graph_set_link_redraw(link);
}

static graph_area area_of(const uifGraphTop *graph, const uifGraphNode *node) {
    return {node->x, node->y, node->x + node->width, node->y + graph->node_height};
}

// The box around both ends. A straight line between the two nodes lies inside it.
static graph_area area_of(const uifGraphTop *graph, const uifGraphLink *link) {
    graph_area area = area_of(graph, link->parent);
    area.add(area_of(graph, link->child));
    return area;
}

// The hook works out the line from where both nodes stand, so this has to run while they have the
// positions and widths the link was drawn with. A link that isn't drawn is passed over, which
// makes a second call harmless.
void _uif_graph_erase_link(uifGraphTop *graph, uifGraphLink *link) {
    if (!std::exchange(link->is_drawn, false)) return;
    graph->hooks.draw_link(graph, link, 0);
    graph->erased.add(area_of(graph, link));
}

// Before their node moves or gets another width, for they are erased where they were drawn.
static void redraw_links(uifGraphTop *graph, const uifGraphNode *node) {
    for (uifGraphLink *link = node->first_link; link; link = next_link(link, node)) {
        _uif_graph_erase_link(graph, link);
        _uif_graph_set_link_redraw(link);
    }
}

static void erase_node(uifGraphTop *graph, uifGraphNode *node) {
    if (!node->is_placed()) return;
    if (_uif_graph_node_on_screen(graph, node)) XpGraphEraseNode(node);
    // Added also for a node outside the view; queue_what_is_hurt compares the sum with the view
    // later.
    graph->erased.add(area_of(graph, node));
    node_leaves(graph, node);
}

// Needs a node that is still visible, so it has to be called before the node is hidden. Links go
// first, as they can't be located once x and y are -1, the mark for a node without a place.
void _uif_graph_erase_node_and_links(uifGraphTop *graph, uifGraphNode *node) {
    if (!node->is_visible) return;
    for (uifGraphLink *link = node->first_link; link; link = next_link(link, node))
        _uif_graph_erase_link(graph, link);
    erase_node(graph, node);
    node->x = node->y = -1;
}

// Links lie on top of the nodes. A node that is drawn hides parts of those that cross it, so they are drawn again, too.
static void queue_area(uifGraphTop *graph, graph_area area) {
    // Nodes are compared with the area first asked for, not with the growing one, or each node
    // found could pull in its neighbours. Links are compared with the grown area, since every node
    // drawn again may cover links beyond the first one.
    const graph_area asked = area;
    for (uifGraphNode *node : graph->nodes) {
        const graph_area place = area_of(graph, node);
        if (!node->is_visible || !node->is_placed() || !place.meets(asked)) continue;
        _uif_graph_set_node_redraw(node);
        area.add(place);
    }
    if (graph->link_count == 0) return;
    for (uifGraphNode *node : graph->nodes)
        for (uifGraphLink *link = node->first_link; link; link = next_link(link, node))
            if (link->parent == node &&
                graph->hooks.is_link_in(graph, link, area.left, area.top, area.right, area.bottom))
                _uif_graph_set_link_redraw(link);
}

// What was erased, or hidden by a node that is about to be drawn. The rows of trees don't cross their connectors.
static void queue_what_is_hurt(uifGraphTop *graph) {
    // Taken and emptied in one go, also for trees, so that old areas don't pile up until the next
    // drawing.
    graph_area hurt = std::exchange(graph->erased, {});
    if (graph->tree) return;
    // Without links a node that is about to be drawn hides none, so only what was erased counts.
    if (graph->link_count > 0)
        for (const uifGraphNode *node : graph->node_queue)
            if (node->is_visible && node->is_placed()) hurt.add(area_of(graph, node));
    const graph_axis &h = graph->horizontal, &v = graph->vertical;
    if (hurt.meets({h.origin, v.origin, h.origin + h.view, v.origin + v.view})) queue_area(graph, hurt);
}

static void draw_link(uifGraphTop *graph, uifGraphLink *link) {
    if (!link->is_visible || !link->parent->is_visible || !link->child->is_visible) return;
    graph->hooks.draw_link(graph, link, 1);
    link->is_drawn = true;
}

// Nodes come before links, or they would paint over the lines. The flag is cleared before the hook
// runs, so a hook may queue its node again, and the loops go on until the queues are empty.
static void draw_queues(uifGraphTop *graph) {
    queue_what_is_hurt(graph);
    while (uifGraphNode *node = graph->node_queue.last) {
        graph->node_queue.remove(node);
        node->is_queued = false;
        graph->hooks.draw_node(graph, node);
    }
    while (uifGraphLink *link = graph->link_queue.last) {
        graph->link_queue.remove(link);
        link->is_queued = false;
        draw_link(graph, link);
    }
}

// Nodes that move are erased first, so that none wipes out what stands at its old place by then.
void _uif_graph_geom_change(uifGraphTop *graph) {
    // While drawing is put off, many changes lead to a single layout, which
    // _uif_graph_end_batch_update starts later.
    if (graph->is_deferred()) {
        graph->layout_pending = true;
        return;
    }
    graph->layout_pending = false;
    graph->hooks.lay_out(graph);
    for (uifGraphNode *node : graph->node_queue) {
        if (!node->is_visible || (node->new_x == node->x && node->new_y == node->y)) continue;
        // Links have to be erased before x and y change. If the other end moves later in this
        // loop, the link is no longer drawn and isn't erased a second time from a wrong place.
        redraw_links(graph, node); // also to those that stay
        erase_node(graph, node);
        node->x = node->new_x;
        node->y = node->new_y;
    }
    draw_queues(graph);
}

// The order matters: layout and drawing settle the places, find_extent needs them, the scrollbars
// need the extent, and the current node is shown after that. The batch_ended hook sees the
// finished state.
void _uif_graph_end_batch_update(uifGraphTop *graph) {
    if (graph->batch_depth > 0) graph->batch_depth--;
    if (graph->is_deferred()) return;
    if (graph->layout_pending)
        _uif_graph_geom_change(graph);
    else
        draw_queues(graph);
    find_extent(graph);
    const bool has_scrolled = std::exchange(graph->has_scrolled, false);
    if (std::exchange(graph->extent_changed, false) || has_scrolled) _uif_graph_update_scrollbars(graph, has_scrolled);
    if (graph->must_show_current) _uif_graph_show_current(graph);
    graph->hooks.batch_ended(graph);
}

void _uif_graph_postpone_update(uifGraphTop *graph) {
    // Without a component there is nothing to hang the work on, so the batch ends at once.
    if (!graph->component) return _uif_graph_end_batch_update(graph);
    if (graph->batch_depth > 0) graph->batch_depth--;
    if (graph->is_deferred()) return;
    graph->is_waiting = true;
    // The graph isn't handed over but looked up again from the component, because it may have been
    // destroyed by the time the work runs.
    postpone_work(graph->component, [](uif_component *component) {
        if (uifGraphTop *const graph = uif_graph_of(component)) _uif_graph_catch_up(graph);
    });
}

void _uif_graph_catch_up(uifGraphTop *graph) {
    // The batch object lives for this statement alone, so it begins and ends at once. With the
    // flag already cleared, a second call does nothing.
    if (std::exchange(graph->is_waiting, false)) const graph_batch all_that_waited(graph);
}

// --- widths ---

// An old label goes while its width is known.
static void measure(uifGraphNode *node) {
    if (std::exchange(node->is_measured, true) && !node->has_new_label) return;
    if (std::exchange(node->has_new_label, false)) erase_node(node->graph, node);
    node->width = XpGraphGetNodeWidth(node);
}

int _uif_graph_width_for_layout(uifGraphNode *node) {
    // Asked before measure, which clears the flag; afterwards a node with a new label couldn't be
    // told from the others and wouldn't be queued.
    if (node->has_new_label) _uif_graph_set_node_redraw(node);
    measure(node);
    return node->width;
}

// --- how a Graph does it ---

void _uif_graph_default_node_redraw(uifGraphTop *graph, uifGraphNode *node) {
    if (!node->is_visible) return;
    measure(node);
    if (node->new_x != node->x || node->new_y != node->y) {
        if (node->is_placed()) _uif_graph_erase_node_and_links(graph, node);
        node->x = node->new_x;
        node->y = node->new_y;
    }
    if (!node->is_placed()) return;
    if (_uif_graph_node_on_screen(graph, node)) XpGraphDrawNode(node);
    // Also for nodes outside the view, or the scrollbars wouldn't reach them.
    _uif_graph_grow_extent(graph, node);
}

namespace {
struct place {
    int x, y;
};
struct line {
    place from, to;
};

// Between the sides, or else the tops and bottoms, that face each other. False when the nodes overlap.
bool connect(const uifGraphNode *a, const uifGraphNode *b, int height, line &line) {
    // Sides come first, so nodes that are apart both ways are joined left to right. With height
    // 20, a at (10, 10) 40 wide and b at (100, 50) give (50, 20) to (100, 60). The line starts at
    // the left or upper node, whichever of the two is the parent.
    if (a->x + a->width < b->x)
        line = {{a->x + a->width, a->y + height / 2}, {b->x, b->y + height / 2}};
    else if (b->x + b->width < a->x)
        line = {{b->x + b->width, b->y + height / 2}, {a->x, a->y + height / 2}};
    else if (a->y + height < b->y)
        line = {{a->x + a->width / 2, a->y + height}, {b->x + b->width / 2, b->y}};
    else if (b->y + height < a->y)
        line = {{b->x + b->width / 2, b->y + height}, {a->x + a->width / 2, a->y}};
    else
        return false;
    return true;
}

// X takes 16 bits a coordinate: what reaches far outside the view is cut off along the line. What reaches less far
// isn't, for a cut shifts the line by parts of a pixel, and it would be erased or scrolled beside where it was drawn.
bool clip(line &line, int width, int height) {
    constexpr double margin = 15000;
    double t0 = 0, t1 = 1;
    const double dx = line.to.x - line.from.x, dy = line.to.y - line.from.y;
    const double edges[][2] = {{-dx, line.from.x + margin},
                               {dx, width + margin - line.from.x},
                               {-dy, line.from.y + margin},
                               {dy, height + margin - line.from.y}};
    for (const auto &[slope, distance] : edges) {
        // The line runs parallel to this edge and lies beyond it; there is no slope to divide by.
        if (slope == 0 && distance < 0) return false;
        if (slope < 0) t0 = std::max(t0, distance / slope);
        if (slope > 0) t1 = std::min(t1, distance / slope);
    }
    if (t0 > t1) return false;
    const place from = line.from;
    // With t0 at 0 and t1 at 1 both ends come out exactly as they went in, which is what keeps
    // uncut lines in place.
    line.from = {from.x + static_cast<int>(t0 * dx), from.y + static_cast<int>(t0 * dy)};
    line.to = {from.x + static_cast<int>(t1 * dx), from.y + static_cast<int>(t1 * dy)};
    return true;
}
} // namespace

void _uif_graph_default_link_redraw(uifGraphTop *graph, uifGraphLink *link, int draw) {
    line line;
    if (!link->parent->is_placed() || !link->child->is_placed()) return;
    // A link from a node to itself ends up here too, as a node overlaps itself.
    if (!connect(link->parent, link->child, graph->node_height, line)) {
        if (link->parent == link->child)
            uif_warning(warning_type::warning, "_uif_graph_default_link_redraw: Parent & child are same Node (%s)",
                        link->parent->name.c_str());
        else
            uif_warning(warning_type::warning, "_uif_graph_default_link_redraw: Nodes overlap");
        return;
    }
    // From places in the drawing to places in the view: with the origin at 600, an x of 700
    // becomes 100. It has to come before clip, whose limits are those of the view.
    const int left = graph->horizontal.origin, top = graph->vertical.origin;
    for (place *end : {&line.from, &line.to})
        *end = {end->x - left, end->y - top};
    if (!clip(line, graph->horizontal.view, graph->vertical.view)) return;
    const xp_point points[] = {{static_cast<short>(line.from.x), static_cast<short>(line.from.y)},
                               {static_cast<short>(line.to.x), static_cast<short>(line.to.y)}};
    XpGraphDrawLink(graph, points, 2, draw);
}

// Columns of 20 nodes, from the left to the right.
static void lay_out_in_columns(uifGraphTop *graph) {
    // With a node height of 20 the rows start at 5, 30, 55 and so on. With a node width of 80 and
    // a widest node of 120, the column at x 20 is followed by one at 20 + 20 + 120 = 160.
    // Invisible nodes take no place.
    constexpr int most_in_column = 20;
    const int width = graph->node_width, height = graph->node_height;
    int x = width / 4, y = height / 4, in_column = 0, widest = 0;
    for (uifGraphNode *node : graph->nodes) {
        if (!node->is_visible) continue;
        if (node->x != x || node->y != y || node->has_new_label) {
            node->new_x = x;
            node->new_y = y;
            _uif_graph_set_node_redraw(node);
            redraw_links(graph, node);
        }
        // After redraw_links, for measuring can change the width from which the old lines are
        // worked out. Nodes that stay are measured as well, since each counts for the widest.
        widest = std::max(widest, _uif_graph_width_for_layout(node));
        if (++in_column == most_in_column) {
            x += width / 4 + widest;
            y = height / 4;
            in_column = widest = 0;
        } else {
            y += height + height / 4;
        }
    }
}

static uifGraphNode *find_node_at(uifGraphTop *graph, int x, int y) {
    // Where nodes overlap, the one that comes first in the graph's list is found.
    for (uifGraphNode *node : graph->nodes)
        if (node->is_visible && _uif_graph_point_in_node(graph, node, x, y)) return node;
    return nullptr;
}

// Compares the box around both nodes, not the line itself. A link that only passes near is
// therefore drawn again, but none that crosses is missed.
static int meets_link(uifGraphTop *graph, uifGraphLink *link, int x1, int y1, int x2, int y2) {
    const uifGraphNode *const a = link->parent, *const b = link->child;
    return std::min(a->x, b->x) <= x2 && std::max(a->x + a->width, b->x + b->width) >= x1 &&
           std::min(a->y, b->y) <= y2 && std::max(a->y, b->y) + graph->node_height >= y1;
}

static void expose(uifGraphTop *graph, int x1, int y1, int x2, int y2) {
    queue_area(graph, {x1, y1, x2, y2});
}

void _uif_graph_process_expose_action(uifGraphTop *graph, int x1, int y1, int x2, int y2) {
    const graph_batch batch(graph);
    graph->hooks.expose(graph, x1, y1, x2, y2);
}

void _uif_graph_install_default_hooks(uifGraphTop *graph) {
    // All hooks are replaced, draw_link among them, so a link style has to be applied after this,
    // not before.
    graph->hooks = {
        .draw_node = _uif_graph_default_node_redraw,
        .draw_link = _uif_graph_default_link_redraw,
        .lay_out = lay_out_in_columns,
        .node_at = find_node_at,
        .link_at = [](uifGraphTop *, int, int) -> uifGraphLink * { return nullptr; },
        .is_link_in = meets_link,
        .label_changed =
            [](uifGraphNode *node) {
                node->has_new_label = true;
                _uif_graph_geom_change(node->graph); // other nodes stand behind the widest label
            },
        .expose = expose,
        .top_node = [](uifGraphTop *) -> uifGraphNode * { return nullptr; },
        .bottom_node = [](uifGraphTop *) -> uifGraphNode * { return nullptr; },
        .free_tree_data = nullptr,
        .batch_ended = [](uifGraphTop *) {},
    };
}
