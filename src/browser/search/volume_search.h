// Searches the titles, indices, contents and texts of volumes for a pattern.
#pragma once
#include <functional>
#include <string>
#include <vector>

// The titles of the volumes to be searched. The list stays until it is replaced or reset, as by a change of the
// product.
int set_search_list(std::vector<std::wstring> titles); // returns their number
const std::vector<std::wstring> &get_search_list();
void reset_search_list();

struct search_kinds {
    bool titles, contents, index, text;
};

// How a search that may take some time shows itself. begin and end are only called for such a search; report comes with
// every new volume, and then up to ten times a second. It receives the number of matches in this volume, and ends the
// search by answering false: what has been found until then stays.
struct search_progress {
    std::function<void()> begin;
    std::function<bool(const std::wstring &volume_title, int matches)> report;
    std::function<void()> end;
};

// Fills the match store. Returns the number of matches; -1 for a bad pattern, which matches nothing.
int search_volumes(const std::wstring &pattern, bool is_case_exact, search_kinds kinds,
                   const search_progress &progress);
