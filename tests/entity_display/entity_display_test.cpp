#include "entity_display/entity_display.h"

#include "base/growable_array.h"
#include "entity_display/dimension_arrows.h"
#include "entity_display/marks_and_axes.h"
#include "entity_display/picture_display.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/entity_style.h"
#include "geometry/records/entity_types.h"
#include "geometry/sample_entities.h"
#include "graphics/colours.h"
#include "graphics/device_path.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/line_styles.h"
#include "graphics/picture_device.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "graphics/text/font_files.h"
#include "graphics/toolkit_windows.h"
#include "graphics/view_calls.h"
#include "support/source_path.h"

#include <mutex>

namespace {

class EntityDisplay : public ToolkitWindows {
protected:
    graph_window *window = (use_device(), get_current_window_address());
    picture_device device{window};
    matrix4 enlarged = {30, 0, 0, 0, 0, 30, 0, 0, 0, 0, 30, 0, 500, 400, 0, 1};
    const pushed_view_matrix in_view{window, enlarged};

    EntityDisplay() {
        static std::once_flag started;
        std::call_once(started, [] {
            kov_init_trig_tables();
            init_entity_display();
        });
        invalidate_gc_attributes();
        draw_mode(draw_modes::copy);
    }

    // The colour near a point of the model. Curves are drawn as finely as the model is exact.
    int color_at(const vector point) {
        constexpr int reach = 2;
        float_point pixel;
        map_point(window->combined, point, pixel);
        const int x = static_cast<int>(std::lround(pixel[0])), y = static_cast<int>(std::lround(pixel[1]));
        for (int dx = -reach; dx <= reach; ++dx)
            for (int dy = -reach; dy <= reach; ++dy)
                if (const auto color = device.shown().at(x + dx, y + dy); color != color_background)
                    return static_cast<int>(color);
        return color_background;
    }
};

int count_in_color(const picture &shown, int color) {
    return static_cast<int>(std::ranges::count(shown.pixels, color));
}

bool is_drawn(const entity *e) {
    return base_type(e) != ent_arrow && base_type(e) != ent_trf_arc;
}

TEST_F(EntityDisplay, DrawsCurvesWhereTheyAre) {
    for (const sample_entity &sample : sample_entities()) {
        if (!is_drawn(sample.curve.get())) continue;
        SCOPED_TRACE(sample.name);
        device.take();
        display_entity(sample.curve.get(), display_flags::normal);
        for (double t = 0; t <= 1; t += 1 / 64.) {
            const evaluated at = eval(sample.curve.get(), t);
            ASSERT_NE(color_at(at.point), color_background) << t;
        }
    }
}

TEST_F(EntityDisplay, DrawsNothingOfACurveWithoutPoints) {
    const owned_entity<spline> empty(alloc_spline());
    display_entity(empty.get(), display_flags::normal);
    EXPECT_EQ(device.take().count(), 0);
    constexpr vector from = {0, 0, 0}, to = {5, 0, 0};
    g_move(from);
    g_draw(to);
    EXPECT_GT(device.take().count(), 100) << "the next line waits for its end";
}

TEST_F(EntityDisplay, RemovesWhatIsInvertedTwice) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        display_entity(sample.curve.get(), display_flags::background);
        EXPECT_EQ(device.shown().count() > 0, is_drawn(sample.curve.get()));
        display_entity(sample.curve.get(), display_flags::background);
        EXPECT_EQ(device.take().count(), 0);
    }
}

TEST_F(EntityDisplay, UsesTheLookOfAnEntityAndRestoresTheCurrentOne) {
    const owned<line_ent> line = make_line({0, 0}, {5, 0});
    set_entity_color(line.get(), 9);
    set_color(2);
    display_entity(line.get(), display_flags::normal);
    constexpr vector middle = {2.5, 0, 0};
    EXPECT_EQ(color_at(middle), 9);
    EXPECT_EQ(get_color(), 2);
    EXPECT_EQ(get_draw_mode(), draw_modes::copy);
}

