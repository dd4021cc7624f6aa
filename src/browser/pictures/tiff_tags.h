// The tags of TIFF files that reader and writer know, in the order in which they stand in a file.
#pragma once
#include "browser/pictures/tiff_buffer.h"

#include <span>
#include <variant>

enum tiff_field_type { tiff_ascii = 2, tiff_short = 3, tiff_long = 4, tiff_rational = 5 };

struct tiff_tag {
    std::uint16_t number, type;
    bool is_active; // the others are left out
    std::variant<std::uint16_t tiff_buffer::*, std::uint32_t tiff_buffer::*, tiff_buffer::shorts tiff_buffer::*,
                 tiff_buffer::longs tiff_buffer::*, tiff_buffer::rational tiff_buffer::*, std::string tiff_buffer::*>
        place; // of its value in the buffer
};

std::span<const tiff_tag> get_tags_address();
int tif_tag_index(int number); // -1 for a tag that is unknown or not active
