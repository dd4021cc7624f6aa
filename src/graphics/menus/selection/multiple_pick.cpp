/*
 * Runs the menus of a choice: a list whose entries are marked and unmarked, and a folder menu
 * joined with the menu that ends the choice. Menu actions get only integers, so they reach the
 * current list through the shared pointer running. menu_pick_mult sets it for the time of its
 * loop, and the actions change the marks or stop that loop. Choices can lie inside one another, so
 * whoever changes running puts the former value back.
 */
#include "graphics/menus/selection/multiple_pick.h"

#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/access.h"
#include "graphics/menus/display.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/making.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/modes.h"
#include "graphics/menus/records.h"

#include <map>
#include <utility>

// The state of one list while its loop runs. count is the change since the list was opened, not
// the number of marks: it starts at 0 even when entries are already marked, and can fall below.
struct running_pick {
    multiple_pick *pick;
    int count = 0;
    bool is_stopped = false;
};

namespace {

constexpr char folder_menu[] = "SELECT FOLDER";
constexpr char list_menu[] = "SELECTION LIST";

// A choice inside another one has menus of its own.
std::string own_name(const char *menu) {
    std::string name = menu;
    // Takes the first name whose menu is not open: "SELECTION LIST", then "SELECTION LIST 2" and
    // so on.
    for (int number = 2; is_menu_open(find_menu_named(name.c_str())); number++)
        name = std::string(menu) + " " + std::to_string(number);
    return name;
}

// The texts of a menu as its calls take them. List menus go on using them: the vectors may be moved, not copied.
struct menu_texts {
    std::vector<list_entry> entries;
    std::vector<const wchar_t *> keys, labels, helps;

    // The pointers must be taken from the member after the move, as they lead into its own
    // strings.
    explicit menu_texts(std::vector<list_entry> given = {}) : entries(std::move(given)) {
        for (const list_entry &entry : entries) {
            keys.push_back(entry.key.c_str());
            labels.push_back(entry.label.empty() ? entry.key.c_str() : entry.label.c_str());
            helps.push_back(entry.help.empty() ? entry.key.c_str() : entry.help.c_str());
        }
        // A null pointer ends each array.
        for (auto *texts : {&keys, &labels, &helps})
            texts->push_back(nullptr);
    }
    // Moving a vector hands over its storage, so the strings stay where the pointers expect them.
    // A copy would point into the strings of the old object.
    menu_texts(menu_texts &&) = default;
    menu_texts &operator=(menu_texts &&) = default;
};

// Null while no list is running, and while selection_menus has set up a choice that shows no list
// yet.
running_pick *running;

class pick_scope {
public:
    explicit pick_scope(running_pick *pick) : before(std::exchange(running, pick)) {}
    ~pick_scope() { running = before; }
    pick_scope(const pick_scope &) = delete;

private:
    running_pick *before;
};

// The answer is the second of the two values given when the button is set up.
int leave_with(std::intptr_t, std::intptr_t answer, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return kovmenu_exit_action(static_cast<int>(answer));
}

int pick_entry(std::intptr_t, std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    multiple_pick &pick = *running->pick;
    // Set before any return, because pick_from_cdir_folder looks here for the directory to enter.
    pick.last = static_cast<int>(index);
    const std::wstring &key = pick.entries[index].key;
    if (pick.has_directories) {
        // Directories and "UP.." leave before the mark is changed, so they are never taken for
        // selections.
        if (key.starts_with(L'/')) return stop_mult_data_selection(pick_answer::into_directory);
        if (key == L"UP..") return stop_mult_data_selection(pick_answer::up);
    }
    pick.marks[index] = !pick.marks[index];
    if (pick.has_directories && key == L"HERE") return kovmenu_exit_action(pick_answer::here);
    running->count += pick.marks[index] ? 1 : -1;
    // With 2 of 2 already chosen most is 0: unmarking one gives -1 and the list stays, marking
    // another gives 0 and ends it.
    if (running->count >= pick.most) kovmenu_exit_action(running->count);
    return 0;
}

void show_marks(int menu, const std::vector<char> &marks) {
    for (std::size_t i = 0; i < marks.size(); i++) {
        if (!marks[i]) continue;
        highlight_item_in_menu(menu, static_cast<int>(i));
        set_active_of_menu_item(menu, static_cast<int>(i), 1);
    }
}

// The function travels as an integer; its type here must match the one that selection_menus takes.
int run_folder(std::intptr_t choose, std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return reinterpret_cast<int (*)(int folder)>(choose)(static_cast<int>(index));
}

} // namespace

