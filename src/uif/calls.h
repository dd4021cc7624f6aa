// The calls with which an application works on its windows. A component is named by its window and its own name; the
// window itself has its name twice. Calls answer 0 when done and 4 when refused, which they report through
// uif_warning, unless it is said otherwise. A component that is live counts as done even where its class refuses a
// value, which it then reports itself.
//
// Texts and arrays that a call hands out are valid until the next call of the same function.
#pragma once
#include "files/messages/message_arguments.h"
#include "uif/class_data.h"
#include "uif/graphics_event.h"

// --- values and states; classes/calls/component_calls.cpp ---

// Labels, buttons, lists and messages take a text as their label, windows as their title, text areas as their whole
// text; panels take what their DataType says. Always 0.
int uif_set_value(const char *window, const char *component, const wchar_t *text);
int uif_set_value(const char *window, const char *component, int number);
int uif_set_value(const char *window, const char *component, double number);

// Stores the value of a panel (int, double or wchar_t *, as its DataType says), a text area (wchar_t *) or an option
// button (uif_callback_info *, whose call_data is an option_choice) at out. 1 when there is one, else -1.
int uif_query_value(const char *window, const char *component, void *out);

// The panel no longer shows what is typed. 1, or 0 when refused.
int _uif_set_secret(const char *window, const char *component);

// Toggle, check and radio buttons. A radio button can only be switched on, which switches the others of its group off.
int uif_toggle_set_state(const char *window, const char *component, int on);
int uif_toggle_get_state(const char *window, const char *component);

int uif_set_active(const char *window, const char *component, int active); // 0 when changed, else 2
int uif_is_active(const char *window, const char *component);
int uif_set_visible(const char *window, const char *component, int visible); // 4 also when it is so already
int uif_set_wind_comp_visible(const char *window, const char *component, int visible);
int uif_is_component(const char *window, const char *component);
int uif_set_help_text(const char *window, const char *component, const wchar_t *text); // of lists and tables

// --- lists and option buttons; classes/calls/list_calls.cpp ---

// The items of lists and option buttons. A count of -1 reads them from the file whose narrow name stands in place of
// the strings: blanks part the words, double quotes hold them together, and each item is followed by its label.
int uif_list_set_entries(const char *window, const char *component, int count, const void *strings,
                         uif_attr *attributes = nullptr, int n = 0);
int uif_list_append_entries(const char *window, const char *component, int count, const void *strings,
                            uif_attr *attributes = nullptr, int n = 0);
int uif_set_option_list(const char *window, const char *component, int count, int selection, const void *strings,
                        uif_attr *attributes = nullptr, int n = 0);

int uif_list_set_selections(const char *window, const char *component, wchar_t **names, int count);
int uif_set_selection_policy(const char *window, const char *component, int policy);

// These two answer how many items are selected, -1 when it is no list. Positions count from 0. The address may be null.
int uif_list_get_selections(const char *window, const char *component, int **positions);
int uif_list_get_selected_items(const char *window, const char *component, wchar_t ***items);

// Each address may be null. Without a selection -1 and null.
int uif_get_option_selection(const char *window, const char *component, int *index, wchar_t **name);

// The lines of text areas, the items of lists and option buttons. uif_line_count also counts those of a table's cell,
// which attribute::cell_reference names; -1 when there is nothing to count.
wchar_t *uif_get_line(const char *window, const char *component, int index);
int uif_line_count(const char *window, const char *component, uif_attr *attributes = nullptr, int n = 0);

// --- texts; classes/calls/manage_text.cpp ---

// Fills a component with texts: the lines of a text area or panel, the items of a list or option button, the cells of
// a table. A count of -1 reads them from a file, as above, or line by line with attribute::file_mode 1, the default.
namespace file_mode {
enum : int { words = 0, lines = 1 };
}
int uif_manage_text(const char *window, const char *component, int editable, int count, const void *strings,
                    uif_attr *attributes, int n);

// From here on no line of the text area counts as changed.
int uif_text_reset_line_info(const char *window, const char *component);
int uif_text_reset_modified_lines(const char *window, const char *component);

// --- scroll bars and gauges; classes/calls/scrollbar_calls.cpp ---

// The reason is a scroll_reason, 0 outside the scroll bar's callbacks.
int uif_scrollbar_get_reason(const char *window, const char *component, int *reason);
int uif_scrollbar_get_position(const char *window, const char *component, int *value);
int uif_scrollbar_set_position(const char *window, const char *component, int value);
int uif_scrollbar_set_parameters(const char *window, const char *component, int minimum, int maximum, int increment,
                                 int page_increment, int value);
int uif_gauge_set_position(const char *window, const char *component, int percent);

// --- standard dialogs; classes/calls/standard_dialogs.cpp ---

// A text with an Ok button, without callbacks of the application. None of these calls waits for the user. -1 for a
// wrong type.
namespace standard_dialog {
enum : int { message = 1, error = 2, warning = 3 };
}
int uif_standard_dialog(const char *window, int type, uif_attr *attributes = nullptr, int n = 0);

// Asks for a value of a panel_type; the one given is shown first.
int uif_standard_prompt(const char *window, uif_attr *attributes, int n, int type, int value);
int uif_standard_prompt(const char *window, uif_attr *attributes, int n, int type, double value);
int uif_standard_prompt(const char *window, uif_attr *attributes, int n, int type, const wchar_t *value);

