#include "graphics/menus/stack.h"

#include "base/trap_stack.h"
#include "graphics/commands.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/menu_types.h"

using testing::ElementsAre;

namespace {

class MenuStack : public MenuTest {
protected:
    static void open(std::initializer_list<const char *> menus, int type = menu_type::main) {
        for (const char *name : menus) {
            make_menu(name, {L"A", L"B"});
            kovmenu_make(type, name);
        }
    }
    static std::vector<std::wstring> on_screen() {
        std::vector<std::wstring> keys;
        for (int slot = 0; slot <= number_active_menus(); slot++)
            keys.push_back(m_key_text_ws(slot));
        return keys;
    }
};

} // namespace

TEST_F(MenuStack, AuxiliaryMenusGoAndComeWithTheirMainMenu) {
    open({"MAIN", "VIEW"});
    open({"ZOOM", "FACTOR"}, menu_type::auxiliary);
    mark_menu_column(find_menu_(L"VIEW"), 2);
    EXPECT_EQ(push_menu(), 0);
    EXPECT_THAT(on_screen(), ElementsAre(L"MAIN"));
    EXPECT_EQ(push_menu(), no_menu_to_push);
    EXPECT_EQ(pop_menu(), 0);
    EXPECT_THAT(on_screen(), ElementsAre(L"MAIN", L"VIEW", L"ZOOM", L"FACTOR"));
    EXPECT_EQ(get_menu_column(find_menu_(L"VIEW")), 2);
    EXPECT_EQ(get_menu_items(1), 2);
    EXPECT_EQ(pop_menu(), stack_is_empty);

    EXPECT_EQ(push_one_menu(), 0);
    EXPECT_THAT(on_screen(), ElementsAre(L"MAIN", L"VIEW", L"ZOOM"));
    EXPECT_EQ(clear_menu_stack_until(find_menu_(L"VIEW")), 0);
    EXPECT_EQ(clear_menu_stack_until(find_menu_(L"FACTOR")), 1);
    EXPECT_EQ(kovmenu_stack_size(), 0);
}

TEST_F(MenuStack, RefusesWhatWouldNotComeBack) {
    open({"MAIN", "VIEW"});
    set_menu_push_pop_disabled(1);
    EXPECT_EQ(push_menu(), menu_push_refused);
    set_menu_push_pop_disabled(0);
    push_menu();
    open({"NEWER"});
    EXPECT_EQ(pop_menu(), menu_push_refused) << "it stands in front of the newest menu";
    EXPECT_THAT(on_screen(), ElementsAre(L"MAIN", L"NEWER"));
}

// A menu may be opened outside the region that an error ends, and left in it.
TEST_F(MenuStack, ErrorsLeaveTheMenusOfTheirRegion) {
    const int code = trp_run(trap_memory_error, [] {
        open({"MAIN"});
        trp_run(trap_write_error, [] {
            open({"VIEW", "ZOOM"});
            push_menu();
            trp_execute(trap_write_error);
        });
        EXPECT_EQ(kovmenu_stack_size(), 0);
        trp_rm_trap();
        EXPECT_THAT(on_screen(), ElementsAre(L"MAIN"));
        kovmenu_exit_up();
        EXPECT_EQ(trp_rm_cleanup(), 0);
    });
    EXPECT_EQ(code, 0);
}
