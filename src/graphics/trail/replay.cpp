// Input that doesn't come from a screen: lines of a trail or of standard input, and commands that wait in a buffer.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/scanner.h"
#include "base/string_twins.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/time_records.h"
#include "base/wide_strings.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_names.h"
#include "files/search/search_components.h"
#include "graphics/back_end.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <sstream>

namespace {

enum replayed_file { trail_file = 1, training_file = 2 };

struct {
    int kind = trail_file;
    int delay; // seconds before each line
    int single_step;
    // Lets take_pick accept incomplete lines, which otherwise fail the trail.
    int ignores_errors;
} replay;

int fail_trail() {
    trail_error(get_run_mode());
    return line_answer::nothing;
}
int fail_line(int items) {
    kov_printf("get_non_graphic_input %d items found trail file failed\n", items);
    return fail_trail();
}

// True when the menu item found for the command has a key text with which the command begins,
// letter for letter. Without a menu, item isn't looked at.
bool is_written_like_its_item(const std::string &command) {
    int item;
    const std::wstring text = to_wide(command.c_str());
    const int slot = find_menu_of_command(text.c_str(), &item);
    return slot >= 0 && text.starts_with(key_text_of_menu_item(index_of_active_menu(slot), item));
}

// In capitals, without blanks at its end, unless there is an item for it as it stands: lists may hold things, such as
// files, that differ in nothing else.
std::string command_in(std::string_view line) {
    const std::string text(line.substr(0, line.find_first_of("\r\n")));
    std::string trimmed = text;
    while (!trimmed.empty() && is_white_space(trimmed.back()))
        trimmed.pop_back();
    std::string command = trimmed;
    std::ranges::transform(command, command.begin(), uppercase);
    // The spelling with its blanks is tried before the trimmed one. "Notes  " is tried as it
    // stands, then as "Notes", and becomes "NOTES" when neither is an item's own spelling.
    for (const std::string &written : {text, trimmed})
        if (written != command && is_written_like_its_item(written)) return written;
    return command;
}

bool echoes_lines() {
    return !user_run_mode() || get_graphics_type() == 0;
}

// Lines that belong to tools, and are used up by them.
bool run_special_line(const char *line) {
    // The first two lines are only special while the thermometer is there. Without it they go on
    // to take_line like others.
    if (get_thermo_status() && std::strcmp(line, "@@Dynamic Drag\n") == 0) {
        bound::process_dynamic_drag_trl(line);
        return true;
    }
    if (get_thermo_status() && std::strcmp(line, "@ transvec\n") == 0) {
        bound::process_transvec_trl(line);
        return true;
    }
    if (!std::string_view(line).starts_with("Spaceball")) return false;
    // Values that the line lacks stay 0.
    int operation = 0, values[6] = {};
    kov_sscanf(line, "Spaceball (%d) %d %d %d %d %d %d\n", &operation, &values[0], &values[1], &values[2], &values[3],
               &values[4], &values[5]);
    bound::sball_operation_ptr(operation, values);
    return true;
}

bool read_trail(narrow_trail_line &line) {
    do {
        if (!trl_get(line)) {
            process_eof();
            return false;
        }
        // Waits before a special line runs as well, as those are used up inside this loop.
        exec_delay();
    } while (run_special_line(line));
    return true;
}

// The end of standard input is the end of the session: all menus are left, and no wait for a pick begins again.
bool read_standard_input(narrow_trail_line &line) {
    if (std::fgets(line, sizeof line, stdin)) return true;
    set_kov_exit_flag(1);
    set_current_cmd(input_command::dialog);
    return false;
}

int run_dialog_line(const char *line) {
    // The toolkit's function is bound at run time. Without it the line can't be replayed and the
    // trail fails.
    if (!bound::toolkit_process_dlg_trl_event) return fail_trail();
    bound::toolkit_process_dlg_trl_event(to_wide(line).c_str());
    return line_answer::taken;
}

int run_mouse_callback(const char *line) {
    if (get_run_mode() == trace_start_up) kov_printf("inbuf: %s\n", line);
    vector point = {};
    int window, button, held, result = 1;
    // The line is "**x y window button held", and all five values are needed.
    const int items = kov_sscanf(line + 2, "%lf %lf %d %d %d", &point[0], &point[1], &window, &button, &held);
    if (items != 5) return fail_line(items);
    // A line for a window that doesn't exist is used up without effect, and the trail goes on.
    if (is_window_id_valid(window)) do_window_mouse_callback(window, point, button, held, &result);
    return line_answer::taken;
}

int read_actions(const char *line, fired_action **values) {
    if (get_run_mode() == trace_start_up) kov_printf("inbuf: %s\n", line);
    // Starts with no elements, so that the check behind the loop sees only what this line has
    // added.
    xar_alloc_or_resize(values, 0, 5);
    std::istringstream words(line + 1);
    for (std::string name; words >> name;) {
        double value;
        // Names and values come in pairs: "*a 1 b 2" gives two actions, while "*a 1 b" fails at b,
        // with one item found. The pairs read before a failure stay in the array, but the answer
        // isn't line_answer::actions.
        const bool has_value = bool(words >> value);
        const int group = ag_id_from_name(name.c_str());
        if (!has_value || group < 0) {
            kov_printf("get_non_graphic_input: bad action group %s, trail file failed\n", name.c_str());
            kov_printf("                       %d items found\n", 1 + has_value);
            return fail_trail();
        }
        const fired_action action = {group, value, 0};
        xar_append(values, 1, &action);
    }
    // Reached with an empty array when nothing stands behind the "*".
    if (!xar_elements(*values).empty()) return line_answer::actions;
    kov_printf("get_non_graphic_input: %d actions found, trail file failed\n", 0);
    return fail_trail();
}

// A button was pressed where the user was, unless the next line tells of a change.
window_ref *window_of_pick(int button) {
    graph_window *const current = get_current_window_address();
    // Without a button the viewing window isn't touched.
    if (!(button & pick_code::buttons)) return current;
    set_viewing_window(current);
    window_ref *const changed = get_viewing_window();
    if (!changed) set_viewing_window(current); // there is no such window
    return changed ? changed : current;
}

// The window of a replayed pick, which the trail may have given to a gauge of the thermometer.
window_ref *place_pick(double *pick, int button) {
    thermo_status *const tool = get_thermo_status();
    if (!tool) return window_of_pick(button);
    // The place by the recorded coordinates, which holds unless the trail has a thermopick line
    // behind the pick.
    int place = check_thermo_trail_pick(tool, pick);
    narrow_trail_line next;
    if (trl_look(next) && std::strcmp(next, "@ thermopick\n") == 0) {
        // The first call takes the "@ thermopick" line and the second the line behind it, whose
        // contents aren't used. A fixed point takes the place of the recorded one, and goes into
        // the pick only if it hits the thermometer.
        trl_get(next);
        trl_get(next);
        vector gauge = {0.3, 0.3, 0};
        place = check_thermo_trail_pick(tool, gauge);
        if (place != thermo_elsewhere) std::copy(gauge, gauge + 3, pick);
    }
    // Called for a pick in the thermometer too, because it also updates the viewing window.
    window_ref *const picked = window_of_pick(button);
    return place == thermo_elsewhere ? picked : get_thermo_win();
}

int take_pick(const char *line, double *pick, int *event) {
    // N is none of the letters that decode_trail_data knows, so a line without a letter becomes a
    // pick without a button.
    char letter = 'N';
    std::fill(pick, pick + 3, 0.0);
    const int items = kov_sscanf(line, "%lf %lf %c", &pick[0], &pick[1], &letter);
    set_current_cmd(input_command::pick);
    // "0.5 0.2" gives two items and fails the trail. While errors are ignored it passes, as a pick
    // at that place with the letter N, and a line that can't be read at all as one at 0, 0.
    if (items != 3 && !replay.ignores_errors) return fail_line(items);
    if (echoes_lines()) {
        if (replay.ignores_errors)
            kov_printf("%s", line);
        else
            kov_printf("%d::  %lf %lf %c\n", trl_input_line_number(), pick[0], pick[1], letter);
    }
    decode_trail_data(&pick[0], &pick[1], letter, event);
    // Has to follow the decoding: the place is sought with scaled coordinates, and the window
    // depends on the button.
    window_ref *const window = place_pick(pick, *event);
    if (using_new_device_code()) {
        input_event mouse = {.kind = event_mouse, .modifiers = 0, .window = get_window_id(window), .mouse = {}};
        mouse.mouse = {pick[0], pick[1], *event};
        // A positive answer means that the event has been dealt with, so the caller gets no event.
        // Otherwise the pick goes the same way as without the new device code.
        if (process_event(&mouse, 1) > 0) {
            *event = 0;
            return line_answer::used_up;
        }
    }
    const vector mouse = {pick[0], pick[1], static_cast<double>(*event)};
    set_current_mouse_info(mouse);
    return line_answer::taken;
}

// The first character tells the kind of line: "~" for dialogs, "#" for commands, "**" for mouse
// callbacks and "*" for actions. Whatever has no such mark is read as a pick, and fails there if
// it isn't one.
int take_line(const char *line, double *pick, int *event, fired_action **values) {
    switch (line[0]) {
    case '~':
        return run_dialog_line(line);
    case '#':
        return push_trail_command_string(line, event);
    case '*':
        return line[1] == '*' ? run_mouse_callback(line) : read_actions(line, values);
    case '`':
        if (line[1] == 'u') return line_answer::nothing; // a place for a pick of the user
        break;
    }
    return take_pick(line, pick, event);
}

// When no command was processed, the first notify callback gets its turn. The answer is the same
// in both cases.
int take_buffered_command() {
    if (!process_next_buffered_command()) handle_first_notify_CB();
    return line_answer::taken;
}

const wchar_t *training_directory() {
    const wchar_t *const directory = kov_search_get_path(L"TRAIN_FILE_PATH");
    return directory ? directory : L"";
}

// Empty when the user chose none.
std::wstring choose_file(int kind) {
    wchar_t pattern[] = L"*.txt", training_pattern[] = L"*.txa";
    file_question question;
    question.pattern = kind == training_file ? training_pattern : pattern;
    if (kind == training_file) question.directory = training_directory();
    file_name *files = nullptr;
    const int answer = kovmenu_select_inquire_files(question, &files);
    if (answer != 1 && answer != typed_name) return {};
    // A typed name is passed on as it is. If it has a version number, trl_open_input refuses it.
    if (answer == typed_name) return files[0];
    wide_path name;
    // Names from the list lose their version, since trl_open_input takes none.
    strip_version_from_fname(files[0], name);
    return name;
}

} // namespace

