/*
 * Keeps the entries through which a clump is found by its keys, and the one current entry that the
 * whole process shares. An entry is free while it has neither a clump nor a scratch list, and is
 * then handed out again before a new one is made. Searches walk the entries in index order and
 * pass over those without a clump. The current entry must be null again before an index is
 * released.
 */
#include "graphics/displaylist/clump_index.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"

#include <algorithm>
#include <utility>

static dl_clump_ref *current_clump;

dl_clump_ref *get_current_clump_ptr() {
    return current_clump;
}
dl_clump_ref *set_current_clump_ptr(dl_clump_ref *entry) {
    return std::exchange(current_clump, entry);
}

dl_clump_ref *create_clump_index_entry(disp_list *list) {
    const auto entries = xar_elements(list->clump_index);
    // The scratch test protects an entry whose first recording is still under way and which has no
    // start yet.
    const auto is_free = [](const dl_clump_ref *entry) { return !entry->start && !entry->scratch; };
    if (const auto found = std::ranges::find_if(entries, is_free); found != entries.end())
        return current_clump = *found;
    // Entries are allocated singly and the array holds only pointers, so their addresses survive
    // when it grows.
    dl_clump_ref *const added = new dl_clump_ref{};
    xar_alloc_or_append(&list->clump_index, 1, 10, &added);
    return current_clump = added;
}

void release_dl_index_table(disp_list *list) {
    if (current_clump) dbg_err_crash("release_dl_index_table", "current_clump is defined!");
    current_clump = nullptr;
    for (dl_clump_ref *const entry : xar_elements(list->clump_index)) {
        give_up_list(&entry->scratch);
        delete entry;
    }
    xar_free(&list->clump_index);
}

static bool matches(const dl_clump_ref *entry, const std::intptr_t (&keys)[4]) {
    // Keys 5, -1, 2, -1 match a clump with 5, 9, 2, 0. The start is tested first because the keys
    // stand in the clump itself.
    return entry->start &&
           std::ranges::equal(keys, entry->start->data<dl_clump_start_data>()->keys,
                              [](std::intptr_t wanted, std::intptr_t key) { return wanted == -1 || wanted == key; });
}

dl_clump_ref *dl_get_next_address(disp_list *list, const dl_clump_ref *previous, std::intptr_t k1, std::intptr_t k2,
                                  std::intptr_t k3, std::intptr_t k4) {
    const std::intptr_t keys[] = {k1, k2, k3, k4};
    const auto entries = xar_elements(list->clump_index);
    // If the previous entry isn't in this index, the search starts at the end and answers null.
    auto next = previous ? std::ranges::find(entries, previous) : entries.begin();
    if (previous && next != entries.end()) ++next;
    next = std::find_if(next, entries.end(), [&](const dl_clump_ref *entry) { return matches(entry, keys); });
    return next == entries.end() ? nullptr : *next;
}

dl_clump_ref *get_clump_index_address(disp_list *list, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3,
                                      std::intptr_t k4) {
    return dl_get_next_address(list, nullptr, k1, k2, k3, k4);
}
