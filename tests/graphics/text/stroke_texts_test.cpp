#include "base/growable_array.h"
#include "graphics/colours.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/picture_device.h"
#include "graphics/text/font_files.h"
#include "graphics/text/strokes/capture.h"
#include "graphics/text/strokes/conversions.h"
#include "graphics/text/strokes/defaults.h"
#include "graphics/text/strokes/drawing.h"
#include "graphics/text/strokes/fonts.h"
#include "graphics/text/strokes/layout.h"
#include "graphics/text/strokes/measures.h"
#include "graphics/text/strokes/parameters.h"
#include "graphics/toolkit_windows.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"
#include "support/captured_output.h"
#include "support/source_path.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <cmath>

namespace {

constexpr vector origin{100, 200, 0};

// A window whose pixels are its world units, and texts that have the height that they name.
class StrokeTexts : public ToolkitWindows {
protected:
    StrokeTexts() {
        copy_matrix4(nullptr, window.pan_zoom_pixel);
        window.occupant_type = 0;
        load_fonts();
        bound::scale_text_hgt.rebind(+[](double height, double *out, int) {
            *out = height;
            return 0;
        });
    }
    ~StrokeTexts() override {
        for (const char *name : {"scale_text_hgt", "kovintf_line_array_f", "kovintf_filled_poly"})
            kov_rebind(name, nullptr);
    }
    void load_fonts() {
        look_for_fonts_in(source_path("share"));
        ASSERT_EQ(load_std_fonts(), 0);
        set_default_text_params(&window);
    }

    static text make_text(const wchar_t *characters, double height = 20) {
        text record;
        init_text_(nullptr, ent_text, 1, characters, 0, origin, 0, &record, nullptr, -1);
        record.height = height;
        return record;
    }

    graph_window &window = *get_current_window_address();
};

std::vector<std::array<double, 2>> points_of(text *record) {
    std::vector<std::array<double, 2>> all;
    text_strokes characters = nullptr;
    EXPECT_EQ(get_text_strokes(record, &characters), 0);
    for (vector **strokes : xar_elements(characters))
        for (vector *points : xar_elements(strokes))
            for (const vector &p : xar_elements(points))
                all.push_back({p[0], p[1]});
    free_text_strokes(&characters, 1);
    return all;
}

// How far a point lies to the left of the line from a to b.
double left_of(const vector a, const vector b, const std::array<double, 2> &p) {
    const double x = b[0] - a[0], y = b[1] - a[1];
    return (x * (p[1] - a[1]) - y * (p[0] - a[0])) / std::hypot(x, y);
}

} // namespace

TEST_F(StrokeTexts, LieInTheirBoxesHoweverTheyAreTurned) {
    const wchar_t *texts[] = {L"Plain (text) jg", L"\u00C5ngstr\u00F6m \u00E7", L"\1d\2 20 \1+\2 0.1"};
    for (const wchar_t *characters : texts)
        for (const double rotation : {0.0, 30.0, 90.0, 135.0, 180.0, 250.0})
            for (const double slant : {0.0, 20.0, -20.0})
                for (const unsigned flags : {0u, static_cast<unsigned>(text_mirrored)}) {
                    text record = make_text(characters);
                    record.rotation_angle = rotation;
                    record.slant_angle = slant;
                    record.flags = flags;
                    const stroke_text_entry &layout = *check_set_stroke_text_params(&record, 0, 1);
                    for (const auto &point : points_of(&record))
                        for (int i = 0; i < 4; ++i)
                            ASSERT_GT(left_of(layout.corners[i], layout.corners[(i + 1) % 4], point), -1e-6)
                                << rotation << " " << slant << " " << flags;
                }
}

TEST_F(StrokeTexts, LeanTheOtherWayInTheMirror) {
    text record = make_text(L"Plain");
    record.slant_angle = 20;
    const auto plain = points_of(&record);
    record.flags = text_mirrored;
    const auto mirrored = points_of(&record);
    ASSERT_EQ(plain.size(), mirrored.size());
    for (std::size_t i = 0; i < plain.size(); ++i) {
        ASSERT_NEAR(plain[i][0] + mirrored[i][0], plain[0][0] + mirrored[0][0], 1e-3);
        ASSERT_NEAR(plain[i][1], mirrored[i][1], 1e-3);
    }
}

