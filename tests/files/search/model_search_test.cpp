/*
 * Checks how a model's type and name lead to its file. set_directories binds the current, project
 * and format directories, and the searches then try them with the extension that belongs to the
 * type. Two functions bound by name in the registry can answer in place of the directories.
 * Components and bound functions are shared settings, so the tests work within expect_in_child.
 */
#include "files/search/model_search.h"

#include "base/function_registry.h"
#include "files/search/object_search_list.h"
#include "files/search/search_components.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <cwchar>

namespace {

constexpr int section = 11, part = 2, format = 33;

std::wstring found(int type, const wchar_t *name, int *flag = nullptr) {
    wide_path path = L"";
    return get_full_path_for_model(type, name, path, flag) ? path : L"(none)";
}

void set_directories() {
    kov_search_component_set(L"CURRENT_DIR", L"here");
    kov_search_component_set(L"KOV_PROJECT_DIR", L"project");
    kov_search_component_set(L"KOV_FORMAT_DIR", L"formats");
}

} // namespace

TEST(ModelSearch, ObjectsAreFoundByTheirType) {
    const temporary_directory here{"here/", "project/a.prt.2", "project/a.sec.1", "project/b.frm", "formats/c.frm.4"};
    expect_in_child([] {
        set_directories();
        wide_path path;
        EXPECT_EQ(perform_search(part, L"a", path), 1);
        EXPECT_STREQ(path, L"project/a.prt.2");
        EXPECT_EQ(perform_search(format, L"a", path), 1);
        EXPECT_STREQ(path, L"project/a.sec.1"); // a section takes the place of a format
        EXPECT_EQ(perform_search(section, L"b", path), 0);
        EXPECT_EQ(perform_search(-99, L"a", path), 0);
        // c lies in the format directory, which perform_search does not reach for this request;
        // get_full_path_for_model does, and the format search setting reads 0 afterwards.
        EXPECT_EQ(perform_search(format, L"c", path), 0);
        EXPECT_EQ(found(format, L"c"), L"formats/c.frm.4");
        EXPECT_EQ(get_format_search(), 0);
    });
}

TEST(ModelSearch, AMemberHasTheFileOfItsFamily) {
    const temporary_directory here{"here/screw.prt.3", "project/screw.prt.9"};
    expect_in_child([] {
        set_directories();
        // The file sought is screw.prt, yet the path carries the full member name:
        // here/bolt<screw>.prt.3 is no file on disk, so it cannot be opened as it stands.
        EXPECT_EQ(found(part, L"bolt<screw>"), L"here/bolt<screw>.prt.3");
        EXPECT_EQ(found(part, L"screw"), L"here/screw.prt.3");
        EXPECT_EQ(found(part, L"bolt"), L"(none)");
        EXPECT_EQ(found(part, L"bolt<screw"), L"(none)");
    });
}

TEST(ModelSearch, HooksAreAskedBeforeAndAfterTheCurrentDirectory) {
    const temporary_directory here{"here/a.prt", "project/b.prt"};
    expect_in_child([] {
        set_directories();
        // This function writes a flag and a path even when it declines, which it does for names
        // that do not begin with r. Neither may show in the result for a, whose flag must be 0.
        kov_bind<model_finder>("search_remote_obj_n_pom_list",
                               [](int, const wchar_t *name, wchar_t(*path)[256], int *flag) {
                                   *flag = 7;
                                   std::wcscpy(*path, L"/remote");
                                   return std::intptr_t{*name == L'r'};
                               });
        // Accepts whatever it is asked. That a is still found in here shows that the current
        // directory comes first, and /linked for b shows that the project directory comes later.
        kov_bind<model_finder>("vrdlinks_search", [](int, const wchar_t *, wchar_t(*path)[256], int *flag) {
            *flag = 8;
            std::wcscpy(*path, L"/linked");
            return std::intptr_t{1};
        });
        int flag;
        EXPECT_EQ(found(part, L"r", &flag), L"/remote");
        EXPECT_EQ(flag, 7);
        EXPECT_EQ(found(part, L"a", &flag), L"here/a.prt");
        EXPECT_EQ(flag, 0);
        EXPECT_EQ(found(part, L"b", &flag), L"/linked");
        EXPECT_EQ(flag, 8);
    });
}
