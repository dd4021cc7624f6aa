// Graphs: nodes with unique names, and links that lead from a parent to a child. The components Graph and Tree both
// show one. The model knows no widget: what is drawn goes through hooks, and drawing waits while a batch is open or
// updates are suspended.
//
// Places count in pixels from the top left corner of the whole drawing; the view shows a part of it. All nodes are as
// high as node_height.
#pragma once
#include "uif/classes/graph/chain.h"
#include "uif/classes/graph/record_pool.h"
#include "uif/components/component_watch.h"

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

struct uifGraphTop;
struct uifGraphNode;
struct uifGraphNodeType;
struct uifGraphLink;
struct uifTreeNode;
struct uifTreeData;

struct graph_link_texts {
    std::string name;
    std::wstring label, help_text;
};

// A link stands in the lists of both its nodes; one that leads back to its own node stands there once.
struct uifGraphLink {
    uifGraphNode *parent = nullptr, *child = nullptr;
    neighbours<uifGraphLink> in_parent, in_child;
    neighbours<uifGraphLink> selection_place, redraw_place;
    std::unique_ptr<graph_link_texts> texts; // null for none
    bool is_selected = false, is_visible = true, is_queued = false, is_drawn = false;

    const graph_link_texts &text() const {
        static const graph_link_texts none;
        return texts ? *texts : none;
    }
    graph_link_texts &own_text() {
        if (!texts) texts = std::make_unique<graph_link_texts>();
        return *texts;
    }
};

struct uifGraphNode {
    // What is needed to find and to link nodes stands together, for the processor's cache.
    std::string name;
    uifGraphLink *first_link = nullptr, *last_link = nullptr;
    int child_links = 0, parent_links = 0, self_links = 0;

    uifGraphTop *graph = nullptr;
    uifGraphNodeType *type = nullptr;
    neighbours<uifGraphNode> place, type_place, selection_place, redraw_place;
    std::wstring label; // empty for the name
    std::wstring help_text;
    int x = -1, y = -1;         // where it is drawn; -1 while it is not placed
    int new_x = -1, new_y = -1; // where the layout wants it
    int width = 0;
    uif_word user_data = 0;
    uifTreeNode *tree_data = nullptr;
    bool is_expanded = false, is_selected = false, is_visible = true;
    bool is_queued = false, is_measured = false, has_new_label = false;
    bool is_visited = false; // while descendants are collected

    bool is_placed() const { return x != -1 || y != -1; }
};

struct uifGraphNodeType {
    uifGraphTop *graph = nullptr;
    std::string name;
    std::wstring help_text, prefix, suffix;               // empty for that of the default type
    chain<uifGraphNode, &uifGraphNode::type_place> nodes; // in the order in which they became of this type
};

namespace graph_policy {
enum : int { multiple = 1, single = 2, none = 3 };
}
namespace child_order {
enum : int { alphabetical = 1, at_end = 2, at_start = 3, ascii = 4 };
}
namespace link_style {
enum : int { none = 1, line = 2, box = 3, line_and_arrow = 4 };
}

using graph_user_data_fn = void (*)(const char *window, const char *component, const char *node, uif_word user_data);

// How a graph is laid out, found and drawn; a tree sets its own.
struct graph_hooks {
    void (*draw_node)(uifGraphTop *, uifGraphNode *);
    void (*draw_link)(uifGraphTop *, uifGraphLink *, int draw); // 0 erases it
    void (*lay_out)(uifGraphTop *);
    uifGraphNode *(*node_at)(uifGraphTop *, int x, int y);
    uifGraphLink *(*link_at)(uifGraphTop *, int x, int y);
    int (*is_link_in)(uifGraphTop *, uifGraphLink *, int x1, int y1, int x2, int y2);
    void (*label_changed)(uifGraphNode *);
    void (*expose)(uifGraphTop *, int x1, int y1, int x2, int y2);
    uifGraphNode *(*top_node)(uifGraphTop *); // the first in the view; null for none
    uifGraphNode *(*bottom_node)(uifGraphTop *);
    void (*free_tree_data)(uifGraphTop *, uifGraphNode *);
    void (*batch_ended)(uifGraphTop *);
};

// One direction of the view: what it shows of the drawing, and from where on.
struct graph_axis {
    int view = 0, previous_view = 0;
    int extent = 0;
    int origin = 0, largest_origin = 0;
};

