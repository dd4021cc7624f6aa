/*
 * Checks that lines reach the device in the right portions and look the same whichever call draws
 * them. The LoggedLines tests read the names and counts of device calls, which shows how long
 * lines are split and when gathered points are sent. The DrawnLines tests compare pictures: one
 * polyline gives the expected picture, and five ways of drawing are held against it, with and
 * without clipping, under several views. The last test replaces the export functions and makes
 * sure that the device then gets nothing.
 */
#include "graphics/draw/lines.h"

#include "graphics/clip.h"
#include "graphics/draw/clipping/clip_variants.h"
#include "graphics/draw/logged_device.h"
#include "graphics/draw/zoom_invariance.h"
#include "graphics/draw_context.h"
#include "graphics/named_functions.h"
#include "graphics/picture_device.h"
#include "math/matrix4.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>

namespace {

using testing::ElementsAre;

using point_list = std::vector<std::array<double, 3>>;
// Relies on an array of three doubles having the layout of a vector. The pointer is good only as
// long as the list lives unchanged.
const vector *as_vectors(const point_list &points) {
    return reinterpret_cast<const vector *>(points.data());
}
point_list zigzag(int count) {
    point_list points;
    for (int i = 0; i < count; ++i)
        points.push_back({100 + i % 2 * 50.0, 100.0 + i, 0});
    return points;
}

class LoggedLines : public LoggedDevice {};

TEST_F(LoggedLines, OfAnyLengthGoToTheDeviceInRuns) {
    const point_list points = zigzag(450);
    put_polyline(window, as_vectors(points), 450);
    // Each run begins with the last point of the run before, or the line would have gaps: 200 +
    // 199 + 51 new points make 450, and two repeated ones make 452.
    EXPECT_THAT(taken(), ElementsAre("polyline 200", "polyline 200", "polyline 52"));
    const int few[] = {120, 80}, many[] = {150, 100};
    put_multi_polyline(as_vectors(points), few, 2);
    // The first call has 200 points in all and goes out as one. These 250 are more than a run
    // holds, so each polyline goes out by itself.
    put_multi_polyline(as_vectors(points), many, 2);
    EXPECT_THAT(taken(), ElementsAre("polylines 2", "polyline 150", "polyline 100"));
    put_multi_line(as_vectors(points), as_vectors(points) + 1, 250);
    EXPECT_THAT(taken(), ElementsAre("lines 100", "lines 100", "lines 50"));
}

TEST_F(LoggedLines, AreGatheredBetweenStartAndFlush) {
    const point_list points = zigzag(201);
    g_start();
    g_flush(); // nothing to draw: goes on
    g_move(points[0].data());
    for (int i = 1; i < 200; ++i)
        g_draw(points[i].data());
    EXPECT_THAT(taken(), ElementsAre());
    // Point 201 does not fit, so the 200 gathered ones are sent and the last of them is kept as
    // the start of the next run. The flush then sends 2 points.
    g_draw(points[200].data());
    EXPECT_THAT(taken(), ElementsAre("polyline 200"));
    g_flush();
    EXPECT_THAT(taken(), ElementsAre("polyline 2"));
    g_move(points[0].data());
    g_draw(points[1].data());
    EXPECT_THAT(taken(), ElementsAre("move 1", "draw 1"));
}

TEST_F(LoggedLines, ThatAreNoNumbersOrOutsideDrawNothing) {
    constexpr double infinite = std::numeric_limits<double>::infinity();
    // The first two have a coordinate that is no finite number; the other two lie, like the first
    // end, wholly on the negative x side.
    const point_list others = {{NAN, 1, 0}, {1, infinite, 0}, {-1e300, 5, 0}, {-50, -50, 0}};
    const vector outside = {-10, -10, 0};
    for (const auto &other : others) {
        const vector ends[] = {{outside[0], outside[1], 0}, {other[0], other[1], 0}};
        putlin(window, ends[0], ends[1]);
        put_polyline(window, ends, 2);
        put_multi_line(ends, ends + 1, 1);
        put_polyline(window, ends, 1);
    }
    EXPECT_THAT(taken(), ElementsAre());
}

// A line that passes the window on all sides, drawn in all ways that there are: by inverting, so that a line too many
// shows, too.
class DrawnLines : public ToolkitWindows {
protected:
    // The device has to be in use before the window's address is read, and this member stands
    // before the picture device that needs it.
    graph_window *window = (use_device(), get_current_window_address());
    picture_device device{window};
    const point_list points = {{100, 100, 0},  {700, 150, 40}, {450, 600, 0}, {-200, 300, 90},
                               {300, 1200, 0}, {900, 500, 0},  {905, 505, 0}, {1400, -300, 10}};
    const int count = static_cast<int>(points.size());

