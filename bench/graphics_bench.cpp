/*
 * Times the library's own functions against other ways to do the same work, or the least part of
 * it: textbook code, Clipper, Cairo, the standard library. Each namespace has one subject, and its
 * constants hand pairs of benchmark functions to compare while globals are initialised. Setup
 * stands before the loop over state and isn't timed, and DoNotOptimize keeps results that nobody
 * reads from being dropped. Inputs come from fixed seeds or formulas, so both sides of a pair can
 * have the same data. The window of view_matrices grows into that of drawing, which recording uses
 * too, with its points.
 */
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "compare.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "graphics/clip.h"
#include "graphics/device_path.h"
#include "graphics/device_shims.h"
#include "graphics/displaylist/overlap_store.h"
#include "graphics/displaylist/playback.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/text/documents/files.h"
#include "graphics/toolkit/config_files.h"
#include "graphics/toolkit/option_tables.h"
#include "graphics/toolkit/windows/bundles.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <cairo/cairo.h>
#include <polyclipping/clipper.hpp>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <string>
#include <tuple>
#include <unistd.h>
#include <unordered_map>
#include <utility>
#include <vector>

// x, y and z of the low corner come first, then those of the high corner, so the limits of x are
// at 0 and 3 and those of y at 1 and 4.
static const outline window = {0, 0, 0, 1280, 1024, 0};

// Points all over a square that is twice as large as the window.
static std::vector<float> random_points(int count) {
    // A new engine with a fixed seed in each call gives both sides of a comparison the same
    // points. In x half of the range lies in the window, in y 1024 of 2560, so about one point in
    // five is inside.
    std::mt19937 engine(7);
    std::uniform_real_distribution<float> coordinate(-640, 1920);
    std::vector<float> numbers(3 * count);
    for (float &n : numbers)
        n = coordinate(engine);
    return numbers;
}
// Shows the numbers as points of three floats each, without a copy. The pointer holds only as long
// as the vector lives and isn't resized.
static const float_point *as_points(const std::vector<float> &numbers) {
    return reinterpret_cast<const float_point *>(numbers.data());
}

namespace lines {

constexpr int count = 1'000'000;

// Cohen and Sutherland's way, as textbooks have it.
int sides_passed(double x, double y) {
    // One bit for each side: 1 and 2 for low and high x, 4 and 8 for low and high y. The point
    // (-10, 1100) gives 1 | 8 = 9, and a point inside or right on a side gives 0.
    return (x < window[0] ? 1 : x > window[3] ? 2 : 0) | (y < window[1] ? 4 : y > window[4] ? 8 : 0);
}
// Moves one outer end at a time onto a side that it has passed, until both are inside or both are
// beyond one side. From (-640, 0) to (640, 1024) the codes are 1 and 0, so the first end gets y =
// 0 + 1024 * 640 / 1280 = 512 and x = 0, and the loop ends. When the result is false, the new ends
// are not written.
bool textbook_clip(const float *from, const float *to, float *new_from, float *new_to) {
    double x[2] = {from[0], to[0]}, y[2] = {from[1], to[1]};
    int passed[2] = {sides_passed(x[0], y[0]), sides_passed(x[1], y[1])};
    while (passed[0] | passed[1]) {
        // A common bit means that both ends lie beyond the same side, so no part of the line can
        // be inside.
        if (passed[0] & passed[1]) return false;
        const int end = passed[0] ? 0 : 1;
        const double dx = x[1] - x[0], dy = y[1] - y[0];
        // The other end doesn't have this bit, or the test above would have returned. The ends
        // thus differ in y here, and in x in the other branch, and neither division is by zero.
        if (passed[end] & 12) {
            const double side = passed[end] & 4 ? window[1] : window[4];
            // This has to come before y[end] changes: for end 0, side - y[0] would otherwise be
            // zero and x would stay where it was.
            x[end] = x[0] + dx * (side - y[0]) / dy;
            y[end] = side;
        } else {
            const double side = passed[end] & 1 ? window[0] : window[3];
            y[end] = y[0] + dy * (side - x[0]) / dx;
            x[end] = side;
        }
        // The end now has exactly the value of the side, which the strict comparisons count as
        // inside, so that bit is gone. A bit of the other axis may remain or appear, and the loop
        // goes on with it.
        passed[end] = sides_passed(x[end], y[end]);
    }
    // Only x and y are clipped. Each end keeps the z it came with, even if it has moved.
    new_from[0] = x[0], new_from[1] = y[0], new_from[2] = from[2];
    new_to[0] = x[1], new_to[1] = y[1], new_to[2] = to[2];
    return true;
}

// Takes the points in pairs, 0 and 1, 2 and 3, and so on, and counts the lines of which something
// is left. As a template it knows the type of each clipper, so the textbook one can be called
// without a wrapper.
template <class Clip> void clip_all(benchmark::State &state, Clip clip) {
    const std::vector<float> numbers = random_points(2 * count);
    const float_point *const points = as_points(numbers);
    for (auto _ : state) {
        int left = 0;
        for (int i = 0; i < 2 * count; i += 2) {
            float_point from, to;
            left += clip(points[i], points[i + 1], from, to) != 0;
            // The count alone wouldn't need the new ends, and an inlined clipper could then skip
            // computing them.
            benchmark::DoNotOptimize(from);
            benchmark::DoNotOptimize(to);
        }
        benchmark::DoNotOptimize(left);
    }
}
void ours(benchmark::State &state) {
    clip_all(state, [](const float *from, const float *to, float *new_from, float *new_to) {
        return clip_line_to_window_float(nullptr, from, to, new_from, new_to, window);
    });
}
void textbook(benchmark::State &state) {
    clip_all(state, textbook_clip);
}
const int comparison = compare("clip a million lines to a window", ours, "Cohen-Sutherland", textbook, 1.5);

} // namespace lines

