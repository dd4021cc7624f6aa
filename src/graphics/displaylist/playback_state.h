// What the playback keeps while it draws, and what its players share. Lists that are played inside another one use the
// same state, and leave it as they found it.
#pragma once
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/displaylist/item_taker.h"
#include "graphics/displaylist/playback.h"
#include "graphics/draw_context.h"
#include "graphics/windows.h"
#include "math/matrix4.h"

#include <array>
#include <span>
#include <string>
#include <vector>

constexpr int color_to_erase = 3;

struct dl_attributes {
    int color = -1, text_color = -1, line_style = -1, draw_mode = -1; // -1 for none; line_style: a slot
    double line_width = -1;
};

using recorded_point = std::array<float, 3>;

struct playback_state {
    graph_window *window = nullptr; // that is drawn into
    int output_on = 0;
    int residual_only = 0;
    std::intptr_t mode_word = 0;

    playback_state() {
        copy_matrix4(nullptr, now.matrix);
        copy_matrix4(nullptr, now.view);
        copy_matrix4(nullptr, combined);
    }

    // The way to pixels, which is the identity until somebody sets one. The device does it itself where device_maps is
    // set; points are then left as they are, and nothing is cut at the borders of the window.
    dl_transformation now{.matrix = {}, .view = {}, .mode = -1};
    matrix4 inverse{}, combined{};
    double scale = 1;
    bool is_perspective = false;
    bool device_maps = false;
    matrix4 device_matrix{};                // what the device has
    const double *window_outline = nullptr; // the real one, while something is played

    // From the view of the recording to the one that is shown, where they differ.
    matrix4 delta{};
    bool has_delta = false;

    // Copying and exporting.
    item_taker *taker = nullptr; // null: items are drawn
    const void *copied_text = nullptr;
    float_point export_point{};

    dl_attributes last; // what was sent
    dl_attributes overriding;
    bool skips = false; // the items of a clump that was deleted
    float_point current_point{};

    // Texts of entities can have two texts; this says which one is shown, and for which one room is wanted.
    int text_type = 0;
    std::string new_text;
    float_point new_text_position{};

    bool moves = false; // all that is played, by the offset, for good
    vector offset{};

    // Drawing that keeps its size when the window zooms.
    int zoom_mode = 0;
    vector reference_point{};
    bool has_reference_point = false;
    bool copies_settings = false;            // whoever takes the items gets points as they were recorded
    dl_transformation before_zoom_ignored{}; // the way to pixels goes on from there afterwards
    bool maps_for_device = false;

    // Room for the points of one item.
    std::vector<recorded_point> points, ends;

    float_point *points_for(std::size_t count) { return room_in(points, count); }
    float_point *ends_for(std::size_t count) { return room_in(ends, count); }

private:
    static float_point *room_in(std::vector<recorded_point> &room, std::size_t count) {
        if (room.size() < count) room.resize(count);
        return reinterpret_cast<float_point *>(room.data());
    }
};
playback_state &playback();

// Points of an item as the device wants them, or who takes it. They may stay where they are. With a box, it is widened.
void map_points(const playback_state &play, const float_point *recorded, int count, float_point *out,
                device_box *box = nullptr);

// The same for what keeps its size while the list says so: lines, polygons, circles and marks.
void map_kept_points(const playback_state &play, const float_point *recorded, int count, float_point *out,
                     device_box *box = nullptr);

// Whether the item is to be drawn. The device then has all attributes: a text or another list may have changed them.
bool draws(const playback_state &play);

int play_list_inside(disp_list *list); // 26 when it may not be played

// From a part of the model to the view that is seen. A copy that can be seen from all sides stays in the model.
void place_in_view(const playback_state &play, const double *place, matrix4 out);

// Print what is played, in the run mode for that.
void trace_playing(const char *message);
void trace_item(const dl_token *token);

void move_item(dl_token *token, const vector offset); // for good

// Draws the item of a token. Anything but 0 ends the playback.
using dl_player = int (*)(playback_state &play, dl_token *token);
struct dl_player_of_kind {
    dl_item_kind kind;
    dl_player player;
};
std::span<const dl_player_of_kind> attribute_players();
std::span<const dl_player_of_kind> geometry_players();
std::span<const dl_player_of_kind> shading_players();
std::span<const dl_player_of_kind> invariance_players();
std::span<const dl_player_of_kind> nested_list_players();
dl_player set_alt_play_func(dl_item_kind kind, dl_player player); // answers the one before

// The way to pixels from a view matrix that a list has recorded, null for the identity.
void play_from_view_matrix(playback_state &play, const double *matrix);

// The way to pixels, which comes back at the end.
class kept_transformation {
public:
    kept_transformation() { get_current_dl_transform_data(&before); }
    ~kept_transformation() { set_current_dl_transformation(before.matrix, before.view, before.mode); }
    kept_transformation(const kept_transformation &) = delete;

private:
    dl_transformation before;
};

// What is played is erased, until the end of this object: lines that were inverted, too.
class erasing_playback {
public:
    erasing_playback() { set_dl_context_override(color_to_erase, color_to_erase, -1, -1, draw_modes::copy); }
    ~erasing_playback() { reset_dl_context_override(1, 1, 0, 0, 1); }
    erasing_playback(const erasing_playback &) = delete;
};

// The device isn't flushed until the end of this object.
class held_flush {
public:
    explicit held_flush(graph_window *window) : window(window), before(window->flush_disabled) { set(1); }
    ~held_flush() { set(before); }
    held_flush(const held_flush &) = delete;

private:
    graph_window *window;
    int before;

    void set(int disabled) {
        if (window->flush_disabled == disabled) return;
        window->flush_disabled = disabled;
        if (*window->graphics_type) window->functions.set_flush_disable(window, disabled);
    }
};

// For as long as it lives the toolkit maps the points, also where the device does so otherwise.
class toolkit_maps {
public:
    explicit toolkit_maps(playback_state &play);
    ~toolkit_maps();
    toolkit_maps(const toolkit_maps &) = delete;

private:
    playback_state &play;
    bool device_did;
};
void map_for_device(playback_state &play); // the same without an end,
void let_device_map(playback_state &play); // which is here
