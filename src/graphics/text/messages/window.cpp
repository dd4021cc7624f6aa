/*
 * Keeps and draws the message window: the help at the bottom, the current message above it, then
 * the history with its scroll bars. init_msg_clear measures the layout that drawing relies on, so
 * it must run first. append_msg and replace_msg change just the state, and display_messages draws
 * from it afterwards. While a question is open, it draws itself in place of the current message.
 * Without graphics message_window is null, and the drawing functions do nothing.
 */
#include "graphics/text/messages/window.h"

#include "base/string_twins.h"
#include "files/messages/colour_escapes.h"
#include "graphics/device_shims.h"
#include "graphics/draw_primitives.h"
#include "graphics/marked_text.h"
#include "graphics/messages.h"
#include "graphics/text/messages/history.h"
#include "graphics/text/messages/output.h"
#include "graphics/text/messages/scroll_bars.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <utility>

namespace {

constexpr double text_lift = 0.1;    // of a text above the lower edge of its line
constexpr double letter_depth = 0.2; // of a letter's height: what hangs below the text
constexpr std::size_t longest_line = 256;
constexpr int help_color = 0;

// Lines have numbers from the bottom: 0 is the help, 1 the current message, 2 the newest of the history.
constexpr int help_line = 0, current_line = 1, first_history_line = 2;

struct {
    vector lower, upper; // the corners of the window
    double line_height;
    int columns;
} layout;

struct {
    message_line line;
    bool input_echoed;   // since the message was wiped
    bool appends_next;   // even when the next message is to replace this one
    bool erased;         // and not drawn until there is a new one
    bool replaced;       // the one before
    bool scrolls = true; // with the history
} current;

message_history history;
std::wstring help_text;
const open_question *question; // null when there is none

// Null without graphics, too: there is nothing to draw in then.
graph_window *message_window() {
    return get_graphics_type() ? drawing_window(get_message_window_ptr()) : nullptr;
}

double height_of_line(int line) {
    return layout.lower[1] + line * layout.line_height;
}

void clear_between(graph_window *window, double bottom, double top) {
    const vector lower = {layout.lower[0], bottom, 0}, upper = {layout.upper[0], top, 0};
    clear_block(window, lower, upper);
}
void clear_lines(graph_window *window, int first, double top) {
    clear_between(window, height_of_line(first), top);
}
// The current message, or all messages, with what hangs below the line.
void clear_messages(graph_window *window, double top) {
    // Both edges of the current message's area are moved down by text_lift: the lower one to catch
    // what hangs below its letters, the upper one in clear_current to spare what hangs from the
    // history above.
    clear_between(window, height_of_line(current_line) - text_lift, top);
}
void clear_current(graph_window *window) {
    clear_messages(window, height_of_line(first_history_line) - text_lift);
}

// Runs of equal colour, each behind the one before. Characters before the first one only count for their colours.
void write_colored(graph_window *window, vector point, const std::wstring &text, std::size_t first) {
    for (std::size_t place = 0; place < text.size();) {
        int color;
        const wchar_t *next;
        if (is_color_escape_seq(&text[place], &color, &next)) {
            set_text_color_(window, color);
            place += color_escape_length;
            continue;
        }
        // The search begins one character on, so an escape character that starts no valid sequence
        // is written like other text and the loop still advances. Without a further escape, the
        // minimum turns npos into the text's length.
        const std::size_t escape = std::min(text.find(color_escape, place + 1), text.size());
        const std::size_t begin = std::max(place, first);
        place = escape;
        // With first 10, a run from 4 to 15 is written from 10 on, and one that ends at 10 is
        // skipped without moving the point, so the visible text starts at the left edge.
        if (begin >= escape) continue;
        const std::wstring run = show_control_characters({&text[begin], escape - begin});
        horwchar_(window, point, run.c_str(), layout.line_height);
        // Measured after control characters were replaced, so that the next run begins where this
        // one really ends.
        double width, height;
        get_text_outline(window, run.c_str(), &width, &height);
        point[0] += width;
    }
}

// On small screens, letters hang into the line below. Below the lowest line the window ends.
double lift_in_line(graph_window *window, int number) {
    if (number > 0) return text_lift;
    double width, height;
    get_text_outline(window, L"W", &width, &height);
    return std::max(text_lift, letter_depth * height);
}

void write_line(graph_window *window, int number, const message_line &line, int first, int color) {
    // A line shorter than the sideways offset has nothing to show; without this test, the text
    // would be indexed beyond its end. Empty lines end here, too.
    if (first >= static_cast<int>(line.text.size())) return;
    vector point = {layout.lower[0], height_of_line(number) + lift_in_line(window, number), 0};
    set_text_color_(window, color);
    if (line.has_colors)
        write_colored(window, point, line.text, first);
    else
        horwchar_(window, point, show_control_characters(&line.text[first]).c_str(), layout.line_height);
}

void write_current(graph_window *window, int first) {
    // The question decides for itself what it shows; the offset given here doesn't reach it.
    if (question) return question->draw();
    write_line(window, current_line, current.line, first, get_message_text_color());
}
int current_offset() {
    return current.scrolls ? history.sideways.by : 0;
}

void write_history(graph_window *window) {
    // row answers null above the window's last row, which ends the loop. Rows without a message
    // give an empty line, which write_line leaves blank.
    const message_line *line;
    for (int row = 0; (line = history.row(row)); row++)
        write_line(window, first_history_line + row, *line, history.sideways.by, get_message_text_color());
}

void draw_current(int first) {
    graph_window *const window = message_window();
    if (!window) return;
    const text_writing writing(window);
    clear_current(window);
    write_current(window, first);
}

void draw_help(graph_window *window) {
    const text_writing writing(window);
    clear_lines(window, help_line, height_of_line(current_line));
    write_line(window, help_line, {help_text, false}, 0, help_color);
}

void draw_bubbles(const graph_window *window) {
    display_msg_bubble(window->scroll_bar, history.back.fraction());
    display_msg_bubble(window->horizontal_scroll_bar, history.sideways.fraction());
}

void draw_all(graph_window *window) {
    const text_writing writing(window);
    clear_messages(window, layout.upper[1]);
    // A wiped message stays away when the window is redrawn, but an open question is drawn even
    // then.
    if (question || !current.erased) write_current(window, current_offset());
    write_history(window);
    draw_bubbles(window);
}

bool scroll(scrolled &direction, const int *step, const double *fraction) {
    // One of the two pointers must be set: the fraction is read when there is no step.
    const int by = step ? *step : direction.step_to(*fraction);
    // The bubble is already at the nearest place, which is no reason to ring.
    if (!by) return false;
    // move clamps, so a step too large still goes to the end; the bell rings just when nothing
    // moved.
    if (direction.move(by)) return true;
    ring_terminal_bell(1);
    return false;
}

int scroll_back(graph_window *window, const int *step, const double *fraction) {
    if (scroll(history.back, step, fraction)) display_message_history();
    // After a vain attempt this costs little, as display_msg_bubble leaves a bubble that stands at
    // its place.
    draw_bubbles(window);
    return 1;
}

int scroll_sideways(graph_window *window, const int *step, const double *fraction) {
    if (scroll(history.sideways, step, fraction)) {
        display_message_history();
        // While scrolling of the prompt line is off, the current message stays at column 0 and
        // needs no new drawing.
        if (current.scrolls) display_message_line();
    }
    draw_bubbles(window);
    return 1;
}

// The vertical one stands to the right of the history, the horizontal one on top of it.
void make_scroll_bars(graph_window *window) {
    const double thickness = 0.9 * layout.line_height, corner = layout.line_height + text_lift;
    const double right = layout.upper[0], top = layout.upper[1];
    const vector vertical_lower = {right - thickness, height_of_line(first_history_line), 0};
    const vector vertical_upper = {right, top - corner, 0};
    init_msg_scroll_bar(window, vertical_lower, vertical_upper, scroll_bar_kind::vertical, scroll_back);
    const vector horizontal_lower = {layout.lower[0], top - thickness, 0};
    const vector horizontal_upper = {right - corner, top, 0};
    init_msg_scroll_bar(window, horizontal_lower, horizontal_upper, scroll_bar_kind::horizontal, scroll_sideways);
    display_msg_scroll_bar(window);
}

int lines_of(graph_window *window) {
    // At least 1, because init_msg_clear divides the window's height by it.
    return std::max(device_shim<&graph_fns::get_msg_lines>(window), 1);
}

int columns_of(const std::wstring &text) {
    constexpr double rounding = 0.01;
    double width, column, height;
    // Counts in widths of a W, since a text can be wider than its number of characters suggests.
    // The small deduction absorbs rounding: 3.005 columns count as 3, not as 4.
    get_text_outline(message_window(), text.c_str(), &width, &height);
    get_text_outline(message_window(), L"W", &column, &height);
    return column > 0 ? static_cast<int>(std::ceil(width / column - rounding)) : 0;
}

void set_current(const wchar_t *text) {
    // The text is cut first, and its colours and width are then taken from what is left, so that
    // the three fields describe the same text when the line moves to the history.
    current.line.text.assign(text, wcsnlen(text, longest_line));
    current.line.has_colors = sring_has_escape_seq(current.line.text.c_str());
    current.line.columns = message_window() ? columns_of(current.line.text) : 0;
}

} // namespace

