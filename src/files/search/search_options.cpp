/*
 * Keeps one search array, stored under the name KOV_DEF_SEARCH, which the options fill and
 * get_search_path reads. Both option handlers call set_kov_def_search and then add directories,
 * from the value itself or from the lines of a search file. The array is made when it is first
 * needed for adding.
 */
#include "files/search/search_options.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "files/search/object_search_list.h"
#include "files/search/search_components.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"

static constexpr const wchar_t *configured_directories = L"KOV_DEF_SEARCH";

// False when not all of them have room.
static bool add_configured_directories(const wchar_t *directories) {
    static constexpr narrow_path none[] = {""};
    wide_path *entries;
    // An answer below -1 is taken to mean that there is no array yet. It has to exist before its
    // component is read below.
    if (get_search_array(configured_directories, &entries) < -1)
        kov_search_init_srch_array(configured_directories, none);
    auto *array = static_cast<path_array *>(get_search_component(configured_directories, 0)->extra);
    return add_path_to_array(directories, &array->directories, &array->count);
}

int file_path_search_new(int, const wchar_t *value) {
    set_kov_def_search(1);
    return add_configured_directories(value);
}

int process_search_path_file(int, const wchar_t *value) {
    set_kov_def_search(1);
    const bool is_read = read_search_file(value) == 0;
    if (!is_read) kov_printf("WARNING: Invalid search path file.\n");
    return is_read;
}

int read_search_file(const wchar_t *value) {
    constexpr int not_read = 100;
    KovFile file;
    if (vzo_parse_to_kov_file(&file, to_narrow(value).c_str()) != 0 || vzo_put_name(&file, "search") != 0 ||
        vzo_put_extension(&file, "kov") != 0 || vzo_put_version(&file, 0) != 0 ||
        vzo_fopen(&file, vzo_highest_version, "r") != 0)
        return not_read;
    wchar_t *line = nullptr;
    int status;
    bool has_room = true;
    do {
        status = get_vzo_text_file_line(&file, &line);
        // The array has no terminator, so its count gives the length.
        const std::wstring text(line, xar_count_func(&line));
        // The call stands before has_room so that the lines after a failed one are still tried.
        has_room = add_configured_directories(text.c_str()) && has_room;
    } while (status == 0);
    xar_free(&line);
    vzo_close(&file);
    return has_room ? 0 : not_read;
}

const wchar_t *get_search_path() {
    // Static, so that the returned pointer lasts until the next call.
    static std::wstring joined;
    wide_path *directories;
    get_search_array(configured_directories, &directories);
    joined.clear();
    for (const wide_path &directory : xar_elements(directories))
        (joined += joined.empty() ? L"" : L" ") += directory;
    return joined.empty() ? nullptr : joined.c_str();
}
