// The bookmarks of the running program, numbered from 0, and the files that keep them.
#pragma once
#include "browser/documents/hits.h"

#include <string>
#include <string_view>
#include <vector>

// The entry has the bookmark's title, and the rectangle that is marked on the page, with y at its top; width and height
// are 0 when nothing is marked.
struct bookmark {
    std::wstring volume_title;
    std::wstring text;
    hit_entry entry;
    std::string language;
    std::string product;

    bool operator==(const bookmark &) const = default;
};

// A new bookmark in the current volume, at the top of what the window shows. Until bookmark_mod fills it, the next call
// gives the same one again.
int bookmark_add(int view_top);

// 1, or 0 when there is no such bookmark, and for bookmark_mod also when nothing changes.
int bookmark_mod(int index, const bookmark &record);
int bookmark_del(int index);
int bookmark_get_data(int index, bookmark &record);

int bookmark_get_data_from_title(std::wstring_view title, bookmark &record); // the last one with this title, or -1
std::vector<const wchar_t *> bookmark_get_title_list();                      // and a null

// Whether there are changes that were neither saved nor asked about: answers 1 only once after each change, and again
// after bookmark_ask_again, for a person who wanted to save or load and did not.
int bookmark_changed();
void bookmark_ask_again();

// 1, or 0 on failure. The bookmarks stay as they are when a file can't be read or is damaged; where there are none,
// those before the damage are taken. An empty list is not saved.
int bookmark_load_file(const std::string &path);
int bookmark_save_file(const std::string &path);

void bookmark_show(); // on standard output
