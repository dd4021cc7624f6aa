// Folders of objects that an application keeps: those in its session, and those that it has links to.
#pragma once
#include "graphics/menus/selection/folders.h"

std::wstring scan_inmem_folder(file_folder &folder, std::vector<list_entry> *entries);
std::wstring scan_linkline_folder(file_folder &folder, std::vector<list_entry> *entries);

// A pick_answer, or how many selections there are now. The application says where the file of a link is.
int pick_from_linkline_folder(file_folder &folder, const char *menu, std::vector<file_selection> *chosen);
