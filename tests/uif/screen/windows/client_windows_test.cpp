// Client windows in the main window, used with the mouse and with the keyboard.
#include "uif/screen/windows/used_application.h"

#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/table_calls.h"
#include "uif/uif.h"
#include "uif/xp/app/strings.h"
#include "uif/xp/windows/client_area.h"
#include "uif/xp/windows/window_stack.h"
#include "uif/xp_app.h"

namespace {

// Window two is the one with a menu bar of its own, so an Edit menu in the bar tells that two is
// current. Both bars lead to the same demofile, so Hide and Show can be reached from either.
constexpr std::initializer_list<used_application::file> three_windows = {
    {"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
    {"demobar.res", "MenuBar NoHelp\nFile \"&File\" CascadeButton demofile\n"},
    {"demofile.res", "Menu\nHide \"&Hide\" PushButton\nShow \"&Show\" PushButton\n"},
    {"one.res", "Layout Title \"One\"\nname \"Name:\" InputPanel Columns 20\n"},
    {"two.res", "Layout Title \"Two\" UseMenuBar twobar\nname \"Name:\" InputPanel Columns 30\n"},
    {"twobar.res", "MenuBar NoHelp\nFile \"&File\" CascadeButton demofile\nEdit \"&Edit\" CascadeButton twoedit\n"},
    {"twoedit.res", "Menu\nCopy \"&Copy\" PushButton\n"},
    {"all.res", "Popup OkButton Title \"All\"\n"},
    {"three.res", "Layout Title \"Three\"\nsave \"Save\" PushButton\n"},
};

// The create list is processed before returning, because measure_title() reads a widget of the new
// window straight away.
void open(const char *name) {
    uif_application_window(name, name);
    uif_process_create_list();
}

// Looked up at each call, so the callbacks keep no pointer from the time the window was opened.
uif_component *third() {
    return uif_get_component_of_entity("three", "three", component_db::instances);
}

// The order of opening is the order of stacking: three comes last and is therefore on top and
// current when a test begins.
void open_three_windows() {
    open("one");
    open("two");
    open("three");
    // A request to close arrives as the callback for "cancel", and the window goes because this
    // callback removes it.
    const auto close = [](uif_word, uif_word, uif_callback_info *) -> uif_word { return uif_remove_window("three"); };
    const auto hide = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return uif_id_unmanage_component(third());
    };
    const auto show = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return uif_id_manage_component(third());
    };
    uif_set_callback("three", "cancel", close);
    uif_set_callback("demofile", "Hide", hide);
    uif_set_callback("demofile", "Show", show);
}

void ask_to_close_all() {
    open("one");
    open("two");
    uif_popup_window("all", "all");
    uif_process_create_list();
    uif_set_callback("all", "ok", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        // Both windows go while the popup's own callback is running. The operands of + may be
        // evaluated in either order, so nothing may depend on which window closes first.
        return uif_remove_window("two") + uif_remove_window("one");
    });
}

// A timer closes windows at once, without an event that is under way.
void open_and_close_drawings() {
    const auto open_or_close = [](void *) -> int {
        static int turns = 0;
        // A result other than zero means that there was nothing to remove, and then the window is
        // opened. Turns thus switch between opening and closing, whatever state the last one left.
        if (uif_remove_window("drawing")) uif_application_window("drawing", "drawing");
        if (++turns == 40) print("still there");
        // The timer goes on while this is 1. The 40th turn prints its line and returns 0, which
        // ends it.
        return turns < 40;
    };
    uif_add_timeout(open_or_close, nullptr, 5, 0);
}

void raise_closing_window() {
    open("one");
    open("two");
    // Raising the window calls this, so the window is removed as a consequence of the very call
    // that raises it.
    const auto close = [](uif_word, uif_word, uif_callback_info *) -> uif_word { return uif_remove_window("one"); };
    uif_set_callback("one", "one", close);
    const auto raise = [](void *) -> int {
        uif_raise_window("one");
        // Reached if uif_raise_window() returns after its window has gone, which is what the test
        // waits for.
        print("still there");
        return 0;
    };
    uif_add_timeout(raise, nullptr, 100, 0);
}

