// The small tools of the graphics toolkit, each in a window of its own or in a strip of one: text windows, buttons, the
// stop sign, questions with buttons, gauges.
// The sources stand in text/.
#pragma once
#include "graphics/input.h"
#include "graphics/menus.h"
#include "math/math_types.h"

#include <span>

struct KovFile;
struct graph_window;
struct kov_window;
struct window_ref;

// --- calls of the device; tools/busy_flag.cpp ---
// Whether a call of the device is under way, so that signal handlers and timers keep away from it.
int set_graphics_busy(int on); // answers the word before
int get_graphics_busy();
int *get_graphics_device_ptr();

// --- text windows; documents/lines.cpp, documents/windows.cpp ---
// They show documents of lines of up to 80 characters. A document has a number, -1 for none. Its lines count from 0,
// the rows of a window from 1.

using text_line = wchar_t[81];

void txttool_init();
int txttool_array_open(const text_line *lines, int count);
int txttool_close(int document);
int txttool_append_line(int document, const wchar_t *text); // 0 when it can't be done, as the next ones
int txttool_delete_line(int document);                      // the current one
int txttool_set_current_line(int document, int line);
int txttool_get_visible_line(int document, int row, text_line &out); // below the last one: the prompt
int txttool_disp_prompt(int document, const wchar_t *text);
int txttool_disp_number(int document, int on);
int txttool_disp_cursor(int document, int on);

// How a document is moved to show a line: as the first, the last or the middle one, as far as the highlighted line
// needs it, or not at all.
enum class text_view { first, last, middle, highlighted, unchanged };
int txttool_display(int document, int line, text_view view);

// x and y are fractions of the screen; null is the usual title. A blocking window belongs to a call that waits.
kov_window *txttool_win_create(int rows, int columns, double x, double y, int with_bar, const char *title,
                               int blocking);
int txttool_win_delete(window_ref *window);
int txttool_attach_window(int document, window_ref *window);
int txttool_id_from_window(window_ref *window); // the document
int init_txttool_scrollbar(window_ref *window); // 0 for other windows
int txttool_refresh(window_ref *window);
int txttool_dispatch_event(int window_id, const wchar_t *keys); // 1 when a text window took them
int txttool_wm_close(window_ref *window);                       // 1 when it may be deleted now
int txttool_closed(window_ref *window);

// --- files and lines in windows of their own; documents/information.cpp, answers/file_editor.cpp ---
// Windows in which the user pages. 0 when there is nothing to show, -1 when the user left with the quit key, else 1.
// The defaults are as typefile has them.
struct text_display {
    const wchar_t *prompt = nullptr;
    double x = -1, y = 0.7;
    int rows = 24, columns = 80;
    int quit_key = 'q';
};
int typefile(const wchar_t *file);
int kov_typefile_variable_size(const wchar_t *file, int version, const text_display &display); // -1: the newest
int kov_typearr(const text_line *lines, int count);
int set_typefile_blocking(int on);                  // whether these calls wait; only once
int set_sys_typefile_input(int on);                 // 1: the user pages even while a trail is replayed
int set_kov_editor_command(const wchar_t *command); // 0 for one that is too long
int kovr_under_x();                                 // 1 with graphics

// --- a strip of buttons in a window; tools/buttons.cpp ---
// A strip can be handed to a screen menu, whose items then stand for its buttons.

struct button_action {
    menu_action function; // gets the two words first; may be null
    std::intptr_t data, word;
};
struct button_description {
    const char *name;
    button_action action;
};
struct button {
    vector lower_left, upper_right;
    wchar_t name[33];
    wchar_t label[33];
    double label_width;
    button_action action;
};

namespace button_strip_flag {
constexpr int upward = 1;           // from the lower left corner of the window, else down from the upper right one
constexpr int is_relation_menu = 2; // the menu COLOR RELATE; nothing is drawn
} // namespace button_strip_flag

struct button_strip {
    int flags;
    window_ref *window;
    vector origin; // the lower left corner of the first button
    double spacing;
    double button_width, button_height, label_offset;
    int normal_color, selected_color, shadow_color, face_color;
    int selected;    // an index, -1 for none
    button *buttons; // growable array
};

int init_buttons(int flags, button_strip *strip, window_ref *window, double window_height, double window_width,
                 double spacing, std::span<const button_description> descriptions);
button *find_button(button_strip *strip, const wchar_t *name);
int set_button(button_strip *strip, button *chosen); // selects and runs it
void display_buttons(button_strip *strip);
int pick_in_button(button_strip *strip, const vector point); // 1 when a button was picked, by the trail too
void remove_buttons(button_strip *strip);

// --- the stop sign; tools/stop_sign.cpp ---
// The stop sign, with which users end a long computation. The counters tell a trail at which question it was picked.
int delete_stop_sign();
int stop_action(); // asks whether it was picked: 1 after the function that ends the computation was called
void clear_stop_sign_trail_counters();

// --- picks in place of typed text; tools/confirm_tool.cpp, tools/palette.cpp, documents/selection.cpp ---
// Windows in which a pick stands for typed text: questions with buttons, the palette of symbols, text windows. The text
// is valid until the next call, null for none. The next two highlight what is under the pointer. Points are world
// units.
const wchar_t *select_string_from_window(window_ref *window, double x, double y);
const wchar_t *select_from_txttool_window(window_ref *window); // the same for text windows alone
int confirm_window_update(window_ref *window, const vector point);
int set_allow_confirm_window(int on); // questions with buttons, in place of typed answers
int update_palette_display(window_ref *window, const vector point);
kov_window *create_palette_window(const wchar_t *symbols); // null when there is no room for it
int release_palette_window(window_ref *window);

// --- the thermometer tool; tools/thermometer.cpp, tools/thermo_picks.cpp, tools/thermo_display.cpp ---
// A gauge for each of some action groups. There is one at a time.

struct thermo_status;
thermo_status *get_thermo_status(); // null without one
kov_window *get_thermo_win();
int pop_thermo_window();

// What a mouse event means to the tool, which may turn it into an event of a slider; 0 when it is none of its business.
enum thermo_answer { thermo_ends_wait = 2, thermo_used_event = -173451, thermo_refused_event = -154371 };
int check_for_thermo(input_event *event, int in_window_units);

// Where a replayed pick belongs: the gauge, or one of these. The point is moved there.
enum thermo_place { thermo_result = -1, thermo_elsewhere = -3, thermo_passive = -4, thermo_pick_follows = -5 };
int check_thermo_trail_pick(thermo_status *tool, vector point);

void display_thermo_title(thermo_status *tool, int gauge, int text_color, int bar_color);
void thermo_arrow(thermo_status *tool, int gauge, double value);
void update_thermos(std::span<const fired_action> fired);
void reset_all_thermos();
