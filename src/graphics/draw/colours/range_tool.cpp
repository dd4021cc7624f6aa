/*
 * Lets the user tie values to colours of the rainbow, in a window that shows the ramp as a column
 * of boxes with an arrow and a number beside each colour that has a value. A call builds the one
 * range_tool, opens its window, draws it and loops over picks; the height of a pick gives the
 * colour, which the chosen operation adds, deletes or changes. Edits stay in the tool's own map
 * and reach the caller's array only at the end, if they were accepted. When the window is only to
 * be shown, it stays open after the call and the refresh function redraws it.
 */
#include "graphics/draw/colours/range_tool.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/colours.h"
#include "graphics/commands.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace {

constexpr int no_window = 100;
constexpr double unit = 1.62, margin = unit / 8, column_height = 7 * unit;

// These travel through the buttons as plain integers, and the first three also index the prompts
// in run.
enum operation { adds = 1, deletes = 2, changes = 3, quits = 4, is_done = 5 };

// Holds one session, from the window that was current before to the edited relations. Since the
// values are kept by colour, a colour has at most one.
class range_tool {
public:
    range_tool(const color_range_control &control, const color_relation *given, double minimum, double maximum)
        : came_from(get_current_window_ptr()), control(control), minimum(minimum), maximum(maximum) {
        int last;
        get_rainbow_real_color(&first_color, &last, &color_count);
        // At least 1, because box_height divides by it. It also has to be set before measure and
        // the filter below.
        color_count = std::max(color_count, 1);
        for (const color_relation &relation : xar_elements(given))
            if (relation.color >= 0 && relation.color < color_count) values[relation.color] = relation.value;
        measure();
    }
    // The buttons are taken down while the strip that describes them still exists; the member
    // itself is destroyed after this body.
    ~range_tool() {
        if (buttons) remove_buttons(buttons.get());
    }

    bool has(unsigned flag) const { return control.flags & flag; }

    bool open_window();
    void make_buttons();
    void draw() const;
    void work();

    void run(operation wanted);
    // Replaces the caller's array by the map's contents, which come out in ascending order of
    // colour.
    void store(color_relation **relations) const {
        xar_free(relations);
        color_relation *out = xar_alloc_or_extend(relations, static_cast<int>(values.size()), 10);
        for (const auto &[color, value] : values)
            *out++ = {color, value};
    }

    // Decides whether the caller's array is replaced at the end. Quitting clears it again.
    bool is_accepted = false;
    window_ref *window = nullptr;
    // Taken in the constructor, before the tool's own window is opened and entered, so that
    // close_tool can go back to it.
    window_ref *const came_from;

private:
    void measure();
    double box_height() const { return column_height / color_count; }

    // Picks, which the trail knows by the box that was hit.
    bool hits_box(double *y) const;
    bool replay_box(double *y) const;
    void process(operation wanted, vector pick);

    void add(int color);
    void remove(int color);
    void change(int color);
    double value_between_neighbours(int color) const;
    double ask(const char *question, double value) const;

    void draw_box(int color) const;
    void draw_relation(int color, int shown_in) const;
    void write(double y, const std::wstring &text, int color) const;

    const color_range_control control;
    const double minimum, maximum;
    int first_color, color_count;     // in the colour map
    std::map<int, double> values;     // by colour
    // The foot of the lowest line of text, the height of a line, and the foot of the column of
    // boxes.
    double base, line, column_bottom; // of the window, in its units
    double text_width;                // what texts need between the margins
    std::unique_ptr<button_strip> buttons;
    operation selected = adds;
    bool is_over = false;
};

// The refresh function and the menu's end test get no tool passed to them and find it here. It is
// null while no tool is open.
std::unique_ptr<range_tool> shown_tool;

template <class... A> void trace(const char *format, const A &...arguments) {
    constexpr int traces_tool = 7777; // a run mode
    if (get_run_mode() == traces_tool) kov_printf(format, arguments...);
}

// Values closer to 0 than 1e-9 are written as 0. The blank in the format keeps a place for the
// sign, so 1234.5 becomes " 1.23e+03" and lines up with negative numbers.
std::wstring text_of(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "% 4.2e", std::fabs(value) < 1e-9 ? 0 : value);
    return to_wide(text);
}

// Follows a box line in the trail, where replay_box looks for it and then drops the pick.
void note_miss() {
    trl_put("@@Miss\n");
}

// The first two arguments are what make_buttons stored: the address of the tool and the operation.
// The address stays good because the tool owns the strip.
int run_button(std::intptr_t tool, std::intptr_t operation_code, std::intptr_t, std::intptr_t, std::intptr_t,
               std::intptr_t) {
    reinterpret_cast<range_tool *>(tool)->run(static_cast<operation>(operation_code));
    return 0;
}

