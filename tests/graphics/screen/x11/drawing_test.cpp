/*
 * Draws through the window's table of device functions and reads the pixels back to see what
 * arrived. Tests get a started toolkit and its base window, set a colour and a draw mode, draw,
 * and compare places with logical colours. Colour, mode, dashes and clipping stay in force until
 * they are changed, so the order of calls within a test matters. Points given to the device have y
 * running down, while the areas of pictures that are read count rows from the bottom. Many tests
 * run on both kinds of server, because inverting and comparing work on different pixels there.
 */
#include "graphics/screen/x11/started_toolkit.h"

#include "base/growable_array.h"
#include "graphics/draw_primitives.h"
#include "graphics/line_styles.h"
#include "graphics/menus.h"

#include <array>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <thread>
#include <vector>

namespace {

const screen_size servers[] = {true_color_server, pseudo_color_server};

struct pixel_place {
    int x, y, color; // a logical one
};

// Cells of a map round otherwise than pixels.
bool looks_like(int a, int b) {
    // Takes one byte off each number in turn and lets each part differ by 1, until both are used
    // up. 0xFF7F00 and 0xFF8000 pass, although as plain numbers they are 256 apart.
    for (; a || b; a >>= 8, b >>= 8)
        if (std::abs((a & 0xFF) - (b & 0xFF)) > 1) return false;
    return true;
}

void expect_colors(const started_toolkit &toolkit, std::initializer_list<pixel_place> places) {
    for (const auto &[x, y, color] : places)
        EXPECT_TRUE(looks_like(toolkit.color_at(x, y), started_toolkit::color_of(color)))
            << x << ' ' << y << ' ' << std::hex << toolkit.color_at(x, y);
}

} // namespace

TEST(Drawing, PutsEachShapeWhereItBelongs) {
    for (const screen_size &server : servers)
        on_toolkit(server, [](started_toolkit &toolkit) {
            graph_window *const w = toolkit.base;
            const graph_fns &device = w->functions;
            // The x of 60.4 has to be rounded to column 60, so column 61 must stay background. In
            // the box, a is the lower left corner, as y runs down.
            const float_point a = {10, 50, 0}, b = {40, 20, 0}, c = {60, 20, 0}, d = {60.4F, 50, 0}, e = {100, 60, 0};
            device.draw_mode(w, draw_modes::copy);
            device.set_color(w, color_highlight);
            device.putlin(w, c, d);
            set_color(color_white);
            device.draw_filled_box(w, a, b);
            // The circle's colour is an argument, but it stays in force for lines drawn
            // afterwards, which the line across the cleared block shows.
            device.draw_filled_circ(w, e, 10, color_geometry);
            expect_colors(toolkit, {{60, 30, color_highlight},
                                    {61, 30, color_background},
                                    {10, 20, color_white},
                                    {40, 50, color_white},
                                    {41, 50, color_background},
                                    {100, 60, color_geometry},
                                    {100, 72, color_background}});

            const float_point corner = {20, 40, 0}, opposite = {30, 30, 0};
            // Both corners belong to the block: columns 20 to 30 go, and column 31 keeps its
            // white.
            device.clear_block(w, corner, opposite);
            expect_colors(toolkit, {{20, 40, color_background}, {30, 30, color_background}, {31, 30, color_white}});
            device.putlin(w, corner, opposite); // in the colour of the circle
            expect_colors(toolkit, {{20, 40, color_geometry}});

            const float_point end = {20, 80, 0};
            // Going to mode 1 and back is what ends the circle's colour. Without it the next line
            // would look like the last one.
            device.set_disp_mode(w, 1);
            device.set_disp_mode(w, 0);
            device.putlin(w, corner, end); // in the colour of the context again
            expect_colors(toolkit, {{20, 70, color_white}});
        });
}

