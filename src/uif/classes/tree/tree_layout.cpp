// Where the nodes of a tree stand, and the connectors between them. Every visible node has a row of its own below the
// one before it; a connector leads from the left of each child to the column of its parent, and up to the sibling
// before it.
#include "uif/classes/tree/tree_model.h"
#include "uif/warning.h"
#include "uif/xp_graph.h"

#include <algorithm>
#include <utility>

// A node's list holds the links to its children as well as the one from its parent, so this looks
// for the link in which the node is the child. Null for the root.
static uifGraphLink *parent_link(const uifGraphNode *node) {
    uifGraphLink *link = node->first_link;
    while (link && link->child != node)
        link = next_link(link, node);
    return link;
}

// Erases the connector where it stands and marks it to be drawn again. The root has none, so
// nothing happens for it.
void _uif_tree_redraw_connector(const uifGraphNode *node) {
    if (uifGraphLink *const link = parent_link(node)) {
        _uif_graph_erase_link(node->graph, link);
        _uif_graph_set_link_redraw(link);
    }
}

// --- the layout ---

namespace {
// An entry of the stack that lay_out keeps in place of recursion: an expanded node, with the link
// to go on from when the rows below its last child are done.
struct open_parent {
    uifGraphNode *node;
    uifGraphLink *next; // the child to come
    int x;              // of its children
};

// Hidden children count too, so a column doesn't move when one of them is shown or hidden. 0 when
// there are no children.
int widest_child(const uifGraphNode *parent) {
    int widest = 0;
    for (uifGraphLink *link = parent->first_link; link; link = next_link(link, parent))
        if (link->parent == parent) widest = std::max(widest, _uif_graph_width_for_layout(link->child));
    return widest;
}

// Only new_x and new_y are written here; x and y still hold the old place, with which the new one
// is compared.
void place(uifGraphNode *node, int x, int y) {
    node->new_x = x;
    node->new_y = y;
    // A node that stays where it is costs no redraw, so a change low in the tree leaves the rows
    // above it alone.
    if (node->x == x && node->y == y) return;
    _uif_graph_set_node_redraw(node);
    _uif_tree_redraw_connector(node);
    if (const uifGraphNode *const next = _uif_graph_get_next_sibling(node))
        _uif_tree_redraw_connector(next); // it reaches up to this node
}
} // namespace

// Goes through the tree depth first, each parent before its children, and gives every visible node
// the next row. With a node height of 20 and a gap of 10, a row takes 30 and the nodes stand at y
// 5, 35, 65 and so on.
static void lay_out(uifGraphTop *graph) {
    const uifTreeData *const tree = graph->tree;
    if (!tree->root || !tree->root->is_visible) return;
    const int row = graph->node_height + tree->gap;
    int y = graph->node_height / 4;
    std::vector<open_parent> open;
    // y is shared by all levels, so the sibling after a subtree lands below the last row of that
    // subtree. The width matters only for a node whose children follow.
    const auto enter = [&](uifGraphNode *node, int x, int width) {
        place(node, x, y);
        y += row;
        if (!node->is_expanded || node->child_links == 0) return;
        // With a gap of 10 and an indent of 20, the children of a node at x 5 begin at 35. With an
        // indent of 0 and a widest label of 80 they begin at 95.
        open.push_back({node, node->first_link, x + tree->gap + (tree->indent >= 1 ? tree->indent : width)});
    };
    // The root has no siblings, so its own width stands for the widest label of its level.
    enter(tree->root, graph->node_width / 4, _uif_graph_width_for_layout(tree->root));
    while (!open.empty()) {
        // These names refer into the vector. enter may push an entry and move the storage, so none
        // of them may be used after that call.
        auto &[parent, next, x] = open.back();
        uifGraphLink *const link = next;
        if (!link) {
            open.pop_back();
            continue;
        }
        // Has to happen before enter, as the reference may be gone afterwards; without it the
        // parent would come back to the same child for ever.
        next = next_link(link, parent);
        // Passes over the link to the parent's own parent, and over hidden children, which take no
        // row.
        if (link->parent != parent || !link->child->is_visible) continue;
        // Measuring goes through all siblings, so it is done only for a child that may open a
        // level of its own while no indent is set.
        const bool needs_width = tree->indent < 1 && link->child->is_expanded;
        enter(link->child, x, needs_width ? widest_child(parent) : 0);
    }
}

// --- finding nodes by their rows ---

// The last visible child that begins above a place.
static uifGraphNode *last_child_above(const uifGraphNode *node, int y) {
    if (!node->is_expanded) return nullptr;
    // Rows go down in the order of the links, so from the end the first match is the lowest one.
    for (uifGraphLink *link = node->last_link; link; link = previous_link(link, node))
        if (link->parent == node && link->child->is_visible && link->child->y < y) return link->child;
    return nullptr;
}

