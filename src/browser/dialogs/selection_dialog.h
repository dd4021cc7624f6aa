// A dialog with a list and a field for the chosen item: a click copies the item into the field "sel".
#pragma once
#include "browser/windows/window.h"

template <const char *window> void copy_selected_item() {
    wchar_t **items = nullptr;
    if (uif_list_get_selected_items(window, "vols", &items) == 1) set_field(window, "sel", items[0]);
}

// Each of them also takes a double click in the list, or the Return key, for its OK.
template <const char *window, auto choose>
constexpr binding selection_bindings[] = {
    {"vols", calls<copy_selected_item<window>>, reason::select},
    {"vols", calls<copy_selected_item<window>, choose>},
    {"ok", calls<choose>},
    {"sel", calls<choose>},
    {"cancel", calls<remove_window>},
};
