/*
 * Sets up the places where resource files are looked for, and opens files found there.
 * uif_search_path_init fills the search components from the language, the application's name and
 * the environment. uif_search_fopen then searches the list that its caller names, and falls back
 * on a function bound under uif_search_function_name. uif_may_start_programs reads the user
 * components again, so it knows those directories only after the initialization.
 */
#include "base/function_registry.h"
#include "base/growable_array.h"
#include "base/language.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/by_name/own_files.h"
#include "files/search/file_search.h"
#include "files/search/installation.h"
#include "files/search/language_paths.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"
#include "uif/application.h"
#include "uif/text_files.h"

#include <algorithm>
#include <cstdlib>

namespace {

void set_installed_directory(const wchar_t *component, int language) {
    wide_path directory;
    const std::string subdirectory = std::string("/text/") + lang_name_by_id(language) + "/resource";
    get_system_path_to_directory(subdirectory.c_str(), directory);
    kov_search_component_set(component, directory);
}

// For the application "demo" that of DEMO_RES_DIRECTORY.
void set_application_directory() {
    const char *const application = uif_application_name();
    if (!application) return;
    std::string variable = std::string(application) + "_RES_DIRECTORY";
    // The string is converted onto itself.
    kov_cnvrt_to_upper(variable.c_str(), variable.data());
    if (const char *directory = std::getenv(variable.c_str()))
        kov_search_component_set(L"UIF_USER_APP_RESOURCE", to_wide(directory).c_str());
}

void set_user_directories() {
    constexpr narrow_path none[1] = {};
    const char *directories = std::getenv("UIF_USER_DIR");
    if (!directories) return;
    kov_search_init_srch_array(L"UIF_USER_RESOURCE", none);
    add_to_search_path_array(L"UIF_USER_RESOURCE", to_wide(directories).c_str());
}

} // namespace

void uif_search_path_init() {
    const int language = get_language();
    set_installed_directory(L"UIF_SYSTEM_RESOURCE", language_usascii);
    // US ASCII has its directory already, as the system resource.
    if (language != language_usascii) set_installed_directory(L"UIF_LANG_RESOURCE", language);
    set_application_directory();
    set_user_directories();
    set_text_path(0, language == language_usascii ? "" : lang_name_by_id(language), 1);
}

std::FILE *uif_search_fopen(const char *search_list, const wchar_t *name, const wchar_t *extension, const char *mode,
                            int version, wide_destination path) {
    wchar_t full_name[1024] = L"";
    std::FILE *file = nullptr;
    // Opening is the test of a candidate, so the stream is left in file when the search succeeds.
    const auto open_file = [&](const wchar_t *found) { return (file = fopen_own(found, mode)) != nullptr; };
    if (search_usable_file(name, extension, search_list, full_name, open_file)) {
        store_text(path, full_name);
        return file;
    }
    if (!kov_is_bound(uif_search_function_name)) return nullptr;
    file = kov_call_as<uif_search_function>(uif_search_function_name)(name, extension, full_name, mode, version,
                                                                      full_name);
    // The path is stored even when the function opened nothing; with no function bound it stays
    // untouched.
    store_text(path, full_name);
    return file;
}

bool uif_may_start_programs(std::FILE *file) {
    wide_path *directories;
    get_search_array(L"UIF_USER_RESOURCE", &directories);
    // One match is enough: the general rule for files, the application's directory, or one of the
    // user's directories.
    return may_start_programs(file) || lies_in(file, kov_search_get_path(L"UIF_USER_APP_RESOURCE")) ||
           std::ranges::any_of(xar_elements(directories), [=](const wide_path &each) { return lies_in(file, each); });
}
