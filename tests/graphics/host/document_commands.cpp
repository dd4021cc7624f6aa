// Text windows: files shown, edited, and saved. What is typed comes from a trail, if there is one.
#include "base/formatter.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/host/commands.h"
#include "graphics/text/documents/editor.h"
#include "graphics/text/documents/files.h"
#include "graphics/text/documents/information.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

namespace {

// Script words are narrow, but the editor, the trail and typefile are given wide text.
std::wstring wide_word(host_line &line) {
    return to_wide(line.word().c_str());
}

// Without a second word the editor takes its keys in the input mode that is already set. With one,
// that trail is opened as input for this one call.
void edit_file(host_line &line) {
    const std::wstring file = wide_word(line);
    if (line.ended()) {
        kov_printf("%d\n", koveditor(file.c_str(), file.c_str()));
        return;
    }
    const std::wstring keys = wide_word(line);
    // The mode is noted before the switch to the trail and put back once the trail is closed, so
    // the commands behind this one read their input as before.
    const int mode = get_input_mode();
    trl_open_input(keys.c_str());
    set_input_mode(input_modes::trail);
    kov_printf("%d\n", koveditor(file.c_str(), file.c_str()));
    trl_close_input();
    set_input_mode(mode);
}

// Rows count from 1. The loop ends at the first row for which txttool_get_visible_line answers 0,
// so no row count is needed.
void show_text_window(host_line &) {
    const int document = txttool_id_from_window(get_txt_tool_window());
    text_line text;
    for (int row = 1; txttool_get_visible_line(document, row, text); row++)
        kov_printf("%ws\n", text);
}

const host_commands documents{
    {"edit_file", "FILE [TRAIL]", edit_file},
    {"show_file", "FILE", [](host_line &line) { kov_printf("%d\n", typefile(wide_word(line).c_str())); }},
    {"text_window", "", show_text_window},
    {"save_text_window", "", [](host_line &) { txttool_dump(); }},
};

} // namespace
