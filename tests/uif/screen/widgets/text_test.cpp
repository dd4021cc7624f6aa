/*
 * Tests text areas, the record of their changed lines, and the measuring and drawing of letters
 * that have several bytes. Some programs are used through mouse and keys and print what their
 * callbacks find; others set or walk through texts themselves and answer 0 if all is right. The
 * button in show_text connects the two sides: a test edits the text, clicks the button, and
 * print_changes writes the changed lines and then resets them. Lines are counted from 0.
 */
#include "uif/screen/widgets/component_window.h"

#include "uif/callbacks.h"
#include "uif/xp/app/motif.h"
#include "uif/xp/app/strings.h"
#include "uif/xp/widgets/text_changes.h"
#include "uif/xp_drawing.h"

#include <Xm/Text.h>

#include <algorithm>
#include <random>

namespace {

// The query carries the index in and the line out: the attribute holds its address, so the call
// can fill in the result, which is then turned into a narrow string.
std::string line_of(uif_component *text, int index) {
    item_query query{0, index, nullptr};
    uif_attr asked = attr(attribute::item_at, &query);
    uif_id_inquire_component(text, &asked, 1);
    return xp_narrow(query.result);
}

// Prints the lines that have changed since the last time, and the text.
uif_word print_changes(uif_word text, uif_word, uif_callback_info *) {
    auto *component = word_as<uif_component *>(text);
    std::string line = "changed";
    const int first = inquire_attribute<int>(component, attribute::first_changed_line);
    const int last = inquire_attribute<int>(component, attribute::last_changed_line);
    line += " " + std::to_string(first) + " to " + std::to_string(last) + ":";
    for (int i = 0; i < inquire_attribute<int>(component, attribute::line_count); i++)
        line += " " + line_of(component, i);
    print(line);
    // Without this the next press of the button would report the old changes again together with
    // the new ones.
    modify(component, {attr(attribute::reset_changed_lines, 0)});
    return 0;
}

// The ö takes two bytes in UTF-8, so positions counted in bytes and in characters differ from the
// second line on.
int show_text() {
    component_window window;
    uif_component *text =
        window.add("text", component_class::text_area,
                   {attr(attribute::no_label, 0), attr(attribute::rows, 6), attr(attribute::columns, 20),
                    attr(attribute::value, L"one\nzwölf\nthree\nfour")});
    uif_component *button =
        window.add("changes", component_class::push_button,
                   {attr(attribute::label, L"Changes"), attr(attribute::place_to_right_of, L"text")});
    // The text area goes along as the data of the callback and arrives as its first argument. The
    // window's own line "changes activated" is printed before the one from print_changes.
    uif_id_add_callback(button, reason::activate, print_changes, text);
    window.run();
}

int show_fixed_text() {
    component_window window;
    uif_component *text = window.add("text", component_class::text_area,
                                     {attr(attribute::no_label, 0), attr(attribute::rows, 2),
                                      attr(attribute::columns, 20), attr(attribute::value, L"fixed")});
    modify(text, {attr(attribute::text_editable, 0)});
    // An editable panel that shows what has reached the clipboard.
    window.add("copy", component_class::input_panel,
               {attr(attribute::no_label, 0), attr(attribute::place_below, L"text")});
    window.run();
}

int set_text() {
    component_window window;
    uif_component *text = window.add("text", component_class::text_area, {});
    // The first line is empty on purpose: it must be kept, so the value begins with a line break.
    // The appended line makes it "\na\nb\na".
    wchar_t a[] = L"a", b[] = L"b", empty[] = L"", *lines[] = {empty, a, b}, *more[] = {a};
    modify(text, {attr(attribute::lines, lines), attr(attribute::line_count, 3)});
    modify(text, {attr(attribute::lines, more), attr(attribute::line_count, 1), attr(attribute::append, 1)});
    print(xp_narrow(inquire_attribute<wchar_t *>(text, attribute::value)));
    // A count of 0 without append empties the text. After all these settings first_changed_line
    // must still be -1, which means that no line has changed.
    modify(text, {attr(attribute::line_count, 0)});
    print("now [" + xp_narrow(inquire_attribute<wchar_t *>(text, attribute::value)) + "]");
    return inquire_attribute<int>(text, attribute::first_changed_line) == -1 ? 0 : 1;
}

// The begins of paragraphs, which follow an empty line, and the ends of the text.
std::vector<XmTextPosition> stops_in(const std::string &text) {
    std::vector<XmTextPosition> stops = {0};
    int line_breaks = 0;
    // Spaces leave the count of line breaks as it is, so a line of blanks separates paragraphs
    // like an empty one. For "a\n\nb" the count is 2 at the b, and the stops are 0, 3 and 4. They
    // come out in ascending order, which the binary searches of the caller need.
    for (std::size_t i = 0; i < text.size(); i++) {
        const bool is_white = text[i] == ' ' || text[i] == '\n';
        if (!is_white && line_breaks > 1) stops.push_back(static_cast<XmTextPosition>(i));
        line_breaks = is_white ? line_breaks + (text[i] == '\n') : 0;
    }
    stops.push_back(static_cast<XmTextPosition>(text.size()));
    return stops;
}

int walk_through_random_texts() {
    component_window window;
    uif_component *area = window.add("text", component_class::text_area, {});
    window.show();
    Widget text = inquire_attribute<Widget>(area, attribute::focus_component);
    XEvent event = {};
    // The fixed seed makes each run try the same texts; another number or order of calls to random
    // gives other ones.
    std::mt19937 random(7);
    for (int i = 0; i < 4000; i++) {
        std::string value;
        // The length, 0 to 11, is drawn once before the loop. Half of the characters to choose
        // from are line breaks, so that empty lines are frequent.
        for (unsigned length = random() % 12; value.size() < length;)
            value += "ab \n\n\n"[random() % 6];
        const auto from = static_cast<XmTextPosition>(random() % (value.size() + 1));
        const bool up = random() % 2;
        const std::vector<XmTextPosition> stops = stops_in(value);
        // Down leads to the first stop after the cursor, or nowhere from the end; up leads to the
        // last stop before it. With stops 0, 3 and 4, the cursor at 3 goes down to 4 and up to 0.
        // The last stop is the length of the text, so lower_bound finds one for each position.
        const auto next = std::ranges::upper_bound(stops, from), here = std::ranges::lower_bound(stops, from);
        const XmTextPosition expected = up                    ? (here == stops.begin() ? 0 : here[-1])
                                        : next == stops.end() ? from
                                                              : *next;

        XmTextSetString(text, value.data());
        XmTextSetInsertionPosition(text, from);
        String direction = const_cast<char *>(up ? "up" : "down");
        // The action is called directly, without a key, so it gets an event that is all zero and
        // the direction as its one parameter.
        XtCallActionProc(text, "XpTextParagraph", &event, &direction, 1);
        if (XmTextGetInsertionPosition(text) == expected) continue;
        print((up ? "up from " : "down from ") + std::to_string(from) + " in [" + value + "]");
        return 1;
    }
    return 0;
}

// Motif takes each byte for a character when it has a single font.
int measure_letters() {
    component_window window;
    // The fonts are those which a label really uses, not a list made for the test.
    XmFontList fonts = xp_get<XmFontList>(widget_of(window.add("label", component_class::label, {})), XmNfontList);
    const auto width_of = [fonts](const wchar_t *text) { return XmStringWidth(fonts, wstrtoXpString(text).get()); };
    // The é has two bytes in UTF-8. If these counted as two characters, it would be wider than a
    // plain e.
    return width_of(L"\u00e9") == width_of(L"e") ? 0 : 1;
}

// Without a font for it, the code of a Japanese character is drawn as two Latin ones.
int draw_kanji() {
    component_window window;
    uif_component *label = window.add("label", component_class::label, {});
    // The window has to exist on the server before XtWindow can name it for the pixmap.
    window.show();
    const XmFontList fonts = XpGetFontByNameStr("-adobe-helvetica-medium-r-normal--12-*-*-*-*-*-iso8859-1");
    const auto drawing_of = [fonts, widget = widget_of(label)](const wchar_t *text) {
        constexpr int size = 32;
        Display *display = XtDisplay(widget);
        const Pixmap drawing = XCreatePixmap(display, XtWindow(widget), size, size, 1);
        const GC context = XCreateGC(display, drawing, 0, nullptr);
        // A new pixmap has undefined contents. A new graphics context draws with 0, so this clears
        // it, and the text is then drawn with 1.
        XFillRectangle(display, drawing, context, 0, 0, size, size);
        XSetForeground(display, context, 1);
        XmStringDraw(display, drawing, fonts, wstrtoXpString(text).get(), context, 0, 0, size, XmALIGNMENT_BEGINNING,
                     XmSTRING_DIRECTION_L_TO_R, nullptr);
        XImage *image = XGetImage(display, drawing, 0, 0, size, size, AllPlanes, ZPixmap);
        // The bytes are copied before the image that owns them is destroyed.
        const std::string pixels(image->data, static_cast<std::size_t>(image->bytes_per_line) * size);
        XDestroyImage(image);
        return pixels;
    };
    // The JIS code of this character is 0x467C, whose two bytes are F and | in Latin letters; the
    // pictures must differ from each other. A font name that matches nothing must also give null.
    return drawing_of(L"日") != drawing_of(L"F|") && !XpGetFontByNameStr("no such font") ? 0 : 1;
}

} // namespace

