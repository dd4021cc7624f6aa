#include "graphics/menus/selection/files.h"

#include "base/function_registry.h"
#include "base/growable_array.h"
#include "files/vzo/object_types.h"
#include "graphics/menus/commands/command_script.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/selection/names.h"
#include "graphics/menus/selection/object_folders.h"
#include "graphics/toolkit/settings.h"
#include "graphics/windows.h"
#include "support/captured_output.h"
#include "support/given_input.h"
#include "support/temporary_directory.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A function of the application, until the end of a block.
class bound_name {
public:
    template <class F> bound_name(const char *name, F function) : name(name) { kov_rebind(name, function); }
    ~bound_name() { kov_rebind(name, kov_call_default_func); }
    bound_name(const bound_name &) = delete;

private:
    const char *name;
};

class Selection : public CommandScript {
protected:
    void SetUp() override {
        CommandScript::SetUp();
        kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
        const std::string items = "\n\n#\nDone#Select\nTakes them\n#\nQuit#Select\nLeaves them\n#\n";
        write_file("selectfile.mnu", "SELECT#FILE" + items);
        write_file("selectstring.mnu", "SELECT#STRINGS" + items);
        make_writing_menu("MAIN", {"VIEW"});
        kovmenu_make(0, "MAIN");
    }
    void TearDown() override {
        EXPECT_EQ(number_active_menus(), 0) << "only the main menu is left";
        EXPECT_EQ(selection_in_use(), 0);
        CommandScript::TearDown();
    }

    static std::vector<std::string> choose(const file_question &question, std::deque<std::wstring> given) {
        commands = std::move(given);
        file_name *files = nullptr;
        std::vector<std::string> names;
        const std::string top = std::filesystem::current_path().string() + "/";
        for (int k = 0, count = kovmenu_select_inquire_files(question, &files); k < count; k++) {
            const std::string name = to_narrow(files[k]);
            names.push_back(name.starts_with(top) ? name.substr(top.size()) : name);
        }
        return names;
    }

    const temporary_directory directory{"a.txt.1",     "a.txt.3",          "b.txt.1",     "c.dat.1",
                                        "sub/d.txt.1", "sub/deep/e.txt.1", "sub2/f.txt.2"};
};

} // namespace

TEST_F(Selection, FindsFilesInThreeDirectories) {
    wchar_t pattern[] = L"*.txt";
    file_question question;
    question.pattern = pattern;
    EXPECT_THAT(choose(question, {L"a.txt", L"/sub", L"d.txt", L"/deep", L"e.txt", L"Done Select"}),
                ElementsAre("a.txt.3", "sub/d.txt.1", "sub/deep/e.txt.1"));
    EXPECT_THAT(choose(question, {L"/sub2", L"f.txt", L"UP..", L"b.txt", L"b.txt", L"Done Select"}),
                ElementsAre("sub2/f.txt.2"));
    EXPECT_THAT(choose(question, {L"a.txt", L"Quit Select"}), IsEmpty());
    EXPECT_THAT(choose(question, {L"a.txt", L"#", L"#"}), IsEmpty());
    question.most = 2;
    EXPECT_THAT(choose(question, {L"b.txt", L"a.txt"}), ElementsAre("a.txt.3", "b.txt.1"));
    question.version = -1;
    question.most = 1;
    EXPECT_THAT(choose(question, {L"a.txt.1"}), ElementsAre("a.txt.1"));
}

// Neither the files nor the way in which they were offered.
TEST_F(Selection, KeepsNothingForTheNextOne) {
    selection_request request;
    request.pattern = L"*.txt";
    std::vector<file_selection> *chosen = nullptr;
    commands = {L"a.txt", L"/sub", L"Quit Select"};
    EXPECT_EQ(kovmenu_select_files(request, &chosen), 0);
    EXPECT_THAT(*chosen, IsEmpty());
    request.folders |= offered_folder::directory_alone;
    commands = {L"Quit Select"};
    kovmenu_select_files(request, &chosen);

    wchar_t pattern[] = L"*.txt";
    file_question question;
    question.pattern = pattern;
    EXPECT_THAT(choose(question, {L"/sub", L"d.txt", L"Done Select"}), ElementsAre("sub/d.txt.1"));
}

