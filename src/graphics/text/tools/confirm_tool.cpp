/*
 * Asks a question in a window with up to four boxes and returns the number of the choice, counted
 * from 1, or -1. confirm_tool fills the one shared record, opens the window, draws it and waits in
 * ask, which reads from the trail, the keys or the terminal. A click becomes the text of its box
 * and an enter key, so pointer and keyboard both end in find_choice. Since there is one record, a
 * second question is refused while the first is open.
 */
#include "graphics/text/tools/confirm_tool.h"

#include "base/diagnostics.h"
#include "base/scanner.h"
#include "base/system_info.h"
#include "base/wide_strings.h"
#include "files/messages/keyed_format.h"
#include "graphics/draw_primitives.h"
#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/text/answers/keys.h"
#include "graphics/text/answers/lines.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/text/tools/button_box.h"
#include "graphics/text/tools/palette.h"
#include "graphics/trail.h"

#include <algorithm>
#include <cwchar>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr std::size_t most_choices = 4;
constexpr int longest_text = 256;
// ask writes this and the number behind the typed text, as in "@ confirm 2"; take_recorded_choice
// reads it back.
constexpr char answer_start[] = "@ confirm";

// In characters, and in lines.
constexpr double margin = 5, box_step = 17, box_width = 12, window_lines = 5;

// The values go to set_text_color_ as they are, so their order matters.
enum box_mode { default_box, highlighted_box, normal_box }; // the colour of its text

// The window is -1 while no question is open. default_choice counts from 1, and a number that fits
// no choice means there is no default; highlighted counts from 0, with -1 for none.
struct {
    int window = -1;
    std::wstring question;
    std::vector<std::wstring> choices;
    int default_choice = 0;
    int highlighted = -1; // from 0
    double character_width = 0, line_height = 0;
} tool;
int is_allowed = 1;

std::wstring translated(const char *key) {
    wchar_t text[longest_text];
    return smsg_put_buffer(text, longest_text, key) ? text : L"";
}

bool is_open() {
    return is_window_id_valid(tool.window);
}
bool is_tool(window_ref *window) {
    return is_open() && get_window_id(window) == tool.window;
}

void measure_character() {
    window_ref *const messages = get_message_window_ptr() ? get_message_window_ptr() : get_current_window_ptr();
    double height;
    get_text_outline(messages, L"Z", &tool.character_width, &height);
    tool.line_height = 1.3 * height;
}

// Boxes start 17 characters apart and are 12 wide, which leaves 5 between them: box 1 runs from 22
// to 34.
double left_of(int choice) {
    return (margin + box_step * choice) * tool.character_width;
}

// -1 between the boxes.
int find_box(double x, double y) {
    // The boxes take up the second line from the bottom. Here the edges belong to the box, unlike
    // in is_inside_box.
    if (y < tool.line_height || y > 2 * tool.line_height) return -1;
    for (int choice = 0; choice < static_cast<int>(tool.choices.size()); choice++)
        if (x >= left_of(choice) && x <= left_of(choice) + box_width * tool.character_width) return choice;
    return -1;
}

void draw_choice(graph_window *window, int choice, box_mode mode) {
    const double left = left_of(choice), width = box_width * tool.character_width;
    const vector lower = {left, tool.line_height, 0}, upper = {left + width, 2 * tool.line_height, 0};
    const std::wstring &text = tool.choices[choice];
    double text_width, text_height;
    get_text_outline(window, text.c_str(), &text_width, &text_height);
    // A text wider than its box starts at the left edge and runs over the right one only.
    const vector start = {left + std::max((width - text_width) / 2, 0.0), 1.2 * tool.line_height, 0};

    const tool_drawing drawing(window);
    draw_button_box(window, lower, upper);
    set_text_color_(window, mode);
    horwchar_(window, start, text.c_str(), tool.line_height);
}

// The highlight wins over the default, so the default box changes its colour while it is pointed
// at.
void draw_choice(graph_window *window, int choice) {
    draw_choice(window, choice,
                choice == tool.highlighted          ? highlighted_box
                : choice == tool.default_choice - 1 ? default_box
                                                    : normal_box);
}

// Also serves as the window's refresh, and so draws from the shared record alone.
int draw_tool(graph_window *window) {
    const tool_drawing drawing(window);
    set_text_color_(window, 0);
    const vector start = {left_of(0), 3 * tool.line_height, 0};
    horwchar_(window, start, tool.question.c_str(), tool.line_height);
    for (int choice = 0; choice < static_cast<int>(tool.choices.size()); choice++)
        draw_choice(window, choice);
    return 1;
}

bool is_worked_by_hand() {
    return get_input_mode() == input_modes::interactive && get_graphics_type();
}

