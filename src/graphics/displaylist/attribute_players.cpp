// Colours, styles and modes. What the window was sent last isn't sent again; an override always is.
#include "graphics/colours.h"
#include "graphics/device_shims.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/view_calls.h"

#include <cmath>
#include <utility>

namespace {

// An override of -1 means none. The exchange stands first in the condition, so play.last.color is
// brought up to date even when an override forces the call. With last 4 and two tokens of 7, the
// first sends 7 and the second sends nothing. A taker gets each colour, repeated or not, and
// play.last stays as it is.
int play_color(playback_state &play, dl_token *token) {
    const int override_value = play.overriding.color;
    const int color = override_value == -1 ? *token->data<int>() : override_value;
    if (play.taker)
        play.taker->color(color);
    else if (std::exchange(play.last.color, color) != color || override_value != -1)
        indep_set_color(play.window, color);
    return 0;
}

int play_text_color(playback_state &play, dl_token *token) {
    const int override_value = play.overriding.text_color;
    const int color = override_value == -1 ? *token->data<int>() : override_value;
    if (play.taker)
        play.taker->text_color(color);
    else if (std::exchange(play.last.text_color, color) != color || override_value != -1)
        indep_set_text_color(play.window, color);
    return 0;
}

int play_draw_mode(playback_state &play, dl_token *token) {
    // An override passes the same test as the token's own mode: with override 2 and last mode 2
    // nothing is sent.
    const int mode = play.overriding.draw_mode == -1 ? *token->data<int>() : play.overriding.draw_mode;
    if (play.taker) {
        play.taker->draw_mode(mode);
    } else if (std::exchange(play.last.draw_mode, mode) != mode) {
        draw_mode(mode); // which may change the colours, but those of a list hold until it has others
        // Must follow draw_mode, which could undo it. A last colour of -1 means that none is
        // known, so there is nothing to send again.
        if (play.last.color != -1) indep_set_color(play.window, play.last.color);
        if (play.last.text_color != -1) indep_set_text_color(play.window, play.last.text_color);
    }
    return 0;
}

int play_line_style(playback_state &play, dl_token *token) {
    const int override_value = play.overriding.line_style;
    const int slot = override_value == -1 ? *token->data<int>() : override_value;
    if (play.taker) {
        play.taker->line_style(slot);
    } else if (std::exchange(play.last.line_style, slot) != slot || override_value != -1) {
        // The token holds a slot, but set_line_style_ takes a reference id. The preset keeps the
        // variable defined should get_ref_id leave it alone.
        int reference = SOLIDFONT;
        get_ref_id(slot, &reference);
        set_line_style_(play.window, reference, nullptr);
    }
    return 0;
}

int play_line_width(playback_state &play, dl_token *token) {
    // Here any negative override means none, so 0 is a real override. The token's float is widened
    // and compared as a double: 0.1f is about 1.5e-9 above 0.1, so after a last width of 0.1 it
    // counts as new.
    const double width = play.overriding.line_width < 0 ? *token->data<float>() : play.overriding.line_width;
    if (play.taker)
        play.taker->line_width(width);
    else if (std::fabs(std::exchange(play.last.line_width, width) - width) >= 1e-9)
        set_line_width(play.window, width);
    return 0;
}

int play_wire_color(playback_state &play, dl_token *token) {
    const auto &stored = *token->data<dl_wire_color_data>();
    // The values are given by position, so their order must be that of the members of color.
    const color element = {stored.red,      stored.green,     stored.blue,         stored.ambient,  stored.diffuse,
                           stored.specular, stored.shininess, stored.transparency, stored.color_id, stored.threshold};
    if (play.taker)
        play.taker->wire_color(&element);
    else
        set_wire_color_(&element);
    // The window's colour is no longer the one last sent. For colour 4, a wire colour, then colour
    // 4 again, the -1 makes play_color send the second 4 too.
    play.last.color = -1;
    return 0;
}

int play_reset_wire_color(playback_state &play, dl_token *) {
    if (play.taker)
        play.taker->reset_wire_color();
    else
        reset_wire_color_();
    play.last.color = -1;
    return 0;
}

int play_disp_mode(playback_state &play, dl_token *token) {
    const int mode = *token->data<int>();
    if (play.taker)
        play.taker->disp_mode(mode);
    else
        kov_set_disp_mode(mode);
    return 0;
}

// A view matrix begins a list, and so replaces what the one before has set. Clumps have none.
int play_view_matrix(playback_state &play, dl_token *token) {
    if (play.skips || play.copied_text) return 0;
    matrix4 matrix;
    matrix4_float_double(token->data<dl_matrix_data>()->matrix, matrix);
    if (play.taker) {
        // The taker gets the matrix as stored, before the delta is multiplied in; only the current
        // transformation includes the delta.
        play.taker->view_matrix(matrix);
        if (play.has_delta) matrix4_x_matrix4(matrix, play.delta, matrix);
        set_current_dl_transformation(matrix, nullptr, 1); // so that its items are as they are seen now
    } else {
        play_from_view_matrix(play, matrix);
    }
    return 0;
}

// An override of all that is played wins. A clump that is recorded anew keeps the colours below its own one.
int play_clump_color(playback_state &play, dl_token *token) {
    const int color = *token->data<int>();
    if (color == -1 || play.copied_text) return 0;
    // Colour and text colour are decided separately. With an outer colour override of 3, no outer
    // text colour and a clump colour of 6, lines stay 3 and texts become 6.
    if (play.overriding.color == -1) play.overriding.color = color;
    if (play.overriding.text_color == -1) play.overriding.text_color = color;
    return 0;
}

int play_deleted_mark(playback_state &play, dl_token *token) {
    // dl_start_clump writes this mark as 0 and dl_delete_clump sets it to 1. It stands ahead of
    // the clump's items, so skipping begins before the first of them. A 0 doesn't end skipping
    // that is already on.
    if (*token->data<int>()) play.skips = true;
    return 0;
}

// Each kind is paired with its player. The table is static, so the span that attribute_players
// returns stays valid.
constexpr dl_player_of_kind players[] = {
    {dl_viewmatrix, play_view_matrix},
    {dl_color, play_color},
    {dl_textcolor, play_text_color},
    {dl_drawmode, play_draw_mode},
    {dl_linetype, play_line_style},
    {dl_linewidth, play_line_width},
    {dl_set_wire_color, play_wire_color},
    {dl_reset_wire_color, play_reset_wire_color},
    {dl_disp_mode, play_disp_mode},
    {DL_ATTR_ITEM_DELETED, play_deleted_mark},
    {DL_ATTR_COLOR_OVERRIDE, play_clump_color},
};

} // namespace

std::span<const dl_player_of_kind> attribute_players() {
    return players;
}
