#include "graphics/trail/training.h"

#include "base/formatter.h"
#include "base/scanner.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/messages/keyed_format.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/layout.h"
#include "graphics/menus/making.h"
#include "graphics/menus/records.h"
#include "graphics/messages.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/trail/comment_actions.h"
#include "graphics/trail/reading.h"
#include "graphics/trail/training_checks.h"
#include "graphics/trail/training_text.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>
#include <vector>

namespace {

struct option {
    std::wstring text, keyword = L"`ignore", argument = L"`ignore";
};
struct option_menu {
    std::wstring name;
    std::vector<option> options;
};

struct {
    std::vector<option_menu> menus;
    int stopped_graphics = 0; // the type that comes back, 0 while they run
} lesson;

int go_on(int, const wchar_t *const *) {
    return 1;
}

// Files in windows.

int type_file(int count, const wchar_t *const *words) {
    wchar_t prompt[256] = L"";
    smsg_put_buffer(prompt, std::size(prompt), "Hit Return to continue ('e' to exit, 'q' to quit");
    const training_window_place place = get_training_window_place();
    const text_display display{prompt, place.x, place.y, place.rows, place.columns, 'e'};
    for (int i = 1; i < count; i++) {
        const std::wstring file = find_training_file(words[i]);
        const int answer = file.empty() ? 0 : kov_typefile_variable_size(file.c_str(), -1, display);
        if (answer == 1) continue;
        if (answer == 0) kov_printf(" W: can't type %ws \n", words[i]);
        if (answer == 0) continue;
        disarm_step_stop();
        return 0;
    }
    return 1;
}

int ignore_errors(int, const wchar_t *const *) {
    set_trl_ignore_flag();
    return 1;
}
int heed_errors(int, const wchar_t *const *) {
    unset_trl_ignore_flag();
    return 1;
}
int set_delay(int count, const wchar_t *const *words) {
    int delay;
    if (count > 1 && kov_wsscanf(words[1], "%d", &delay) == 1 && delay >= 0) set_trail_delay(0, words[1]);
    return 1;
}

int stop(int, const wchar_t *const *) {
    return trl_stop();
}

// Drawing.

int trl_stop_add_graphics(int, const wchar_t *const *) {
    if (!get_graphics_type()) return 1;
    lesson.stopped_graphics = get_graphics_type();
    set_graphics_type(0);
    return 1;
}
int trl_resume_add_graphics(int, const wchar_t *const *) {
    if (!lesson.stopped_graphics) return 1;
    set_graphics_type(std::exchange(lesson.stopped_graphics, 0));
    kovmenu_map_all_unmapped(0);
    kovwind_map_all_unmapped(0);
    return 1;
}

int _train_ovrd_sys_typefile_input(int, const wchar_t *const *) {
    set_sys_typefile_input(1);
    return 1;
}
int _train_rstr_sys_typefile_input(int, const wchar_t *const *) {
    set_sys_typefile_input(0);
    return 1;
}

// Choices that lead to other places in the lesson.

int go_to_label(int count, const wchar_t *const *words) {
    return count > 1 && trl_goto_label(words[1]) == 0;
}

bool is_keyword(const wchar_t *word) {
    static constexpr const char *keywords[] = {"file",
                                               "text",
                                               "textwindow_hints",
                                               "breakpoint",
                                               "graphics_stop",
                                               "graphics_resume",
                                               "user_pick",
                                               "stop_typefile",
                                               "nostop_typefile",
                                               "user_menu_pick",
                                               "marker",
                                               "cont_at",
                                               "ignore",
                                               "menu_options",
                                               "display_menus",
                                               "display_menu",
                                               "user_input",
                                               "set_window_output",
                                               "unset_window_output"};
    return *word == L'`' &&
           std::ranges::any_of(keywords, [=](auto keyword) { return !wu_strcmp_s(word + 1, keyword); });
}

// An option is a text, a keyword and its argument; only the last one may be shorter.
int define_menu(int count, const wchar_t *const *words) {
    if (count < 2) return 0;
    option_menu menu{words[1], {}};
    for (int i = 2; i < count;) {
        option added{words[i++]};
        if (i < count) {
            if (!is_keyword(words[i])) return 0;
            added.keyword = words[i++];
        }
        if (i < count) added.argument = words[i++];
        menu.options.push_back(std::move(added));
    }
    lesson.menus.push_back(std::move(menu));
    return 1;
}

int make_menu(const std::string &name, const option_menu &menu, int shown) {
    std::vector<const wchar_t *> keys, helps;
    for (int i = 0; i < shown; i++)
        keys.push_back(menu.options[i].text.c_str());
    keys.push_back(menu.name.c_str());
    helps.assign(keys.size(), L"User menu");
    keys.push_back(nullptr);
    helps.push_back(nullptr);
    if (kovmenu_create_from_strings(name.c_str(), keys.data(), helps.data(), nullptr, nullptr) < 0) return -1;
    kovmenu_on_button(name.c_str(), name.c_str(), leave_menu, 0, 0);
    return kovmenu_make(0, name.c_str());
}

int display_menu(int count, const wchar_t *const *words) {
    constexpr std::size_t most_shown = 8;
    if (count < 2) return 0;
    const auto found = std::ranges::find(lesson.menus, words[1], &option_menu::name);
    if (found == lesson.menus.end() || found->options.empty()) return 0;
    const option_menu menu = *found; // going to a label may end the lesson
    const int shown = static_cast<int>(std::min(menu.options.size(), most_shown));
    const std::string name = to_narrow(menu.name.c_str()) + " User";
    if (make_menu(name, menu, shown) < 0) return 0;
    std::wstring command;
    int key;
    train_get_input_menu(&command, &key);
    if (kovmenu_is_up(name.c_str())) kovmenu_exit_up();
    for (int i = 0; i < shown; i++) {
        const option &picked = menu.options[i];
        if (wu_strcmp(picked.text.c_str(), command.c_str())) continue;
        if (!wu_strcmp_s(picked.keyword.c_str(), "`cont_at")) trl_goto_label(picked.argument.c_str());
        break;
    }
    return shown;
}

// The user has closed a window by its frame in which he didn't work.
int close_window(int count, const wchar_t *const *words) {
    int id;
    if (count > 1 && kov_wsscanf(words[1], "%d", &id) == 1 && is_window_id_valid(id))
        abort_edit_window(get_window_address(id));
    return 1;
}

// The actions.

struct action_row {
    const char *name;
    trl_comment_function function;
};
constexpr action_row actions_of_all_trails[] = {
    {"type_file", type_file},
    {"ignore_trail_error_start", ignore_errors},
    {"ignore_trail_error_end", heed_errors},
    {"trail_delay", set_delay},
    {"close_window", close_window},
};
constexpr char pause_action[] = "pause"; // stays when a lesson has ended
constexpr action_row actions_of_lessons[] = {
    {"breakpoint", stop},
    {"file", open_training_text},
    {"text", show_training_text},
    {"textwindow_hints", train_set_typefile_params},
    {"graphics_stop", trl_stop_add_graphics},
    {"graphics_resume", trl_resume_add_graphics},
    {"stop_typefile", _train_ovrd_sys_typefile_input},
    {"nostop_typefile", _train_rstr_sys_typefile_input},
    {"user_pick", trl_user_pick},
    {"user_menu_pick", trl_user_menu_pick},
    {"marker", go_on},
    {"cont_at", go_to_label},
    {"menu_options", define_menu},
    {"display_menu", display_menu},
    {"user_input", trl_user_input},
    {"prompt", trl_user_prompt},
    {"ignore", go_on},
    {"set_window_output", use_training_window},
    {"unset_window_output", use_message_window},
};

int train_close_handler() {
    close_training_text();
    lesson.menus.clear();
    trl_resume_add_graphics(0, nullptr);
    end_training_checks();
    train_close_process(0);
    return train_sp_functions(0);
}

// The stop behind each step.

enum class stop_answer { go_on, stop_again, end };

// Neither the trail nor the checks of the lesson hear of an answer that is for the stop, and no further step begins.
class question_aside {
public:
    question_aside() = default;
    ~question_aside() {
        set_trl_kbd_input(check);
        trl_enable_output(output);
    }
    question_aside(const question_aside &) = delete;

private:
    const int output = trl_enable_output(0);
    const trl_kbd_input check = set_trl_kbd_input(nullptr);
    const graphic_training_input no_steps;
};

stop_answer ask_in_messages() {
    const question_aside aside;
    wchar_t answer[20] = L"";
    const int status = msg_get(msg_word, answer, 20, "Hit <CR> to continue or %0w to exit:", L"'e'");
    if (status || !*answer) return stop_answer::go_on;
    return *answer == L'e' ? stop_answer::end : stop_answer::stop_again;
}

stop_answer ask_in_text_window() {
    const int answer = train_wait_msg_put("Hit <CR> to continue or %0w to exit:", L"'e'");
    if (answer > 0) return stop_answer::go_on;
    if (answer == 0) return stop_answer::stop_again;
    return user_leaves_lesson() ? stop_answer::end : stop_answer::stop_again;
}

stop_answer ask_user() {
    const live_input input;
    return training_text_window_is_open() ? ask_in_text_window() : ask_in_messages();
}

} // namespace

