// What a colour map holds: the pixels of logical colours, and colours by their pixel. The calls that XGL needs, too,
// stand in x_device.h.
#pragma once
#include "graphics/backends/x_device.h"
#include "graphics/named_functions.h"

int x_set_color_cache(resource_set *set, int slot, int rgb, int pixel);

// Look for a packed colour, and store its slot. Similar is what differs by less than a tenth.
int x_search_color_cache(const resource_set *set, int rgb, int *slot);
int x_find_similar_rgb(const resource_set *set, int rgb, int *slot);

// For requests that change a cell of the server's map.
XColor x_color(unsigned long pixel, const double *rgb);

int get_color_index(graph_window *window, int index); // the pixel of a logical colour
void unpack_rgb(int packed, double *rgb);

// Pixels that hold red, green and blue. Those of TrueColor are made by functions that each back end offers by name; the
// last two are those of X11.
unsigned long x_encode_pixval(const resource_set *set, const double *rgb); // 0 where colours have cells
void x_decode_pixval(const resource_set *set, unsigned long pixel, double *rgb);
int x11_true_encode_color(const XStandardColormap *standard, const double *rgb);
int x11_true_decode_color(const XStandardColormap *standard, int pixel, double *rgb);
namespace bound {
inline constexpr named_function<int(const XStandardColormap *, const double *rgb)> dep_true_encode_color{
    "dep_true_encode_color"};
inline constexpr named_function<int(const XStandardColormap *, int pixel, double *rgb)> dep_true_decode_color{
    "dep_true_decode_color"};
} // namespace bound

// The pixel that XOR draws with where colours have cells.
int x_set_xor_plane(int value);
int x_get_xor_plane();
