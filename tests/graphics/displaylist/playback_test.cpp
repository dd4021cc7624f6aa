// What is drawn directly, and what its display list draws later, are the same picture.
#include "graphics/displaylist/copying.h"
#include "graphics/displaylist/line_buffers.h"
#include "graphics/displaylist/list_window.h"
#include "graphics/displaylist/polyline_optimiser.h"
#include "graphics/draw/clipping/clip_variants.h"
#include "graphics/draw/markers.h"
#include "graphics/line_styles.h"
#include "graphics/toolkit.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace {

struct drawing {
    const char *name;
    void (*draw)(window_ref *window);
    int tolerance = 0; // in pixels that may differ
};

void draw_lines(window_ref *window) {
    constexpr vector points[] = {{100, 100, 0}, {400, 250, 0}, {300, 600, 0}, {700, 90, 0}};
    set_color(5);
    put_polyline(window, points, 4);
    putlin(window, points[0], points[3]);
    set_color(2);
    put_multi_line(points, points + 2, 2);
    g_start();
    for (const vector &point : points)
        (&point == points ? g_move : g_draw)(point);
    g_flush();
    constexpr vector far_away = {-1000, 400, 0}, inside = {310, 420, 0};
    set_color(7);
    putlin(window, far_away, inside); // seen by its end alone, where the window is zoomed
}

void draw_shapes(window_ref *window) {
    constexpr vector corners[] = {{200, 200, 0}, {500, 230, 0}, {450, 500, 0}, {250, 450, 0}};
    draw_filled_poly(window, corners, 4, 5, 5);
    draw_filled_triangle(window, corners[2], corners[1], corners[3], 9);
    draw_filled_box(window, corners[0], corners[3], 7);
    draw_box(window, corners[2], corners[0]);
    draw_filled_circle(window, corners[1], 60, 2);
}

void draw_curves(window_ref *window) {
    qel_arc arc{};
    arc.type = ent_arc;
    arc.radius = 150;
    put_3d_vector(400, 300, 0, arc.center);
    arc.start_angle = 0.5;
    arc.end_angle = 3;
    for (const auto &[angle, end] : {std::pair{arc.start_angle, arc.end1}, std::pair{arc.end_angle, arc.end2}})
        put_3d_vector(400 + 150 * std::cos(angle), 300 + 150 * std::sin(angle), 0, end);
    putarc(window, &arc, center_mark::none);
    putcirc(window, arc.center, 80, center_mark::none);
    arc_z tilted{};
    static_cast<qel_arc &>(tilted) = arc;
    tilted.type = ent_arc_z;
    tilted.end_angle -= std::exchange(tilted.start_angle, 0);
    put_3d_vector(0, 0, 1, tilted.z_axis);
    showarcz(&tilted);
    conic ellipse{};
    ellipse.type = ent_ellipse;
    ellipse.a = 200;
    ellipse.b = 90;
    ellipse.end = 2 * std::numbers::pi;
    for (int i = 0; i < 9; i += 4)
        ellipse.system[i] = 1;
    copy_vector(arc.center, ellipse.system + 9);
    draw_ellipse(&ellipse, center_mark::none);
}

void draw_texts(window_ref *window) {
    constexpr vector place = {300, 300, 0}, elsewhere = {350, 400, 0};
    set_text_color(5);
    horwchar(place, L"upright", 1);
    for (const int type : {zi_plus, zi_cross, zi_disc})
        draw_zi_primitive(window, elsewhere, type, 12, nullptr);
}

void draw_inverted(window_ref *window) {
    draw_mode(draw_modes::invert);
    draw_lines(window);
    draw_lines(window);
    constexpr vector from = {50, 50, 0}, to = {600, 300, 0};
    putlin(window, from, to);
    draw_mode(draw_modes::copy);
}

void draw_keeping_size(window_ref *window) {
    constexpr vector reference = {400, 300, 0};
    kov_set_invariance_ref_point(reference);
    kov_set_invariance(zoom_mode::converts_points);
    constexpr vector from = {350, 250, 0}, to = {450, 350, 0};
    set_line_type(CTRLFONT_L_L);
    putlin(window, from, to);
    set_line_type(SOLIDFONT);
    draw_lines(window);
    draw_shapes(window);
    kov_set_invariance(zoom_mode::normal);
    kov_set_invariance_ref_point(nullptr);
}

