// Opens windows: each is an instance, under the name that the caller gives it, of an entity. It shows when the callback
// that asked for it is over; outside callbacks, uif_process_create_list (component_life.h) shows it.
//
// The user who closes a window by its frame presses its button "cancel", which each of them has, or "ok" where a popup
// blocks and has no Cancel, or hides it and Apply; attribute::closing_button names another one of a popup. "cancel" and
// "ok" close popups; of a client window, and for other buttons, the callback has to do it (uif_remove_window).
#pragma once
#include "uif/types.h"

// --- application/windows.cpp ---

// A client window inside the main window. attribute::trail_name names it in trails, size_hint is for its class. 0, or
// -1.
int uif_application_window(const char *name, const char *entity, const uif_attr *attributes = nullptr, int n = 0);
const int *get_sizehint_for_create(); // of the window that is being made; null for none

// Popups: the first blocks all other windows, the second doesn't, unless the entity says something else. With any
// attribute, callbacks that were set on "cancel", "apply" and "help" are gone, and with attribute::reset_ok those of
// "ok": set callbacks after this call. 0, or 4.
int uif_popup_window(const char *name, const char *entity, const uif_attr *attributes = nullptr, int n = 0);
int uif_secondary_window(const char *name, const char *entity, const uif_attr *attributes = nullptr, int n = 0);

// Tool bars show at once. 0, or -1.
int uif_add_toolbar(const char *name, const char *entity);
void uif_remove_toolbar(const char *name);

// --- application/sub_entities.cpp ---

// Opens the menu of a cascade button or the dialog of a popup button. 0 when there is one, else -1.
int uif_sub_entity(uif_component *button);

// Puts another menu under a cascade button; null puts its own one back. 0 when there is no cascade name.
int _uif_set_cascade_menu(const char *cascade, const char *menu);
