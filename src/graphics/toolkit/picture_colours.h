// Colours of pictures and of shaded bitmaps, between what an application describes and what the device has.
#pragma once
#include "graphics/colours.h"

#include <cstdint>

struct index_range {
    int first, last;
};

int get_direct_mode(); // 1 when the device has more free colours than an index of 8 bits can name

// The table from logical to hardware indices that shaded bitmaps use.
void init_log_to_hard_trans();
void log_to_hard_trans_add(int first, int last, int low, int high); // maps the range first to last onto low to high
const std::uint8_t *translate_to_hardware_ind(const std::uint8_t *source, std::uint8_t *out, int length);
const std::uint8_t *translate_to_logical_ind(const std::uint8_t *source, std::uint8_t *out, int length);

void get_colors_array(std::uint16_t *out); // 256 reds, greens and blues, by hardware index
void shade_restore_set_colors(const color *colors, const index_range *ranges, int count);
int set_postscript_ramp_size(); // 1 when there are so many colours that their ramps were shortened

void rgb_to_cmy(const double *rgb, double *cmy);
void cmy_to_rgb(const double *cmy, double *rgb);
