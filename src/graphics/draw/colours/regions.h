// How the free entries of the device's colour map are shared out. Above the colours that are always there come the
// user's own, then the ramps of shading colours, then the pairs of wireframe colours.
#pragma once

struct color_region { // of logical colours
    int start, size;
};

struct color_regions {
    color_region user, shade, wireframe;
    int default_ramp, ramp; // how long the ramp of the default colour is, and those of the others
};

// 0 when there is no free entry: all sizes are then -1.
int get_def_region_size(int free_entries, color_regions *out);

// Shares out the entries, maps them onto the device's and makes the slots of colours. Both answer their argument.
int init_nonstandard_colors(int value);
int set_regions_mapping(int value);

// The setters answer the old value.
int set_shade_region_start(int start);
int set_shade_region_size(int size);
int wireframe_region_start();
int wireframe_region_size();
int set_wireframe_region_start(int start);
int set_wireframe_region_size(int size);
int user_color_region_start();
int user_color_region_size();
int set_user_color_region_start(int start);
int set_user_color_region_size(int size);

// What is left behind the wireframe colours. These answer the new value.
int set_available_region_start(int start);
int set_available_region_size(int size);

// What replaces the usual sizes; to be set before the start. Those that take the text of an option answer 0, or -1 when
// it is no number, the setters their value; the others answer 1 and the value when there is one.
int set_conf_user_color_number(const wchar_t *text);
int set_conf_ramp_size(const wchar_t *text);
int set_conf_def_ramp_size(const wchar_t *text);
int set_conf_wire_color_number(const wchar_t *text);
int set_conf_user_color_number_(int number);
int set_conf_ramp_size_(int size);
int set_conf_def_ramp_size_(int size);
int set_conf_wire_color_number_(int number);
int set_conf_ramp_number_(int number);
int get_conf_user_color_number(int *number);
int get_conf_ramp_size(int *size);
int get_conf_def_ramp_size(int *size);
int get_conf_wire_color_number(int *number);

// How many wireframe colours there are for each shading colour.
double set_wire_shade_color_ratio(double ratio); // answers the old one
double get_wire_shade_color_ratio();