int get_non_graphic_input(double *pick, int *event, fired_action **values) {
    // Stays in force for lines that set no command of their own, such as those of dialogs and
    // mouse callbacks. Picks and typed commands replace it.
    set_current_cmd(input_command::waiting);
    *event = 0;
    narrow_trail_line line;
    switch (get_input_mode()) {
    case input_modes::trail:
        return read_trail(line) ? take_line(line, pick, event, values) : line_answer::nothing;
    case input_modes::standard_input:
        return read_standard_input(line) ? take_line(line, pick, event, values) : line_answer::nothing;
    case input_modes::buffered:
        return take_buffered_command();
    case input_modes::interactive:
        kov_printf(" get non graphic input : input mode is GRAPHICS\n\n");
        return fail_trail();
    // Unlike the interactive mode, which only fails the trail, an unknown mode ends in crash.
    default:
        kov_printf(" get non graphic input : input mode is UNKNOWN\n\n");
        fail_trail();
        return crash();
    }
}

bool trl_tells_all_changes() {
    return trl_vers_is_less(422);
}

int decode_trail_data(double *x, double *y, char letter, int *event) {
    const int kind = uppercase(letter);
    if (kind == 'D') { // y is the code of a device's key
        // Written this way round the test also turns away NaN, for which every comparison is
        // false. Larger values might not fit an int. The event then keeps what the caller put
        // there.
        if (!(std::abs(*y) < 1e9)) return 0;
        const int code = static_cast<int>(*y + 0.5);
        *y = code;
        // Another code is still rounded into y, 64.7 to 65 for instance, but sets no event. The
        // coordinates of a key aren't scaled.
        if (code & pick_code::device_keys) *event = code;
        return 0;
    }
    switch (kind) {
    case 'L':
        *event = pick_code::left;
        break;
    case 'R':
        *event = pick_code::right;
        break;
    case 'M':
        *event = pick_code::middle;
        break;
    case 'A':
        *event = pick_code::dragged_left;
        break;
    case 'B':
        *event = pick_code::dragged_middle;
        break;
    case 'C':
        *event = pick_code::dragged_right;
        break;
    default:
        *event = pick_code::none;
    }
    // Both coordinates are multiplied by upper[0], so the proportion between them is kept: with
    // 1.25 there, 0.5 and 0.4 become 0.625 and 0.5.
    vector lower, upper = {1, 1, 0};
    get_window_outline(get_base_window_ptr(), lower, upper);
    *x *= upper[0];
    *y *= upper[0];
    return 0;
}

