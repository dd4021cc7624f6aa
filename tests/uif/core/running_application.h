// The application of tests/uif/demo, started without a screen. It stays for all tests of a run, as do its entities:
// tests give their windows names of their own.
#pragma once
#include "support/source_path.h"
#include "uif/component_life.h"
#include "uif/core/framework_files.h"
#include "uif/core/null_widgets.h"
#include "uif/instances.h"
#include "uif/uif.h"
#include "uif/xp_windows.h"

class running_application : public framework_files {
protected:
    running_application() {
        if (!is_uif_application()) start();
    }
    // Windows that wait to be shown would appear in another test, and macros would wait for popups that are still open.
    ~running_application() override {
        uif_process_create_list();
        while (const uif_component *const popup = XpGetBlockingComponent())
            uif_destroy_entity(popup->name);
    }

    // Opens a popup of the resource text, with its name, and shows it. Its messages are in reported.
    uif_component *open_popup(const char *name, const std::string &text) {
        read_entity(name, text);
        reported += reported_by([&] {
            EXPECT_EQ(uif_popup_window(name, name), 0);
            uif_process_create_list();
        });
        return live(name, name);
    }

    static uif_component *live(const char *window, const char *component) {
        return uif_get_component_of_entity(window, component, component_db::instances);
    }

private:
    void start() {
        std::filesystem::current_path(source_path("tests/uif/demo"));
        int argc = 1;
        char name[] = "demo", *argv[] = {name, nullptr};
        const uif_attr quiet = attr(attribute::no_trail, 1);
        reported = reported_by([&] {
            EXPECT_EQ(uif_initialize(&argc, argv, "demo", "Demo", 1, &quiet, 1), 0);
            EXPECT_TRUE(uif_find_or_read_entity("demofile")); // its menu opens later
        });
        std::filesystem::current_path(directory.path);
    }
};
