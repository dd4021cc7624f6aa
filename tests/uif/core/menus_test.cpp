/*
 * Loads menu bars and menus from resource texts that the tests write, presses their entries and
 * checks what then shows, is called or is reported. Menus are opened by pressing their cascade
 * button and found again through menu_of, and callbacks leave their trace in the shared list
 * called. The tests work on one application, so the fixture starts without client windows and puts
 * the default menu bar back at the end. Windows are created and destroyed by processing the
 * library's lists directly, without a main loop.
 */
#include "uif/menus.h"

#include "uif/attributes.h"
#include "uif/commands.h"
#include "uif/core/menu_application.h"
#include "uif/xp_menus.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using names = std::vector<std::string>;

// The entries that show.
names entries_of(const uif_component *menu) {
    // Entries that exist but are hidden are left out, so a test can tell a created entry from a
    // shown one.
    names shown;
    for (const uif_component *const entry : children_of(menu))
        if (entry->visibility == 1) shown.push_back(entry->name);
    return shown;
}

std::wstring label_of(const uif_component *entry) {
    // An entry without a label has a null resource here, which must not reach the wstring
    // constructor.
    const auto *const label = resource_as<const wchar_t *>(entry, attribute::label);
    return label ? label : L"";
}

class Menus : public menu_application {
protected:
    void open_client(const std::string &name, const std::string &title) {
        write_file((name + ".res").c_str(), "Layout Title \"" + title + "\"\ntext \"\" TextArea\n");
        uif_application_window(name.c_str(), name.c_str());
        // Works off the create list at once, so that the window already counts when the next line
        // of a test looks at the menu.
        uif_process_create_list();
    }
    static void close_client(const char *name) {
        uif_remove_window(name);
        // Without this the window would only be marked for removal, and the menu checks that
        // follow would come too early.
        uif_process_destroy_list();
    }
};

} // namespace

TEST_F(Menus, HelpBeginsWithTheEntriesOfTheApplication) {
    write_file("ourhelp.res", "Menu\nTips \"&Tips\" PushButton\n");
    show_menu_bar("helpbar", "MenuBar\nHelp \"&Help\" CascadeButton ourhelp\n");
    null_widgets::press("helpbar", "Help");
    // The second press opens a menu that has been filled before; its first seven entries must
    // still come once each and in the same order.
    null_widgets::press("helpbar", "Help");
    const uif_component *const help = null_widgets::menu_of(live("helpbar", "Help"));
    names entries = entries_of(help);
    // If there are fewer than seven, resize adds empty names and the comparison below fails as it
    // should.
    entries.resize(7); // those of commands may follow
    EXPECT_THAT(entries, ElementsAre("Tips", "HelpSep", "Contents", "Search", "How", "AboutSep", "About"));
    EXPECT_EQ(label_of(find_child(help, "About")), L"&About DEMO ...");
}

TEST_F(Menus, HelpHasTheCommandsThatTheApplicationPutsThere) {
    // Only a command can become a help button; for another name the result is 4 and a message.
    EXPECT_THAT(reported_by([] { EXPECT_EQ(uif_create_help_button("nothing"), 4); }),
                HasSubstr("name must be a command nothing"));
    EXPECT_EQ(uif_create_help_button("Save"), 0);
    // Close gets a button but no label yet, and therefore doesn't show: Save is still the last
    // visible entry when the menu is first opened.
    EXPECT_EQ(uif_create_help_button("Close"), 0);
    EXPECT_EQ(uif_label_help_button("Save", L"Ho&w to save", L"Tells about it"), 0);

    show_menu_bar("commandhelp", "MenuBar\nHelp \"&Help\" CascadeButton commandhelpmenu\n");
    // Written after the bar is shown but before the press, since the menu is loaded only when it
    // is opened.
    write_file("commandhelpmenu.res", "Menu\n");
    null_widgets::press("commandhelp", "Help");
    const uif_component *const help = null_widgets::menu_of(live("commandhelp", "Help"));
    EXPECT_EQ(entries_of(help).back(), "Save");
    uif_set_callback("commands", "Save", note, "save");
    // The entry runs the callback of the command, although that was set under "commands" and not
    // under the help menu.
    null_widgets::press(help->name, "Save");
    EXPECT_THAT(called, ElementsAre("save"));

    // Labelling a button while the menu exists makes it visible without another press.
    EXPECT_EQ(uif_label_help_button("Close", L"Closing", nullptr), 0);
    EXPECT_EQ(entries_of(help).back(), "Close");
    EXPECT_EQ(uif_hide_help_button("Close"), 0);
    // The menu is opened again before the check that Close has gone and Save is last once more.
    null_widgets::press("commandhelp", "Help");
    EXPECT_EQ(entries_of(help).back(), "Save");
}

