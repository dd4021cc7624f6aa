#include "graphics/displaylist/playback.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/back_end.h"
#include "graphics/device_path.h"
#include "graphics/device_shims.h"
#include "graphics/displaylist/clump_index.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/displaylist/validity.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <algorithm>
#include <optional>
#include <utility>

playback_state &playback() {
    static playback_state state;
    return state;
}

// Players.

namespace {

constexpr int trace_items = 22, trace_items_too = 23; // run modes
constexpr int size_of_header = sizeof(dl_token);

struct player_table {
    dl_player players[dl_item_kinds];

    player_table() {
        std::ranges::fill(players, [](playback_state &, dl_token *) { return 0; });
        for (const auto &some :
             {attribute_players(), geometry_players(), shading_players(), invariance_players(), nested_list_players()})
            for (const auto &[kind, player] : some)
                players[kind] = player;
    }
};
dl_player &player_of(int kind) {
    static player_table table;
    return table.players[kind];
}

bool is_kind(int kind) {
    return kind > DL_ATTR_END_OF_LIST && kind < dl_item_kinds;
}

// The recorder takes nothing while it is stopped, as functions of applications may do at any time.
bool is_taken(const playback_state &play) {
    return !play.taker || play.taker != &recording_taker() || records_from(play.window);
}

int play_token(playback_state &play, dl_token *token) {
    if (!is_kind(token->kind)) return dl_unknown_item;
    if (play.skips || !is_taken(play)) return 0;
    trace_item(token);
    if (play.moves) move_item(token, play.offset);
    return player_of(token->kind)(play, token);
}

int play_chain(playback_state &play, disp_list *list) {
    play.skips = false;
    for (dl_token *token = first_token(list); token && token->kind; token = token->next) {
        if (token->kind == DL_ATTR_END_OF_CLUMP) {
            dbg_err_crash("disp_list_play_list", "clumps when not expected?");
            play.skips = false;
        } else if (const int status = play_token(play, token)) {
            return status;
        }
    }
    if (const int mode = get_run_mode(); mode == trace_items || mode == trace_items_too) {
        int total, tokens, data;
        disp_list_size(list, &total, &tokens, &data);
        kov_printf("Disp list size: %u tokens, %u bytes (%u (%u%%) is data).\n", tokens, total, data,
                   total ? static_cast<int>(100.0 * data / total + 0.5) : 0);
    }
    return 0;
}

int play_clump(playback_state &play, dl_token *start) {
    play.skips = false;
    for (dl_token *token = start->next; token; token = token->next) {
        if (token->kind == DL_ATTR_END_OF_CLUMP) return 0;
        if (token->kind == DL_ATTR_END_OF_LIST) break;
        if (const int status = play_token(play, token)) return status;
    }
    dbg_err_crash("disp_list_play_segment", "DL_ATTR_END_OF_CLUMP token NOT found\n");
    return 0;
}

int play_clumps(playback_state &play, dl_token *first, const dl_token *last) {
    if (play.has_delta) play_from_view_matrix(play, nullptr);
    for (dl_token *clump = first;;) {
        if (!clump) {
            dbg_err_crash("disp_list_play_segment", "Null found before reaching 'to'.");
            return 0;
        }
        auto *const next = clump->data<dl_clump_start_data>()->next;
        const dl_attributes overriding = play.overriding;
        int status = 0;
        if (clump->data<dl_clump_start_data>()->is_free)
            dbg_err_crash("disp_list_play_segment", "Deleted clump found in list!\n");
        else
            status = play_clump(play, clump);
        play.overriding = overriding; // a clump may have a colour of its own
        if (status) return status;
        if (clump == last) return 0;
        clump = next;
    }
}

int play_items(playback_state &play, disp_list *list, const dl_clump_ref *clump) {
    if (!clump) {
        if (list->first_clump) return play_clumps(play, list->first_clump, list->last_clump);
        return play_chain(play, list);
    }
    if (!list->first_clump) dbg_err_crash("disp_list_playback", "drawing a clump in a no clump list!");
    if (!clump->start) {
        dbg_err_crash("disp_list_playback", "No clump data!");
        return 0;
    }
    return play_clumps(play, clump->start, clump->start);
}

void update_outline_of_window(playback_state &play) {
    constexpr double boundless = 1e30;
    if (!play.window_outline) return;
    double *const outline = play.window->pixel_outline;
    copy_outline(play.window_outline, outline);
    if (play.device_maps && play.now.mode == 0)
        for (int axis = 0; axis < 3; ++axis) {
            outline[axis] = -boundless;
            outline[axis + 3] = boundless;
        }
}

// A device can't show a model in perspective of whose depth nothing is known.
bool device_can_map(const playback_state &play) {
    outline model;
    return hardware_viewing_transf() && !x11_using_x_for_opengl_xor() &&
           (!play.is_perspective || get_window_model_outline(play.window, model));
}

// The device maps the points, unless they are wanted in pixels. It does so only while something is played: what is
// drawn directly comes in pixels.
void load_device_view(playback_state &play) {
    const bool wants_pixels = play.taker || play.moves;
    if (!wants_pixels) play.now.mode = 0;
    if (!play.window_outline) return;
    outline model;
    const bool clips_depth = matrix4_not_identical(play.now.matrix, nullptr, math_matrix_tolerance) &&
                             get_window_model_outline(play.window, model);
    if (clips_depth) set_hardware_outline(model, play.combined);
    set_get_hardware_view_trans(wants_pixels ? nullptr : play.combined, 1);
    if (!clips_depth) gfn_set_zclipping(play.window, 0);
}

// Solids are shaded in the depth that the model has in this view, and so are lines among them. With perspective the
// device has that depth only for as long as it gets solids: pixels have none there (shading_players.cpp).
void load_shader_view(const playback_state &play) {
    outline model;
    const bool is_known = get_window_model_outline(play.window, model);
    if (is_known) set_hardware_outline(model, play.now.matrix);
    load_shader_data(play.window, softshade_load_hardware_matrix, play.now.matrix);
    if (!is_known || play.device_maps || is_matrix_perspective(play.now.matrix) || !bound::in_shaded_mode()) return;
    const double scale = get_matrix4_scale(play.now.view);
    outline seen;
    get_hard_outline(seen);
    gfn_set_clipping_ortho(play.window, seen[5] * scale, seen[2] * scale);
}

// The state of one playback, be it the outermost or one inside another.
class playing {
public:
    playing(playback_state &play, graph_window *window)
        : play(play), window(window), outer_window(std::exchange(play.window, window)), output(window->output),
          busy(*window->busy), outer_outline(play.window_outline), overriding(play.overriding),
          last(std::exchange(play.last, {})), zoom_mode(play.zoom_mode), reference_is_set(play.has_reference_point) {
        if (!play.window_outline) {
            copy_outline(window->pixel_outline, outline_of_window);
            play.window_outline = outline_of_window;
            play.zoom_mode = 0;
            play.has_reference_point = false;
            if (play.device_maps) load_device_view(play);
            update_outline_of_window(play);
        }
        if (play.overriding.draw_mode == draw_modes::erase)
            play.overriding.color = play.overriding.text_color = color_to_erase;
        if (!play.taker) window->output |= output_bits::draws;
        *window->busy = 1;
        if (get_run_mode() != trace_items) flush.emplace(window);
    }
    ~playing() {
        flush.reset();
        if (play.maps_for_device) let_device_map(play);
        if (play.device_maps) set_get_hardware_view_trans(nullptr, 1);
        if (!outer_outline) copy_outline(outline_of_window, window->pixel_outline);
        play.window_outline = outer_outline;
        play.window = outer_window;
        play.overriding = overriding;
        play.last = last;
        play.zoom_mode = zoom_mode;
        play.has_reference_point = reference_is_set;
        window->output = output;
        *window->busy = busy;
    }
    playing(const playing &) = delete;

private:
    playback_state &play;
    graph_window *window, *outer_window;
    int output, busy;
    std::optional<held_flush> flush;
    const double *outer_outline;
    outline outline_of_window;
    dl_attributes overriding, last;
    int zoom_mode;
    bool reference_is_set;
};

} // namespace

