#include "graphics/toolkit/settings.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/string_twins.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cwchar>
#include <utility>

namespace {

constexpr int undecided = -1;
constexpr int machine_type = 19;

struct {
    int interface_mode;
    int saved_modes[10];
    int saved_mode_count;
} drawing;

struct {
    double character_height, character_gap, character_pitch;
    double windows_factor = 1;
    bool windows_factor_is_set;
    double drawing_width;
    double height_factor = 56;
} texts;

struct {
    int decimal_places = 2, significant_figures = 6, denominator;
} numbers;

struct {
    int shade, retrieve_display, allow_picture;
    int hidden_line_display = 4, hilite;
} flags;

struct {
    int has_named_graphics;
    wchar_t terminal_command[80];
    char editor[32];
} configured;

struct {
    int use = undecided, stepping = undecided;
    int flyout_time = -1, flyout_reset_time = -1;
    char display_name[80];
    int file_open_utility;
} dialogs;

int table_editor_in_background = undecided;
int exit_status, init_status;

// What exit_kov_exec_kov throws.
struct run_ended {};
int guarded_runs;

// A length on the screen, in the units of a window that may be scaled.
double in_window(window_ref *window, double length) {
    return window ? length / get_this_window_scale(window) : length;
}
bool draws_strokes(window_ref *window) {
    return window && stroke_use(window);
}

} // namespace

int get_interface_mode() {
    return drawing.interface_mode;
}

int put_interface_mode(int mode) {
    drawing.interface_mode = mode;
    const bool records = mode == 0 || get_dl_intf_mode();
    if (!records) invalidate_gc_attributes();
    put_use_display_list_flag(records);
    if (get_number_windows() >= 0) set_def_text_intf_mode(mode);
    return mode;
}

void save_interface_mode() {
    if (drawing.saved_mode_count == std::ssize(drawing.saved_modes))
        kov_printf("save_intf_mode : stack overflow");
    else
        drawing.saved_modes[drawing.saved_mode_count++] = drawing.interface_mode;
}
void restore_interface_mode() {
    if (drawing.saved_mode_count == 0)
        kov_printf("restore_intf_mode : stack under flow");
    else
        put_interface_mode(drawing.saved_modes[--drawing.saved_mode_count]);
}
int get_orig_intf_mode() {
    return drawing.saved_mode_count ? drawing.saved_modes[0] : drawing.interface_mode;
}

void put_char_params(double height, double gap, double pitch) {
    texts.character_height = height / texts.windows_factor;
    texts.character_gap = gap / texts.windows_factor;
    texts.character_pitch = pitch / texts.windows_factor;
}
double get_default_char_height() {
    return texts.character_height;
}
double get_device_char_pitch() {
    return texts.character_pitch * texts.windows_factor;
}
double get_char_height() {
    window_ref *const window = get_current_window_ptr();
    return draws_strokes(window) ? get_string_height() : in_window(window, texts.character_height);
}
double get_char_pitch_(window_ref *window) {
    return draws_strokes(window) ? get_stroke_char_pitch() : in_window(window, texts.character_pitch);
}
double get_char_pitch() {
    return get_char_pitch_(get_current_window_ptr());
}
double get_string_pitch(const wchar_t *text) {
    window_ref *const window = get_current_window_ptr();
    if (draws_strokes(window)) return get_string_length(text);
    return in_window(window, (texts.character_pitch + texts.character_gap) * std::wcslen(text));
}

double kov_windows_factor() {
    return texts.windows_factor;
}
double set_kov_windows_factor(double factor) {
    const double before = texts.windows_factor;
    const bool was_set = std::exchange(texts.windows_factor_is_set, true);
    if (!was_set || get_init_config()) texts.windows_factor = factor;
    return before;
}

double set_dwg_txt_width(double width) {
    return texts.drawing_width = width;
}
double get_dwg_txt_width() {
    return texts.drawing_width;
}
double set_text_hgt_factor(double factor) {
    return texts.height_factor = factor;
}
double get_text_hgt_factor() {
    return texts.height_factor;
}

int set_default_dec_places(int places) {
    return numbers.decimal_places = places;
}
int get_default_dec_places() {
    return numbers.decimal_places;
}
int set_meas_sig_figures(int figures) {
    return numbers.significant_figures = figures;
}
int get_meas_sig_figures() {
    return numbers.significant_figures;
}
int set_dim_denominator(int denominator) {
    return std::exchange(numbers.denominator, denominator);
}
int get_dim_denominator() {
    return numbers.denominator;
}

int set_shade_flag(int value) {
    return flags.shade = value;
}
int get_shade_flag() {
    return flags.shade;
}
int set_retrieve_display_flag(int value) {
    return std::exchange(flags.retrieve_display, value);
}
int get_retrieve_display_flag() {
    return flags.retrieve_display;
}
int set_allow_picture_flag(int value) {
    return flags.allow_picture = value;
}
int get_allow_picture_flag() {
    return flags.allow_picture;
}

