/*
 * Puts a caller's question into a selection_request or a row of file_folder, lets the selection
 * menus run on it, and turns what was chosen back into full names, mostly with generate_file_spec.
 * Where a prompt is asked first, a typed name ends the call at once, an empty answer without a
 * default goes on to the menus, and a typed pattern narrows what they list. Names answered by
 * pointer lie in static storage that the next call overwrites, so a caller copies what it wants to
 * keep.
 */
#include "graphics/menus/selection/names.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/name_patterns.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/full_names.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_files.h"
#include "files/by_name/versioned_names.h"
#include "files/search/file_search.h"
#include "files/search/listing_filters.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"
#include "files/vzo/object_types.h"
#include "graphics/commands.h"
#include "graphics/menus/selection/directory_lists.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <array>
#include <deque>
#include <iterator>
#include <utility>

namespace {

constexpr int usual_most = 1000;

using full_name = std::array<wchar_t, 256>;
// hand_out casts the array of these to file_name, so both need the same size for the caller's
// index to reach the next name.
static_assert(sizeof(full_name) == sizeof(file_name));

std::vector<full_name> inquired; // what kovmenu_select_inquire_files has handed out

// Call it after the last name has been added: when the vector grows, its names move and a pointer
// taken earlier dangles.
file_name *hand_out() {
    return inquired.empty() ? nullptr : reinterpret_cast<file_name *>(inquired.data());
}

int take_typed(std::wstring typed) {
    // Only the name is raised, the directory keeps its case: "/tmp/bolt.prt" has its last
    // separator at 4, so begin is 5 and the result is "/tmp/BOLT.PRT". Without a separator npos +
    // 1 wraps to 0 and the whole text is raised.
    const std::size_t begin = typed.find_last_of(L"/]\\") + 1;
    wcnvrt_to_upper(typed.c_str() + begin, typed.data() + begin);
    inquired.emplace_back();
    wstrcpy_limit(typed.c_str(), std::size(inquired.back()), inquired.back().data());
    return typed_name;
}

// Wildcards are allowed just as long as this object stands, so each way out of the question turns
// them off again. A copy would turn them off twice, hence the deleted constructor.
class allowed_wildcards {
public:
    allowed_wildcards() { enable_wild_card(); }
    ~allowed_wildcards() { disable_wild_card(); }
    allowed_wildcards(const allowed_wildcards &) = delete;
};

int ask_for_name_or_pattern(const wchar_t *prompt, wchar_t (&typed)[256]) {
    constexpr wchar_t nobody_types_this[] = L" "; // a pattern is only one when there is a word that cancels
    const allowed_wildcards during_question;
    return kov_get_name(256, nobody_types_this, prompt, typed);
}

// A pattern takes the place of the one that was asked for, and may bring its directory.
void take_pattern(const std::vector<int> &types, selection_request *request, std::wstring *directory) {
    const wchar_t *name = nullptr, *extension = nullptr, *path = nullptr;
    get_pattern(&name, &extension, &path);
    if (name && *name) request->pattern = name;
    // The name "BOLT*" with the extension "prt" becomes the pattern "BOLT*.prt".
    if (extension && *extension) request->pattern += L"." + std::wstring(extension);
    // Each object type may turn the pattern into a search string of its own; these are joined with
    // commas. When no type has one, the plain pattern stays.
    std::wstring masks;
    for (const int type : types)
        if (const wchar_t *const mask = bound::gen_files_search_string(type, request->pattern.c_str()))
            masks += (masks.empty() ? L"" : L",") + std::wstring(mask);
    if (!masks.empty()) request->pattern = masks;
    // The path is copied into the caller's string, which lives until the menus have run, so the
    // request doesn't depend on the pointer from get_pattern.
    if (path && *path) {
        *directory = path;
        request->directory = directory->c_str();
    }
}

// 0 when the user goes on in the menus.
int ask_for_name(const file_question &question, selection_request *request, std::wstring *directory) {
    wchar_t typed[256] = L"";
    // Directories are asked for with a plain message. Leaving it, an empty answer or the default
    // name again all lead to the menus; only a different name counts as typed.
    if (request->pattern == select_directories) {
        if (msg_get(msg_line, typed, 256, "New directory name ? ")) return 0;
        const bool is_new = *typed && (!question.default_name || std::wcscmp(typed, question.default_name));
        return is_new ? take_typed(typed) : 0;
    }
    switch (ask_for_name_or_pattern(question.prompt, typed)) {
    case answer_escaped:
        return name_refused;
    case name_answer::given:
        if (*typed) return take_typed(typed);
        // Return alone accepts the default name, which is then treated as if it had been typed.
        // Without a default the menus open.
        return question.default_name && *question.default_name ? take_typed(question.default_name) : 0;
    default:
        // What is left is a pattern; it changes the request, and the 0 opens the menus with it.
        take_pattern(question.object_types, request, directory);
        return 0;
    }
}

// The extensions PRT and ASM give "*.prt*,*.asm*". The star at the end lets a version number
// follow, as in "bolt.prt.3".
std::wstring masks_of(const std::vector<int> &types) {
    std::wstring masks;
    for (const int type : types) {
        std::wstring extension = object_extension(type);
        wcnvrt_to_lower(extension.c_str(), extension.data());
        masks += (masks.empty() ? L"*." : L",*.") + extension + L"*";
    }
    return masks;
}

int shows_enter_name;

// A folder that lists nothing: the user types the name.
int pick_enter_name(file_folder &, const char *, std::vector<file_selection> *chosen) {
    wchar_t typed[256] = L"";
    // Escape has to work during this question, whatever the mode was; the old mode is put back
    // before the status is looked at, so no return skips it.
    const int escapes = set_escape_mode_enabled(1);
    const int status = msg_get(msg_line, typed, 256, "Enter the filename to retrieve:");
    set_escape_mode_enabled(escapes);
    if (status) return pick_answer::quit;
    const wchar_t *directory, *base, *extension, *version;
    // A text that can't be parsed, or one without a base name such as a directory alone, sends the
    // user back to the folders instead of ending the selection.
    if (parse_filename(typed, &directory, &base, &extension, &version) || !base) {
        msg_put("The specified name is invalid.");
        return pick_answer::other_folder;
    }
    // A negative version means that there is no such file. Any other goes into the selection, next
    // to the name put together without it.
    const int found = kov_get_version(typed);
    if (found < 0) {
        msg_put("The specified file does not exist.");
        return pick_answer::other_folder;
    }
    const std::wstring name = extension ? std::wstring(base) + L"." + extension : base;
    std::wstring path;
    set_general_directory(&path, directory);
    chosen->push_back(named_selection(name, found, path));
    return 1;
}

// Objects along a search list.

struct found_object {
    std::wstring directory, name;
    int version;
};

// Adds to what earlier directories gave, so the order of the calls decides: with version 3 of
// BOLT.PRT in the first directory and version 7 in the second, the list keeps 3, because names are
// compared without their versions.
void find_objects(const wchar_t *directory, const std::vector<int> &types, std::vector<found_object> *objects) {
    for (const std::wstring &file : scan_dir_for_type(directory, types)) {
        wchar_t name[256];
        int version = 0;
        get_version_num(file.c_str(), &version, name);
        if (std::ranges::find(*objects, name, &found_object::name) == objects->end())
            objects->push_back({directory, name, version});
    }
}

// Shows the objects as a plain list and answers the full name of the one picked, or null when the
// list is empty, the menus were left or the name couldn't be built.
const wchar_t *offer_objects(const std::vector<found_object> &objects) {
    static wchar_t full[256];
    selection_request request;
    request.folders = offered_folder::list;
    request.most = 1;
    for (const found_object &object : objects)
        request.list.push_back({object.name.substr(0, 32), {}, {}});
    std::vector<file_selection> *chosen;
    if (objects.empty() || kovmenu_select_files(request, &chosen) <= 0) return nullptr;
    // The list shows at most 32 characters of a name, so the way back to the object compares the
    // same cut, not the whole name.
    const auto picked = std::ranges::find_if(
        objects, [&](const found_object &object) { return object.name.substr(0, 32) == chosen->front().name; });
    const bool fits = kov_cat_full_path_name(nullptr, nullptr, picked->directory.c_str(), picked->name.c_str(),
                                             picked->version, full);
    return fits ? full : nullptr;
}

// 0 or -1 as the call answers it; 1 when there is something to choose.
int ask_for_object(const std::vector<int> &types, const wchar_t *default_name, const wchar_t **name) {
    static wchar_t typed[256];
    wchar_t prompt[256];
    kov_wsprintf(prompt, "Model name [%ws]?", default_name);
    *typed = 0;
    const int answer = ask_for_name_or_pattern(prompt, typed);
    // Only an escape sets the name to null here. An empty answer returns 0 before the name is
    // touched, so the caller's default stays in force.
    if (answer == answer_escaped) *name = nullptr;
    if (answer != name_answer::given) return answer == answer_escaped ? -1 : 1;
    if (!*typed) return 0;
    const wchar_t *extension;
    if (parse_filename(typed, nullptr, nullptr, &extension, nullptr)) return -1;
    // A typed name must carry the extension of one of the wanted types; "bolt" alone gives -1.
    if (!extension || std::ranges::find(types, ext_to_type(extension)) == types.end()) return -1;
    *name = typed;
    return 0;
}

} // namespace

