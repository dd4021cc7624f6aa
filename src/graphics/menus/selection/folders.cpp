/*
 * Fills the lists from which files, directories and names are chosen, and turns marks into
 * selections and back. A pick function has list_of call the folder's scan function; pick_from then
 * shows the list and brings the caller's selections into line with the marks. Only entries of the
 * list on show are added or taken out, so selections from elsewhere stay. Keys carry the meaning
 * between the steps: "/" in front is a directory, "UP.." the way up, "HERE" the directory itself.
 * Going up or down only changes folder.current, and the caller must pick again to see the new
 * place.
 */
#include "graphics/menus/selection/folders.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "datafile/data_file_input.h"
#include "files/by_name/directories.h"
#include "files/messages/keyed_format.h"
#include "files/search/listing_filters.h"
#include "files/search/path_forms.h"
#include "files/search/wide_texts.h"
#include "files/vzo/directory_listing.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/object_types.h"
#include "graphics/commands.h"
#include "graphics/menus/files.h"
#include "graphics/menus/selection/directory_lists.h"
#include "graphics/menus/table.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iterator>
#include <optional>

namespace {

// Longer names are left out of a list, not cut, because the key of an entry becomes the name of
// the selection.
constexpr std::size_t longest_shown_name = 31, longest_title = 11;

bool selects_directories(const file_folder &folder) {
    return folder.pattern == select_directories;
}

// Without a "/" rfind answers npos, and npos + 1 wraps to 0, so the whole text comes back; "/a/b"
// gives "b".
std::wstring last_part(const std::wstring &directory) {
    return directory.substr(directory.rfind(L'/') + 1);
}

// Patterns as the file layer takes them. Behind the point of "*.prt*" stands the extension of objects.
struct scan_patterns {
    // Both vectors run in step: objects[k] belongs to the mask in texts[k].
    std::vector<std::array<char, vzo_pattern_room>> texts;
    std::vector<int> objects;

    explicit scan_patterns(const std::wstring &masks) {
        for (const std::wstring &mask : split_text(masks, L',')) {
            texts.emplace_back();
            std::snprintf(texts.back().data(), vzo_pattern_room, "%s", to_narrow(mask.c_str()).c_str());
            // The first point counts, and three characters behind it: "*.prt*" is tested as "prt".
            // A mask without a point is not one for objects.
            const std::size_t point = mask.find(L'.');
            objects.push_back(point != std::wstring::npos && is_obj_extension(mask.substr(point + 1, 3).c_str()));
        }
    }