// The space behind the last character belongs to the next text, not to the box.
TEST_F(StrokeTexts, EndWithTheirLastCharacter) {
    text record = make_text(L"A");
    const auto space = [&record] {
        const stroke_text_entry &layout = *check_set_stroke_text_params(&record, 0, 1);
        return layout.end[0] - layout.baseline[1][0];
    };
    const double usual = space();
    EXPECT_GT(usual, 0);
    record.width_factor = 1.6;
    EXPECT_NEAR(space(), 2 * usual, 1e-9);
}

TEST_F(StrokeTexts, LeaveRecordsAndAttributesAsTheyWere) {
    text record = make_text(L"A", text_value_unset);
    kov_set_line_width(3);
    stroke_text_entity(&record, text_drawing::normal);
    EXPECT_EQ(kov_set_line_width(0), 3);
    text_entity_params(&record);
    for (const double value : {record.height, record.thickness, record.width_factor})
        EXPECT_EQ(value, text_value_unset);
}

TEST_F(StrokeTexts, MeasureWhatTheirHeightAndWidthSay) {
    text record = make_text(L"HH", 30);
    double height, width;
    stroke_text_height_and_width(&record, &height, &width);
    EXPECT_NEAR(height, 30, 1e-9) << "capitals are as high as their text";
    EXPECT_NEAR(text_entity_params(&record).cap_height, 30, 1e-9);
    const double length = get_text_entity_length(&record);
    record.width_factor = 1.6;
    EXPECT_NEAR(get_text_entity_length(&record), 2 * length, 1e-9) << "twice the usual width";
    record.rotation_angle = 77;
    EXPECT_NEAR(get_text_entity_length(&record), 2 * length, 1e-9);

    text unknown = make_text(L"\x4E00", 30);
    EXPECT_TRUE(points_of(&unknown).empty());
    EXPECT_NEAR(get_text_entity_length(&unknown), 28, 1e-9) << "a cell and its spacing";
    EXPECT_FALSE(text_entity_font_fully_defined(&unknown));
    EXPECT_TRUE(text_entity_font_fully_defined(&record));
}

TEST_F(StrokeTexts, KeepTheirLayoutsUntilSomethingChanges) {
    text record = make_text(L"kept", 20);
    const stroke_text_entry first = *check_set_stroke_text_params(&record, 0, 1);
    record.position[0] += 50;
    const stroke_text_entry moved = *check_set_stroke_text_params(&record, 0, 1);
    EXPECT_EQ(moved.key, first.key);
    EXPECT_DOUBLE_EQ(moved.corners[2][0], first.corners[2][0] + 50);

    set_def_text_width_factor(1.6); // which this text doesn't name
    EXPECT_NEAR(check_set_stroke_text_params(&record, 0, 1)->end[0] - 150, 2 * (first.end[0] - 100), 1e-9);
    record.text[0] = L'w';
    EXPECT_NE(check_set_stroke_text_params(&record, 0, 1)->key, first.key);
}

// A text that has no A takes that of the window's font.
TEST_F(StrokeTexts, AreLaidOutAnewWhenOnlyTheWindowChanges) {
    const temporary_directory directory;
    write_file("own.fnt", font_file{.first = 'B'}.bytes());
    write_file("wide.fnt", font_file{.glyphs = {{{1, 9}, {60, 39}}}, .cell_width = 60, .largest_width = 60}.bytes());
    write_file("own.ndx", "own\n");
    write_file("wide.ndx", "wide\n");
    ASSERT_EQ(kov_load_aux_font(L"own", 1), 0);
    ASSERT_EQ(kov_load_aux_font(L"wide", 2), 0);
    text record = make_text(L"A");
    record.font_id = 1;
    const auto length = [&record] { return check_set_stroke_text_params(&record, 0, 1)->end[0] - origin[0]; };
    const double usual = length();
    set_def_text_font(2);
    EXPECT_NE(length(), usual);

    record.flags = text_zoom_invariant;
    const double in_base_window = length();
    window.pan_zoom[0] = window.pan_zoom[5] = window.pan_zoom[10] = 4;
    dl_update_stroke_text_tables(&window, zoom_mode::normal);
    EXPECT_NEAR(length(), in_base_window, 1e-9);
    dl_update_stroke_text_tables(&window, zoom_mode::ignored);
    EXPECT_NEAR(length(), 4 * in_base_window, 1e-9);
}