constexpr drawing drawings[] = {
    {"lines", draw_lines, 4}, {"shapes", draw_shapes},     {"curves", draw_curves, 200},
    {"texts", draw_texts},    {"inverted", draw_inverted}, {"keeping size", draw_keeping_size, 4},
};

class DisplayListPlayback : public ListWindow {
protected:
    void compare(const drawing &drawn, int kind) {
        const picture direct = draw_directly(drawn.draw);
        ASSERT_EQ(record(drawn.draw, 1, kind), 1);
        const picture played = play();
        EXPECT_LE(different_pixels(direct, played), drawn.tolerance) << direct << "; played: " << played;
        EXPECT_EQ(kov_dl_copy(1, 0, shown, 2, 0, shown, shown->view_matrix), 0);
        EXPECT_LE(different_pixels(play(2), played), drawn.tolerance) << "copied by drawing";
        disp_list *const copy = find_list(shown, 2, 0)->list;
        invalidate_disp_list_(copy);
        dl_copy_display_lists(find_list(shown, 1, 0)->list, copy, 0);
        EXPECT_LE(different_pixels(play(2), played), drawn.tolerance) << "copied item by item";
        for (const int id : {1, 2})
            kov_dl_delete(id, 0, shown);
    }
};

TEST_F(DisplayListPlayback, DrawsTheSameAsDirectDrawing) {
    const struct {
        const char *name;
        double angle, tilt, scale;
        bool mirrored;
    } views[] = {{"plain", 0, 0, 1, false}, {"turned", 0.4, 0, 0.8, false}, {"mirrored", 0, 0, 1, true}};
    for (const auto &[name, angle, tilt, scale, mirrored] : views)
        for (const double zoom : {1.0, 2.5, 0.4})
            for (const drawing &drawn : drawings) {
                SCOPED_TRACE(name);
                SCOPED_TRACE(zoom);
                SCOPED_TRACE(drawn.name);
                const double c = scale * std::cos(angle), s = scale * std::sin(angle), side = mirrored ? -1 : 1;
                const matrix4 matrix = {side * c, side * s, 0, 0, -s, c, 0, 0, 0, 0, scale, 0, mirrored ? 800. : 50,
                                        20,       0,        1};
                copy_matrix4(matrix, shown->view_matrix);
                window_reset_pz_matrix();
                window_zoom(zoom);
                update_window_zoom_params(window);
                compare(drawn, 0);
            }
    window_reset_pz_matrix();
}

// Lists from all sides hold the model, and are turned when they are played.
TEST_F(DisplayListPlayback, TurnsListsFromAllSides) {
    ASSERT_EQ(record(draw_lines, 16, dl_kind::from_all_sides), 1);
    for (const double tilt : {0.0, 0.5, 1.2}) {
        SCOPED_TRACE(tilt);
        const double c = std::cos(tilt), s = std::sin(tilt);
        const matrix4 matrix = {1, 0, 0, 0, 0, c, s, 0.0002 * (tilt > 1), 0, -s, c, 0, 0, 0, 0, 1};
        copy_matrix4(matrix, shown->view_matrix);
        const picture direct = draw_directly(draw_lines), played = play(16);
        EXPECT_GT(direct.count(), 500);
        EXPECT_LE(different_pixels(direct, played), 4) << direct << "; played: " << played;
    }
}

// A half circle ends at the same place whichever way it runs.
TEST_F(DisplayListPlayback, TurnsArcsWithTheirModel) {
    const auto draw_half_circles = [](window_ref *window) {
        qel_arc arc{};
        arc.type = ent_arc;
        arc.radius = 150;
        arc.end_angle = std::numbers::pi;
        put_3d_vector(400, 300, 0, arc.center);
        put_3d_vector(550, 300, 0, arc.end1);
        put_3d_vector(250, 300, 0, arc.end2);
        putarc(window, &arc, center_mark::none);
        const matrix4 mirrored = {1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 500, 0, 1};
        push_and_multiply_view_matrix4_(window, mirrored);
        putarc(window, &arc, center_mark::none);
        pop_view_matrix4_(window);
    };
    constexpr matrix4 views[] = {{1, 0, 0, 0, 0, 0.8, 0.6, 0, 0, -0.6, 0.8, 0, 10, 20, 0, 1},
                                 {0.8, 0.6, 0, 0, -0.6, 0.8, 0, 0, 0, 0, 1, 0, 200, -100, 0, 1},
                                 {-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1, 0, 800, 0, 0, 1},
                                 {1, 0, 0, 0, 0, 0.8, 0.6, -0.0002, 0, -0.6, 0.8, -0.0005, 10, 20, 0, 1}};
    ASSERT_EQ(record(draw_half_circles, 16, dl_kind::from_all_sides), 1);
    for (const matrix4 &view : views) {
        copy_matrix4(view, shown->view_matrix);
        const picture direct = draw_directly(draw_half_circles), played = play(16);
        EXPECT_GT(direct.count(), 500);
        EXPECT_EQ(different_pixels(direct, played), 0) << direct << "; played: " << played;
    }
}