namespace polygons {

// That makes 500,000 points. Polygon i starts at point 50 * i, so polygon 3 has the points 150 to
// 199. As the corners are random, the sides of a polygon cross each other.
constexpr int count = 10'000, corners = 50;

void ours(benchmark::State &state) {
    const std::vector<float> numbers = random_points(count * corners);
    for (auto _ : state)
        for (int i = 0; i < count; ++i) {
            const float_point *left;
            benchmark::DoNotOptimize(
                clip_poly_to_window_float(as_points(numbers) + i * corners, corners, window, &left));
        }
}
void clipper(benchmark::State &state) {
    const std::vector<float> numbers = random_points(count * corners);
    // The window once more, as a path of Clipper's whole-number points. It has to change together
    // with the outline at the top.
    const ClipperLib::Path frame = {{0, 0}, {1280, 0}, {1280, 1024}, {0, 1024}};
    for (auto _ : state)
        for (int i = 0; i < count; ++i) {
            // Clipper's points are whole numbers, so the floats lose their fractions here: -10.7
            // becomes -10. This conversion is inside the timed loop and counts as Clipper's work.
            ClipperLib::Path polygon;
            for (int k = i * corners; k < (i + 1) * corners; ++k)
                polygon.emplace_back(numbers[3 * k], numbers[3 * k + 1]);
            // A Clipper keeps the paths it was given, so a fresh one for each polygon keeps the
            // earlier polygons out of the result.
            ClipperLib::Clipper clipper;
            clipper.AddPath(polygon, ClipperLib::ptSubject, true);
            clipper.AddPath(frame, ClipperLib::ptClip, true);
            ClipperLib::Paths left;
            clipper.Execute(ClipperLib::ctIntersection, left);
            benchmark::DoNotOptimize(left);
        }
}
const int comparison = compare("clip 10,000 polygons to a window", ours, "Clipper", clipper, 0.05);

} // namespace polygons

