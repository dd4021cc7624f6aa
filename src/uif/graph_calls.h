// Graphs and trees. An application names nodes by their names; links by their parent, child and, where there are
// several, their own name. Calls answer 0, or 4 with a message.
#pragma once
#include "uif/types.h"

#include <vector>

// The call data of reason::activate and reason::select of graphs and trees: the selected nodes.
struct graph_selection {
    int count;
    char **names;
};

// --- classes/graph/graph_calls.cpp ---

int uif_graph_node_add(const char *window, const char *component, const char *name, const wchar_t *label = nullptr,
                       const char *type = nullptr, const uif_attr *attributes = nullptr, int n = 0);
int uif_graph_node_delete(const char *window, const char *component, const char *name,
                          const uif_attr *attributes = nullptr, int n = 0); // its children stay
int uif_graph_node_modify(const char *window, const char *component, const char *name, const uif_attr *attributes,
                          int n);
int uif_graph_node_inquire(const char *window, const char *component, const char *name, const uif_attr *attributes,
                           int n);

// The name of a link may be null: then any link between the two is meant.
int uif_graph_link_add(const char *window, const char *component, const char *name, const wchar_t *label,
                       const char *parent, const char *child, const uif_attr *attributes = nullptr, int n = 0);
int uif_graph_link_delete(const char *window, const char *component, const char *name, const char *parent,
                          const char *child, const uif_attr *attributes = nullptr, int n = 0);
int uif_graph_link_modify(const char *window, const char *component, const char *name, const char *parent,
                          const char *child, const uif_attr *attributes, int n);
int uif_graph_link_inquire(const char *window, const char *component, const char *name, const char *parent,
                           const char *child, const uif_attr *attributes, int n);

// Names and a null, valid until the next call. Links have three each: their own, the parent's and the child's.
int uif_graph_get_node_selections(const char *window, const char *component, char ***names, int *count);
int uif_graph_get_link_selections(const char *window, const char *component, char ***names, int *count);

// Calls the function for all nodes, or for the descendants of one, until it answers 0. It may delete nodes and links.
using graph_node_fn = int (*)(const char *window, const char *component, const char *node, uif_word data1,
                              uif_word data2);
using graph_link_fn = int (*)(const char *window, const char *component, const char *link, const char *parent,
                              const char *child, uif_word data1, uif_word data2);
int uif_graph_enum_nodes(const char *window, const char *component, const char *name, graph_node_fn function,
                         uif_word data1, uif_word data2, const uif_attr *attributes = nullptr, int n = 0);
int uif_graph_enum_links(const char *window, const char *component, const char *name, graph_link_fn function,
                         uif_word data1, uif_word data2, const uif_attr *attributes = nullptr, int n = 0);

int uif_graph_modify(const char *window, const char *component, const uif_attr *attributes, int n);
int uif_graph_inquire(const char *window, const char *component, const uif_attr *attributes, int n);

// These only check that there is such a graph.
void uif_graph_dump_all(const char *window, const char *component, uif_word = 0, uif_word = 0);
void uif_graph_dump_top(const char *window, const char *component, uif_word = 0, uif_word = 0);
void uif_graph_dump_hash(const char *window, const char *component, uif_word = 0, uif_word = 0);
void uif_graph_dump_nodes(const char *window, const char *component, uif_word = 0, uif_word = 0);
void uif_graph_dump_memory_blocks(const char *window, const char *component, uif_word = 0, uif_word = 0);

// Attributes of graphs, their nodes, links and node types, besides those that resource files know (attribute::label).
// Inquiries store an int, a pointer where it is said, and texts that are valid until the next inquiry of the same kind.
namespace graph_attribute {
enum : int {
    // of nodes
    expanded = 362,
    selected = 363,
    child_count = 365,
    children = 366, // char **, names and a null; also parents and links
    parent_count = 367,
    parents = 368,
    link_count = 369,
    links = 370,
    type = 371,      // char *, the name
    position = 372,  // can't be set
    user_data = 381, // uif_word
    boxed = 385,     // for all nodes of the graph
    // of links
    link_selected = 364,
    // of calls
    delete_offspring = 373,
    delete_all_links = 374,
    descendants = 376,
    child_links = 377,
    parent_links = 378,
    // of graphs
    free_user_data = 382, // graph_user_data_fn
    suspended = 383,
    current_node = 386, // char *
    // of node types
    type_name = 401,
    prefix = 402,
    suffix = 403,
};
}

// --- for the framework itself: graphs; classes/tree/tree_class.cpp ---

struct uifGraphTop;
struct uifGraphNode;

uifGraphTop *uif_graph_of(uif_component *component); // of a Graph or Tree; null while it has none

// --- nodes; classes/graph/graph_records.cpp ---

uifGraphNode *_uif_graph_find_node(uifGraphTop *graph, const char *name); // null for none

// --- selection; classes/graph/graph_selection.cpp ---

int _uif_graph_select_node(uifGraphTop *graph, uifGraphNode *node, int on);
int _uif_graph_unselect_all_nodes(uifGraphTop *graph);

// Selects these nodes and no others. As when the user does it, the node that changes last becomes the current one.
void _uif_graph_change_selection(uifGraphTop *graph, const std::vector<uifGraphNode *> &nodes);
