// The contents and the index of a volume: pages on which every line leads to another page. A file for each of the two
// names the rectangles of these lines. Both are read and searched in the same way.
#pragma once
#include "browser/documents/hits.h"

#include <deque>
#include <functional>
#include <string>

// The entries of one file. Headings stand under themselves in the table, followed by their lines; the text of a line is
// the page to which it leads, as get_volume_page_num takes it. All texts are in lower case.
struct hot_lines {
    hot_lines(int limit, const std::string &(*name)()) : most(limit), file_name(name) {}

    const int most;                    // entries beyond this number are left out
    const std::string &(*file_name)(); // of the current volume
    std::string path;                  // empty when nothing is loaded
    bool is_cut = false;               // the rest of the file was left out, as too much or behind a wrong line
    std::deque<hit_entry> entries;
    hit_hash table;
};
hot_lines &volume_contents();
hot_lines &volume_index();

// Read what the current volume has, unless it is loaded already. Return the number of entries.
int check_load_contents();
int check_load_index();
int read_hot_lines(hot_lines &lines, const std::string &path);

// The first and the last contents page; 0 when there is none, or no file for them.
int get_volume_contents_pages(int *first, int *last);
int get_volume_index_pages(int *first, int *last);

// Goes through the headings of any volume's file. Each function may end the search by answering false.
struct heading_search {
    std::function<bool(const std::wstring &heading)> matches;
    std::function<bool(const std::wstring &heading, const std::wstring &line)> found; // a line under such a heading
    std::function<bool()> go_on;                                                      // asked after every 41 lines
};
int search_contents(const std::wstring &volume_title, const heading_search &search); // 0 when it was ended
int search_index(const std::wstring &volume_title, const heading_search &search);
