// Trees. Calls answer 0, or 4 with a message.
#pragma once
#include "uif/graph_calls.h"

// --- classes/tree/tree_calls.cpp ---

// Without a parent, the root. A node below a collapsed one is hidden.
int uif_tree_node_add(const char *window, const char *component, const char *name, const wchar_t *label,
                      const char *parent, const char *type = nullptr, const uif_attr *attributes = nullptr, int n = 0);
int uif_tree_node_delete(const char *window, const char *component, const char *name); // with all below it
int uif_tree_node_move(const char *window, const char *component, const char *name, const char *new_parent);
int uif_tree_node_modify(const char *window, const char *component, const char *name, const uif_attr *attributes,
                         int n);
int uif_tree_node_inquire(const char *window, const char *component, const char *name, const uif_attr *attributes,
                          int n);
int uif_tree_node_expand(const char *window, const char *component, const char *name, int all = 0);
int uif_tree_node_collapse(const char *window, const char *component, const char *name);

// Which nodes to select, or not: those that are named, those of the type that is named, or all. Hidden ones are left
// out.
namespace tree_nodes {
enum : int { named = 1, of_type = 2, all = 3 };
}
int uif_tree_set_selected(const char *window, const char *component, const char *const *names, int which, int count,
                          int on);

// Names and a null, valid until the next call.
int uif_tree_get_selections(const char *window, const char *component, char ***names, int *count);
int uif_tree_get_nodes_of_type(const char *window, const char *component, const char *type, char ***names, int *count);

// Calls the function for all nodes, or for a node and all below it, until it answers 0.
int uif_tree_enum_nodes(const char *window, const char *component, const char *name, graph_node_fn function,
                        uif_word data1, uif_word data2);

int uif_tree_modify(const char *window, const char *component, const uif_attr *attributes, int n); // 1 for none
int uif_tree_inquire(const char *window, const char *component, const uif_attr *attributes, int n);

// The columns of the attribute window. The order names those that come first, and ends with a null.
int uif_tree_create_attr_col(const char *window, const char *component, const char *column,
                             const uif_attr *attributes = nullptr, int n = 0);
int uif_tree_modify_attr_col(const char *window, const char *component, const char *column, const uif_attr *attributes,
                             int n);
int uif_tree_inquire_attr_col(const char *window, const char *component, const char *column, const uif_attr *attributes,
                              int n);
int uif_tree_set_attr_col_order(const char *window, const char *component, const char *const *columns);

// A node's text in a column. The buffer holds length characters; 0 when it is large enough for anything. The number of
// characters that were copied goes to copied, which may be null.
int uif_tree_set_node_display_attr(const char *window, const char *component, const char *node, const wchar_t *text,
                                   const char *column);
int uif_tree_get_node_display_attr(const char *window, const char *component, const char *node, const char *column,
                                   wchar_t *buffer, int length, int *copied);

// These only check that there is such a tree.
void uif_tree_dump_top(const char *window, const char *component, uif_word = 0, uif_word = 0);
void uif_tree_dump_nodes(const char *window, const char *component, uif_word = 0, uif_word = 0);
void uif_tree_dump_all(const char *window, const char *component, uif_word = 0, uif_word = 0);

// Attributes of trees, their nodes and columns, besides those that resource files know.
namespace tree_attribute {
enum : int {
    // of nodes; the first of them belongs to a whole tree as well
    selected = 323,
    child_count = 324,
    children = 325, // char **, names and a null
    parent = 326,   // char *
    expanded = 327,
    node_type = 336, // char *; of an InputTable, attribute::check_columns
    user_data = 337, // uif_word; of an InputTable, attribute::option_columns
    boxed = 341,     // for all nodes; of the whole tree, attribute::attribute_window
    // of trees
    child_order = 321,
    scale_factor = 328,
    link_style = 329,
    node_style = 330,
    selection_policy = 331,
    suspended = 332,
    increment_node_num = 333,
    initial_node_num = 334,
    free_user_data = 338, // graph_user_data_fn
    current_node = 340,   // char *; at creation: marks collapsed nodes that have children
    root = 344,           // char *
    // of columns
    title = 513,
    column_width = 514, // in characters
    justification = 515,
};
}
