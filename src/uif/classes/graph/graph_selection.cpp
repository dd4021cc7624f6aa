/*
 * Keeps the selected nodes and links and the current node of a graph, and turns the user's keys
 * and clicks into changes of them. User actions find a target through the hooks or by walking the
 * links, then select it or make it current, and the application is told through a callback.
 * Selecting a node makes it current, and under the single policy making a node current selects it,
 * so these two functions call each other and rely on the order in which they set their state. The
 * walks treat the graph as a tree, following the first parent of a node.
 */
#include "base/growable_array.h"
#include "uif/callbacks.h"
#include "uif/classes/graph/graph_model.h"
#include "uif/graph_calls.h"
#include "uif/warning.h"

#include <algorithm>
#include <utility>

// --- selections ---

static void add_node_select(uifGraphTop *graph, uifGraphNode *node) {
    graph->selected_nodes.append(node);
    node->is_selected = true;
}

// List and flag must change together, since other code trusts the flag to tell whether the node is
// in the list. Drawing is left to the caller.
void _uif_graph_remove_node_select(uifGraphTop *graph, uifGraphNode *node) {
    graph->selected_nodes.remove(node);
    node->is_selected = false;
}

void _uif_graph_remove_link_select(uifGraphTop *graph, uifGraphLink *link) {
    graph->selected_links.remove(link);
    link->is_selected = false;
}

int _uif_graph_unselect_all_nodes(uifGraphTop *graph) {
    while (uifGraphNode *node = graph->selected_nodes.first) {
        // The node leaves the selection before it is drawn, so that it is drawn as unselected and
        // the loop gets a new first node.
        _uif_graph_remove_node_select(graph, node);
        _uif_graph_draw_node(graph, node);
    }
    return 1;
}

static void unselect_all_links(uifGraphTop *graph) {
    while (uifGraphLink *link = graph->selected_links.first)
        _uif_graph_remove_link_select(graph, link);
}

int _uif_graph_set_selpol(uifGraphTop *graph, int policy) {
    // The check relies on "multiple" being the lowest policy and "none" the highest.
    if (policy < graph_policy::multiple || policy > graph_policy::none) {
        uif_warning(warning_type::error, "_uif_graph_set_selpol: Unknown policy flag %d", policy);
        return 0;
    }
    // The new policy is stored before anything else happens, because the selection of the current
    // node below is judged by it. Setting the same policy again keeps the selection.
    if (std::exchange(graph->policy, policy) != policy) {
        _uif_graph_unselect_all_nodes(graph);
        unselect_all_links(graph);
    }
    if (policy == graph_policy::single && graph->current && !graph->current->is_selected)
        _uif_graph_select_node(graph, graph->current, 1);
    return 1;
}

// Returns 0, with nothing changed, when the policy forbids the change. Otherwise the node becomes
// current if it is visible, even when it is being unselected or already was in the wanted state.
int _uif_graph_select_node(uifGraphTop *graph, uifGraphNode *node, int on) {
    const bool changes = node->is_selected != (on != 0);
    if (changes && !on) {
        if (graph->policy == graph_policy::single) {
            uif_warning(warning_type::warning, "Cannot unselect current Node in single selection mode");
            return 0;
        }
        _uif_graph_remove_node_select(graph, node);
    } else if (changes) {
        if (graph->policy == graph_policy::none) {
            uif_warning(warning_type::warning, "Selection disabled");
            return 0;
        }
        if (graph->policy == graph_policy::single) _uif_graph_unselect_all_nodes(graph);
        add_node_select(graph, node);
    }
    // Has to follow the change of selection: under the single policy, a current node that isn't
    // selected yet would be selected as if by the user, with a callback to the application.
    _uif_graph_change_current_node(graph, node);
    if (changes) _uif_graph_draw_node(graph, node);
    return 1;
}

void _uif_graph_change_selection(uifGraphTop *graph, const std::vector<uifGraphNode *> &nodes) {
    // Collected first, because unselecting takes nodes out of the list being walked. With A and B
    // selected and B and C wanted, A leaves, C joins and B isn't touched.
    std::vector<uifGraphNode *> leaving;
    for (uifGraphNode *node : graph->selected_nodes)
        if (std::ranges::find(nodes, node) == nodes.end()) leaving.push_back(node);
    if (graph->policy != graph_policy::single) // there, each node leaves for the next one
        for (uifGraphNode *node : leaving)
            _uif_graph_select_node(graph, node, 0);
    for (uifGraphNode *node : nodes)
        if (!node->is_selected) _uif_graph_select_node(graph, node, 1);
}

// Unlike nodes, links are selected without regard to the policy, and the current node stays as it
// is.
int _uif_graph_select_link(uifGraphTop *graph, uifGraphLink *link, int on) {
    if (link->is_selected == (on != 0)) return 1;
    if (on) {
        graph->selected_links.append(link);
        link->is_selected = true;
    } else {
        _uif_graph_remove_link_select(graph, link);
    }
    _uif_graph_draw_link(graph, link);
    return 1;
}

// --- the current node ---

