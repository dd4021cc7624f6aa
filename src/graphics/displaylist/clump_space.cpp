/*
 * Stores clumps in a list's memory blocks and keeps them in two chains, one of clumps in use and
 * one of free spaces. dl_start_clump turns recording to a scratch list; dl_end_clump measures what
 * was recorded, copies it into one piece of memory and links it in, in place of the entry's
 * earlier clump if there is one. The two must come in pairs, since the current clump entry
 * connects them. The tokens of a clump end with null, except while kov_dl_link_segments has joined
 * the clumps into one plain chain.
 */
#include "graphics/displaylist/clump_space.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/draw_context.h"
#include "graphics/view_calls.h"
#include "math/outlines.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {

constexpr int trace_items = 22, checks_links = 23; // run modes

// The token must be the first of a clump: its data is taken as a clump head without a test.
dl_clump_start_data &start_of(dl_token *clump) {
    return *clump->data<dl_clump_start_data>();
}

// Chains. A clump is the first or the last one of its list, or has neighbours on both sides.

void link_between(disp_list *list, dl_token *previous, dl_token *clump, dl_token *next) {
    // Where a neighbour is null, the list's own end is set instead. For the first clump of an
    // empty list both are null, so first_clump and last_clump both become it.
    start_of(clump).previous = previous;
    start_of(clump).next = next;
    (previous ? start_of(previous).next : list->first_clump) = clump;
    (next ? start_of(next).previous : list->last_clump) = clump;
}

// The clump's own links stay as they were. The free chain uses the same two fields, so this must
// run before add_free_space overwrites them.
void unlink(disp_list *list, dl_token *clump) {
    dl_token *const previous = start_of(clump).previous, *const next = start_of(clump).next;
    (previous ? start_of(previous).next : list->first_clump) = next;
    (next ? start_of(next).previous : list->last_clump) = previous;
}

void add_free_space(disp_list *list, dl_token *clump) {
    // place is the address of the pointer to be filled, at first that of free_clumps, so an empty
    // chain needs no case of its own. The space goes to the end and keeps its physical_size, by
    // which find_free_space chooses.
    dl_token **place = &list->free_clumps, *previous = nullptr;
    while (*place) {
        previous = *place;
        place = &start_of(previous).next;
    }
    *place = clump;
    start_of(clump).previous = previous;
    start_of(clump).next = nullptr;
    std::ranges::fill(start_of(clump).keys, -1);
}

void take_free_space(disp_list *list, dl_token *clump) {
    dl_token *const previous = start_of(clump).previous, *const next = start_of(clump).next;
    (previous ? start_of(previous).next : list->free_clumps) = next;
    // Unlike the chain of clumps in use, this one has no pointer to its end that would need an
    // update.
    if (next) start_of(next).previous = previous;
}

// The smallest free space that is large enough, and the first of equal ones.
dl_token *find_free_space(disp_list *list, int size) {
    dl_token *best = nullptr;
    for (dl_token *clump = list->free_clumps; clump; clump = start_of(clump).next) {
        const int room = start_of(clump).physical_size;
        // For a size of 72 and spaces of 120, 80 and 80, the 120 is taken first, the first 80
        // replaces it, and the second 80 isn't smaller and loses.
        if (room >= size && (!best || room < start_of(best).physical_size)) best = clump;
    }
    return best;
}

// A clump stands in one piece, so one that is larger than the list's blocks gets a block of its own.
dl_token *take_space(disp_list *list, int size, int *physical_size) {
    // A free space is reused whole, never split. A clump of 72 in a space of 80 keeps 80 as its
    // physical size, so all 80 are on offer again once it is freed.
    if (dl_token *const found = find_free_space(list, size)) {
        if (get_run_mode() == checks_links) kov_printf("Reusing free clump\n");
        *physical_size = start_of(found).physical_size;
        take_free_space(list, found);
        return found;
    }
    constexpr int end_of_list = sizeof(dl_token);
    *physical_size = size;
    // A block must also have room for one more token behind the clump. With blocks of 4000, a
    // clump of 5000 gets a block of 5000 plus the size of a dl_token.
    const int block_size = std::max(list->block_size, size + end_of_list);
    return static_cast<dl_token *>(block_getmem(&list->blocks, size, block_size, end_of_list));
}