// A view from afar shows many of them.
TEST_F(DisplayListPlayback, DrawsShortArcsAsLines) {
    constexpr double pi = std::numbers::pi;
    static double pixel;
    static qel_arc arc;
    pixel = 1 / window->combined_scale;
    const auto draw_arc = [](window_ref *window) { putarc(window, &arc, center_mark::none); };
    const auto draw_chord = [](window_ref *window) { putlin(window, arc.end1, arc.end2); };
    enum { nothing, line, round };
    constexpr struct {
        double radius, turn; // in pixels
        int seen;
    } cases[] = {{0.1, 2 * pi, nothing}, {0.5, 2 * pi, line}, {2, 2 * pi, round}, {2, 0.4, nothing},
                 {2, pi / 2, line},      {2, pi, round},      {100, 0.04, line},  {100, 0.06, round}};
    for (const auto &[radius, turn, seen] : cases) {
        SCOPED_TRACE(radius);
        SCOPED_TRACE(turn);
        arc = {};
        arc.type = ent_arc;
        arc.radius = radius * pixel;
        arc.end_angle = turn;
        put_3d_vector(400, 300, 0, arc.center);
        put_3d_vector(400 + arc.radius, 300, 0, arc.end1);
        put_3d_vector(400 + arc.radius * std::cos(turn), 300 + arc.radius * std::sin(turn), 0, arc.end2);
        ASSERT_EQ(record(draw_arc, 16, dl_kind::from_all_sides), 1);
        const picture played = play(16);
        kov_dl_delete(16, 0, shown);
        if (seen == nothing)
            EXPECT_EQ(played.count(), 0);
        else
            EXPECT_EQ(different_pixels(played, draw_directly(seen == line ? draw_chord : draw_arc)), 0);
    }
}

// An arc fits the lines at its ends, also in a part that is wider than high.
TEST_F(DisplayListPlayback, StretchesArcsWithTheirPart) {
    static bool draws_lines;
    const auto draw_arc = [](window_ref *window) {
        const matrix4 stretched = {2, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 400, 300, 0, 1};
        qel_arc arc{};
        arc.type = ent_arc;
        arc.radius = 100;
        arc.end_angle = std::numbers::pi / 2;
        arc.end1[0] = arc.end2[1] = arc.radius;
        push_and_multiply_view_matrix4_(window, stretched);
        draws_lines ? put_dashed_arc(window, arc) : putarc(window, &arc, center_mark::none);
        pop_view_matrix4_(window);
    };
    draws_lines = true;
    const picture lines = draw_directly(draw_arc);
    draws_lines = false;
    EXPECT_EQ(different_pixels(draw_directly(draw_arc), lines), 0);
    for (const int kind : {int{dl_kind::of_its_view}, int{dl_kind::from_all_sides}}) {
        kov_dl_delete(16, 0, shown);
        ASSERT_EQ(record(draw_arc, 16, kind), 1);
        EXPECT_EQ(different_pixels(play(16), lines), 0) << "kind " << kind;
    }
}

TEST_F(DisplayListPlayback, TurnsPartsWithTheirModel) {
    static const view *seen;
    seen = shown;
    const auto draw_part = [](window_ref *window) {
        matrix4 place;
        get_transform_matrix4(place, 0.3);
        place[12] = 200;
        matrix4_x_matrix4(place, seen->view_matrix, place);
        const pushed_view_matrix placed(drawing_window(window), place);
        draw_lines(window);
        draw_texts(window);
    };
    get_transform_matrix4(shown->view_matrix, 0.2);
    shown->view_matrix[13] = 50;
    ASSERT_EQ(record(draw_part, 16, dl_kind::from_all_sides), 1);
    const matrix4 tilted = {1, 0, 0, 0, 0, 0.8, 0.6, 0, 0, -0.6, 0.8, 0, 10, 20, 0, 1};
    copy_matrix4(tilted, shown->view_matrix);
    const picture direct = draw_directly(draw_part), played = play(16);
    EXPECT_GT(direct.count(), 500);
    EXPECT_LE(different_pixels(direct, played), 8) << direct << "; played: " << played;
}