TEST_F(StrokeTexts, ClearWhereTheyAreDrawn) {
    use_device();
    set_default_text_params(&window);
    picture_device device(&window);
    set_text_color(color_highlight);
    set_color(color_highlight);
    text record = make_text(L"HHH", 40);
    stroke_text_entity(&record, text_drawing::normal);
    device.take();
    const vector left = {100, 215, 0}, right = {200, 215, 0};
    putlin(&window, left, right);
    const int line = device.shown().count();
    EXPECT_GT(line, 0);
    record.position[0] += 300; // its strokes are known, and only move
    stroke_text_entity(&record, text_drawing::normal);
    int left_of_line = 0;
    for (int y = 0; y < device.shown().height; y++)
        for (int x = 0; x < device.shown().width / 4; x++)
            left_of_line += device.shown().at(x, y) != color_background;
    EXPECT_EQ(left_of_line, line);
}

TEST_F(StrokeTexts, ClearTheSamePlaceWhileLinesKeepTheirSize) {
    use_device();
    set_default_text_params(&window);
    picture_device device(&window);
    window_zoom(2);
    update_window_zoom_params(&window);
    text record = make_text(L"HHH", 40);
    constexpr vector place = {500, 400, 0}, reference = {600, 500, 0}, left = {450, 410, 0}, right = {700, 410, 0};
    std::copy_n(place, 3, record.position);
    picture pictures[2];
    for (const int mode : {int{zoom_mode::normal}, int{zoom_mode::converts_points}}) {
        putlin(&window, left, right);
        kov_set_invariance_ref_point(reference);
        kov_set_invariance(mode);
        stroke_text_entity(&record, text_drawing::normal);
        kov_set_invariance(zoom_mode::normal);
        kov_set_invariance_ref_point(nullptr);
        pictures[mode != zoom_mode::normal] = device.take();
    }
    EXPECT_GT(pictures[0].count(), 0);
    EXPECT_EQ(pictures[0], pictures[1]);
}

TEST_F(StrokeTexts, KeepTheirSizeInModels) {
    const double height = get_string_height();
    set_current_text_window({.window = &window, .scale = 1, .zoom_scale = 4, .keeps_size = true});
    default_stroke_params().style.keeps_size = true;
    build_stroke_tables(&default_stroke_params());
    EXPECT_NEAR(get_string_height(), height / 4, 1e-9)
        << "four times as large on the screen, so a quarter in the model";
}

// Two texts of equal size then look the same.
TEST_F(StrokeTexts, AreDrawnAsTheirBoxesWhereTheyAreTooSmall) {
    use_device();
    copy_matrix4(nullptr, window.pan_zoom_pixel);
    update_stroke_text_tables(&window);
    picture_device device(&window);
    set_text_color(2);
    invalidate_gc_attributes();
    const auto draw = [&](const wchar_t *characters) {
        text record = make_text(characters);
        stroke_text_entity(&record, text_drawing::normal);
        return device.take();
    };
    EXPECT_NE(draw(L"HE"), draw(L"EH"));
    window.pan_zoom_pixel[0] = window.pan_zoom_pixel[5] = 0.1;
    update_stroke_text_tables(&window);
    const picture small = draw(L"HE");
    EXPECT_GT(small.count(), 0);
    EXPECT_EQ(draw(L"EH"), small);
}

TEST_F(StrokeTexts, CountTheirTopFromTheDeepestBaselineOnRequest) {
    const temporary_directory directory;
    std::string symbols = font_file{.codeset = symbol_codeset}.bytes();
    constexpr std::size_t baseline = 8, top_margin = 11;
    symbols[baseline] = 15;
    symbols[top_margin] = 0;
    write_file("latin.fnt", font_file().bytes());
    write_file("symbols.fnt", symbols);
    write_file("font.ndx", "latin\nsymbols\n");
    ASSERT_EQ(load_std_fonts(), 0);
    set_default_text_params(&window);
    text record = make_text(L"\1A\2A");
    const double usual = text_entity_params(&record).box_height;
    record.flags = text_top_line_deepest;
    EXPECT_LT(text_entity_params(&record).box_height, usual);
}

