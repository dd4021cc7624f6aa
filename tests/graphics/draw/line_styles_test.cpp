/*
 * Checks how line styles are kept in a table, broken into dashes, turned into sixteen-bit patterns
 * and stored in files. The fixture loads the standard styles before each test, and tests then add
 * or change styles under reference ids such as 30. For dashes, a style looked up by id goes to
 * vectorize_line_pattern, whose start and end points are compared as pairs of x values. The table
 * and the place where the last dash ended outlive a call, so the order of calls within a test
 * matters.
 */
#include "graphics/draw/styles/dashing.h"
#include "graphics/draw/styles/line_style_files.h"
#include "graphics/draw/styles/line_styles.h"

#include "base/growable_array.h"
#include "graphics/toolkit_windows.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>
#include <random>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class LineStyles : public ToolkitWindows {
protected:
    LineStyles() { kov_load_std_linestyles(); }

    // Where the dashes of a horizontal line begin and end.
    static std::vector<std::pair<double, double>> dashes(int style, double length, double scale = 1, double from = 0) {
        const vector points[] = {{from, 5, 0}, {from + length, 5, 0}};
        vector *starts = nullptr, *ends = nullptr;
        int count = 0;
        std::vector<std::pair<double, double>> found;
        // A zero return leaves the list empty, so an expected pairs{} stands for a line that got
        // no dashes. Rounding to six decimals lets sums such as 11.4 + 11.4 be compared exactly.
        if (vectorize_line_pattern(points, 2, nullptr, get_linestyle_structure(style), scale, 0.5, &starts, &ends,
                                   &count))
            for (int i = 0; i < count; i++)
                found.emplace_back(std::round(starts[i][0] * 1e6) / 1e6, std::round(ends[i][0] * 1e6) / 1e6);
        xar_free(&starts);
        xar_free(&ends);
        return found;
    }
    using pairs = std::vector<std::pair<double, double>>;
};

TEST_F(LineStyles, AreFoundByIdAndByName) {
    EXPECT_EQ(get_linestyle_structure(SOLIDFONT), get_linestyle_structure(user_solid_line));
    EXPECT_EQ(get_linestyle_structure(11), nullptr);
    int slot;
    ASSERT_EQ(linestyle_is_loaded(L"dotfont", &slot), 1);
    EXPECT_EQ(slot, DOTFONT);
    line_style_info info;
    ASSERT_EQ(get_line_style_info(SOLIDFONT, &info), 1);
    EXPECT_STREQ(info.definition, L"SOLID LINE");
    EXPECT_STREQ(info.apply_scale, L"FALSE");
}

TEST_F(LineStyles, AreMadeOncePerName) {
    const double five[] = {5, 5};
    EXPECT_EQ(kov_create_line_style(30, L"FIVE", on_off_dashes, 0, 2, five, 0, 0, 0), 30);
    // The structure's own id is its slot, 20, the first one free after the standard styles; 30 is
    // the reference id that leads to it.
    EXPECT_EQ(get_linestyle_structure(30)->id, 20);
    // The name is known already apart from its case, so the id of the first style comes back, not
    // 31.
    EXPECT_EQ(kov_create_line_style(31, L"five", on_off_dashes, 0, 2, five, 0, 0, 0), 30);
    const line_style_changes none;
    EXPECT_EQ(kov_modify_line_style(30, 32, L"COPY", none), 32);
    // Stretching the pattern of 5 + 5 to 40 makes the copy's dashes 20 each. The original must
    // still read 5, so the array may not be scaled in place.
    kov_modify_line_style_length(32, 40);
    EXPECT_EQ(get_linestyle_structure(30)->dashes[0], 5) << "the copy shares the dashes";
    clear_all_ref_ids();
    EXPECT_EQ(get_linestyle_structure(30), nullptr);
    EXPECT_EQ(get_next_linestyle_table_slot(), 20);
}

