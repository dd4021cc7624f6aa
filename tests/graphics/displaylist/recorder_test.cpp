// What the drawing calls leave in the list that is recorded.
#include "graphics/displaylist/recorder.h"

#include "graphics/displaylist/line_buffers.h"
#include "graphics/displaylist/polyline_optimiser.h"
#include "graphics/displaylist/recorder_state.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/listed_tokens.h"
#include "graphics/tessellation.h"
#include "graphics/toolkit_windows.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <mutex>
#include <numbers>
#include <string>
#include <vector>

namespace {

class DisplayListRecorder : public ToolkitWindows {
protected:
    graph_window *window;
    disp_list list{};

    DisplayListRecorder() : window((use_device(), get_current_window_address())) {
        static std::once_flag started;
        std::call_once(started, kov_init_trig_tables);
        invalidate_gc_attributes();
        set_text_color(2);
        draw_mode(draw_modes::copy);
        kov_set_disp_mode(0);
        kov_set_line_width(0);
        set_line_type(0);
        init_dl_list(&list, 0, dl_complete, -1, dl_block_size);
    }
    ~DisplayListRecorder() override {
        set_overlap_checking(0);
        set_optimize_multi_lines(0);
        set_current_disp_list(nullptr);
        release_disp_list(&list);
    }

    // Without the attributes that every list begins with.
    std::string record(auto draw, int sorted = 0) {
        set_color(2);
        restart_dl_list(&list);
        recording_dl_set();
        set_current_disp_list(&list);
        dl_flush_context();
        const int before = set_sorted_recording(sorted);
        draw();
        recording_dl_unset();
        set_sorted_recording(before);
        set_current_disp_list(nullptr);
        EXPECT_EQ(list.state, dl_complete);
        const std::string all = list_tokens(&list);
        EXPECT_TRUE(all.starts_with(usual_attributes)) << all;
        return all.substr(usual_attributes.size());
    }

    void line(double x1, double y1, double x2, double y2) {
        const vector from = {x1, y1, 0}, to = {x2, y2, 0};
        putlin(window, from, to);
    }
    void box(double x1, double y1, double x2, double y2) {
        const vector from = {x1, y1, 0}, to = {x2, y2, 0};
        draw_box(window, from, to);
    }

    const dl_token *first_token_of(int kind) {
        const dl_token *token = first_token(&list);
        while (token->kind && token->kind != kind)
            token = token->next;
        return token;
    }

private:
    const std::string usual_attributes =
        "draw mode 1\ncolor 2\ntext color 2\nline style 0\ndisplay mode 0\nline width 0\n";
};

TEST_F(DisplayListRecorder, WritesAttributesThatAreUsed) {
    EXPECT_EQ(record([this] {
                  line(0, 0, 1, 1);
                  set_color(5);
                  set_color(7);
                  line(1, 1, 2, 3);
                  kov_set_line_width(1e-10);
                  line(2, 3, 4, 4);
                  set_text_color(5);
                  line(4, 4, 5, 5);
                  set_color(5);
              }),
              "lines 0,0 1,1\n"
              "color 7\n"
              "lines 1,1 2,3 2,3 4,4\n"
              "text color 5\n"
              "lines 4,4 5,5\n");
}

TEST_F(DisplayListRecorder, GathersLinesOfSeveralViewsWhereTheyWereDrawn) {
    EXPECT_EQ(record([this] {
                  const matrix4 moved = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 100, 200, 0, 1};
                  line(0, 0, 1, 1);
                  {
                      const pushed_view_matrix view(window, moved);
                      line(0, 0, 1, 1);
                      constexpr vector ends[] = {{2, 2, 0}, {3, 3, 0}};
                      put_polyline(window, ends, 2);
                      line(4, 4, 5, 5);
                  }
                  line(6, 6, 7, 7);
              }),
              "lines 0,0 1,1 100,200 101,201 102,202 103,203 104,204 105,205 6,6 7,7\n");
}