int set_show_enter_name_menu(int on) {
    return std::exchange(shows_enter_name, on);
}

int kov_search_inquire_files(const std::vector<int> &types, const char *search_list, const wchar_t *default_name,
                             const wchar_t **name) {
    // Without a default name nothing is asked and the lists come up at once.
    if (default_name && *default_name) {
        const int answer = ask_for_object(types, default_name, name);
        if (answer <= 0) return answer;
    }
    const wchar_t *const *directories = nullptr;
    // With no search list the usual folders are offered. Otherwise the directories are gone
    // through in the order of the list, which find_objects relies on.
    if (!search_list || !*search_list) {
        *name = search_for_obj_file_name(types);
    } else {
        std::vector<found_object> objects;
        kov_search_list_dirs(search_list, &directories);
        std::vector<std::wstring> places; // the list is valid until the next search
        for (; directories && *directories; directories++)
            places.push_back(*directories);
        for (const std::wstring &place : places)
            find_objects(place.c_str(), types, &objects);
        *name = offer_objects(objects);
    }
    return *name ? 0 : -1;
}

int kovmenu_select_inquire_files(const file_question &question, file_name **files) {
    constexpr int left_out_sub_class = 5;
    *files = nullptr;
    // The names that the call before handed out end here, even if the user now chooses nothing.
    inquired.clear();
    selection_request request;
    request.directory = question.directory ? question.directory : L"";
    request.folders = question.folders;
    request.most = question.most;
    if (question.pattern) request.pattern = question.pattern;
    request.version = question.version;
    request.has_directory_text = question.directory_text && *question.directory_text;
    request.message_mode = question.message_mode;
    request.can_leave_root = question.up_at_root;
    request.shows_bare_names = !question.unfiltered;
    // One filter for each type lets through all objects but those of the sub class left out.
    for (const int type : question.object_types)
        request.filters.push_back({type, object_filter::without_listed, {left_out_sub_class}});

    // Declared outside the block because a typed pattern may put its directory here, and it has to
    // last until the menus are done.
    std::wstring directory;
    if (question.prompt) {
        const int answer = ask_for_name(question, &request, &directory);
        *files = hand_out();
        // A typed name is the whole answer, and the menus stay closed. After a refusal the array
        // is empty, so files is null.
        if (answer) return answer;
    }
    std::vector<file_selection> *chosen;
    const int count = kovmenu_select_files(request, &chosen);
    if (count <= 0) return count;
    // A selection whose name can't be built is dropped, so the answer counts the names in the
    // array and may be lower than what the menus counted.
    for (const file_selection &selection : *chosen) {
        full_name name;
        if (generate_file_spec(&selection, nullptr, 1, {name.data(), name.size()})) inquired.push_back(name);
    }
    *files = hand_out();
    return static_cast<int>(inquired.size());
}

