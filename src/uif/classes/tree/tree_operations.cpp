/*
 * Changes which nodes of a tree exist and show, and keeps the attribute window beside it in step.
 * Deleting, expanding and collapsing go through the graph's functions inside a graph_batch, so
 * that the changes to many nodes are gathered. The attribute window follows the graph's rows
 * vertically, but has a horizontal origin of its own in tree->attributes. Whatever moves that
 * origin also shifts the picture by the same distance and sets the scrollbar.
 */
#include "uif/classes/tree/tree_model.h"
#include "uif/xp_tree.h"

#include <algorithm>
#include <ranges>
#include <utility>

// Climbs from b until it meets a or runs out past the root; a null b gives 0.
int _uif_tree_node_is_ancestor(const uifGraphNode *a, const uifGraphNode *b) {
    while (b && b != a)
        b = _uif_graph_get_first_parent(b);
    return b != nullptr;
}

// The node's own state doesn't count, so the root gives 1.
int _uif_tree_node_ancestors_open(const uifGraphNode *node) {
    while ((node = _uif_graph_get_first_parent(node)))
        if (!node->is_expanded) return 0;
    return 1;
}

void _uif_tree_delete_node(uifTreeData *tree, uifGraphNode *node) {
    uifGraphTop *const graph = tree->graph;
    const bool is_left = graph->current && _uif_tree_node_is_ancestor(node, graph->current);
    // When the current node is among those to go, it has to be left first; if that is refused,
    // nothing is deleted.
    if (is_left && !_uif_graph_leave_node(graph, node)) return;
    const graph_batch batch(graph, _uif_graph_postpone_update);
    // Cleared before the nodes go, so that the tree doesn't keep a pointer to a deleted root.
    if (node == tree->root) tree->root = nullptr;
    for (uifGraphNode *descendant : _uif_graph_descendants(node)) // children before their parents
        _uif_graph_delete_node(graph, descendant);
}

static void show_children(uifGraphNode *node, int visible) {
    // The list also holds the link to the node's own parent, which must not be touched.
    for (uifGraphLink *link = node->first_link; link; link = next_link(link, node))
        if (link->parent == node) _uif_graph_set_node_visible(link->child, visible);
}

void _uif_tree_expand_node(uifTreeData *tree, uifGraphNode *node, int all) {
    const graph_batch batch(tree->graph);
    const std::vector<uifGraphNode *> nodes = all ? _uif_graph_descendants(node) : std::vector{node};
    // The descendants come children first; reversed, each parent is expanded before the nodes
    // below it.
    for (uifGraphNode *expanded : nodes | std::views::reverse) {
        _uif_graph_expand_node(expanded);
        show_children(expanded, 1);
    }
}

// Collapses the whole subtree, not just the node, so expanding it later without all shows one
// level only.
void _uif_tree_collapse_node(uifTreeData *tree, uifGraphNode *node) {
    {
        const graph_batch batch(tree->graph);
        for (uifGraphNode *collapsed : _uif_graph_descendants(node)) {
            if (!collapsed->is_expanded) continue;
            _uif_graph_collapse_node(collapsed);
            show_children(collapsed, 0);
        }
    }
    // The current node may have been hidden with the rest; the collapsed node, which stands for
    // them now, takes its place.
    const uifGraphNode *const current = tree->graph->current;
    if (current && !current->is_visible) _uif_graph_change_current_node(tree->graph, node);
}

// --- the attribute window ---

void _uif_tree_end_batch_update(uifTreeData *tree) {
    // The flag is cleared as it is read, so one batch draws the window once however many rows
    // changed.
    if (!tree->has_attributes || !std::exchange(tree->rows_changed, false)) return;
    _uif_tree_update_scrollbar(tree);
    XpTreeExposeAll(tree);
}

int _uif_tree_process_h_scroll(uifTreeData *tree, int distance) {
    graph_axis &axis = tree->attributes;
    const int before = axis.origin;
    axis.origin = std::clamp(before + distance, 0, axis.largest_origin);
    // Shifts by what the clamp left of the distance: from 90, a distance of 20 with a largest
    // origin of 100 shifts by -10.
    XpTreeShift(tree, before - axis.origin, 0);
    XpTreeSetScrollbar(tree);
    return 1;
}

void _uif_tree_update_scrollbar(uifTreeData *tree) {
    graph_axis &axis = tree->attributes;
    const int before = axis.origin;
    // Fitting may pull the origin back, and the picture has to move along with it.
    _uif_graph_fit(axis);
    XpTreeShift(tree, before - axis.origin, 0);
    XpTreeSetScrollbar(tree);
}

void _uif_tree_process_expose_action(uifTreeData *tree, int y1, int y2) {
    uifGraphTop *const graph = tree->graph;
    const uifGraphNode *node = graph->hooks.top_node(graph);
    if (!node) node = tree->root;
    if (const uifGraphNode *const above = _uif_graph_get_node_above(node)) node = above; // it may still show in part
    // Skips rows that end above y1 or have no place yet, and stops at the first one below y2.
    for (; node && node->y <= y2; node = _uif_graph_get_node_below(node))
        if (node->is_placed() && node->y + graph->node_height >= y1) XpTreeDrawAttributes(node);
}