live_input::live_input() : mode(get_input_mode()), version(trl_set_input_version(0)), brake_route(get_brake_route()) {
    set_input_mode(live_input_mode());
    set_brake_route(1);
}
live_input::~live_input() {
    set_brake_route(brake_route);
    trl_set_input_version(version);
    set_input_mode(mode);
}

static void arm_step_stop(int (*function)()) {
    set_notify_point_picked(function);
    set_notify_command_exec(function);
}
void disarm_step_stop() {
    arm_step_stop(nullptr);
}

int trl_stop() {
    const bool replays = get_input_mode() == input_modes::trail;
    const bool is_wanted = replays || (!training_text_is_shown() && get_trail_single_step());
    if (!get_graphics_type() || !is_wanted) return 1;
    const entered_window same_as_now(get_current_window_ptr());
    const stop_answer answer = ask_user();
    if (answer != stop_answer::stop_again) disarm_step_stop();
    if (answer != stop_answer::end) return 1;
    train_close_process(0);
    trl_close_input();
    return 0;
}

void init_trl_sp_functions() {
    for (const auto &[name, function] : actions_of_all_trails)
        trl_on_comment(name, function);
}

int train_sp_functions(int on) {
    if (on) trl_on_comment(pause_action, stop);
    for (const auto &[name, function] : actions_of_lessons)
        trl_on_comment(name, on ? function : nullptr);
    trl_on_close_input(on ? train_close_handler : nullptr);
    arm_step_stop(on ? trl_stop : nullptr);
    return 1;
}
