// Starting the toolkit, for applications that do part of it themselves.
#pragma once

int bind_toolkit_functions();
int init_toolkit_config(); // the options, and what holds before files are read

// 1 when the display can be used, else 0 after a message. The outputs are preset by the caller: without graphics they
// stay as they are.
int check_config(int *colors, int *width, int *height, int *planes);
void check_env_set();
void set_def_display_name();

// What an application keeps here for others.
int initterm_prompt_info(const char *text, int number);
void get_init_prompt_info(const char **text, int *number);
int set_shade_with(int value);
int get_shade_with_flag();
