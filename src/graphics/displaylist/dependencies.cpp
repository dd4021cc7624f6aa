// Which lists go with which others: those that are displayed after a list or in its place, and those that are out of
// date together with it.
#include "base/growable_array.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <array>
#include <vector>

namespace {

using id_row = std::vector<int>;
struct {
    std::array<id_row, dl_id::last + 1> displayed_after, invalidated_with, displayed_instead;
} tables;

// The row of each table that a flag stands for. There is no row for other ids than those of lists.
template <class Use> void for_each_row(int row, int flags, Use use) {
    if (row < 0 || row > dl_id::last) return;
    if (flags & dl_dependency::displayed_after) use(tables.displayed_after[row], dl_dependency::displayed_after);
    if (flags & dl_dependency::invalidated_with) use(tables.invalidated_with[row], dl_dependency::invalidated_with);
    if (flags & dl_dependency::displayed_instead) use(tables.displayed_instead[row], dl_dependency::displayed_instead);
}

bool contains(const id_row &ids, int id) {
    return std::ranges::find(ids, id) != ids.end();
}

constexpr int all_flags =
    dl_dependency::displayed_after | dl_dependency::invalidated_with | dl_dependency::displayed_instead;

template <class Use> void for_each_invalidated(int row, kov_dl *const *lists, Use use) {
    for_each_row(row, dl_dependency::invalidated_with, [=](const id_row &ids, int) {
        for (kov_dl &entry : xar_elements(*lists))
            if (contains(ids, entry.id)) use(&entry);
    });
}

} // namespace

int kov_dl_define_dependency(int row, int id, int flags) {
    for_each_row(row, flags, [=](id_row &ids, int) {
        if (!contains(ids, id)) ids.push_back(id);
    });
    return row;
}
int kov_dl_remove_dependency(int row, int id, int flags) {
    for_each_row(row, flags, [=](id_row &ids, int) { std::erase(ids, id); });
    return row;
}
int kov_dl_inquire_dependencies(int row, int id) {
    int found = 0;
    for_each_row(row, all_flags, [=, &found](const id_row &ids, int flag) {
        if (contains(ids, id)) found |= flag;
    });
    return found;
}

int kov_dl_invalidate_dependencies(int row, kov_dl *const *lists) {
    for_each_invalidated(row, lists, [](const kov_dl *entry) { invalidate_disp_list_(entry->list); });
    return row;
}
int kov_dl_delete_dependencies(int row, kov_dl *const *lists) {
    for_each_invalidated(row, lists, [](const kov_dl *entry) { release_disp_list(entry->list); });
    return row;
}

int kov_dl_display_dependencies(int row, view *shown, int flags) {
    shown = view_or_current(shown);
    if (!shown || !get_viewport_from_view(shown)) return 0;
    const bool after = flags & dl_dependency::displayed_after;
    id_row displayed;
    for_each_row(row, after ? dl_dependency::displayed_after : flags & dl_dependency::displayed_instead,
                 [&](const id_row &ids, int) { displayed = ids; });
    int count = 0;
    for (const int id : displayed)
        for (int i = 0; i < xar_count_func(&shown->display.lists); ++i) {
            const kov_dl listed = shown->display.lists[i];
            if (listed.id == id && !kov_dl_display(id, listed.owner, shown, shown->view_matrix)) ++count;
        }
    return !displayed.empty() && (!(flags & dl_dependency::displayed_instead) || count > 0);
}

void kov_dl_initialize() {
    constexpr struct {
        int row, id, flags;
    } defaults[] = {
        {1, 13, 2}, {1, 15, 2},  {1, 22, 2}, {1, 26, 2}, {1, 23, 2}, {1, 33, 2}, {1, 19, 3},
        {1, 31, 1}, {20, 31, 1}, {5, 21, 2}, {5, 16, 2}, {5, 20, 2}, {5, 32, 2}, {5, 34, 2},
    };
    for (const auto &[row, id, flags] : defaults)
        kov_dl_define_dependency(row, id, flags);
}
