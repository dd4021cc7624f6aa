// Buttons under a hand that clicks on while windows come and go. The time of a double click is so long here that every
// next click at the same place is in time.
#include "uif/screen/windows/used_application.h"

#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/instances.h"
#include "uif/uif.h"
#include "uif/xp_app.h"

#include <X11/Intrinsic.h>

namespace {

// Declared ahead because open registers it and it calls open in turn.
uif_word press(uif_word, uif_word, uif_callback_info *info);

void open(const char *window) {
    constexpr int fills_main_window[] = {3, 1, 0};
    const uif_attr size = attr(attribute::size_hint, fills_main_window);
    uif_application_window(window, window, &size, 1);
    // One function serves windows with different buttons: a name that the window's resource file
    // doesn't have is skipped.
    for (const char *const button : {"next", "delete", "other"})
        if (uif_is_component(window, button)) uif_set_callback(window, button, press);
}

// Prints all buttons that were pressed up to now.
uif_word press(uif_word, uif_word, uif_callback_info *info) {
    // Lives as long as the program, so each line of output repeats all earlier presses and a press
    // too many shows up in every later line.
    static std::string pressed = "pressed";
    // The name is copied and used from here on, because the component goes away with its window
    // below.
    const std::string button = info->component->name;
    if (button == "next") {
        uif_id_destroy_instance(info->component->top_window, component_db::instances);
        // The present press is not in the text yet. The first two presses therefore open "page"
        // again, and the third, which finds "pressed next next", opens "last".
        open(pressed.ends_with("next next") ? "last" : "page");
    }
    print(pressed += ' ' + button);
    return 0;
}

void begin() {
    // The time is in milliseconds.
    XtSetMultiClickTime(XpGetDisplay(), 60'000);
    open("page");
}

} // namespace

TEST(DoubleClicks, PressNoButtonThatHasTakenThePlaceOfAnother) {
    // In the last window delete takes the place of next. It is tried as both kinds of button.
    for (const std::string kind : {"PushButton", "CheckButton"}) {
        SCOPED_TRACE(kind);
        const std::string last =
            "Layout\ndelete \"Press\" " + kind + "\nother \"Press\" PushButton PlaceBelow delete\n";
        used_application demo(
            {{"demo.res", "Main\n"}, {"page.res", "Layout\nnext \"Press\" PushButton\n"}, {"last.res", last.c_str()}},
            begin);
        const shown_window page = demo.window("page");
        // The place of other is 25 pixels below, far enough to begin a new click.
        const place button{page.x + 28, page.y + 20}, other{button.x, button.y + 25};
        demo.click(button);
        demo.expect_output("pressed next\n");
        demo.click(button); // in a new window, but the same one
        demo.expect_output("pressed next next\n");
        demo.click(button);
        demo.expect_output("pressed next next next\n");
        // These two clicks hit delete, but still belong to the series that began on next, so they
        // print nothing. That shows in the following output, where other comes directly after the
        // third next.
        demo.click(button);
        demo.click(button);
        demo.click(other);
        demo.expect_output("pressed next next next other\n");
        // The click on other has ended the series, so the same place now presses delete.
        demo.click(button);
        demo.expect_output("pressed next next next other delete\n");
    }
}

TEST(DoubleClicks, LeaveTheMouseFreeWhenTheySlipOffTheButtonOfAMenu) {
    used_application demo({{"demo.res", "Main\n"}, {"page.res", "Layout Title \"Page\"\nother \"Press\" PushButton\n"}},
                          [] {
                              XtSetMultiClickTime(XpGetDisplay(), 60'000);
                              uif_application_window("page", "page");
                              uif_set_callback("page", "other", press);
                          });
    const shown_window page = demo.window("page");
    const place menu = page.menu_button();
    // Opens the menu. The next click, three pixels further right, is still in time to be its
    // double click.
    demo.click({menu.x + 10, menu.y});
    demo.click({menu.x + 13, menu.y});  // on the title
    demo.click({menu.x + 300, menu.y}); // closes the menu
    // Arrives only if the menu has given the mouse back, since an open menu takes all clicks for
    // itself.
    demo.click({page.x + 28, page.y + 40});
    demo.expect_output("pressed other\n");
}

TEST(DoubleClicks, PressAButtonWhenTheirFirstClickClosesAList) {
    used_application demo(
        {{"demo.res", "Main\n"},
         {"page.res", "Layout Title \"Page\"\nother \"Press\" PushButton\n"
                      "size \"\" OptionButton NoLabel Columns 12 items ( One Two ) PlaceBelow other\n"}},
        [] {
            XtSetMultiClickTime(XpGetDisplay(), 60'000);
            uif_application_window("page", "page");
            uif_set_callback("page", "other", press);
            print_place("page", "size");
        });
    const shown_window page = demo.window("page");
    const place button{page.x + 28, page.y + 40};
    // Opens the list of the option button below. The first of the two clicks on the button is used
    // up by closing it, and the second must press, so the output has one press and not two.
    demo.click({button.x, button.y + 30});
    demo.click(button);
    demo.click(button);
    demo.expect_output("pressed other\n");
}

TEST(DoubleClicks, PressAButtonWhenTheirFirstClickFallsBesideIt) {
    // The page has no button next or delete, so begin gives a callback to other alone.
    used_application demo({{"demo.res", "Main\n"}, {"page.res", "Layout\nother \"Press\" PushButton\n"}}, begin);
    const shown_window page = demo.window("page");
    const place edge{page.x + 28, page.y + 38}; // the lower one
    // Two pixels below the button's lower edge, where nothing is pressed; the next click falls on
    // the edge itself and must count although it is the second of a pair.
    demo.click({edge.x, edge.y + 2});
    demo.click(edge);
    demo.expect_output("pressed other\n");
}
