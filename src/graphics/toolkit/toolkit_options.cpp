// The options that configuration files of the toolkit may set, and who applies them.
#include "base/language.h"
#include "datafile/history_lines.h"
#include "files/channel/help_link.h"
#include "files/compress/compressed_files.h"
#include "files/search/search_options.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/commands.h"
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/toolkit/busy_clock.h"
#include "graphics/toolkit/menu_defaults.h"
#include "graphics/toolkit/option_handlers.h"
#include "graphics/toolkit/option_tables.h"
#include "graphics/toolkit/settings.h"
#include "graphics/tools.h"
#include "graphics/trail.h"

#include <type_traits>

// Most functions that apply an option want only its code or only its value.
template <auto apply> static int by(int code, const wchar_t *value, const wchar_t *) {
    using function = decltype(apply);
    if constexpr (std::is_invocable_v<function, int, const wchar_t *>)
        return apply(code, value);
    else if constexpr (std::is_invocable_v<function, int>)
        return apply(code);
    else
        return apply(value);
}

static constexpr int unlisted = 0;
static constexpr int listed = 1;

const option_row toolkit_options[] = {
    {"bell", "YES", 1, by<set_bell_flag>, listed, {.code = get_bell_flag}},
    {"bell", "NO", 0, by<set_bell_flag>, listed, {.code = get_bell_flag}},
    {"graphics", "GL", 2, by<graph_config>},
    {"graphics", "OPENGL", 7, by<graph_config>},
    {"graphics", "X_WINDOWS", 8, by<graph_config>},
    {"graphics", "STARBASE", 1, by<graph_config>},
    {"graphics", "PEX", 6, by<graph_config>},
    {"graphics", "XGL", 3, by<graph_config>},
    {"graphics", "NO_GRAPHICS", 0, by<graph_config>, unlisted},
    {"xvisual", "Default", 0, by<x11_set_visual>, unlisted},
    {"xvisual", "TrueColor", 5, by<x11_set_visual>, unlisted},
    {"max_versions", free_value, 0, by<max_versions_config>, unlisted},
    {"max_seq", free_value, 0, by<max_seq_config>, unlisted},
    {"text_height_factor", free_value, 0, by<text_hgt_config>, unlisted},
    {"kbd_cmd_abbreviation", "ON", 1, by<set_kbd_cmd_abbreviation>},
    {"kbd_cmd_abbreviation", "OFF", 0, by<set_kbd_cmd_abbreviation>},
    {"mapkey", free_value, 0, by<map_kbd_commands>},
    {"search_path", free_value, 0, by<file_path_search_new>, listed, {.text = get_search_path}},
    {"search_path_file", free_value, 0, by<process_search_path_file>},
    {"preferred_editor", free_value, 0, by<preferred_editor_config_new>, unlisted},
    {"terminal_command", free_value, 0, by<term_cmd_config_new>},
    {"windows_scale", free_value, 0, by<config_window_scale_new>},
    {"menu_horizontal_hint", "LEFT", 0, by<menu_horis_dir_hint>},
    {"menu_horizontal_hint", "RIGHT", 1, by<menu_horis_dir_hint>},
    {"setbutton", free_value, 0, by<config_set_user_button>, unlisted},
    {"unsetbutton", free_value, 0, by<config_unset_user_button>, unlisted},
    {"compress_output_files", "YES", 1, by<set_compress_output_files>},
    {"compress_output_files", "NO", 0, by<set_compress_output_files>},
    {"allow_conversion_window", "YES", 1, by<set_allow_conversion_window>, unlisted},
    {"allow_conversion_window", "NO", 0, by<set_allow_conversion_window>, unlisted},
    {"user_menus_dir", free_value, 0, by<user_menus_dir_config>, unlisted},
    {"max_colormap_size", free_value, 0, by<x_pseudocolor_mapsize>, unlisted},
    {"menuitem_font", free_value, 0, by<set_config_menuitem_font>},
    {"3d_menu_buttons", "NO", 0, by<set_button_display_mode>},
    {"3d_menu_buttons", "YES", 1, by<set_button_display_mode>},
    {"set_trail_single_step", "YES", 1, by<set_trail_single_step>},
    {"set_trail_single_step", "NO", 0, by<set_trail_single_step>},
    {"trail_delay", free_value, 0, by<set_trail_delay>},
    {"rejection_thermo", "NO", 0, by<set_rejection_thermo>, unlisted},
    {"rejection_thermo", "YES", 1, by<set_rejection_thermo>, unlisted},
    {"rejection_radius", free_value, 0, by<set_config_rejection_radius>, unlisted},
    {"lumidex_in_background", "NO", 0, by<set_lumidex_daemon>, unlisted},
    {"lumidex_in_background", "YES", 1, by<set_lumidex_daemon>, unlisted},
    {"summary_help", "YES", 1, by<help_config_new>},
    {"summary_help", "NO", 0, by<help_config_new>},
    {"button_name_in_help", "YES", 1, by<set_button_name_in_help>, listed, {.code = put_button_name_in_help}},
    {"button_name_in_help", "NO", 0, by<set_button_name_in_help>, listed, {.code = put_button_name_in_help}},
    {"dialogs_enabled", "NO", 0, by<enable_dialogs>, unlisted},
    {"dialogs_enabled", "YES", 1, by<enable_dialogs>, unlisted},
    {"step_with_dialogs", "NO", 0, by<enable_dialog_stepping>, unlisted},
    {"step_with_dialogs", "YES", 1, by<enable_dialog_stepping>, unlisted},
    {"flyout_time", free_value, 0, by<set_flyout_time>, unlisted},
    {"flyout_reset_time", free_value, 0, by<set_flyout_reset_time>, unlisted},
    {"information_windows", "nonblocking", 0, by<set_typefile_blocking>},
    {"information_windows", "blocking", 1, by<set_typefile_blocking>},
    {"use_file_open_utility", "NO", 0, by<set_use_file_open_utility>, unlisted},
    {"use_file_open_utility", "YES", 1, by<set_use_file_open_utility>, unlisted},
    {},
};

