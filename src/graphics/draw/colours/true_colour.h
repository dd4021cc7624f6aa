// Conversions of true colours, beside those of graphics/colours.h, and of the colours that applications exchange.
#pragma once
struct color;

int true_color_to_ref_color(int word, color *out); // the default colour with the word's red, green and blue
int ref_color_to_true_color(const color *from, int *word);
int get_true_color_index_value(int word);
int set_true_color_index_value(int word, int value);

struct tlm_color {
    enum { rgb = 1, system_color = 2 };

    int type;
    int index; // of a system colour, 0 to 9
    double red, green, blue;
};
int get_tlm_color_from_true_color(tlm_color *out, int word); // 0 for words that are neither
int get_true_color_from_tlm_color(const tlm_color *from, int *word);