// Circles face the viewer, and so stand in the view under which the list was recorded.
TEST_F(DisplayListPlayback, PlacesCirclesWithTheLinesOfTheirPart) {
    static const view *seen;
    seen = shown;
    const auto draw_part = [](window_ref *window) {
        matrix4 place;
        get_transform_matrix4(place, 0.3);
        place[12] = 200;
        matrix4_x_matrix4(place, seen->view_matrix, place);
        const pushed_view_matrix placed(drawing_window(window), place);
        constexpr vector center = {200, 200, 0};
        putcirc(window, center, 50, center_mark::none);
    };
    get_transform_matrix4(shown->view_matrix, 0.3);
    ASSERT_EQ(record(draw_part, 16, dl_kind::from_all_sides), 1);
    const picture direct = draw_directly(draw_part);
    EXPECT_GT(direct.count(), 200);
    EXPECT_LE(different_pixels(direct, play(16)), 20);
}

TEST_F(DisplayListPlayback, DrawsWhatWasClippedAndDashed) {
    constexpr outline rectangle = {150, 150, 0, 450, 400, 0};
    set_rect_clip_filter(rectangle);
    set_clipping(1);
    compare({"clipped lines", draw_lines, 4}, 0);
    compare({"clipped shapes", draw_shapes}, 0);
    set_clipping(0);
    set_rect_clip_filter(nullptr);
    set_line_type(CTRLFONT_L_L);
    compare({"dashes", draw_lines, 8}, 0);
    set_line_type(SOLIDFONT);
}

// Sorted lines have one draw mode, and come after the shapes that were drawn over them. Merged curves are
// polylines.
TEST_F(DisplayListPlayback, DrawsTheSameHoweverLinesWereGathered) {
    const struct {
        const char *name;
        int (*set)(int on);
    } ways[] = {
        {"sorted", set_context_recording}, {"merged", set_overlap_checking}, {"joined", set_optimize_multi_lines}};
    for (const auto &[name, set] : ways)
        for (drawing drawn : drawings) {
            const bool needs_order = drawn.draw == draw_inverted || drawn.draw == draw_keeping_size;
            if (needs_order && set == set_context_recording) continue;
            SCOPED_TRACE(name);
            SCOPED_TRACE(drawn.name);
            drawn.tolerance *= 2;
            set(1);
            compare(drawn, 0);
            set(0);
        }
}

TEST_F(DisplayListPlayback, KeepsLinesBesideOneThatZoomingMakesInfinite) {
    const auto draw = [](window_ref *window) {
        constexpr vector astray[] = {{0, 0, 0}, {3e38, 0, 0}, {0, 9, 0}};
        constexpr vector across[] = {{0, 0, 0}, {1500, 1000, 0}, {0, 1000, 0}, {1500, 0, 0}};
        set_color(5);
        for (const vector *line : {astray, across}) {
            putlin(window, line[0], line[1]);
            put_polyline(window, line, line == astray ? 3 : 4);
        }
    };
    window_zoom(2.5);
    update_window_zoom_params(window);
    EXPECT_GT(draw_directly(draw).count(), 500);
    compare({"lines", draw, 4}, 0);
    window_reset_pz_matrix();
}

TEST_F(DisplayListPlayback, StopsAtItemsOfNoKind) {
    ASSERT_EQ(record(draw_line), 1);
    disp_list *const list = find_list(shown, 1, 0)->list;
    const int color = get_color();
    first_token(list)->next->kind = 60;
    EXPECT_EQ(disp_list_playback(list), dl_unknown_item);
    EXPECT_EQ(get_color(), color);
    EXPECT_EQ(*window->busy, 0);
    disp_list empty{};
    EXPECT_EQ(disp_list_playback(&empty), dl_nothing_to_play);
}

