#include "graphics/text/strokes/fonts.h"

#include "base/text_conversions.h"
#include "graphics/stroke_text.h"
#include "graphics/text/font_files.h"
#include "support/captured_output.h"
#include "support/source_path.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <random>

static bool is_sound(const std::string &bytes) {
    bool incompatible;
    return decode_font_file(bytes, &incompatible) != nullptr;
}

TEST(FontFiles, MeasuresThatLeaveTheGridAreRefused) {
    EXPECT_TRUE(is_sound(font_file{.cell_width = 63, .spacing = 17, .largest_width = 63}.bytes()));
    for (const font_file &damaged : {
             font_file{.cell_width = 64, .largest_width = 64},
             font_file{.cell_width = 63, .spacing = 18, .largest_width = 63},
             font_file{.cell_width = 37},
             font_file{.codeset = 5},
             font_file{.glyphs = {{{76, 9}, {6, 39}}}},
         })
        EXPECT_FALSE(is_sound(damaged.bytes()));
}

TEST(FontFiles, AHeaderTellsTheMachine) {
    const std::string text = "! FONT FILE VERSION NO 1", font = font_file().bytes();
    const std::string fits{0, 0, 0, 19, 0, 0, 0, 0}, differs{0, 0, 0, 18, 0, 0, 0, 0};
    EXPECT_TRUE(is_sound(text + '\0' + fits + font));
    bool incompatible = false;
    EXPECT_FALSE(decode_font_file(text + '\0' + differs + font, &incompatible));
    EXPECT_TRUE(incompatible);
    EXPECT_FALSE(decode_font_file(text + std::string(60, 'x') + '\0' + fits + font, &incompatible));
    EXPECT_TRUE(incompatible);
}

// Or else a small file would keep the program busy for minutes.
TEST(FontFiles, CharactersThatLieInEachOtherAreRefused) {
    constexpr int count = 500;
    font_file file{.glyphs = {count, font_glyph{{1, 9}, {1, 39}}}};
    file.glyphs[0] = font_glyph(2 * count, {1, 9, true}); // strokes of one point, which draw nothing
    std::string font = file.bytes();
    constexpr std::size_t proportional = 13, first_offset = 4 * count;
    font[proportional] = 0;
    EXPECT_TRUE(is_sound(font));
    for (int i = 0; i < count; ++i) {
        const int offset = 19 + 2 * i;
        font[font.size() - first_offset + 4 * i + 2] = static_cast<char>(offset >> 8);
        font[font.size() - first_offset + 4 * i + 3] = static_cast<char>(offset);
    }
    EXPECT_FALSE(is_sound(font));
}

TEST(FontFiles, DamagedFilesDoNoHarm) {
    std::string font;
    std::ifstream file(source_path("share/sun4_solaris/text/usascii/latin.fnt"), std::ios::binary);
    font.assign(std::istreambuf_iterator<char>(file), {});
    ASSERT_TRUE(is_sound(font));
    for (std::size_t length = 0; length < font.size(); length += 7)
        EXPECT_FALSE(is_sound(font.substr(0, length)));
    std::mt19937 random(1);
    for (int i = 0; i < 2000; ++i) {
        std::string damaged = font;
        for (int k = 0; k < 3; ++k)
            damaged[random() % (i % 2 ? 30 : font.size())] = static_cast<char>(random());
        is_sound(damaged);
    }
}

TEST(Fonts, TheInstalledOneHasAllCharacters) {
    look_for_fonts_in(source_path("share"));
    ASSERT_EQ(load_std_fonts(), 0);
    const stroke_font &font = font_in_slot(0);
    for (int code = 32; code < 127; ++code) {
        EXPECT_TRUE(font.codesets[0]->find(code)) << code;
        EXPECT_TRUE(font.codesets[symbol_codeset]->find(code)) << code;
    }
    for (int code = 160; code < 256; ++code)
        EXPECT_TRUE(font.codesets[2]->find(code)) << code;
}