// Tells the application which nodes are selected.
static void call_application(uifGraphTop *graph, int reason) {
    std::vector<std::string> texts;
    for (const uifGraphNode *node : graph->selected_nodes)
        texts.push_back(node->name);
    // Pointers are taken once all texts are in place, since a growing vector would move the
    // strings. They hold for the duration of the callback, so the application must copy what it
    // wants to keep.
    std::vector<char *> names;
    for (std::string &text : texts)
        names.push_back(text.data());
    graph_selection selection{static_cast<int>(names.size()), names.data()};
    if (graph->component) uif_id_callback(graph->component, reason, &selection);
}

static int select_by_user(uifGraphTop *graph, uifGraphNode *node) {
    // Under the multiple policy a second click unselects the node. Otherwise selecting a selected
    // node again changes nothing, but the application is still told.
    const bool toggles = graph->policy == graph_policy::multiple;
    if (!_uif_graph_select_node(graph, node, toggles ? !node->is_selected : 1)) return 0;
    call_application(graph, reason::select);
    return 1;
}

int _uif_graph_change_current_node(uifGraphTop *graph, uifGraphNode *node) {
    // Null, the current node and an invisible node are accepted without effect, so callers can
    // pass the result of a walk unchecked. The test for the current node also ends the mutual
    // calls with _uif_graph_select_node().
    if (!node || node == graph->current || !node->is_visible) return 1;
    // Replaced before the old node is drawn, so that it no longer counts as current then.
    uifGraphNode *const before = std::exchange(graph->current, node);
    if (before && before->is_visible) _uif_graph_draw_node(graph, before);
    _uif_graph_catch_up(graph);
    _uif_graph_show_current(graph);
    if (graph->policy != graph_policy::single || node->is_selected)
        _uif_graph_draw_node(graph, node);
    else
        select_by_user(graph, node);
    return 1;
}

// --- neighbours ---

static uifGraphLink *first_parent_link(const uifGraphNode *node) {
    const bool has_parent = node && node->parent_links > 0; // a root may have many children to look through
    uifGraphLink *link = has_parent ? node->first_link : nullptr;
    // One chain holds the links to parents and to children alike. A link leads to a parent when
    // this node is its child.
    while (link && link->child != node)
        link = next_link(link, node);
    return link;
}

uifGraphNode *_uif_graph_get_first_parent(const uifGraphNode *node) {
    const uifGraphLink *const link = first_parent_link(node);
    return link ? link->parent : nullptr;
}

uifGraphNode *_uif_graph_get_first_child(const uifGraphNode *node) {
    uifGraphLink *link = node ? node->first_link : nullptr;
    while (link && link->parent != node)
        link = next_link(link, node);
    return link ? link->child : nullptr;
}

uifGraphNode *_uif_graph_get_last_child(const uifGraphNode *node) {
    uifGraphLink *link = node ? node->last_link : nullptr;
    while (link && link->parent != node)
        link = previous_link(link, node);
    return link ? link->child : nullptr;
}

template <class Step> static uifGraphNode *sibling(const uifGraphNode *node, Step step) {
    // Starts at the link from the first parent and goes along the parent's chain, passing over
    // links in which that parent is itself the child. A node with several parents therefore has
    // the siblings it has under the first one.
    uifGraphLink *link = first_parent_link(node);
    const uifGraphNode *const parent = link ? link->parent : nullptr;
    if (!parent) return nullptr;
    do
        link = step(link, parent);
    while (link && link->parent != parent);
    return link ? link->child : nullptr;
}

uifGraphNode *_uif_graph_get_previous_sibling(const uifGraphNode *node) {
    return sibling(node, previous_link);
}

uifGraphNode *_uif_graph_get_next_sibling(const uifGraphNode *node) {
    return sibling(node, next_link);
}

// Links may lead in circles: no walk is longer than there are nodes.
static int longest_walk(const uifGraphNode *node) {
    return node->graph->nodes.count;
}

static uifGraphNode *last_descendant(uifGraphNode *node) {
    // The count is tested before each step down, so a circle ends the walk at some node instead of
    // running forever.
    int steps = longest_walk(node);
    while (uifGraphNode *child = steps-- > 0 ? _uif_graph_get_last_child(node) : nullptr)
        node = child;
    return node;
}

static uifGraphNode *visible_before(uifGraphNode *node) {
    // Goes back through previous siblings and, where there are none, up to the parent, until a
    // node is visible. If the last child of a closed node is hidden, this ends at that node.
    for (int steps = longest_walk(node); node && !node->is_visible && steps > 0; steps--) {
        uifGraphNode *const before = _uif_graph_get_previous_sibling(node);
        node = before ? before : _uif_graph_get_first_parent(node);
    }
    return node && node->is_visible ? node : nullptr;
}

// Nodes are ordered as an outline. If R has the children A and B, and A has A1 and A2, all
// visible, then A2 is above B and R is above A.
uifGraphNode *_uif_graph_get_node_above(const uifGraphNode *node) {
    if (!node) return nullptr;
    uifGraphNode *const before = _uif_graph_get_previous_sibling(node);
    return before && before->is_visible ? visible_before(last_descendant(before)) : _uif_graph_get_first_parent(node);
}

