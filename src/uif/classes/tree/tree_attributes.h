// Attributes of trees, their nodes and columns, besides those that resource files know.
#pragma once
#include "uif/ids.h"

namespace tree_attribute {
enum : int {
    // of nodes; the first of them belongs to a whole tree as well
    selected = 323,
    child_count = 324,
    children = 325, // char **, names and a null
    parent = 326,   // char *
    expanded = 327,
    node_type = 336, // char *
    user_data = 337, // uif_word
    boxed = 341,     // for all nodes of the tree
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