    DrawnLines() {
        invalidate_gc_attributes();
        set_color(2);
        draw_mode(draw_modes::invert);
    }
    // Put back here and not in the tests, so that constant size and inverting also end when a test
    // returns early.
    ~DrawnLines() override {
        kov_set_invariance(zoom_mode::normal);
        kov_set_invariance_ref_point(nullptr);
        draw_mode(draw_modes::copy);
    }

    void put_points() { put_polyline(window, as_vectors(points), count); }
    void put_single_lines() {
        for (int i = 1; i < count; ++i)
            putlin(window, points[i - 1].data(), points[i].data());
    }
    void put_lines_at_once() { put_multi_line(as_vectors(points), as_vectors(points) + 1, count - 1); }
    void draw_points() {
        g_move(points[0].data());
        for (int i = 1; i < count; ++i)
            g_draw(points[i].data());
    }
    void gather_points() {
        g_start();
        draw_points();
        g_flush();
    }
    static constexpr std::pair<const char *, void (DrawnLines::*)()> ways[] = {
        {"polyline", &DrawnLines::put_points},
        {"single lines", &DrawnLines::put_single_lines},
        {"lines at once", &DrawnLines::put_lines_at_once},
        {"by points", &DrawnLines::draw_points},
        {"by gathered points", &DrawnLines::gather_points},
    };
    picture drawn(void (DrawnLines::*draw)()) {
        (this->*draw)();
        // The comparisons need each picture to start empty: in inverting mode, remains of the last
        // one would erase the same lines drawn again.
        return device.take();
    }
    picture drawn_in(const outline rectangle, void (DrawnLines::*draw)()) {
        set_clipping(1);
        set_rect_clip_filter(rectangle);
        const picture clipped = drawn(draw);
        set_rect_clip_filter(nullptr);
        set_clipping(0);
        return clipped;
    }

