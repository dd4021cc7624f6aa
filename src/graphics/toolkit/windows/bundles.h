// Bundles: the windows that show one object.
#pragma once
#include "graphics/window_calls.h"

struct window_object {
    const wchar_t *name;
    int type;
};

kov_window *add_kov_window(graph_window *window, int kind); // null when memory runs out
int delete_window_from_kov_window(graph_window *window);    // 1 when its bundle went with it
kov_window *break_window_from_bundle(kov_window *bundle, graph_window *member);

kov_window *redraw_kov_window_bundle(kov_window *bundle);
kov_window *kov_window_viewport_operation(kov_window *bundle,
                                          std::intptr_t (*function)(kov_window *, viewport *,
                                                                    const std::intptr_t *words),
                                          const std::intptr_t words[6]); // 26 stops it
kov_window *kov_window_select_delete(kov_window *bundle, window_function function, const std::intptr_t words[6]);

int collect_kov_window_objects(window_object **objects); // how many; valid until the next call
kov_window *kov_release_all_wind_data(kov_window *bundle);