int stop_mult_data_selection(int answer) {
    // The loop in menu_pick_mult asks for this flag. Without a running list only the menu is left.
    if (running) running->is_stopped = true;
    return kovmenu_exit_action(answer);
}

int menu_pick_mult(multiple_pick *pick) {
    // The list menus go on using the texts after this function returns, so they are kept here
    // until a menu of the same name replaces them.
    static std::map<std::string, menu_texts> shown;
    // The callers see this answer without a chosen entry, as they do below when the menu cannot be
    // created.
    if (pick->entries.empty()) return pick_answer::into_directory;
    // Marks set by the caller stay; missing ones are added as unmarked.
    pick->marks.resize(pick->entries.size());
    menu_texts texts(pick->entries);
    const std::string name = own_name(list_menu);
    const char *const list = name.c_str();
    const int menu = kovmenu_create_list_menu(list, texts.keys.data(), texts.helps.data(), texts.labels.data(),
                                              pick->title.c_str(), same_action_menu);
    if (menu < 0) return pick_answer::into_directory;
    shown[name] = std::move(texts);
    kovmenu_set_data_mode(list, 1);
    kovmenu_set_select_scroll(list, 1);
    kovmenu_load_action(list, "#ALL", pick_entry, 0, 0, 0, 0, 0, 0);
    kovmenu_on_button(list, list, leave_menu, 0, 0);

    running_pick state{pick};
    // Declared after state, so running is put back before state ends.
    const pick_scope scope(&state);
    kovmenu_make(menu_type::auxiliary | menu_type::banner | menu_type::banner_given, list);
    show_marks(menu, pick->marks);
    const int answer = kovmenu_action_until(pick->menu, [](int, int) { return static_cast<int>(running->is_stopped); });
    // An action may already have taken the list down; another exit would then close the menu above
    // it.
    if (kovmenu_is_up(list)) kovmenu_exit_up();
    return answer;
}

// running is put aside first, so that stopping something in the new choice does not stop a list
// around it. The destructor restores it even after an early return.
selection_menus::selection_menus(const char *menu, const char *file, const std::vector<list_entry> &folders,
                                 int (*choose)(int folder))
    : outer(std::exchange(running, nullptr)) {
    if (is_menu_open(find_menu_named(menu))) return;
    const menu_texts texts(folders);
    const std::string name = own_name(folder_menu);
    const char *const upper = name.c_str();
    kovmenu_create_from_strings(upper, texts.keys.data(), texts.helps.data(), texts.labels.data(),
                                to_wide(folder_menu).c_str());
    for (std::size_t i = 0; i < folders.size(); i++)
        kovmenu_load_action(upper, to_narrow(folders[i].key.c_str()).c_str(), run_folder,
                            reinterpret_cast<std::intptr_t>(choose), static_cast<std::intptr_t>(i), 0, 0, 0, 0);
    kovmenu_on_button(upper, upper, leave_menu, 0, 0);
    if (kovmenu_create(menu, file) < 0) return;
    kovmenu_on_button(menu, "Done Select", leave_with, 0, pick_answer::done);
    kovmenu_on_button(menu, "Quit Select", leave_with, 0, pick_answer::quit);
    kovmenu_on_button(menu, menu, leave_menu, 0, 0);
    const char *const parts[] = {upper, menu, nullptr};
    if (kovmenu_make_compound(parts) < 1) return;
    // folders must not be empty, since its first key is put on the command stack.
    push_command_on_stack_ws(folders[0].key.c_str(), 0);
    // Set last, so it holds a name only when both menus are up.
    opened = name;
}

selection_menus::~selection_menus() {
    // Leaves whatever still lies over the folder menu, and that menu too; an exit that answers 0
    // ends the loop.
    while (kovmenu_is_up(opened.c_str()) && kovmenu_exit_up()) {
    }
    running = outer;
}