    void expect_same_pictures(const std::string &view) {
        const picture expected = drawn(&DrawnLines::put_points);
        // Without this, empty pictures would pass as equal.
        EXPECT_GT(expected.count(), 300) << view;
        const outline everything = {-1e5, -1e5, -1e5, 1e5, 1e5, 1e5}, middle = {330, 120, 0, 620, 480, 0};
        // Takes a pixel back to window coordinates by scale and shift, since the rectangle is
        // given in those. The margin is in pixels and is scaled likewise.
        const auto is_in_middle = [&](int x, int y, double margin) {
            const double place[] = {x * window->inverse_pan_zoom_pixel[0] + window->inverse_pan_zoom_pixel[12],
                                    y * window->inverse_pan_zoom_pixel[5] + window->inverse_pan_zoom_pixel[13]};
            margin *= window->inverse_pan_zoom_pixel[0];
            return place[0] > middle[0] - margin && place[0] < middle[3] + margin && place[1] > middle[1] - margin &&
                   place[1] < middle[4] + margin;
        };
        // The pixel at the corner serves as background, so no line may pass through it.
        const auto count_in_middle = [&](const picture &shown, double margin) {
            int number = 0;
            for (int y = 0; y < shown.height; ++y)
                for (int x = 0; x < shown.width; ++x)
                    number += shown.at(x, y) != shown.at(0, 0) && is_in_middle(x, y, margin);
            return number;
        };
        for (const auto &[name, draw] : ways) {
            SCOPED_TRACE(std::string(name) + ", " + view);
            EXPECT_EQ(drawn(draw), expected);
            // A rectangle that holds everything should change nothing, but up to 12 pixels may
            // differ once clipping is on.
            EXPECT_LE(different_pixels(drawn_in(everything, draw), expected), 12);
            const picture clipped = drawn_in(middle, draw);
            // Both counts agree only if no pixel lies more than 2 pixels outside the rectangle.
            // The next check finds lines missing inside it.
            EXPECT_EQ(count_in_middle(clipped, 2), clipped.count());
            EXPECT_NEAR(count_in_middle(expected, 0), clipped.count(), 12);
        }
    }
};

TEST_F(DrawnLines, AreTheSameInAllWays) {
    matrix4 turned, tilted;
    get_transform_matrix4(turned, 0.4);
    turned[12] = 150;
    copy_matrix4(nullptr, tilted);
    // Elements 3 and 7 make the divisor depend on the place: at (700, 150) they add 0.14 - 0.015 =
    // 0.125.
    tilted[3] = 2e-4;
    tilted[7] = -1e-4;
    const struct {
        const char *name;
        const double *matrix;
    } views[] = {{"plain", nullptr}, {"turned", turned}, {"tilted", tilted}};
    for (const auto &[name, matrix] : views) {
        const pushed_view_matrix view(window, matrix);
        expect_same_pictures(name);
        window_zoom(2.5);
        expect_same_pictures(std::string(name) + ", zoomed");
        // Compares addresses, not contents: constant size is not tried with the tilted view.
        if (matrix != tilted) {
            const vector reference = {300, 200, 0};
            kov_set_invariance_ref_point(reference);
            kov_set_invariance(zoom_mode::converts_points);
            expect_same_pictures(std::string(name) + ", zoomed, of constant size");
            kov_set_invariance(zoom_mode::normal);
        }
        // Otherwise the zoom of 2.5 would carry over into the next view.
        window_reset_pz_matrix();
    }
}

TEST_F(DrawnLines, KeepTheirSizeAroundTheReferencePoint) {
    const vector reference = {1, 0, 0}, point = {2, 0, 0};
    kov_set_invariance_ref_point(reference);
    kov_set_invariance(zoom_mode::converts_points);
    for (double *const matrix : {window->pan_zoom, window->inverse_pan_zoom})
        copy_matrix4(nullptr, matrix);
    window->pan_zoom[0] = 2;
    window->inverse_pan_zoom[0] = 0.5;
    vector converted;
    zoom_invariance_conversion(bundle_that_keeps_size(window), 1, &point, &converted);
    // The point is 1 from the reference. Half of that gives 1 + 0.5 = 1.5, and the zoom of 2
    // brings the distance back to 1.
    EXPECT_THAT(converted, ElementsAre(1.5, 0, 0));
}

TEST_F(LoggedLines, GoToTheExportInInterfaceMode) {
    // Static because the functions below are plain pointers and cannot capture; it is cleared
    // because it outlives a run of the test.
    static std::vector<std::string> exported;
    exported.clear();
    bound::kovintf_line.rebind(+[](const double *, const double *) { return exported.push_back("line"), 0; });
    bound::kovintf_line_f.rebind(+[](const float *, const float *) { return exported.push_back("float line"), 0; });
    bound::kovintf_polyline.rebind(
        +[](int count, const vector *) { return exported.push_back("polyline " + std::to_string(count)), 0; });
    bound::set_intf_connect_line.rebind(+[](int on) { return exported.push_back(on ? "joined" : "ended"), 0; });
    const point_list points = zigzag(3);
    window->text_parameters.interface_mode = 1;
    putlin(window, points[0].data(), points[1].data());
    g_start();
    g_move(points[0].data());
    g_draw(points[1].data());
    g_draw(points[2].data());
    g_flush();
    window->text_parameters.interface_mode = 103;
    put_multi_line(as_vectors(points), as_vectors(points) + 1, 2);
    // Mode 1 sends gathered points as one polyline between "joined" and "ended", while mode 103
    // sends single lines as floats.
    EXPECT_THAT(exported, ElementsAre("line", "joined", "polyline 3", "ended", "float line", "float line"));
    EXPECT_THAT(taken(), ElementsAre());
    for (const char *const name : {"kovintf_line", "kovintf_line_f", "kovintf_polyline", "set_intf_connect_line"})
        kov_rebind(name, nullptr);
}

} // namespace
