// The application on a display: each test runs a small program and uses it.
#include "support/test_screen.h"

#include "uif/xp.h"
#include "uif/xp/app/errors.h"
#include "uif/xp/app/motif.h"

#include <Xm/CascadeB.h>
#include <Xm/MainW.h>
#include <Xm/PushB.h>
#include <Xm/RowColumn.h>
#include <Xm/TextF.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>

namespace {

void print(const char *text) {
    std::printf("%s\n", text);
    std::fflush(stdout);
}

void open_application() {
    int count = 1;
    char name[] = "demo", *arguments[] = {name, nullptr};
    setenv("UIF_DEBUG_LEVEL", "1", 1); // shows why a program ends
    if (!XpInitialize(&count, arguments, "demo", "Demo")) std::exit(4);
}

Widget create_main_window() {
    static uif_component main{};
    main.name = const_cast<char *>("demo");
    main.class_id = component_class::main;
    return XpCreateMainWindow(nullptr, "main_area", &main, nullptr, 0);
}

void add_entry(Widget menu, const char *name, const char *key, bool shift) {
    Widget entry = XmCreatePushButton(menu, const_cast<char *>(name), nullptr, 0);
    XtAddCallback(
        entry, XmNactivateCallback, [](Widget entry, XtPointer, XtPointer) { print(XtName(entry)); }, nullptr);
    if (key) XpSetAccelarator(entry, key, shift, 1, 0);
    XtManageChild(entry);
}

void create_file_menu() {
    Widget menu = XmCreatePulldownMenu(XpMainGetMenuBar(), const_cast<char *>("menu"), nullptr, 0);
    add_entry(menu, "Save", "s", false);
    add_entry(menu, "Next", "F6", true);
    add_entry(menu, "Exit", nullptr, false);
    Widget cascade = XmCreateCascadeButton(XpMainGetMenuBar(), const_cast<char *>("File"), nullptr, 0);
    xp_set(cascade, {{XmNsubMenuId, menu}});
    XtManageChild(cascade);
}

[[noreturn]] void process_events() {
    print("ready");
    for (;;)
        XpProcessUserEvent();
}

int show_menu() {
    open_application();
    create_main_window();
    create_file_menu();
    XpRealizeTopShell();
    process_events();
}

// What the program printed behind "ready".
std::string answers(const program &shown) {
    const std::string output = shown.output(), ready = "ready\n";
    const std::size_t begin = output.find(ready);
    return begin == std::string::npos ? "" : output.substr(begin + ready.size());
}

void expect_answer(const program &shown, const std::string &answer) {
    EXPECT_TRUE(becomes_true([&] { return answers(shown) == answer; }, std::chrono::seconds(5)))
        << "got " << answers(shown) << "instead of " << answer;
}

} // namespace

TEST(Application, ShortCutsWorkWhateverLocksAreOn) {
    test_screen display;
    program &shown = display.start(show_menu);
    display.click(display.wait_for_window("^Demo$"), 100, 100);
    display.press("ctrl+s");
    display.press("Num_Lock");
    display.press("ctrl+shift+F6");
    display.press("Caps_Lock");
    display.press("ctrl+s");
    expect_answer(shown, "Save\nNext\nSave\n");
}

TEST(Application, ALoneAltOpensTheMenuBar) {
    test_screen display;
    program &shown = display.start(show_menu);
    display.click(display.wait_for_window("^Demo$"), 100, 100);
    display.press("Alt_L");
    display.press("Down");
    display.press("Down");
    display.press("Return");
    expect_answer(shown, "Next\n");
}

TEST(Application, AnOpenMenuCanBeClosedFromATimer) {
    test_screen display;
    program &shown = display.start([] {
        open_application();
        create_main_window();
        create_file_menu();
        XpRealizeTopShell();
        const auto close_menu = [](void *, unsigned long *) {
            xp_close_menu(XpMainGetMenuBar());
            print("closed");
        };
        XpAddTimeout(close_menu, nullptr, 3000);
        process_events();
        return 0;
    });
    const window_id window = display.wait_for_window("^Demo$");
    display.click(window, 20, 15); // opens the menu
    ASSERT_TRUE(becomes_true([&] { return answers(shown) == "closed\n"; }));
    display.click(window, 20, 15);
    display.press("Return");
    expect_answer(shown, "closed\nSave\n");
}

