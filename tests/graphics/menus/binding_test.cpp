#include "graphics/menus/binding.h"

#include "base/function_registry.h"
#include "graphics/commands.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/menu_texts.h"

using testing::ElementsAre;

namespace {

using Binding = MenuTest;

int first(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return 1;
}
int second(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return 2;
}

} // namespace

TEST_F(Binding, NamesOfItemsSayWhatIsBound) {
    const int menu = make_menu("MAIN", {L"A", L"B"});
    const auto bound = [menu](const action &where) { return std::pair(where.function, where.data); };
    const std::pair<menu_action, std::intptr_t> none;
    const struct {
        const char *name;
        const action &where;
    } cases[] = {
        {"main", get_kov_menu_title(menu)->actions.main_action},
        {"a", get_kov_menu_item(menu, 0)->actions.main_action},
        {"#HEAD", *get_kov_menu_head(menu)},
        {"#TAIL", *get_kov_menu_tail(menu)},
        {"#S^MAIN", get_kov_menu_internal_item(menu, scroll_up_item)->actions.main_action},
    };
    std::intptr_t data = 0;
    for (const auto &[name, where] : cases) {
        EXPECT_EQ(kovmenu_on_button("MAIN", name, first, ++data, 0), 1) << name;
        EXPECT_EQ(bound(where), std::pair(menu_action{first}, data)) << name;
    }
    EXPECT_EQ(bound(get_kov_menu_item(menu, 1)->actions.main_action), none);
    for (const char *name : {"C", "#ALL"})
        EXPECT_EQ(kovmenu_on_button("MAIN", name, first, 0, 0), 0) << name;
    EXPECT_EQ(kovmenu_on_button("NONE", "A", first, 0, 0), 0);
}

TEST_F(Binding, ItemHasOnePreFunctionOfItsOwnAndOneForEachForeignOne) {
    const int menu = make_menu("MAIN", {L"A"});
    const auto &pre_functions = get_kov_menu_item(menu, 0)->actions.pre_functions;
    EXPECT_EQ(kovmenu_load_pre_func_ext("MAIN", "A", 5, 1), 0) << "nobody can call it";
    EXPECT_EQ(kovmenu_load_action_ext("MAIN", "A", 5, 1), 0);
    kov_rebind("kovmenu_call_foreign_func", first);
    kovmenu_load_pre_func("MAIN", "A", first, 0, 0);
    kovmenu_load_pre_func("MAIN", "A", second, 0, 0);
    kovmenu_load_pre_func_ext("MAIN", "A", 5, 1);
    kovmenu_load_pre_func_ext("MAIN", "A", 7, 2);
    kovmenu_load_pre_func_ext("MAIN", "A", 5, 3);
    ASSERT_EQ(pre_functions.size(), 3u);
    EXPECT_EQ(pre_functions[0].function, second);
    EXPECT_EQ(pre_functions[1].value, 3);

    // Otherwise it would be called with the words of the foreign function.
    EXPECT_EQ(kovmenu_load_action_ext("MAIN", "A", 5, 1), 1);
    kovmenu_on_button("MAIN", "A", first, 0, 0);
    EXPECT_EQ(get_kov_menu_item(menu, 0)->actions.main_action.id, 0);
    kov_rebind("kovmenu_call_foreign_func", nullptr);
}

TEST_F(Binding, RenamedMenuTakesTheNamesOfItsScrollItemsAlong) {
    const std::string name(37, 'M');
    const int menu = make_menu(name.c_str(), {L"A"}), other = make_menu("MAIN", {L"A"});
    kovmenu_append_title(name.c_str(), "1234");
    EXPECT_EQ(std::wstring(key_text_of_menu(menu)), std::wstring(37, L'M') + L"12");
    EXPECT_EQ(kovmenu_append_selfnames("MAIN", "_2"), 1);
    EXPECT_STREQ(key_text_of_menu(other), L"MAIN_2");
    EXPECT_STREQ(key_text_of_internal_menu_item(other, 0), L"#S^MAIN_2");
    EXPECT_EQ(kovmenu_truncate_selfnames("MAIN_2", "_2"), 1);
    EXPECT_STREQ(key_text_of_internal_menu_item(other, 1), L"#S!MAIN");
    EXPECT_EQ(kovmenu_truncate_title("MAIN", "_2"), 0);
}

TEST_F(Binding, TextsTellTheWayThroughTheMenus) {
    const int file = make_menu("FILE", {L"Save as"});
    make_menu("VIEW", {L"Zoom"});
    kovmenu_make(0, "FILE");
    kovmenu_make(0, "VIEW");
    get_open_menu(file)->item = 0;
    std::vector<std::wstring> lines;
    int width = 0;
    kovmenu_prepare_menu_path(&lines, num_of_commands_menu() + 1, &width, L"%0w%1w: %3w", L"%0w%1w (%2w)");
    EXPECT_THAT(lines, ElementsAre(L"FILE: Save as", L"  VIEW: "));
    EXPECT_EQ(width, 14);

    push_command_on_stack("zoom@view", 0);
    EXPECT_EQ(is_next_menu_command("Zoom", nullptr), 1);
    EXPECT_EQ(is_next_menu_command("Zoom", "File"), 0);
    kovmenu_clear_top_command();
    EXPECT_EQ(is_next_menu_command(nullptr, nullptr), 0);

    wchar_t label[5];
    EXPECT_EQ(kovmenu_get_button_label("FILE", "save as", 5, label), 1);
    EXPECT_STREQ(label, L"Save");
}