void measure_title() {
    open("one");
    Widget title = XpWmGetTopFrame()->title;
    const xp_string text(xp_get<XmString>(title, XmNlabelString));
    const int height = XmStringHeight(xp_get<XmFontList>(title, XmNfontList), text.get());
    // The shadow takes its thickness at the top and at the bottom, so a title 44 high with a
    // shadow of 2 has room for 40.
    const int room = xp_get<Dimension>(title, XmNheight) - 2 * xp_get<Dimension>(title, XmNshadowThickness);
    // The height must also exceed 20, or a small font used in place of the large one would pass as
    // well. If the check fails, the two numbers are printed instead.
    print(height > 20 && height <= room ? "the large title fits"
                                        : std::to_string(height) + " in " + std::to_string(room));
}

// Prints which of the scroll bars take something from the view.
void watch_scroll_bars(void *, unsigned long *) {
    static std::string before;
    const xp_client_area *area = xp_main_client_area();
    // A difference of up to 10 counts as frame and not as a bar. With 600 for the whole width, a
    // view of 592 has no vertical bar and one of 580 has.
    constexpr int narrowest = 10;
    std::string now = "bars";
    if (xp_view_size().width < xp_get<Dimension>(area->scrolled_window, XmNwidth) - narrowest) now += " vertical";
    if (xp_view_size().height < xp_get<Dimension>(area->scrolled_window, XmNheight) - narrowest) now += " horizontal";
    // Printing at changes alone makes the output a history of the states, in which a test can also
    // look for one that must not occur.
    if (now != before) print(now + '.');
    before = now;
    // An Xt timeout fires once, so the function has to ask for its next turn itself.
    XpAddTimeout(watch_scroll_bars, nullptr, 30);
}

void open_one_with_scroll_bars() {
    open("one");
    watch_scroll_bars(nullptr, nullptr);
}

} // namespace

TEST(ClientWindows, AreMovedAndResizedWithTheMouse) {
    used_application demo(three_windows, open_three_windows);
    shown_window window = demo.window("three");
    const auto [x, y] = window.title();
    demo.drag({x, y}, {x + 150, y + 60});
    // The expected geometry is moved along by hand, because the lower right corner for the next
    // drag is worked out from it.
    window.x += 150;
    window.y += 60;
    demo.expect_geometry("three", window);

    const auto [right, bottom] = window.lower_right_corner();
    demo.drag({right, bottom}, {right + 80, bottom + 30});
    window.width += 80;
    window.height += 30;
    demo.expect_geometry("three", window);
}

TEST(ClientWindows, GetTheirSizeBackAfterTheyWereMaximised) {
    used_application demo(three_windows, open_three_windows);
    const shown_window before = demo.window("three");
    demo.click(before.maximise_button());
    demo.expect_state("three", window_state::maximised);
    // Asked for again, since the title and the buttons are elsewhere while the window is
    // maximised.
    const shown_window maximised = demo.window("three");
    EXPECT_GT(maximised.width, 900);
    // The size kept for the way back has to outlast a click on the title of the maximised window.
    demo.click(maximised.title());
    demo.click(maximised.maximise_button());
    demo.expect_geometry("three", before);
}

TEST(ClientWindows, ComeBackFromTheirIcons) {
    used_application demo(three_windows, open_three_windows);
    const shown_window before = demo.window("three");
    demo.click(before.minimise_button());
    demo.expect_state("three", window_state::iconified);
    const shown_window icon = demo.window("three");
    // The geometry of an icon is that of its title, and the image stands above it, hence 25 up
    // from the top edge.
    demo.double_click({icon.x + icon.width / 2, icon.y - 25}); // its image
    demo.expect_geometry("three", before);

    demo.click(before.minimise_button());
    demo.expect_state("three", window_state::iconified);
    // No click comes before this key, so the icon itself must have the keyboard after the window
    // was minimised.
    demo.display.press("Return");
    demo.expect_geometry("three", before);
}

