// The main window around the client windows: its message area, and the keyboard when nothing else is there.
#include "uif/screen/windows/used_application.h"

#include "base/memory_blocks.h"
#include "uif/components.h"
#include "uif/uif.h"
#include "uif/xp/app/strings.h"
#include "uif/xp_app.h"
#include "uif/xp_windows.h"

#include <Xm/List.h>

namespace {

constexpr used_application::file menu_bar = {"demobar.res", "MenuBar NoHelp\nFile \"&File\" CascadeButton demofile\n"};
constexpr used_application::file file_menu = {"demofile.res", "Menu\nsave \"&Save\" PushButton\n"};

void watch_menu() {
    uif_set_callback("demofile", "save", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        print("save");
        return 0;
    });
}

std::string item_at(Widget list, int position) {
    wchar_t *text = XpStringtowstr(xp_get<XmStringTable>(list, XmNitems)[position - 1]);
    // Positions in a Motif list start at 1 and the array of its items at 0. The position must lie
    // between 1 and the item count, as it is not checked.
    const std::string narrow = xp_narrow(text);
    relmem(&text);
    // The narrow copy is made first, since the wide text is released here.
    return narrow;
}

void write_messages() {
    // Makes two messages: the text is split at line ends, and the empty line is left out.
    uif_set_value("demo", "demo", L"first\n\nsecond");
    Widget list = XtNameToWidget(XpGetShellId(), "*messages");
    print("messages: " + std::to_string(xp_get<int>(list, XmNitemCount)) + ", " + item_at(list, 1));
    // Adds 99 messages to the first two, one more than the hundred that are kept, so "first" drops
    // out and "second" leads.
    for (int i = 3; i <= 101; i++)
        uif_set_value("demo", "demo", std::to_wstring(i).c_str());
    // The last visible item is top + visible - 1: with 91 at the top and 10 in view it is 100, the
    // newest message.
    const int top = xp_get<int>(list, XmNtopItemPosition), visible = xp_get<int>(list, XmNvisibleItemCount);
    print("then: " + std::to_string(xp_get<int>(list, XmNitemCount)) + ", " + item_at(list, 1) + " to " +
          item_at(list, top + visible - 1));
}

void measure_area(void *, unsigned long *) {
    Widget paned = XtParent(XpGetMainWindow());
    // What the main window leaves of the pane around it. Heights of 1600 and 1400 leave 200, which
    // is accepted for the message area, while 300 or more counts as an empty strip.
    const int rest = xp_get<Dimension>(paned, XmNheight) - xp_get<Dimension>(XpGetMainWindow(), XmNheight);
    print(rest < 300 ? "the area fills the window" : "the window has " + std::to_string(rest) + " other rows");
}

void print_menu_color() {
    Widget bar = XpMainGetMenuBar();
    XColor color{};
    color.pixel = xp_get<Pixel>(bar, XmNbackground);
    // A pixel is an index that means something just with its colormap. The server turns it into
    // red, green and blue from 0 to 65535.
    XQueryColor(XtDisplay(bar), xp_get<Colormap>(bar, XmNcolormap), &color);
    print("menu bar " + std::to_string(color.red) + ' ' + std::to_string(color.green) + ' ' +
          std::to_string(color.blue));
}

} // namespace

TEST(MainWindow, HasTheColoursOfBothSettingsFiles) {
    used_application demo(
        {{"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
         menu_bar,
         file_menu,
         {"demo.sys", "%default_values\nMenuColor foreground white background red\n%end_default_values\n"},
         {"demo.def", "DefaultFont \"fixed\"\nDefaultColor foreground black background blue\n"}},
        print_menu_color);
    // Pure red: the menu colour from demo.sys holds against the blue default from demo.def,
    // although both files are read.
    demo.expect_output("menu bar 65535 0 0\n");
}

TEST(MainWindow, KeepsTheLastHundredMessages) {
    used_application demo({{"demo.res", "Main\nbar \"\" MenuBar demobar\n"}, menu_bar, file_menu}, write_messages);
    demo.expect_output("messages: 2, first\n");
    demo.expect_output("then: 100, second to 101\n");
}

TEST(MainWindow, TakesKeysWithoutAnythingInIt) {
    used_application demo({{"demo.res", "Main MessagesOff\nbar \"\" MenuBar demobar\n"}, menu_bar, file_menu},
                          watch_menu, {800, 600});
    // There is no client window and no message area, so the click goes to the bare main window,
    // which must still pass keys on to its menu bar.
    demo.click({300, 200});
    demo.display.press("alt+f");
    demo.display.press("s");
    demo.expect_output("save\n");
    demo.display.press("F10");
    demo.display.press("Down");
    demo.display.press("Return");
    // Both ways count, the mnemonics and then F10 with the arrow key, so the line must be there
    // twice.
    demo.expect_output("save\nsave\n");
}

TEST(MainWindow, HasNoEmptyStripOnALargeScreen) {
    used_application demo(
        {{"demo.res", "Main ScreenSize 90 AspectRatio 100\nbar \"\" MenuBar demobar\n"}, menu_bar, file_menu},
        [] { XpAddTimeout(measure_area, nullptr, 300); }, {1800, 1800});
    demo.expect_output("the area fills the window\n");
}