int size_of_items(const disp_list *recorded) {
    int size = 0;
    // Ends at the end-of-list token, whose kind is 0, without counting it. copy_items must stop at
    // the same token, or it would write past the space that was measured here.
    for (const dl_token *token = first_token(recorded); token && token->kind; token = token->next)
        size += token->size;
    return size;
}

// Copies the tokens behind each other, with a chain of their own.
dl_token *copy_items(const disp_list *recorded, dl_token *place) {
    dl_token *last = nullptr;
    for (const dl_token *token = first_token(recorded); token && token->kind; token = token->next) {
        // The copy's next still points into the scratch list until the following round, or the
        // line behind the loop, sets it. At least one token is needed, as last is used without a
        // test; dl_start_clump has written three.
        std::memcpy(place, token, token->size);
        if (last) last->next = place;
        last = place;
        place = reinterpret_cast<dl_token *>(reinterpret_cast<char *>(place) + token->size);
    }
    last->next = nullptr;
    return last;
}

// The list knows by its last token that it isn't empty.
void remember_last_token(disp_list *list) {
    list->last_token = list->last_clump ? start_of(list->last_clump).last_token : nullptr;
}

} // namespace

// Starts recording the clump of an entry, new or already in use. An earlier clump stays in the
// list untouched until dl_end_clump replaces it. The entry may have no scratch list yet, and its
// earlier clump must belong to this list.
void dl_start_clump(graph_window *window, disp_list *list, dl_clump_ref *entry, const std::intptr_t (&keys)[4]) {
    set_current_clump_ptr(entry);
    if (entry->scratch) dbg_err_crash("dl_start_clump", "Memory leakage!");
    if (entry->start && !clump_in_displist(list, entry->start))
        dbg_err_crash("dl_start_clump", "Non fresh clump not in displist!");
    give_up_list(&entry->scratch);
    entry->scratch = restart_dl_list(init_dl_list(new disp_list, 1, dl_recording, -1, list->block_size));
    dl_clump_start_data head{};
    // Counts as free until dl_end_clump has placed it; check_clump and find_clumps report a head
    // that still says so.
    head.is_free = 1;
    std::ranges::copy(keys, head.keys);
    // These three tokens must stay first and in this order, since deleted_mark and override_of
    // find theirs by position. The 0 means not deleted, the -1 no override.
    dl_append_data(entry->scratch, DL_ATTR_CLUMP_START, head);
    dl_append_data(entry->scratch, DL_ATTR_ITEM_DELETED, 0);
    dl_append_data(entry->scratch, DL_ATTR_COLOR_OVERRIDE, -1);
    set_current_disp_list(entry->scratch);
    invalidate_gc_attributes();
    dl_take_context();
    update_dl_recording_matrix(window, get_view_matrix(window));
}

