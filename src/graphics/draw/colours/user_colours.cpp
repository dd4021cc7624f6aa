#include "graphics/draw/colours/user_colours.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/scanner.h"
#include "base/text_conversions.h"
#include "files/by_name/full_names.h"
#include "files/by_name/own_files.h"
#include "files/by_name/versioned_files.h"
#include "files/search/installation.h"
#include "files/system/file_replacement.h"
#include "graphics/draw/colours/colour_arrays.h"
#include "graphics/draw/colours/map_entries.h"
#include "graphics/draw/colours/regions.h"
#include "graphics/draw/colours/true_colour.h"
#include "graphics/messages.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>

namespace {

constexpr char file_name[] = "color.map";

color *colors;            // null until the file has been read
std::string without_room; // the lines of colours that the file holds beyond them

std::FILE *open_color_file() {
    if (std::FILE *const own = fopen_own(L"color.map", "r")) return own;
    wchar_t installed[256];
    make_filepath(L"color.map", system_dir(), L"%text%color", installed);
    return qel_fopen(installed, "r");
}

int define_entry(int i) {
    double rgb[3];
    scalar_x_rgb(1, &colors[i], rgb);
    return define_colormap_entry(user_color_region_start() + i, rgb);
}

// Takes over the numbers of a line that make sense.
void read_color(const char *line, bool has_reflectances, color *out) {
    double read[7] = {};
    const int count = has_reflectances ? kov_sscanf(line, "%lf %lf %lf %lf %lf %lf %lf", &read[0], &read[1], &read[2],
                                                    &read[3], &read[4], &read[5], &read[6])
                                       : kov_sscanf(line, "%lf %lf %lf", &read[0], &read[1], &read[2]);
    double *const parts[] = {&out->red,     &out->green,    &out->blue,     &out->ambient,
                             &out->diffuse, &out->specular, &out->shininess};
    for (int i = 0; i < count; i++)
        if (read[i] >= 0 && read[i] <= 1) *parts[i] = read[i];
}

bool write_colors() {
    file_replacement file = file_replacement::of_own(file_name);
    std::FILE *const stream = file.fd < 0 ? nullptr : fdopen(file.fd, "w");
    if (!stream) return false;
    for (const color &c : xar_elements(colors))
        kov_fprintf(stream, "%5.3f %5.3f %5.3f %5.3f %5.3f %5.3f %5.3f\n", c.red, c.green, c.blue, c.ambient, c.diffuse,
                    c.specular, c.shininess);
    std::fputs(without_room.c_str(), stream);
    const bool has_failed = std::ferror(stream);
    return std::fclose(stream) == 0 && !has_failed && file.finish();
}

} // namespace

int initialize_user_defined_col() {
    if (colors) return number_of_user_defined_colors();
    colors = xar_alloc<color>(0, 10);
    const int most = allowed_user_def_col_number();
    if (std::FILE *const file = open_color_file()) {
        retrieve_colormap(file, most);
        without_room.clear();
        for (char part[500]; std::fgets(part, sizeof part, file);)
            without_room += part;
        std::fclose(file);
    }
    if (number_of_user_defined_colors() == 0 && most > 0) add_user_defined_color(get_default_color());
    return number_of_user_defined_colors();
}

int number_of_user_defined_colors() {
    return xar_count_func(&colors);
}
color **get_user_defined_col_xarray() {
    initialize_user_defined_col();
    return &colors;
}
color *get_user_defined_col(int i) {
    return i >= 0 && i < number_of_user_defined_colors() ? &colors[i] : nullptr;
}
int find_user_defined_color(const color *wanted) {
    return color_in_table(colors, number_of_user_defined_colors(), wanted);
}

int allowed_user_def_col_number() {
    constexpr int without_graphics = 100;
    return get_graphics_type() ? std::max(user_color_region_size(), 0) : without_graphics;
}

int add_user_defined_color(const color *added) {
    if (!added && !user_run_mode()) crash();
    initialize_user_defined_col();
    const int count = number_of_user_defined_colors();
    if (!added || count >= allowed_user_def_col_number()) return color_geometry;
    xar_append(&colors, 1, added);
    define_entry(count);
    return user_color_region_start() + count;
}

int create_user_defined_color(int word) {
    initialize_user_defined_col();
    if (number_of_user_defined_colors() >= allowed_user_def_col_number()) return -1;
    color added;
    true_color_to_ref_color(word, &added);
    return add_user_defined_color(&added);
}

int update_user_defined_color(int i, const color *to) {
    color *const updated = get_user_defined_col(i);
    if (!updated) {
        if (!user_run_mode()) {
            kov_printf("update_user_defined_color: index out of range\n");
            crash();
        }
        return i;
    }
    if (i == 0) return add_user_defined_color(to);
    const int known = find_user_defined_color(to);
    if (known != -1 && known != i) return i;
    color_copy(updated, to);
    return define_entry(i);
}

int menu_store_colormap(int value) {
    initialize_user_defined_col();
    if (write_colors())
        msg_put("file has been created", file_name, "with user defined colors");
    else
        msg_put("can not create file", file_name);
    return value;
}

int read_color_from_file(std::FILE *file, color *out) {
    constexpr std::size_t shortest_with_reflectances = 31;
    wchar_t line[500];
    put_default_color(out);
    if (!codec_fgetws(file, line, std::size(line))) return 0;
    const std::string numbers = to_narrow(line);
    read_color(numbers.c_str(), numbers.size() >= shortest_with_reflectances, out);
    return 1;
}

int retrieve_colormap(std::FILE *file, int most) {
    int count = 0;
    for (color read; count < most && read_color_from_file(file, &read); count++)
        add_user_defined_color(&read);
    return count;
}
