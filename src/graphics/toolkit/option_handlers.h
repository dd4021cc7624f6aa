// What some options of the configuration do. Values that make no sense change nothing; the answer is then not 0.
#pragma once

int graph_config(int code, const wchar_t *name);
int max_versions_config(const wchar_t *value);
int max_seq_config(const wchar_t *value);
int text_hgt_config(const wchar_t *value);
int map_kbd_commands(const wchar_t *value); // a key, then the commands for it
int preferred_editor_config_new(const wchar_t *value);
int term_cmd_config_new(const wchar_t *value);
int config_window_scale_new(const wchar_t *value);
int user_menus_dir_config(const wchar_t *value);
int help_config_new(int on);
int config_set_menu_width(const wchar_t *value);
int set_flyout_time(const wchar_t *value);
int set_flyout_reset_time(const wchar_t *value);
int set_window_color_config(int system_color, const wchar_t *value); // red, green and blue in percent
int kov_editor_command_config(const wchar_t *value);