// The last visible node that begins above a place, or the root.
static uifGraphNode *last_node_above(uifGraphTop *graph, int y) {
    // Everything below a child stands above the next sibling, so one branch per level is enough.
    // With the root at 5, A at 35, its child A1 at 65 and B at 95, a place of 90 leads to A and
    // then to A1. Null when the tree is empty.
    uifGraphNode *node = graph->tree->root;
    while (uifGraphNode *const child = node ? last_child_above(node, y) : nullptr)
        node = child;
    return node;
}

// The first node that begins at or below the upper edge of the view. When even the last node
// begins above that edge, it is the answer itself.
static uifGraphNode *top_node(uifGraphTop *graph) {
    uifGraphNode *const above = last_node_above(graph, graph->vertical.origin);
    if (!above || above->y >= graph->vertical.origin) return above;
    uifGraphNode *const below = _uif_graph_get_node_below(above);
    return below ? below : above;
}

static uifGraphNode *bottom_node(uifGraphTop *graph) {
    // Taking off the height leaves only nodes that fit whole: with an origin of 0, a view of 100
    // and a height of 20, the last one with y below 80. The root comes back even when it doesn't
    // fit.
    return last_node_above(graph, graph->vertical.origin + graph->vertical.view - graph->node_height);
}

// The search by rows leaves one candidate, and the test of the point then rules out places beside
// the node or in the gap under it.
static uifGraphNode *node_at(uifGraphTop *graph, int x, int y) {
    uifGraphNode *const node = last_node_above(graph, y);
    return node && _uif_graph_point_in_node(graph, node, x, y) ? node : nullptr;
}

static void draw_connector(uifGraphTop *graph, const uifGraphNode *node) {
    if (uifGraphLink *const link = parent_link(node)) _uif_graph_draw_link(graph, link);
}

// Connectors that only begin here or pass by belong to the first child of the last node, and to the next siblings of it
// and of the nodes above it.
static void expose(uifGraphTop *graph, int, int y1, int, int y2) {
    uifGraphNode *last = nullptr;
    // Starts with the last row that ends above y1: for y1 100 and a height of 20, one with y up to
    // 80. Rows are in order, so the first one beyond y2 ends the loop.
    for (uifGraphNode *node = last_node_above(graph, y1 - graph->node_height + 1); node && node->y <= y2;
         node = _uif_graph_get_node_below(node)) {
        _uif_graph_draw_node(graph, node);
        draw_connector(graph, node);
        last = node;
    }
    // When the first node already begins below y2, last is still null and neither this step nor
    // the next draws anything.
    if (const uifGraphNode *const child = last && last->is_expanded ? _uif_graph_get_first_child(last) : nullptr)
        draw_connector(graph, child);
    for (const uifGraphNode *node = last; node; node = _uif_graph_get_first_parent(node))
        if (const uifGraphNode *const next = _uif_graph_get_next_sibling(node)) draw_connector(graph, next);
}

// Has to come before the first node. 1 also for the two middle positions, which bring a warning
// and only the layout hook; 0 for an unknown option or a tree that has a root.
int _uif_tree_set_root_position(uifTreeData *tree, int position) {
    constexpr int top_left = 1, middle_left = 2, middle_top = 3;
    if (tree->root) {
        uif_warning(warning_type::error, "_uif_tree_set_root_position: Cannot set root position, Tree contains Nodes");
        return 0;
    }
    graph_hooks &hooks = tree->graph->hooks;
    hooks.lay_out = lay_out;
    if (position == middle_left || position == middle_top) {
        uif_warning(warning_type::warning, "_uif_tree_set_root_position: %s unsupported",
                    position == middle_left ? "MiddleLeft" : "MiddleTop");
        return 1;
    }
    if (position != top_left) {
        uif_warning(warning_type::error, "_uif_tree_set_root_position: Unknown option %d", position);
        return 0;
    }
    // These searches rely on the order of rows that lay_out makes, so they belong together with
    // it.
    hooks.node_at = node_at;
    hooks.expose = expose;
    hooks.top_node = top_node;
    hooks.bottom_node = bottom_node;
    tree->graph->lets_user_navigate = true;
    return 1;
}

// --- connectors ---