TEST_F(StrokeTexts, PlayedWithoutZoomLeaveTheZoomToOthers) {
    EXPECT_EQ(dl_stroke_string(origin, L"A", text_drawing::normal, 0, 1), 0);
    EXPECT_FALSE(current_text_window().ignores_zoom);
}

TEST_F(StrokeTexts, DefaultsRefuseWhatCantBeRead) {
    assign_font_ref_id(L"font.ndx", 7);
    set_def_text_font(7);
    EXPECT_EQ(get_def_text_font(), default_font_reference) << "that is the same font";
    const double height = get_def_text_height();
    EXPECT_EQ(set_def_text_height(0), height);
    EXPECT_EQ(set_def_text_height(-3), height);
    EXPECT_EQ(get_def_text_height(), height);
    EXPECT_EQ(set_def_text_width_factor(8), 0.8);
    EXPECT_EQ(set_def_text_width_factor(8.0001), 8);
    EXPECT_EQ(set_def_text_slant_angle(61), 0);
    EXPECT_EQ(set_def_text_slant_angle(-75), 0);
    EXPECT_EQ(get_def_text_slant_angle(), -75);
    EXPECT_EQ(reset_text_params(&window.text_parameters), 1);
    EXPECT_EQ(reset_text_params(&window.text_parameters), 0);
}

// Exports get what otherwise goes to the device.
static std::vector<std::vector<std::array<float, 2>>> exported_lines;
static std::vector<int> exported_areas;

static void export_texts() {
    exported_lines.clear();
    exported_areas.clear();
    set_def_text_intf_mode(103);
    bound::kovintf_line_array_f.rebind(+[](const float(*points)[3], const int *counts, int polylines) {
        for (int i = 0; i < polylines; points += counts[i++]) {
            exported_lines.emplace_back();
            for (int k = 0; k < counts[i]; ++k)
                exported_lines.back().push_back({points[k][0], points[k][1]});
        }
        return 0;
    });
    bound::kovintf_filled_poly.rebind(+[](const vector *, int count) {
        exported_areas.push_back(count);
        return 0;
    });
}

TEST_F(StrokeTexts, LongStrokesAreDrawnInPieces) {
    const temporary_directory directory;
    font_glyph zigzag;
    for (int i = 0; i < 450; ++i)
        zigzag.push_back({i % 30, i % 2 ? 10 : 30});
    write_file("latin.fnt", font_file{.glyphs = {zigzag}}.bytes());
    write_file("font.ndx", "latin\n");
    ASSERT_EQ(load_std_fonts(), 0);
    set_default_text_params(&window);
    export_texts();
    EXPECT_EQ(stroke_string(origin, L"A", text_drawing::normal, 0), 0);

    std::size_t lines = 0;
    for (std::size_t i = 0; i < exported_lines.size(); ++i) {
        lines += exported_lines[i].size() - 1;
        if (i == 0) continue;
        EXPECT_EQ(exported_lines[i].front(), exported_lines[i - 1].back());
    }
    EXPECT_EQ(lines, 449u);
    EXPECT_EQ(exported_lines.size(), 3u);
}

TEST_F(StrokeTexts, ClosedStrokesOfFilledFontsAreAreas) {
    const temporary_directory directory;
    const font_glyph square{{5, 9}, {20, 9}, {20, 30}, {5, 9, true}, {0, 9}, {20, 9}};
    font_glyph large{{0, 9}};
    for (int i = 0; i < 50; ++i)
        large.push_back({1 + i % 30, 10 + i % 20});
    large.push_back({0, 9});
    write_file("latin.fnt", font_file{.glyphs = {square, large}, .filled = 1}.bytes());
    write_file("font.ndx", "latin\n");
    ASSERT_EQ(load_std_fonts(), 0);
    set_default_text_params(&window);
    export_texts();
    stroke_string(origin, L"AB", text_drawing::normal, 0);
    EXPECT_THAT(exported_areas, testing::ElementsAre(4)) << "areas of 50 points and more are left out";
    EXPECT_EQ(exported_lines.size(), 1u) << "what doesn't close is a line";
}

