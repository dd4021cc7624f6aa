// The device functions of X11: x11_ and the name of a slot, with the slot's type. back_end.cpp puts them into the
// table, and leaves out those that X11 has no use for.
#pragma once
#include "graphics/backends/x_device.h"

#define DEVICE_SLOT(number, result, name, ...) result x11_##name(__VA_ARGS__);
#include "graphics/device_slots.def"
#undef DEVICE_SLOT