namespace device_calls {

constexpr int count = 1'000'000;

// Does next to nothing, so that the time is that of the way to it. As each result is the next
// argument, the calls form a chain, and value ends at 1,000,000.
int add(graph_window *, int value) {
    return value + 1;
}

// The same function of a device that is an object.
struct virtual_device {
    virtual ~virtual_device() = default;
    virtual int set_zclipping(int value) = 0;
};
struct virtual_adder : virtual_device {
    int set_zclipping(int value) override { return value + 1; }
};
struct other_device : virtual_device { // with a single one, the compiler guesses the function and calls none
    int set_zclipping(int) override { return 0; }
};

void ours(benchmark::State &state) {
    int graphics_type = 8;
    graph_window window = {};
    // The window holds the address of this local, which therefore has to live as long as the
    // window is used.
    window.graphics_type = &graphics_type;
    // The only entry of the function table that is set; the others stay null, so nothing else may
    // be called through this window.
    window.functions.set_zclipping = add;
    kov_window bundle = {};
    bundle.tag = 1;
    bundle.drawing = &window;
    window_ref *called = &bundle;
    for (auto _ : state) {
        int value = 0;
        for (int i = 0; i < count; i++) {
            // Hides from the compiler where the pointer leads, so that bundle, window and function
            // are looked up again for each call, not once before the loop.
            benchmark::DoNotOptimize(called);
            value = gfn_set_zclipping(called, value);
        }
        benchmark::DoNotOptimize(value);
    }
}
void virtual_call(benchmark::State &state) {
    virtual_adder adder;
    other_device other;
    // The pointer first leads to the other class and is shown to the benchmark library, so the
    // compiler can't settle on virtual_adder as the only type behind it.
    virtual_device *called = &other;
    benchmark::DoNotOptimize(called);
    called = &adder;
    for (auto _ : state) {
        int value = 0;
        for (int i = 0; i < count; i++) {
            // Without this the compiler could see that called is &adder and put the addition in
            // place of the virtual call.
            benchmark::DoNotOptimize(called);
            value = called->set_zclipping(value);
        }
        benchmark::DoNotOptimize(value);
    }
}
const int comparison = compare("call a device a million times", ours, "a virtual function", virtual_call, 1.3);

} // namespace device_calls

namespace view_matrices {

constexpr int count = 100'000;

// A window without a bundle, whose stack holds the identity.
struct one_window {
    graph_window window = {};

    // A null source stands for the identity. The three matrices are filled before the stack is
    // reset, since a window that starts as all zeros has no usable matrix yet.
    one_window() {
        for (double *const matrix : {window.pan_zoom, window.pixel, window.pan_zoom_pixel})
            copy_matrix4(nullptr, matrix);
        reset_window_stack_matrices(&window);
    }
};

// A turn about the z axis. Only the four entries of x and y are set, so the copy of the identity
// has to come first and supplies the other twelve. For 0.3 the cosine is about 0.955 and the sine
// about 0.296.
void turned(double angle, matrix4 out) {
    copy_matrix4(nullptr, out);
    out[0] = out[5] = std::cos(angle);
    out[1] = std::sin(angle);
    out[4] = -out[1];
}

// Pushes a matrix that equals the top one but lies in another array, so that only its values, not
// its address, can show that they are the same. Each pop undoes its push, and the depth stays as
// it was before the loop.
void push_same(benchmark::State &state) {
    one_window shown;
    matrix4 top, same;
    turned(0.3, top);
    turned(0.3, same);
    push_view_matrix4_(&shown.window, top);
    for (auto _ : state)
        for (int i = 0; i < count; i++) {
            push_view_matrix4_(&shown.window, same);
            pop_view_matrix4_(&shown.window);
        }
}
// Two comparisons for each push and pop. The matrices are equal, so std::equal can't stop early
// and goes through all 16 numbers.
void compare_twice(benchmark::State &state) {
    matrix4 top, same;
    turned(0.3, top);
    turned(0.3, same);
    for (auto _ : state)
        for (int i = 0; i < 2 * count; i++) {
            benchmark::DoNotOptimize(top);
            benchmark::DoNotOptimize(same);
            benchmark::DoNotOptimize(std::equal(same, same + 16, top));
        }
}
const int of_same = compare("push the matrix on top 100,000 times, and pop it", push_same,
                            "std::equal on both matrices, twice", compare_twice, 1.5);

// Even and odd rounds push different turns, and the pop between them brings the identity back on
// top. A pushed matrix therefore equals neither the one before it nor the one below it.
void push_changing(benchmark::State &state) {
    one_window shown;
    matrix4 matrices[2];
    turned(0.3, matrices[0]);
    turned(0.4, matrices[1]);
    for (auto _ : state)
        for (int i = 0; i < count; i++) {
            push_view_matrix4_(&shown.window, matrices[i & 1]);
            pop_view_matrix4_(&shown.window);
        }
}

// What a push and a pop can't do without: the inverse, and both times the product with its scales.
void bare_products(benchmark::State &state) {
    matrix4 matrices[2], device, inverse, combined;
    turned(0.3, matrices[0]);
    turned(0.4, matrices[1]);
    // The identity serves twice: as the second factor of each product, and as the matrix that is
    // on top again after a pop.
    copy_matrix4(nullptr, device);
    for (auto _ : state)
        for (int i = 0; i < count; i++) {
            inv_matrix4(matrices[i & 1], inverse);
            benchmark::DoNotOptimize(inverse);
            // The first round does the products of the push, the second those of the pop. The
            // inverse is needed once only, for the matrix that is pushed.
            for (const double *const top : {matrices[i & 1], device}) {
                matrix4_x_matrix4(top, device, combined);
                benchmark::DoNotOptimize(combined);
                benchmark::DoNotOptimize(get_matrix4_scale(top) * get_matrix4_scale(device));
                benchmark::DoNotOptimize(get_matrix4_scale(combined));
            }
        }
}
const int of_changing =
    compare("push 100,000 changing matrices, and pop them", push_changing, "the bare products", bare_products, 1.3);

} // namespace view_matrices

