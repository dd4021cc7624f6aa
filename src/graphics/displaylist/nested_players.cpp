// Lists that are played inside others.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/system_info.h"
#include "graphics/device_shims.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"

#include <utility>

namespace {

// Applications can say that an object is no longer there.
bool object_exists(const dl_complex_entry_data &entry) {
    if (!bound::get_list_name_by_type) return true;
    const int name = bound::get_list_name_by_type(entry.list_kind, nullptr);
    if (name == -1) return false;
    if (get_view_only_mode() || !bound::get_name_list_ptr || bound::get_name_list_ptr(name, entry.id)) return true;
    if (get_run_mode() != 0) kov_printf("dl_play_complex_entry: complex entry object does not exist.\n");
    return false;
}

int play_complex_entry(playback_state &play, dl_token *token) {
    const auto &entry = *token->data<dl_complex_entry_data>();
    if (play.copied_text || !entry.play) return 0;
    void *list = entry.list;
    if (is_looked_up(entry)) {
        list = find_list(nullptr, entry.id, owner_of_complex_entry(entry));
        if (!list) return 0;
    } else if (!object_exists(entry)) {
        return 0;
    }
    matrix4 transform;
    matrix4_float_double(entry.transform, transform);
    int status;
    {
        const kept_transformation outer;
        status = entry.play(transform, entry.list_kind, list, entry.user_word, entry.owner, entry.first, entry.second,
                            entry.id, entry.last);
    }
    gfn_set_zclipping(play.window, 0);
    return status;
}

int play_viewport(playback_state &play, dl_token *token) {
    if (play.taker) return 0;
    const viewport *found = get_first_viewport(play.window);
    while (found && found->id != *token->data<int>())
        found = found->next;
    kov_dl *const entry = found ? find_list(found->shown, dl_id::viewport, 0) : nullptr;
    if (!entry || !entry->list || entry->list->state == dl_played_nested) return 0;
    const kept_transformation outer;
    const list_played_now in_use(entry->list);
    disp_list_playback(entry->list);
    return 0;
}

constexpr dl_player_of_kind players[] = {
    {dl_complex_entry, play_complex_entry},
    {dl_viewport, play_viewport},
};

} // namespace

std::span<const dl_player_of_kind> nested_list_players() {
    return players;
}

int dl_play_kov_dl_complex_entry(const double *matrix, int kind, void *found, std::intptr_t, std::intptr_t *,
                                 std::intptr_t, std::intptr_t, int, std::intptr_t) {
    trace_playing("dl_play_kov_dl_complex_entry\n");
    const auto *const entry = static_cast<const kov_dl *>(found);
    if (!entry || !first_token(entry->list)) return 0;
    if (kind != entry->kind) crash();
    if (entry->kind == dl_kind::from_all_sides) {
        playback_state &play = playback();
        matrix4 product;
        place_in_view(play, matrix, product);
        set_current_dl_transformation(product, play.taker ? nullptr : play.window->pan_zoom_pixel, 1);
    }
    return play_list_inside(entry->list);
}