    // Relies on the arrays lying one behind the other without gaps. The pointer holds only while
    // this object lives and texts does not grow.
    const char (*data() const)[vzo_pattern_room] {
        return reinterpret_cast<const char(*)[vzo_pattern_room]>(texts.data());
    }
};

bool passes_filters(const KovFile *file, const std::vector<object_filter> &filters) {
    // The first filter for the type decides. Files of other types pass without being opened, which
    // matters in long lists, as the sub-class can only be had by opening the file.
    const auto filter = std::ranges::find(filters, vzo_get_obj_type(file), &object_filter::type);
    if (filter == filters.end() || filter->mode == object_filter::none) return true;
    int sub_class = 0;
    ugc_file *const opened =
        ugc_vzo_open_input(file, ugc_any_type, nullptr, nullptr, nullptr, nullptr, nullptr, &sub_class);
    if (!opened) return true; // whoever opens it says what is wrong
    ugc_close_input(opened);
    return passes_filter(sub_class, *filter);
}

void add_directory(const KovFile *record, std::vector<list_entry> *entries) {
    char path[vzo_name_room] = "";
    vzo_get_path(record, path);
    std::wstring name = to_wide(path);
    // A "/" at the end has to go first, or last_part would find nothing behind it.
    if (name.ends_with(L'/')) name.pop_back();
    name = last_part(name);
    if (!name.empty() && name.size() <= longest_shown_name) entries->push_back({L"/" + name, {}, {}});
}

void add_file(const KovFile *record, const file_folder &folder, std::vector<list_entry> *entries) {
    char text[vzo_name_room] = "";
    vzo_get_file_name(record, vzo_unversioned_parts, text);
    std::wstring name = to_wide(text);
    // The filters come last in this test because they may open the file.
    if (name.empty() || name.size() > longest_shown_name || !passes_filters(record, folder.filters)) return;
    // selection_of takes this number off again: version 3 of "bolt.prt" is listed as "bolt.prt.3"
    // unless only the newest versions are wanted. The length was tested without it.
    if (folder.version && record->version) name += L"." + std::to_wstring(record->version);
    entries->push_back({name, {}, {}});
}

// At the root the way up is offered only with can_leave_root, and at the top, where current is
// empty, not even then.
void add_way_up(const file_folder &folder, std::vector<list_entry> *entries) {
    const bool is_at_top = folder.current.empty();
    if (!is_at_top && (folder.can_leave_root || folder.current != folder.root)) entries->push_back({L"UP..", {}, {}});
}

// A directory's index menu says what is shown of it, and in which order.

bool is_named_by(const std::wstring &key, const std::wstring &name) {
    const std::wstring capitals = upper_case(name);
    // A directory must fit as a whole, a file only from its beginning: "/PARTS" fits "parts",
    // "BOLT" fits "bolt.prt". Only the name is put in capitals, so the key must have them already.
    return key.starts_with(L'/') ? key.substr(1) == capitals : capitals.starts_with(key);
}

KovFile index_menu(const file_folder &folder, const std::wstring &name) {
    KovFile file;
    vzo_parse_to_kov_file(&file, to_narrow((folder.current + L"/" + name + L".mnu").c_str()).c_str());
    return file;
}

bool open_index_menu(const file_folder &folder, KovFile *file) {
    // For "/a/b" this tries "/a/b/index.mnu", then "/a/b/b.mnu". After true the file is open and
    // the caller has to close it.
    for (const std::wstring &name : {std::wstring(L"index"), last_part(folder.current)}) {
        *file = index_menu(folder, name);
        if (vzo_fopen(file, vzo_highest_version, "r") == 0) return true;
    }
    return false;
}

std::vector<std::wstring> names_in(const file_folder &folder) {
    const std::wstring masks = folder.pattern.empty() ? L"*" : folder.pattern;
    kov_dirent **entries = nullptr;
    int count = kov_scandir((folder.current + L"/").c_str(), &entries, include_files, comp_d_name, masks.c_str(),
                            folder.version);
    // The filter answers a new count, and only that many entries are read below. A count of 0 or
    // less skips it and gives an empty list.
    if (count > 0) count = filter_version(folder.current.c_str(), entries, folder.version, count);
    std::vector<std::wstring> names;
    for (int k = 0; k < count; k++)
        names.push_back(to_wide(entries[k]->name));
    return names;
}

// What was marked.

void show_directory(const file_folder &folder) {
    if (folder.message_mode != 1 && folder.message_mode != 2) return;
    std::wstring shown = folder.current.empty() ? L"/" : folder.current;
    if (folder.message_mode == 1) {
        if (folder.current == folder.root) return;
        // The added "/" keeps "/ab" from passing as a place below "/a". With root "/a", "/a/b/c"
        // is shown as "b/c"; a directory outside the root is shown whole.
        if (folder.current.starts_with(folder.root + L"/")) shown = folder.current.substr(folder.root.size() + 1);
    }
    msg_put(folder.has_directory_text ? "Current directory is:" : "Current directory", shown.c_str());
}

// The base directory is not compared, so both sides must hold their paths in the same form, as
// they do before parse_path_selection splits them.
bool is_same(const file_selection &a, const file_selection &b) {
    return a.version == b.version && !std::wcscmp(a.name, b.name) &&
           !std::wcscmp(a.relative_directory, b.relative_directory) && !std::wcscmp(a.device, b.device) &&
           !std::wcscmp(a.host, b.host);
}

file_selection selection_of(const list_entry &entry, const file_folder &folder) {
    // The directory itself is a selection without a name.
    if (entry.key == L"HERE") return named_selection(L"", 0, folder.current);
    int version = 0;
    const std::size_t point = folder.version ? entry.key.rfind(L'.') : std::wstring::npos;
    if (point == std::wstring::npos) return named_selection(entry.key, 0, folder.current);
    wchar_t *end;
    version = static_cast<int>(std::wcstol(entry.key.c_str() + point + 1, &end, 10));
    // What follows the last point must be a number other than 0 to the very end, or it is part of
    // the name: "bolt.prt.3" gives "bolt.prt" and 3, "bolt.prt" stays whole.
    if (*end || !version) return named_selection(entry.key, 0, folder.current);
    return named_selection(entry.key.substr(0, point), version, folder.current);
}

// What was chosen before is shown marked. Make turns an entry into a selection, or into nothing.
template <class Make>
int pick_from(file_folder &folder, multiple_pick *pick, std::vector<file_selection> *chosen, Make make) {
    std::vector<char> before(pick->entries.size());
    const auto is_chosen = [&](const std::optional<file_selection> &selection) {
        return selection && std::ranges::any_of(*chosen, [&](auto &other) { return is_same(other, *selection); });
    };
    // With nothing chosen there is nothing to mark, and make need not run for each entry.
    for (std::size_t i = 0; i < before.size() && !chosen->empty(); i++)
        before[i] = is_chosen(make(pick->entries[i]));
    pick->marks = before;
    const int answer = menu_pick_mult(pick);
    // Leaving by quit keeps the selections as they were, whatever was marked meanwhile.
    if (answer == pick_answer::quit || answer == no_exit_value) return pick_answer::quit;

    // Removing comes before adding, so that exchanging one entry for another works when the limit
    // is already reached. *gone is there because before[i] is set only where make gave a
    // selection.
    for (std::size_t i = 0; i < before.size(); i++)
        if (before[i] && !pick->marks[i])
            std::erase_if(*chosen, [&, gone = make(pick->entries[i])](auto &other) { return is_same(other, *gone); });
    // The limit covers the selections from other folders too. Marks beyond it are dropped, in the
    // order of the list.
    for (std::size_t i = 0; i < before.size() && static_cast<int>(chosen->size()) < folder.most; i++)
        if (!before[i] && pick->marks[i])
            if (const std::optional<file_selection> selection = make(pick->entries[i])) chosen->push_back(*selection);
    return answer;
}

// Files of a project are known by their place in it. Nothing for a file that is none of the project's.
std::optional<file_selection> place_in_project(file_selection selection) {
    // The function is bound at run time; without it the selection keeps its full directory.
    if (!bound::kov_proj_dir_to_local_path) return selection;
    wchar_t directory[257], name[257], extension[257] = L"";
    cut_text<wchar_t>(directory, selection.relative_directory);
    cut_text<wchar_t>(name, selection.name);
    // The call works on directory in place, and what it leaves there becomes the relative
    // directory.
    if (!bound::kov_proj_dir_to_local_path(L"", directory, name, extension)) return {};
    wstrcpy_limit(directory, std::size(selection.relative_directory), selection.relative_directory);
    return selection;
}

// Directories begin with "/" in a list.
std::wstring menu_name_filter(const std::wstring &name) {
    return name.starts_with(L'/') ? name : last_part(name);
}

} // namespace