const option_row further_toolkit_options[] = {
    {"allow_confirm_window", "YES", 1, by<set_allow_confirm_window>},
    {"allow_confirm_window", "NO", 0, by<set_allow_confirm_window>},
    {"cascading_menus", "NO", 0, by<set_user_menus_cascading>},
    {"cascading_menus", "LEFT", 1, by<set_user_menus_cascading>},
    {"cascading_menus", "RIGHT", 2, by<set_user_menus_cascading>},
    {"clock", "YES", 1, by<set_display_clock>},
    {"clock", "NO", 0, by<set_display_clock>},
    {"color", "ON", 0, by<set_colors_off>, listed, {.code = colors_off}},
    {"color", "OFF", 1, by<set_colors_off>, listed, {.code = colors_off}},
    {"color_windows", "ALL_WINDOWS", 0, by<set_colors_in_base_window_only>},
    {"color_windows", "ONE_WINDOW", 1, by<set_colors_in_base_window_only>},
    {"header_menu", "YES", 1, by<set_main_header_menu>},
    {"header_menu", "NO", 0, by<set_main_header_menu>},
    {"header_menu_alignment", "LEFT", 1, by<set_header_menu_left_aligned>},
    {"header_menu_alignment", "RIGHT", 0, by<set_header_menu_left_aligned>},
    {"help_translation", "YES", 1, by<set_translate_help>},
    {"help_translation", "NO", 0, by<set_translate_help>},
    {"lang_propagate", "YES", 1, by<set_lang_propagate>},
    {"lang_propagate", "NO", 0, by<set_lang_propagate>},
    {"menu_translation", "YES", 1, by<set_translate_menu>},
    {"menu_translation", "NO", 0, by<set_translate_menu>},
    {"msg_translation", "YES", 1, by<set_translate_msg>},
    {"msg_translation", "NO", 0, by<set_translate_msg>},
    {"system_background_color", free_value, color_background, by<set_window_color_config>},
    {"system_curves_color", free_value, color_curves, by<set_window_color_config>},
    {"system_dimmed_menu_color", free_value, color_dimmed_menu, by<set_window_color_config>},
    {"system_edge_high_color", free_value, color_edge_high, by<set_window_color_config>},
    {"system_geometry_color", free_value, color_geometry, by<set_window_color_config>},
    {"system_hidden_color", free_value, color_hidden, by<set_window_color_config>},
    {"system_letter_color", free_value, color_letter, by<set_window_color_config>},
    {"system_section_color", free_value, color_section, by<set_window_color_config>},
    {"system_sheetmetal_color", free_value, color_sheetmetal, by<set_window_color_config>},
    {"system_volume_color", free_value, color_volume, by<set_window_color_config>},
    {"lumidex_help", "YES", 1, by<set_lumidex_config>},
    {"lumidex_help", "NO", 0, by<set_lumidex_config>},
    {"quorsel_in_background", "NO", 0, by<set_quorsel_daemon>},
    {"quorsel_in_background", "YES", 1, by<set_quorsel_daemon>},
    {"set_menu_width", free_value, 0, by<config_set_menu_width>},
    {"system_highlight_color", free_value, color_highlight, by<set_window_color_config>},
    {"forced_cascading_level", free_value, 0, by<set_config_cascading_level>},
    {},
};