TEST(ClientWindows, ThatWereHiddenAsIconsShowAgain) {
    used_application demo(three_windows, open_three_windows);
    const shown_window before = demo.window("three");
    demo.click(before.minimise_button());
    demo.expect_state("three", window_state::iconified);
    demo.display.press("alt+f");
    demo.display.press("h");
    demo.expect_order("one two");
    // With three hidden, two is current and its own bar is shown. Its File menu is demofile as
    // well, so the same keys reach Show.
    demo.display.press("alt+f");
    demo.display.press("s");
    demo.expect_order("one two three");
    // The window was hidden as an icon but has to come back at its full size and in its old place.
    demo.expect_geometry("three", before);
}

TEST(ClientWindows, TakeTurnsWithTheKeys) {
    used_application demo(three_windows, open_three_windows);
    demo.expect_order("one two three");
    demo.display.press("ctrl+F6");
    // The names run from the bottom to the top: ctrl+F6 puts the top window below the others, and
    // with shift the lowest one comes to the top.
    demo.expect_order("three one two");
    demo.display.press("ctrl+F6");
    demo.expect_order("two three one");
    demo.display.press("ctrl+shift+F6");
    demo.expect_order("three one two");
}

TEST(ClientWindows, StandSideBySideWhenTheyAreTiled) {
    used_application demo(three_windows, open_three_windows);
    demo.display.press("alt+w");
    demo.display.press("t");
    // Waits for the new state first, as the places read next would otherwise be those from before
    // the tiling.
    demo.expect_state("three", window_state::tiled);
    const shown_window one = demo.window("one"), two = demo.window("two"), three = demo.window("three");
    // Three windows make two columns: one fills the left, while two and three share the right, one
    // above the other.
    EXPECT_EQ(one.x + one.width, two.x);
    EXPECT_EQ(two.x, three.x);
    EXPECT_EQ(two.y + two.height, three.y);
}

TEST(ClientWindows, CloseAtADoubleClickOnTheirMenuButton) {
    used_application demo(three_windows, open_three_windows);
    demo.double_click(demo.window("three").menu_button());
    demo.expect_order("one two");
    // A menu left open by the first of the two clicks would take this key, and the order would
    // stay as it was.
    demo.display.press("ctrl+F6"); // no menu is left open
    demo.expect_order("two one");
}

TEST(ClientWindows, BringTheirMenuBar) {
    used_application demo(three_windows, open_three_windows);
    demo.expect_menus("File Window");
    demo.display.press("ctrl+F6");
    // The key brings two to the top, which has a bar of its own. The next one brings one, which
    // has none, and the bar of the main window returns.
    demo.expect_menus("File Edit Window");
    demo.display.press("ctrl+F6");
    demo.expect_menus("File Window");
}

TEST(ClientWindows, TakeTheirMenuBarAlongWhenAPopupClosesThemAll) {
    used_application demo(three_windows, ask_to_close_all);
    demo.expect_menus("File Edit Window");
    demo.display.wait_for_window("^All$");
    // Return presses OK, whose callback removes two and one. The Edit menu must go with them,
    // although a popup and not the user's click closed them.
    demo.display.press("Return");
    demo.expect_menus("File Window");
}

TEST(ClientWindows, BecomeCurrentAtAClickIntoTheirDrawing) {
    const auto open_drawing_and_panel = [] {
        open("drawing");
        open("panel");
    };
    used_application demo({{"demo.res", "Main\nbar \"\" MenuBar panelbar\n"},
                           {"panel.res", "Layout\nname \"Name\" InputPanel\n"},
                           {"panelbar.res", "MenuBar NoHelp\n"},
                           {"drawing.res", "Layout UseMenuBar drawingbar\narea \"\" Graphics ScreenSize 20\n"},
                           {"drawingbar.res", "MenuBar NoHelp\nLines \"&Lines\" CascadeButton lines\n"},
                           {"lines.res", "Menu\nThin \"&Thin\" PushButton\n"}},
                          open_drawing_and_panel);
    // Panel was opened last and is current. It names no bar, and panelbar has no entries, so
    // Window stands alone.
    demo.expect_menus("Window");
    const shown_window drawing = demo.window("drawing");
    // The point is 20 inside the lower right corner of the drawing, so the click lands on the
    // graphics area and not on the title.
    demo.click({drawing.x + drawing.width - 20, drawing.y + drawing.height - 20});
    demo.expect_menus("Lines Window");
}

