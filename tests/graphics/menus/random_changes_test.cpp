// Menus are changed in any order, also while they are open: whatever is refused, rows and defaults lead to items.
#include "graphics/menu_binding.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/modes.h"
#include "graphics/menus/records.h"
#include "graphics/menus/removal.h"
#include "graphics/menus/stack.h"
#include "support/captured_output.h"

#include <random>

namespace {

const char *const menus[] = {"A", "B", "C", "D"};
const char *const items[] = {"ONE", "Two", "three", "FOUR", "A"};

class RandomMenuChanges : public MenuTest {
protected:
    const char *any_menu() { return menus[random() % std::size(menus)]; }
    const char *any_item() { return items[random() % std::size(items)]; }
    int any_number() { return static_cast<int>(random() % 7) - 2; }

    void change_something() {
        static const wchar_t *const values[] = {L"one", L"TWO", L"three", nullptr};
        const char *menu = any_menu(), *item = any_item();
        const int number = find_menu_named(menu), value = any_number();
        switch (random() % 18) {
        case 0:
            make_menu(menu, {L"one", L"two", L"three", L"four"});
            break;
        case 1:
            make_menu(menu, {L"one"});
            break;
        case 2:
            kovmenu_create_list_menu(menu, values, nullptr, nullptr, nullptr, 1 + value % 2);
            break;
        case 3:
            kovmenu_expand_from_strings(menu, values, nullptr, nullptr);
            break;
        case 4:
            kovmenu_remove_item(menu, item);
            break;
        case 5:
            kovmenu_remove_permanent(menu, item);
            break;
        case 6:
            kovmenu_set_item_location(menu, item, value);
            break;
        case 7:
            kovmenu_set_item_visible(menu, item, value & 1);
            break;
        case 8:
            kovmenu_reset_mode(menu, value);
            break;
        case 9:
            kovmenu_set_default_item(menu, item);
            break;
        case 10:
            kovmenu_make_item_inaccessible(menu, item);
            break;
        case 11:
            kovmenu_on_button(menu, item, nullptr, 0, 0);
            break;
        case 12:
            set_menu_toggle_item(number, value, value & 1);
            break;
        case 13:
            push_menu();
            break;
        case 14:
            pop_menu();
            break;
        case 15:
            leave_newest_menu();
            break;
        default:
            kovmenu_make(value & 1, menu);
        }
    }

    static void leave_newest_menu() {
        if (number_active_menus() < 0) return;
        const int menu = index_of_active_menu(number_active_menus());
        clean_command_path_until(menu);
        delete_menu(0);
    }

    static void check_menus() {
        for (int menu = 0; menu < number_of_menus(); menu++) {
            for (int i = 0; i < items_count_of_menu(menu); i++)
                ASSERT_TRUE(get_kov_menu_item(menu, i));
            ASSERT_FALSE(get_kov_menu_item(menu, items_count_of_menu(menu)));
            const auto &record = *get_kov_menu(menu);
            ASSERT_EQ(key_text_of_menu_item(menu, record.default_index), record.default_item);
        }
        for (int slot = 0; slot <= number_active_menus(); slot++)
            for (int row = 0; s_m_item_exists(slot, row); row++)
                ASSERT_TRUE(get_s_m_item(slot, row)) << slot << " " << row;
    }

    std::mt19937 random{12};
};

} // namespace

TEST_F(RandomMenuChanges, LeaveMenusSound) {
    printed_by([this] { // what is wrong with menus without items
        for (int i = 0; i < 20000 && !HasFatalFailure(); i++) {
            change_something();
            check_menus();
        }
    });
}
