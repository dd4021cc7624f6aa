/*
 * Checks the values of configuration options and hands them to the setters of the toolkit. Most
 * functions follow one pattern: read the number or text, refuse it before anything is changed,
 * else call the setter and answer 0. set_whole and set_time do this for options that differ only
 * in their setter. Two different answers, -1 and 100, stand for a refused value, so a caller
 * should test for 0 and not for one of them.
 */
#include "graphics/toolkit/option_handlers.h"

#include "base/diagnostics.h"
#include "base/scanner.h"
#include "base/string_twins.h"
#include "base/text_conversions.h"
#include "datafile/history_lines.h"
#include "files/by_name/text_file_paths.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"
#include "graphics/colours.h"
#include "graphics/commands.h"
#include "graphics/menus.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "graphics/toolkit/settings.h"
#include "graphics/tools.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

constexpr int refused = -1, refused_number = 100;

// Hands the whole part of a number on.
int set_whole(const wchar_t *value, int (*set)(int)) {
    double number;
    // The fraction is cut off, so 2.9 becomes 2. The size is tested before the cast, because a
    // double that does not fit into an int has no defined result.
    if (!get_num(value, &number) || std::abs(number) > INT_MAX) return refused;
    set(static_cast<int>(number));
    return 0;
}

int set_time(const wchar_t *value, int (*set)(int)) {
    int time;
    if (kov_wsscanf(value, "%d", &time) != 1) return refused_number;
    set(time);
    return 0;
}

} // namespace

int graph_config(int, const wchar_t *name) {
    // A choice of higher priority stands: the option is then passed over, which is no error.
    if (get_graphics_priority() >= 2) return 0;
    const int type = is_available_graphics(to_narrow(name).c_str());
    if (type >= 0) set_used_graph_config(1);
    // An unknown name selects the default type and is still answered with 0, unlike wrong values
    // elsewhere. Only a known one is marked as chosen by the configuration.
    set_graphics_type(type >= 0 ? type : get_default_graphics_type());
    return 0;
}

int max_versions_config(const wchar_t *value) {
    return set_whole(value, set_max_versions);
}
int max_seq_config(const wchar_t *value) {
    return set_whole(value, set_max_seq);
}

int text_hgt_config(const wchar_t *value) {
    double factor;
    // The factor has to be above 0, with no upper limit here.
    if (!get_num(value, &factor) || factor <= 0) return refused;
    set_text_hgt_factor(factor);
    return 0;
}

int map_kbd_commands(const wchar_t *value) {
    while (is_white_space(*value))
        value++;
    const wchar_t *end = value;
    while (*end && !is_white_space(*end))
        end++;
    if (end == value) return refused;
    // Only one blank is taken off between key and commands; more of them stay part of the
    // commands. "F5 redraw" gives the key "F5" and "redraw", and "F5" alone gives empty commands.
    return map_cmds_to_keys(*end ? end + 1 : end, std::wstring(value, end).c_str());
}

int preferred_editor_config_new(const wchar_t *value) {
    put_preferred_editor_name(to_narrow(value).c_str());
    return 0;
}

int term_cmd_config_new(const wchar_t *value) {
    set_config_term_cmd(value);
    return 0;
}

int config_window_scale_new(const wchar_t *value) {
    // Users may shrink windows to a half, other modes to a quarter; nobody can enlarge them beyond
    // 1.
    const double least = user_run_mode() ? 0.5 : 0.25;
    double factor;
    if (!get_num(value, &factor) || factor < least || factor > 1) return refused;
    set_kov_windows_factor(factor);
    return 0;
}

int user_menus_dir_config(const wchar_t *value) {
    wide_path directory;
    // Both calls below get the full path, and neither is made when the directory cannot be worked
    // out.
    if (!kov_get_full_directory_spec(value, directory)) return refused;
    add_qelpath_to_array(2, directory); // where menus are looked for
    kov_search_component_set(L"USER_MENU_DIR", directory);
    return 0;
}

int help_config_new(int on) {
    on ? hlp_set() : hlp_unset();
    return 0;
}

int config_set_menu_width(const wchar_t *value) {
    double width;
    // The range is tested before the fraction is cut off: 12.9 is refused and 19.9 becomes 19, so
    // the setter gets 13 to 19.
    if (!get_num(value, &width) || width < 13 || width >= 20) return refused_number;
    set_menu_width(static_cast<int>(width));
    return 0;
}

int set_flyout_time(const wchar_t *value) {
    return set_time(value, put_flyout_time);
}
int set_flyout_reset_time(const wchar_t *value) {
    return set_time(value, put_flyout_reset_time);
}

int set_window_color_config(int system_color, const wchar_t *value) {
    double rgb[3];
    if (kov_wsscanf(value, "%lf %lf %lf", &rgb[0], &rgb[1], &rgb[2]) != 3) return refused;
    for (double &part : rgb)
        part /= 100;
    // All three parts are tested before the colour is set, so it never changes in part. "50 0 100"
    // becomes 0.5, 0 and 1, while "0 0 101" is refused.
    if (!std::ranges::all_of(rgb, [](double part) { return part >= 0 && part <= 1; })) return refused;
    set_user_defined_sys_color(system_color, rgb);
    return 0;
}

int kov_editor_command_config(const wchar_t *value) {
    if (!*value) return refused;
    set_kov_editor_command(value);
    return 0;
}
