// Graphs and trees, as far as the core records and replays what the user does in them.
#pragma once
#include "uif/types.h"

struct uifGraphTop;
struct uifGraphNode;

uifGraphTop *uif_graph_of(uif_component *component); // of a Graph or Tree; null while it has none

uifGraphNode *_uif_graph_find_node(uifGraphTop *graph, const char *name); // null for none
int _uif_graph_select_node(uifGraphTop *graph, uifGraphNode *node, int on);
int _uif_graph_unselect_all_nodes(uifGraphTop *graph);

// The call data of reason::activate and reason::select of graphs and trees: the selected nodes.
struct graph_selection {
    int count;
    char **names;
};
