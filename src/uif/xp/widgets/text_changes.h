// Which lines of a text the user has changed. A change inside a line marks that line; one that adds or takes away line
// breaks marks all lines from there on, for they have other numbers now. Lines count from 0.
#pragma once
#include <set>
#include <vector>

class xp_text_changes {
public:
    // Lines first to last lose text; then text with so many line breaks goes into the first one.
    void removed(int first, int last);
    void inserted(int line, int breaks);
    void reset();

    // In ascending order, for a text that ends with last_line.
    std::vector<int> lines(int last_line) const;

private:
    void mark_from(int line);
    int all_from = -1; // -1 for none
    std::set<int> single;
};
