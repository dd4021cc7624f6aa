// The back end without graphics, for runs without a display: it answers every call of the device, and draws nothing.
#pragma once

struct func_table;
struct graph_fns;
struct graph_window;

int no_get_func_table(const func_table **rows); // how many there are
int no_get_graph_funcs(graph_fns *table);

// Its colour map of 256 entries: the basic colours have the first ones, 15 to 252 are free.
int no_set_map_of(int index, int value);
int no_get_map_of(int index);
int no_get_free_colormap_indices(graph_window *window, int *list);