void init_msg_clear() {
    graph_window *const window = message_window();
    if (!window) return;
    get_window_outline(window, layout.lower, layout.upper);
    layout.line_height = (layout.upper[1] - layout.lower[1]) / lines_of(window);
    set_msg_height(layout.line_height);
    double width, height;
    get_text_outline(window, L"W", &width, &height);
    // One line height is left out for the vertical scroll bar. The range test below guards the
    // conversion to int: a letter width of 0 gives infinity or no number, and the columns become
    // 0.
    const double columns = (layout.upper[0] - layout.lower[0] - layout.line_height) / width;
    layout.columns = columns > 0 && columns < 1e6 ? static_cast<int>(columns) : 0;
}

void initialize_message_window() {
    constexpr int other_lines = 3; // the help, the current message and the horizontal scroll bar
    set_current(L"");
    // The layout must be measured before the history begins, which needs its columns, and before
    // the bars are made, which need its corners.
    init_msg_clear();
    graph_window *const window = message_window();
    // In a window of 8 lines, 5 are left for the history. A negative number is clamped to 0 by
    // begin, and then no messages are kept.
    history.begin(window ? lines_of(window) - other_lines : 0, layout.columns);
    if (window) make_scroll_bars(window);
}

void display_messages(const wchar_t *text, int mode, int replaced) {
    graph_window *const window = message_window();
    if (!window) return;
    invalidate_gc_attributes();
    if (mode == 1) {
        help_text.assign(text, wcsnlen(text, longest_line - 1));
        draw_help(window);
    } else if (replaced) {
        // Nothing but the current line has changed. Otherwise the history has a new line and its
        // offsets may be back at 0, so everything above the help is drawn.
        draw_current(0);
    } else {
        draw_all(window);
    }
    invalidate_gc_attributes();
}