TEST(Drawing, IsClearedInAllOfAWindowThatIsWiderThanItsView) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        const int right = w->device->width - 5;
        // The view now covers less than the device's width. Clearing has to go by the device, or
        // the right end of the line would stay.
        w->pixel[0] /= 2; // as in a window that the user has made low and wide
        const float_point from = {5, 50, 0}, to = {static_cast<float>(right), 50, 0};
        w->functions.draw_mode(w, draw_modes::copy);
        w->functions.set_color(w, color_white);
        w->functions.putlin(w, from, to);
        // Makes sure that the line reached the right side, since otherwise the check after
        // clearing would prove nothing.
        expect_colors(toolkit, {{5, 50, color_white}, {right, 50, color_white}});
        w->functions.clear_window(w);
        expect_colors(toolkit, {{5, 50, color_background}, {right, 50, color_background}});
    });
}

TEST(Drawing, TurnsArcsNoFurtherThanTheyAsk) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        w->functions.set_color(w, color_white);
        float_arc arc = {};
        arc.radius = 20;
        arc.center[0] = arc.center[1] = 50;
        arc.start_angle = 5.5F; // across the direction 0, past the one down the window, up to the left
        arc.end_angle = 9.2F;
        w->functions.putarc(w, &arc);
        // With y running down, the angles 0, 1.57, 3.14 and 4.71 point right, down, left and up.
        // The arc starts at 5.5, past the top, and ends at 9.2 - 6.28 = 2.92, just short of the
        // left. An end beyond a full turn must not make it a whole circle.
        expect_colors(
            toolkit,
            {{70, 50, color_white}, {50, 70, color_white}, {30, 50, color_background}, {50, 30, color_background}});
    });
}

TEST(Drawing, PutsAllSegmentsOfBothSets) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        constexpr float_point starts[] = {{10, 20, 0}, {10, 30, 0}}, ends[] = {{90, 20, 0}, {90, 30, 0}};
        constexpr float_point other_start = {10, 40, 0}, other_end = {90, 40, 0};
        w->functions.set_color(w, color_white);
        // The two counts belong to the two sets: the lines at 20 and 30 come from the first, the
        // one at 40 from the second.
        w->functions.put_multi_line(w, starts, ends, &other_start, &other_end, 2, 1);
        expect_colors(toolkit, {{50, 20, color_white}, {50, 30, color_white}, {50, 40, color_white}});
    });
}

