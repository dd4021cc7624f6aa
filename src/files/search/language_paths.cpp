#include "files/search/language_paths.h"

#include "base/language.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/by_name/text_file_paths.h"
#include "files/search/installation.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"

#include <initializer_list>

namespace {

const std::string default_language = "usascii";

std::string platform_name() {
    return platform_name_by_id(get_platform());
}

std::string language_name() {
    return lang_name_by_id(get_language());
}

void set_installed_directory(const wchar_t *component, const std::string &subdirectory) {
    wide_path directory;
    get_system_path_to_directory(subdirectory.c_str(), directory);
    kov_search_component_set(component, directory);
}

// Not on a machine that has no name of its own in installations.
void set_machine_directory(const wchar_t *component, const std::string &subdirectory) {
    const std::string platform = platform_name();
    if (!platform.empty()) set_installed_directory(component, "/" + platform + subdirectory);
}

void set_application_directory(const wchar_t *component, const char *directory, const std::string &subdirectory) {
    if (directory && *directory)
        kov_search_component_set(component, to_wide((directory + subdirectory).c_str()).c_str());
}

} // namespace

void set_text_path(int, const char *language, int use_language) {
    if (*language && use_language) {
        set_machine_directory(L"MACHINE_LANG_TEXT_DIR", std::string("/text/") + language);
        if (translate_msg()) set_installed_directory(L"KOV_LANG_TEXT_DIR", std::string("/text/") + language);
    }
    set_installed_directory(L"KOV_TEXT_DIR", "/text/" + default_language);
    set_machine_directory(L"MACHINE_TEXT_DIR", "/text/" + default_language);
}

void set_menu_path(const char *application_directory, const char *language, int use_language) {
    if (*language && use_language && translate_menu()) {
        const std::string menus = std::string("/text/") + language + "/menus";
        set_application_directory(L"APP_LANG_MENU_DIR", application_directory, menus);
        set_installed_directory(L"KOV_LANG_MENU_DIR", menus);
    }
    const std::string menus = "/text/" + default_language + "/menus";
    set_application_directory(L"APP_MENU_DIR", application_directory, menus);
    set_installed_directory(L"KOV_MENU_DIR", menus);
}

void set_help_path(int, const char *language, int use_language) {
    if (*language && use_language && translate_help())
        set_installed_directory(L"KOV_LANG_HELP_DIR", std::string("/fullhelp/") + language);
    set_installed_directory(L"KOV_HELP_DIR", "/fullhelp/" + default_language);
}

int set_obj_path(int unused) {
    set_machine_directory(L"KOV_OBJ_DIR", "/obj");
    return unused;
}

const char *get_text_dir(narrow_destination result) {
    static std::string directory;
    directory = to_narrow(system_dir()) + "/text/" + language_name();
    store_text(result, directory);
    return directory.c_str();
}

// The lists of text_file_paths.h

namespace {

// What a list is for.
enum text_file_kind { texts = 1, menus, machine_texts, help, manufacturing_texts, all_texts };

struct listed_directory {
    int kind;
    std::string path; // below the installation
};

void add_directories(std::initializer_list<listed_directory> directories) {
    for (const auto &[kind, path] : directories)
        add_qelpath_to_array(kind, (system_dir() + to_wide(path.c_str())).c_str());
}

void add_language_directories(const std::string &language) {
    const std::string general = "/text/" + language, machine = "/" + platform_name() + general;
    add_directories({{all_texts, general}, {machine_texts, machine}});
    if (translate_msg())
        add_directories({{manufacturing_texts, machine},
                         {manufacturing_texts, machine + "/manufact"},
                         {texts, general},
                         {texts, general + "/manufact"}});
    if (translate_menu()) add_directories({{menus, general + "/menus"}});
    if (translate_help()) add_directories({{help, "/fullhelp/" + language}});
}

} // namespace

void init_qel_path_list() {
    if (get_language() != language_usascii) add_language_directories(language_name());
    const std::string general = "/text/" + default_language, machine = "/" + platform_name() + general;
    add_directories({{machine_texts, machine},
                     {manufacturing_texts, machine},
                     {manufacturing_texts, machine + "/manufact"},
                     {texts, general},
                     {all_texts, general},
                     {texts, general + "/manufact"},
                     {menus, general + "/menus"},
                     {help, "/fullhelp/" + default_language},
                     {texts, "/text"}});
}