namespace {

// Fonts of the current directory.
class OwnFonts : public testing::Test {
protected:
    OwnFonts() {
        look_for_fonts_in(directory.path);
        write_file("latin.fnt", font_file().bytes());
        write_file("more.fnt", font_file{.codeset = 2}.bytes());
        write_file("font.ndx", "LATIN\n");
        write_file("extra.ndx", "more\n");
        write_file("twice.ndx", "more\nmore\n");
        write_file("missing.ndx", "more\nnowhere\n");
    }
    ~OwnFonts() override {
        printed_by(load_std_fonts);
        look_for_fonts_in(source_path("share"));
    }

    temporary_directory directory;
};

} // namespace

TEST_F(OwnFonts, AnIndexThatFailsLeavesNothingBehind) {
    ASSERT_EQ(load_std_fonts(), 0);
    EXPECT_THAT(printed_by([] { EXPECT_EQ(kov_load_font(L"twice.ndx"), font_file_invalid); }),
                testing::HasSubstr("attempting to overwrite codeset 2.\nError loading font file more\n"));
    printed_by([] { EXPECT_EQ(kov_load_font(L"missing.ndx"), font_file_not_found); });
    EXPECT_EQ(kov_load_font(L"absent.ndx"), font_not_found);
    int free_slots;
    EXPECT_EQ(inquire_loaded_fonts(&free_slots).size(), 1u);
    EXPECT_FALSE(font_in_slot(1).codesets[2]);

    EXPECT_EQ(kov_load_font(L"extra.ndx"), 0);
    EXPECT_EQ(font_in_slot(1).codesets[0], font_in_slot(0).codesets[0]) << "letters come from the default font";
}

TEST_F(OwnFonts, WhoseNamesAreTooLongTakeNoRoom) {
    ASSERT_EQ(load_std_fonts(), 0);
    const std::string name(90, 'x');
    write_file((name + ".ndx").c_str(), "more\n");
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(kov_load_aux_font(to_wide(name.c_str()).c_str(), 1), font_not_found);
    EXPECT_EQ(kov_load_font(L"extra.ndx"), 0);
}

TEST_F(OwnFonts, TheDefaultFontNeedsLetters) {
    write_file("font.ndx", "more\n");
    EXPECT_EQ(printed_by([] { EXPECT_EQ(load_std_fonts(), -1); }),
              "Error: default font codeset 0 not found in font.ndx\n");
    std::filesystem::remove("font.ndx");
    EXPECT_EQ(printed_by([] { EXPECT_EQ(load_std_fonts(), -1); }), "Error loading my font file font.ndx\n");
}

// In a directory where others leave things, the installed fonts count all the same.
TEST(Fonts, DamagedOnesInTheCurrentDirectoryArePassedOver) {
    look_for_fonts_in(source_path("share"));
    const temporary_directory here;
    write_file("latin.fnt", "no font");
    printed_by([] { EXPECT_EQ(load_std_fonts(), 0); });
    write_file("font.ndx", "nowhere\n");
    printed_by([] { EXPECT_EQ(load_std_fonts(), 0); });
    EXPECT_TRUE(font_in_slot(0).codesets[0]->find('A'));
}

TEST_F(OwnFonts, ReferencesCanMeanAnotherFont) {
    ASSERT_EQ(load_std_fonts(), 0);
    const int own = next_font_ref_id();
    EXPECT_EQ(own, default_font_reference + 1);
    EXPECT_EQ(kov_load_aux_font(L"EXTRA", own), 0);
    int slot;
    get_actual_font_id(own, &slot);
    EXPECT_EQ(slot, 1);
    EXPECT_NE(kov_load_aux_font(L"absent", own), 0);
    get_actual_font_id(own, &slot);
    EXPECT_EQ(slot, 0) << "without the font, its texts appear in the default one";
    EXPECT_EQ(release_font_ref_id(L"font.ndx", own), 0);
    get_actual_font_id(own, &slot);
    EXPECT_EQ(slot, 0);
}
