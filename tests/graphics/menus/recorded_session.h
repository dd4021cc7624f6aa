// A session of a user with menus. It lies in a trail, which can be replayed.
#pragma once
#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/menus/commands/key_sequences.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/trail.h"
#include "graphics/trail/writing.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

class RecordedSession : public MenuScreen {
protected:
    using user_function = decltype(graph_fns::get_buttons_pointers);

    const temporary_directory directory;

    explicit RecordedSession(user_function user) {
        for (int id = 0; id <= get_number_windows(); id++) {
            if (!is_window_id_valid(id)) continue;
            graph_fns &device = get_window_address(id)->functions;
            device.get_buttons_pointers = user;
            device.process_async_command = [](graph_window *, int state) { return process_async_command(state); };
            device.process_click = [](graph_window *, int, const menu_row *row, int *answer) {
                return click_left_button(*row, answer);
            };
        }
        set_get_command_func(seek_command);
    }
    ~RecordedSession() override {
        end_session();
        set_get_command_func(nullptr);
    }

    // Until the user sets the exit flag. The answer is the trail behind its first line.
    static std::string run_menu(const char *menu) {
        trl_open_output();
        kovmenu_make(0, menu);
        printed_by([menu] { kovmenu_action(menu); });
        while (number_active_menus() >= 0)
            kovmenu_exit_up();
        end_session();
        const std::string trail = read_file("trail.txt.1");
        std::filesystem::rename("trail.txt.1", "before.txt");
        return trail.substr(trail.find('\n') + 1);
    }
    // The next session begins with what the user did in the one before.
    static void replay_session() {
        std::filesystem::rename("before.txt", "again.txt");
        EXPECT_EQ(execute_trail_low(1, L"again"), 1);
    }

private:
    static void end_session() {
        trl_close_output();
        trl_close_input();
        trl_set_input_version(0);
        set_input_mode(input_modes::interactive);
        set_kov_exit_flag(0);
        kovmenu_no_exit(0);
        return_exit_value();
        reset_kbd_command_buffer(0);
        reset_select_kbd_data_();
    }
};