TEST(Application, ItsWindowIsFramedWhenItShows) {
    test_screen display;
    program &shown = display.start([] {
        open_application();
        create_main_window();
        const auto begin = std::chrono::steady_clock::now();
        XpRealizeTopShell();
        const bool at_once = std::chrono::steady_clock::now() - begin < std::chrono::seconds(1);
        return XpIsShellReparented() && at_once ? 0 : 1;
    });
    EXPECT_EQ(shown.wait_for_end(), 0);
}

TEST(Application, TellsItselfTextsInTurn) {
    test_screen display;
    program &shown = display.start([] {
        open_application();
        create_main_window();
        XpRealizeTopShell();
        XpNotify("12345678901234567890"); // has no room for its end
        return XpGetNotifyEvent() == 1 && XpGetNotifyEvent(200) == 0 ? 0 : 1;
    });
    EXPECT_EQ(shown.wait_for_end(), 0);
}

TEST(Application, StepsThroughAReplayOnDemand) {
    test_screen display;
    program &shown = display.start([] {
        open_application();
        create_main_window();
        create_file_menu();
        XpRealizeTopShell();
        const int first = XpWaitForStepEvent(), second = XpWaitForStepEvent();
        XpRemoveStepBox();
        return first * 10 + second;
    });
    const window_id main = display.wait_for_window("^Demo$"), dialog = display.wait_for_window("^Single Step$");
    display.click(main, 100, 100);
    display.press("ctrl+s");
    display.click(dialog, 20, 45);
    display.click(display.wait_for_window("^Single Step$"), 200, 45);
    EXPECT_EQ(shown.wait_for_end(), 13);
    EXPECT_EQ(shown.output().find("Save"), std::string::npos) << "keys for other windows are dropped";
}

TEST(Application, AsksForNoFocusWhileItIsHidden) {
    test_screen display;
    program &shown = display.start([] {
        open_application();
        create_main_window();
        XtSetMappedWhenManaged(XpGetShellId(), False);
        XpRealizeTopShell();
        XpFocusTopShell();
        XSync(XpGetDisplay(), False);
        return 0;
    });
    EXPECT_EQ(shown.wait_for_end(), 0);
}

TEST(Application, EndsWithAWrongRequestButNotWhenItIsShielded) {
    test_screen display;
    constexpr Window nobody = 0x12345;
    program &shown = display.start([] {
        open_application();
        {
            xp_error_shield shield(XpGetDisplay());
            XRaiseWindow(XpGetDisplay(), nobody);
        }
        print("goes on");
        XRaiseWindow(XpGetDisplay(), nobody);
        XSync(XpGetDisplay(), False);
        return 0;
    });
    EXPECT_EQ(shown.wait_for_end(), 2);
    EXPECT_NE(shown.output().find("goes on"), std::string::npos);
}

TEST(Drawing, TheSwappingPenTurnsTheOutermostColoursIntoEachOther) {
    test_screen display;
    program &shown = display.start([] {
        open_application();
        create_main_window();
        XpRealizeTopShell();
        const int greys[][3] = {{0, 0, 0}, {50, 50, 50}, {100, 100, 100}};
        XpSetupColors(3, greys);
        if (XpCreatePixmap(0, 1) || XpCreatePixmap(3, 70000)) return 2; // no display has such pictures
        const Pixmap picture = XpCreatePixmap(3, 1);
        for (int i = 0; i < 3; i++) {
            XpSetupDrawing(i, pen_mode::copy);
            XpPixmapRect(picture, i, 0, i + 1, 1);
        }
        XpSetupDrawing(0, pen_mode::swap);
        XpPixmapLine(picture, 0, 0, 2, 0);
        XImage *image = XGetImage(XpGetDisplay(), picture, 0, 0, 3, 1, AllPlanes, ZPixmap);
        const Pixel black = XpBlackPixel(XpGetShellId()), white = XpWhitePixel(XpGetShellId());
        return XGetPixel(image, 0, 0) == white && XGetPixel(image, 2, 0) == black ? 0 : 1;
    });
    EXPECT_EQ(shown.wait_for_end(), 0);
}