dl_player set_alt_play_func(dl_item_kind kind, dl_player player) {
    return std::exchange(player_of(kind), player);
}

int disp_list_playback(disp_list *list, const dl_clump_ref *clump) {
    playback_state &play = playback();
    if (!play.output_on) return 0;
    if (!first_token(list)) return dl_nothing_to_play;
    graph_window *const window = get_current_window_address();
    const kept_attributes attributes;
    const playing state(play, window);
    const pushed_view_matrix identity(window, nullptr);
    const drawn_in_model copied;
    return play.residual_only ? 0 : play_items(play, list, clump);
}

namespace {

class delta_of_view {
public:
    explicit delta_of_view(playback_state &play) : play(play), had_delta(std::exchange(play.has_delta, false)) {
        copy_matrix4(play.delta, delta);
    }
    ~delta_of_view() {
        play.has_delta = had_delta;
        copy_matrix4(delta, play.delta);
    }
    delta_of_view(const delta_of_view &) = delete;

private:
    playback_state &play;
    bool had_delta;
    matrix4 delta;
};

} // namespace

int disp_list_clump_playback(disp_list *list, const dl_clump_ref *clump, const matrix4 view_matrix) {
    playback_state &play = playback();
    const delta_of_view kept(play);
    if (list && matrix4_not_identical(view_matrix, list->view_matrix, math_matrix_tolerance)) {
        matrix4_similar(view_matrix, list->view_matrix, play.delta);
        play.has_delta = true;
        kov_printf("SETTING TRANSL/SCALE DELTA!!!\n");
    }
    return disp_list_playback(list, clump);
}