uifGraphNode *_uif_graph_get_node_below(const uifGraphNode *node) {
    if (!node) return nullptr;
    int steps = longest_walk(node);
    for (uifGraphNode *child = _uif_graph_get_first_child(node); child && steps > 0; steps--) {
        // A node linked to itself would otherwise be its own next node.
        if (child->is_visible && child != node) return child;
        child = _uif_graph_get_next_sibling(child);
    }
    // Without a visible child, the next sibling follows, or that of the nearest ancestor that has
    // a visible one. In the outline above, A2 has none, so the walk goes up to A and finds B.
    for (steps = longest_walk(node); node && steps > 0; steps--) {
        uifGraphNode *const next = _uif_graph_get_next_sibling(node);
        if (next && next->is_visible) return next;
        node = _uif_graph_get_first_parent(node);
    }
    return nullptr;
}

// --- what the user does ---

static uifGraphNode *root_of(uifGraphNode *node) {
    int steps = longest_walk(node);
    while (uifGraphNode *parent = steps-- > 0 ? _uif_graph_get_first_parent(node) : nullptr)
        node = parent;
    return node;
}

static uifGraphNode *a_page_up(const uifGraphTop *graph, uifGraphNode *node) {
    // A page is the view less one node: with a view of 100 and nodes 20 high, the walk stops at
    // the first node at least 80 higher, or at the last one it can reach.
    const int target = node->y - (graph->vertical.view - graph->node_height);
    while (uifGraphNode *above = node->y > target ? _uif_graph_get_node_above(node) : nullptr)
        node = above;
    return node;
}

static uifGraphNode *a_page_down(uifGraphTop *graph, uifGraphNode *node) {
    const int target = node->y + (graph->vertical.view - graph->node_height);
    while (uifGraphNode *below = node->y < target ? _uif_graph_get_node_below(node) : nullptr)
        node = below;
    const graph_axis &view = graph->vertical;
    // Puts the new node a quarter of its height below the top edge, as far as the limit of the
    // axis allows. For y 300, height 20 and origin 100 the distance is 195, which makes the origin
    // 295.
    if (node->y + graph->node_height > view.origin + view.view)
        _uif_graph_process_v_scroll(graph, graph_scroll::moved, node->y - graph->node_height / 4 - view.origin);
    return node;
}

// Returns 0 just when navigation is switched off. A move that leads nowhere leaves the target
// null, and the current node stays.
int _uif_graph_process_user_navigate_action(uifGraphTop *graph, int move, bool with_control) {
    if (!graph->lets_user_navigate) return 0;
    uifGraphNode *const node = graph->current;
    if (!node) return 1;
    if (with_control) {
        constexpr std::pair<int, int> farther[] = {{graph_move::up, graph_move::page_up},
                                                   {graph_move::down, graph_move::page_down},
                                                   {graph_move::left, graph_move::home},
                                                   {graph_move::right, graph_move::end}};
        for (const auto &[near, far] : farther)
            if (move == near) {
                move = far;
                break;
            }
    }
    uifGraphNode *target = nullptr;
    switch (move) {
    case graph_move::up:
        target = _uif_graph_get_node_above(node);
        break;
    case graph_move::down:
        target = _uif_graph_get_node_below(node);
        break;
    case graph_move::left:
        target = _uif_graph_get_first_parent(node);
        break;
    case graph_move::right:
        target = _uif_graph_get_first_child(node);
        break;
    case graph_move::page_up:
        target = a_page_up(graph, node);
        break;
    case graph_move::page_down:
        target = a_page_down(graph, node);
        break;
    case graph_move::home:
        target = root_of(node);
        break;
    case graph_move::end:
        // The last descendant may lie in a closed part of the tree, so the walk goes back to a
        // node that shows.
        target = visible_before(last_descendant(root_of(node)));
        break;
    }
    _uif_graph_change_current_node(graph, target);
    return 1;
}

// A given node saves the search by position. Links are looked for after nodes, so a node wins
// where both lie under the pointer.
int _uif_graph_process_select_action(uifGraphTop *graph, uifGraphNode *node, int x, int y) {
    if (!node) node = graph->hooks.node_at(graph, x, y);
    if (node) return select_by_user(graph, node);
    uifGraphLink *const link = graph->selects_links ? graph->hooks.link_at(graph, x, y) : nullptr;
    return link ? _uif_graph_select_link(graph, link, !link->is_selected) : 0;
}

int _uif_graph_process_activate_action(uifGraphTop *graph, uifGraphNode *node, int x, int y) {
    if (!node) node = graph->hooks.node_at(graph, x, y);
    if (!node) return 0;
    if (graph->policy == graph_policy::none) {
        uif_warning(warning_type::warning, "Selection disabled");
        return 0;
    }
    // Selected first so that the callback names this node too. Other selected nodes stay selected
    // and are named with it.
    if (graph->policy == graph_policy::multiple && !node->is_selected) _uif_graph_select_node(graph, node, 1);
    call_application(graph, reason::activate);
    return 1;
}