// A part of the drawing, with its edges.
struct graph_area {
    int left = 0, top = 0, right = -1, bottom = -1; // nothing

    bool is_empty() const { return right < left || bottom < top; }
    bool meets(const graph_area &other) const {
        return !is_empty() && left <= other.right && right >= other.left && top <= other.bottom && bottom >= other.top;
    }
    void add(const graph_area &other) {
        *this = is_empty() ? other
                           : graph_area{std::min(left, other.left), std::min(top, other.top),
                                        std::max(right, other.right), std::max(bottom, other.bottom)};
    }
};

// Finds nodes by their names.
struct graph_node_hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
    std::size_t operator()(const uifGraphNode *node) const { return (*this)(node->name); }
};
struct same_graph_node {
    using is_transparent = void;
    bool operator()(std::string_view name, const uifGraphNode *node) const { return name == node->name; }
    bool operator()(const uifGraphNode *node, const uifGraphNode *other) const { return node == other; }
};

struct uifGraphTop {
    uifGraphTop();
    uifGraphTop(const uifGraphTop &) = delete;

    record_pool<uifGraphNode> node_records;
    record_pool<uifGraphLink> link_records;
    std::unordered_set<uifGraphNode *, graph_node_hash, same_graph_node> names;
    chain<uifGraphNode, &uifGraphNode::place> nodes; // in the order of their creation
    int link_count = 0;
    std::vector<std::unique_ptr<uifGraphNodeType>> types; // the first is the default one

    chain<uifGraphNode, &uifGraphNode::selection_place> selected_nodes; // in the order of the selection
    chain<uifGraphLink, &uifGraphLink::selection_place> selected_links;
    chain<uifGraphNode, &uifGraphNode::redraw_place> node_queue; // drawn from the end
    chain<uifGraphLink, &uifGraphLink::redraw_place> link_queue;
    graph_area erased; // since the queues were drawn
    uifGraphNode *current = nullptr;

    int policy = graph_policy::multiple;
    int order = child_order::at_end;
    int style = link_style::line;
    int node_style = -1;
    int scale = 100; // percent
    int node_increment = 50;
    int node_width = -1, node_height = -1; // of the font
    int char_width = 0, char_height = 0;
    graph_axis horizontal, vertical;
    graph_hooks hooks{};
    graph_user_data_fn free_user_data = nullptr;
    std::wstring children_mark = L"..."; // behind collapsed nodes with children; empty for none

    uif_component *component = nullptr;
    Widget widget = nullptr;
    uifTreeData *tree = nullptr; // null for a Graph

    int batch_depth = 0;
    bool is_suspended = false;
    bool is_waiting = false; // what has changed is laid out and drawn before the next event
    bool layout_pending = false, extent_changed = false, extent_stale = false;
    bool has_scrolled = false;      // while drawing waited: then all is drawn anew
    bool must_show_current = false; // once it has a place, and the view room for it
    bool selects_links = false, shows_all_links = false, marks_children = false, boxes_nodes = false;
    bool lets_user_navigate = false;

    bool is_deferred() const { return batch_depth != 0 || is_suspended || is_waiting; }
};

// --- records; graph_records.cpp ---

uifGraphNode *_uif_graph_alloc_node(uifGraphTop *graph, std::string_view name, uifGraphNodeType *type);
int _uif_graph_release_node(uifGraphTop *graph, uifGraphNode *node); // 0 while it has links
uifGraphLink *_uif_graph_alloc_link(uifGraphTop *graph, std::string_view name);
void _uif_graph_release_link(uifGraphTop *graph, uifGraphLink *link);
int _uif_graph_free_node_user_data(uifGraphTop *graph, uifGraphNode *node);

uifGraphNodeType *_uif_graph_alloc_node_type(uifGraphTop *graph, std::string_view name);
void _uif_graph_release_node_type(uifGraphNodeType *type, int quiet); // its nodes go to the default type
uifGraphNodeType *_uif_graph_find_node_type(uifGraphTop *graph, std::string_view name);
void _uif_graph_link_node_to_type(uifGraphNode *node, uifGraphNodeType *type);
const std::wstring &_uif_graph_get_node_prefix(const uifGraphNode *node); // its type's, else the default one's
const std::wstring &_uif_graph_get_node_append(const uifGraphNode *node);
const std::wstring &_uif_graph_get_node_helptext(const uifGraphNode *node);

