/*
 * Keeps each node's links in one doubly linked list that mixes links to its children with links to
 * its parents. A link therefore carries two pairs of neighbours, one for each end, and a link from
 * a node to itself uses only the parent's pair. The graph's child order decides where a new link
 * goes in either list, which is why that order is fixed once nodes exist. The draw hook for links
 * is chosen here as well.
 */
#include "base/narrow_strings.h"
#include "uif/classes/graph/graph_model.h"
#include "uif/warning.h"

#include <cstring>

static uifGraphNode *other_end(const uifGraphLink *link, const uifGraphNode *node) {
    return link->parent == node ? link->child : link->parent;
}

// Before the first link whose other end has a greater name.
static uifGraphLink *sorted_place(const uifGraphNode *node, const char *name, bool with_case) {
    // Relies on the list being sorted already. Names that u_strcmp finds equal are told apart by
    // strcmp, and a link with the very same name goes behind those there. By strcmp alone, "Yak"
    // goes before "Zoo", and "bar" behind both.
    for (uifGraphLink *link = node->first_link; link; link = next_link(link, node)) {
        const char *const other = other_end(link, node)->name.c_str();
        const int order = with_case ? 0 : u_strcmp(other, name);
        if (order > 0 || (order == 0 && std::strcmp(other, name) > 0)) return link;
    }
    return nullptr;
}

static uifGraphLink *place_for(const uifGraphNode *node, const uifGraphNode *other) {
    switch (node->graph->order) {
    case child_order::at_start:
        return node->first_link;
    case child_order::alphabetical:
        return sorted_place(node, other->name.c_str(), false);
    case child_order::ascii:
        return sorted_place(node, other->name.c_str(), true);
    }
    // Null stands for the end of the list, in sorted_place as well.
    return nullptr;
}

static void insert_into(uifGraphNode *node, uifGraphLink *link, neighbours<uifGraphLink> &place, uifGraphLink *behind) {
    // Read before anything is changed, as the old neighbour can't be found from behind afterwards.
    // In an empty list both are null, and the link becomes first and last.
    uifGraphLink *const before = behind ? previous_link(behind, node) : node->last_link;
    place = {before, behind};
    (before ? place_of(before, node).next : node->first_link) = link;
    (behind ? place_of(behind, node).previous : node->last_link) = link;
}

static void remove_from(uifGraphNode *node, neighbours<uifGraphLink> &place) {
    const auto [before, behind] = place;
    (before ? place_of(before, node).next : node->first_link) = behind;
    (behind ? place_of(behind, node).previous : node->last_link) = before;
    // Cleared so that the link keeps no pointers into a list it has left.
    place = {};
}

void _uif_graph_insert_link(uifGraphLink *link, uifGraphNode *parent, uifGraphNode *child) {
    uifGraphLink *const behind_in_parent = place_for(parent, child), *const behind_in_child = place_for(child, parent);
    link->parent = parent;
    link->child = child;
    insert_into(parent, link, link->in_parent, behind_in_parent);
    // A link to itself is in the list once but counts as child and parent link, so the list holds
    // child_links + parent_links - self_links entries: with two children, one parent and one self
    // link, 3 + 2 - 1 = 4.
    if (parent == child)
        parent->self_links++;
    else
        insert_into(child, link, link->in_child, behind_in_child);
    parent->child_links++;
    child->parent_links++;
}

void _uif_graph_unlink_link(uifGraphLink *link) {
    uifGraphNode *const parent = link->parent, *const child = link->child;
    // Already taken out, so a second call does nothing.
    if (!parent) return;
    remove_from(parent, link->in_parent);
    if (parent == child)
        parent->self_links--;
    else
        remove_from(child, link->in_child);
    parent->child_links--;
    child->parent_links--;
    // Last, because parent and child tell which pair of neighbours belongs to which list. The link
    // itself isn't freed.
    link->parent = link->child = nullptr;
}

// A parent of many has a child of few: then the child's list is the shorter one.
uifGraphLink *_uif_graph_find_link(uifGraphNode *parent, uifGraphNode *child, const char *name) {
    constexpr int few = 8;
    // With 50 child links on one side and 2 parent links on the other, the child's list is
    // searched. Up to 8 child links the parent's is used without comparing.
    const bool by_child = parent->child_links > few && child->parent_links < parent->child_links;
    const uifGraphNode *const node = by_child ? child : parent;
    // Both ends are checked, since the list also holds links in the other direction. A null name
    // matches whichever link comes first.
    for (uifGraphLink *link = node->first_link; link; link = next_link(link, node))
        if (link->parent == parent && link->child == child && (!name || link->text().name == name)) return link;
    return nullptr;
}

int _uif_graph_set_childorder(uifGraphTop *graph, int order) {
    // Lists sorted one way would be searched for places in another.
    if (graph->nodes.count > 0) {
        uif_warning(warning_type::error, "_uif_graph_set_childorder: Cannot change, there are active nodes");
        return 0;
    }
    if (order < child_order::alphabetical || order > child_order::ascii) {
        uif_warning(warning_type::error, "_uif_graph_set_childorder: Unknown child order flag %d", order);
        return 0;
    }
    graph->order = order;
    return 1;
}

void _uif_graph_set_link_fn(uifGraphTop *graph) {
    if (graph->style == link_style::none) {
        // An empty function instead of null, as the hook is called without a test.
        graph->hooks.draw_link = [](uifGraphTop *, uifGraphLink *, int) {};
        return;
    }
    if (graph->style != link_style::line_and_arrow) graph->style = link_style::line;
    graph->hooks.draw_link = _uif_graph_default_link_redraw;
}