TEST_F(Menus, WindowListsTheClientWindows) {
    const uif_component *const cascade = live("demo", "Window");
    // The cascade button can be used only while there is at least one client window; the last line
    // of this test checks the way back.
    EXPECT_FALSE(cascade->sensitive);
    open_client("wina", "A");
    open_client("winb", "R&D");
    EXPECT_TRUE(cascade->sensitive);
    null_widgets::press("demo", "Window");
    const uif_component *const menu = null_widgets::menu_of(cascade);
    EXPECT_THAT(entries_of(menu), ElementsAre("Cascade", "Tile", "Arrange", "LowSep", "uifwinbtn_1", "uifwinbtn_2"));
    wchar_t *label, *mnemonic;
    // The label is the number of the window followed by its title. The ampersand of "R&D" has to
    // survive as text, and the digit 2 is the mnemonic, not the D behind the ampersand.
    _uif_get_menuelement_label(find_child(menu, "uifwinbtn_2"), &label, &mnemonic);
    EXPECT_STREQ(label, L"2 R&D ");
    EXPECT_STREQ(mnemonic, L"2");
    EXPECT_FALSE(find_child(menu, "Arrange")->sensitive); // no window is an icon

    null_widgets::press("Window", "uifwinbtn_1");
    EXPECT_EQ(_uif_get_clientstack_focus(), live("wina", "wina"));
    EXPECT_THAT(null_widgets::calls_of([] { null_widgets::press("Window", "Tile"); }, {"tile"}),
                ElementsAre("tile windows"));

    // Buttons belong to places in the list, not to windows: with A gone, R&D moves from
    // uifwinbtn_2 to uifwinbtn_1 and its label from 2 to 1.
    close_client("wina");
    EXPECT_EQ(entries_of(menu).back(), "uifwinbtn_1");
    _uif_get_menuelement_label(find_child(menu, "uifwinbtn_1"), &label, &mnemonic);
    EXPECT_STREQ(label, L"1 R&D ");
    close_client("winb");
    EXPECT_FALSE(cascade->sensitive);
}

TEST_F(Menus, FromTheTenthWindowOnADialogListsThemAll) {
    for (int number = 0; number < 12; number++)
        open_client("many" + std::to_string(number), std::to_string(number) + ". window");
    null_widgets::press("demo", "Window");
    EXPECT_EQ(entries_of(live("Window", "Window")).back(), "More");
    for (const char *const how : {"ok", "client_list"}) {
        null_widgets::press("Window", "More");
        EXPECT_EQ(uif_line_count("stdlist", "client_list"), 12);
        null_widgets::select("stdlist", "client_list", {*how == 'o' ? 10 : 3});
        uif_callback("stdlist", how, reason::activate);
        EXPECT_FALSE(live("stdlist", "stdlist"));
        EXPECT_STREQ(_uif_get_clientstack_focus()->name, *how == 'o' ? "many10" : "many3");
    }
    for (int number = 0; number < 12; number++)
        close_client(("many" + std::to_string(number)).c_str());
}

TEST_F(Menus, BarsTakeTurns) {
    const uif_component *const first = _uif_get_main_menubar();
    show_menu_bar("turnbar", "MenuBar NoHelp\nEdit \"&Edit\" CascadeButton turnedit\n");
    EXPECT_STREQ(_uif_get_main_menubar()->name, "turnbar");
    // Only the bar in use has a widget; the first one loses its own here and gets it back when the
    // default bar is loaded again.
    EXPECT_FALSE(widget_of(first));
    // Loading the bar that is already shown is no error.
    EXPECT_EQ(_uif_load_menubar("turnbar"), 0);
    EXPECT_EQ(_uif_load_default_menubar(), 0);
    EXPECT_EQ(_uif_get_main_menubar(), first);
    EXPECT_TRUE(widget_of(first));

    write_file("nobar.res", "Menu\nx \"&X\" PushButton\n");
    // The wrong type of component is reported, but the result is still 0; a null name gives 4.
    EXPECT_THAT(reported_by([] { EXPECT_EQ(_uif_load_menubar("nobar"), 0); }),
                HasSubstr("cannot create menubar: nobar is the wrong type of component"));
    EXPECT_EQ(_uif_load_menubar(nullptr), 4);
}

