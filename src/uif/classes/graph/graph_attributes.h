// Attributes of graphs, their nodes, links and node types, besides those that resource files know. Inquiries store an
// int, a pointer where it is said, and texts that are valid until the next inquiry of the same kind.
#pragma once
#include "uif/ids.h"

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
