/*
 * Checks which directories the search components get for text, menu, help and object files, in the
 * default language and in french. The system directory is set first, because the other setters
 * build paths below it; then the components are read back or searched through. They are shared
 * settings, so the checks run within expect_in_child.
 */
#include "files/search/language_paths.h"

#include "base/language.h"
#include "files/by_name/text_file_paths.h"
#include "files/search/installation.h"
#include "files/search/search_components.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

namespace {

struct expected_path {
    const wchar_t *component, *path;
};

void expect_paths(std::initializer_list<expected_path> expected) {
    for (const auto &[component, path] : expected) {
        const wchar_t *found = kov_search_get_path(component);
        // Null becomes (none) on both sides before the comparison, since a std::wstring cannot be
        // made from a null pointer. A null path in a table thus demands that the component has
        // none.
        EXPECT_EQ(found ? std::wstring(found) : L"(none)", path ? path : L"(none)") << std::wstring(component);
    }
}

} // namespace

TEST(LanguagePaths, TheDefaultLanguageHasItsDirectories) {
    expect_in_child([] {
        set_system_dir("/opt/kovr");
        // The empty language stands for the default one, which fills the plain components and
        // leaves those with LANG in their names without a path.
        set_text_path(0, "", 1);
        set_menu_path("/app", "", 1);
        set_help_path(0, "", 1);
        EXPECT_EQ(set_obj_path(5), 5);
        expect_paths({{L"KOV_TEXT_DIR", L"/opt/kovr/text/usascii"},
                      {L"MACHINE_TEXT_DIR", L"/opt/kovr/sun4_solaris/text/usascii"},
                      {L"KOV_LANG_TEXT_DIR", nullptr},
                      {L"MACHINE_LANG_TEXT_DIR", nullptr},
                      {L"APP_MENU_DIR", L"/app/text/usascii/menus"},
                      {L"KOV_MENU_DIR", L"/opt/kovr/text/usascii/menus"},
                      {L"APP_LANG_MENU_DIR", nullptr},
                      {L"KOV_HELP_DIR", L"/opt/kovr/fullhelp/usascii"},
                      {L"KOV_LANG_HELP_DIR", nullptr},
                      {L"KOV_OBJ_DIR", L"/opt/kovr/sun4_solaris/obj"}});
    });
}

TEST(LanguagePaths, OtherLanguagesAddTheirsWhereTextsAreTranslated) {
    expect_in_child([] {
        set_system_dir("/opt/kovr");
        set_translate_msg(0);
        set_text_path(0, "french", 1);
        set_menu_path(nullptr, "french", 1);
        // The last argument is 0 here, and the french help directory stays unset.
        set_help_path(0, "french", 0);
        expect_paths({{L"MACHINE_LANG_TEXT_DIR", L"/opt/kovr/sun4_solaris/text/french"},
                      {L"KOV_LANG_TEXT_DIR", nullptr},
                      {L"KOV_LANG_MENU_DIR", L"/opt/kovr/text/french/menus"},
                      {L"APP_LANG_MENU_DIR", nullptr},
                      {L"APP_MENU_DIR", nullptr},
                      {L"KOV_LANG_HELP_DIR", nullptr}});
        // With 0 the machine's french text directory was set but not the general one; the french
        // menus came through all the same. set_text_path runs again so that it works with the new
        // value.
        set_translate_msg(1);
        set_text_path(0, "french", 1);
        expect_paths({{L"KOV_LANG_TEXT_DIR", L"/opt/kovr/text/french"}});
    });
}

TEST(LanguagePaths, TextFilesAreFoundInTheUsersLanguageFirst) {
    const temporary_directory here{"text/usascii/a.txt", "text/french/a.txt", "text/usascii/menus/a.mnu",
                                   "fullhelp/french/a.hlp"};
    expect_in_child([&] {
        set_system_dir(here.path.c_str());
        // Chosen before init_qel_path_list, so that the lists are made for french.
        set_language(language_french);
        EXPECT_EQ(get_text_dir(), here.path.string() + "/text/french");
        init_qel_path_list();
        // a.txt exists in both languages and the french one wins. a.mnu exists only under usascii,
        // so the search has to fall back to it. Kinds 1 and 6 both lead to the text directories.
        const struct {
            int kind;
            const wchar_t *name, *place;
        } cases[] = {{1, L"a.txt", L"/text/french/"},
                     {6, L"a.txt", L"/text/french/"},
                     {2, L"a.mnu", L"/text/usascii/menus/"},
                     {4, L"a.hlp", L"/fullhelp/french/"}};
        for (const auto &[kind, name, place] : cases) {
            wchar_t path[256];
            EXPECT_EQ(search_for_qel_file(name, kind, path), 1);
            EXPECT_EQ(path, here.path.wstring() + place + name);
        }
        EXPECT_EQ(search_for_qel_file(L"a.txt", 3, nullptr), 0);
    });
}
