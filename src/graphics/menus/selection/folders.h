// The places in which users choose: each fills a list with what it holds, and takes over what was marked in it.
#pragma once
#include "files/search/file_paths.h"
#include "graphics/menus/selection/multiple_pick.h"

// What was chosen. Of a thing that is no file only the name is set. The relative directory leads there from the base
// directory, or is the whole path when that is empty.
using file_selection = kov_file_path;

// Objects of a type can be left out by their sub-classes, which stand in their files.
struct object_filter {
    enum kind { none = 0, only_listed = 100, without_listed = 101 };

    int type;
    int mode = none;
    std::vector<int> sub_classes;
};

bool passes_filter(int sub_class, const object_filter &filter);

constexpr wchar_t select_directories[] = L"Select Dir"; // in the place of a pattern

struct file_folder {
    std::wstring key, help;        // as they stand in the message catalogue
    std::wstring root, current;    // directories in general form, "" for the top
    bool can_leave_root = false;   // whether "UP.." stands there, too
    bool lists_directories = true; // those below the current one
    int most = 1000;               // selections, with those from other folders
    std::wstring pattern;          // masks with commas between them, or select_directories
    int version = 0;               // 0 the newest one of each file, -1 all
    int message_mode = 0;          // 1 shows the way from the root, 2 the whole path
    bool has_directory_text = false;
    bool shows_bare_names = false; // without the directories in front of them
    std::vector<object_filter> filters;
    std::vector<list_entry> given; // of a list

    std::wstring (*scan)(file_folder &folder, std::vector<list_entry> *entries); // answers the title of the list
    int (*pick)(file_folder &folder, const char *menu, std::vector<file_selection> *chosen);
};

constexpr int longest_label = 32, longest_help = 82; // of a folder

// A text of the message catalogue, cut to a length; the key itself when it has none.
std::wstring catalogue_text(const std::wstring &key, int length);

// Folders.
std::wstring scan_cdir_folder(file_folder &folder, std::vector<list_entry> *entries);
std::wstring scan_stackbin_folder(file_folder &folder, std::vector<list_entry> *entries); // what its index menu names
std::wstring scan_list_folder(file_folder &folder, std::vector<list_entry> *entries);
std::wstring scan_dummy(file_folder &folder, std::vector<list_entry> *entries);

// A pick_answer, or how many selections there are now.
int pick_from_cdir_folder(file_folder &folder, const char *menu, std::vector<file_selection> *chosen);
int pick_from_inmem_folder(file_folder &folder, const char *menu, std::vector<file_selection> *chosen); // names alone

multiple_pick list_of(file_folder &folder, const char *menu, const std::vector<file_selection> &chosen);

void set_general_directory(std::wstring *out, const wchar_t *directory); // the current one for an empty text

file_selection named_selection(const std::wstring &name, int version, const std::wstring &directory);

// Splits the paths that lie below a directory: the rest becomes relative to it.
void parse_path_selection(std::vector<file_selection> *selections, const wchar_t *directory);