int get_hlr_display() {
    return flags.hidden_line_display;
}
int set_hlr_display(int value) {
    return flags.hidden_line_display = value;
}
int turn_hilite_on(int value) {
    flags.hilite = 1;
    return value;
}
int turn_hilite_off(int value) {
    flags.hilite = 0;
    return value;
}
int get_hilite_mode() {
    return flags.hilite;
}

int get_kovr_machine_type() {
    return machine_type;
}
int is_kovr_machine(int code) {
    return code == machine_type;
}

int set_used_graph_config(int value) {
    return configured.has_named_graphics = value;
}
int get_used_graph_config() {
    return configured.has_named_graphics;
}
void set_config_term_cmd(const wchar_t *command) {
    cut_text<wchar_t>(configured.terminal_command, command);
}
int get_config_term_cmd(wchar_t *command) {
    std::wcscpy(command, configured.terminal_command);
    return *command != 0;
}
void put_preferred_editor_name(const char *name) {
    cut_text<char>(configured.editor, name);
}

int set_exit_status(int status) {
    if (status) exit_status = status;
    return exit_status;
}
int get_exit_status() {
    return exit_status;
}
int set_kov_init_status(int value) {
    return init_status = value;
}
int get_kov_init_status() {
    return init_status;
}

int kov_run(void (*work)(void *), void *data) {
    struct guard {
        guard() { guarded_runs++; }
        ~guard() { guarded_runs--; }
    } guarded;
    try {
        work(data);
        return 0;
    } catch (const run_ended &) {
        return 1;
    }
}
int exit_kov_exec_kov() {
    if (guarded_runs) throw run_ended{};
    return 0;
}

int set_quorsel_daemon(int on) {
    if (table_editor_in_background == undecided)
        table_editor_in_background = on != 0;
    else if (!user_run_mode())
        kov_printf("quorsel_daemon change ignored after initialization\n");
    return table_editor_in_background;
}
int get_quorsel_daemon() {
    if (table_editor_in_background == undecided) table_editor_in_background = 1;
    return table_editor_in_background;
}
int reset_quorsel_daemon() {
    return table_editor_in_background = 0;
}

int enable_dialogs(int on) {
    if (dialogs.use == undecided) dialogs.use = on != 0;
    return dialogs.use;
}
int can_use_dialogs() {
    return enable_dialogs(1);
}
int dialog_init(const wchar_t *application, int *argument_count, char **arguments) {
    const bool is_possible = can_use_dialogs() && bound::dui_initialize;
    const int result = is_possible ? bound::dui_initialize(application, argument_count, arguments) : -1;
    if (result == -1) dialogs.use = 0;
    return result;
}
int enable_dialog_stepping(int on) {
    return dialogs.stepping = on != 0;
}
int odui_uses_dialogs() {
    if (dialogs.stepping == undecided) dialogs.stepping = !trl_vers_is_less(870);
    return dialogs.stepping;
}
int put_flyout_time(int time) {
    return dialogs.flyout_time = time;
}
int get_flyout_time() {
    return dialogs.flyout_time;
}
int put_flyout_reset_time(int time) {
    return dialogs.flyout_reset_time = time;
}
int get_flyout_reset_time() {
    return dialogs.flyout_reset_time;
}
const char *dialog_set_def_display_name(const char *name) {
    return cut_text<char>(dialogs.display_name, name);
}
const char *dialog_get_def_display_name() {
    return *dialogs.display_name ? dialogs.display_name : nullptr;
}
int set_use_file_open_utility(int on) {
    return std::exchange(dialogs.file_open_utility, on);
}
int get_file_open_utility_flag() {
    return dialogs.file_open_utility;
}
int can_use_open_file_dialog() {
    return dialogs.file_open_utility && can_use_dialogs();
}

void skip_wblanks(const wchar_t **position) {
    while (is_white_space(**position))
        ++*position;
}

static std::string take_number_characters(const wchar_t **position, bool with_signs) {
    constexpr std::size_t most = 499;
    std::string found;
    skip_wblanks(position);
    for (wchar_t ch; found.size() < most && (ch = **position); ++*position) {
        const bool fits = (ch >= L'0' && ch <= L'9') || ch == L'.' || is_white_space(ch) ||
                          (with_signs && (ch == L'+' || ch == L'-'));
        if (!fits) break;
        found += static_cast<char>(ch);
    }
    return found;
}

int get_next_double_from_wstr(const wchar_t **position, double *number, int with_signs) {
    const std::string characters = take_number_characters(position, with_signs);
    if (number) kov_sscanf(characters.c_str(), "%lf", number);
    return static_cast<int>(characters.size());
}

int get_num(const wchar_t *text, double *out) {
    return kov_sscanf(take_number_characters(&text, true).c_str(), "%lf", out) == 1;
}
