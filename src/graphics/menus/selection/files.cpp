/*
 * Lets the user choose files or objects from several folders. The request is turned into a list of
 * folders, those with nothing to offer are dropped, and the rest become rows of a menu; then the
 * pick function of the chosen folder collects the files. Choosing another row meanwhile ends the
 * current pick and starts one there. All this shares one static state, so only one such selection
 * can run at a time, and a second gets 0 at once. select_from_list works on a list of its own,
 * outside that state.
 */
#include "graphics/menus/selection/files.h"

#include "base/text_conversions.h"
#include "files/messages/keyed_format.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"
#include "graphics/commands.h"
#include "graphics/menus/selection/object_folders.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"

#include <iterator>
#include <utility>

namespace {

constexpr int usual_most = 1000;
constexpr char file_menu[] = "SELECT FILE", string_menu[] = "SELECT STRINGS";

// folder is an index into folders, so the list mustn't change between the choice and its use.
// chosen stays after the selection has ended, because the caller gets a pointer to it; the next
// run clears it.
struct {
    bool is_running = false;
    int searches_down = 1;
    std::vector<file_folder> folders;
    int folder = -1; // the one that was chosen last
    std::vector<file_selection> chosen;
} selection;

// Puts the state back on every way out, also when nothing was chosen. searches_down returns to 1,
// so what search_down_tree has set holds for one selection. chosen is left alone for the caller.
class selection_lock {
public:
    selection_lock() { selection.is_running = true; }
    ~selection_lock() {
        selection.is_running = false;
        selection.searches_down = 1;
        selection.folders.clear();
    }
    selection_lock(const selection_lock &) = delete;
};

// What is offered.

struct folder_row {
    unsigned flag;
    const wchar_t *key, *help;
    std::wstring (*find_root)(); // empty: there is none
    std::wstring (*scan)(file_folder &folder, std::vector<list_entry> *entries);
    bool can_leave_root;
    int (*pick)(file_folder &folder, const char *menu, std::vector<file_selection> *chosen) = pick_from_cdir_folder;
};

std::wstring text_or_none(const wchar_t *path) {
    return path ? path : L"";
}

std::wstring system_symbols() {
    wchar_t path[256];
    return get_system_path_to_directory("symbols/library_syms", path) ? path : L"";
}

const folder_row folder_rows[] = {
    {offered_folder::user_symbols, L"User Syms", L"Search user symbols",
     [] { return text_or_none(bound::get_user_symbols_directory()); }, scan_cdir_folder, true},
    {offered_folder::system_symbols, L"System Syms", L"Search system symbols.", system_symbols, scan_stackbin_folder,
     false},
    {offered_folder::spool, L"Spool Dir", L"Search spool directory.",
     [] { return text_or_none(bound::get_user_spool_directory()); }, scan_cdir_folder, true},
    {offered_folder::directory | offered_folder::directory_alone, L"Current Dir", L"Search file system.", nullptr,
     scan_cdir_folder, false},
    {offered_folder::library, L"Stackbin", L"Search Stackbin.",
     [] { return text_or_none(kov_search_get_path(L"KOV_LIBRARY_DIR")); }, scan_stackbin_folder, false},
    {offered_folder::formats, L"Format Dir", L"Search Format Directory.",
     [] { return text_or_none(kov_search_get_path(L"SYS_FORMAT_DIR")); }, scan_cdir_folder, false},
    {offered_folder::session, L"In Session", L"Search objects in session.", nullptr, scan_inmem_folder, false,
     pick_from_inmem_folder},
    {offered_folder::links, L"Links", L"Search objects from Links", nullptr, scan_linkline_folder, false,
     pick_from_linkline_folder},
    {offered_folder::list, L"List", L"Select objects from the list.", nullptr, scan_list_folder, false,
     pick_from_inmem_folder},
};

// A negative most means 1000, while 0 stays 0. The directory of the request mustn't be null here;
// an empty one keeps the row's own key, any other turns it into "Directory".
file_folder make_file_folder(const folder_row &row, const selection_request &request) {
    file_folder folder;
    folder.key = row.key;
    folder.help = row.help;
    folder.can_leave_root = row.can_leave_root;
    folder.most = request.most < 0 ? usual_most : request.most;
    folder.pattern = request.pattern;
    folder.version = request.version;
    folder.message_mode = request.message_mode;
    folder.has_directory_text = request.has_directory_text;
    folder.filters = request.filters;
    folder.scan = row.scan;
    folder.pick = row.pick;
    folder.shows_bare_names = request.shows_bare_names;
    if (row.flag & offered_folder::directory) {
        if (*request.directory) folder.key = L"Directory";
        folder.can_leave_root = request.can_leave_root && !(request.folders & offered_folder::directory_alone);
    }
    folder.lists_directories = selection.searches_down;
    return folder;
}

std::vector<file_folder> offered_folders(const selection_request &request) {
    // Has to come before the loop, since make_file_folder copies the value into each folder.
    if (request.folders & offered_folder::directory_alone) selection.searches_down = 0;
    std::vector<file_folder> folders;
    for (const folder_row &row : folder_rows) {
        if (!(request.folders & row.flag)) continue;
        file_folder folder = make_file_folder(row, request);
        if (row.flag == offered_folder::list) {
            folder.given = request.list;
        } else {
            const std::wstring root = row.find_root ? row.find_root() : request.directory;
            // A root that can't be found leaves its folder out, but an empty directory in the
            // request doesn't.
            if (row.find_root && root.empty()) continue;
            set_general_directory(&folder.root, root.c_str());
        }
        folder.current = folder.root;
        folders.push_back(std::move(folder));
    }
    return folders;
}

// Scans every folder once, just to see whether it has entries. It must run before the menu is
// built, since erasing shifts the indexes that choose_folder relies on. Folders with scan_dummy
// stay although they show nothing.
void drop_empty_folders(std::vector<file_folder> *folders) {
    std::erase_if(*folders, [](file_folder &folder) {
        std::vector<list_entry> entries;
        folder.scan(folder, &entries);
        return entries.empty() && folder.scan != scan_dummy;
    });
}

// The choice.

list_entry menu_entry(const std::wstring &key, const std::wstring &help) {
    return {key, catalogue_text(key, longest_label), catalogue_text(help, longest_help)};
}

// The index is that of the menu row and fits selection.folders, as run_selection builds the rows
// in that order. The folder starts at its root again, also when it had been left somewhere deeper.
// Stopping the pick under way brings pick_until_done to its next round.
int choose_folder(int index) {
    selection.folder = index;
    file_folder &folder = selection.folders[index];
    folder.current = folder.root;
    return stop_mult_data_selection(pick_answer::other_folder);
}

// The folder is reset first, or the one from an earlier selection would end the waiting at once.
bool select_folder() {
    selection.folder = -1;
    kovmenu_action_until(file_menu, [](int, int) { return static_cast<int>(selection.folder >= 0); });
    return selection.folder >= 0;
}

bool is_empty(file_folder &folder) {
    std::vector<list_entry> entries;
    folder.scan(folder, &entries);
    if (!entries.empty() || folder.scan == scan_dummy) return false;
    const bool is_directory = folder.scan == scan_cdir_folder || folder.scan == scan_stackbin_folder;
    msg_put(is_directory ? "Directory empty." : "Cannot find any object");
    return true;
}

// An answer from 0 up is the result, and quit or an empty folder gives 0. Other negative answers
// go round again, where the folder is read anew because choose_folder may have changed it.
int pick_until_done() {
    for (;;) {
        file_folder &folder = selection.folders[selection.folder];
        if (is_empty(folder)) return 0;
        const int answer = folder.pick(folder, file_menu, &selection.chosen);
        if (answer >= 0) return answer;
        if (answer == pick_answer::quit) return 0;
    }
}

// -1 means that the menus didn't open or no folder was chosen, 0 that nothing was picked. Without
// folders the answer is also 0, but then the caller's pointer isn't set.
int run_selection(std::vector<file_selection> **chosen) {
    selection.chosen.clear();
    if (selection.folders.empty()) return 0;
    std::vector<list_entry> shown;
    for (const file_folder &folder : selection.folders)
        shown.push_back(menu_entry(folder.key, folder.help));
    const selection_menus menus(file_menu, "selectfile.mnu", shown, choose_folder);
    const int count = menus.are_open() && select_folder() ? pick_until_done() : -1;
    if (count <= 0) selection.chosen.clear();
    // Uses the folder chosen last, which needn't be the first one. It has to happen here, while
    // the folders still stand: the lock clears them when the caller returns.
    if (count > 0) parse_path_selection(&selection.chosen, selection.folders[selection.folder].root.c_str());
    *chosen = &selection.chosen;
    return count;
}

} // namespace