TEST_F(Selection, EndsWhenItsFolderHasBecomeEmpty) {
    selection_request request;
    request.directory = L"sub2";
    request.folders = offered_folder::directory_alone;
    kovmenu_priority("MAIN", "VIEW", immediate_priority);
    bind("MAIN", "VIEW", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        return static_cast<int>(std::filesystem::remove("sub2/f.txt.2"));
    });
    std::vector<file_selection> *chosen;
    commands = {L"VIEW", L"Directory", L"for the main menu"};
    EXPECT_EQ(kovmenu_select_files(request, &chosen), 0);
    EXPECT_EQ(commands.size(), 1u);
}

TEST_F(Selection, FindsDirectories) {
    wchar_t pattern[] = L"Select Dir";
    file_question question;
    question.pattern = pattern;
    EXPECT_THAT(choose(question, {L"/sub", L"Done Select"}), ElementsAre("sub/"));
    EXPECT_THAT(choose(question, {L"/sub", L"/deep", L"HERE"}), ElementsAre("sub/deep/"));
}

TEST_F(Selection, OffersFoldersOfItsCaller) {
    const wchar_t *const directories[] = {L"sub", L"sub2", nullptr}, *const keys[] = {L"FIRST", L"SECOND", nullptr};
    std::vector<file_selection> *chosen;
    commands = {L"d.txt", L"SECOND", L"f.txt", L"Done Select"};
    ASSERT_EQ(kovmenu_select_files_from_dirs(directories, keys, nullptr, -1, L"*.txt", &chosen), 2);
    EXPECT_STREQ((*chosen)[0].name, L"d.txt");
    EXPECT_STREQ((*chosen)[1].name, L"f.txt");
    EXPECT_TRUE(std::wstring(chosen->back().base_directory).ends_with(L"/sub2"));
}

TEST_F(Selection, TakesNamesThatAreTyped) {
    const wchar_t *const directories[] = {L"sub", nullptr}, *const keys[] = {L"FIRST", nullptr};
    const int before = set_show_enter_name_menu(1);
    const given_input input("none.txt\nb.txt\nsub2/f.txt.2\n");
    std::vector<file_selection> *chosen;
    for (const wchar_t *name : {L"b.txt", L"f.txt"}) {
        commands = {L"Enter Name Fldr"};
        ASSERT_EQ(kovmenu_select_files_from_dirs(directories, keys, nullptr, -1, L"*", &chosen), 1);
        EXPECT_STREQ(chosen->front().name, name);
    }
    EXPECT_EQ(chosen->front().version, 2);
    EXPECT_TRUE(std::wstring(chosen->front().relative_directory).ends_with(L"/sub2"));
    set_show_enter_name_menu(before);
}

TEST_F(Selection, ShowsOfALibraryWhatItsIndexNames) {
    write_file("sub/index.mnu", "BOLTS\n\n#\nE Long#bolt\nA bolt\n#\nD.TXT Nut\nA nut\n#\nNONE\n\n#\n/DEEP\n\n#\n");
    file_folder folder;
    set_general_directory(&folder.root, L"sub");
    folder.current = folder.root;
    std::vector<list_entry> entries;
    EXPECT_EQ(scan_stackbin_folder(folder, &entries), L"BOLTS");
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].key, L"D.TXT");
    EXPECT_EQ(entries[1].key, L"/deep");
}

TEST_F(Selection, FindsObjectsInTheFirstDirectoryThatHasThem) {
    for (const char *file : {"sub/x.prt.1", "sub/x.prt.4", "sub2/x.prt.9", "sub2/y.prt.2"})
        write_file(file, "");
    kov_search_component_set(L"FIRST_DIR", L"sub/");
    kov_search_component_set(L"SECOND_DIR", L"sub2/");
    const wchar_t *name = nullptr;
    commands = {L"x.prt"};
    ASSERT_EQ(kov_search_inquire_files({ext_to_type(L"prt")}, "FIRST_DIR,SECOND_DIR", nullptr, &name), 0);
    EXPECT_TRUE(std::wstring(name).ends_with(L"sub/x.prt.4"));
}

