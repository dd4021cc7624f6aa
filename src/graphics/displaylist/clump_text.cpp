// Puts second texts to those of a clump. A text for which there is no room makes the clump be recorded anew, with room.
#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "graphics/displaylist/clump_playback.h"
#include "graphics/displaylist/clump_space.h"
#include "graphics/displaylist/clumps.h"
#include "graphics/displaylist/copying.h"
#include "graphics/displaylist/recorded_text.h"
#include "graphics/displaylist/validity.h"
#include "graphics/draw_context.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>
#include <vector>

namespace {

int text_type; // of the clumps: which of two texts is recorded and shown

recorded_characters text_of_type(dl_token *token, int type) {
    return type == 2 ? second_text(token) : first_text(token);
}

// Whether there is room, or was until a text took it.
bool put_text(dl_token *token, int type, std::string_view characters) {
    const recorded_characters place = text_of_type(token, type);
    const int room = *place.length > 0 ? (*place.length + 3) & ~3 : -*place.length;
    if (room < static_cast<int>(characters.size())) return false;
    std::memset(place.start, 0, room);
    std::memcpy(place.start, characters.data(), characters.size());
    *place.length = static_cast<int>(characters.size());
    return true;
}

std::vector<dl_token *> texts_of(const dl_clump_ref *entry) {
    std::vector<dl_token *> found;
    for (dl_token *token = entry->start->next; token; token = token->next)
        if (token->kind == dl_text_entity && token->data<dl_text_entity_data>()->layout != 0) found.push_back(token);
    return found;
}

// False when one of the texts at the new one's place has no room for it.
bool add_new_text(const dl_clump_ref *entry) {
    const playback_state &play = playback();
    bool fits = true;
    for (dl_token *const token : texts_of(entry))
        if (is_new_text_for(play, token)) fits &= put_text(token, text_type, play.new_text);
    return fits;
}

// The clump with room for the new text, in an entry of its own. The second texts that others have come along.
dl_clump_ref *record_with_room(graph_window *window, disp_list *list, const dl_clump_ref *old) {
    const int other_type = text_type == 2 ? 1 : 2;
    const auto &keys = old->start->data<dl_clump_start_data>()->keys;
    dl_clump_ref *const added = create_clump_index_entry(list);
    {
        const pushed_view_matrix as_recorded(window, nullptr);
        const copying_text_now copying(window);
        set_current_dl_transformation(nullptr, nullptr, 1);
        const int type = set_clump_text_type(other_type);
        dl_start_clump(window, list, added, {keys[0], keys[1], keys[2], keys[3]});
        disp_list_playback(list, old);
        set_clump_text_type(type);
        if (!dl_end_clump(list)) return nullptr;
    }
    set_clump_override_attributes_(0, added, get_clump_override(old));
    const std::vector<dl_token *> from = texts_of(old), to = texts_of(added);
    for (std::size_t i = 0; i < std::min(from.size(), to.size()); ++i)
        if (const std::string_view second = text_of_type(from[i], text_type).text(); !second.empty())
            put_text(to[i], text_type, second);
    return added;
}

// Nothing is drawn while texts change.
class without_device {
public:
    explicit without_device(graph_window *window)
        : type(window->graphics_type), before(std::exchange(*window->graphics_type, 0)) {}
    ~without_device() { *type = before; }
    without_device(const without_device &) = delete;

private:
    int *type, before;
};

} // namespace

int set_clump_text_type(int type) {
    if (!should_use_entity_disp_lists()) return 0;
    set_disp_list_text_type(type);
    set_dl_play_text_type(type);
    return std::exchange(text_type, type);
}

int add_clump_text_string(view *shown, int id, text *record, dl_clump_ref **handle) {
    if (!should_use_entity_disp_lists()) return 0;
    if (!handle || !*handle || !(*handle)->start) return clump_answer::no_handle;
    shown = view_or_current(shown);
    const kov_dl *const found = id == dl_id::highlighted ? find_list(shown, id, 0) : nullptr;
    if (!found || !entity_disp_list_valid(found->list) || text_type == 0) return clump_answer::not_valid;
    disp_list *const list = found->list;
    if (!clump_in_displist(list, (*handle)->start)) {
        dbg_err_crash("add_clump_text_string", "Clump not in displist!");
        return clump_answer::no_handle;
    }
    const std::string characters = to_narrow(record->text);
    const float_point position = {float(record->position[0]), float(record->position[1]), float(record->position[2])};
    define_new_dl_text(characters.data(), static_cast<int>(characters.size()), position);
    if (add_new_text(*handle)) return 0;

    graph_window *const window = get_current_window_address();
    const without_device nothing_drawn(window);
    dl_clump_ref *const added = record_with_room(window, list, *handle);
    if (!added || !add_new_text(added)) {
        *handle = nullptr;
        return clump_answer::not_fitted;
    }
    dl_delete_clump(list, *handle);
    *handle = added;
    return clump_answer::recorded_anew;
}
