// Tools on a message window's device, with a trail that can be replayed.
#pragma once
#include "base/function_registry.h"
#include "base/text_conversions.h"
#include "files/search/search_components.h"
#include "graphics/commands.h"
#include "graphics/named_functions.h"
#include "graphics/text/message_window.h"
#include "graphics/trail.h"
#include "support/source_path.h"
#include "support/temporary_directory.h"

class RecordedTool : public MessageWindow {
protected:
    // Windows that tools make have the same device, and so the same keys.
    RecordedTool() {
        trl_open_output();
        set_get_command_func(seek_command);
        kov_search_component_set(L"KOV_MENU_DIR", to_wide(source_path("share/text/usascii/menus").c_str()).c_str());
        bound::dep_copy_graphics_fns.rebind(+[](graph_fns *table) {
            *table = get_message_window_ptr()->drawing->functions;
            return 1;
        });
    }
    ~RecordedTool() override {
        stop_replay();
        kov_rebind("dep_copy_graphics_fns", usual_device);
    }

    // What the newest trail holds behind its header.
    static std::string trail() {
        std::string newest; // version 10 comes behind 9
        for (const std::string &name : names_in())
            if (name.starts_with("trail.txt") && name.size() >= newest.size()) newest = name;
        const std::string text = read_file(newest.c_str());
        return text.substr(std::min(header.size(), text.size()));
    }
    static void replay(const std::string &lines) {
        trl_open_output();
        write_file("old.txt", header + lines);
        ASSERT_TRUE(trl_open_input(L"old.txt"));
        set_input_mode(input_modes::trail);
    }
    static void stop_replay() {
        trl_close_input();
        trl_set_input_version(0);
        set_input_mode(input_modes::interactive);
    }

    static inline const std::string header = "!trail file version No. 873\n";
    const temporary_directory directory;

private:
    const bound_function usual_device = kov_call("dep_copy_graphics_fns");
};