TEST_F(LineStyles, StayApartWhateverTheirNames) {
    const double five[] = {5, 5}, nine[] = {9, 9};
    // The names agree in 40 characters and differ only in the 41st, so a comparison that stopped
    // early would take the second style for the first and return 30.
    const std::wstring name(40, L'N');
    ASSERT_EQ(kov_create_line_style(30, (name + L"1").c_str(), on_off_dashes, 0, 2, five, 0, 0, 0), 30);
    ASSERT_EQ(kov_create_line_style(31, (name + L"2").c_str(), on_off_dashes, 0, 2, nine, 0, 0, 0), 31);
    EXPECT_EQ(get_linestyle_structure(30)->dashes[0], 5);
    EXPECT_EQ(get_linestyle_structure(31)->dashes[0], 9);

    const line_style_changes changes = {.dashes = nine};
    // The name belongs to a standard style, so that style's id comes back and neither style gets
    // the dashes of 9.
    EXPECT_EQ(kov_modify_line_style(30, 30, L"DashFont", changes), DASHFONT); // whose name it is
    EXPECT_EQ(get_linestyle_structure(30)->dashes[0], 5);
    EXPECT_EQ(get_linestyle_structure(DASHFONT)->dashes[0], 11.4);
    EXPECT_EQ(kov_modify_line_style(30, 30, L"OWN", changes), 30);
    EXPECT_EQ(linestyle_ref_id_from_name(L"OWN"), 30);
}

TEST_F(LineStyles, AreRefusedWhenTheyMakeNoSense) {
    // It really has 17 entries, so the case with that count is refused for the count and not for
    // what the array holds.
    const double good[17] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1}, zero[] = {1, 0};
    const double not_a_number[] = {1, std::nan("")};
    const struct {
        int definition;
        double offset;
        int count;
        const double *dashes;
    } cases[] = {{on_off_dashes, 0, 17, good}, {on_off_dashes, 0, 2, zero},    {on_off_dashes, -1, 2, good},
                 {solid_line, 0, 2, good},     {on_off_dashes, 0, 0, good},    {7, 0, 2, good},
                 {on_off_dashes, 0, -1, good}, {on_off_dashes, 0, 2, nullptr}, {on_off_dashes, 0, 2, not_a_number}};
    // A refusal returns 20 instead of the requested 30, and the check after the loop shows that no
    // half-made style keeps the name.
    for (const auto &bad : cases)
        EXPECT_EQ(kov_create_line_style(30, L"BAD", bad.definition, bad.offset, bad.count, bad.dashes, 0, 0, 0), 20);
    EXPECT_EQ(linestyle_is_loaded(L"BAD", nullptr), 0);
}

TEST_F(LineStyles, CanBeLengthenedAndRestored) {
    EXPECT_EQ(kov_modify_line_style_length(DASHFONT, 45.6), 0);
    EXPECT_DOUBLE_EQ(get_linestyle_structure(DASHFONT)->dashes[0], 22.8);
    EXPECT_EQ(kov_modify_line_style_length(DASHFONT, 0), 100);
    EXPECT_EQ(kov_modify_line_style_length(99, 5), 4);
    EXPECT_EQ(kov_restore_line_style_lengths(), 0);
    EXPECT_DOUBLE_EQ(get_linestyle_structure(DASHFONT)->dashes[1], 11.4);
}

TEST_F(LineStyles, BreakLinesIntoDashes) {
    EXPECT_EQ(dashes(DASHFONT, 45.6), (pairs{{0, 11.4}, {22.8, 34.2}}));
    // This style puts half a dash at either end and a whole one between: 5 + 10 + 10 + 10 + 5 =
    // 40, where the second and fourth are gaps.
    EXPECT_EQ(dashes(DASHFONT_S_S, 40), (pairs{{0, 5}, {15, 25}, {35, 40}}));
    EXPECT_EQ(dashes(CTRLFONT_S_L, 15), pairs{});
    EXPECT_EQ(dashes(DOTFONT, 100, 0.1), pairs{});
    EXPECT_EQ(dashes(DASHFONT, 1e-6), pairs{});
    EXPECT_EQ(dashes(DASHFONT, 1e12), pairs{});
    EXPECT_EQ(dashes(DASHFONT, std::nan("")), pairs{});
    EXPECT_EQ(dashes(SOLIDFONT, 100), pairs{});
}