bool passes_filter(int sub_class, const object_filter &filter) {
    if (filter.mode == object_filter::none) return true;
    const bool is_listed = std::ranges::find(filter.sub_classes, sub_class) != filter.sub_classes.end();
    // With 5 listed, only_listed lets 5 through and stops 6, and without_listed does the opposite.
    // An empty list therefore stops everything in the first mode and nothing in the second.
    return is_listed == (filter.mode == object_filter::only_listed);
}

multiple_pick list_of(file_folder &folder, const char *menu, const std::vector<file_selection> &chosen) {
    // The menu gets the room that is left: of 1000 with 3 already chosen, 997.
    multiple_pick pick{menu, {}, {}, folder.most - static_cast<int>(chosen.size()), false, {}};
    pick.title = folder.scan(folder, &pick.entries);
    if (folder.shows_bare_names)
        for (list_entry &entry : pick.entries)
            if (entry.label.empty()) entry.label = menu_name_filter(entry.key);
    return pick;
}

void set_general_directory(std::wstring *out, const wchar_t *directory) {
    wchar_t full[256] = L"", general[256] = L"";
    if (!kov_get_full_directory_spec(directory && *directory ? directory : nullptr, full)) dir_get(full);
    get_general_path_format(full, general);
    *out = general;
    // The top is kept as an empty text, so that adding "/" and a name does not double the "/".
    if (*out == L"/") out->clear();
}