TEST_F(EntityDisplay, ShowsTheFirstEntityInItsColour) {
    const owned<polygon_ent> area(make_entity<polygon_ent>(ent_polygon));
    xar_extend(&area->points, 3);
    put_3d_vector(5, 0, 0, area->points[1]);
    put_3d_vector(0, 5, 0, area->points[2]);
    for (const int color : {int{color_geometry}, 5}) { // the former without one of its own
        if (color != color_geometry) set_entity_color(area.get(), color);
        set_color(-1); // nobody has set one yet
        display_entity(area.get(), display_flags::normal);
        const picture shown = device.take();
        EXPECT_GT(shown.count(), 100);
        EXPECT_EQ(shown.count(), count_in_color(shown, color));
    }
}

TEST_F(EntityDisplay, ShowsHighlightedEntitiesInTheColourOfTheHighlight) {
    const owned<line_ent> line = make_line({0, 0}, {5, 0});
    set_entity_color(line.get(), 9);
    set_color(color_highlight);
    display_entity(line.get(), display_flags::normal);
    EXPECT_GT(count_in_color(device.shown(), color_highlight), 100);
    EXPECT_EQ(device.shown().count(), count_in_color(device.shown(), color_highlight));
}

TEST_F(EntityDisplay, ShowsCirclesInTiltedViewsAsTheyAreInSpace) {
    const matrix4 tilted = {30, 0, 0, 0, 0, 15, 26, 0, 0, -26, 15, 0, 500, 400, 0, 1};
    const pushed_view_matrix from_the_side(window, tilted);
    const owned<> flat = make_circle({0, 0}, 5);
    display_entity(flat.get(), display_flags::normal);
    for (double t = 0; t < 1; t += 1 / 64.)
        ASSERT_NE(color_at(eval(flat.get(), t).point), color_background) << t;
}

// Their lines have colours of their own; what is attached to them has its own as well, and so has what comes next.
TEST_F(EntityDisplay, DrawsDatumsAndAxesWithWhatIsAttached) {
    constexpr struct {
        int type, color; // negative until somebody has set one
    } cases[] = {{ent_layout_axis, color_geometry},
                 {ent_layout_datum, color_geometry},
                 {ent_layout_axis, -1},
                 {ent_layout_datum, -1}};
    for (const auto &[type, color] : cases) {
        const owned<datum_ent> datum(make_entity<datum_ent>(type));
        datum->line = make_line({0, 0}, {5, 0}).release();
        datum->attached = make_line({0, 3}, {5, 3}).release();
        set_color(color);
        display_entity(datum.get(), display_flags::normal);
        constexpr vector on_attached = {2.5, 3, 0};
        EXPECT_EQ(color_at(on_attached), color_geometry) << type;
        EXPECT_EQ(get_color(), color_geometry) << type;
        const picture shown = device.take();
        const int of_letters = count_in_color(shown, color_letter), attached = count_in_color(shown, color_geometry);
        EXPECT_EQ(of_letters > 100, type == ent_layout_datum) << type;
        EXPECT_GT(shown.count() - of_letters - attached, 50) << type;
    }
    constexpr vector from = {0, 0, 0}, to = {5, 0, 0};
    vector a, b, c, d;
    get_datum_ent_points(from, to, a, b, c, d);
    EXPECT_LT(a[1], 0); // one line at each side
    EXPECT_EQ(b[1], a[1]);
    EXPECT_EQ(c[1], -a[1]);
    EXPECT_EQ(d[1], c[1]);
}

TEST_F(EntityDisplay, LeavesTheDrawModeBehindACoordinateSystem) {
    const owned<csys_ent> csys(make_entity<csys_ent>(ent_csys));
    draw_csys(window, csys.get(), display_flags::background);
    EXPECT_GT(device.shown().count(), 0);
    EXPECT_EQ(get_draw_mode(), draw_modes::copy);
}

TEST_F(EntityDisplay, TakesTheLookOfAStyleAsFarAsItIsWanted) {
    for (int row = 0; row < get_style_map_count(); ++row) {
        line_style_row style;
        get_style_params_from_index(row, &style);
        set_color(color_white);
        set_line_type(SOLIDFONT);
        set_style_params(style.key, 0, 1);
        EXPECT_EQ(get_color(), color_white);
        EXPECT_EQ(get_line_type(), style.font == -1 ? int(SOLIDFONT) : style.font);
        set_style_params(style.key, 1, 0);
        EXPECT_EQ(get_color(), style.color == -1 ? int(color_white) : style.color);
    }
}