TEST_F(LineStyles, GoOnWithADashWhereTheLastLineEnded) {
    dashes(DASHFONT, 5);
    // The line before used 5 units of the first dash. This one starts where that ended, so 6.4
    // units of dash remain, then the gap runs to 22.8.
    EXPECT_EQ(dashes(DASHFONT, 20, 1, 5), (pairs{{5, 11.4}, {22.8, 25}}));
    // The last line ended at 25, not at 300, so the pattern begins anew. Its second dash would
    // start at 322.8, past the end at 320.
    EXPECT_EQ(dashes(DASHFONT, 20, 1, 300), (pairs{{300, 311.4}}));

    dashes(DASHFONT_S_S, 40); // ends with a whole dash
    EXPECT_EQ(dashes(DASHFONT_S_S, 40, 1, 40), (pairs{{40, 45}, {55, 65}, {75, 80}}));
}

// Adaptive styles begin and end as they say, whatever the length and the corners of a line.
TEST_F(LineStyles, FillLinesOfAnyLengthToTheirEnds) {
    std::mt19937 random(3);
    for (int i = 0; i < 2000; i++) {
        const int style = CTRLFONT_S_L + static_cast<int>(random() % 6);
        vector points[5] = {};
        // Each step moves x and y by -20 to 19.96. A remainder of 500 gives 500 / 25.0 - 20 = 0,
        // so neighbouring points may coincide.
        for (int k = 1; k < 5; k++)
            for (int axis = 0; axis < 2; axis++)
                points[k][axis] = points[k - 1][axis] + static_cast<int>(random() % 1000) / 25.0 - 20;
        vector *starts = nullptr, *ends = nullptr;
        int count = 0;
        const linestyle *const found = get_linestyle_structure(style);
        if (vectorize_line_pattern(points, 5, nullptr, found, 1, 0.5, &starts, &ends, &count)) {
            ASSERT_GT(count, 0);
            EXPECT_NEAR(starts[0][0], points[0][0], 1e-6) << found->name;
            // Only a mask with all bits set is held to reach the last point as well; for other
            // styles just the beginning is checked.
            const bool has_both_ends = found->adaptive_mask == -1;
            if (has_both_ends) {
                EXPECT_NEAR(ends[count - 1][0], points[4][0], 1e-6) << i << ' ' << style;
                EXPECT_NEAR(ends[count - 1][1], points[4][1], 1e-6);
            }
        }
        xar_free(&starts);
        xar_free(&ends);
    }
}

TEST_F(LineStyles, KeepTheirDashesWhenTheMaskNamesNone) {
    const double five[] = {5, 5};
    // Mask 4 is bit 2, but the pattern has only entries 0 and 1. With nothing to stretch, the
    // dashes stay 5 long and the line's end at 23 cuts the third.
    ASSERT_EQ(kov_create_line_style(30, L"STIFF", on_off_dashes, 0, 2, five, 0, 4, 0), 30);
    EXPECT_EQ(dashes(30, 23), (pairs{{0, 5}, {10, 15}, {20, 23}}));
}

TEST_F(LineStyles, LeaveLinesWholeThatWouldHaveTooManyDashes) {
    const double long_gap[] = {5, 1e6};
    // Offsets 1 and 4 enclose 3 units, so a line of 9e5 would repeat them 300000 times, although
    // the whole pattern is longer than the line.
    ASSERT_EQ(kov_create_line_style(30, L"GAP", on_off_dashes, 1, 2, long_gap, 0, 2, 4), 30);
    EXPECT_EQ(dashes(30, 9e5), pairs{}) << "only the 3 units between the offsets are repeated";
}

TEST_F(LineStyles, LeaveLinesWholeWhenTheirPatternNeverEnds) {
    const double endless[] = {5, std::numeric_limits<double>::infinity()};
    ASSERT_EQ(kov_create_line_style(30, L"ENDLESS", on_off_dashes, 1, 2, endless, 0, -1, 4), 30);
    const vector points[] = {{0, 0, 0}, {50, 0, 0}};
    vector *starts = nullptr, *ends = nullptr;
    int count;
    // Creation accepts an infinite gap, so the refusal has to come here. The return value is
    // checked directly because dashes() cannot tell a refusal from a count of zero.
    EXPECT_EQ(vectorize_line_pattern(points, 2, nullptr, get_linestyle_structure(30), 1, 0.5, &starts, &ends, &count),
              0);
}

