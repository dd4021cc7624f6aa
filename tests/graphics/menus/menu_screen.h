// Menus of a test on a device that remembers where they are and how their rows look.
#pragma once
#include "graphics/menus/cascading.h"
#include "graphics/menus/display.h"
#include "graphics/menus/making.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/top_rows.h"
#include "graphics/toolkit_windows.h"

#include <map>

struct device_menu {
    std::wstring title;
    double x = 0, top = 0, width = 0, height = 0; // of its rows
    std::vector<row_outline> outlines;
    std::map<int, row_colours> rows;
};

class MenuScreen : public MenuTest {
protected:
    // On the screen, by their slots. The device refuses menus while `is_full`, and answers that a menu was moved by so
    // much.
    static inline std::vector<device_menu> menus;
    static inline bool is_full;
    static inline double moved_by;

    MenuScreen() {
        menus.assign(most_active_menus, {});
        is_full = false;
        moved_by = 0;
        set_menu_stand_column_start(25, 27);
        init_forced_cascading();
    }

    static int make_menu(const char *name, int items) {
        std::vector<std::wstring> keys;
        for (int i = 0; i < items; i++)
            keys.push_back(L"ITEM " + std::to_wstring(i));
        std::vector<const wchar_t *> texts;
        for (const std::wstring &key : keys)
            texts.push_back(key.c_str());
        return MenuTest::make_menu(name, texts);
    }
    using MenuTest::make_menu;

    static int open(const char *name, unsigned type = 0, int total_items = 0, int total_menus = 1) {
        const int menu = find_menu_named(name), rows = screen_menu_items_number(menu);
        check_menu_screen_place(menu, type, total_items ? total_items : rows, total_menus, current_column);
        add_menu_command(menu, type);
        return _kovmenu_make_(-1, type, key_text_of_menu(menu), total_items, std::min(rows, 18), 0, total_menus, -1);
    }

private:
    struct windows_with_device : ToolkitWindows {
        windows_with_device() {
            use_device();
            graph_fns &device = get_current_window_address()->functions;
            device.is_in_screen = [](graph_window *, double x, double y) -> int {
                return x > 0 && x < 33 && y > 0 && y < 28;
            };
            device.make_menu = [](graph_window *, int, int, const wchar_t *title, double x, double y, double height,
                                  double width, double frame_height) -> int {
                if (!is_full) menus[number_active_menus()] = {title, x, y + frame_height, width, height, {}, {}};
                return is_full;
            };
            device.update_menu_frame_pos = [](graph_window *, int slot) -> int {
                set_menu_position(slot, 0, get_menu_position(slot, 0) + moved_by);
                return moved_by != 0;
            };
            device.define_menu_item_arr = [](int slot, double x, double y, double width, double height, int, double,
                                             double, int) -> int {
                menus[slot].outlines.push_back({x, y, width, height});
                return 1;
            };
            device.put_menu_item = [](graph_window *, const menu_row *row, int text, int background, int mark,
                                      int swatch, int face, int light, int dark) -> int {
                menus[row->slot].rows[row->row] = {text, background, mark, swatch, face, light, dark};
                return 0;
            };
            device.delete_menu = [](graph_window *, int slot) -> int {
                menus[slot] = {};
                return 0;
            };
        }
        void TestBody() override {}
    } windows;
};