TEST_F(EntityDisplay, DrawsSketchedTextsInTheirFont) {
    look_for_fonts_in(source_path("share"));
    ASSERT_EQ(load_std_fonts(), 0);
    set_default_text_params(window);
    constexpr vector place = {1, 2, 0};
    text label;
    init_text_(nullptr, ent_text, 1, L"H", 0, place, 0, &label, nullptr, -1);
    label.height = 3;
    sketched_text sketch = {};
    sketch.type = ent_sketched_text;
    copy_vector(place, sketch.position);
    sketch.label = &label;
    wchar_t font_name[] = L"font";
    sketch.font_name = font_name;
    display_entity(&sketch, display_flags::normal);
    EXPECT_GT(device.take().count(), 50);
}

TEST_F(EntityDisplay, DrawsConstructionLinesAcrossTheWindow) {
    const owned<line_ent> line = make_line({0, 0}, {1, 0});
    line->type |= ent_construction;
    display_entity(line.get(), display_flags::normal);
    EXPECT_EQ(device.shown().count(), device.shown().width);
}

TEST_F(EntityDisplay, PlacesImagesBetweenTheirCorners) {
    const image shown{.rows = 20,
                      .columns = 30,
                      .bits_per_sample = 8,
                      .photometric = image_palette,
                      .gray_response = nullptr,
                      .color_response = nullptr,
                      .color_map = nullptr,
                      .pixels_8 = nullptr,
                      .pixels_32 = nullptr,
                      .translation = nullptr};
    const struct {
        int picture[4], area[4], offset[2];
    } cases[] = {
        {{10, 10, 100, 100}, {10, 10, 40, 30}, {0, 0}},
        {{10, 10, 20, 100}, {10, 10, 20, 30}, {0, 0}},
        {{-5, 10, 100, 100}, {0, 10, 25, 30}, {5, 0}},
        {{190, 90, 300, 300}, {190, 90, 200, 100}, {0, 0}},
    };
    const int window_box[] = {0, 0, 200, 100};
    for (const auto &[picture, area, offset] : cases) {
        const image_placement placed = place_image(shown, picture, window_box);
        EXPECT_THAT(placed.area, testing::ElementsAreArray(area));
        EXPECT_THAT(placed.offset, testing::ElementsAreArray(offset));
    }
    picture_ent without_image{};
    display_image_entity(&without_image);
}

TEST_F(EntityDisplay, PointsArrowsAlongDimensions) {
    constexpr vector point = {1, 1, 0}, direction = {2, 0, 0};
    arrow_head head;
    EXPECT_EQ(calc_arrow_pts(point, direction, 10, 4, &head, 1), 0);
    EXPECT_THAT(head.tip, testing::ElementsAre(530, 430, 0));
    EXPECT_THAT(head.wings[0], testing::ElementsAre(540, 432, 0));
    EXPECT_THAT(head.wings[1], testing::ElementsAre(540, 428, 0));
    constexpr vector nowhere = {0, 0, 0};
    EXPECT_NE(calc_arrow_pts(point, nowhere, 10, 4, &head, 1), 0);

    const owned<arc_z> arc = make_arc_z({0, 0}, 5, {1, 0}, {0, 0, 1}, 2);
    arrow_head heads[2];
    int count;
    EXPECT_EQ(calc_arc_arrow_points(arc.get(), 1, 1, 10, 4, heads, &count), 0);
    EXPECT_EQ(count, 2);
    EXPECT_NEAR(heads[0].tip[0], 650, 1e-9);
    EXPECT_GT(heads[0].wings[0][1], heads[0].tip[1]); // the arc goes up from there
}

TEST(AxisLabels, AreEitherLettersOrNumbers) {
    EXPECT_STREQ(get_axis_label(2, 1), L"3");
    EXPECT_STREQ(get_axis_label(0, 0), L"x");
    EXPECT_EQ(get_axis_label(0, -2), nullptr);
}

} // namespace