namespace {
// The measures that all link styles share, relative to the window's corner.
struct connector {
    int child_x, y; // its end at the child
    int parent_x;
    int top; // right below the parent, or the connector of the sibling before
    int arm; // the size of boxes and arrow heads
    bool has_sibling;
};

// In the window, and no farther outside than 16 bits reach.
bool find_connector(const char *call, const uifGraphTop *graph, const uifGraphLink *link, connector &found) {
    const uifGraphNode *const parent = link->parent, *const child = link->child;
    // Without a place for both ends there is nothing to draw; found is then left as it was, and
    // callers must not read it.
    if (!parent->is_placed() || !child->is_placed()) {
        uif_warning(warning_type::error, "%s: Bad coord <%s> -> <%s>\n", call, parent->name.c_str(),
                    child->name.c_str());
        return false;
    }
    const uifGraphNode *const sibling = _uif_graph_get_previous_sibling(child);
    const int left = graph->horizontal.origin, origin = graph->vertical.origin, height = graph->node_height;
    // A sibling with y -1 has only its new place so far, so that one counts.
    const int sibling_y = sibling ? (sibling->y == -1 ? sibling->new_y : sibling->y) : 0;
    // A short ends at 32767. The margin leaves room to add the arm before draw_points narrows the
    // numbers.
    constexpr int far = 30000;
    found.has_sibling = sibling != nullptr;
    found.arm = std::max(1, graph->char_height / 5);
    found.child_x = std::clamp(child->x - left, -far, far);
    found.parent_x = std::clamp(parent->x + graph->char_width - left, -far, far);
    found.y = std::clamp(child->y + height / 2 - origin, -far, far);
    // With a height of 20 and an origin of 0, a parent at 5 gives 25, its lower edge; a sibling at
    // 35 gives 46, one below the middle of its row, where its own connector runs.
    found.top = std::clamp((sibling ? sibling_y + height / 2 + 1 : parent->y + height) - origin, -far, far);
    return true;
}

// The casts don't check anything, so the places must come from find_connector's clamped values.
void draw_points(const uifGraphTop *graph, std::initializer_list<std::pair<int, int>> places, int draw) {
    std::vector<xp_point> points;
    for (const auto &[x, y] : places)
        points.push_back({static_cast<short>(x), static_cast<short>(y)});
    XpGraphDrawLink(graph, points.data(), static_cast<int>(points.size()), draw);
}

void draw_line(uifGraphTop *graph, uifGraphLink *link, int draw) {
    connector c;
    if (find_connector("_uif_tree_link_redraw", graph, link, c))
        draw_points(graph, {{c.child_x, c.y}, {c.parent_x, c.y}, {c.parent_x, c.top}}, draw);
}

void draw_arrow(uifGraphTop *graph, uifGraphLink *link, int draw) {
    connector c;
    if (!find_connector("_uif_tree_link_arrow_redraw", graph, link, c)) return;
    // The tip stops one short of the child. The points make one unbroken stroke, which is why the
    // tip comes three times: once for each barb and once to go on to the parent's column.
    const int tip = c.child_x - 1, back = tip - c.arm;
    draw_points(graph,
                {{tip, c.y},
                 {back, c.y - c.arm},
                 {tip, c.y},
                 {back, c.y + c.arm},
                 {tip, c.y},
                 {c.parent_x, c.y},
                 {c.parent_x, c.top}},
                draw);
}

void draw_box(uifGraphTop *graph, uifGraphLink *link, int draw) {
    connector c;
    if (!find_connector("_uif_tree_boxlink_redraw", graph, link, c)) return;
    const int right = c.parent_x + c.arm, left = c.parent_x - c.arm;
    // The sibling's box reaches an arm below its middle, so the line must stop lower. With a
    // middle of 45 and an arm of 3 the box ends at 48 and the line at 49.
    const int top = c.has_sibling ? c.top + c.arm : c.top;
    // Goes round the box and then up its right side a second time, to reach the middle of the
    // upper edge without lifting the pen.
    draw_points(graph,
                {{c.child_x, c.y},
                 {right, c.y},
                 {right, c.y + c.arm},
                 {left, c.y + c.arm},
                 {left, c.y - c.arm},
                 {right, c.y - c.arm},
                 {right, c.y},
                 {right, c.y - c.arm},
                 {c.parent_x, c.y - c.arm},
                 {c.parent_x, top}},
                draw);
}
} // namespace

// Any style without a case of its own gets plain lines. For none, the graph's own function settles
// the hook.
void _uif_tree_set_link_style(uifTreeData *tree, int style) {
    tree->graph->style = style;
    graph_hooks &hooks = tree->graph->hooks;
    switch (style) {
    case link_style::none:
        return _uif_graph_set_link_fn(tree->graph);
    case link_style::box:
        hooks.draw_link = draw_box;
        break;
    case link_style::line_and_arrow:
        hooks.draw_link = draw_arrow;
        break;
    default:
        hooks.draw_link = draw_line;
    }
}
