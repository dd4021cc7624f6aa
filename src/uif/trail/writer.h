// The trail that is being written. Each call writes its lines at once, and answers 1, or 0 when they can't be written.
#pragma once
#include "uif/trail/trail_event.h"

int uif_trl_put_comment(const std::wstring &text); // up to its first newline
int uif_trl_put_command(const uif_trl_event &event);
