/*
 * Tells the file search where message catalogues, their index, texts, menus and help lie.
 * Initialize_Utility_Msg_sys gathers directories into arrays, registers each array under a
 * component name and stores that name as a search list, which the numbered catalogue fetches
 * through the getters. mstg_search_fopen opens a file along such a list, with a function bound by
 * the application as second resort.
 */
#include "files/messages/message_paths.h"

#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/language.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/directories.h"
#include "files/search/file_search.h"
#include "files/search/language_paths.h"
#include "files/search/path_forms.h"
#include "files/vzo/name_writer.h"

#include <string>

namespace {

wchar_t *message_srch_path, *message_index_path;

const wchar_t *set_list(wchar_t **list, const wchar_t *value) {
    // The copy is made before the old list goes, so value may still point into that list here.
    wchar_t *copy = mknewwstr(value);
    relmem(list);
    *list = copy;
    return value;
}

std::string in_lower_case(const char *name) {
    std::string lower(name);
    convert_to_lower(name, lower.data());
    return lower;
}

std::string platform_name() {
    return in_lower_case(platform_name_by_id(get_platform()));
}

std::string language_name(int id) {
    return in_lower_case(lang_name_by_id(id));
}

// A list of directories that an empty one ends, so one that is too long must not appear in it.
class path_list {
public:
    explicit path_list(narrow_path *list) : next(list) {}

    void add_current_directory() {
        wchar_t directory[256];
        if (dir_get(directory)) add(directory);
    }
    void add_in_installation(const std::string &subdirectory) {
        wchar_t directory[256];
        if (get_system_path_to_directory(subdirectory.c_str(), directory)) add(directory);
    }

private:
    // next moves on only past a directory that was stored and is not empty, so a skipped one
    // leaves its place to the one after it and no gap ends the list early. The records are not
    // counted: the caller provides enough of them, all empty.
    void add(const wchar_t *directory) {
        if (store_text(narrow_destination(*next), to_narrow(directory)) && **next) next++;
    }
    narrow_path *next;
};

} // namespace

narrow_path *Get_Msg_Sys_Paths() {
    constexpr int most_paths = 5;
    narrow_path *paths = getmem_records<narrow_path>(most_paths + 1);
    path_list list(paths);
    list.add_current_directory();
    // The current directory and two directories for each of two languages make most_paths. For
    // platform p and language l the order is /p/text/l/messages, then /text/l/messages, so files
    // made for the platform come first.
    for (const int language : {get_language(), int{language_usascii}}) {
        const std::string messages = "/text/" + language_name(language) + "/messages";
        list.add_in_installation("/" + platform_name() + messages);
        list.add_in_installation(messages);
    }
    return paths;
}

void Initialize_Utility_Msg_sys(const narrow_path *paths) {
    wchar_t text_directory[256];
    get_system_path_to_directory("/text", text_directory);
    kov_search_component_set(L"SYS_TEXT_DIR", text_directory);

    narrow_path *usual_paths = paths ? nullptr : Get_Msg_Sys_Paths();
    kov_search_init_srch_array(L"MESSAGE_PATHS", paths ? paths : usual_paths);
    // Null when the caller gave paths. The search must not hold on to the array that it was given
    // above.
    relmem(&usual_paths);
    mstg_set_message_srch_path(L"MESSAGE_PATHS");

    // Room for the three directories below and the empty path that ends them.
    narrow_path index_paths[4] = {};
    path_list list(index_paths);
    list.add_current_directory();
    list.add_in_installation("/" + platform_name() + "/text");
    list.add_in_installation("/text");
    kov_search_init_srch_array(L"MESSAGE_INDEX_PATHS", index_paths);
    mstg_set_message_index_path(L"MESSAGE_INDEX_PATHS");
    mstg_bind_current_dir(0);

    const int id = get_language();
    const std::string language = id == language_usascii ? "" : language_name(id);
    set_text_path(0, language.c_str(), 1);
    set_menu_path(nullptr, language.c_str(), 1);
    set_help_path(0, language.c_str(), 1);
}

const wchar_t *mstg_set_message_srch_path(const wchar_t *search_list) {
    return set_list(&message_srch_path, search_list);
}
const wchar_t *mstg_set_message_index_path(const wchar_t *search_list) {
    return set_list(&message_index_path, search_list);
}
const wchar_t *mstg_message_srch_path() {
    return message_srch_path;
}
const wchar_t *mstg_message_index_path() {
    return message_index_path;
}

int mstg_bind_current_dir(int x) {
    wchar_t directory[256];
    // The component gets the directory of this moment, so a later change of directory needs
    // another call. When dir_get fails, the former value stays.
    if (dir_get(directory)) kov_search_component_set(L"MSTG_CWD", directory);
    return x;
}
int mstg_initialise_search_paths(int x) {
    return mstg_bind_current_dir(x);
}

int mstg_search_fopen(KovFile *rec, const wchar_t *search_list, const char *mode, int version) {
    const int status = search_fopen_own_text(rec, search_list, mode, version);
    // The bound function is asked only after the ordinary search has failed, and as long as it
    // yields no stream, the status of that search is returned.
    if (status == 0 || kov_is_bound(message_search_name) != 1) return status;
    char name[vzo_name_room];
    if (vzo_get_full_name(rec, name) != 0) return status;
    std::FILE *stream = kov_call_as<message_search_function>(message_search_name)(to_wide(name).c_str(), nullptr);
    if (!stream) return status;
    rec->stream = stream;
    rec->is_open = 1;
    return VZO_E_NO_ERROR;
}
