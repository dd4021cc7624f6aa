// The scroll bar of the document window.
#pragma once
#include "uif/callbacks.h"

// --- canvas.cpp ---

uif_callback_function scroll_y;