file_selection named_selection(const std::wstring &name, int version, const std::wstring &directory) {
    file_selection selection{};
    selection.version = version;
    // Both texts are held to the size of their fields. The base directory stays empty, so the
    // directory counts as the whole path.
    wstrcpy_limit(name.c_str(), std::size(selection.name), selection.name);
    wstrcpy_limit(directory.c_str(), std::size(selection.relative_directory), selection.relative_directory);
    return selection;
}

std::wstring catalogue_text(const std::wstring &key, int length) {
    // The buffer sets the bound: length must not exceed longest_help.
    wchar_t text[longest_help + 1] = L"";
    smsg_put_buffer(text, length + 1, to_narrow(key.c_str()).c_str());
    return *text ? text : key;
}

std::wstring scan_cdir_folder(file_folder &folder, std::vector<list_entry> *entries) {
    const bool only_directories = selects_directories(folder);
    const std::wstring here = catalogue_text(L"HERE", longest_help);
    // Only the label and help are translated; the key must stay "HERE", since pick_entry and
    // selection_of compare it.
    if (only_directories) entries->push_back({L"HERE", here, here});
    add_way_up(folder, entries);

    KovFile directory;
    KovFile **records = nullptr;
    int count = 0;
    const scan_patterns patterns(only_directories ? L"" : folder.pattern);
    // The filter points into patterns, which must therefore outlive the scan. Version 0 asks for
    // the newest, a negative one for all, and a positive one for just that version.
    vzo_scan_filter filter{patterns.data(), patterns.objects.data(), static_cast<int>(patterns.texts.size()),
                           folder.version == 0  ? vzo_highest_version
                           : folder.version < 0 ? vzo_every_version
                                                : vzo_own_version,
                           folder.version};
    const int flags = vzo_scan_sorted | (only_directories ? 0 : vzo_scan_files) |
                      (folder.lists_directories ? vzo_scan_directories : 0);
    // If the directory cannot be parsed or scanned, the list keeps what was put in above, so the
    // user can still go up.
    if (parse_directory((folder.current + L"/").c_str(), &directory) &&
        vzo_scandir(&directory, flags, &filter, &count, &records) == 0)
        for (int k = 0; k < count; k++) {
            if (vzo_get_obj_type(records[k]) == vzo_directory)
                add_directory(records[k], entries);
            else
                add_file(records[k], folder, entries);
        }
    // The title is cut to 11 characters: "/work/gearbox_housing" gives "gearbox_hou" and a space.
    return last_part(folder.current).substr(0, longest_title) + L" ";
}