int push_trail_command_string(const char *line, int *event) {
    // Skips the "#". "#done " becomes DONE, unless an item is spelt as the line is.
    const std::string command = command_in(line + 1);
    if (command.empty()) return line_answer::used_up; // no item has an empty key: the wait goes on
    if (trl_tells_all_changes()) set_viewing_window(get_current_window_address()); // unless one follows
    push_command_on_stack(command.c_str(), 1);
    if (echoes_lines()) kov_printf("%d::  #%s\n", trl_input_line_number(), command.c_str());
    set_current_cmd(input_command::typed);
    *event = 0;
    return 0;
}

int execute_trail(int kind) {
    const int mode = get_input_mode();
    if (mode == input_modes::trail)
        msg_put("Enter Trail file name [QUIT]: ( stop the running trail )");
    else
        msg_put(kind == training_file ? "Enter train file name" : "Enter file name ");
    // The user has to be able to answer while a trail is running, so input is live for the
    // question. In buffered mode it stays as it is.
    if (mode != input_modes::buffered) set_input_mode(live_input_mode());
    const std::wstring file = choose_file(kind);
    // Restored before the trail is started, because execute_trail_low goes by the mode to see
    // whether another trail has to be closed.
    set_input_mode(mode);
    return execute_trail_low(kind, file.c_str());
}

