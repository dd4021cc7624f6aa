// Drawing that keeps its size when the window zooms. Its kinds are those of zoom_mode: points that keep their distance
// from a reference point, and all that isn't zoomed at all.
#include "base/diagnostics.h"
#include "graphics/device_drawing.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/draw_context.h"
#include "graphics/stroke_text.h"

#include <algorithm>
#include <utility>

namespace {

int play_zoom_mode(playback_state &play, dl_token *token) {
    const int mode = *token->data<int>();
    // While settings are copied, the mode only goes on to the taker; the mode and mapping of this
    // playback stay as they are.
    if (play.copies_settings) {
        play.taker->zoom_mode(mode);
        return 0;
    }
    if (mode == 2 && get_run_mode() != 0) crash(); // texts alone can't keep their size
    const int before = std::exchange(play.zoom_mode, mode);
    // A repeated mode ends here, so from here on the old and the new mode differ and at most one
    // of the two branches for ignored zoom runs.
    if (mode == before) return 0;
    if (before == zoom_mode::ignored) {
        const dl_transformation &zoomed = play.before_zoom_ignored;
        set_current_dl_transformation(zoomed.matrix, zoomed.view, zoomed.mode);
    }
    if (mode == zoom_mode::ignored) {
        // Kept before the pixel matrix is set, because the branch above puts this transformation
        // back when the mode is left.
        play.before_zoom_ignored = play.now;
        set_current_dl_transformation(play.now.matrix, play.window->pixel, 1);
    }
    if (mode == zoom_mode::converts_points)
        map_for_device(play);
    else
        let_device_map(play);
    dl_update_stroke_text_tables(play.window, mode);
    return 0;
}

int play_reference_point(playback_state &play, dl_token *token) {
    // The float is 1e9. A first coordinate of just this value means that there is no reference
    // point; the other two aren't looked at.
    constexpr float no_point = static_cast<float>(1 / 1e-9);
    const float *const point = token->data<float>();
    if (play.copies_settings) {
        float_point mapped;
        std::copy_n(point, 3, mapped);
        // The value for no point goes on unmapped, since a mapped one would no longer compare
        // equal to it.
        if (point[0] != no_point) map_points(play, token->data<float_point>(), 1, &mapped);
        play.taker->reference_point(mapped);
        return 0;
    }
    std::copy_n(point, 3, play.reference_point);
    play.has_reference_point = point[0] != no_point;
    return 0;
}

int play_mark(playback_state &play, dl_token *token) {
    const auto &data = *token->data<dl_zi_primitive_data>();
    // Lives until the function returns, so it covers both the mapping of the centre and the
    // drawing.
    const toolkit_maps size_is_in_pixels(play);
    float_point center;
    map_kept_points(play, &data.point, 1, &center);
    const double size = data.size;
    if (play.taker)
        play.taker->mark(center, data.type, size);
    else if (draws(play))
        put_pixel_mark(play.window, center, data.type, size);
    return 0;
}

int play_text_at_mark(playback_state &play, dl_token *token) {
    const auto *const data = token->data<dl_zi_text_data>();
    // The characters lie right behind the fixed data of the item.
    const auto *const characters = reinterpret_cast<const wchar_t *>(data + 1);
    const toolkit_maps text_is_in_the_view(play);
    float_point pixel;
    map_kept_points(play, &data->point, 1, &pixel);
    if (play.taker) {
        play.taker->text_at_mark(pixel, characters);
    } else if (draws(play)) {
        vector position; // in the view, where texts are drawn
        const bool ignores_zoom = play.zoom_mode == zoom_mode::ignored;
        // The way back from the pixel has to undo the mapping of the current mode: ignored zoom
        // was set up with the pixel matrix alone, the other modes include pan and zoom.
        map_point(ignores_zoom ? play.window->inverse_pixel : play.window->inverse_pan_zoom_pixel, pixel, position);
        const not_recorded played_already;
        dl_stroke_string(position, characters, text_drawing::normal, 0, ignores_zoom);
    }
    return 0;
}

constexpr dl_player_of_kind players[] = {
    {dl_set_invariance, play_zoom_mode},
    {dl_set_invar_ref_point, play_reference_point},
    {dl_zi_primitive, play_mark},
    {dl_zi_text, play_text_at_mark},
};

} // namespace

// The table has static storage, so the span stays valid as long as the program runs.
std::span<const dl_player_of_kind> invariance_players() {
    return players;
}
