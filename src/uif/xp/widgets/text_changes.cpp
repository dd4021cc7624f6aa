#include "uif/xp/widgets/text_changes.h"

void xp_text_changes::mark_from(int line) {
    if (all_from < 0 || line < all_from) all_from = line;
}

void xp_text_changes::removed(int first, int last) {
    if (first == last)
        single.insert(first);
    else
        mark_from(first);
}

void xp_text_changes::inserted(int line, int breaks) {
    if (breaks == 0)
        single.insert(line);
    else
        mark_from(line);
}

void xp_text_changes::reset() {
    all_from = -1;
    single.clear();
}

std::vector<int> xp_text_changes::lines(int last_line) const {
    const int end_of_single = all_from >= 0 && all_from <= last_line ? all_from : last_line + 1;
    std::vector<int> found(single.begin(), single.lower_bound(end_of_single));
    for (int line = end_of_single; line <= last_line; line++)
        found.push_back(line);
    return found;
}