// --- links; graph_links.cpp ---

// The next link of a node behind this one, in the order of its list.
inline neighbours<uifGraphLink> &place_of(uifGraphLink *link, const uifGraphNode *node) {
    return link->parent == node ? link->in_parent : link->in_child;
}
inline uifGraphLink *next_link(uifGraphLink *link, const uifGraphNode *node) {
    return place_of(link, node).next;
}
inline uifGraphLink *previous_link(uifGraphLink *link, const uifGraphNode *node) {
    return place_of(link, node).previous;
}

void _uif_graph_insert_link(uifGraphLink *link, uifGraphNode *parent, uifGraphNode *child); // in the graph's order
void _uif_graph_unlink_link(uifGraphLink *link);
uifGraphLink *_uif_graph_find_link(uifGraphNode *parent, uifGraphNode *child, const char *name); // null for any name
int _uif_graph_set_childorder(uifGraphTop *graph, int order); // 0 while there are nodes
void _uif_graph_set_link_fn(uifGraphTop *graph);              // the way of drawing of the graph's link style

// --- drawing; graph_drawing.cpp ---

void _uif_graph_install_default_hooks(uifGraphTop *graph);
void _uif_graph_draw_node(uifGraphTop *graph, uifGraphNode *node);
void _uif_graph_erase_node_and_links(uifGraphTop *graph, uifGraphNode *node);
void _uif_graph_draw_link(uifGraphTop *graph, uifGraphLink *link);
void _uif_graph_erase_link(uifGraphTop *graph, uifGraphLink *link);
void _uif_graph_set_node_redraw(uifGraphNode *node);
void _uif_graph_set_link_redraw(uifGraphLink *link);
void _uif_graph_geom_change(uifGraphTop *graph);
int _uif_graph_width_for_layout(uifGraphNode *node);
void _uif_graph_end_batch_update(uifGraphTop *graph);
void _uif_graph_postpone_update(uifGraphTop *graph); // the same, but draws before the next event
void _uif_graph_catch_up(uifGraphTop *graph);        // for whoever needs places before that
void _uif_graph_grow_extent(uifGraphTop *graph, const uifGraphNode *node);
int _uif_graph_display_child_indication(const uifGraphTop *graph, const uifGraphNode *node);
int _uif_graph_point_in_node(const uifGraphTop *graph, const uifGraphNode *node, int x, int y);
int _uif_graph_node_on_screen(const uifGraphTop *graph, const uifGraphNode *node);
int _uif_graph_node_in_rect(const uifGraphTop *graph, const uifGraphNode *node, int x1, int y1, int x2, int y2);
void _uif_graph_default_node_redraw(uifGraphTop *graph, uifGraphNode *node);
void _uif_graph_default_link_redraw(uifGraphTop *graph, uifGraphLink *link, int draw);
void _uif_graph_process_expose_action(uifGraphTop *graph, int x1, int y1, int x2, int y2);

// Becomes false when the application closes the graph, as it may do whenever it is called.
class graph_watch {
public:
    explicit graph_watch(const uifGraphTop *graph) : component(graph->component), watched(graph->component) {}
    explicit operator bool() const { return watched == component; }

private:
    uif_component *const component;
    const component_watch watched;
};

// Defers drawing until its end. What applications call one by one ends with _uif_graph_postpone_update.
class graph_batch {
public:
    explicit graph_batch(uifGraphTop *graph, void (*end)(uifGraphTop *) = _uif_graph_end_batch_update)
        : graph(graph), end(end), is_open(graph) {
        graph->batch_depth++;
    }
    ~graph_batch() {
        if (is_open) end(graph);
    }
    graph_batch(const graph_batch &) = delete;

private:
    uifGraphTop *const graph;
    void (*const end)(uifGraphTop *);
    const graph_watch is_open;
};

// --- scrolling; graph_scrolling.cpp ---