// Another program reads what the server has: requests that still wait here aren't seen.
TEST(Drawing, IsSeenAtOnce) {
    using draw_function = void (*)(graph_window *, const graph_fns &);
    // Static, so that the lambdas below can use it without a capture and still turn into plain
    // function pointers.
    static constexpr float_point line[] = {{20, 50, 0}, {80, 50, 0}, {80, 90, 0}};
    // Each shape has to cover the pixel at (50, 50), the only one that is looked at. The arc does
    // so at its lowest point: centre 30 plus radius 20, at the angle 1.57, which lies between 1.3
    // and 2.
    constexpr struct {
        const char *name;
        draw_function draw;
    } calls[] = {
        {"line", [](graph_window *w, const graph_fns &device) { device.putlin(w, line[0], line[1]); }},
        {"steps",
         [](graph_window *w, const graph_fns &device) {
             device.move(w, line[0]);
             device.draw(w, line[1]);
         }},
        {"polyline", [](graph_window *w, const graph_fns &device) { device.put_polyline(w, line, 3); }},
        {"polylines",
         [](graph_window *w, const graph_fns &device) {
             constexpr int count = 3;
             device.put_multi_polyline(w, line, &count, 1);
         }},
        {"lines", [](graph_window *w,
                     const graph_fns &device) { device.put_multi_line(w, line, line + 1, nullptr, nullptr, 1, 0); }},
        {"arc",
         [](graph_window *w, const graph_fns &device) {
             float_arc arc = {};
             arc.radius = 20;
             arc.center[0] = 50;
             arc.center[1] = 30;
             arc.start_angle = 1.3F; // y runs down, so this is below the centre
             arc.end_angle = 2;
             device.putarc(w, &arc);
         }},
        {"box", [](graph_window *w, const graph_fns &device) { device.draw_box(w, line[0], line[2]); }},
        {"filled triangle",
         [](graph_window *w, const graph_fns &device) { device.draw_filled_triangle(w, line[0], line[1], line[2]); }},
    };
    on_toolkit(true_color_server, [&](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        Display *const other = XOpenDisplay(nullptr);
        const auto pixel = [&] {
            XImage *const image = XGetImage(other, w->device->window, 50, 50, 1, 1, AllPlanes, ZPixmap);
            const unsigned long found = XGetPixel(image, 0, 0);
            XDestroyImage(image);
            return found;
        };
        set_color(color_white);
        for (const auto &[name, draw] : calls) {
            w->functions.clear_window(w);
            // Ensures that the clearing is done before the background is read. There must be no
            // such call after drawing, as it would send the waiting requests itself and hide that
            // the device hadn't.
            XSync(w->device->display, False);
            const unsigned long background = pixel();
            draw(w, w->functions);
            bool is_seen = false;
            // Sent requests are still carried out in the server's own time, so the pixel is read
            // up to 50 times with 10 ms between, about half a second, before the shape counts as
            // unseen.
            for (int i = 0; i < 50 && !is_seen; ++i) {
                if (i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
                is_seen = pixel() != background;
            }
            EXPECT_TRUE(is_seen) << name;
        }
        XCloseDisplay(other);
    });
}

TEST(Drawing, InvertedTwiceIsGone) {
    for (const screen_size &server : servers)
        on_toolkit(server, [](started_toolkit &toolkit) {
            graph_window *const w = toolkit.base;
            const float_point a = {10, 50, 0}, b = {40, 50, 0};
            w->functions.draw_mode(w, draw_modes::invert);
            w->functions.set_color(w, color_highlight);
            w->functions.putlin(w, a, b);
            // Without this check a line that was never drawn would pass as one that is gone.
            EXPECT_NE(toolkit.color_at(20, 50), started_toolkit::color_of(color_background));
            w->functions.putlin(w, a, b);
            expect_colors(toolkit, {{20, 50, color_background}});
        });
}

TEST(Drawing, BreaksLinesIntoDashes) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        double lengths[] = {10, 20};
        linestyle dashes = {};
        dashes.definition = on_off_dashes;
        dashes.dash_count = 2;
        dashes.dashes = lengths;
        w->functions.set_color(w, color_white);
        // The pattern is 10 on and 20 off. From x = 10 with offset 0, 10 to 20 is drawn, 20 to 40
        // is left out and 40 to 50 is drawn. Offset 10 begins in the gap, so 10 to 30 is left out
        // and 30 to 40 is drawn.
        for (const int offset : {0, 10}) {
            dashes.dash_offset = offset;
            // The style has to be handed over again after its offset changed and before the line
            // is drawn.
            w->functions.set_gc_value(w, 2, &dashes, nullptr);
            const float y = static_cast<float>(20 + offset);
            const float_point from = {10, y, 0}, to = {100, y, 0};
            w->functions.putlin(w, from, to);
        }
        expect_colors(toolkit, {{15, 20, color_white},
                                {25, 20, color_background},
                                {45, 20, color_white},
                                {15, 30, color_background},
                                {35, 30, color_white}});
    });
}

TEST(Drawing, StaysInsideWhatTheDeviceClipsTo) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        // Both lines cross the clipped square from 20 to 60 and stick out on both sides, so each
        // of the four edges is put to the test.
        const float_point lower_left = {20, 60, 0}, upper_right = {60, 20, 0};
        const float_point from = {5, 40, 0}, to = {100, 40, 0}, top = {40, 5, 0}, bottom = {40, 100, 0};
        w->functions.set_color(w, color_white);
        w->functions.set_hardware_clipping(w, lower_left, upper_right);
        w->functions.putlin(w, from, to);
        w->functions.putlin(w, top, bottom);
        expect_colors(toolkit, {{10, 40, color_background},
                                {30, 40, color_white},
                                {80, 40, color_background},
                                {40, 10, color_background},
                                {40, 30, color_white},
                                {40, 80, color_background}});
        // Setting the viewport lifts the clipping, and the same line now shows in its full length.
        w->functions.set_viewport(w);
        w->functions.putlin(w, from, to);
        expect_colors(toolkit, {{10, 40, color_white}, {80, 40, color_white}});
    });
}

