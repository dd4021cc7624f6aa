// Choosing files, directories and other things in menus: "SELECT FOLDER" offers places to look, a list below it shows
// what is there, and "SELECT FILE" ends the choice. There is one choice at a time.
#pragma once
#include "graphics/menus/selection/folders.h"

#include <span>

namespace offered_folder { // in the order in which they are offered
constexpr unsigned user_symbols = 0x80, system_symbols = 0x100, spool = 0x800;
constexpr unsigned directory = 0x1, directory_alone = 0x20; // the second without those below it
constexpr unsigned library = 0x2, formats = 0x200;
constexpr unsigned session = 0x4, links = 0x1000; // objects of the types for which there are filters
constexpr unsigned list = 0x8;
} // namespace offered_folder

struct selection_request {
    const wchar_t *directory = L""; // the current one
    unsigned folders = offered_folder::directory;
    std::vector<object_filter> filters;
    std::vector<list_entry> list; // of the folder "List"
    int most = -1;                // 1000
    std::wstring pattern = L"*";
    int version = 0; // 0 the newest one of each file, -1 all
    bool has_directory_text = false;
    int message_mode = 0;
    bool can_leave_root = false;
    bool shows_bare_names = false; // without the directories in front of them
};

// How many were chosen; they are valid until the next choice. 0 also when there was nothing to choose from, and while
// another choice is under way; -1 when the menus were left before there was a folder.
int kovmenu_select_files(const selection_request &request, std::vector<file_selection> **chosen);
int select_from_folders(std::vector<file_folder> folders, std::vector<file_selection> **chosen);
int selection_in_use();

// Whether directories are listed with what is below them. Answers the setting before; the next choice resets it.
int search_down_tree(int on);

// Lets the user mark entries: their indices, in the order of the list.
std::vector<int> select_from_list(const std::wstring &title, const std::vector<list_entry> &entries, int most);