namespace drawing {

constexpr int count = 1'000'000;

// The current window, on a device that does nothing.
struct drawn_window : view_matrices::one_window {
    drawn_window() {
        // The window keeps the addresses of these three, and being static they outlast it. All
        // drawn windows share them; hardware_status and busy start at zero.
        static int graphics_type = 8, hardware_status, busy;
        window.graphics_type = &graphics_type;
        window.hardware_status = &hardware_status;
        window.busy = &busy;
        window.output = output_bits::draws;
        // The member named window hides the outline of that name, hence the colons.
        copy_outline(::window, window.pixel_outline);
        // Fills the whole table of functions, so that drawing always finds something to call.
        // Whoever wants to see the output replaces an entry after construction, as play does with
        // put_multi_line.
        fill_graph_fns_w_dummy(&window.functions);
        add_viewport(&window);
        add_kov_window(&window, 9);
        enter_window(&window);
        matrix4 turned;
        // The local matrix hides the function of the same name, which therefore needs its
        // namespace here.
        view_matrices::turned(0.3, turned);
        push_view_matrix4_(&window, turned);
    }
    // Undoes add_kov_window while the window still exists: it is a member and goes away with this
    // object.
    ~drawn_window() { delete_window_from_kov_window(&window); }
};

// Six numbers a line, two points of x, y and z. Turned by 0.3, x and y stay between about 300 *
// 0.955 - 700 * 0.296 = 80 and 700 * 0.955 + 300 * 0.296 = 876, so the lines lie wholly in the
// window and none is cut.
std::vector<double> points_in_window() {
    std::mt19937 engine(7);
    std::uniform_real_distribution<double> coordinate(300, 700);
    std::vector<double> numbers(6 * count);
    for (double &n : numbers)
        n = coordinate(engine);
    return numbers;
}

void ours(benchmark::State &state) {
    drawn_window shown;
    const std::vector<double> points = points_in_window();
    for (auto _ : state)
        for (int i = 0; i < count; ++i)
            putlin(&shown.window, &points[6 * i], &points[6 * i + 3]);
}
// Maps the two million ends with the window's combined matrix and does nothing else, as a floor
// for the time of putlin.
void bare_matrix(benchmark::State &state) {
    drawn_window shown;
    const std::vector<double> points = points_in_window();
    std::vector<float> drawn(points.size());
    for (auto _ : state) {
        for (std::size_t i = 0; i < points.size(); i += 3)
            map_point(shown.window.combined, &points[i], &drawn[i]);
        benchmark::DoNotOptimize(drawn.data());
    }
}
const int comparison = compare("draw a million lines", ours, "the matrix alone", bare_matrix, 3);

} // namespace drawing

