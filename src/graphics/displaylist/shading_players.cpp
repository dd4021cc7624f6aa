// Shaded triangles, and what devices with depth are told. The triangles belong to the application, which shades them
// with functions of its own.
#include "graphics/back_end.h"
#include "graphics/device_shims.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"

#include "base/chunked_array.h"
#include "math/matrix4.h"

namespace {

// Bytes in front of the triangles proper, skipped both where they stand inside the token and where
// a block only points to them.
constexpr int header_of_triangles = 16;

// Takes the matrix from the window at the moment of the call, so whoever shades a model in its own
// place must have pushed that place first, as play_block does. The same matrix goes to the shading
// function twice: as it is, and as the transform that is made from it.
void shade(playback_state &play, double scale, int value, const void *triangles) {
    const double *const to_device = get_combined_matrix(play.window);
    bound::shade_triangles(play.window, to_device, scale, get_rejection_radius(), value, triangles,
                           bound::gen_shade_get_transform(to_device));
}

// Here the triangles lie in the token itself, behind their header, and are drawn with the matrix
// the window has already; nothing is pushed or loaded.
int play_triangles(playback_state &play, dl_token *token) {
    shade(play, get_matrix4_scale(get_combined_matrix(play.window)), -1, token->data<char>() + header_of_triangles);
    return 0;
}

int play_transform(playback_state &, dl_token *token) {
    bound::gen_shade_set_transform(token->data<void>());
    return 0;
}

// The device sees the model until the end of this object, and then gets pixels again.
class model_on_device {
public:
    // A perspective view takes the other loading function, and the choice is kept in clips because
    // the destructor has more to undo then.
    model_on_device(graph_window *window, const matrix4 seen, const matrix4 place)
        : window(window), clips(is_matrix_perspective(seen)) {
        (clips ? load_hardware_data : load_hardware_matrix)(window, window->functions.load_hardware_matrix, seen,
                                                            place);
    }
    // The clipping of the window and in depth is put back only after a perspective view; for
    // others the matrix alone is reset.
    ~model_on_device() {
        gfn_reset_hardware_matrix(window);
        if (!clips) return;
        gfn_set_clipping_ortho(window, 0, 0);
        gfn_set_zclipping(window, 0);
    }
    model_on_device(const model_on_device &) = delete;

private:
    graph_window *window;
    bool clips;
};

// Shades a block where it stands in the model.
void play_block(playback_state &play, const matrix place, double scale, int value, const void *triangles) {
    // The order of the two objects matters. The device gets its matrix first, then the view matrix
    // is pushed, and only then may shade run, since it reads the combined matrix of the window. At
    // the end they go in reverse: the stack is popped before the device gets pixels again.
    matrix4 own_place, product;
    matrix_to_matrix4(place, own_place);
    place_in_view(play, own_place, product);
    const model_on_device on_device(play.window, product, own_place);
    const pushed_view_matrix in_the_model(play.window, product);
    shade(play, scale, value, static_cast<const char *>(triangles) + header_of_triangles);
}

int play_triangle_block(playback_state &play, dl_token *token) {
    const auto &data = *token->data<dl_triangle_block_data>();
    matrix place;
    // The token keeps the twelve numbers as floats, while the matrix functions want the matrix
    // type, so they are copied one by one.
    for (int i = 0; i < 12; ++i)
        place[i] = data.matrix[i];
    matrix4 own_place;
    matrix_to_matrix4(place, own_place);
    // The scale comes from the block's own place and the pan and zoom of the window. With a place
    // that scales by 2 and a pixel scale of 50 it is 100.
    play_block(play, place, get_matrix4_scale(own_place) * play.window->pan_zoom_pixel_scale, data.second_word,
               data.triangles);
    return 0;
}

// The token holds just the address of the application's array. The blocks are read anew at each
// playback, so the array has to live as long as the list may be played.
int play_triangle_array(playback_state &play, dl_token *token) {
    shaded_block **const blocks = *token->data<shaded_block **>();
    for (std::ptrdiff_t i = 0; i < har_total(&blocks); ++i) {
        const shaded_block &block = *har_access(&blocks, i);
        matrix4 to_device;
        matrix_to_matrix4(block.place, to_device);
        // to_device is input and output at once, here and in the next step: from the model to the
        // view, then on to pixels. The scale and the visibility test below need the finished
        // product.
        place_in_view(play, to_device, to_device);
        matrix4_x_matrix4(to_device, play.window->pan_zoom_pixel, to_device);
        const double scale = get_matrix4_scale(to_device);
        // A block that can't be seen is skipped before play_block, which saves loading the device
        // and resetting it.
        if (shading_is_visible(play.window, block.box, to_device, scale, get_rejection_radius()))
            play_block(play, block.place, scale, block.second, block.triangles);
    }
    return 0;
}

int play_orientation(playback_state &play, dl_token *token) {
    // These are sixteen doubles, read in place, not the floats of dl_matrix_data.
    const double *const matrix = token->data<double>();
    matrix4 product;
    place_in_view(play, matrix, product);
    set_current_dl_transformation(product, matrix, 1);
    return 0;
}

int play_clip_plane(playback_state &play, dl_token *token) {
    const auto &data = *token->data<dl_clip_plane_data>();
    gfn_set_clip_plane(play.window, data.plane, data.offset, data.direction);
    return 0;
}
int play_window_reset(playback_state &play, dl_token *) {
    gfn_reset_window(play.window);
    return 0;
}
int play_transparency_override(playback_state &play, dl_token *token) {
    gfn_set_trans_override(play.window, *token->data<float>());
    return 0;
}
int play_cleared_depth(playback_state &play, dl_token *token) {
    // The depth is stored as a float and loses its fraction here: 12.9 clears to 12.
    gfn_clear_zbuffer(play.window, static_cast<int>(*token->data<float>()));
    return 0;
}

// Pairs each kind with its player. A new kind of shading token needs a line here, or
// shading_players won't offer a player for it.
constexpr dl_player_of_kind players[] = {
    {dl_clip_plane, play_clip_plane},
    {dl_triangles, play_triangles},
    {dl_transform, play_transform},
    {dl_load_orientation, play_orientation},
    {dl_reset_window, play_window_reset},
    {dl_triangle_array, play_triangle_array},
    {dl_trans_override, play_transparency_override},
    {dl_clear_zbuffer, play_cleared_depth},
    {dl_triangle_block, play_triangle_block},
};

} // namespace

// The span points into the constant table above, so it stays valid for the whole run.
std::span<const dl_player_of_kind> shading_players() {
    return players;
}
