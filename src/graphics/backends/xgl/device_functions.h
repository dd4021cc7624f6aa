// The device functions of XGL: smi_ and the name of a slot, with the slot's type. back_end.cpp puts them into the
// table; the others of an XGL window are those of X11.
#pragma once
#include "graphics/backends/xgl/xgl_window.h"

#define DEVICE_SLOT(number, result, name, ...) result smi_##name(__VA_ARGS__);
#include "graphics/device_slots.def"
#undef DEVICE_SLOT
