/*
 * Fills a device table with functions that print their name and arguments and answer with zero.
 * One recorder is made for each slot of the list in device_slots.def, and overloads of write and
 * write_call choose the form of each argument by its type. Slots whose answers steer the toolkit
 * are replaced afterwards by functions with fixed sizes and a user who isn't there; these print
 * nothing. record_device_calls puts fill_recorder in place of the function that fills the table,
 * so it has to run before the windows that should be recorded are made.
 */
#include "graphics/host/recorder.h"

#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/system_info.h"
#include "graphics/colours.h"
#include "graphics/device_table.h"
#include "graphics/input.h"
#include "graphics/menu_row.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/no_graphics.h"
#include "graphics/windows.h"

#include <cwchar>
#include <iterator>
#include <type_traits>
#include <utility>

namespace {

bool writes = true;

// Each overload puts a blank before its value, so a line needs no separators: the name, the
// arguments, then the newline from recorder::call.
void write(int value) {
    kov_printf(" %d", value);
}
void write(double value) {
    kov_printf(" %.6g", value);
}
// Null is written as a bare dash, which differs from an empty text, written as two quotes.
void write(const wchar_t *text) {
    if (text)
        kov_printf(" \"%ws\"", text);
    else
        kov_printf(" -");
}
void write(const char *text) {
    // With null the format has no place for the argument, and the extra one is ignored.
    kov_printf(text ? " \"%s\"" : " -", text);
}
// The id is written instead of the address, which would differ from run to run.
void write(const graph_window *window) {
    if (window)
        kov_printf(" w%d", window->id);
    else
        kov_printf(" -");
}
// A float_point becomes a pointer to its first number and lands here. Three floats are read
// without a test for null.
void write(const float *point) {
    kov_printf(" (%.6g %.6g %.6g)", point[0], point[1], point[2]);
}
void write(const menu_row *row) {
    kov_printf(" %d:%d", row->slot, row->row);
}
// Pointers without an overload of their own end here, such as those through which a function
// returns doubles. What they point to isn't read, as it may not be set yet.
void write(const void *record) { // others are only told apart from null
    kov_printf(record ? " *" : " -");
}

void write_points(const float_point *points, int count) {
    for (int i = 0; i < count; i++)
        write(points[i]);
}

void write_lines(const float_point *starts, const float_point *ends, int count) {
    for (int i = 0; i < count; i++) {
        write(starts[i]);
        write(ends[i]);
    }
}

// Used when no overload below fits. Those win only if the argument types match exactly; a slot
// with other types gets each argument written singly, its arrays as a star.
template <class... A> void write_call(A... arguments) {
    (write(arguments), ...);
}

// Calls with arrays of points.
void write_call(graph_window *window, const float_point *points, int count) {
    write(window);
    write_points(points, count);
}
void write_call(graph_window *window, const float_point *points, int count, int fill, int edge) {
    // Here the points are written by the overload above, and the two numbers by the template.
    write_call(window, points, count);
    write_call(fill, edge);
}
void write_call(graph_window *window, const float_point *points, const int *counts, int n) {
    write(window);
    // The points of all groups lie in one array, and each step moves on by the size of the group
    // just written. With counts {3, 4}, " 3:" is followed by points 0 to 2 and " 4:" by points 3
    // to 6.
    for (int i = 0; i < n; points += counts[i++]) {
        kov_printf(" %d:", counts[i]);
        write_points(points, counts[i]);
    }
}
void write_call(graph_window *window, const float_point *starts1, const float_point *ends1, const float_point *starts2,
                const float_point *ends2, int count1, int count2) {
    // Two sets of separate lines, each written as start, end, start, end. Either count may be 0,
    // and then nothing is written for its set.
    write(window);
    write_lines(starts1, ends1, count1);
    write_lines(starts2, ends2, count2);
}

// A template for each slot, because the function must know its name.
template <int number> struct recorder {
    // Each number makes a class of its own and so has its own name. fill_recorder must set it
    // before the function is called.
    static inline const char *name;

    // Result and arguments are deduced from the type of the slot the function is assigned to, so
    // it needs no signature here.
    template <class R, class... A> static R call(A... arguments) {
        if (writes) {
            kov_printf("%s", name);
            write_call(arguments...);
            kov_printf("\n");
        }
        // Silent or not, the answer is the same: 0 for numbers, null for pointers.
        return R{};
    }
};

// As on a screen whose y runs downwards.
int lower_left(graph_window *window, double *corner) {
    // A canvas of 800 by 600 gives (0, 600, 0) here and (800, 0, 0) in upper_right.
    corner[0] = corner[2] = 0;
    corner[1] = window->canvas.height;
    return 1;
}
int upper_right(graph_window *window, double *corner) {
    corner[0] = window->canvas.width;
    corner[1] = corner[2] = 0;
    return 1;
}
int is_in_screen(graph_window *, double x, double y) { // in world units
    // The edges don't count as inside: x = 32.9 is in, x = 33 is out.
    return x > 0 && x < 33 && y > 0 && y < 28;
}
int no_frame(graph_window *, double *first, double *second) {
    *first = *second = 0;
    return 1;
}
int ten_lines(graph_window *) {
    return 10;
}
int letters(const wchar_t *text, double *width, double *height) {
    *width = 8.0 * std::wcslen(text);
    *height = 13;
    return 1;
}
int text_outline(graph_window *, const wchar_t *text, double *width, double *height) {
    // Window and font play no part in the three outline functions, so layouts come out the same
    // wherever the test runs. "abc" measures 24 by 13, an empty text 0 by 13.
    return letters(text, width, height);
}
int text_outline_for_font(graph_window *, int, const wchar_t *text, double *width, double *height) {
    return letters(text, width, height);
}
// Nobody sits at this device. A wait for a pick begins again with the lines of the script; whatever else waits gets the
// keys that end questions, lessons and texts, one after the other.
int no_user(graph_window *, int *, double *, int *, int *, int *, int *, const wchar_t **keys, menu_row *,
            resize_record **, input_event *) {
    static constexpr const wchar_t *ending_keys[] = {L"\33", L"e", L"e", L"q", L"\r"};
    // Shared by all windows and never set back, so the key that a wait gets depends on how many
    // waits came before. After the fifth the row starts again.
    static std::size_t next;
    if (get_input_mode() == input_modes::interactive) {
        // The mode changes here, so a further wait gets a key unless something makes the mode
        // interactive again.
        set_input_mode(input_modes::standard_input);
        set_current_cmd(input_command::pick);
    } else {
        *keys = ending_keys[next++ % std::size(ending_keys)];
    }
    return 0;
}
int dep_get_text_outline(int, const wchar_t *text, double *width, double *height) {
    return letters(text, width, height);
}

} // namespace

