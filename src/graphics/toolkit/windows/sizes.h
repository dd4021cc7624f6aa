// Where new windows stand, and how large they are. The kind of a window decides.
#pragma once
#include "graphics/window_calls.h"

int set_visible_message_lines(int, const wchar_t *value); // handlers of the configuration: 0, 100 or -1
int config_set_kov_xoffset(int, const wchar_t *value);