// --- the window ---

void range_tool::measure() {
    // The constructor comes here before the tool has a window, so texts are measured in the
    // message window.
    const std::wstring value = text_of(maximum);
    double value_width;
    get_text_outline(get_message_window_ptr(), value.c_str(), &value_width, &line);
    get_text_outline(get_message_window_ptr(), (L"Max " + value).c_str(), &text_width, &line);
    // Wide enough for the line with the maximum and for a box, its arrow and a number side by
    // side.
    text_width = std::max(text_width, unit + 3 * margin + value_width);
    base = has(color_range_flag::uses_menu) ? margin : 3.5 * unit;
    // Leaves room for the three lines that draw writes below the column, each 1.2 lines apart.
    column_bottom = base + 3.6 * line;
}

bool range_tool::open_window() {
    const bool is_narrow = has(color_range_flag::is_narrow);
    // The line with the maximum starts 0.3 lines above the column and so needs 1.3 in all. The
    // narrow window counts in the two margins that are added to its height below.
    const double above = is_narrow ? std::max(box_height() / 2, 1.3 * line - 2 * margin) : 1.5 * line;
    const double top = column_bottom + column_height + above;
    const double width = std::max(is_narrow ? 3.25 * unit : 7 * unit, text_width);
    const double height = is_narrow ? top : std::max(top, base + 4 * unit);
    const bool in_corner = has(color_range_flag::in_corner);
    const double place[] = {width + 2 * margin, height + 2 * margin, in_corner ? 0.0 : -1.0, in_corner ? 0.5 : 0.9};
    // A tool window that is still registered is used again, at the size it has; the place only
    // matters for a new one.
    window = get_color_tool_window();
    if (!window) window = create_window("Color Range", window_kind::color_range, place);
    if (!window) return false;
    set_color_tool_window(window);
    enter_window(window);
    if (*control.title) kov_put_title(window, control.title);
    return true;
}

void range_tool::make_buttons() {
    // The order matters: with only_changes just the first three are shown, so what that mode needs
    // has to come first.
    const button_description all[] = {{"Quit", {run_button, reinterpret_cast<std::intptr_t>(this), quits}},
                                      {"Done", {run_button, reinterpret_cast<std::intptr_t>(this), is_done}},
                                      {"Change Values", {run_button, reinterpret_cast<std::intptr_t>(this), changes}},
                                      {"Delete Values", {run_button, reinterpret_cast<std::intptr_t>(this), deletes}},
                                      {"Add Values", {run_button, reinterpret_cast<std::intptr_t>(this), adds}}};
    const bool only_changes = has(color_range_flag::only_changes);
    selected = only_changes ? changes : adds;
    buttons = std::make_unique<button_strip>();
    const int flags =
        has(color_range_flag::uses_menu) ? button_strip_flag::is_relation_menu : button_strip_flag::upward;
    init_buttons(flags, buttons.get(), window, margin, 2 * unit, margin / 2, std::span(all, only_changes ? 3 : 5));
}

// --- drawing ---

void range_tool::write(double y, const std::wstring &text, int color) const {
    const vector place = {margin, y, 0};
    set_text_color_(window, color);
    horwchar_(window, place, text.c_str(), line);
}

void range_tool::draw_box(int color) const {
    trace("color_relation_draw_box: color %d\n", color);
    const double bottom = column_bottom + color * box_height();
    const vector lower = {margin, bottom, 0}, upper = {margin + unit, bottom + box_height(), 0};
    draw_filled_box(window, lower, upper, first_color + color);
}

// Needs a value for the colour, as values.at throws without one. Callers therefore store before
// they draw and erase the drawing before they drop or replace the value.
void range_tool::draw_relation(int color, int shown_in) const {
    trace("color_relation_draw: index %d\n", color);
    constexpr int many_colors = 32;
    const double right = margin + unit, y = column_bottom + (color + 0.5) * box_height(), half = box_height() / 2;
    // Texts take 0.8 of a box, or a third of that where boxes are tall: with 10 colours a box is
    // 1.134 high and the text 0.3024.
    const double height = box_height() * 0.8 / (color_count < many_colors ? 3 : 1);
    const vector tip = {right + margin, y, 0}, low = {right + 2 * margin, y - half, 0},
                 high = {right + 2 * margin, y + half, 0};
    draw_filled_triangle(window, tip, low, high, shown_in);
    const std::wstring text = text_of(values.at(color));
    const vector place = {right + 3 * margin, y - height / 2, 0};
    // Erasing: the arrow has just been painted over in the background colour, and the text goes by
    // clearing the block it takes up. That block is measured from the value still stored, hence
    // the old one.
    if (shown_in == color_background) {
        double width, text_height;
        get_text_outline(window, text.c_str(), &width, &text_height);
        const vector end = {place[0] + width, place[1] + text_height, 0};
        clear_block(window, place, end);
        return;
    }
    set_text_color_(window, shown_in);
    horwchar_(window, place, text.c_str(), height);
}