// A tool may be in the middle of a line that follows the pointer.
TEST(Drawing, UncoveredWindowsAreDrawnPlainlyWhileLinesAreInverted) {
    for (const screen_size &server : servers)
        on_toolkit(server, [](started_toolkit &toolkit) {
            // The refresh leaves another colour behind on purpose, so that the handler has to put
            // back the tool's colour as well as its mode. The box lies in the upper part of the
            // window, because y runs up in these coordinates.
            set_refresh_func(
                refresh_other, +[](const refresh_target &target) {
                    const vector a = {0, 600, 0}, b = {1000, 800, 0};
                    clear_window();
                    draw_filled_box(target.window, a, b, color_white);
                    set_color(color_highlight);
                    return 1;
                });
            draw_mode(draw_modes::invert);
            set_color(color_geometry);
            const window_info &info = *toolkit.base->device;
            // A width and height of 0 reach to the window's edges, so all of it is cleared, and
            // True asks for expose events. XSync then waits until they have arrived, before the
            // handler looks for them.
            XClearArea(info.display, info.window, 0, 0, 0, 0, True);
            XSync(info.display, False);
            x_exposure_handler(info.window);
            expect_colors(toolkit, {{20, info.height * 2 / 5, color_background}, {20, info.height / 5, color_white}});
            EXPECT_EQ(get_draw_mode(), draw_modes::invert);
            EXPECT_EQ(get_color(), color_geometry);

            graph_window *const w = toolkit.base;
            const float below = static_cast<float>(info.height * 2 / 5);
            const float_point from = {20, below, 0}, to = {60, below, 0};
            // This inverted line lies below the white box, outside the two small areas that are
            // uncovered next.
            w->functions.putlin(w, from, to);
            for (const int x : {100, 300})
                XClearArea(info.display, info.window, x, info.height / 5, 10, 10, True);
            XSync(info.display, False);
            // Refreshing must stay within the two uncovered squares. If it cleared the whole
            // window, the line would be gone already, and inverting it once more would draw it
            // instead of taking it back.
            x_exposure_handler(info.window);
            w->functions.putlin(w, from, to); // takes back the line, which wasn't uncovered
            expect_colors(toolkit, {{105, info.height / 5 + 5, color_white},
                                    {305, info.height / 5 + 5, color_white},
                                    {40, info.height * 2 / 5, color_background}});
        });
}

TEST(Drawing, ErasesWithTheBackgroundAfterInverting) {
    for (const screen_size &server : servers)
        on_toolkit(server, [](started_toolkit &toolkit) {
            graph_window *const w = toolkit.base;
            const float_point a = {10, 50, 0}, b = {40, 20, 0}, c = {10, 30, 0}, d = {40, 30, 0};
            set_color(color_white);
            w->functions.draw_filled_box(w, a, b);
            draw_mode(draw_modes::invert);
            // Coming from invert mode, the line must be painted with the background and not
            // combined with what is there. Row 30 becomes background, while row 31 of the box
            // stays white.
            draw_mode(draw_modes::erase);
            w->functions.putlin(w, c, d);
            expect_colors(toolkit, {{20, 30, color_background}, {20, 31, color_white}});
            draw_mode(draw_modes::copy);
            const std::vector<int> before = toolkit.picture_above_messages(); // no text has had a colour yet
            const float_point place = {10, 100, 0};
            w->functions.horchar(w, place, L"seen");
            // Which pixels the letters cover depends on the font, so the pictures before and after
            // are compared instead of single places.
            EXPECT_NE(toolkit.picture_above_messages(), before);

            // Clearing has to fill with the background even in invert mode, where the box would
            // otherwise leave its trace.
            draw_mode(draw_modes::invert);
            w->functions.clear_window(w);
            expect_colors(toolkit, {{20, 31, color_background}});
        });
}

