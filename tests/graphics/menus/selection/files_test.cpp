#include "graphics/menus/selection/files.h"

#include "files/vzo/object_types.h"
#include "graphics/menus/commands/command_script.h"
#include "graphics/menus/selection/names.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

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
