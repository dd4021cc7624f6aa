// The colours that users define. They are kept in the file "color.map" of the current directory, or else of the
// installation, and stand in their region of the colour map.
#pragma once
#include <cstdio>

struct color;

int initialize_user_defined_col();                // reads the file, once; how many there are
int number_of_user_defined_colors();              // 0 before that
color **get_user_defined_col_xarray();            // a growable array
color *get_user_defined_col(int i);               // or null
int find_user_defined_color(const color *wanted); // one that is close to it, or -1
int allowed_user_def_col_number();                // how many there may be

int add_user_defined_color(const color *added);        // its logical index, or 2 when there is no room
int update_user_defined_color(int i, const color *to); // colour 0 stays: a new one is added

// One colour a line: red, green, blue and the four reflectances, or the first three alone. Numbers that are missing, or
// out of range, are those of the default colour.
int menu_store_colormap(int value);                    // writes the file, and answers its argument
int read_color_from_file(std::FILE *file, color *out); // 0 at the end of the file
int retrieve_colormap(std::FILE *file, int most);      // adds the colours of a file, and answers how many