TEST(ClientWindows, BecomeCurrentWhenACellIsEditedInTheirTable) {
    const auto open_table_and_panel = [] {
        open("parts");
        // One text for each cell: four rows of the single column.
        const wchar_t *const rows[] = {L"bolt", L"bolt", L"bolt", L"bolt"};
        uif_table_set_rows("parts", "table", 4, rows);
        const auto tell = [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
            const auto [row, column] = *static_cast<const cell_place *>(info->call_data);
            const wchar_t *text;
            uif_table_query_value("parts", "table", row, column, &text);
            print("edited " + xp_narrow(text));
            return 0;
        };
        // Limits the callback to edits, so its data can be read as the place of a cell.
        const uif_attr edits = attr(attribute::callback_reason, reason::edit);
        uif_set_callback("parts", "table", tell, 0, 0, &edits, 1);
        // Opened after the table, so parts is not current when the test clicks into it.
        open("panel");
    };
    used_application demo({{"demo.res", "Main\n"},
                           {"parts.res", "Layout\ntable \"\" InputTable ActualColumns 1 Editable\n"},
                           {"panel.res", "Layout\nname \"Name\" InputPanel\n"}},
                          open_table_and_panel);
    demo.expect_order("parts panel");
    const shown_window parts = demo.window("parts");
    demo.click({parts.x + 30, parts.y + parts.height - 48}, 3); // the last row, below the panel
    demo.display.type("x");
    demo.display.press("Return");
    // The x stands before the old text, so the cell was edited and not replaced, and its window
    // had the keyboard.
    demo.expect_output("edited xbolt");
}

TEST(ClientWindows, CloseWithAllThatIsAttachedInThem) {
    used_application demo({{"demo.res", "Main"},
                           {"drawing.res", "Layout\nbar \"\" Scrollbar Orientation horizontal\n"
                                           "area \"\" Graphics ScreenSize 10\nname \"Name\" InputPanel\n"}},
                          open_and_close_drawings);
    demo.expect_output("still there");
}

TEST(ClientWindows, MayBeClosedWhenTheyAreRaised) {
    used_application demo(three_windows, raise_closing_window);
    demo.expect_order("two");
    demo.expect_output("still there");
}

TEST(ClientWindows, HaveTitlesAsHighAsTheirFont) {
    // The large font is set once as the default for everything and once for labels alone, with a
    // small default beside it.
    for (const char *const font : {"DefaultFont", "DefaultFont \"fixed\"\nLabelFont"}) {
        // Kept in a variable that outlives the application, which is given a pointer into it.
        const std::string defaults =
            std::string(font) + " \"-adobe-helvetica-medium-r-normal--34-*-*-*-*-*-iso8859-1\"\n";
        used_application demo(
            {{"demo.res", "Main\n"}, {"one.res", "Layout Title \"One\"\n"}, {"demo.def", defaults.c_str()}},
            measure_title);
        demo.expect_output("the large title fits\n");
    }
}

TEST(ClientWindows, BringOnlyTheScrollBarThatTheyNeed) {
    used_application demo(three_windows, open_one_with_scroll_bars);
    // Taken before the window is maximised. It still holds for the drag below, as the window goes
    // back to its old place.
    const auto [x, y] = demo.window("one").title();
    demo.click(demo.window("one").maximise_button());
    demo.expect_state("one", window_state::maximised);
    demo.click(demo.window("one").maximise_button());
    demo.expect_state("one", window_state::normal);
    // Moving the window 520 down makes it reach out below, which needs the vertical bar. The
    // second drag brings it back up and out to the right, which needs the horizontal one.
    demo.drag({x, y}, {x, y + 520});
    demo.expect_output("bars vertical.");
    demo.drag({x, y + 520}, {x + 800, y});
    demo.expect_output("bars horizontal.");
    // Neither bar may bring the other by taking room from the view, not even for a moment between
    // the two drags.
    EXPECT_EQ(demo.display.programs().back().output().find("bars vertical horizontal."), std::string::npos);
}