// Answers 1 when the clump is in the list and 0 when there was no space, in which case the entry
// keeps its earlier clump.
int dl_end_clump(disp_list *list) {
    dl_clump_ref *const entry = set_current_clump_ptr(nullptr);
    // Comes before the end token, so that lines recorded by this call still belong to the clump.
    dl_record_multi_lines();
    dl_append_token(entry->scratch, DL_ATTR_END_OF_CLUMP, 0, 0, nullptr);
    set_current_disp_list(list);
    const int size = size_of_items(entry->scratch);
    int physical_size;
    // Taken before the replaced clump is freed, so the new one never lands on the space of the one
    // it replaces.
    dl_token *const clump = take_space(list, size, &physical_size);
    if (!clump) {
        dbg_err_crash("dl_end_clump", "Cannot allocate clump space");
        give_up_list(&entry->scratch);
        return 0;
    }
    dl_token *const last = copy_items(entry->scratch, clump);
    // A box whose first value is above its fourth has no extent and is left out.
    if (entry->scratch->box[0] <= entry->scratch->box[3]) update_outline(list->box, entry->scratch->box, 0);
    // Only grows here: replacing a clump with a reach of 9 by one with 4 leaves 9.
    list->pixel_reach = std::max(list->pixel_reach, entry->scratch->pixel_reach);
    give_up_list(&entry->scratch);

    dl_token *const replaced = entry->start;
    // Both neighbours are read before add_free_space overwrites the links. In a chain A, B, C, a D
    // that replaces B gets A and C as neighbours, so the drawing order holds; a new clump goes
    // behind the last one. No unlink is needed, as link_between points the neighbours at the new
    // clump.
    dl_token *const previous = replaced ? start_of(replaced).previous : list->last_clump;
    dl_token *const next = replaced ? start_of(replaced).next : nullptr;
    if (replaced) add_free_space(list, replaced);
    dl_clump_start_data &head = start_of(clump);
    // This must be the token in the list's memory: the scratch list has already been given up.
    head.last_token = last;
    head.physical_size = physical_size;
    head.used_size = size;
    head.is_free = 0;
    link_between(list, previous, clump, next);
    entry->start = clump;
    entry->last = last;
    remember_last_token(list);
    check_clump_list_links(list, clump);
    return 1;
}

// Compares addresses only and never reads through the pointer asked about. The time grows with the
// number of clumps.
int clump_in_displist(const disp_list *list, const dl_token *clump) {
    for (dl_token *one = list->first_clump; one; one = start_of(one).next)
        if (one == clump) return 1;
    return 0;
}

// Removing and changing.

static dl_token *deleted_mark(const dl_clump_ref *entry) {
    // The entry must have a clump, as its start isn't tested here.
    dl_token *const mark = entry->start->next;
    if (!mark || mark->kind != DL_ATTR_ITEM_DELETED) crash();
    return mark;
}
static dl_token *override_of(const dl_clump_ref *entry) {
    dl_token *const color = deleted_mark(entry)->next;
    if (!color || color->kind != DL_ATTR_COLOR_OVERRIDE) crash();
    return color;
}

// Moves the clump's space to the free chain and empties the entry, which create_clump_index_entry
// may then hand out again. An entry without a clump changes nothing.
disp_list *dl_delete_clump(disp_list *list, dl_clump_ref *entry) {
    if (!entry->start) return list;
    int &is_deleted = *deleted_mark(entry)->data<int>();
    if (is_deleted) {
        if (get_run_mode() != 0) kov_printf("dl_delete_clump: Already marked as free!\n");
        crash();
    }
    is_deleted = 1;
    unlink(list, entry->start);
    add_free_space(list, entry->start);
    entry->start = entry->last = nullptr;
    remember_last_token(list);
    if (!list->first_clump) {
        // The entries stay: who deletes clump after clump still holds them.
        dl_clump_ref **const index = std::exchange(list->clump_index, nullptr);
        // restart_dl_list runs with no index and a lock of 0. Generation, lock and index get their
        // old values back afterwards, so those who rely on them see the same list, now empty.
        const int generation = list->generation, lock = std::exchange(list->lock, 0);
        restart_dl_list(list);
        list->generation = generation;
        list->lock = lock;
        list->clump_index = index;
    }
    return check_clump_list_links(list, nullptr);
}