TEST(Drawing, ShowsMarksInTheColourThatWasSetLast) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const vector center = {300, 600, 0};
        set_color(color_white);
        draw_zi_primitive(toolkit.base, center, zi_cross, 20, nullptr);
        set_color(color_highlight);
        // The same mark at the same place covers the first one entirely, so a white pixel that is
        // left would mean that the new colour wasn't used.
        draw_zi_primitive(toolkit.base, center, zi_cross, 20, nullptr);
        const std::vector<int> picture = toolkit.picture_above_messages();
        EXPECT_EQ(std::ranges::count(picture, toolkit.color_of(color_white)), 0);
        EXPECT_GT(std::ranges::count(picture, toolkit.color_of(color_highlight)), 0);
    });
}

TEST(Drawing, TakesAnyNumberOfPointsAndAnyCoordinates) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        w->functions.set_color(w, color_white);
        std::vector<std::array<float, 3>> points(5000);
        // The points run through 25 rows of 200, from y = 100 to 148. Point 4840 is (50, 148), in
        // the last row, so finding it white shows that the end of a long line isn't lost.
        for (int i = 0; i < 5000; ++i)
            points[i] = {float(i % 200 + 10), float(i / 200 * 2 + 100), 0};
        const auto *const line = reinterpret_cast<const float_point *>(points.data());
        // At 4 bytes a point this comes to 18 million bytes. All points but the last are at (10,
        // 90), so only the very last segment can be seen at (100, 90). It appears only if the
        // final part of the split line still starts from the point before it.
        std::vector<std::array<float, 3>> many(4'500'000, {10, 90, 0}); // more than a request of X holds
        many.back() = {200, 90, 0};
        w->functions.put_polyline(w, reinterpret_cast<const float_point *>(many.data()), static_cast<int>(many.size()));
        expect_colors(toolkit, {{100, 90, color_white}});
        w->functions.put_polyline(w, line, 5000);
        w->functions.draw_filled_poly(w, line, 5000, color_highlight, color_white);
        expect_colors(toolkit, {{50, 148, color_white}});

        // X has 16 bits for a coordinate, and NaN has no whole number at all. The huge one must be
        // limited so that the line still runs to the right through x = 300, and the line without
        // proper ends must merely do no harm.
        const float_point huge = {1e30F, 80, 0}, none = {std::nanf(""), -1e30F, 0}, inside = {10, 80, 0};
        w->functions.putlin(w, inside, huge);
        w->functions.putlin(w, none, none);
        expect_colors(toolkit, {{300, 80, color_white}});
    });
}

// On the screen: the contents that the server keeps of the window are no proof of it.
TEST(Drawing, ShowsBoxesWithACornerFarAway) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const w = toolkit.base;
        const window_info &info = *w->device;
        // Translates the place into the root window's coordinates and reads the screen there.
        // XGetImage waits for its answer on the connection that also draws, so earlier requests
        // are done by then.
        const auto seen_at = [&](int x, int y) {
            Window child;
            const Window root = DefaultRootWindow(info.display);
            XTranslateCoordinates(info.display, info.window, root, x, y, &x, &y, &child);
            XImage *const image = XGetImage(info.display, root, x, y, 1, 1, AllPlanes, ZPixmap);
            const unsigned long pixel = XGetPixel(image, 0, 0);
            XDestroyImage(image);
            return pixel;
        };
        const unsigned long white = x_get_cache_color_index(info.resources, color_white);
        // 40000 is more than the 32767 that a coordinate of X can hold. Wrapped round, it would
        // turn negative and put the corner on the wrong side.
        const float_point near = {20, 20, 0}, far_away = {40000, 40000, 0};
        // A filled box is given by its lower left and upper right corners. With y running down,
        // the lower one has the larger y.
        const float_point lower_left = {near[0], far_away[1], 0}, upper_right = {far_away[0], near[1], 0};
        w->functions.set_color(w, color_white);
        w->functions.draw_box(w, near, far_away);
        // The outline has its left edge at column 20 and leaves (40, 40) open. That place turns
        // white only with the filled box.
        EXPECT_EQ(seen_at(20, 40), white);
        EXPECT_NE(seen_at(40, 40), white);
        set_color(color_white);
        w->functions.draw_filled_box(w, lower_left, upper_right);
        EXPECT_EQ(seen_at(40, 40), white);
    });
}

