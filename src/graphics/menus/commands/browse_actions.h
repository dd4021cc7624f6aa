// What runs while the pointer enters or leaves an item, in menus where that is switched on.
#pragma once
#include "graphics/menus/records.h"

int kovmenu_browse_action_set(const char *menu, int on); // answers the setting before, -1 without that menu
int kovmenu_browse_action_enabled(int menu);

// 0, or 4 for an unknown menu or item.
int kovmenu_load_item_enter_action(const char *menu, const char *item, menu_action function,
                                   const std::intptr_t (&words)[6]);
int kovmenu_load_item_exit_action(const char *menu, const char *item, menu_action function,
                                  const std::intptr_t (&words)[6]);
int kovmenu_get_item_enter_action(const char *menu, const char *item, browse_action *out);
int kovmenu_get_item_exit_action(const char *menu, const char *item, browse_action *out);

int kovmenu_exec_browse_action(const browse_action *bound); // 0; 92 when there is none