TEST_F(DisplayListRecorder, GathersMovesAndDraws) {
    constexpr vector corners[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
    const struct {
        const char *name, *points, *recorded; // m: move, d: draw
    } cases[] = {
        {"moves alone", "mm", ""},
        {"one line", "mmd", "lines 10,0 10,10\n"},
        {"a polyline", "mddd", "polylines 0,0 10,0 10,10 0,10\n"},
        {"a line and its continuation", "mdmd", "lines 0,0 10,0 10,10 0,10\n"},
    };
    for (const auto &[name, points, recorded] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(record([=] {
                      for (const vector *at = corners; const char step : std::string_view(points))
                          (step == 'm' ? g_move : g_draw)(*at++);
                  }),
                  recorded);
    }
}

TEST_F(DisplayListRecorder, KeepsEveryPointOfLongLines) {
    constexpr int count = 1000;
    std::vector<std::array<double, 3>> zigzag;
    for (int i = 0; i < count; ++i)
        zigzag.push_back({double(i), i % 2 * 50.0, 0});
    const auto *const points = reinterpret_cast<const vector *>(zigzag.data());
    for (const bool step_by_step : {false, true}) {
        SCOPED_TRACE(step_by_step);
        record([&] {
            if (!step_by_step) return put_polyline(window, points, count);
            for (int i = 0; i < count; ++i)
                (i ? g_draw : g_move)(points[i]);
        });
        int lines = 0;
        float last = 0;
        for (const dl_token *token = first_token(&list); token->kind; token = token->next) {
            if (token->kind != dl_multi_polyline) continue;
            const auto &data = *token->data<dl_multi_polyline_data>();
            ASSERT_EQ(data.polyline_count, 1);
            EXPECT_EQ(data.points()[0][0], last);
            last = data.points()[token->count - 1][0];
            lines += token->count - 1;
        }
        EXPECT_EQ(lines, count - 1);
    }
}

TEST_F(DisplayListRecorder, LeavesOutWhatIsDrawnInAPause) {
    const std::string recorded = record([this] {
        line(0, 0, 1, 1);
        const int state = disp_list_pause_record_(&list);
        line(5, 5, 6, 6);
        disp_list_resume_record_(&list, state);
        line(2, 2, 3, 3);
    });
    EXPECT_THAT(recorded, testing::HasSubstr("lines 0,0 1,1\n"));
    EXPECT_THAT(recorded, testing::HasSubstr("lines 2,2 3,3\n"));
    EXPECT_THAT(recorded, testing::Not(testing::HasSubstr("5,5")));
}

TEST_F(DisplayListRecorder, SortsLinesByTheirAttributes) {
    EXPECT_EQ(record(
                  [this] {
                      for (int i = 0; i < 4; ++i) {
                          set_color(i % 2 ? 5 : 7);
                          line(i, 0, i, 10);
                      }
                  },
                  1),
              "color 7\ntext color 2\nline style 0\nline width 0\ndisplay mode 0\nlines 0,0 0,10 2,0 2,10\n"
              "color 5\ntext color 2\nline style 0\nline width 0\ndisplay mode 0\nlines 1,0 1,10 3,0 3,10\n");
}

// They aren't sorted, but have to look as they were drawn.
TEST_F(DisplayListRecorder, GivesOtherItemsTheirAttributesBesideSortedLines) {
    EXPECT_EQ(record(
                  [this] {
                      set_color(7);
                      line(0, 0, 0, 10);
                      set_color(5);
                      box(1, 1, 2, 2);
                      box(3, 3, 4, 4);
                      constexpr vector center = {9, 9, 0};
                      set_color(6);
                      putcirc(window, center, 5, center_mark::none);
                  },
                  1),
              "color 5\nbox 1,1 2,2\nbox 3,3 4,4\ncolor 6\narc 9,9 radius 5\n"
              "color 7\ntext color 2\nline style 0\nline width 0\ndisplay mode 0\nlines 0,0 0,10\n");
}

TEST_F(DisplayListRecorder, LeavesLinesFromBeforeSortingAsTheyWere) {
    EXPECT_EQ(record([this] {
                  set_color(5);
                  line(0, 0, 1, 1);
                  set_sorted_recording(1);
                  set_color(7);
                  line(2, 2, 3, 3);
                  set_sorted_recording(0);
              }),
              "color 5\nlines 0,0 1,1\n"
              "color 7\ntext color 2\nline style 0\nline width 0\ndisplay mode 0\nlines 2,2 3,3\n");
}

TEST_F(DisplayListRecorder, MergesLinesThatOverlap) {
    set_overlap_checking(1);
    EXPECT_EQ(record([this] {
                  line(0, 0, 10, 0);
                  line(0, 5, 10, 5);
                  line(30, 0, 20, 0);
                  line(10, 0, 15, 0);
                  line(5, 5, 8, 5);
              }),
              "lines 0,0 15,0 20,0 30,0 0,5 10,5\n");
    EXPECT_EQ(record([this] { // lines that are far apart in the order join when what lies between them comes
                  line(0, 0, 10, 0);
                  line(20, 0, 30, 0);
                  line(40, 0, 50, 0);
                  line(5, 0, 45, 0);
              }),
              "lines 0,0 50,0\n");
}

TEST_F(DisplayListRecorder, MergesOnlyLinesOfOneColor) {
    set_overlap_checking(1);
    for (const int sorted : {0, 1}) {
        const std::string recorded = record(
            [this] {
                set_color(5);
                line(0, 0, 10, 0);
                set_color(7);
                line(5, 0, 15, 0);
            },
            sorted);
        SCOPED_TRACE(recorded);
        const std::size_t first = recorded.find("color 5"), second = recorded.find("color 7");
        EXPECT_LT(first, recorded.find("lines 0,0 10,0"));
        EXPECT_LT(recorded.find("lines 0,0 10,0"), second);
        EXPECT_LT(second, recorded.find("lines 5,0 15,0"));
    }
}

// What is drawn twice in this mode is as before, so both have to be there.
TEST_F(DisplayListRecorder, KeepsAllLinesThatInvert) {
    constexpr vector corners[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}};
    const auto draw_twice = [&] {
        for (const int mode : {draw_modes::invert, draw_modes::copy}) {
            draw_mode(mode);
            put_polyline(window, corners, 3);
            put_polyline(window, corners, 3);
        }
    };
    const std::string one = " 0,0 10,0 10,10";
    EXPECT_EQ(record(draw_twice),
              "draw mode 0\npolylines" + one + " and" + one + "\ndraw mode 1\npolylines" + one + "\n");
}

