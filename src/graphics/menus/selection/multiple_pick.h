// Lists in which users mark several things. The list hangs below a compound menu with the items "Done Select" and "Quit
// Select", and with the folders in which there is more to choose from.
#pragma once
#include <string>
#include <vector>

struct list_entry {
    std::wstring key, label, help; // the key for an empty label or help
};

// The answers of a pick; others count the marks, which were as many as allowed.
namespace pick_answer {
constexpr int up = -1, into_directory = -2;
constexpr int done = -3, quit = -4; // the user has left the menus
constexpr int here = -5;
constexpr int other_folder = -6;
} // namespace pick_answer

struct multiple_pick {
    const char *menu;   // the compound menu's last one, whose loop runs meanwhile
    std::wstring title; // of the list
    std::vector<list_entry> entries;
    int most;                // marks beside those that there were before
    bool has_directories;    // entries that begin with "/", "UP.." and "HERE" end the pick
    std::vector<char> marks; // one for each entry
    int last = -1;           // the entry that was picked last
};

// no_exit_value when the menus were left without an answer; -2 also for an empty list.
int menu_pick_mult(multiple_pick *pick);

int stop_mult_data_selection(int answer); // ends the pick that runs, if any; answers its argument

// The compound menu, as long as this stands: folders above the last menu, which comes from a file. Each folder's action
// gets its index. The first folder is chosen at once.
class selection_menus {
public:
    selection_menus(const char *menu, const char *file, const std::vector<list_entry> &folders,
                    int (*choose)(int folder));
    ~selection_menus(); // also when the user has left them
    selection_menus(const selection_menus &) = delete;

    bool are_open() const { return !opened.empty(); } // not when a choice with the same last menu is under way

private:
    std::string opened;
    struct running_pick *outer; // in the middle of which this choice is made
};