void display_message_and_help_window() {
    graph_window *const window = message_window();
    if (!window) return;
    // The empty text isn't used: outside mode 1, display_messages draws from the kept state, so
    // this redraws the messages without changing them.
    display_messages(L"", 0, 0);
    draw_help(window);
    if (question) question->draw(); // its cursor reaches down to the help
}

void display_message_line() {
    draw_current(current_offset());
}

void display_message_history() {
    graph_window *const window = message_window();
    if (!window) return;
    const text_writing writing(window);
    // Clears from the history's lower edge without going below it, so that the current message
    // stays.
    clear_lines(window, first_history_line, layout.upper[1]);
    write_history(window);
}

const wchar_t *get_cur_msg_line(int *has_colours) {
    if (has_colours) *has_colours = current.line.has_colors;
    return current.line.text.c_str();
}

const wchar_t *get_visible_msg_hist_line(int row, int *has_colours) {
    // Beyond the window's rows the answer is null, and has_colours keeps its old value.
    const message_line *const line = history.row(row);
    if (line && has_colours) *has_colours = line->has_colors;
    return line ? line->text.c_str() : nullptr;
}

void append_msg(const wchar_t *text) {
    current.erased = current.replaced = current.appends_next = false;
    // The old message must go into the history before set_current overwrites it. Empty ones are
    // dropped there.
    history.append(current.line);
    set_current(text);
}

