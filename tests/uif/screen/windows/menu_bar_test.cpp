// Menus that the keyboard opens, and those that a replay opens: they show under their buttons, and leave the user's
// menus as they were.
#include "uif/screen/windows/used_application.h"

#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/uif.h"
#include "uif/xp/app/motif.h"
#include "uif/xp_app.h"

namespace {

// Recent lies inside the File menu and opens a menu of its own, so there is one menu below its
// button and one beside it.
constexpr std::initializer_list<used_application::file> two_menus = {
    {"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
    {"demobar.res", "MenuBar NoHelp NoWindow\nFile \"&File\" CascadeButton demofile\n"
                    "Edit \"&Edit\" CascadeButton demoedit\n"},
    {"demofile.res", "Menu\nsave \"&Save\" PushButton\nrecent \"&Recent\" CascadeButton demorec\n"},
    {"demorec.res", "Menu\nlast \"&Last\" PushButton\n"},
    {"demoedit.res", "Menu\ncopy \"&Copy\" PushButton\n"},
};

uif_word tell(uif_word, uif_word, uif_callback_info *info) {
    // One callback serves all the entries, as the name tells which of them was chosen.
    print(info->component->name);
    return 0;
}

uif_component *component(const char *window, const char *name) {
    return uif_get_component_of_entity(window, name, component_db::instances);
}

// Is the menu there, at the right side of its button?
void check_place(const char *menu_name, uif_component *cascade, bool below) {
    Widget menu = widget_of(component(menu_name, menu_name)), button = widget_of(cascade);
    XWindowAttributes shown;
    // IsViewable asks for more than being mapped: the windows around the menu must be mapped too.
    XGetWindowAttributes(XpGetDisplay(), XtWindow(menu), &shown);
    Position x, y, menu_x, menu_y;
    // A menu from the bar belongs at the lower left corner of its button, a nested one at the
    // upper right. For a button at 10,30 of 40 by 20 that is 10,50 or 50,30 on the screen.
    XtTranslateCoords(button, static_cast<Position>(below ? 0 : xp_get<Dimension>(button, XmNwidth)),
                      static_cast<Position>(below ? xp_get<Dimension>(button, XmNheight) : 0), &x, &y);
    XtTranslateCoords(menu, 0, 0, &menu_x, &menu_y);
    print(std::string(menu_name) + (shown.map_state == IsViewable ? " shows" : " is hidden") +
          (x == menu_x && y == menu_y ? " in its place" : " elsewhere"));
}

void replay_menus(void *, unsigned long *) {
    uif_component *file = component("demo", "File");
    // File has to be open first, because recent is a button inside its menu. They are closed in
    // the reverse order.
    modify_attribute(file, attribute::activate_now, 1);
    check_place("demofile", file, true);
    uif_component *recent = component("demofile", "recent");
    modify_attribute(recent, attribute::activate_now, 1);
    check_place("demorec", recent, false);
    modify_attribute(recent, attribute::activate_now, 0);
    modify_attribute(file, attribute::activate_now, 0);
    // Comes last, so that a test that has seen this line knows that both places have been printed.
    print("replayed");
}

void set_callbacks() {
    uif_set_callback("demofile", "save", tell);
    uif_set_callback("demorec", "last", tell);
    uif_set_callback("demoedit", "copy", tell);
}

void start_replay() {
    set_callbacks();
    // Starts from the main loop after a short wait and not while the application is still being
    // set up.
    XpAddTimeout(replay_menus, nullptr, 100);
}

} // namespace

TEST(MenuBar, OpensMenusInAReplay) {
    used_application demo(two_menus, start_replay);
    demo.expect_output("replayed\n");
    demo.expect_output("demofile shows in its place\n");
    demo.expect_output("demorec shows in its place\n");
    // From here on the user's own keys are tried, to see that the replay has left no menu open and
    // no key taken.
    demo.click({400, 300});
    demo.display.press("alt+e");
    demo.display.press("Return");
    demo.expect_output("copy\n");
    demo.display.press("alt+f");
    demo.display.press("Return");
    // Return chooses the first entry of the menu that has just opened. The expected text grows, as
    // it covers the output from copy on.
    demo.expect_output("copy\nsave\n");
    demo.display.press("alt+f");
    demo.display.press("r");
    demo.display.press("l");
    demo.expect_output("copy\nsave\nlast\n");
}

TEST(MenuBar, OpensMenusWhicheverKeyIsLetGoFirst) {
    used_application demo(two_menus, set_callbacks);
    demo.click({400, 300});
    // Alt goes up before the letter, so the letter's release arrives without alt and must not
    // close the menu again.
    demo.display.xdotool({"keydown", "alt", "keydown", "e", "keyup", "alt", "keyup", "e"});
    demo.display.press("Return");
    demo.expect_output("copy\n");
    // With alt released and f held for a second, the repeats reach the open menu as plain letters.
    // It has to stay open for Return to choose save.
    demo.display.xdotool({"keydown", "alt", "keydown", "f", "keyup", "alt", "sleep", "1", "keyup", "f"}); // f repeats
    demo.display.press("Return");
    demo.expect_output("copy\nsave\n");
}