TEST_F(LineStyles, BecomeSixteenBits) {
    int bits, factor;
    ASSERT_EQ(find_line_pattern(get_linestyle_structure(DASHFONT), &bits, &factor), 0);
    // The bits of 0x5555 alternate between on and off, each standing for 11 units, close to the
    // 11.4 of the style. 0x1111 is one bit on and three off.
    EXPECT_EQ(bits, 0x5555);
    EXPECT_EQ(factor, 11);
    ASSERT_EQ(find_line_pattern(get_linestyle_structure(DOTFONT), &bits, &factor), 0);
    EXPECT_EQ(bits, 0x1111);
    EXPECT_EQ(factor, 1);
    EXPECT_EQ(find_line_pattern(nullptr, &bits, &factor), 24);
    linestyle too_long = *get_linestyle_structure(DASHFONT);
    too_long.dash_count = 17;
    EXPECT_EQ(find_line_pattern(&too_long, &bits, &factor), 91);
}

class LineStyleFiles : public LineStyles {
protected:
    temporary_directory directory;
};

TEST_F(LineStyleFiles, HoldAStyleThatCanBeLoadedAgain) {
    const double pattern[] = {7, 2.5, 1, 2.5};
    kov_create_line_style(40, L"Säge", on_off_dashes, 1, 4, pattern, 1, 5, 2);
    EXPECT_EQ(kov_store_line_style(40, nullptr, nullptr), 0);
    clear_all_ref_ids();
    ASSERT_STREQ(kov_load_linestyle(nullptr, L"Säge"), L"Säge");
    ASSERT_EQ(assign_line_style_ref_id(L"Säge", 40), 0);
    const linestyle *const loaded = get_linestyle_structure(40);
    EXPECT_THAT(std::vector(loaded->dashes, loaded->dashes + 4), ElementsAre(7, 2.5, 1, 2.5));
    EXPECT_EQ(loaded->dash_offset, 1);
    EXPECT_EQ(loaded->adaptive_mask, 5);
    EXPECT_EQ(loaded->apply_scale, 1);
    // With the file gone, a second load can succeed only from the table.
    for (const auto &entry : std::filesystem::directory_iterator(directory.path))
        std::filesystem::remove(entry);
    EXPECT_STREQ(kov_load_linestyle(nullptr, L"Säge"), L"Säge"); // from memory
}

TEST_F(LineStyleFiles, AreRefusedWithAMessage) {
    kov_store_line_style(DOTFONT, nullptr, L"MYDOT");
    EXPECT_THAT(printed_by([] { EXPECT_EQ(kov_load_linestyle(nullptr, L"MYDOT"), nullptr); }), HasSubstr("MYDOT"));
    EXPECT_THAT(printed_by([] { EXPECT_EQ(kov_load_linestyle(nullptr, L"nowhere"), nullptr); }), HasSubstr("nowhere"));
    EXPECT_EQ(kov_store_line_style(77, nullptr, nullptr), 4);
}

TEST_F(LineStyleFiles, ChangeNothingWhenTheyAreDamaged) {
    const double pattern[] = {7, 2.5, 1, 2.5};
    kov_create_line_style(40, L"PLAIN", on_off_dashes, 1, 4, pattern, 1, 5, 2);
    kov_store_line_style(40, nullptr, nullptr);
    clear_all_ref_ids();
    std::filesystem::path file;
    for (const auto &entry : std::filesystem::directory_iterator(directory.path))
        file = entry.path();
    std::ifstream in(file);
    const std::string good((std::istreambuf_iterator<char>(in)), {});
    std::mt19937 random(5);
    printed_by([&] {
        for (int i = 0; i < 300; i++) {
            std::string bad = good;
            for (int k = 0; k < 3; k++)
                bad[random() % bad.size()] = static_cast<char>(random() % 256);
            if (i % 5 == 0) bad.resize(random() % bad.size());
            // The unnamed stream closes at the end of this statement, so the file is complete
            // before it is loaded.
            std::ofstream(file) << bad;
            // Damage may still leave a file that loads. Its style must then have a positive first
            // length, and is cleared so that the next round reads the file and not the table.
            if (kov_load_linestyle(nullptr, L"PLAIN")) {
                int slot;
                ASSERT_EQ(is_linestyle_file_loaded(L"PLAIN", &slot), 1);
                ASSERT_GT(get_linestyle_in_slot(slot)->segments->length, 0);
                clear_all_ref_ids();
            }
            // A refused file must not leave a slot taken either.
            ASSERT_EQ(get_next_linestyle_table_slot(), 20);
        }
    });
}

} // namespace