void range_tool::draw() const {
    trace("redisplay_color_info_window\n");
    draw_mode_(window, draw_modes::copy);
    write(base, control.second_label, color_letter);
    write(base + 1.2 * line, control.first_label, color_letter);
    write(base + 2.4 * line, L"Min " + text_of(minimum), color_letter);
    write(column_bottom + column_height + 0.3 * line, L"Max " + text_of(maximum), color_letter);
    for (int color = 0; color < color_count; ++color)
        draw_box(color);
    // There are no buttons when the window only shows the relations.
    if (buttons) display_buttons(buttons.get());
    trace("color_draw_all_relations\n");
    for (const auto &[color, value] : values)
        draw_relation(color, first_color + color);
}

// --- picks ---

bool get_pick(vector pick) {
    int button;
    // False ends the loops in run and work, whatever came instead of a pick.
    if (!kovmenu_get_pick(pick, &button, pick_code::left)) return false;
    trace(" Pick at %f %f %f, button %d down_button %d\n", pick[0], pick[1], pick[2], button, int{pick_code::left});
    return true;
}

// The rainbow may have had another number of colours then.
bool range_tool::replay_box(double *y) const {
    narrow_trail_line text;
    char word[16];
    int box, count;
    if (!trl_look(text) || std::sscanf(text, "%15s %d %d", word, &box, &count) != 3 ||
        std::strcmp(word, "@@Box") != 0 || count < 1)
        return true;
    // trl_look only peeks. The line is now taken and written out again, so that a trail recorded
    // during the replay holds it too.
    trl_get(text);
    trl_put(text);
    // The first and last box stay first and last, others move in proportion: box 3 of 10 becomes
    // box 6 of 20, and the height below is the middle of that box.
    const int now = box == 1 ? 1 : box == count ? color_count : static_cast<int>(double(color_count) * box / count);
    *y = column_bottom + box_height() * (now - 0.5);
    if (!trl_look(text) || std::strcmp(text, "@@Miss\n") != 0) return true;
    trl_get(text);
    trl_put(text);
    return false;
}

bool range_tool::hits_box(double *y) const {
    if (get_input_mode() == input_modes::trail) {
        if (!replay_box(y)) return false;
    } else {
        // Rounded down, not towards 0, so that a pick just below the column is box 0 and not box
        // 1.
        const int box = static_cast<int>(std::floor((*y - column_bottom) / box_height())) + 1;
        // Written before the test below, so a pick outside the column is recorded too, with the
        // miss after it.
        trl_put(("@@Box " + std::to_string(box) + " " + std::to_string(color_count) + "\n").c_str());
    }
    if (*y > column_bottom && *y < column_bottom + column_height) return true;
    note_miss();
    return false;
}

void range_tool::process(operation wanted, vector pick) {
    if (!hits_box(&pick[1])) return;
    // Counted from 0, unlike the boxes in the trail. Rounding just under the top edge could give
    // color_count, which min brings back to the last colour.
    const int color = std::min(static_cast<int>((pick[1] - column_bottom) / box_height()), color_count - 1);
    if (wanted == adds) add(color);
    if (wanted == deletes) remove(color);
    if (wanted == changes) change(color);
}

// --- relations ---

double range_tool::value_between_neighbours(int color) const {
    const auto above = values.upper_bound(color);
    const auto below = values.lower_bound(color);
    const color_relation upper =
        above == values.end() ? color_relation{color_count, maximum} : color_relation{above->first, above->second};
    const color_relation lower = below == values.begin()
                                     ? color_relation{0, minimum}
                                     : color_relation{std::prev(below)->first, std::prev(below)->second};
    if (!has(color_range_flag::interpolates) || upper.color == lower.color) return (lower.value + upper.value) / 2;
    return lower.value + (upper.value - lower.value) * (color - lower.color) / (upper.color - lower.color);
}

double range_tool::ask(const char *question, double value) const {
    // The present value is offered and remains the answer unless msg_get writes another.
    double answer = value;
    msg_get(msg_real, &answer, nullptr, question, value);
    return answer;
}

