// What comes from mouse, keyboard and other devices, live or from a trail that is replayed.
//
// A pick is a point in a window with a button. Whatever moves (dials, 3D mice, gauges, the mouse itself) makes events:
// they change the values of the window's action groups, and callbacks are told.
//
// The sources stand in input/.
#pragma once
#include "graphics/action_groups.h"
#include "graphics/menu_row.h"
#include "math/math_types.h"

struct window_ref;

// Buttons and keys of a pick.
namespace pick_code {
constexpr int none = 0, left = 1, right = 2, middle = 4;
constexpr int buttons = 7;
constexpr int released_left = 8, released_right = 0x10, released_middle = 0x20;
constexpr int device_keys = 0x1ff8; // a code with any of these bits comes from a device
constexpr int control = 0x20000;    // together with a button

// Alone, in a trail: the mouse was moved with that button held down, and let go.
constexpr int dragged_left = 0x20000, dragged_right = 0x40000, dragged_middle = 0x100000;
constexpr int let_go = 0x1000000;
} // namespace pick_code

struct graphic_pick {
    vector point; // in window coordinates
    int button;   // a pick_code
    int window;   // its id, -1 for none
};

// --- events; events.cpp, mouse.cpp ---

enum input_kind {
    event_none = -1,
    event_dial = 2,
    event_spaceball = 3, // all 3D mice
    event_slider = 4,    // a gauge of the thermometer tool
    event_mouse = 5,
    event_key = 6,
};

namespace event_modifier {
constexpr unsigned shift = 0x10000, control = 0x20000;
}

struct input_event {
    struct turn {
        int number; // dials from 1, sliders from 0
        double value;
        int button; // of a slider
    };
    struct motion {
        double axes[6]; // three ways to move, three to turn
        int button;     // from 1, -1 for none
    };
    struct pointer {
        double x, y;
        int button; // a pick_code
    };
    struct key_press {
        int key;
        int value; // 1 pressed, -1 released
    };

    int kind; // an input_kind, which says what member of the union is set
    unsigned modifiers;
    int window; // its id, negative for none
    union {
        turn dial, slider;
        motion ball;
        pointer mouse;
        key_press key;
    };
};

// Where the pointer is, or is to go.
struct mouse_info {
    enum place { nowhere, in_menu, in_window };

    int id; // of a window or a menu's slot, -1 for none
    int menu_item;
    int kind;    // a place
    double x, y; // in world units
};

// Of the current window's device. Without a window or menu the pointer stays where it is.
int kov_get_mouse_info(mouse_info *info);
int kov_set_mouse(const mouse_info *target);

// The user, or the window manager, has changed the size of a window.
struct resize_record {
    int id = -1;                                // none
    int kind = 0;                               // 1 a menu, for which there is nothing to do; 2 a window
    double width = 0, height = 0, x = 0, y = 0; // in pixels; the place is that of the frame
    int redraw = 0;
};

// The whole way of an event to the action groups: 1 when it was used up, 0 when not, or action_ends_wait.
// in_window_units tells that the event's point has been converted already.
int process_event(input_event *event, int in_window_units);

int set_using_new_device_code(int on); // whether events are processed at all; answers the setting before
int using_new_device_code();
double _3DInputSensitivity();
void set_current_mouse_info(const vector info); // x, y and the button; may be null
void get_current_mouse_info(vector out);
void set_saved_scale(double scale); // the zoom from which the group "ZOOM" counts
double get_saved_scale();

// --- what an application asks for; requested_picks.cpp, ../trail/replay.cpp ---
// A pick in a window, a command, or the next line of a trail that is replayed.

namespace input_command { // what get_current_cmd answers; other values are commands of menus
constexpr int pick = -1;
constexpr int waiting = -2;
constexpr int dialog = -9; // set by a callback of the user-interface framework (named_functions.h)
constexpr int typed = -10;
} // namespace input_command

int get_current_cmd();
int set_current_cmd(int command);
// The wait ends with a pick whose code has a bit of the mask, or with a command. With snap, points keep to the grid.
int get_event(double *pick, int *event, int mask, int *command, int snap); // the id of the window before the wait

// Takes the next line of a trail or of standard input. The values, a growable array, are those of action groups.
namespace line_answer {
constexpr int taken = 0; // a pick, a command or a dialog's event
constexpr int nothing = -1;
constexpr int actions = -2; // the values are set
constexpr int used_up = -3; // a pick that an action group took, or an empty command
} // namespace line_answer
int get_non_graphic_input(double *pick, int *event, fired_action **values);

int seek_command(int *command);
int kov_get_pick(double *point, int *event, int mask, int snap); // 0 when a command ended it, as the next one
int kovmenu_select_pick(double *x, double *y, int *event, int mask);
int (*set_notify_point_picked(int (*function)()))();
int (*set_get_pick_user_pick(int (*function)(double *pick, int *event)))(double *pick, int *event);

// --- picks; pick_wait.cpp, window_input.cpp ---
// Waits until the user picks a point, moves the mouse or gives a command, in whichever window takes input, and answers
// which (an input_command of toolkit.h). drag, which may be null, gets the button that was held while the mouse moved.
// With snap, points keep to the grid.
enum class picked_windows { all, current }; // what happens in others is no input, and isn't in the trail
int mousexy(graphic_pick *pick, int *drag, int snap, picked_windows where = picked_windows::all);
int count_pick_waits(); // how many of these have begun
void end_pick_wait();   // with the next command, which has its line in the trail already

// One look at a window, or at the current one for -1.
struct window_input {
    int window;
    vector point; // in pixels
    int picked, inside_window;
    int button;          // a pick_code
    int held;            // the button that is down
    const wchar_t *keys; // what was typed, or null; valid until the next look
    menu_row menu_item;
};
int get_buttons_pointers(window_input *input); // not 0 for a pick; typed text goes to the menus
int kov_get_all_inputs(window_input *input);   // leaves typed text to the caller

int trail_record_mouse_motions(int on); // whether the trail gets moves without buttons; answers the setting before

void initialize_mousexy();
void terminate_mousexy();

// The point is a fraction of the window's width and height. A callback that takes the pick sets the result to 0.
int do_window_mouse_callback(int window_id, const vector point, int button, int held, int *result);

// The window in which the user works, and which windows take picks beside the current one. It is set to the window
// itself: its bundle may go before it.
window_ref *get_viewing_window();
window_ref *set_viewing_window(window_ref *window);
int input_allowed_in_window(window_ref *window, window_ref *current);
int get_multiple_windows();
int set_multiple_windows(int on);
int set_auto_window_pop(int on); // whether a window comes to the front when it is picked in; answers the setting before

// Answer the setting before. While flushing is disabled, a window collects what is drawn.
int set_flush_disable(window_ref *window, int on);
int set_position_display_(window_ref *window, int on);

// Where input goes on when a trail has ended: process_eof ends it.
void process_eof();
int live_input_mode(); // where the user is: in windows, or behind standard input
int switch_return_input_mode();
