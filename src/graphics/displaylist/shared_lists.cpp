// Windows that show the same object share its lists: their views have entries with the same list, and one of the views
// owns it. When it goes, another one becomes the owner.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>

namespace {

int count_of(const view *shown) {
    return xar_count_func(&shown->display.lists);
}

// Null when the window has no current viewport, and also when that viewport shows no view; callers
// have to check.
view *current_view_of(const graph_window *window) {
    return window->current_viewport ? window->current_viewport->shown : nullptr;
}

// lists and owners run in parallel: owners[i] is the number of the view that owns lists[i].
// Whatever adds or removes an entry must keep both equally long.
void check_lengths(const view *shown) {
    if (count_of(shown) != xar_count_func(&shown->display.owners)) crash();
}

// Calls visit(view, index) for the other views of the window's bundle that have the same list.
template <class Visit> void for_each_sharer(graph_window *window, const view *shown, const kov_dl &entry, Visit visit) {
    // Entries are matched by the address of the list, not by id and owner. A window outside a
    // bundle has nobody to share with, so nothing is visited.
    const kov_window *const bundle = kov_window_from_drawing_window(window);
    if (!bundle) return;
    for (const graph_window *const member : xar_elements(bundle->members)) {
        view *const other = current_view_of(member);
        if (!other || other == shown) continue;
        for (int i = 0; i < count_of(other); ++i)
            if (other->display.lists[i].list == entry.list) visit(other, i);
    }
}

} // namespace

// Makes the view the owner of all its lists, with one mark for each. It must not have marks yet,
// or the two arrays would differ in length.
void init_shared_dl_info(view *shown) {
    if (xar_count_func(&shown->display.owners)) crash();
    const std::intptr_t mark = shown->number;
    for (int i = 0; i < count_of(shown); ++i)
        xar_alloc_or_append(&shown->display.owners, 1, 1, &mark);
}

// Holds only for a view that borrows nothing: a single mark of another view stops the program.
void check_shared_dl_info(const view *shown) {
    check_lengths(shown);
    if (std::ranges::any_of(xar_elements(shown->display.owners),
                            [=](std::intptr_t mark) { return mark != shown->number; }))
        crash();
}

// Drops the entries the view has borrowed and keeps its own; answers 1 if there were any. It goes
// from the back, so that a removal doesn't move entries that are still to be looked at.
int delete_shared_dl_info(view *shown) {
    int dropped = 0;
    for (int i = count_of(shown); i-- > 0;)
        if (shown->display.owners[i] != shown->number) {
            remove_entry(shown, i);
            dropped = 1;
        }
    return dropped;
}

void new_window_share_dls(graph_window *window, viewport *added) {
    const view *const from = current_view_of(window);
    view *const to = added->shown;
    if (!from || !to || from == to) return;
    // The new view must start without lists, otherwise the copied entries would be mixed with its
    // own.
    if (count_of(to)) crash();
    check_lengths(from);
    for (int i = 0; i < count_of(from); ++i) {
        kov_dl shared = from->display.lists[i];
        std::ranges::fill(shared.callbacks, nullptr); // they belong to the first window's entry
        // Each copied entry counts as one more holder; an entry without a list is copied too, but
        // has nothing to count.
        if (shared.list) ++shared.list->holders;
        xar_alloc_or_append(&to->display.lists, 1, 1, &shared);
        // The mark is copied, not set to the new view. If view 3 owns a list, the entry in view 5
        // also says 3, and a list that view 3 had borrowed keeps its real owner.
        xar_alloc_or_append(&to->display.owners, 1, 1, &from->display.owners[i]);
    }
}

// Answers whether the current view of the window borrows this list from the view with the number
// mark. The owner itself doesn't count as a sharer; out and index are then null and -1, as when
// nothing is found.
int kov_dl_shared(int id, std::intptr_t owner, std::intptr_t mark, graph_window *window, view **out, int *index) {
    view *const shown = current_view_of(window);
    const kov_dl *const entry = shown ? find_list(shown, id, owner) : nullptr;
    const int found = entry ? static_cast<int>(entry - shown->display.lists) : -1;
    const bool shares = entry && shown->number != mark && shown->display.owners[found] == mark;
    *out = shares ? shown : nullptr;
    *index = shares ? found : -1;
    return shares;
}

// Answers 0 also when there is no such entry or the view doesn't own it, for then there is nothing
// to hand over.
int kov_dl_reassign_owner(graph_window *window, view *shown, int id, std::intptr_t owner) {
    const kov_dl *const entry = find_list(shown, id, owner);
    if (!entry || shown->display.owners[entry - shown->display.lists] != shown->number) return 0;
    const view *new_owner = nullptr;
    for_each_sharer(window, shown, *entry, [&](view *sharer, int index) {
        if (!new_owner) new_owner = sharer;
        // The first sharer found becomes the owner, and every sharer is told. When view 3 gives up
        // a list that views 5 and 8 show, both entries get the mark 5. The entry of the old owner
        // keeps its mark; removing it is up to the caller.
        sharer->display.owners[index] = new_owner->number;
    });
    if (!new_owner) return dl_answer::nobody_shares_it;
    if (get_run_mode() != 0)
        kov_printf("dltype:%d; Old owner:%d; now owned by %d.\n", id, shown->number, new_owner->number);
    return 0;
}

void kov_dl_giveup_references(graph_window *window, view *shown) {
    // Borrowed entries go first, so the loop below meets only lists that the view owns.
    delete_shared_dl_info(shown);
    const kov_window *const bundle = kov_window_from_drawing_window(window);
    if (!bundle || xar_count_func(&bundle->members) < 2) return;
    // A list that nobody else in the bundle shares stays with the view, as its reassignment
    // doesn't answer 0.
    for (int i = count_of(shown); i-- > 0;) {
        const kov_dl entry = shown->display.lists[i];
        if (entry.list && entry.list->holders > 1 && !kov_dl_reassign_owner(window, shown, entry.id, entry.owner))
            remove_entry(shown, i);
    }
}
