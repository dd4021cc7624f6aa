// Kinds of X servers, which differ in fonts, backing store and a few rules about events.
#pragma once
#include "graphics/backends/x_device.h"

enum server_type {
    other_server = 0,
    dec_server = 1,
    hewlett_server = 2,
    international_server = 3,
    tektronix_server = 4,
    mitsubishi_server = 5,
    apollo_server = 6,
    sun_server = 7,
    nec_server = 8,
    silicon_server = 9,
    data_general_server = 12,
    age_server = 13,
    mips_server = 14,
    hitachi_server = 16,
};
int x_server_type(); // of the current display; 0 without one
int x11_server_type();
int server_type_of(const char *vendor);

Cursor x_get_cursor(int resource_class); // of graphics windows, the same for all classes
