// A record like that of the line styles, for the tests of the data files.
#pragma once
#include "datafile/datafile.h"

#include <cstddef>
#include <iterator>

struct dash_style {
    wchar_t name[32];
    wchar_t definition[32];
    double offset;
    int dash_count;
    double *dashes;
    int mask;
    double end_offset;
};

inline dd_entry dash_style_fields[] = {
    {.name = "name", .flags = dd_wide_string, .dimensions = {32}, .offset = offsetof(dash_style, name)},
    {.name = "definition",
     .flags = dd_wide_string,
     .default_text = "SOLID LINE",
     .dimensions = {32},
     .offset = offsetof(dash_style, definition)},
    {.name = "offset", .flags = dd_double, .default_text = "0.0", .offset = offsetof(dash_style, offset)},
    {.name = "dash_count", .flags = dd_integer, .default_text = "0", .offset = offsetof(dash_style, dash_count)},
    {.name = "dashes",
     .flags = dd_double | dd_counted,
     .count_field = "dash_count",
     .offset = offsetof(dash_style, dashes)},
    {.name = "mask", .flags = dd_integer, .default_text = "7", .offset = offsetof(dash_style, mask)},
    {.name = "end_offset", .flags = dd_double, .default_text = "0.5", .offset = offsetof(dash_style, end_offset)},
};
inline dd_entry dash_style_record = {.name = "Style",
                                     .flags = dd_pointer,
                                     .size = sizeof(dash_style),
                                     .sub_table = dash_style_fields,
                                     .sub_count = std::size(dash_style_fields)};