TEST_F(DisplayListPlayback, FollowsAViewThatHasMovedSinceTheListWasRecorded) {
    const auto draw = [](window_ref *window) {
        constexpr vector left = {-400, 100, 0}, near_it = {-200, 250, 0};
        set_color(5);
        putlin(window, left, near_it);
    };
    ASSERT_EQ(record(draw), 1);
    EXPECT_EQ(play().count(), 0);
    shown->view_matrix[12] += 500;
    const picture played = play();
    EXPECT_GT(played.count(), 50);
    EXPECT_EQ(played, draw_directly(draw));
}

// What a list that is recorded shows of others isn't part of it, nor is what it draws itself on the screen yet.
TEST_F(DisplayListPlayback, LeavesTheWindowToTheListThatIsRecorded) {
    static picture_device *screen;
    static picture drawn;
    screen = &device;
    ASSERT_EQ(record(draw_line, 2), 1);
    record([](window_ref *window) {
        kov_dl_display(2, 0, nullptr, nullptr);
        screen->take();
        draw_shapes(window);
        drawn = screen->take();
    });
    EXPECT_EQ(drawn.count(), 0);
}

// Whatever is drawn directly has any depth.
TEST_F(DisplayListPlayback, LeavesNoClippingInDepthBehind) {
    static bool clips;
    window->functions.set_clipping_ortho = [](graph_window *, double, double) { return clips = true, 0; };
    window->functions.set_zclipping = [](graph_window *, int on) { return clips = on, 0; };
    constexpr outline model = {0, 0, 0, 9, 9, 9};
    set_hardware_outline(model, nullptr);
    for (const int uses_hardware : {0, 1}) {
        const int before = set_hardware_wireframe_status(uses_hardware);
        clips = true;
        record(draw_line);
        play();
        EXPECT_FALSE(clips) << uses_hardware;
        set_hardware_wireframe_status(before);
    }
}

TEST_F(DisplayListPlayback, ErasesWithAnOverride) {
    ASSERT_EQ(record([](window_ref *window) {
                  draw_shapes(window);
                  draw_inverted(window);
                  draw_texts(window);
              }),
              1);
    const picture drawn = play();
    kov_dl_display(1, 0, shown, shown->view_matrix);
    EXPECT_GT(device.shown().count(), 0);
    EXPECT_EQ(kov_dl_erase(1, 0, shown, shown->view_matrix), 0);
    EXPECT_EQ(device.take().count(), 0);
    EXPECT_EQ(play(), drawn); // it has ended
}

// Texts and marks keep their size, so that they reach farther when the window is zoomed out.
TEST_F(DisplayListPlayback, ShowsTextsAndMarksThatReachIntoTheWindow) {
    static vector below;
    const draw_function drawings[] = {
        [](window_ref *) {
            set_text_color(5);
            horwchar(below, L"high letters", 1);
        },
        [](window_ref *window) {
            constexpr vector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
            putstar(window, below, axes, 10 / drawing_window(window)->combined_scale);
        },
        [](window_ref *window) { draw_zi_primitive(window, below, zi_plus, 10, nullptr); },
    };
    put_char_params(13, 2, 8);
    window_zoom(2.5);
    update_window_zoom_params(window);
    const double *const seen = window->zoomed_outline;
    put_3d_vector((seen[0] + seen[3]) / 2, seen[1] - 5 / get_pzpixel_scale(window), 0, below);
    for (const draw_function draw : drawings) {
        record(draw, 2);
        const picture direct = draw_directly(draw);
        EXPECT_GT(direct.count(), 0);
        EXPECT_EQ(play(2), direct);
        kov_dl_delete(2, 0, shown);
    }
    window_reset_pz_matrix();
}

TEST_F(DisplayListPlayback, ShowsWholeTextsThatWereCutWhenTheyWereRecorded) {
    const auto draw = [](window_ref *) {
        constexpr vector place = {345, 500, 0};
        set_text_color(5);
        horwchar(place, L"beginning", 1);
    };
    const picture whole = draw_directly(draw);
    EXPECT_GT(whole.count(), 0);
    constexpr outline right_of_it = {400, 400, 0, 600, 600, 0};
    int changed;
    window_zoom_in_(&changed, right_of_it);
    update_window_zoom_params(window);
    record(draw);
    EXPECT_EQ(play(), draw_directly(draw));
    window_reset_pz_matrix();
    update_window_zoom_params(window);
    EXPECT_EQ(play(), whole);
}

} // namespace