// --- messages; classes/calls/message_calls.cpp ---

// Messages of the catalogue, by their number, as texts of components. uif_message_put without a window means the
// application's main window; attribute::own_label with 1 sets the label of a panel or text area, not its value. -1 when
// there is no such message or component.
int _uif_message_route(const char *window, const char *component, uif_attr *attributes, int n, int tag,
                       format_args args);
int uif_message_put_args(const char *window, const char *component, uif_attr *attributes, int n, int tag,
                         format_args args);
int uif_icon_title_args(const char *window, int tag, format_args args);

template <class... Arguments>
int uif_message_put(const char *window, const char *component, uif_attr *attributes, int n, int tag,
                    const Arguments &...args) {
    return uif_message_put_args(window, component, attributes, n, tag, {message_arg(args)...});
}
template <class... Arguments> int uif_window_title(const char *window, int tag, const Arguments &...args) {
    return _uif_message_route(window, window, nullptr, 0, tag, {message_arg(args)...});
}
template <class... Arguments> int uif_icon_title(const char *window, int tag, const Arguments &...args) {
    return uif_icon_title_args(window, tag, {message_arg(args)...});
}

// The text itself: as the catalogue holds it, with its length and terminator counted, or in a buffer of size
// characters. 3 when there is none or it was cut.
int uif_var_message_translate(wchar_t **text, int *length, int tag, format_args args);
int uif_message_translate_args(wchar_t *buffer, int size, int tag, format_args args);
template <class... Arguments> int uif_message_translate(wchar_t *buffer, int size, int tag, const Arguments &...args) {
    return uif_message_translate_args(buffer, size, tag, {message_arg(args)...});
}

// --- long work; classes/calls/working_dialog.cpp ---

// Shows that long work goes on. attribute::show_gauge, show_cancel and working_text_columns say what the dialog holds.
// While the work goes on, uif_check_working shows how far it is and answers 0 once the user has pressed Cancel or
// closed the dialog.
int uif_working_dialog(const char *name, uif_attr *attributes = nullptr, int n = 0);
int uif_check_working(const char *name, const wchar_t *text, int percent);
int uif_remove_working(const char *name);

// --- drawing; classes/calls/pixmap_calls.cpp ---

// A drawable is a pixmap or the window of a Graphics or Pixmap component, which is 0 until it was first shown;
// drawing into 0 does nothing. All drawables share one set of colours, given once as red, green and blue in percent,
// and the current colour and pen_mode (uif/xp_drawing.h).
Window uif_pixmap_get_window_ptr(const char *window, const char *component);
int uif_pixmap_get_sizes(const char *window, const char *component, int *width, int *height);

Pixmap uif_create_pixmap(int width, int height); // 0 when the display has no room for it
int uif_destroy_pixmap(Pixmap pixmap);

int uif_pixmap_set_colors(int n, const int colors[][3]); // how many there are
int uif_pixmap_set_color(int index);                     // this and the next two answer what was set before
int uif_pixmap_set_mode(int mode);
int uif_pixmap_get_color();
int uif_pixmap_get_mode();

int uif_pixmap_fill_rect(Drawable drawable, int x, int y, int right, int bottom); // without right and bottom
int uif_pixmap_draw_line(Drawable drawable, int x1, int y1, int x2, int y2);
int uif_pixmap_draw_points(Drawable drawable, int n, const xp_point *points);
Drawable uif_pixmap_copy_area(Drawable source, int x, int y, int width, int height, Drawable target, int target_x,
                              int target_y);
Drawable uif_pixmap_clear_window(Drawable drawable); // up to 1024 by 1024 pixels, in the last colour

// A graphics_kind, and the rest of the event; each address may be null.
int uif_pixmap_get_CB_reason(uif_callback_info *info);
int uif_pixmap_get_CB_data(uif_callback_info *info, int *detail, int *state, int *key, int *x, int *y, int *width,
                           int *height);

// --- time, windows and callbacks; classes/calls/window_calls.cpp ---

// Calls function after so many milliseconds, and again as long as it answers 1. With freeze the busy cursor shows
// meanwhile.
using uif_timeout_fn = int (*)(void *data);
int uif_add_timeout(uif_timeout_fn function, void *data, int milliseconds, int freeze);

void uif_flush();
int uif_notify(const char *name); // sends the application a message of at most 19 characters

int uif_raise_window(const char *name);
int uif_remove_window(const char *name);
int uif_remove_popup(const char *name);

// Where the callback that runs comes from. Names are null when there is none; each address may be null.
uif_component *uif_get_current_component(char **window, char **component);
int uif_query_callback(uif_callback_info *info, char **window, char **component, int *reason);

// The popup of the callback that runs, the client window that has the focus, and the first of these two there is.
char *uif_get_focus_popup();
char *uif_last_application_window();
char *uif_get_current_window();

// Loads a menu of a window into a cascade button of the menu bar. Without a window it links a menu that is live, and
// answers 1.
int uif_reload_menu(const char *menu, const char *window, const char *cascade, uif_attr *attributes, int n);

int uif_debug_mode(int on); // answers the mode before
int uif_trail_app_version();
void _uif_print_version();
