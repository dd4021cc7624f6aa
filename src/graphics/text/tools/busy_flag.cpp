/*
 * Holds one flag; setting it returns the former value, so a caller can restore it.
 */
#include "graphics/tools.h"

#include <utility>

static int graphics_busy;

int set_graphics_busy(int on) {
    return std::exchange(graphics_busy, on);
}
int get_graphics_busy() {
    return graphics_busy;
}
int *get_graphics_device_ptr() {
    return &graphics_busy;
}