bool replace_msg(const wchar_t *text) {
    // Set after an answer was echoed: question and answer then move to the history although the
    // new message asked to replace them.
    if (current.appends_next) {
        append_msg(text);
        return false;
    }
    set_current(text);
    current.erased = false;
    return current.replaced = true;
}

void append_msg_input(const wchar_t *input, int prompt_length) {
    if (!message_window()) return;
    // Cuts back to the prompt before adding the input, so that repeated calls don't pile up
    // answers. "File? " with length 6 and "a.txt" give "File? a.txt"; an empty input is shown as
    // <CR>.
    const std::wstring line = current.line.text.substr(0, prompt_length) + (*input ? input : L"<CR>");
    set_current(line.c_str());
    current.input_echoed = current.appends_next = true;
}

// An answer stays visible behind its question. A message that is wiped moves to the history, unless it stands there.
void erprompt() {
    graph_window *const window = message_window();
    if (!window || question) return;
    current.erased = true;
    clear_current(window);
    // The echoed answer is drawn back, and the flag falls, so the next call treats the line as an
    // ordinary message and wipes it.
    if (current.input_echoed) {
        current.erased = current.input_echoed = false;
        draw_current(0);
    } else if (!current.line.text.empty()) {
        const message_line *const newest = history.newest();
        // If the newest line of the history has the same text, the message is simply emptied.
        // Otherwise displaying an empty one makes append_msg move it there.
        if (current.replaced && newest && newest->text == current.line.text)
            set_current(L"");
        else
            msg_display_ws(L"", 0);
    }
    current.replaced = false;
}

// Answers the question before, so that a nested one can put it back. The pointer alone is kept:
// the object must live until another question or null takes its place.
const open_question *set_open_question(const open_question *asked) {
    return std::exchange(question, asked);
}
bool has_open_question() {
    return question != nullptr;
}
std::wstring get_shown_msg_line() {
    if (question) return question->shown_text();
    // The offset may exceed the length of this line, and substr throws for a start beyond the end;
    // hence the minimum.
    return current.line.text.substr(std::min<std::size_t>(current_offset(), current.line.text.size()));
}

std::wstring show_control_characters(std::wstring_view text) {
    std::wstring shown;
    for (const wchar_t character : text) {
        // These two become two characters, so the shown text can be longer than the original; a
        // tab becomes a single space.
        if (character == L'\1')
            shown += L"^A";
        else if (character == L'\2')
            shown += L"^B";
        else
            shown += character == L'\t' ? L' ' : character; // for which fonts have a sign
    }
    return shown;
}

double *set_prompt_input_echo_point(vector point) {
    point[0] = layout.lower[0] + get_bnd_box_size();
    point[1] = layout.line_height + text_lift;
    point[2] = 0;
    return point;
}

void msg_clear() {
    // The text is forgotten as well, so a later redraw doesn't bring the help back.
    help_text.clear();
    if (graph_window *const window = message_window()) clear_lines(window, help_line, height_of_line(current_line));
}
void msg_clear_window() {
    // Wipes the picture but keeps the messages, which return with the next full redraw.
    if (graph_window *const window = message_window()) clear_messages(window, layout.upper[1]);
}

// The value is passed through unchanged, so the call can be wrapped around a caller's own result.
int disable_prompt_line_scroll(int value) {
    current.scrolls = false;
    return value;
}
int enable_prompt_line_scroll(int value) {
    current.scrolls = true;
    return value;
}
int msg_prompt_scroll_status() {
    return current.scrolls;
}
int msg_get_column_offset() {
    // The history's offset, even while the current message doesn't follow it.
    return history.sideways.by;
}