// Rewrites the attributes at the head of a clump, up to the first token of another kind, and only
// the first of each kind. For colour, line style, colour, line, width it changes the first colour
// and the style; the line ends the run, so the width stays and the answer is 0. Draw and display
// modes are passed over unchanged.
float update_clump_attributes_(disp_list *, dl_clump_ref *entry, int color, int text_color, int line_style,
                               double line_width) {
    if (!entry->start || entry->start->kind != DL_ATTR_CLUMP_START) return 0;
    if (get_run_mode() == trace_items) {
        kov_printf("update_clump_attributes_ () clump_cont %d\n", deleted_mark(entry)->kind);
        kov_printf("update_clump_attributes_ ()  override %d\n", override_of(entry)->kind);
    }
    unsigned done = 0;
    float written = 0;
    const auto is_attribute = [](int kind) {
        return (kind >= dl_color && kind <= dl_linewidth) || kind == dl_disp_mode;
    };
    for (dl_token *token = override_of(entry)->next; token && is_attribute(token->kind); token = token->next) {
        // The kinds 4 to 8 take bits 4 to 8, and dl_disp_mode, 34, takes bit 2, so no two share
        // one.
        const unsigned bit = 1u << (token->kind & 31);
        if (done & bit) continue;
        done |= bit;
        if (token->kind == dl_color) *token->data<int>() = color;
        if (token->kind == dl_textcolor) *token->data<int>() = text_color;
        if (token->kind == dl_linetype) *token->data<int>() = line_style;
        // The answer is the width as stored, after rounding to float.
        if (token->kind == dl_linewidth) *token->data<float>() = written = static_cast<float>(line_width);
    }
    return written;
}

// Takes effect when the clump is next played, through play_clump_color; -1 removes the override.
// The value passed in comes back unchanged.
int set_clump_override_attributes_(int value, dl_clump_ref *entry, int color) {
    if (entry->start && entry->start->kind == DL_ATTR_CLUMP_START) *override_of(entry)->data<int>() = color;
    return value;
}
// The entry must have a clump; unlike the setter, this doesn't test for one.
int get_clump_override(const dl_clump_ref *entry) {
    return *override_of(entry)->data<int>();
}

int dl_clump_valid(const dl_clump_ref *entry) {
    const dl_token *const next = entry->start ? entry->start->next : nullptr;
    return next && next->kind == DL_ATTR_END_OF_LIST && next->count == 0;
}

// Plain chains.

void kov_dl_link_segments(disp_list *list) {
    // Joins the last token of each clump to the first of the next, so that the whole list can be
    // followed by next alone. The last clump still ends with null. Other code here expects
    // separate clumps, so kov_dl_unlink_segments must follow before clumps are changed.
    for (dl_token *clump = list->first_clump; clump; clump = start_of(clump).next) {
        const dl_clump_start_data &head = start_of(clump);
        if (head.last_token->next) dbg_err_crash("kov_dl_unlink_segments", "bad continuity; NULL expected.\n");
        if (!head.next && clump != list->last_clump)
            dbg_err_crash("kov_dl_link_segments", "bad continuity in clump list.\n");
        head.last_token->next = head.next;
    }
}

void kov_dl_unlink_segments(disp_list *list) {
    for (dl_token *clump = list->first_clump; clump; clump = start_of(clump).next) {
        const dl_clump_start_data &head = start_of(clump);
        // Compared before the cut, since the link is the only sign that the plain chain and the
        // chain of clumps agree.
        if (head.last_token->next != head.next)
            dbg_err_crash("kov_dl_unlink_segments", "bad continuity in clump list.\n");
        if (!head.next && clump != list->last_clump)
            dbg_err_crash("kov_dl_unlink_segments", "bad key_list/clump_list setup");
        head.last_token->next = nullptr;
    }
}