int disp_list_size(const disp_list *list, int *total_bytes, int *tokens, int *data_bytes) {
    int total = 0, count = 0;
    const int status = first_token(list) ? 0 : dl_nothing_to_play;
    const dl_token *clump = list ? list->first_clump : nullptr;
    const dl_token *token = clump ? clump : first_token(list);
    while (token && token->kind) {
        if (!is_kind(token->kind)) return dl_unknown_item;
        total += token->size;
        ++count;
        token = token->next;
        if (!token && clump) token = clump = clump->data<dl_clump_start_data>()->next;
    }
    if (total_bytes) *total_bytes = total;
    if (tokens) *tokens = count;
    if (data_bytes) *data_bytes = total - count * size_of_header;
    return status;
}

// Lists inside lists.

constexpr int list_from_all_sides = 5, may_not_be_played = 26;

void place_in_view(const playback_state &play, const double *place, matrix4 out) {
    matrix4 view;
    get_window_view_matrix(play.window, view);
    const bool stays_in_model = play.taker && creating_3d_display_list();
    matrix4_x_matrix4(place, stays_in_model ? nullptr : view, out);
}

int play_list_inside(disp_list *list) {
    if (!first_token(list)) return 0;
    if (!disp_list_ok_to_play_(list)) return may_not_be_played;
    playback_state &play = playback();
    const delta_of_view kept(play);
    const list_in_use in_use(list);
    return disp_list_playback(list);
}

int dl_play_display_list(const double *matrix, int kind, disp_list *list) {
    trace_playing("dl_play_display_list\n");
    if (kind != list_from_all_sides) {
        kov_printf("dl_play_display_list: Cannot handle 2D display lists\n");
        crash();
        return may_not_be_played;
    }
    if (matrix) {
        matrix4 product;
        place_in_view(playback(), matrix, product);
        set_current_dl_transformation(product, playback().now.view, 1);
    }
    return play_list_inside(list);
}

// Transformations.