TEST(Texts, KnowWhatTheUserHasChanged) {
    used_window window(show_text, {{"LANG", "C.UTF-8"}}); // a character has several bytes
    window.click(50, 41);                                 // line 2
    window.press("End");
    window.press("ctrl+b"); // types nothing
    window.type("x");
    window.click(180, 15);
    window.click(50, 28);
    window.press("End");
    window.press("Return");
    window.click(180, 15);
    window.expect("changes activated\n"
                  "changed 2 to 2: one zwölf threex four\n"
                  "changes activated\n"
                  "changed 1 to 4: one zwölf  threex four\n");
}

TEST(Texts, AreCopiedAlsoWhereTheyCanOnlyBeRead) {
    used_window window(show_fixed_text);
    for (int time = 1; time <= 2; time++) { // it is whole afterwards
        window.click(50, 15);
        for (const char *const key : {"ctrl+a", "ctrl+c", "ctrl+x", "ctrl+v", "Delete"})
            window.press(key);
        window.click(100, 70); // behind the text
        window.press("ctrl+v");
        window.press("Return");
    }
    // The second round adds to the first in the panel, and it still finds the whole text, which
    // cutting, pasting and Delete must have left alone.
    window.expect("copy entered: fixed\ncopy entered: fixedfixed\n");
}

