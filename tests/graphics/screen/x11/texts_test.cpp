/*
 * Checks how texts are measured, drawn and converted on X, and how fonts are found, replaced and
 * chosen. Many cases run a function on a started test display, load fonts by name and compare the
 * results with the sizes in those names, such as 9 by 15 pixels for 9x15. Drawings are judged by
 * draw(), which turns a text into a count of set pixels for each column, so that two texts can be
 * compared or a range of columns summed. A missing font ends the program, so that case runs in a
 * process of its own.
 */
#include "graphics/screen/x11/started_display.h"

#include "files/messages/keyed_catalogue.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/menus.h"
#include "support/language_setting.h"
#include "support/source_path.h"

#include <algorithm>
#include <numeric>

namespace {

// Set in a character beside its letter, this bit picks the font at index 2 of a row: with 6x13 in
// that place, kana | L'A' is 6 pixels wide, while a plain L'A' takes 9 from index 0.
constexpr wchar_t kana = 0x10000000;

XFontStruct *font(Display *display, const char *name) {
    return x_load_font(display, name, "");
}

void load_messages() {
    setenv("LUMIDEX_DIRECTORY", source_path("share").c_str(), 1);
    Initialize_Toolkit_File_Man("lumidex", nullptr);
    Initialize_Utility_Msg_sys();
    msg_init(L"msgtxt.ndx");
}

// How many pixels of each column a text sets.
std::vector<int> draw(const started_display &x, font_row fonts, const wchar_t *text) {
    // This holds eight letters of 9 pixels. The baseline at 15 leaves a few rows for what hangs
    // below it.
    constexpr int width = 80, height = 20;
    // With a depth of 1 a pixel is either 0 or 1, so adding up the pixels of a column counts the
    // set ones.
    const Pixmap area = XCreatePixmap(x.display, x.root, width, height, 1);
    const GC gc = XCreateGC(x.display, area, 0, nullptr);
    // A new pixmap has undefined contents, so it has to be cleared before the text is drawn with
    // 1.
    XSetForeground(x.display, gc, 0);
    XFillRectangle(x.display, area, gc, 0, 0, width, height);
    XSetForeground(x.display, gc, 1);
    x_draw_string(x.display, area, gc, fonts, 0, 15, text);
    XImage *const image = XGetImage(x.display, area, 0, 0, width, height, 1, XYPixmap);
    std::vector<int> columns(width);
    for (int column = 0; column < width; ++column)
        for (int row = 0; row < height; ++row)
            columns[column] += static_cast<int>(XGetPixel(image, column, row));
    XDestroyImage(image);
    XFreePixmap(x.display, area);
    return columns;
}

} // namespace

TEST(Texts, HaveTheSizeOfTheirFonts) {
    for (const screen_size &server : {true_color_server, pseudo_color_server})
        on_started_display(server, [](const started_display &x) {
            x.load_fonts();
            double width, height;
            x11_get_text_outline(nullptr, L"Text", &width, &height);
            EXPECT_EQ(width, 4 * 9);
            EXPECT_EQ(height, 15);
            x11_get_text_outline(nullptr, L"", &width, &height);
            EXPECT_EQ(width, 0);
            // The next call takes the server's number for the font instead of the structure, and
            // must follow it rather than the text font: 4 * 6 = 24.
            const int small = static_cast<int>(font(x.display, "6x13")->fid);
            x11_get_text_outline_for_font(nullptr, small, L"Text", &width, &height);
            EXPECT_EQ(width, 4 * 6);
            EXPECT_EQ(height, 13);

            int character_width, character_height;
            x_get_font_params(text_font, 0, &character_width, &character_height, nullptr);
            EXPECT_EQ(character_width, 9);
            EXPECT_EQ(character_height, 15);
        });
}

TEST(Texts, ChangeTheFontWithTheCodeSet) {
    on_started_display(true_color_server, [](const started_display &x) {
        XFontStruct *const plain = font(x.display, "9x15"), *const narrow = font(x.display, "6x13");
        XFontStruct *const fonts[code_set_count] = {plain, plain, narrow, plain};
        const wchar_t text[] = {L'A', L'B', kana | L'A', kana | L'B', 0};
        int width, height;
        x_get_text_outline(fonts, text, &width, &height);
        EXPECT_EQ(width, 2 * 9 + 2 * 6);
        EXPECT_EQ(height, 15) << "that of the tallest";

        // The columns 0 to 17 belong to the two letters of 9 pixels, 18 to 29 to the two of 6.
        // From 30 on nothing may be set.
        const std::vector<int> drawn = draw(x, fonts, text), begin = draw(x, fonts, L"AB");
        EXPECT_TRUE(std::equal(begin.begin(), begin.begin() + 18, drawn.begin()));
        EXPECT_GT(std::accumulate(drawn.begin() + 18, drawn.begin() + 30, 0), 10) << "two letters behind them";
        EXPECT_EQ(std::accumulate(drawn.begin() + 30, drawn.end(), 0), 0);
    });
}