// Builds the clump chain and the index from a list that is one plain chain of tokens. A list that
// already has a first clump is left alone. Tokens outside clumps are passed over, and used_size is
// added up anew from the tokens.
static void find_clumps(disp_list *list) {
    if (list->first_clump) return;
    for (dl_token *token = first_token(list), *next; token && token->kind; token = next) {
        next = token->next;
        if (token->kind != DL_ATTR_CLUMP_START) continue;
        dl_clump_start_data &head = start_of(token);
        if (head.is_free) dbg_err_crash("reconstruct_editable_dls", "retrieved deleted clump!");
        head.used_size = token->size;
        dl_token *last = token;
        while (last->next && last->kind != DL_ATTR_END_OF_CLUMP) {
            last = last->next;
            head.used_size += last->size;
        }
        next = last->next;
        head.last_token = last;
        link_between(list, list->last_clump, token, nullptr);
        *create_clump_index_entry(list) = {.start = token, .last = last, .scratch = nullptr};
        // Creating an entry makes it current, but nothing is being recorded, and
        // release_dl_index_table accepts no current clump.
        set_current_clump_ptr(nullptr);
    }
    // The clumps are still joined as they were found; this checks the joints against the new chain
    // and cuts them.
    kov_dl_unlink_segments(list);
    check_clump_list_links(list, nullptr);
}

void reconstruct_editable_dls(view *shown) {
    for (const kov_dl &entry : xar_elements(shown->display.lists))
        if (entry.list) find_clumps(entry.list);
}

// Checks.

static void check_clump(dl_token *clump) {
    const dl_clump_start_data &head = start_of(clump);
    // The conditions below are all worked out before the first is reported, so a missing token
    // must be guarded against here and in each of them.
    const dl_token *const mark = clump->next, *const color = mark ? mark->next : nullptr;
    const struct {
        bool is_wrong;
        const char *message;
    } faults[] = {
        {head.is_free != 0, "Checking a free clump?"},
        {clump->kind != DL_ATTR_CLUMP_START, "DL_ATTR_CLUMP_START not found!"},
        {!mark || mark->kind != DL_ATTR_ITEM_DELETED, "DL_ATTR_ITEM_DELETED not found!"},
        {!color || color->kind != DL_ATTR_COLOR_OVERRIDE, "DL_ATTR_COLOR_OVERRIDE not found!"},
        {head.last_token->kind != DL_ATTR_END_OF_CLUMP, "Bad last clump token"},
        {head.last_token->next != nullptr, "Non null terminated clump"},
        {head.used_size > head.physical_size, "Clump used space is larger than physical size!"},
        {head.used_size % 2 != 0, "Clump used space is odd!"},
        {head.physical_size % 2 != 0, "Clump physical space is odd!"},
    };
    for (const auto &[is_wrong, message] : faults)
        if (is_wrong) dbg_err_crash("check_clump", message);
}

disp_list *check_clump_list_links(disp_list *list, const dl_token *clump) {
    constexpr char name[] = "check_clump_list_links";
    // Outside this run mode the check costs one comparison, so it can be called after each change.
    if (get_run_mode() != checks_links || !list->first_clump) return list;
    int forwards = 0, backwards = 0, free = 0;
    for (dl_token *one = list->last_clump; one; one = start_of(one).previous)
        ++backwards;
    for (dl_token *one = list->first_clump; one; one = start_of(one).next, ++forwards)
        check_clump(one);
    // One walk follows previous and the other next, so a link set on one side only shows up. If C
    // in A, B, C points back to A, the counts are 3 and 2.
    if (forwards != backwards) dbg_err_crash(name, "Forward/Backward clump count mismatch");
    if (start_of(list->first_clump).previous) dbg_err_crash(name, "first clump has prev field!");
    if (start_of(list->last_clump).next) dbg_err_crash(name, "last_clump has next field!");
    if (list->last_token->next) dbg_err_crash(name, "last token has NEXT field!");
    for (dl_token *one = list->free_clumps; one; one = start_of(one).next)
        ++free;
    if (free) kov_printf("Counted %d FREE clumps.\n", free);
    for (const dl_clump_ref *const entry : xar_elements(list->clump_index))
        if (entry->start && start_of(entry->start).last_token != entry->last)
            dbg_err_crash("check_clump_index", "clump_end and last_clump_token mismatch");
    if (clump && !clump_in_displist(list, clump)) dbg_err_crash(name, "Bad prev/next links!");
    return list;
}
