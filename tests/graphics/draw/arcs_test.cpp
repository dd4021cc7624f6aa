#include "graphics/clip.h"
#include "graphics/draw/clipping/clip_variants.h"
#include "graphics/draw/recording_window.h"
#include "graphics/draw_primitives.h"
#include "graphics/window_calls.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

constexpr double turn = 2 * std::numbers::pi;
const outline rectangle = {0, 0, 0, 100, 60, 0};

double depth_inside(const vector p) {
    return std::min({p[0], 100 - p[0], p[1], 60 - p[1]});
}

// Does an arc from one angle to another pass a third one?
bool passes(double start, double end, double angle) {
    const auto once_round = [](double sweep) { return sweep < 0 ? sweep + turn : sweep; };
    return once_round(std::fmod(angle - start, turn)) < once_round(end - start);
}

// A window whose pixels are those of the model, and may count from below or from above.
class ArcsAtEdges : public testing::Test {
protected:
    recording_window window;

    ArcsAtEdges() {
        window.functions.putarc = [](graph_window *, const float_arc *arc) {
            drawn.push_back(*arc);
            return 0;
        };
        enter_window(&window);
    }
    ~ArcsAtEdges() override { enter_window(nullptr); }

    void count_pixels(bool from_above) {
        for (double *const matrix : {window.combined, window.pan_zoom_pixel}) {
            matrix[5] = from_above ? -1 : 1;
            matrix[13] = from_above ? 60 : 0;
        }
    }

    void draw(double x, double y, double radius, double start, double sweep) {
        arc = {};
        arc.type = ent_arc;
        arc.radius = radius;
        arc.start_angle = start;
        arc.end_angle = start + sweep;
        arc.center[0] = x;
        arc.center[1] = y;
        put_point(arc.start_angle, arc.end1);
        put_point(arc.end_angle, arc.end2);
        drawn.clear();
        putarc(&window, &arc, 0);
    }

    // Many points of the circle: those of the arc that lie inside are drawn, and no others.
    void expect_what_is_inside(double tolerance) {
        constexpr int samples = 72;
        for (int i = 0; i < samples; ++i) {
            const double angle = (i + 0.5) * turn / samples;
            vector point;
            put_point(angle, point);
            const double depth = depth_inside(point);
            const auto is_near = [=](double end) { return std::fabs(std::remainder(angle - end, turn)) < 1e-3; };
            if (std::fabs(depth) <= tolerance || is_near(arc.start_angle) || is_near(arc.end_angle)) continue;
            ASSERT_EQ(is_drawn(angle), depth > 0 && passes(arc.start_angle, arc.end_angle, angle))
                << arc.radius << " about " << arc.center[0] << ' ' << arc.center[1] << ", from " << arc.start_angle
                << " to " << arc.end_angle << ", at " << angle;
        }
    }

    // Every second one is such as people draw, with its centre and ends on edges and corners, and just so large that it
    // reaches them.
    void expect_what_is_inside_of_many(double tolerance) {
        std::mt19937 random(6);
        std::uniform_real_distribution<double> x(-30, 130), y(-30, 90), size(2, 80), angle(0, turn), sweep(0.01, turn);
        const auto pick = [&](int first, int last) { return first + static_cast<int>(random() % (last - first + 1)); };
        for (int n = 0; n < 10000 && !HasFatalFailure(); ++n) {
            count_pixels(n % 4 > 1);
            if (n % 2)
                draw(10 * pick(-3, 13), 10 * pick(-3, 9), 10 * pick(1, 8), pick(0, 7) * turn / 8,
                     pick(1, 4) * turn / 4);
            else
                draw(x(random), y(random), size(random), angle(random), sweep(random));
            expect_what_is_inside(tolerance);
        }
    }

private:
    static inline std::vector<float_arc> drawn;
    qel_arc arc;

    void put_point(double angle, vector out) const {
        out[0] = arc.center[0] + arc.radius * std::cos(angle);
        out[1] = arc.center[1] + arc.radius * std::sin(angle);
        out[2] = 0;
    }
    bool is_drawn(double angle) const {
        const double on_device = window.pan_zoom_pixel[5] < 0 ? -angle : angle;
        return std::ranges::any_of(drawn, [=](const float_arc &piece) {
            return piece.start_angle == piece.end_angle || passes(piece.start_angle, piece.end_angle, on_device);
        });
    }
};

} // namespace

TEST_F(ArcsAtEdges, AreCutAtTheWindow) {
    std::copy_n(rectangle, 6, window.pixel_outline);
    expect_what_is_inside_of_many(1e-3);
}

TEST_F(ArcsAtEdges, AreCutAtARectangleThatClips) {
    set_rect_clip_filter(rectangle);
    set_2d_clip(1);
    window.clips = 1;
    expect_what_is_inside_of_many(0.5); // it cuts the chords of the arc
    set_2d_clip(0);
    set_rect_clip_filter(nullptr);
}

TEST_F(ArcsAtEdges, AreNoCirclesHoweverShortTheyAre) {
    for (const double sweep : {1e-8, 1e-7, 1e-6, 1e-5})
        for (const double start : {0.0, 1.0, 6.28}) {
            count_pixels(start == 1);
            draw(50, 30, 20, start, sweep);
            expect_what_is_inside(1e-3);
        }
}

TEST_F(ArcsAtEdges, RunAllTheWayRoundToAnEndBeforeTheirStart) {
    for (const double sweep : {-1e-5, -1.0}) {
        draw(50, 30, 20, 2, sweep);
        expect_what_is_inside(1e-3);
    }
}
