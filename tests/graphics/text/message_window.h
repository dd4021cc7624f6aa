// A message window of ten lines, whose device writes down the texts that it draws. What the user types comes from a
// text: each character is a key.
#pragma once
#include "base/system_info.h"
#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/text/messages/output.h"
#include "graphics/toolkit_windows.h"

#include <string>
#include <utility>
#include <vector>

class MessageWindow : public ToolkitWindows {
protected:
    MessageWindow() {
        use_device();
        set_input_mode(input_modes::interactive);
        window = get_message_window_ptr()->drawing;
        for (graph_window *each = get_first_window(); each; each = each->next) {
            each->functions.horchar = [](graph_window *, const float *, const wchar_t *text) {
                written().push_back(text);
                return 0;
            };
            each->functions.get_buttons_pointers = next_key;
            each->functions.ring_bell = [](graph_window *, int times) { return bells() += times; };
        }
        initialize_message_window();
        disable_replace_next_msg();
        taken();
        bells() = 0;
        keys().clear();
    }

    // What was drawn since the last call.
    static std::vector<std::wstring> taken() { return std::exchange(written(), {}); }
    static std::wstring &keys() {
        static std::wstring left;
        return left;
    }
    static int &bells() {
        static int count;
        return count;
    }

    // The current line, then those before it.
    static std::vector<std::wstring> lines() {
        std::vector<std::wstring> shown = {get_cur_msg_line(nullptr)};
        const wchar_t *line;
        for (int row = 0; (line = get_visible_msg_hist_line(row, nullptr)) && *line; row++)
            shown.push_back(line);
        return shown;
    }

    graph_window *window;

private:
    static std::vector<std::wstring> &written() {
        static std::vector<std::wstring> texts;
        return texts;
    }
    // A reader that wants more than the test has typed would wait for ever.
    static int next_key(graph_window *, int *id, double *, int *picked, int *, int *, int *, const wchar_t **typed,
                        menu_row *, resize_record **, input_event *) {
        static wchar_t key[2];
        *id = -1;
        *picked = 0;
        if (keys().empty()) throw std::runtime_error("nothing left to type");
        key[0] = keys().front();
        keys().erase(0, 1);
        *typed = key;
        return 0;
    }
};
