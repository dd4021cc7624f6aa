// Values shown in colours, as in the results of a computation: each value is a place on the rainbow, a ramp of the
// colour map that runs through several colours. The ramp belongs to a shading colour of its own, which is only a mark.
#pragma once
#include "math/math_types.h"

struct color;

const color *get_rainbow_color();
int is_rainbow_color(const color *which);
int is_rainbow_rgb(const color *which);

// The ramp, a part of the colour map. It may have fewer colours than there is room for; -1 then when there is no room.
int define_pseudo_ramp(int value); // finds or makes it; answers its argument
int get_pseudo_ramp_id();
int set_desired_num_rainbow_cols(int count); // below 1: as many as there is room for
void get_rainbow_color_info(int *first, int *last, int *count);
void get_rainbow_real_color(int *first, int *last, int *count); // in the colour map, also while shading is by software

// Which colour a value has: an index of the colour map, with a fraction. Values run evenly over the ramp from the
// minimum to the maximum, or as relations say, which are a growable array of at least two. Null ends those.
struct color_relation {
    int color; // counted from the start of the ramp
    double value;
};
void set_color_scale(double maximum, double minimum);
void get_color_scale(double *maximum, double *minimum);
void set_color_relations(const color_relation *relations);
float get_color_value(double value);

// Fills in the colour of each data point. The lists are a growable array of growable arrays of records that end with a
// float for the colour and an int, the key by which the function finds the value.
int create_color_data(void *const *lists, float (*value_of)(const int *key, void *data), void *data);

// The colours through which the rainbow runs: six, or those of a list such as "red-green-blue". The calls that take one
// answer 100, and use the six, when there are fewer than two names, or one that is none. Names have at least three
// letters. Ten rainbows can be kept.
void fill_rainbow_ramp(int count, vector *rgb);
int get_rainbow_length(int room); // how many colours it has in so many entries
int def_rainbow_ramp(int start, int count);
int set_custom_rainbow(int value, const wchar_t *names);
int push_custom_rainbow(const wchar_t *names); // keeps the one in use first
int pop_custom_rainbow();