TEST_F(Selection, OffersObjectsInTheSessionOfTheApplication) {
    static const wchar_t *const names[] = {L"NUT", L"", L"BOLT", L"HIDDEN", L"FAMILY"};
    const bound_name functions[] = {
        {"get_list_name_by_type", +[](int type, graph_window *) { return std::intptr_t{type == 2 ? 7 : -1}; }},
        {"first_in_name_list", +[](std::intptr_t list) { return list == 7 ? 0 : -1; }},
        {"next_in_name_list", +[](std::intptr_t, int id) { return id < 4 ? id + 1 : -1; }},
        {"get_name_list_name", +[](std::intptr_t, int id) { return names[id]; }},
        {"get_name_list_sub_class_type", +[](std::intptr_t, int id) { return id == 4 ? 5 : 0; }},
        {"get_name_list_ptr", +[](std::intptr_t, int id) { return std::intptr_t{id + 100}; }},
        {"is_model_invis_to_user", +[](std::intptr_t object) { return static_cast<int>(object == 103); }}};
    file_folder folder;
    folder.filters = {{1, object_filter::none, {}}, {2, object_filter::without_listed, {5}}};
    folder.pattern = L"*.asm*,*.prt*";
    std::vector<list_entry> entries;
    scan_inmem_folder(folder, &entries);
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].key, L"BOLT.PRT");
    EXPECT_EQ(entries[1].key, L"NUT.PRT");

    selection_request request;
    request.folders = offered_folder::session;
    request.filters = folder.filters;
    std::vector<file_selection> *chosen;
    commands = {L"NUT.PRT", L"Done Select"};
    ASSERT_EQ(kovmenu_select_files(request, &chosen), 1);
    EXPECT_STREQ(chosen->front().name, L"NUT.PRT");
    request.pattern = L"*.asm*";
    EXPECT_EQ(kovmenu_select_files(request, &chosen), 0);
}

TEST_F(Selection, AsksTheApplicationForObjectsItHasLinksTo) {
    const bound_name functions[] = {{"get_list_name_by_type", +[](int, graph_window *) { return std::intptr_t{7}; }},
                                    {"get_ll_obj_names_by_type",
                                     +[](int, wchar_t(**names)[256]) {
                                         for (const wchar_t *name : {L"shop/nut.prt", L"shop/bolt.prt"})
                                             std::wcscpy(*xar_extend(names, 1), name);
                                         return 0;
                                     }},
                                    {"set_sel_ll_obj_file_path", +[](const wchar_t *name, file_selection *file) {
                                         *file = named_selection(L"found.prt", 3, L"/there");
                                         return static_cast<int>(std::wcscmp(name, L"shop/nut.prt") != 0);
                                     }}};
    selection_request request;
    request.folders = offered_folder::links;
    request.filters = {{1, object_filter::none, {}}};
    std::vector<file_selection> *chosen;
    commands = {L"shop/nut.prt", L"Done Select"};
    ASSERT_EQ(kovmenu_select_files(request, &chosen), 1);
    EXPECT_STREQ(chosen->front().name, L"found.prt");
    commands = {L"shop/bolt.prt", L"Done Select"};
    EXPECT_EQ(kovmenu_select_files(request, &chosen), 0) << "its file is not known";
}

TEST(SelectionNames, AreShownWithoutTheirDirectories) {
    file_folder folder;
    folder.scan = scan_list_folder;
    folder.given = {{L"shop/nut.prt", L"", L""}, {L"/shop", L"", L""}, {L"half", L"1/2 inch", L""}};
    folder.shows_bare_names = true;
    std::vector<std::wstring> shown;
    for (const list_entry &entry : list_of(folder, "", {}).entries)
        shown.push_back(entry.label);
    EXPECT_THAT(shown, ElementsAre(L"nut.prt", L"/shop", L"1/2 inch"));
}

TEST_F(Selection, LeavesTheChoiceToAnApplicationThatHasDialogs) {
    const bound_name function{"odd_search_file", +[](const selection_request *request, std::vector<file_selection> **) {
                                  return request->most + 40;
                              }};
    selection_request request;
    request.most = 2;
    std::vector<file_selection> *chosen;
    const int before = set_use_file_open_utility(1);
    EXPECT_EQ(kovmenu_select_files(request, &chosen), 42);
    set_use_file_open_utility(before);
    commands = {L"Quit Select"};
    EXPECT_EQ(kovmenu_select_files(request, &chosen), 0);
}