TEST_F(Menus, CanBeExchangedUnderTheirButton) {
    write_file("before.res", "Menu\nOne \"&One\" PushButton\n");
    write_file("behind.res", "Menu\nTwo \"&Two\" PushButton\n");
    show_menu_bar("exchange", "MenuBar\nEdit \"&Edit\" CascadeButton before\n");
    const auto opened = [] {
        null_widgets::press("exchange", "Edit");
        return std::string(null_widgets::menu_of(live("exchange", "Edit"))->name);
    };
    EXPECT_EQ(opened(), "before");
    // The menu called before has already been opened, so this replaces a loaded menu and not just
    // a name in the bar.
    EXPECT_EQ(_uif_load_menu("behind", "exchange", "Edit", nullptr, 0), 0);
    EXPECT_EQ(opened(), "behind");

    const struct {
        const char *menu, *cascade, *message;
    } refused[] = {
        {"behind", "Edit", "uif_load_menu: Menu behind already loaded"},
        {"missing", "Edit", "uif_load_menu: unable to load menu missing"},
        {"before", "View", "uif_load_menu: Cascade View not found"},
    };
    // Each refusal returns 4 with its own message, and the menu under Edit stays as it was, which
    // the check behind the loop confirms.
    for (const auto &[menu, cascade, message] : refused)
        EXPECT_THAT(reported_by([&] { EXPECT_EQ(_uif_load_menu(menu, "exchange", cascade, nullptr, 0), 4); }),
                    HasSubstr(message));
    EXPECT_EQ(opened(), "behind");
}

TEST_F(Menus, DontLeadToThemselves) {
    write_file("circle.res", "Menu\nFurther \"&Further\" CascadeButton further\n");
    write_file("further.res", "Menu\nBack \"&Back\" CascadeButton circle\n");
    show_menu_bar("circlebar", "MenuBar\nEdit \"&Edit\" CascadeButton circle\n");
    null_widgets::press("circlebar", "Edit");
    null_widgets::press("circle", "Further");
    EXPECT_TRUE(null_widgets::menu_of(live("circle", "Further")));
    // circle opens further, and Back in further names circle again. The link is refused when Back
    // is pressed, so Back stays without a menu while the way down to further keeps working.
    EXPECT_THAT(reported_by([] { null_widgets::press("further", "Back"); }),
                HasSubstr("Menu circle leads to itself at Back"));
    EXPECT_FALSE(null_widgets::menu_of(live("further", "Back")));
}

TEST_F(Menus, AreOpenToTheButtonsOfToolBars) {
    write_file("toolmenu.res", "Menu\nPrint \"&Print\" PushButton\nRuler \"&Ruler\" CheckButton\n");
    show_menu_bar("toolmenus", "MenuBar\nEdit \"&Edit\" CascadeButton toolmenu\n");
    uif_set_callback("toolmenu", "Print", note, "print");
    uif_set_callback("toolmenu", "Ruler", note, "ruler");
    // A press goes through three steps: the tool button print names the command p, p names the
    // entry Print below the cascade button Edit, and that entry runs the callback set for
    // toolmenu. The menu itself is not opened here.
    write_file("tools.res", "ToolBar\n"
                            "p \"p\" Command Action Edit/Print\n"
                            "r \"r\" Command Action Edit/Ruler\n"
                            "print \"Print\" PushButton Action p\n"
                            "ruler \"Ruler\" PushButton Action r\n");
    ASSERT_EQ(uif_add_toolbar("tools", "tools"), 0);
    null_widgets::press("tools", "print");
    // Ruler is a check button, so the tool button follows its state: the first press sets it and
    // the button looks pressed in, the second clears it and lets the button out.
    EXPECT_THAT(null_widgets::calls_of([] { null_widgets::press("tools", "ruler"); }, {"press in"}),
                ElementsAre("press in ruler"));
    EXPECT_TRUE(uif_toggle_get_state("toolmenu", "Ruler"));
    EXPECT_THAT(null_widgets::calls_of([] { null_widgets::press("tools", "ruler"); }, {"let out"}),
                ElementsAre("let out ruler"));
    EXPECT_THAT(called, ElementsAre("print", "ruler", "ruler"));
    // A menu entry that is not active also stops the tool button that leads to it, so the count
    // stays at 3.
    uif_set_active("toolmenu", "Print", 0);
    null_widgets::press("tools", "print");
    EXPECT_EQ(called.size(), 3u);
    uif_remove_toolbar("tools");
}
