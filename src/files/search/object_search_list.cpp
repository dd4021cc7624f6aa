/*
 * Builds the comma-separated list of places in which objects are looked for. Setters change the
 * switches and mark the list as outdated when a value differs; the next request for the list
 * builds it again. Some functions also change the search components themselves, so that a name in
 * the list leads somewhere else.
 */
#include "files/search/object_search_list.h"

#include "files/search/search_components.h"

#include <string>
#include <utility>

namespace {

// Static, so the switches without a value start at 0.
struct {
    int temporary, baseline, project_first, user = 1, format, trail, configured, library;
} switches;

std::string search_list;
bool is_outdated = true;

int turn(int *place, int on) {
    // Setting the value that is already there keeps the list, and with it the pointers handed out.
    if (std::exchange(*place, on) != on) is_outdated = true;
    return on;
}

} // namespace

int set_temp_search(int on) {
    return turn(&switches.temporary, on);
}
int set_baseline_search(int on) {
    return turn(&switches.baseline, on);
}
int set_use_project_search(int on) {
    return turn(&switches.project_first, on);
}
int set_usr_object_dir_search(int on) {
    return turn(&switches.user, on);
}
int set_format_search(int on) {
    return turn(&switches.format, on);
}
int set_trail_search(int on) {
    return turn(&switches.trail, on);
}
int set_kov_def_search(int on) {
    return turn(&switches.configured, on);
}
int set_object_library(int on) {
    return turn(&switches.library, on);
}

int get_format_search() {
    return switches.format;
}

int create_search_list(int unused) {
    // The order here is the order in the list. At the start that is
    // "CURRENT_DIR,USR_OBJECT_DIR,KOV_PROJECT_DIR,"; the project directory stands in one of two
    // places, never in both.
    const struct {
        bool is_on;
        const char *components;
    } parts[] = {
        {switches.temporary != 0, "TEMP_OVERRIDE_DIR,"},
        {switches.baseline != 0, "KOV_PROJ_BASELINE,"},
        {switches.project_first != 0, "KOV_PROJECT_DIR,"},
        {true, "CURRENT_DIR,"},
        {switches.user != 0, "USR_OBJECT_DIR,"},
        {switches.format != 0, "KOV_FORMAT_DIR,SYS_FORMAT_DIR,"},
        {switches.trail != 0, "TRAIL_EXECUTION_DIR,TRAIN_FILE_PATH,SYS_TRAIN_DIR,"},
        {!switches.project_first, "KOV_PROJECT_DIR,"},
        {switches.configured != 0, "KOV_DEF_SEARCH,"},
        {switches.library != 0, "KOV_LIBRARY_DIR,"},
    };
    search_list.clear();
    for (const auto &[is_on, components] : parts)
        if (is_on) search_list += components;
    is_outdated = false;
    return unused;
}

const char *object_search_list() {
    if (is_outdated) create_search_list(0);
    return search_list.c_str();
}

void set_usr_spec_dir(const wchar_t *directory) {
    kov_search_component_set(L"TEMP_OVERRIDE_DIR", directory);
    // A null or empty directory takes the component out of the list again.
    set_temp_search(directory && *directory);
}

void reset_usr_object_directory() {
    kov_search_component_set(L"USR_OBJECT_DIR", L"");
}

int set_object_library_search(int value) {
    if (search_component *library = get_search_component(L"KOV_LIBRARY_DIR", 0)) {
        // Only the kind changes; the text already set names the library.
        library->kind = search_object_library;
        set_object_library(1);
    }
    return value;
}
