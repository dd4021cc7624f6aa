/*
 * Tests how tool bars at the left and at the top take room from the client area of the main
 * window. The program builds the main window by itself instead of using component_window, creates
 * three tool bars, and prints the offsets after each change of what is shown. Two of the bars
 * share the top side, which can show one at a time.
 */
#include "uif/screen/widgets/component_window.h"

#include "uif/xp.h"
#include "uif/xp/app/motif.h"
#include "uif/xp/windows/client_area.h"

#include <Xm/PushB.h>

namespace {

Widget add_toolbar(const char *name, int side, int width, int height) {
    // Static, so that its address stays valid after the function returns; the tool bars share it.
    static uif_component component{};
    Widget toolbar = XpToolbarCreate(name, &component, side);
    Widget button = XmCreatePushButton(toolbar, const_cast<char *>("button"), nullptr, 0);
    // The button would otherwise take its size from its label, and the offsets in the test follow
    // from these sizes.
    xp_set(button, {{XmNrecomputeSize, False}, {XmNwidth, width}, {XmNheight, height}});
    XtManageChild(button);
    return toolbar;
}

// The third number is where the left tools begin: they have to start below a bar at the top, like
// the client area.
void print_room(const char *what) {
    Widget clients = xp_main_client_area()->scrolled_window;
    Widget left_tools = XpMainGetToolholder(attribute::attach_left_to_form);
    print(std::string(what) + ": " + std::to_string(xp_get<int>(clients, XmNleftOffset)) + " " +
          std::to_string(xp_get<int>(clients, XmNtopOffset)) + " " +
          std::to_string(xp_get<int>(left_tools, XmNtopOffset)));
}

int show_toolbars() {
    open_application();
    static uif_component main{};
    main.class_id = component_class::main;
    XpCreateMainWindow(nullptr, "main_area", &main, nullptr, 0);
    XpRealizeTopShell();
    constexpr int left = attribute::attach_left_to_form, top = attribute::attach_top_to_form;
    Widget at_left = add_toolbar("left", left, 40, 100), at_top = add_toolbar("top", top, 200, 30);
    Widget other = add_toolbar("other", top, 200, 50);

    print_room("none");
    XpShowToolbar(at_left, left);
    XpShowToolbar(at_top, top);
    print_room("both");
    // While at_top is shown, the other bar can neither be shown there nor hidden, and both calls
    // must answer false.
    if (XpShowToolbar(other, top) || XpHideToolbar(other, top)) return 1;
    XpHideToolbar(at_top, top);
    print_room("left");
    XpShowToolbar(other, top);
    print_room("other");
    return 0;
}

} // namespace

TEST(ToolBars, MakeRoomForThemselves) {
    test_screen display;
    program &shown = display.start(show_toolbars);
    EXPECT_EQ(shown.wait_for_end(), 0) << "one side shows one tool bar";
    EXPECT_EQ(shown.output(), "none: 0 0 0\n"
                              "both: 40 30 30\n"
                              "left: 40 0 0\n"
                              "other: 40 50 50\n");
}