int set_current_dl_transformation(const double *matrix, const double *view, int mode) {
    playback_state &play = playback();
    const dl_transformation wanted = [=] {
        dl_transformation copy{.matrix = {}, .view = {}, .mode = mode};
        copy_matrix4(matrix, copy.matrix);
        copy_matrix4(view, copy.view);
        return copy;
    }();
    play.now = wanted;
    play.window = get_current_window_address();
    copy_matrix4(nullptr, play.inverse);
    inv_matrix4(play.now.matrix, play.inverse);
    matrix4_x_matrix4(play.now.matrix, play.now.view, play.combined);
    if (!matrix4_not_identical(play.combined, nullptr, math_matrix_tolerance)) play.now.mode = 0;
    play.scale = get_matrix4_scale(play.combined);
    play.is_perspective = is_matrix_perspective(play.combined);
    const bool has_mapped = std::exchange(play.device_maps, device_can_map(play));
    if (has_mapped && !play.device_maps) set_get_hardware_view_trans(nullptr, 1);
    load_shader_view(play);
    if (play.device_maps) load_device_view(play); // last: it goes on with the depth that it finds here
    update_outline_of_window(play);
    return 0;
}

void get_current_dl_transform_data(dl_transformation *out) {
    *out = playback().now;
}

void set_get_hardware_view_trans(double *matrix, int load) {
    playback_state &play = playback();
    if (!load) {
        copy_matrix4(play.device_matrix, matrix);
        return;
    }
    copy_matrix4(matrix, play.device_matrix);
    graph_window *const window = play.window ? play.window : get_current_window_address();
    load_hardware_data(window, window->functions.set_current_dl_transform, play.device_matrix, nullptr);
}

void play_from_view_matrix(playback_state &play, const double *matrix) {
    matrix4 product;
    copy_matrix4(matrix, product);
    if (play.has_delta) matrix4_x_matrix4(product, play.delta, product);
    set_current_dl_transformation(product, play.window->pan_zoom_pixel, 1);
    gfn_set_zclipping(play.window, 0);
}

void map_for_device(playback_state &play) {
    if (!play.device_maps || play.now.mode != 0 || play.maps_for_device) return;
    set_get_hardware_view_trans(nullptr, 1);
    play.maps_for_device = true;
    play.now.mode = 1;
    update_outline_of_window(play);
}
void let_device_map(playback_state &play) {
    if (!std::exchange(play.maps_for_device, false)) return;
    set_get_hardware_view_trans(play.combined, 1);
    play.now.mode = 0;
    update_outline_of_window(play);
}
toolkit_maps::toolkit_maps(playback_state &play) : play(play), device_did(!play.maps_for_device) {
    map_for_device(play);
}
toolkit_maps::~toolkit_maps() {
    if (device_did) let_device_map(play);
}

// Settings.

int set_dl_context_override(int color, int text_color, int line_style, double line_width, int draw_mode) {
    dl_attributes &overriding = playback().overriding;
    if (color != -1) overriding.color = color;
    if (text_color != -1) overriding.text_color = text_color;
    if (int slot = -1; line_style != -1 && get_physical_id(line_style, &slot), slot != -1) overriding.line_style = slot;
    if (line_width >= 0) overriding.line_width = line_width;
    if (draw_mode != -1) overriding.draw_mode = draw_mode;
    return color;
}

int reset_dl_context_override(int color, int text_color, int line_style, int line_width, int draw_mode) {
    dl_attributes &overriding = playback().overriding;
    if (color) overriding.color = -1;
    if (text_color) overriding.text_color = -1;
    if (line_style) overriding.line_style = -1;
    if (line_width) overriding.line_width = -1;
    if (draw_mode) overriding.draw_mode = -1;
    return color;
}

int set_dl_translate_engaged(int on, const double *offset) {
    playback().moves = on;
    if (offset) copy_vector(offset, playback().offset);
    return on;
}
const char *define_new_dl_text(const char *text, int length, const float_point position) {
    playback().new_text.assign(text, length);
    std::copy_n(position, 3, playback().new_text_position);
    return text;
}
int set_dl_play_text_type(int type) {
    return playback().text_type = type;
}

int set_disp_list_output_device(int on) {
    return std::exchange(playback().output_on, on);
}
int get_disp_list_output_device() {
    return playback().output_on;
}
int set_residual_only_mode(int on) {
    playback().residual_only = on;
    return on;
}
std::intptr_t disp_list_playback_mode() {
    return playback().mode_word;
}
std::intptr_t set_disp_list_playback_mode(std::intptr_t word) {
    return std::exchange(playback().mode_word, word);
}