TEST_F(StrokeTexts, TakeFromTheDefaultFontOnlyCodesBeyondTheirOwn) {
    const temporary_directory directory;
    const font_glyph upright{{6, 9}, {6, 39}}, corner{{6, 9}, {6, 39}, {20, 39}};
    write_file("latin.fnt", font_file{.glyphs = {corner, corner, corner}}.bytes());
    write_file("holes.fnt", font_file{.glyphs = {upright, {}}}.bytes());
    write_file("font.ndx", "latin\n");
    write_file("holes.ndx", "holes\n");
    ASSERT_EQ(load_std_fonts(), 0);
    text record = make_text(L"ABC");
    record.font_id = next_font_ref_id();
    ASSERT_EQ(kov_load_aux_font(L"holes", record.font_id), 0);
    EXPECT_EQ(points_of(&record).size(), upright.size() + corner.size()) << "it has no B";
}

TEST_F(StrokeTexts, AreCollectedInPlaceOfBeingDrawn) {
    export_texts();
    set_text_capture(1);
    xdisplay_string(origin, L"string", text_drawing::normal);
    text record = make_text(L"entity", text_value_unset);
    entity other = {};
    record.next = record.prev = &other;
    bound::scale_text_hgt.rebind(nullptr);
    EXPECT_EQ(capture_text(&record, text_drawing::erase), 1);
    set_text_capture(0);
    EXPECT_EQ(capture_text(&record, text_drawing::erase), 0);

    EXPECT_TRUE(exported_lines.empty());
    ASSERT_EQ(get_captured_text().size(), 2u);
    EXPECT_STREQ(get_captured_text()[0].record.text, L"string");
    EXPECT_EQ(get_captured_text()[1].record.height, 1) << "nobody says what an unset height means";
    EXPECT_EQ(get_captured_text()[1].how, text_drawing::erase);
    EXPECT_EQ(get_captured_text()[1].record.next, nullptr) << "it stands in no list";
    clear_captured_text();
}

TEST_F(StrokeTexts, BecomeRecordsForApplicationsAndBack) {
    const std::wstring letters(text_longest + 20, L'x');
    text record = make_text(letters.c_str(), 12);
    record.flags = text_underlined | text_mirrored;
    record.rotation_angle = 45;
    kov_text converted;
    text_to_kov_text(&window, &record, &converted);
    EXPECT_EQ(std::wcslen(converted.text), static_cast<std::size_t>(text_longest));
    EXPECT_EQ(converted.height, 12);
    EXPECT_EQ(converted.width_factor, 0.8) << "that of the window";
    EXPECT_LT(converted.underline_start[1], origin[1]) << "below the baseline";

    text back;
    kov_text_to_text(&window, &converted, &back);
    EXPECT_EQ(back.height, 12);
    EXPECT_EQ(back.flags, record.flags);
    EXPECT_STREQ(back.text, record.text);

    record.height = text_default_height;
    text_to_kov_text(&window, &record, &converted);
    EXPECT_EQ(converted.height, get_string_height());

    wchar_t with_symbol[8] = L"AB";
    EXPECT_STREQ(attach_spec_chars(with_symbol, L'A'), L"AB\1A\2");
    EXPECT_STREQ(attach_spec_chars(with_symbol, L'A'), L"AB\1A\2") << "no room for another one";
}

TEST_F(StrokeTexts, AreDrawnIntoTheWindowThatIsRedrawnAlsoWhenItsBundleIsTheCurrentOne) {
    static const graph_window *drawn_in;
    graph_window *const current = drawing_window(occupy_window(make_window(), 3, L"a"));
    graph_window *const other = drawing_window(occupy_window(make_window(), 3, L"a"));
    merge_kov_window_bundles();
    enter_window(current);
    set_refresh_func(refresh_other, [](const refresh_target &target) {
        enter_window(drawing_window(target.window));
        drawn_in = current_text_window().window;
        return 0;
    });
    refresh_window(other, 2);
    set_refresh_func(refresh_other, [](const refresh_target &) { return 0; });
    EXPECT_EQ(drawn_in, other);
    EXPECT_EQ(current_text_window().window, current);
}
