// The application "demo" with menus of the test's own.
#pragma once
#include "uif/core/noted_calls.h"
#include "uif/core/running_application.h"
#include "uif/menus.h"

class menu_application : public running_application {
protected:
    menu_application() {
        called.clear();
        for (uif_component *const left_open : _uif_get_clientarea_data()->clients)
            _uif_id_remove_window(left_open);
        uif_process_destroy_list();
    }
    ~menu_application() override { _uif_load_default_menubar(); }

    // Shows a menu bar, of the resource text, that has this name.
    void show_menu_bar(const std::string &name, const std::string &text) {
        write_file((name + ".res").c_str(), text);
        EXPECT_EQ(_uif_load_menubar(name.c_str()), 0);
    }

    // Opens a menu of the resource text from a menu bar of its own. Its messages are in reported.
    uif_component *open_menu(const std::string &name, const std::string &text) {
        write_file((name + ".res").c_str(), text);
        const std::string bar = name + "bar";
        reported = reported_by([&] {
            show_menu_bar(bar, "MenuBar NoWindow NoHelp\nmenu \"&Menu\" CascadeButton " + name + "\n");
            null_widgets::press(bar.c_str(), "menu");
        });
        return live(name.c_str(), name.c_str());
    }
};
