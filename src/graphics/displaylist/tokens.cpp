/*
 * Keeps the memory of display lists: sets up and empties their headers, appends tokens to the
 * chain, and releases everything when a list is given up. An append takes room from the blocks,
 * fills in the data, writes an end mark behind them and links the token last, so a failed one
 * leaves the chain alone. Restarting goes through release, which invalidates, and makes the list
 * valid again afterwards. A list in use outlives being given up until its last user lets go.
 */
#include "graphics/displaylist/tokens.h"

#include "graphics/displaylist/clump_index.h"

#include <cstring>
#include <utility>

namespace {

constexpr double nowhere = 1 / 1e-9;

// To the next multiple of 8, the alignment of a token: 13 becomes 16, and 16 stays.
int rounded_up(int size) {
    return (size + 7) & ~7;
}

// The former last token pointed to the end mark right behind it. It is redirected here, as the new
// token may lie in another block.
void link_behind(disp_list *list, dl_token *token) {
    if (list->last_token) list->last_token->next = token;
    list->last_token = token;
}

} // namespace

// Overwrites the header without releasing anything, so it must not hold blocks.
disp_list *init_dl_list(disp_list *list, int valid, int state, int generation, int block_size) {
    if (!list) return nullptr;
    *list = {};
    list->valid = valid;
    list->state = state;
    list->generation = generation;
    list->block_size = block_size;
    return list;
}

disp_list *restart_dl_list(disp_list *list) {
    if (!list) return nullptr;
    release_disp_list(list);
    ++list->generation;
    list->valid = 1;
    list->state = dl_recording;
    list->pending = 0;
    for (int axis = 0; axis < 3; ++axis) {
        // Minima at 1e9 and maxima at -1e9, so that the first point recorded replaces both.
        list->box[axis] = nowhere;
        list->box[axis + 3] = -nowhere;
    }
    list->pixel_reach = 0;
    return list;
}

void release_disp_list(disp_list *list) {
    if (!list) return;
    invalidate_disp_list_(list);
    // While the blocks with the tokens still exist.
    if (list->clump_index) release_dl_index_table(list);
    block_rlsmem(&list->blocks, list->block_size);
    list->last_token = list->first_clump = list->last_clump = list->free_clumps = nullptr;
}

void give_up_list(disp_list **list) {
    disp_list *const given_up = std::exchange(*list, nullptr);
    if (!given_up) return;
    // The caller's pointer is null already; list_in_use calls again when the last user is gone.
    if (given_up->users) {
        given_up->is_given_up = 1;
        return;
    }
    // A locked list would not be invalidated by the release.
    given_up->lock = 0;
    release_disp_list(given_up);
    delete given_up;
}

int set_disp_list_version_(disp_list *list, int generation) {
    return list ? std::exchange(list->generation, generation) : -1;
}

disp_list *invalidate_disp_list_(disp_list *list) {
    if (list && !list->lock) list->valid = list->pending = 0;
    return list;
}

dl_token *first_token(const disp_list *list) {
    return list && list->last_token ? reinterpret_cast<dl_token *>(list->blocks[0].memory) : nullptr;
}

// Behind the newest token there is always room for the one that ends the chain.
void *disp_list_getmem(disp_list *list, int n) {
    return block_getmem(&list->blocks, n, list->block_size, sizeof(dl_token));
}

dl_token *dl_append_token_with_head(disp_list *list, dl_item_kind kind, int head_size, const void *head, int count,
                                    int element_size, const void *elements) {
    // The count has to fit the 16 bits of the token.
    if (count < 0 || count > dl_most_elements) return nullptr;
    const int size = rounded_up(sizeof(dl_token) + head_size + count * element_size);
    auto *const token = static_cast<dl_token *>(disp_list_getmem(list, size));
    if (!token) return nullptr;
    char *const data = token->data<char>();
    if (head) std::memcpy(data, head, head_size);
    if (elements) std::memcpy(data + head_size, elements, static_cast<std::size_t>(count) * element_size);

    auto *const end = reinterpret_cast<dl_token *>(reinterpret_cast<char *>(token) + size);
    *end = {};
    token->kind = static_cast<std::int16_t>(kind);
    token->count = static_cast<std::int16_t>(count);
    token->size = size;
    token->next = end;
    link_behind(list, token);
    return token;
}

dl_token *dl_append_token(disp_list *list, dl_item_kind kind, int count, int element_size, const void *elements) {
    return dl_append_token_with_head(list, kind, 0, nullptr, count, element_size, elements);
}