// Where the pointer was comes back once the question has been answered.
class borrowed_pointer {
public:
    borrowed_pointer() : is_borrowed(is_worked_by_hand()) {
        if (is_borrowed) kov_get_mouse_info(&before);
    }
    ~borrowed_pointer() {
        if (is_borrowed && get_current_window_address()) kov_set_mouse(&before);
    }
    borrowed_pointer(const borrowed_pointer &) = delete;

    // To the default, or to the last choice. y is counted from the top, as the device does.
    void move_to_choices() const {
        if (!is_borrowed) return;
        const int count = static_cast<int>(tool.choices.size());
        const int choice = tool.default_choice >= 1 ? std::min(tool.default_choice, count) : count;
        // The boxes' middle lies 1.5 lines above the bottom of a window of 5 lines, which is 3.5
        // from the top.
        const mouse_info target = {.id = tool.window,
                                   .menu_item = -1,
                                   .kind = mouse_info::in_window,
                                   .x = left_of(choice - 1) + box_width / 2 * tool.character_width,
                                   .y = (window_lines - 1.5) * tool.line_height};
        kov_set_mouse(&target);
    }

private:
    // Settled once at the start: the input mode may change while the question is open, and a
    // position that was never read must not be set.
    bool is_borrowed;
    mouse_info before = {.id = -1, .menu_item = -1, .kind = mouse_info::nowhere, .x = 0, .y = 0};
};

class open_tool {
public:
    open_tool() : current(get_current_window_ptr()) {
        double question_width, height;
        get_text_outline(get_message_window_ptr() ? get_message_window_ptr() : current, tool.question.c_str(),
                         &question_width, &height);
        // For two choices the boxes need 5 + 2 * 17 = 39 characters: the last one ends at 34, and
        // the margin follows. A longer question widens the window.
        const double width = std::max(question_width + 2 * margin * tool.character_width,
                                      left_of(static_cast<int>(tool.choices.size())));
        const double place[] = {width, window_lines * tool.line_height, -1, -1};
        kov_window *const window = create_window("CONFIRMATION", window_kind::question, place);
        // The id then stays -1, by which confirm_tool sees that it failed.
        if (!window) return;
        tool.window = get_window_id(window);
        window->drawing->refresh = draw_tool;
    }
    ~open_tool() {
        // The window may have been closed while the question waited, so it is deleted only if it
        // still exists. The same goes for the window that was current before.
        if (is_open()) delete_window_(get_window_address(tool.window));
        if (current && is_window_valid(current)) enter_window(current);
        tool.window = tool.highlighted = -1;
        tool.choices.clear();
        tool.question.clear();
    }
    open_tool(const open_tool &) = delete;

private:
    kov_window *current;
};

// Reading answers.

struct typed_answer {
    std::wstring text;
    int choice = 0; // when the trail has told it
    bool has_ended = false;
};

// The line behind a typed answer: what it came to.
int take_recorded_choice() {
    // Any other line stays in the trail and gives 0, which ask takes as "not told".
    narrow_trail_line line;
    int choice = 0;
    if (!trl_look(line) || !std::string_view(line).starts_with(answer_start)) return 0;
    kov_sscanf(line + std::size(answer_start) - 1, "%d", &choice);
    trl_get(line);
    return choice;
}

typed_answer type_answer() {
    typed_answer answer;
    // The window is checked before each key, because it can vanish while keys are awaited; the
    // answer then counts as ended, not as empty.
    for (int key; is_open() && (key = get_one_graphic_char()) != key_code::enter;)
        if (key == key_code::backspace || key == key_code::del) {
            if (!answer.text.empty()) answer.text.pop_back();
        } else if (is_text_key(key) && answer.text.size() < longest_text - 1) {
            answer.text += letter_of_key(key);
        }
    answer.has_ended = !is_open();
    return answer;
}

typed_answer read_terminal() {
    wchar_t text[longest_answer] = L"";
    // ask records the answer itself, so the trail takes nothing while the line is read.
    const int records = trl_enable_output(0);
    text_gets(text, longest_answer, 0, 1);
    trl_enable_output(records);
    return {.text = text, .has_ended = answers_have_ended()};
}

typed_answer read_answer() {
    if (get_input_mode() == input_modes::trail) {
        wchar_t text[longest_answer];
        if (trl_get_text(text, longest_answer)) return {.text = text, .choice = take_recorded_choice()};
        // At its end the trail may give way to another input mode, and the question then goes on
        // by hand or at the terminal. If the mode is still the trail, no answer can come.
        process_eof();
        if (get_input_mode() == input_modes::trail) return {.text = L"", .has_ended = true};
    }
    return is_worked_by_hand() ? type_answer() : read_terminal();
}