TEST(Drawing, GivesBackThePictureThatWasRead) {
    for (const screen_size &server : servers)
        on_toolkit(server, [](started_toolkit &toolkit) {
            graph_window *const w = toolkit.base;
            const float_point a = {10, 50, 0}, b = {40, 20, 0};
            set_color(color_highlight);
            w->functions.draw_filled_box(w, a, b);
            kovimage picture = {};
            // Rows count from the bottom here and both ends are included: columns 5 to 104 are
            // 100, and rows height - 61 to height - 1 are the 61 at the top of the window.
            const int height = w->device->height, area[] = {5, height - 61, 104, height - 1};
            EXPECT_EQ(w->functions.window_bitmap_read(w, area, &picture), 0);
            EXPECT_EQ(picture.color_count, 2);
            EXPECT_EQ(picture.width * picture.height, 100 * 61);
            // The place is the picture's lower left corner. Column 105 instead of 5 and a row 100
            // lower move everything by 100 to the right and down, so the box from (10, 20) to (40,
            // 50) comes to (110, 120) to (140, 150).
            EXPECT_EQ(w->functions.window_bitmap_write(w, &picture, 105, height - 161, nullptr), 0);
            expect_colors(toolkit,
                          {{110, 120, color_highlight}, {141, 120, color_background}, {140, 150, color_highlight}});
            // A place far outside the window isn't an error: nothing is seen of the picture and
            // the answer is still 0.
            EXPECT_EQ(w->functions.window_bitmap_write(w, &picture, 30000, 0, nullptr), 0);
            release_kovimage(&picture);
        });
}

TEST(Drawing, RefusesPicturesThatNoMemoryHolds) {
    for (const screen_size &server : servers)
        on_toolkit(server, [](started_toolkit &toolkit) {
            constexpr int refused = 100;
            graph_window *const w = toolkit.base;
            window_info &info = *w->device;
            // The device's own size is set along with the window's, as no event is handled here
            // that could tell it.
            info.width = info.height = 30000;
            XResizeWindow(info.display, info.window, info.width, info.height);
            kovimage picture = {};
            // Without an area the whole window is read, here 900 million pixels, which must be
            // refused before memory is asked for in vain.
            EXPECT_EQ(w->functions.window_bitmap_read(w, nullptr, &picture), refused);
            // 0 to 1999 are 2000 columns and rows, so 4 million values are expected, including
            // those for pixels that aren't on the screen.
            const int area[] = {0, 0, 1999, 1999}; // mostly off the screen
            EXPECT_EQ(w->functions.window_bitmap_read(w, area, &picture), 0);
            EXPECT_EQ(picture.data_count, 4'000'000);
            release_kovimage(&picture);
        });
}

TEST(Drawing, ShowsPicturesByTheirColours) {
    const auto work = [](started_toolkit &toolkit) {
        std::vector<std::uint8_t> pixels(100 * 100, 0); // white from the middle on
        std::fill(pixels.begin() + 50 * 100, pixels.end(), 1);
        image picture = {};
        picture.rows = picture.columns = 100;
        picture.pixels_8 = pixels.data();
        const int colors[] = {color_background, color_white};
        // The pixels 0 and 1 are places in this table, which turns them into logical colours. The
        // call makes room and returns where to write, and the array has to be freed after the
        // picture's last use.
        std::copy_n(colors, 2, xar_alloc_or_extend(&picture.translation, 2, 2));
        // The offset is the picture's pixel that comes to the area's first corner. Its pixel (0,
        // 0) therefore falls on (-20 - 30, 10 - 20) = (-50, -10). Row 50, the first white one,
        // comes to 40, the last row to 89 and the last column to 49. The area's end at 5000 must
        // not make anything be read past the picture.
        const int area[] = {-20, 10, 60, 5000}, offset[] = {30, 20};
        toolkit.base->functions.put_image_to_window(toolkit.base, &picture, area, offset);
        expect_colors(toolkit, {{0, 39, color_background},
                                {0, 40, color_white},
                                {49, 89, color_white},
                                {50, 50, color_background},
                                {0, 90, color_background}});
        xar_free(&picture.translation);
    };
    for (const screen_size &server : servers)
        on_each_toolkit(server, work);
}