std::vector<std::array<double, 3>> circle(int count, double end, double step_ratio = 1) {
    std::vector<std::array<double, 3>> points;
    for (int i = 0; i < count; ++i) {
        const double angle = end * std::pow(double(i) / (count - 1), step_ratio);
        points.push_back({100 + 50 * std::cos(angle), 100 + 50 * std::sin(angle), 0});
    }
    return points;
}

TEST_F(DisplayListRecorder, MakesPolylinesSmaller) {
    using points = std::vector<std::array<double, 3>>;
    constexpr double full = 2 * std::numbers::pi;
    const struct {
        const char *name;
        points line;
        const char *recorded; // null: as it is
    } cases[] = {
        {"a point", {{3, 3, 0}, {3, 3, 0}, {3, 3, 0}}, "polylines 3,3 3,3\n"},
        {"a rising line", {{0, 0, 0}, {1, 1, 0}, {2, 2, 0}, {8, 8, 0}}, "polylines 0,0 8,8\n"},
        {"an upright line", {{5, 9, 0}, {5, 1, 0}, {5, 4, 0}}, "polylines 5,1 5,9\n"},
        {"a falling line", {{0, 8, 0}, {4, 4, 0}, {8, 0, 0}}, nullptr},
        {"a circle in steps of 5 degrees", circle(73, full), "arc 100,100 radius 50\n"},
        {"a circle in steps of 30 degrees", circle(13, full), nullptr},
        {"uneven steps", circle(40, 1.5, 3), nullptr},
    };
    for (const auto &[name, line, recorded] : cases) {
        SCOPED_TRACE(name);
        const std::string found = record([&] {
            put_polyline(window, reinterpret_cast<const vector *>(line.data()), static_cast<int>(line.size()));
        });
        if (recorded)
            EXPECT_EQ(found, recorded);
        else
            EXPECT_EQ(first_token_of(dl_multi_polyline)->count, static_cast<int>(line.size()));
    }
}

// Arcs run counter-clockwise, whichever way the points do.
TEST_F(DisplayListRecorder, MakesArcsOfPolylines) {
    for (const bool backwards : {false, true}) {
        auto line = circle(20, 1.5);
        if (backwards) std::ranges::reverse(line);
        record([&] { put_polyline(window, reinterpret_cast<const vector *>(line.data()), 20); });
        const float_arc &arc = *first_token_of(dl_putarc)->data<float_arc>();
        EXPECT_NEAR(arc.start_angle, 0, 1e-4);
        EXPECT_NEAR(arc.end_angle, 1.5, 1e-4);
        EXPECT_NEAR(arc.end_direction[1], std::sin(1.5), 1e-4);
    }
}