// What was typed may be the beginning of a choice, or go on behind it, as long as no other choice fits as well.
int find_choice(const std::wstring &typed) {
    // -1 means that nothing fits, 0 that several do; ask rejects both. With "Save" and "Save All",
    // typing "Save" gives 1 as an exact match, "Sa" gives 0, and "Saved" gives 1, since only the
    // first four letters are compared with "Save".
    int found = -1;
    for (int i = 0; i < static_cast<int>(tool.choices.size()); i++) {
        const std::wstring &choice = tool.choices[i];
        if (wu_strcmp(choice.c_str(), typed.c_str()) == 0) return i + 1;
        const int compared = static_cast<int>(std::min(choice.size(), typed.size()));
        // An empty choice or text would otherwise fit everything.
        if (compared == 0 || wu_strncmp(choice.c_str(), typed.c_str(), compared) != 0) continue;
        found = found == -1 ? i + 1 : 0;
    }
    return found;
}

bool is_choice(int number) {
    return number >= 1 && number <= static_cast<int>(tool.choices.size());
}

int ask() {
    const switched_setting<get_escape_mode_enabled, set_escape_mode_enabled> no_escapes(0);
    for (;;) {
        const typed_answer answer = read_answer();
        // Without further answers the default decides, if there is one; reading on would never
        // end.
        if (answer.has_ended) return is_choice(tool.default_choice) ? tool.default_choice : -1;
        // Text first, then the number: read_answer expects this order when the trail is replayed.
        trl_put_text(answer.text.c_str());
        // A recorded number goes before the text, so a replay holds even where the words of the
        // choices have changed.
        const int choice = answer.choice         ? answer.choice
                           : answer.text.empty() ? tool.default_choice
                                                 : find_choice(answer.text);
        if (!is_choice(choice)) continue;
        trl_put((std::string(answer_start) + " " + std::to_string(choice) + "\n").c_str());
        return choice;
    }
}

} // namespace

// Returns the new setting, not the former one. While it is off, confirm_tool gives -1 and
// kovconfirm turns to its fallback.
int set_allow_confirm_window(int on) {
    return is_allowed = on;
}

int confirm_tool(const char *question, std::span<const char *const> choices, int default_choice) {
    if (!is_allowed || choices.empty() || is_open()) return -1;
    tool.question = translated(question);
    tool.choices.clear(); // an error may have left some
    // Choices beyond the fourth are dropped, and a default that points to one of them then counts
    // as none.
    for (const char *const choice : choices.first(std::min(choices.size(), most_choices)))
        tool.choices.push_back(translated(choice));
    tool.default_choice = default_choice;
    // Has to come before the window is opened, whose size is reckoned from these measures.
    measure_character();

    // Declared before the window, so it is destroyed after it: the pointer goes back once the
    // window is gone and the earlier one is entered again.
    const borrowed_pointer pointer;
    const open_tool opened;
    if (!is_open()) return -1;
    trl_comment_ws(tool.question.c_str());
    if (!get_graphics_type()) msg_putwstr(tool.question.c_str(), 0, 0);
    draw_tool(get_window_address(tool.window));
    pointer.move_to_choices();
    return ask();
}

int kovconfirm(const char *question, std::span<const char *const> choices, int default_choice,
               int (*fallback)(const char *question)) {
    int answer = confirm_tool(question, choices, default_choice);
    if (answer < 1 && fallback) answer = fallback(question);
    // If the fallback has answered, the recorded number can still be waiting in the trail. It is
    // taken out so that the next reader doesn't meet it; its value isn't used.
    if (get_input_mode() == input_modes::trail) take_recorded_choice();
    return answer;
}

int confirm_window_update(window_ref *window, const vector point) {
    if (!is_tool(window)) return 0;
    const int pointed = find_box(point[0], point[1]);
    // Stored before anything is drawn, as draw_choice takes the colours from it. Only the box left
    // and the box entered are drawn again, and -1, the space between, is skipped.
    const int before = std::exchange(tool.highlighted, pointed);
    if (before == pointed) return 0;
    for (const int changed : {before, pointed})
        if (changed >= 0) draw_choice(drawing_window(window), changed);
    return 0;
}

// Null when the point is in no box or in another window. The text lies in a static string and
// holds until the next call.
const wchar_t *select_from_confirm_window(window_ref *window, double x, double y) {
    static std::wstring typed;
    const int choice = is_tool(window) ? find_box(x, y) : -1;
    if (choice < 0) return nullptr;
    typed = tool.choices[choice] + static_cast<wchar_t>(key_code::enter);
    return typed.c_str();
}

// Tries the question first, then the palette, and leaves the rest to the text tool. Text from the
// first two passes through keys_of_text into a static string, which the next such pick overwrites.
const wchar_t *select_string_from_window(window_ref *window, double x, double y) {
    static std::wstring keys;
    for (const auto select : {select_from_confirm_window, select_from_palette_window})
        if (const wchar_t *const text = select(window, x, y)) return (keys = keys_of_text(text)).c_str();
    return select_from_txttool_window(window);
}