TEST(Texts, HaveFontsForAllLettersOfUnicode) {
    on_started_display(true_color_server, [](const started_display &x) {
        XFontStruct *const plain = font(x.display, "9x15");
        XFontStruct *const fonts[code_set_count] = {plain, plain, plain, plain};
        const language_setting plain_language("C");
        // Outside Unicode both foreign letters are drawn as question marks, so the two drawings
        // have to be the same.
        const std::vector<int> unknown = draw(x, fonts, L"A??");
        EXPECT_EQ(draw(x, fonts, L"A\u0159\u0119"), unknown);

        const language_setting unicode("C.UTF-8");
        // The middle letter differs from a plain r by its hook, so the drawing must match neither
        // the question marks nor "Are".
        const std::vector<int> czech = draw(x, fonts, L"A\u0159e"), plain_letters = draw(x, fonts, L"Are");
        EXPECT_NE(czech, unknown);
        EXPECT_NE(czech, plain_letters);
        // At 9 pixels a letter, 0 and 4 lie in the A (0 to 8), 19 and 23 in the e (18 to 26). The
        // letter that differs has 9 to 17.
        for (const int column : {0, 4, 19, 23}) // the letters beside it
            EXPECT_EQ(czech[column], plain_letters[column]) << column;
        // Japanese letters take 12 pixels instead of 9, so two make 24. The last text is 0xDC00
        // plus the byte 0xE9, which is no character of its own but still gets the width of one
        // letter.
        const struct {
            const wchar_t *text;
            int width;
        } cases[] = {
            {L"\u0159\u0436\u20AC", 3 * 9}, // a hook, Cyrillic, the euro
            {L"\u65E5\u672C", 2 * 12},      // Japanese
            {L"caf\u00E9", 4 * 9},
            {L"\xDCE9", 9}, // a byte that was no UTF-8
        };
        for (const auto &[text, expected] : cases) {
            int width, height;
            x_get_text_outline(fonts, text, &width, &height);
            EXPECT_EQ(width, expected);
            EXPECT_EQ(height, 15) << "as in all rows";
        }
    });
}

TEST(Texts, HideTheirChangesOfColour) {
    on_started_display(true_color_server, [](const started_display &x) {
        XFontStruct *const plain = font(x.display, "9x15");
        XFontStruct *const fonts[code_set_count] = {plain, plain, plain, plain};
        // The character 3 and the one behind it are no letters: the x must neither be drawn nor
        // move the B. In the next line nothing follows the 3, and the text has to end there all
        // the same.
        EXPECT_EQ(draw(x, fonts, L"A\3xB"), draw(x, fonts, L"AB"));
        EXPECT_EQ(draw(x, fonts, L"AB\3"), draw(x, fonts, L"AB"));
    });
}

TEST(Texts, ReachXInLatin1WhateverTheLocale) {
    EXPECT_EQ(x_latin_text(L"caf\u00E9 \u20AC"), "caf\xE9 ?");
    EXPECT_EQ(x_wide_text("caf\xE9"), L"caf\u00E9");
}

TEST(Texts, AreExchangedInUtf8WithTheLettersOfTheLanguage) {
    constexpr char all_letters[] = "caf\xC3\xA9 \xE2\x82\xAC";
    for (const char *lang : {"C", "C.UTF-8"}) {
        const language_setting language(lang);
        const bool has_all = language_is_unicode();
        // Latin-1 letters survive in both languages. The euro is not among them, so without
        // Unicode its three bytes become a single question mark.
        EXPECT_EQ(x_text_of_utf8(all_letters), has_all ? L"caf\u00E9 \u20AC" : L"caf\u00E9 ?");
        EXPECT_EQ(x_utf8_text(L"caf\u00E9 \u20AC"), has_all ? all_letters : "caf\xC3\xA9 ?");
    }
}

TEST(Fonts, AreLookedForUnderASecondName) {
    on_started_display(true_color_server, [](const started_display &x) {
        XFontStruct *const plain = font(x.display, "9x15");
        EXPECT_EQ(x_load_font(x.display, "", "9X15"), plain) << "loaded once, whatever the case";
        testing::internal::CaptureStdout();
        EXPECT_EQ(x_load_font(x.display, "no-such-font", "nor-this"), nullptr);
        EXPECT_EQ(testing::internal::GetCapturedStdout(),
                  "Unable to load font no-such-font or alternate font nor-this\n");
    });
}

TEST(Fonts, HaveAPlaceForEachRoleAndCodeSet) {
    // Nothing is drawn with these, just their addresses are compared. Setting gives 1 for a place
    // that exists and 0 for role 6 or code set 4, while asking for role 7 yields the font of role
    // 0.
    XFontStruct first{}, other{};
    EXPECT_EQ(x_set_window_font(0, 0, &first), 1);
    EXPECT_EQ(x_set_window_font(6, 0, &other), 0);
    EXPECT_EQ(x_set_window_font(0, 4, &other), 0);
    EXPECT_EQ(x_get_window_font(7, 0), &first);
}

TEST(Fonts, WithoutThemTheProgramEnds) {
    test_screen screen(true_color_server);
    // If load_fonts() came back, the process would end with 0 instead of the expected 1.
    program &process = screen.start([] {
        const started_display x;
        for (int role = 0; role < font_role_count; ++role)
            set_window_font_name(role, 0, "no-such-font");
        x.load_fonts();
        return 0;
    });
    EXPECT_EQ(process.wait_for_end(), 1);
    EXPECT_EQ(process.output(), "Unable to load font no-such-font or alternate font no-such-font\n");
}

TEST(Fonts, OfMenusMayBeTheUsersUnlessTheyAreTooWide) {
    // The long name asks for an average width of 200 tenths of a pixel, so 20 pixels a letter.
    // That is refused even if the font exists, while the 10 pixels of 10x20 are accepted.
    const struct {
        const wchar_t *wanted;
        const char *used;
    } cases[] = {
        {L"10x20", "10x20"},
        {L"no-such-font", "8x13"},
        {L"-adobe-courier-bold-r-normal--34-240-100-100-m-200-iso8859-1", "8x13"},
    };
    for (const auto &[wanted, used] : cases)
        on_started_display(true_color_server, [&](const started_display &x) {
            load_messages();
            // The wish has to be there before load_fonts(), which settles the name that is read
            // afterwards.
            set_config_menuitem_font(wanted);
            x.load_fonts();
            EXPECT_STREQ(get_window_font_name(menu_font, 0), used);
        });
}
