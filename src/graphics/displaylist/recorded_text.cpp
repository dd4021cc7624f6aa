#include "graphics/displaylist/recorded_text.h"

#include "base/text_codec.h"
#include "graphics/displaylist/recorder.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int usual_room = 4;

int rounded_up(int length) {
    return (length + 3) & ~3;
}

} // namespace

recorded_characters first_text(dl_token *token) {
    auto *const data = token->data<dl_text_entity_data>();
    return {reinterpret_cast<char *>(data + 1), &data->first_length};
}

recorded_characters second_text(dl_token *token) {
    const recorded_characters first = first_text(token);
    return {first.start + rounded_up(std::abs(*first.length)), &token->data<dl_text_entity_data>()->second_length};
}

bool read_recorded_text(const playback_state &play, dl_token *token, text *out) {
    const auto &data = *token->data<dl_text_entity_data>();
    if (data.layout != 0 && play.text_type == 0) return false;
    const bool wants_second = data.layout != 0 && play.text_type == 2;
    const recorded_characters shown = wants_second ? second_text(token) : first_text(token);
    if (*shown.length <= 0) return false;
    *out = {};
    out->type = ent_text;
    out->id = -1;
    out->height = data.height;
    out->rotation_angle = data.rotation_angle;
    out->width_factor = data.width_factor;
    out->slant_angle = data.slant_angle;
    out->thickness = data.thickness;
    out->flags = data.flags;
    out->value_a = data.value_a;
    out->value_b = data.value_b;
    out->font_id = data.font_id;
    map_point(play.now.matrix, data.position, out->position);
    codec_widen(out->text, shown.start, *shown.length);
    return true;
}

bool is_new_text_for(const playback_state &play, const dl_token *token) {
    const float *const position = token->data<dl_text_entity_data>()->position;
    return std::equal(position, position + 3, play.new_text_position,
                      [](float a, float b) { return std::fabs(a - b) <= 1e-9f; });
}

void take_recorded_text(playback_state &play, dl_token *token, const text &record, const stroke_text_entry &layout) {
    if (!play.copied_text) {
        const int before = set_disp_list_text_type(token->data<dl_text_entity_data>()->layout);
        play.taker->text_entity(record, layout);
        set_disp_list_text_type(before);
        return;
    }
    const recorded_characters other = play.text_type == 2 ? first_text(token) : second_text(token);
    const int wanted = is_new_text_for(play, token) ? static_cast<int>(play.new_text.size()) : 0;
    set_dl_record_text_size(rounded_up(std::max({usual_room, wanted, *other.length})));
    play.taker->text_entity(record, layout);
    set_dl_record_text_size(usual_room);
}