int kov_select_strings(const wchar_t *title, const wchar_t *const *strings, int most, const wchar_t *const *helps,
                       selected_string **selected) {
    static std::vector<std::array<wchar_t, 32>> copies;
    std::vector<list_entry> entries;
    for (int i = 0; strings[i] && *strings[i]; i++)
        entries.push_back({strings[i], {}, helps && helps[i] ? helps[i] : L""});
    copies.clear();
    // A negative limit becomes the number of entries, so all of them can be marked.
    for (const int index : select_from_list(title, entries, most < 0 ? static_cast<int>(entries.size()) : most)) {
        copies.emplace_back();
        // wstring::copy writes no end mark. The new element is all zeros and at most 31 characters
        // are copied, so the last one stays zero: a text of 40 characters arrives as its first 31.
        entries[index].key.copy(copies.back().data(), copies.back().size() - 1);
    }
    *selected = copies.empty() ? nullptr : reinterpret_cast<selected_string *>(copies.data());
    return static_cast<int>(copies.size());
}

int sel_file_name_with_extn(const wchar_t *extension, wide_destination out) {
    constexpr int none_chosen = 26;
    const wchar_t *typed_directory = L"";
    get_pattern(nullptr, nullptr, &typed_directory);
    // A directory typed with the last pattern goes before KOV_MF_CL_DIR. If neither is there, the
    // request keeps the directory it was made with.
    const wchar_t *const directory = *typed_directory ? typed_directory : kov_search_get_path(L"KOV_MF_CL_DIR");
    selection_request request;
    if (directory) request.directory = directory;
    request.pattern = L"*." + std::wstring(extension);
    request.most = 1;
    request.message_mode = 2;
    std::vector<file_selection> *chosen;
    if (kovmenu_select_files(request, &chosen) <= 0) return none_chosen;
    // 26 also covers a file that was chosen but whose name couldn't be written to the destination.
    return generate_file_spec(&chosen->front(), nullptr, 1, out) ? 0 : none_chosen;
}