TEST_F(Selection, TakesAPatternInPlaceOfAName) {
    const given_input input("sub/d*\nsub/d*\n");
    file_question question;
    question.prompt = L"plan";
    question.up_at_root = 1;
    EXPECT_THAT(choose(question, {L"d.txt", L"Done Select"}), ElementsAre("sub/d.txt.1"));
    const bound_name function{"gen_files_search_string", +[](int type, const wchar_t *pattern) {
                                  return type == 0 && !std::wcscmp(pattern, L"d*") ? L"*.dat,*.none" : L"*";
                              }};
    EXPECT_THAT(choose(question, {L"UP..", L"c.dat", L"Done Select"}), ElementsAre("c.dat.1"));
}

TEST_F(Selection, KnowsFilesOfAProjectByTheirPlaceInIt) {
    const bound_name function{"kov_proj_dir_to_local_path",
                              +[](const wchar_t *, wchar_t *directory, wchar_t *name, wchar_t *) {
                                  std::wcscpy(directory, L"/project");
                                  return static_cast<int>(!std::wcscmp(name, L"b.txt"));
                              }};
    const wchar_t *const directories[] = {L"", nullptr}, *const keys[] = {L"Project Dir", nullptr};
    std::vector<file_selection> *chosen;
    commands = {L"a.txt", L"b.txt", L"Done Select"};
    ASSERT_EQ(kovmenu_select_files_from_dirs(directories, keys, nullptr, -1, L"*.txt", &chosen), 1);
    EXPECT_STREQ(chosen->front().name, L"b.txt");
    EXPECT_STREQ(chosen->front().relative_directory, L"/project");
}

TEST_F(Selection, FindsTexts) {
    const wchar_t *const strings[] = {L"ONE", L"TWO", L"THREE", L"FOUR", L"FIVE", L""};
    selected_string *selected;
    commands = {L"FIVE", L"ONE", L"Done Select"};
    ASSERT_EQ(kov_select_strings(L"NUMBERS", strings, -1, nullptr, &selected), 2);
    EXPECT_STREQ(selected[0], L"ONE");
    EXPECT_STREQ(selected[1], L"FIVE");
    commands = {L"THREE", L"TWO"};
    EXPECT_EQ(kov_select_strings(L"NUMBERS", strings, 2, nullptr, &selected), 2);
    commands = {L"THREE", L"Quit Select"};
    EXPECT_EQ(kov_select_strings(L"NUMBERS", strings, 2, nullptr, &selected), 0);
    EXPECT_EQ(selected, nullptr);
}

// Behind another folder more may be marked than are allowed.
TEST_F(Selection, TakesNoMoreTextsThanAllowed) {
    const wchar_t *const strings[] = {L"ONE", L"TWO", L"THREE", L""};
    selected_string *selected;
    commands = {L"ONE", L"List", L"TWO", L"THREE"};
    ASSERT_EQ(kov_select_strings(L"NUMBERS", strings, 2, nullptr, &selected), 2);
    EXPECT_STREQ(selected[1], L"TWO");
}

TEST_F(Selection, FindsTextsInTheMiddleOfAnotherOne) {
    kovmenu_priority("MAIN", "VIEW", immediate_priority);
    bind("MAIN", "VIEW", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        const wchar_t *const strings[] = {L"ONE", L"TWO", L""};
        selected_string *selected;
        EXPECT_EQ(kov_select_strings(L"NUMBERS", strings, -1, nullptr, &selected), 1);
        EXPECT_STREQ(selected[0], L"TWO");
        return 0;
    });
    wchar_t pattern[] = L"*.txt";
    file_question question;
    question.pattern = pattern;
    EXPECT_THAT(choose(question, {L"a.txt", L"VIEW", L"TWO", L"Done Select", L"b.txt", L"Done Select"}),
                ElementsAre("a.txt.3", "b.txt.1"));
}

TEST(SelectionPaths, AreCutBehindWholeDirectoriesOnly) {
    std::vector<file_selection> selections;
    for (const wchar_t *path : {L"/a/b/x", L"/a/bc/x", L"/a/b"})
        selections.push_back(named_selection(L"f", 0, path));
    parse_path_selection(&selections, L"/a/b");
    std::vector<std::wstring> paths;
    for (const file_selection &selection : selections)
        paths.push_back(std::wstring(selection.base_directory) + L":" + selection.relative_directory);
    EXPECT_THAT(paths, ElementsAre(L"/a/b:x", L":/a/bc/x", L"/a/b:"));
}
