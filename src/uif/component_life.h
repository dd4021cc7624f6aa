// From an instance to widgets on the screen, and back.
#pragma once
#include "uif/types.h"

// --- components/component_creation.cpp ---

// Makes the widgets of a tree that has none yet. Only windows, menu bars and tool bars need no parent. 1, or 0 with a
// warning. The second takes the parent's widget.
int uif_id_create_component(uif_component *component, uif_component *parent = nullptr);
int uif_id_create_comp_low(uif_component *component, Widget parent);
int _uif_create_menu_subcomponent(uif_component *component, uif_component *parent); // of a live menu; -1 for null

// --- components/component_display.cpp ---

// Show and hide a tree. The result is that of its class; -1 when there is nothing to show or hide.
int uif_id_manage_component(uif_component *component);
int uif_id_unmanage_component(uif_component *component);

// --- components/deferred_lists.cpp ---

// Windows that callbacks open and close wait in two lists until the outermost callback is over. While a list is worked
// off it takes no more: adding answers 0 then, else 1. Working it off answers -1 when a component failed, else 0.
int uif_add_to_create_list(uif_component *component);
int uif_id_in_create_list(const uif_component *component);
int uif_process_create_list();
void uif_remove_from_create_list(const uif_component *component); // it is closed before it could show

int uif_id_add_to_destroy_list(uif_component *component);
int uif_add_to_destroy_list(const char *window);
int uif_id_in_destroy_list(const uif_component *component);
int uif_process_destroy_list();

// --- components/focus.cpp ---

// Chooses what has the keyboard focus when a window shows, and the button that Return presses.
void _uif_set_default_button(uif_component *window);
int _uif_can_get_focus(const uif_component *component);