namespace recording {

constexpr int count = 1'000'000, lines_of_a_color = 100;

void ours(benchmark::State &state) {
    drawing::drawn_window shown;
    const std::vector<double> points = drawing::points_in_window();
    disp_list list;
    init_dl_list(&list, 0, dl_complete, -1, dl_block_size);
    for (auto _ : state) {
        // Each pass starts the list over, so the lines of one pass don't pile up on those of the
        // pass before.
        restart_dl_list(&list);
        recording_dl_set();
        // Gives the list the view under which the lines are drawn, so it stands before the first
        // line, and after recording has been switched on.
        update_dl_recording_matrix(&shown.window, get_view_matrix(&shown.window));
        set_current_disp_list(&list);
        for (int i = 0; i < count; ++i) {
            if (i % lines_of_a_color == 0) set_color(2 + i / lines_of_a_color % 2);
            putlin(&shown.window, &points[6 * i], &points[6 * i + 3]);
        }
        recording_dl_unset();
        // The list is a local that is released below, so it must not stay the current one.
        set_current_disp_list(nullptr);
    }
    release_disp_list(&list);
}
void cairo(benchmark::State &state) {
    const std::vector<double> points = drawing::points_in_window();
    for (auto _ : state) {
        // Without extents the surface has no bounds, so Cairo has no reason to leave out lines
        // that lie outside.
        cairo_surface_t *const surface = cairo_recording_surface_create(CAIRO_CONTENT_COLOR, nullptr);
        cairo_t *const context = cairo_create(surface);
        cairo_rotate(context, 0.3);
        for (int i = 0; i < count; ++i) {
            if (i % lines_of_a_color == 0) {
                cairo_stroke(context);
                cairo_set_source_rgb(context, i / lines_of_a_color % 2, 0, 0);
            }
            cairo_move_to(context, points[6 * i], points[6 * i + 1]);
            cairo_line_to(context, points[6 * i + 3], points[6 * i + 4]);
        }
        // The last hundred lines have no change of color after them and would be lost without this
        // stroke.
        cairo_stroke(context);
        cairo_destroy(context);
        cairo_surface_destroy(surface);
    }
}
const int comparison = compare("record a million lines", ours, "Cairo's recording surface", cairo, 0.3);

// Lines that were recorded under one view are played under another one, which turns them back into the window.
void play(benchmark::State &state) {
    drawing::drawn_window shown;
    // Static, because a lambda that becomes a plain function pointer can't capture a local.
    static long drawn_points;
    shown.window.functions.put_multi_line = [](graph_window *, const float_point *, const float_point *,
                                               const float_point *, const float_point *, int first, int second) {
        // The two counts are of lines, and each line has two ends.
        drawn_points += 2 * (first + second);
        return 0;
    };
    const std::vector<double> points = drawing::points_in_window();
    disp_list list;
    init_dl_list(&list, 0, dl_complete, -1, dl_block_size);
    restart_dl_list(&list);
    recording_dl_set();
    update_dl_recording_matrix(&shown.window, get_view_matrix(&shown.window));
    set_current_disp_list(&list);
    // Recorded once, before the timed loop, and in a single color, unlike in the benchmark of
    // recording.
    for (int i = 0; i < count; ++i)
        putlin(&shown.window, &points[6 * i], &points[6 * i + 3]);
    recording_dl_unset();
    set_current_disp_list(nullptr);
    set_disp_list_output_device(1);
    matrix4 turned_back;
    view_matrices::turned(-0.3, turned_back);
    set_current_dl_transformation(turned_back, nullptr, 1);
    for (auto _ : state) {
        // Starts again from zero, so the label tells the points of the last pass alone. If every
        // line reaches the device, these are 2,000,000.
        drawn_points = 0;
        disp_list_playback(&list);
    }
    state.SetLabel(std::to_string(drawn_points) + " points");
    release_disp_list(&list);
}
void map_floats(benchmark::State &state) {
    drawing::drawn_window shown;
    const std::vector<double> points = drawing::points_in_window();
    // The change from double to float is done before timing starts, so the loop below maps floats
    // only.
    const std::vector<float> recorded(points.begin(), points.end());
    std::vector<float> drawn(recorded.size());
    for (auto _ : state) {
        for (std::size_t i = 0; i < recorded.size(); i += 3)
            map_point(shown.window.combined, &recorded[i], &drawn[i]);
        benchmark::DoNotOptimize(drawn.data());
    }
}
const int of_playing = compare("play a million lines", play, "the matrix alone", map_floats, 1.5);

} // namespace recording