int set_recording(int on) {
    // Answers the former state as 0 or 1, so a caller can be silent for a while and then pass that
    // value back.
    return std::exchange(writes, on != 0);
}

int fill_recorder(graph_fns *table) {
    no_get_graph_funcs(table);
    // A copy of the table without graphics, taken before the recorders overwrite its slots. The
    // colour map functions are put back from it below.
    const graph_fns quiet = *table;
#define DEVICE_SLOT(number, result, slot, ...)                                                                         \
    recorder<number>::name = #slot;                                                                                    \
    table->slot = recorder<number>::call;
#include "graphics/device_slots.def"
#undef DEVICE_SLOT
    // Questions whose answers must make sense.
    table->bottom_left = table->alt_bottom_left = lower_left;
    // These assignments must follow the recorders, which would otherwise replace them.
    table->top_right = table->alt_top_right = upper_right;
    table->get_win_cons = no_frame;
    table->get_msg_lines = ten_lines;
    table->get_text_outline = text_outline;
    table->get_text_outline_for_font = text_outline_for_font;
    table->is_in_screen = is_in_screen;
    table->get_buttons_pointers = no_user;
    // The functions for the colour map keep the answers they give without graphics, and so they
    // leave no lines in the output.
    table->colormap_changes_allowed = quiet.colormap_changes_allowed;
    table->get_free_colormap_indices = quiet.get_free_colormap_indices;
    table->inq_deflt_colormap_entry = quiet.inq_deflt_colormap_entry;
    table->inqire_colormap_entry = quiet.inqire_colormap_entry;
    return 1;
}

void record_device_calls() {
    bound::dep_copy_graphics_fns.rebind(fill_recorder);
    // An outline function that is already bound stays; only an empty place gets the one with fixed
    // letter sizes.
    if (!bound::dep_get_text_outline) bound::dep_get_text_outline.bind(dep_get_text_outline);
    set_graphics_type(8);
}
