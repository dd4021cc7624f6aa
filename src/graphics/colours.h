// Colours. Wherever one travels as a single number, this is an index of the logical colour map, or a true colour: red,
// green and blue in one word. The colour record holds all that shading needs.
//
// Three doubles from 0 to 1 are written rgb here.
//
// The sources stand in draw/colours/, and some in toolkit/.
#pragma once

#include "math/math_types.h"

struct color_info;
struct graph_window;
struct image;
struct light_entry;
struct viewport;
struct window_ref;

struct color {
    double red, green, blue;
    double ambient, diffuse, specular, shininess;
    double transparency;
    int color_id; // in the colours of a viewport: the slot that was registered for it
    int threshold;
};

// The logical indices with a meaning of their own.
enum system_color {
    color_letter = 0,
    color_highlight = 1,
    color_geometry = 2, // what lines are drawn in
    color_background = 3,
    color_hidden = 4, // dimmed lines
    color_edge_high = 5,
    color_dimmed_menu = 6,
    color_white = 7,
    color_volume = 8,
    color_section = 9,
    color_sheetmetal = 10,
    color_curves = 12,
};
constexpr int base_color_count = 18; // the indices below are always there
constexpr int logical_color_count = 3000;

// --- colour records; colour_arrays.cpp ---
// A null source is the default colour, white.
const color *get_default_color();
int color_copy(color *to, const color *from);      // 0 for a null target
double color_dist(const color *a, const color *b); // of red, green and blue

// Growable arrays of colours: keeps the limit most different ones, and answers how many there are.
int compress_colors(color **colors, int limit);

// --- true colours; true_colour.cpp ---
// They have room for an index of 5 bits, too; a negative one leaves it 0.
constexpr int true_color_flag = 0x20000000;
int is_true_color(int word);
int rgb_to_true_color(int index, const double *rgb);
int true_color_to_rgb(int word, int *index, double *rgb);             // 0 and black for other words
int true_color_explode(int word, int *flag, int *index, int *packed); // each left where it is in the word
double encoded_color_dist(int a, int b);                              // of red, green and blue
int kov_color_from_true_color(int word);                              // the index to use instead: 2

// --- the logical colour map; toolkit/colour_table.cpp ---
// Each index has an entry of the device's map and an rgb.

struct predefined_color {
    int index;
    double rgb[3];
};
int map_of(int index);
int set_map_of(int index, int entry);
int get_rgb_of(int index, double *rgb); // 0 for no such index
int set_rgb_of(int index, const double *rgb);
int inqire_colormap_entry(int index, double *rgb);
void copy_map_of(int from, int to);
int init_color_map(int first, int count, const int *entries);
void set_aliased_colors();
const predefined_color *get_predef_basic_colors_table(); // 15 of them
void init_basic_colors();
void reset_default_colormap();
int is_background(int entry);
int true_color_of(int index);
int color_has_been_redefined(int index);
int kov_get_index_from_rgb(int packed);
int kovgr_set_color_map(int index, double red, double green, double blue);
int kovgr_get_color_map(int index, double *red, double *green, double *blue);
void x_create_qel_color_map(int **map, int *size);
int set_qel_system_color(int value);
int is_system_color();

// --- colours of pictures; toolkit/picture_colours.cpp ---
// The table that translates the values of pixels.
int ptt_generate(image *picture); // 100 when it can't be shown
int init_colors_for_picture(int value);
void release_picture_colors();
int bitmap_color_processing();
int force_bitmap_color_processing(int value);

// --- start-up; regions.cpp ---
// When the base window stands.
void initialize_kov_colors();

// --- colours of users; system_colours.cpp, user_colours.cpp ---
// Those that the configuration redefines, also before the start-up.
int set_user_defined_sys_color(int index, const double *rgb);
int kovgr_set_system_color_map(int index, double red, double green, double blue);
int create_user_defined_color(int word); // its new index, -1 when there is no room

// --- entries of the device's colour map; map_entries.cpp ---
// The number of free ones, and their device indices when there is a list.
int get_free_colormap_indices(int *list);
int colormap_changes_allowed();
int define_colormap_entry(int index, const double *rgb);
int define_mat_entry(int first, int length, const color *material, int id);

// --- how the free entries are shared out; regions.cpp ---
// Shading colours have ramps from black to the colour, wireframe colours have a pair, dimmed and full.
int shade_region_start();
int shade_region_size();
int get_ramp_size();
int set_ramp_size(int size);
int get_default_color_ramp_size();
int set_default_color_ramp_size(int size);

// --- the registered colours, for shading and for wireframes; slots.cpp ---
// Each has a slot.
color_info *get_shading_color_info();
color_info *get_wireframe_color_info();
int color_mgr_find_color(const color *wanted, const color_info *info, double *distance); // the nearest; -1 for none
int get_intensity_range(int id, int *first, int *last); // of a shading colour: 1, or 0 for an unknown slot

// --- whether the user wants colours, and where; colour_mode.cpp ---
// Setters answer the old value.
int colors_off();
int set_colors_off(int off);
int set_color_defaults(); // colours on
int set_colors_in_base_window_only(int on);

// --- the colours in use in a viewport; viewport_colours.cpp ---
// The forms without one take the current one. Setting them from a growable array registers each, and writes its slot
// into the record. Getting them answers their number, with a null array nothing else, and -1 where there are none.
int set_viewport_colors(color *colors, color_info *info);
int set_viewport_colors_(viewport *shown, color *colors, color_info *info);
int get_viewport_colors(color **colors, const color_info *info);
int find_rgb_color_id(const color *wanted, const color_info *info, double *distance);
void release_viewport_colors_(viewport *shown);

// --- materials of shaded solids; toolkit/picture_colours.cpp ---
// The materials of shaded solids in the current window, in a growable array. When there are too many, similar ones
// become one, and the array shrinks: find_rgb_color_id then finds what is nearest to a colour.
int set_shading_colors(color **colors);

// --- the colours of elements; wire_colours.cpp ---
// Draws lines in the colour of their element until it is reset. Null stands for no colour of its own. The forms with
// an underscore don't ask whether such colours are on, and whether a display list is being played. Setting answers the
// colour, null where there is none.
const color *set_wire_color(const color *element);
const color *set_wire_color_(const color *element);
void reset_wire_color();
void reset_wire_color_();
void get_wire_real_kov_index(int *draw, int *dim); // the indices in use for geometry and for dimmed lines

// --- the colours of a window's shaded pictures of 8 bits; bitmap_ramps.cpp ---
// Each has its range of indices in the picture.
struct bitmap_color {
    color shown;
    int first, last;
};
int get_bitmap_ramp_start_index();
int init_bitmap_colors(window_ref *window, const bitmap_color *entries, int count);
int create_bitmap_color_info(const color *colors, int count);
int get_bitmap_color_limit(); // how many fit
int get_bitmap_color_limit_(window_ref *window, int first_length, int length);

// 1, or 0 and the first colour's range for an unknown id. Outputs may be null.
int get_bitmap_intensity_range(int id, int *first, int *last, color **found);

// Fills the device pixels of a picture's indices, as pixel_of answers them for logical ones.
void form_bitmap_color_trans(window_ref *window, int (*pixel_of)(graph_window *window, int index), int *table);

// --- lights; lights.cpp ---
// The lights of a new window: two of its own, or copies of its parent's.
void initialize_kov_lights(window_ref *window);
void copy_parent_lights(window_ref *window, window_ref *parent);
