// List menus: one template item stands for each of the menu's values in turn.
#pragma once
#include "graphics/menus/records.h"

struct item_access_row {
    int code;
    const char *name;
    item_access_function access;             // the template, made to stand for a value
    int (*put_back)(item_access_info *info); // 1 when there was something to keep
    void (*initialize)(item_access_info *info);
};
const item_access_row *get_item_access_type_info(int code); // null for an unknown one, and for ordinary menus

// The arrays are those of kovmenu_create_list_menu.
std::unique_ptr<item_access_info> new_item_access_info(const item_access_row &access, int menu,
                                                       const wchar_t *const *keys, const wchar_t *const *helps,
                                                       const wchar_t *const *labels);