const wchar_t *srch_obj_file_name_by_folder(const std::vector<int> &types, unsigned folders, bool shows_directory) {
    constexpr int format_type = 33;
    static wchar_t name[256];
    selection_request request;
    // Only a request for formats alone starts in KOV_FORMAT_DIR; together with other types, or
    // when the path isn't set, the request's own directory stays.
    if (types.size() == 1 && types[0] == format_type)
        if (const wchar_t *const formats = kov_search_get_path(L"KOV_FORMAT_DIR")) request.directory = formats;
    request.folders = folders;
    request.most = 1;
    // The pattern sorts files by their extension, while the filters say which object types are
    // wanted, with no limit on sub classes.
    request.pattern = masks_of(types);
    for (const int type : types)
        request.filters.push_back({type, object_filter::none, {}});
    request.message_mode = shows_directory ? 2 : 0;
    std::vector<file_selection> *chosen;
    if (kovmenu_select_files(request, &chosen) <= 0) return nullptr;
    return generate_file_spec(&chosen->front(), nullptr, 1, name) ? name : nullptr;
}

const wchar_t *search_for_obj_file_name(const std::vector<int> &types) {
    constexpr unsigned usual_folders = 4119; // files, the library, the session and links
    return srch_obj_file_name_by_folder(types, usual_folders, false);
}

std::vector<std::wstring> scan_dir_for_type(const wchar_t *directory, const std::vector<int> &types) {
    constexpr int most_entries = 128000;
    kov_dirent **entries = nullptr;
    int count = kov_scandir(directory, &entries, include_files, comp_d_name, masks_of(types).c_str(), 0);
    // A failed scan, an empty directory and one with more than 128000 matches all give an empty
    // list.
    if (count <= 0 || count > most_entries) return {};
    // Each filter answers how many entries are left at the front of the array, and the next step
    // must go on with that count.
    count = filter_out_directories(entries, count, 0, nullptr, directory);
    count = filter_version(directory, entries, 0, count);
    std::vector<std::wstring> names;
    for (int k = 0; k < count; k++)
        names.push_back(to_wide(entries[k]->name));
    return names;
}

int kovmenu_select_files_from_dirs(const wchar_t *const *directories, const wchar_t *const *keys,
                                   const wchar_t *const *helps, int most, const wchar_t *pattern,
                                   std::vector<file_selection> **chosen) {
    constexpr char here[] = "kovmenu_select_files_from_dirs";
    std::vector<file_folder> folders;
    bool has_current = false;
    int i = 0;
    for (; directories[i] && keys[i]; i++) {
        // An empty directory stands for the current one, so there may be just one: the first sets
        // has_current, and a second finds it set.
        if (!*directories[i] && std::exchange(has_current, true)) dbg_err_crash(here, "too many nulls");
        if (*keys[i] == L'0') dbg_err_crash(here, "bad folder name");
        // Helps may be missing as a whole, but not for single folders.
        if (helps && !helps[i]) dbg_err_crash(here, "bad arrays");
        file_folder folder;
        folder.key = keys[i];
        folder.help = helps && helps[i] ? helps[i] : keys[i];
        set_general_directory(&folder.root, directories[i]);
        // Every folder starts at its own root. A negative limit becomes 1000 for each folder.
        folder.current = folder.root;
        folder.most = most < 0 ? usual_most : most;
        folder.pattern = pattern ? pattern : L"*";
        folder.scan = scan_cdir_folder;
        folder.pick = pick_from_cdir_folder;
        folders.push_back(std::move(folder));
    }
    // The loop ends at the first null in either array. If the other still has an element there, as
    // with three directories and two keys, the lengths differ.
    if (directories[i] || keys[i]) dbg_err_crash(here, "bad array's lengths");
    // This folder comes after the caller's own. Its scan lists nothing, and its pick asks for the
    // name in the message line.
    if (shows_enter_name) {
        file_folder folder;
        folder.key = L"Enter Name Fldr";
        folder.help = L"Enter the filename manually.";
        folder.scan = scan_dummy;
        folder.pick = pick_enter_name;
        folders.push_back(std::move(folder));
    }
    return select_from_folders(std::move(folders), chosen);
}

int kov_up_dir_level(const wchar_t *path, wide_destination out) {
    if (!path || !out.text) return 0;
    const std::wstring_view whole = path;
    const std::size_t end = whole.rfind(L'/');
    // "/a/b" gives "/a", while "/a" and "bolt" both give an empty text for get_system_path_format
    // to turn into a path. Without the test for npos, substr would keep the whole of "bolt".
    const std::wstring upper(whole.substr(0, end == std::wstring_view::npos ? 0 : end));
    return get_system_path_format(upper.c_str(), nullptr, out);
}
