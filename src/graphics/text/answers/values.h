// Reads values without showing a message first; messages.h has the calls that ask.
#pragma once
#include "graphics/messages.h"

int msg_read(msg_value kind, msg_answer out, const msg_bounds &bounds, int echo = 1);
int kovr_is_in_msg_read_(); // 1 while one is read