namespace overlaps {

constexpr int count = 100'000;

// Level and upright lines on a grid, in any order.
std::vector<float> lines_on_grid() {
    std::mt19937 engine(7);
    std::uniform_int_distribution<int> row(0, 999), length(1, 20);
    std::vector<float> numbers(6 * count);
    // Even lines run along x and odd ones along y, by 1 to 20 units, so the second end is always
    // the higher one; sort_and_merge relies on that. With i = 0, a start at (5, 7) and length 3,
    // the line ends at (8, 7). Each row has about 50 level lines of 10.5 units on average, so many
    // overlap.
    for (int i = 0; i < count; ++i) {
        float *const from = &numbers[6 * i], *const to = from + 3;
        from[0] = row(engine);
        from[1] = row(engine);
        std::copy_n(from, 3, to);
        to[i % 2] += length(engine);
    }
    return numbers;
}

// Outside the functions, because the callback in ours captures nothing. Each benchmark sets it
// anew in every pass and reports the last count.
int merged;

void ours(benchmark::State &state) {
    const std::vector<float> numbers = lines_on_grid();
    for (auto _ : state) {
        merged = 0;
        opt_init_overlap_lines();
        opt_record_multi_lines(as_points(numbers), 2 * count);
        // The lines that are left arrive here in portions, counted in points, two for each line.
        opt_finish_overlap_lines([](const float_point *, int points) { merged += points / 2; });
    }
    state.SetLabel(std::to_string(merged) + " lines are left");
}

// Sorts the lines so that those on one straight line stand together by their start, then joins
// neighbours in one pass.
void sort_and_merge(benchmark::State &state) {
    struct line {
        float ends[2][3];
        float slope, intercept;
        int axis;
    };
    const std::vector<float> numbers = lines_on_grid();
    for (auto _ : state) {
        std::vector<line> lines(count);
        for (int i = 0; i < count; ++i) {
            line &made = lines[i];
            std::copy_n(&numbers[6 * i], 6, made.ends[0]);
            made.axis = i % 2;
            // A large number takes the place of the infinite slope of upright lines. It differs
            // from 0, so level and upright lines never count as being on the same straight line.
            made.slope = made.axis ? 1e9f : 0;
            // The coordinate that stays the same along the line: y for a level one, x for an
            // upright one.
            made.intercept = made.ends[0][1 - made.axis];
        }
        std::ranges::sort(lines, {}, [](const line &l) { return std::tuple(l.slope, l.intercept, l.ends[0][l.axis]); });
        // The first line is counted here. The loop meets it again, but it touches itself and is no
        // longer than itself, so nothing changes.
        merged = 1;
        line last = lines[0];
        for (const line &next : lines) {
            const int axis = next.axis;
            // Equality of floats is exact here, as all coordinates are small whole numbers. With
            // <=, lines that only share an end are joined too.
            const bool touches = next.slope == last.slope && next.intercept == last.intercept &&
                                 next.ends[0][axis] <= last.ends[1][axis];
            if (!touches) {
                // The starts only grow within a straight line, so nothing that follows can touch
                // the old one any more.
                last = next;
                ++merged;
            } else if (next.ends[1][axis] > last.ends[1][axis]) {
                // Only a line that reaches further moves the end. After 3 to 10, a line from 5 to
                // 8 changes nothing, one from 10 to 14 makes it 3 to 14, and one from 15 starts
                // anew.
                std::copy_n(next.ends[1], 3, last.ends[1]);
            }
        }
    }
    state.SetLabel(std::to_string(merged) + " lines are left");
}
const int comparison = compare("merge 100,000 lines that overlap", ours, "std::sort and a pass", sort_and_merge, 6);

} // namespace overlaps