int execute_trail_low(int kind, const wchar_t *file) {
    // An empty name means that no file was chosen. A running trail then goes on.
    if (!*file) return 0;
    const wchar_t *base;
    parse_filename(file, nullptr, &base, nullptr, nullptr);
    if (base && wu_strcmp_s(base, "TRAIL") == 0) { // the one that is being written
        msg_put("Can not used TRAIL.TXT for input ");
        return 0;
    }
    // Comes after the checks of the name, so that a refused TRAIL doesn't stop the trail that is
    // running.
    if (get_input_mode() == input_modes::trail) trl_close_input();
    // Set before the file is opened, since trl_open_input asks executing_train_file for the
    // extension and the places to search.
    replay.kind = kind;
    if (!trl_open_input(file)) return 0;
    // Called while the former input mode is still set.
    switch_return_input_mode();
    set_input_mode(input_modes::trail);
    set_current_cmd(input_command::pick);
    return 1;
}

int executing_train_file() {
    return replay.kind == training_file;
}
// Later trails are looked up as ordinary ones again. Answers the new kind.
int cleanup_train_input_mode() {
    train_set_typefile_params(0, nullptr);
    return replay.kind = trail_file;
}

int set_trail_single_step(int on) {
    return replay.single_step = on;
}
int get_trail_single_step() {
    return replay.single_step;
}

// Text that isn't a number, or a negative one, leaves the former delay in force. The code is
// handed back unchanged.
int set_trail_delay(int code, const wchar_t *seconds) {
    int delay;
    if (kov_wsscanf(seconds, "%d", &delay) == 1 && delay >= 0) replay.delay = delay;
    return code;
}
void exec_delay() {
    // One call for each second of the delay, and none when it is 0.
    for (int i = 0; i < replay.delay; i++)
        qel_delay(10);
}

void set_trl_ignore_flag() {
    replay.ignores_errors = 1;
}
void unset_trl_ignore_flag() {
    replay.ignores_errors = 0;
}
