// Colour records, and arrays of them. Most are growable; where colours are told apart, those closer than 0.1 are one.
#pragma once
#include "graphics/colours.h"

constexpr double same_color_distance = 0.1;
constexpr double no_color_distance = 999999999.9999999; // where there is nothing to compare with

// The nearest of several colours, the first one of equals.
struct nearest_color {
    int index = -1;
    double distance = no_color_distance;

    void offer(int other, double other_distance) {
        if (!(other_distance < distance)) return; // also where it is no number
        index = other;
        distance = other_distance;
    }
};

const color *put_default_color(color *out);
const color *get_fake_color();         // stands for no colour where a record must be given
int is_fake_color(const color *which); // also null
int is_default_color(const color *which);
int is_same_color(const color *a, const color *b);

double min_color_dist(const color *table, int count, const color *wanted, int *index);           // index -1 for none
int color_in_table(const color *table, int count, const color *wanted);                          // -1: it isn't there
int replace_color_in_table(color *table, int count, const color *old, const color *replacement); // 1 when it was there
int replace_color_prop_color(color **colors, const color *old, const color *replacement);

int add_color_to_tab(const color *added, color **colors); // the index of the colour, which may have been there
int add_color_tabs(color **to, color *const *from);       // how many there are now
void initialize_color_tab(color **colors);                // makes it, or empties it

// Puts the colours that differ most from those before them first. Colour 0 stays.
void sort_major_colors(color **colors);
