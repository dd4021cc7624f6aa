// The two halves of a question: showing a message, and reading a value. messages.h has the calls that ask.
#pragma once
#include "graphics/messages.h"

void show_question(const char *key, format_args args); // none for a null or an empty key
int msg_read(msg_value kind, msg_answer out, const msg_bounds &bounds, int echo = 1);
int kovr_is_in_msg_read_(); // 1 while one is read
