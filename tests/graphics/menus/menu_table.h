// Menus of a test, which are gone behind it.
#pragma once
#include "files/search/search_components.h"
#include "graphics/commands.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/records.h"
#include "graphics/menus/stack.h"
#include "graphics/menus/table.h"

#include <gmock/gmock.h>

class MenuTest : public testing::Test {
protected:
    void SetUp() override {
        kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr); // where their files are
    }
    void TearDown() override {
        clear__menus_(kovmenu_stack_size());
        while (number_active_menus() >= 0)
            kovmenu_exit_up(); // which gives their places back
        clean_command_path_until(command_path_menu_id(0));
        shrink_kov_menus(0);
    }

    // A menu from strings; answers its number.
    static int make_menu(const char *name, std::vector<const wchar_t *> keys) {
        keys.push_back(nullptr);
        return kovmenu_create_from_strings(name, keys.data(), nullptr, nullptr, nullptr);
    }

    static std::vector<std::wstring> keys_of(int menu) {
        std::vector<std::wstring> keys;
        for (int i = 0; i < items_count_of_menu(menu); i++)
            keys.push_back(key_text_of_menu_item(menu, i));
        return keys;
    }
};