namespace graph_scroll {
enum : int { decrement = 1, increment = 2, page_decrement = 3, page_increment = 4, moved = 5 };
}
int _uif_graph_process_h_scroll(uifGraphTop *graph, int reason, int distance);
int _uif_graph_process_v_scroll(uifGraphTop *graph, int reason, int distance);
int _uif_graph_update_scrollbars(uifGraphTop *graph, bool redraw); // after a change of the view or the extent
void _uif_graph_fit(graph_axis &axis);                             // a view that grows shows more before its begin
void _uif_graph_scroll_node_visible(uifGraphTop *graph, const uifGraphNode *node, bool horizontally, bool vertically);
void _uif_graph_show_current(uifGraphTop *graph);

// --- selection and current node; graph_selection.cpp ---

int _uif_graph_set_selpol(uifGraphTop *graph, int policy);
int _uif_graph_select_link(uifGraphTop *graph, uifGraphLink *link, int on);
void _uif_graph_remove_node_select(uifGraphTop *graph, uifGraphNode *node);
void _uif_graph_remove_link_select(uifGraphTop *graph, uifGraphLink *link);
int _uif_graph_change_current_node(uifGraphTop *graph, uifGraphNode *node);

// Neighbours in the structure; null where there is none. Above and below follow the order in which a tree shows.
uifGraphNode *_uif_graph_get_first_parent(const uifGraphNode *node);
uifGraphNode *_uif_graph_get_first_child(const uifGraphNode *node);
uifGraphNode *_uif_graph_get_last_child(const uifGraphNode *node);
uifGraphNode *_uif_graph_get_previous_sibling(const uifGraphNode *node);
uifGraphNode *_uif_graph_get_next_sibling(const uifGraphNode *node);
uifGraphNode *_uif_graph_get_node_above(const uifGraphNode *node);
uifGraphNode *_uif_graph_get_node_below(const uifGraphNode *node);

// What the user does. A node or link is given, or looked for at the place. 0 when nothing came of it.
int _uif_graph_process_select_action(uifGraphTop *graph, uifGraphNode *node, int x, int y);
int _uif_graph_process_activate_action(uifGraphTop *graph, uifGraphNode *node, int x, int y);
namespace graph_move {
enum : int { up = 1, down = 2, left = 3, right = 4, page_up = 5, page_down = 6, home = 7, end = 8 };
}
int _uif_graph_process_user_navigate_action(uifGraphTop *graph, int move, bool with_control);

// --- operations; graph_operations.cpp ---

uifGraphNode *_uif_graph_add_node(uifGraphTop *graph, const char *name, const wchar_t *label, const char *type,
                                  const uif_attr *attributes, int n);
uifGraphLink *_uif_graph_add_link(uifGraphTop *graph, const char *name, const wchar_t *label, uifGraphNode *parent,
                                  uifGraphNode *child, const uif_attr *attributes, int n);
uifGraphNodeType *_uif_graph_add_node_type(uifGraphTop *graph, const char *name, const uif_attr *attributes, int n);
void process_ntype_creation(uifGraphTop *graph, uif_attr *const *definitions); // of attribute::node_type
void _uif_graph_delete_node(uifGraphTop *graph, uifGraphNode *node);           // its children stay
int _uif_graph_leave_node(uifGraphTop *graph, uifGraphNode *node); // for its parent; 0 when the application deletes it
void _uif_graph_delete_link(uifGraphTop *graph, uifGraphLink *link);
void _uif_graph_delete_all_nodes(uifGraphTop *graph); // without a word to the user
int _uif_graph_modify_node(uifGraphTop *graph, uifGraphNode *node, const uif_attr *attributes, int n);
int _uif_graph_inquire_node(const uifGraphNode *node, const uif_attr *attributes, int n);
int _uif_graph_modify(uifGraphTop *graph, const uif_attr *attributes, int n);
int _uif_graph_inquire(uifGraphTop *graph, const uif_attr *attributes, int n);
void _uif_graph_expand_node(uifGraphNode *node);
void _uif_graph_collapse_node(uifGraphNode *node);
void _uif_graph_set_node_visible(uifGraphNode *node, int visible);
void _uif_graph_set_link_visible(uifGraphLink *link, int visible);
void _uif_graph_set_node_label(uifGraphNode *node, const wchar_t *label);
void _uif_graph_refresh_node(uifGraphNode *node);                       // something about its text has changed
std::vector<uifGraphNode *> _uif_graph_descendants(uifGraphNode *node); // each once, the node itself last
