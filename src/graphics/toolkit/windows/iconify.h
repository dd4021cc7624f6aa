#pragma once
#include "graphics/window_calls.h"

void forget_iconified(const graph_window *window); // it goes
int kov_iconify_kovr();                            // the whole application
int kov_uniconify_kovr();
int dcl_com_iconify(const char *command); // runs a command of the shell while the windows are away
