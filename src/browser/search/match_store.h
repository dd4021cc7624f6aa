// What the last search has found, volume by volume.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class match_kind { title, heading, text };

struct match_ref {
    match_kind kind;
    std::wstring_view text; // the title, the heading, or the characters that match
    std::wstring_view
        reference;      // of a line under a heading: the page to which it leads, as get_volume_page_num takes it
    int page = 0;       // of other matches, counted from 0
    int x = -1, y = -1; // of a text, in PostScript units
};

void reset_match_list();
void add_match_ref(const std::wstring &volume_title, const match_ref &match);

// The titles of the volumes that had matches, in the order of the search. Numbers count in this list.
std::vector<std::wstring> get_match_list();
int get_match_count(int volume);                                // 0 when there is no such volume
std::optional<match_ref> get_match_ref(int volume, int number); // its texts are valid until the next search