namespace configuration {

constexpr char file[] = "/tmp/graphics_bench.kov";

int applied;
// Ignores both texts and adds its code, which is 1 for each keyword, so applied grows with each
// call over all passes.
int apply(int code, const wchar_t *, const wchar_t *) {
    return applied += code;
}

// A file in which the options of the toolkit have their turns.
std::vector<std::wstring> write_options() {
    std::vector<std::wstring> keywords;
    std::ofstream out(file);
    // An empty keyword ends the table. Rows with the same keyword are taken once, but only if they
    // are neighbours, since just the last keyword kept is compared.
    for (const option_row *row = toolkit_options; *row->keyword; row++)
        if (keywords.empty() || wstrcmp_s(keywords.back().c_str(), row->keyword) != 0)
            keywords.push_back(to_wide(row->keyword));
    // Line i has keyword i modulo their number, so all take turns. There has to be at least one
    // keyword, or the remainder has no divisor.
    for (int i = 0; i < 100'000; i++)
        out << to_narrow(keywords[i % keywords.size()].c_str()) << " some value\n";
    return keywords;
}

void ours(benchmark::State &state) {
    write_options();
    const int table = allocate_new_config_table();
    // The empty text differs from any keyword in the table, so the first row is always registered.
    // After that, neighbours with the same keyword are skipped as in write_options.
    const char *last = "";
    for (const option_row *row = toolkit_options; *row->keyword; last = row++->keyword)
        if (std::strcmp(last, row->keyword) != 0) set_config_table(table, {row->keyword, free_value, 1, apply});
    for (auto _ : state)
        exe_configfile(table, to_wide(file).c_str(), 1);
    free_config_table(table);
    std::remove(file);
}
void lines_and_map(benchmark::State &state) {
    std::unordered_map<std::wstring, int> codes;
    for (const std::wstring &keyword : write_options())
        codes[keyword] = 1;
    for (auto _ : state) {
        std::FILE *const stream = std::fopen(file, "r");
        wchar_t line[256];
        int found = 0;
        while (codec_fgetws(stream, line, 256))
            found += codes.find(std::wstring(line, std::wcscspn(line, L" \t\n")))->second;
        benchmark::DoNotOptimize(found);
        std::fclose(stream);
    }
    std::remove(file);
}
const int comparison =
    compare("read a configuration file of 100,000 lines", ours, "lines and std::unordered_map", lines_and_map, 2);

} // namespace configuration

namespace messages {

constexpr int count = 100'000;
constexpr char key[] = "Name must be less than %d characters in this case";

void load_catalogue() {
    static bool loaded;
    // Both benchmarks come through here, and the library may call each several times. exchange
    // sets the flag and returns its old value, so the work below is done once in a process.
    if (std::exchange(loaded, true)) return;
    // Has to be set before the toolkit is initialised, if that is to look in this directory. The 1
    // replaces a value from outside.
    setenv("LUMIDEX_DIRECTORY", SOURCE_DIRECTORY "/share", 1);
    Initialize_Toolkit_File_Man("lumidex", nullptr);
    Initialize_Utility_Msg_sys();
    msg_init(L"msgtxt.ndx");
}

// Messages go to standard output while there is no screen, and to a trail in the current directory.
template <class Work> void measure(benchmark::State &state, Work show) {
    namespace fs = std::filesystem;
    load_catalogue();
    const fs::path home = fs::current_path();
    // The number of the process keeps two runs at the same time out of each other's directory.
    const fs::path directory = fs::temp_directory_path() / ("messages_bench." + std::to_string(getpid()));
    fs::create_directory(directory);
    fs::current_path(directory);
    // What is still in the buffer belongs to the real output and would otherwise end up in
    // /dev/null.
    std::fflush(stdout);
    // The duplicate keeps the real output open while descriptor 1 leads elsewhere; it is the only
    // way back.
    const int standard_output = dup(STDOUT_FILENO), nowhere = open("/dev/null", O_WRONLY);
    dup2(nowhere, STDOUT_FILENO);
    std::FILE *const trail = std::fopen("peer.txt", "w");
    std::setvbuf(trail, nullptr, _IOLBF, 4096); // a trail's lines are in the file at once
    // Opened for both benchmarks, though find_format_write writes to the other file, so the two
    // run under the same conditions.
    trl_open_output();
    for (auto _ : state)
        for (int i = 0; i < count; i++)
            show(i, trail);
    // Before the descriptor is switched back, or the rest of the messages would appear in the real
    // output.
    std::fflush(stdout);
    dup2(standard_output, STDOUT_FILENO);
    std::fclose(trail);
    close(standard_output);
    close(nowhere);
    // Leaves the directory before it is removed, so the process doesn't stay in one that is gone.
    fs::current_path(home);
    fs::remove_all(directory);
}

void ours(benchmark::State &state) {
    measure(state, [](int i, std::FILE *) { msg_put(key, i); });
}
// Does the steps by hand: finds the text for the key, puts i into it, turns it into bytes once and
// writes these to standard output and to the trail.
void find_format_write(benchmark::State &state) {
    measure(state, [](int i, std::FILE *trail) {
        wchar_t wide_key[256], text[256];
        msg_fmt(text, 256, msg_find_ws(strtows(wide_key, key), 0), i);
        const std::string line = to_narrow(text) + "\n";
        std::fwrite(line.data(), 1, line.size(), stdout);
        std::fwrite(line.data(), 1, line.size(), trail);
    });
}
const int comparison = compare("show 100,000 messages without a screen", ours, "finding, formatting and two writes",
                               find_format_write, 1.5);

} // namespace messages

namespace documents {

constexpr int count = 200'000;

// Lines of all lengths up to 80, as people write them.
const std::string &text_file() {
    // The lambda runs on the first call only, so both benchmarks read one file, which isn't
    // written again.
    static const std::string name = [] {
        const std::string path = std::filesystem::temp_directory_path() / ("text_bench." + std::to_string(getpid()));
        std::ofstream file(path);
        // 37 and 81 have no common factor, so each length from 0 to 80 comes once in 81 lines: 0,
        // 37, 74, 30 and so on. Empty lines are among them.
        for (int i = 0; i < count; i++)
            file << std::string(i * 37 % 81, 'a' + i % 26) << '\n';
        std::atexit([] { std::filesystem::remove(text_file()); });
        return path;
    }();
    return name;
}

// Each pass opens the whole text and closes it again, so the time includes giving back what was
// opened.
void ours(benchmark::State &state) {
    const std::wstring name = to_wide(text_file().c_str());
    for (auto _ : state)
        txttool_close(txttool_file_open(name.c_str(), -1));
}
void wide_strings(benchmark::State &state) {
    const std::string &name = text_file();
    for (auto _ : state) {
        std::vector<std::wstring> lines;
        std::FILE *const file = std::fopen(name.c_str(), "r");
        // The longest line has 80 characters and a newline, so 256 are enough to get a whole line
        // with each call. The newline is cut off, and an empty line becomes an empty string.
        for (wchar_t line[256]; codec_fgetws(file, line, 256);)
            lines.emplace_back(line, std::wcscspn(line, L"\n"));
        std::fclose(file);
        benchmark::DoNotOptimize(lines.data());
    }
}
const int comparison =
    compare("open a text of 200,000 lines", ours, "codec_fgetws into std::wstring", wide_strings, 1.2);

} // namespace documents