TEST(Texts, AreSelectedByLettersAgainAfterAll) {
    used_window window(show_text, {{"LANG", "C.UTF-8"}});
    window.click(50, 41);
    window.press("ctrl+a");
    window.type("hello");
    // Selects only the o, which the p then replaces. The former selection of the whole text must
    // be over by now.
    window.press("shift+Left");
    window.type("p");
    window.click(180, 15);
    window.expect("changes activated\n"
                  "changed 0 to 0: hellp\n");
}

TEST(Texts, AreWalkedThroughByParagraphs) {
    used_window window(show_text, {{"LANG", "C.UTF-8"}});
    window.click(50, 41);
    for (const char *const key :
         {"ctrl+End", "Return", "Return", "5", "Return", "space",                  // a last line that is blank
          "ctrl+Up", "a", "ctrl+Down", "ctrl+alt+Down", "ctrl+Up", "ctrl+Up", "b", // at the begin
          "ctrl+shift+Down", "c",                                                  // in place of the first paragraph
          "ctrl+Down", "d"})
        window.press(key);
    window.click(180, 15);
    // The a lands before the 5, for ctrl+Up passes over the blank last line. The b goes to the
    // begin of the text, and c replaces all from there to a5. The d follows the space at the end,
    // which leaves the lines "bca5" and " d".
    window.expect("changes activated\n"
                  "changed 0 to 1: bca5  d\n");
}

TEST(Texts, FindTheParagraphsOfRandomTexts) {
    test_screen display;
    EXPECT_EQ(display.start(walk_through_random_texts).wait_for_end(), 0);
}

TEST(Texts, TakeLinesFromTheProgram) {
    test_screen display;
    program &shown = display.start(set_text);
    EXPECT_EQ(shown.wait_for_end(), 0) << "what the program sets is no change";
    EXPECT_EQ(shown.output(), "\na\nb\na\nnow []\n");
}

TEST(Texts, RememberChangedLines) {
    using lines = std::vector<int>;
    xp_text_changes changes;
    EXPECT_EQ(changes.lines(8), lines{});
    changes.inserted(4, 0);
    changes.inserted(1, 0);
    changes.removed(9, 9);
    EXPECT_EQ(changes.lines(8), (lines{1, 4})) << "the text has become shorter";
    // Later lines move when lines are removed or inserted, so all from 6 on count as changed. The
    // argument of lines is the last index asked for: up to 8 the answer has 6, 7 and 8, while up
    // to 5 it is still 1 and 4.
    changes.removed(6, 7);
    EXPECT_EQ(changes.lines(8), (lines{1, 4, 6, 7, 8}));
    EXPECT_EQ(changes.lines(5), (lines{1, 4}));
    changes.inserted(2, 3);
    EXPECT_EQ(changes.lines(4), (lines{1, 2, 3, 4}));
    changes.reset();
    EXPECT_EQ(changes.lines(8), lines{});
}

TEST(Texts, ShowLettersOfSeveralBytes) {
    test_screen display;
    EXPECT_EQ(display.start(measure_letters, {{"LANG", "C.UTF-8"}}).wait_for_end(), 0);
    EXPECT_EQ(display.start(draw_kanji, {{"LANG", "C.UTF-8"}}).wait_for_end(), 0);
}