std::wstring scan_stackbin_folder(file_folder &folder, std::vector<list_entry> *entries) {
    add_way_up(folder, entries);
    KovFile file;
    // Without an index menu the list holds at most the way up.
    if (!open_index_menu(folder, &file)) return last_part(folder.current);
    const std::vector<std::wstring> names = names_in(folder);
    std::wstring title;
    // The first item of the index menu is its title, so it must be read before the loop takes the
    // rest as entries.
    if (const item *first = load_tmp_item(&file)) title = menu_item_string_ws(*first);
    while (const item *shown = load_tmp_item(&file)) {
        const std::wstring key = menu_item_string_ws(*shown);
        const auto name = std::ranges::find_if(names, [&](const std::wstring &name) { return is_named_by(key, name); });
        // Items that fit no name found in the directory are passed over, and names without an item
        // do not appear. The order is that of the index menu.
        if (name == names.end()) continue;
        entries->push_back(
            {key.starts_with(L'/') ? L"/" + *name : key, menu_item_text_ws(*shown), menu_item_shorthelp(*shown)});
    }
    vzo_close(&file);
    return title;
}

std::wstring scan_list_folder(file_folder &folder, std::vector<list_entry> *entries) {
    *entries = folder.given;
    return folder.key;
}

// Leaves the list empty, so menu_pick_mult returns at once without showing a menu.
std::wstring scan_dummy(file_folder &folder, std::vector<list_entry> *) {
    return folder.key;
}

int pick_from_cdir_folder(file_folder &folder, const char *menu, std::vector<file_selection> *chosen) {
    show_directory(folder);
    multiple_pick pick = list_of(folder, menu, *chosen);
    pick.has_directories = true;
    const bool is_project = folder.key == L"Project Dir";
    const int answer = pick_from(folder, &pick, chosen, [&](const list_entry &entry) {
        const file_selection selection = selection_of(entry, folder);
        return is_project ? place_in_project(selection) : selection;
    });
    switch (answer) {
    case pick_answer::quit:
    case pick_answer::other_folder:
        return answer;
    case pick_answer::up:
        // "/a/b" becomes "/a" and "/a" becomes the top. The directory changes only after pick_from
        // is through, because selections are made with folder.current.
        folder.current.resize(std::min(folder.current.rfind(L'/'), folder.current.size()));
        return answer;
    case pick_answer::into_directory:
        // The key brings its own "/": "/a" and "/b" make "/a/b". An empty list gives this answer
        // too, without an entry, hence the test of last.
        if (pick.last >= 0) folder.current += pick.entries[pick.last].key;
        return answer;
    }
    // Ending without a mark chooses the directory on show, as "HERE" does.
    if (selects_directories(folder) && chosen->empty()) chosen->push_back(named_selection(L"", 0, folder.current));
    return static_cast<int>(chosen->size());
}

int pick_from_inmem_folder(file_folder &folder, const char *menu, std::vector<file_selection> *chosen) {
    multiple_pick pick = list_of(folder, menu, *chosen);
    const int answer = pick_from(folder, &pick, chosen, [](const list_entry &entry) {
        // Names stay whole here: a number behind a point is not taken for a version.
        return std::optional(named_selection(entry.key, 0, L""));
    });
    if (answer == pick_answer::quit || answer == pick_answer::other_folder) return answer;
    return static_cast<int>(chosen->size());
}

// Only where the directory ends: "/a/b" is no part of "/a/bc/x".
void parse_path_selection(std::vector<file_selection> *selections, const wchar_t *directory) {
    const std::wstring root = std::wcscmp(directory, L"/") ? directory : L"";
    for (file_selection &selection : *selections) {
        // A copy, because the field it comes from is overwritten below.
        const std::wstring path = selection.relative_directory;
        *selection.base_directory = 0;
        if (root.empty() || (path != root && !path.starts_with(root + L"/"))) continue;
        // Skips the root and the "/" behind it: "/a/b/c" below "/a/b" leaves "c". For the root
        // itself min stops at the end of the text and leaves nothing.
        const std::size_t rest = std::min(root.size() + 1, path.size());
        wstrcpy_limit(path.c_str() + rest, std::size(selection.relative_directory), selection.relative_directory);
        wstrcpy_limit(root.c_str(), std::size(selection.base_directory), selection.base_directory);
    }
}