void range_tool::add(int color) {
    if (values.contains(color)) {
        note_miss();
        msg_put("Relation already associated with color");
        return;
    }
    const double value = value_between_neighbours(color);
    // Stored already, because the highlighted drawing reads it while the user is asked.
    values[color] = value;
    if (has(color_range_flag::asks_for_value)) {
        draw_relation(color, color_highlight);
        const double answer = ask("Value to associate with color [%0f]: ", value);
        // Has to come before the answer is stored, so that the text being erased is the one on the
        // screen.
        draw_relation(color, color_background);
        values[color] = answer;
    }
    draw_relation(color, first_color + color);
    is_accepted = true;
}

void range_tool::remove(int color) {
    if (!values.contains(color)) return note_miss();
    // Erased on the screen first, since the drawing needs the value that is dropped next.
    draw_relation(color, color_background);
    values.erase(color);
    is_accepted = true;
}

void range_tool::change(int color) {
    if (!values.contains(color)) return note_miss();
    draw_relation(color, color_highlight);
    const double answer = ask("New value to associate with color[%0f]: ", values[color]);
    draw_relation(color, color_background);
    // Entering the same value again doesn't count as an edit, but it doesn't undo an earlier one
    // either.
    if (answer != values[color]) is_accepted = true;
    values[color] = answer;
    draw_relation(color, first_color + color);
}

// --- at work ---

// Beside a menu, an operation goes on from pick to pick until there is another command.
void range_tool::run(operation wanted) {
    constexpr const char *prompts[] = {nullptr, "Pick in window to create new Color Relation",
                                       "Pick in window to Select Color Relation to delete",
                                       "Pick in window to Select Color Relation to change"};
    trace("set_operation: Setting operations to %d\n", int{wanted});
    selected = wanted;
    is_over = wanted == quits || wanted == is_done;
    // Edits made so far remain in the map but are no longer stored.
    if (wanted == quits) is_accepted = false;
    // Without a menu only the choice is noted, and the loop in work applies it to the next picks.
    // Quit and Done also leave here, so the prompts are indexed with 1 to 3 only.
    if (is_over || !has(color_range_flag::uses_menu)) return;
    for (;;) {
        vector pick;
        msg_put(prompts[wanted]);
        if (!get_pick(pick)) return;
        process(wanted, pick);
    }
}

void range_tool::work() {
    if (has(color_range_flag::uses_menu)) {
        kovmenu_action_until(
            "COLOR RELATE", +[](int, int) { return int(!shown_tool || shown_tool->is_over); });
        return;
    }
    vector pick;
    while (!is_over && get_pick(pick))
        if (!pick_in_button(buttons.get(), pick)) process(selected, pick);
}

void close_tool() {
    // Copied out because the tool that holds them is destroyed next. That removes the buttons
    // while their window still exists, and a redraw during the deletion finds no tool.
    window_ref *const window = shown_tool->window, *const before = shown_tool->came_from;
    shown_tool.reset();
    if (window) delete_window_(window);
    set_color_tool_window(nullptr);
    // The earlier window may have been deleted while the tool was open.
    if (is_window_valid(before)) enter_window(before);
}

int redraw_tool(const refresh_target &) {
    // The function stays registered after the tool is closed, so it has to cope with there being
    // none.
    if (shown_tool) shown_tool->draw();
    return 0;
}

} // namespace

void init_cr_control(color_range_control *control) {
    *control = {};
    // Callers that want other flags than these have to fill in the control themselves, as
    // get_user_color_relation only adds to them.
    control->flags = color_range_flag::is_narrow | color_range_flag::in_corner | color_range_flag::uses_menu;
}

int get_user_color_relation_(color_relation **relations, double minimum, double maximum,
                             const color_range_control *control) {
    // A window left open by a call that only shows is closed here, before the new tool notes which
    // window is current.
    if (shown_tool) close_tool();
    shown_tool = std::make_unique<range_tool>(*control, *relations, minimum, maximum);
    if (!shown_tool->open_window()) {
        shown_tool.reset();
        return no_window;
    }
    set_refresh_func(refresh_color_range, redraw_tool);
    // The tool lives on after this return, until the next call or delete_color_relation_window. It
    // has its own copy of the control, so the caller's may go.
    if (shown_tool->has(color_range_flag::shows_only)) {
        shown_tool->draw();
        enter_window(shown_tool->came_from);
        return 0;
    }
    shown_tool->make_buttons();
    shown_tool->draw();
    shown_tool->work();
    // Otherwise the caller's array is left exactly as it was.
    if (shown_tool->is_accepted) shown_tool->store(relations);
    close_tool();
    return 0;
}

color_relation **get_user_color_relation(color_relation **relations, double minimum, double maximum, unsigned flags) {
    color_range_control control;
    init_cr_control(&control);
    control.flags |= flags;
    get_user_color_relation_(relations, minimum, maximum, &control);
    return relations;
}

int delete_color_relation_window() {
    if (!shown_tool) return no_window;
    close_tool();
    return 0;
}