TEST_F(DisplayListRecorder, JoinsLinesThatContinueEachOther) {
    const auto draw = [this] {
        line(0, 0, 10, 0);
        line(10, 0, 10, 10);
        line(50, 50, 60, 60);
    };
    EXPECT_EQ(record(draw), "lines 0,0 10,0 10,0 10,10 50,50 60,60\n");
    set_optimize_multi_lines(1);
    EXPECT_EQ(record(draw), "polylines 0,0 10,0 10,10\nlines 50,50 60,60\n");
}

// Every line has to be there, however often the buffers were full.
TEST_F(DisplayListRecorder, KeepsManyLinesWhileItJoinsThem) {
    set_optimize_multi_lines(1);
    constexpr int count = 1000;
    record([this] {
        for (int i = 0; i < count; ++i)
            line(i, i % 3, i + (i % 5 ? 1 : 0.5), (i + 1) % 3);
    });
    int lines = 0;
    for (const dl_token *token = first_token(&list); token->kind; token = token->next) {
        if (token->kind == dl_multi_line) lines += token->count / 2;
        if (token->kind == dl_multi_polyline)
            lines += token->count - token->data<dl_multi_polyline_data>()->polyline_count;
    }
    EXPECT_EQ(lines, count);
}

TEST_F(DisplayListRecorder, ClearsTheLinesBeforeABoxAlone) {
    constexpr vector lower = {0, 0, 0}, upper = {9, 9, 0};
    EXPECT_EQ(record([&] {
                  line(1, 1, 2, 2);
                  clear_block(window, lower, upper);
                  line(3, 3, 4, 4);
              }),
              "lines 1,1 2,2\n"
              "cleared box 0,0 9,9\n"
              "lines 3,3 4,4\n");
}

TEST_F(DisplayListRecorder, LeavesOutWhatIsNowhere) {
    constexpr double infinite = std::numeric_limits<double>::infinity();
    for (const double nowhere : {infinite, -infinite, std::nan(""), 1e300})
        for (const auto &set : {set_optimize_multi_lines, set_overlap_checking}) {
            SCOPED_TRACE(nowhere);
            set(1);
            const std::string recorded = record([=, this] {
                const vector points[] = {{0, 0, 0}, {10, 0, 0}, {nowhere, 0, 0}, {20, 20, 0}};
                line(0, 0, 10, 0);
                line(5, 0, nowhere, 0);
                put_polyline(window, points, 4);
                put_multi_line_(window, points + 1, points + 2, 2);
                g_move(points[0]);
                for (const vector &point : points)
                    g_draw(point);
                box(1, 1, nowhere, 2);
                putcirc(window, points[0], nowhere, center_mark::none);
                putcirc(window, points[2], 5, center_mark::none);
                draw_filled_circle(window, points[2], 5, 1);
            });
            set(0);
            EXPECT_NE(recorded.find("lines 0,0 10,0"), std::string::npos) << recorded;
            for (int axis = 0; axis < 3; ++axis) {
                EXPECT_GE(list.box[axis], 0) << recorded;
                EXPECT_LE(list.box[axis + 3], 20);
            }
        }
}

TEST_F(DisplayListRecorder, ForgetsAWindowThatGoes) {
    kov_window *const other = make_window();
    enter_window(other);
    record([&] { line(0, 0, 1, 1); });
    kov_rid_edit_window(other->drawing);
    EXPECT_EQ(get_dl_recording_window(), nullptr);
    const int before = put_use_display_list_flag(0);
    set_current_disp_list(&list);
    put_use_display_list_flag(before);
}

TEST_F(DisplayListRecorder, TakesWhatIsPlayedFromAShadedBlock) {
    int triangles;
    shaded_block block{.first = 3, .second = 4, .place = {}, .box = {}, .triangles = &triangles};
    block.place[9] = 2.5;
    record([&] { kov_dl_record_item(window, dl_triangle_block, &block); });
    const auto &data = *list.last_token->data<dl_triangle_block_data>();
    EXPECT_EQ(data.matrix[9], 2.5f);
    EXPECT_EQ(data.second_word, 4);
    EXPECT_EQ(data.triangles, &triangles);
}

} // namespace
