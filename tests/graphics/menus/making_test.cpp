#include "graphics/menus/making.h"

#include "base/trap_stack.h"
#include "graphics/menus/commands/command_script.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/menus/menu_types.h"
#include "support/captured_output.h"

using testing::ElementsAre;

namespace {

class MakingMenus : public CommandScript {
protected:
    static int make_long_menu(const char *name, int items) {
        std::vector<std::wstring> texts;
        for (int i = 0; i < items; i++)
            texts.push_back(L"ITEM " + std::to_wstring(i));
        std::vector<const wchar_t *> keys;
        for (const std::wstring &text : texts)
            keys.push_back(text.c_str());
        return make_menu(name, keys);
    }
};

} // namespace

TEST_F(MakingMenus, ShowsAsManyRowsAsThereIsRoomFor) {
    make_long_menu("LONG", 40);
    EXPECT_EQ(get_menu_items(kovmenu_make(0, "LONG")), 18);
    EXPECT_EQ(kovmenu_make(0, "LONG"), 0) << "it stays where it is";
    EXPECT_EQ(number_active_menus(), 0);
    make_long_menu("TEN", 10);
    EXPECT_EQ(get_menu_items(kovmenu_make_subset(0, "TEN", 1)), 3);
    make_long_menu("FULL", 22);
    EXPECT_EQ(get_menu_items(kovmenu_make_var_title_size(0, "FULL", -1, 22)), 22);
    make_long_menu("SHORT", 2);
    EXPECT_EQ(printed_by([] { EXPECT_EQ(get_menu_items(kovmenu_make_var_title_size(0, "SHORT", -1, 5)), 2); }),
              "W:make menu error wrong number of screen menu items\n");
    EXPECT_EQ(kovmenu_make(0, "NONE"), -1);
}

TEST_F(MakingMenus, LeavesNoTraceOfAMenuThatItRefuses) {
    make_long_menu("MAIN", 1);
    make_long_menu("TOO LONG", 23);
    kovmenu_make(0, "MAIN");
    EXPECT_EQ(printed_by([] { EXPECT_EQ(kovmenu_make_var_title_size(0, "TOO LONG", -1, 23), -1); }),
              "E:make menu error item count(23) in menu:TOO LONG exceeded\n");
    EXPECT_EQ(number_active_menus(), 0);
    EXPECT_EQ(num_of_commands_menu(), 0);

    for (int i = 1; i < most_active_menus; i++) {
        const std::string name = "MENU " + std::to_string(i);
        make_long_menu(name.c_str(), 1);
        EXPECT_EQ(kovmenu_make(0, name.c_str()), i);
    }
    EXPECT_EQ(printed_by([] { EXPECT_EQ(kovmenu_make(0, "TOO LONG"), -1); }),
              "***make menu error*** menu count 29 exceeded***\n");
    EXPECT_EQ(num_of_commands_menu(), 29);
}

TEST_F(MakingMenus, PutsSeveralMenusIntoOneFrame) {
    static const char *const parts[] = {"A", "B", "C", nullptr};
    for (int i = 0; i < 3; i++) {
        make_long_menu(parts[i], 4 + i);
        bind(parts[i], parts[i], leave);
    }
    int menus, items;
    EXPECT_EQ(kovmenu_make_compound(parts), 3);
    get_total_menus_and_items(find_menu_(L"A"), &menus, &items);
    EXPECT_THAT((std::vector{menus, items}), ElementsAre(3, 15));
    commands = {L"#"};
    kovmenu_action("A");
    EXPECT_EQ(number_active_menus(), -1) << "they are left together";

    EXPECT_EQ(kovmenu_make_compound_titled(parts), 3);
    get_total_menus_and_items(find_menu_(L"A"), &menus, &items);
    EXPECT_THAT((std::vector{menus, items}), ElementsAre(5, 17));
    EXPECT_EQ(number_active_menus(), 4);
    EXPECT_STREQ(m_key_text(1), "___B");
    EXPECT_EQ(s_m_item_accessible(1, 0), 0);
    commands = {L"#"};
    kovmenu_action("A");
    EXPECT_EQ(number_active_menus(), -1);
}