// The lock comes before the folders are filled, as its end clears them. The file dialog takes over
// only if some folder has something to offer and a function for it is bound; otherwise the menus
// are used.
int kovmenu_select_files(const selection_request &request, std::vector<file_selection> **chosen) {
    if (!chosen) return -1;
    if (selection.is_running) return 0;
    const selection_lock lock;
    selection.folders = offered_folders(request);
    drop_empty_folders(&selection.folders);
    if (!selection.folders.empty() && can_use_open_file_dialog() && bound::odd_search_file)
        return bound::odd_search_file(&request, chosen);
    return run_selection(chosen);
}

int select_from_folders(std::vector<file_folder> folders, std::vector<file_selection> **chosen) {
    if (selection.is_running) return 0;
    const selection_lock lock;
    selection.folders = std::move(folders);
    drop_empty_folders(&selection.folders);
    return run_selection(chosen);
}

int selection_in_use() {
    return selection.is_running;
}
// Answers the setting before, and holds until the next selection ends. A request for the directory
// alone switches it off regardless.
int search_down_tree(int on) {
    return std::exchange(selection.searches_down, on);
}

// Answers the indexes of the marked entries, in the order of the list. The menu has a single row,
// and choosing it just starts the pick again with the same data. Quitting gives an empty answer,
// whatever was marked.
std::vector<int> select_from_list(const std::wstring &title, const std::vector<list_entry> &entries, int most) {
    if (entries.empty()) return {};
    const std::vector<list_entry> folders = {menu_entry(L"List", L"Select objects from the list.")};
    const selection_menus menus(string_menu, "selectstring.mnu", folders,
                                [](int) { return stop_mult_data_selection(pick_answer::other_folder); });
    if (!menus.are_open()) return {};
    kovmenu_action_until(string_menu, [](int, int) { return 1; });
    multiple_pick pick{string_menu, title, entries, most, false, {}};
    int answer;
    do
        answer = menu_pick_mult(&pick);
    while (answer == pick_answer::other_folder);
    std::vector<int> marked;
    if (answer == pick_answer::quit || answer == no_exit_value) return marked;
    // With entries 1, 4 and 6 marked and most 2, the answer is 1 and 4. A negative most gives none
    // here, unlike in a request, where it stands for the usual limit.
    for (int i = 0; i < static_cast<int>(entries.size()) && static_cast<int>(marked.size()) < most; i++)
        if (pick.marks[i]) marked.push_back(i);
    return marked;
}