TEST_F(MakingMenus, ShowsAMenuAgainAsItWas) {
    make_writing_menu("MAIN", {"A", "B"});
    kovmenu_make(0, "MAIN");
    kovmenu_make_item_inaccessible("MAIN", "A");
    kovmenu_set_item("MAIN", "B");
    kovmenu_exit_up();
    kovmenu_make(0, "MAIN");
    EXPECT_EQ(s_m_item_accessible(0, 0), 1);
    EXPECT_EQ(s_m_item_highlight(0, 1), 0);
}

TEST_F(MakingMenus, AsksForOneOfSomeTexts) {
    static const wchar_t *const keys[] = {L"Red", L"Green", L"Blue", nullptr};
    commands = {L"Blue"};
    EXPECT_EQ(get_pick_from_user("COLOUR", keys, nullptr, L"Which?", nullptr), 2);
    commands = {L"#"};
    EXPECT_EQ(get_pick_from_user("COLOUR", keys, nullptr, L"Which?", nullptr), -1);
    EXPECT_EQ(number_active_menus(), -1);
}

TEST_F(MakingMenus, KnowsThoseOfDialogs) {
    make_writing_menu("~PH~FIRST", {"A"});
    make_writing_menu("~PH~OTHER", {"OPEN"});
    EXPECT_EQ(kovmenu_is_plchldr(0), 0) << "the first menu always has buttons";
    EXPECT_EQ(kovmenu_is_plchldr(1), 1);
    kovmenu_make(0, "~PH~FIRST");
    kovmenu_make(0, "~PH~OTHER");
    push_command_on_stack("OPEN", 0);
    EXPECT_EQ(kovmenu_top_cmd_from_dlg(), 1);
}

// Also the one that is off the screen, when it leaves a single menu there.
TEST_F(MakingMenus, ErrorsLeaveAllMenusButTheFirst) {
    for (const char *name : {"MAIN", "VIEW"})
        make_writing_menu(name, {"A"});
    trp_run(trap_write_error, [] {
        kovmenu_make(0, "MAIN");
        kovmenu_make(0, "VIEW");
        kovmenu_push();
        push_command_on_stack("A", 0);
        kovmenu_exit_action(3);
        trp_execute(trap_write_error);
    });
    trp_rm_trap();
    EXPECT_EQ(kovmenu_stack_size(), 0);
    EXPECT_EQ(number_active_menus(), 0);
    EXPECT_EQ(num_of_commands_menu(), 0);
    EXPECT_EQ(how_many_command_on_stack(), -1);
    EXPECT_EQ(return_exit_value(), no_exit_value);
}

TEST_F(MenuScreen, GivesPlacesBackThatTheDeviceRefuses) {
    static const wchar_t *const keys[] = {L"A", L"B", nullptr};
    kovmenu_create_from_strings("MAIN", keys, nullptr, nullptr, L"Ma@in");
    is_full = true;
    EXPECT_EQ(kovmenu_make(0, "MAIN"), -1);
    EXPECT_EQ(number_active_menus(), -1);
    EXPECT_EQ(num_of_commands_menu(), -1);
    is_full = false;
    EXPECT_EQ(kovmenu_make_var_title(0, "MAIN", 124), 0);
    EXPECT_EQ(menus[0].title, L"MainINTERCHANGE");
}

TEST_F(MenuScreen, KeepsAPushedMenuUntilTheDeviceTakesIt) {
    for (const char *name : {"MAIN", "VIEW", "ZOOM"}) {
        make_menu(name, 2);
        kovmenu_make(0, name);
    }
    push_menu();
    push_menu();
    is_full = true;
    EXPECT_EQ(pop_menu(), menu_push_refused);
    is_full = false;
    EXPECT_EQ(kovmenu_stack_size(), 2);
    EXPECT_EQ(pop_menu(), 0);
    EXPECT_EQ(pop_menu(), 0);
    EXPECT_STREQ(m_key_text(2), "ZOOM");
    EXPECT_EQ(num_of_commands_menu(), 2);
}
