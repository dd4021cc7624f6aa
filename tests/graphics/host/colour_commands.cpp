#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "graphics/draw/colours/rainbow.h"
#include "graphics/draw/colours/range_tool.h"
#include "graphics/draw/colours/regions.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/draw/colours/user_colours.h"
#include "graphics/host/commands.h"

namespace {

color read_color(host_line &words) {
    color read = *get_default_color();
    read.red = words.real();
    read.green = words.real();
    read.blue = words.real();
    return read;
}

void show_regions(host_line &) {
    kov_printf("user colours from %d: %d\n", user_color_region_start(), user_color_region_size());
    kov_printf("shading from %d: %d, in ramps of %d and %d\n", shade_region_start(), shade_region_size(),
               get_default_color_ramp_size(), get_ramp_size());
    kov_printf("wireframes from %d: %d\n", wireframe_region_start(), wireframe_region_size());
}

void register_color(host_line &words, color_info *info) {
    const color wanted = read_color(words);
    const int id = color_mgr_register_color(&wanted, info);
    int first, last;
    if (get_intensity_range_(id, &first, &last, info->kind)) kov_printf("%d: %d to %d\n", id, first, last);
}

void show_rainbow(host_line &words) {
    if (!words.ended() && set_custom_rainbow(0, to_wide(words.rest().c_str()).c_str()) != 0)
        throw host_error("no rainbow");
    int first, last, count;
    get_rainbow_real_color(&first, &last, &count);
    def_rainbow_ramp(first, count);
    kov_printf("%d to %d\n", first, last);
}

// The colour of the lines that follow; without one, their own again.
void element_color(host_line &words) {
    reset_wire_color_();
    if (words.ended()) return;
    const color element = read_color(words);
    set_wire_color_(&element);
}

// Relations are pairs of a colour and a value.
void edit_range(host_line &words) {
    const double minimum = words.real(), maximum = words.real();
    const unsigned flags = words.integer();
    color_relation *relations = nullptr;
    while (!words.ended()) {
        const int color = words.integer();
        *xar_alloc_or_extend(&relations, 1, 10) = {color, words.real()};
    }
    get_user_color_relation(&relations, minimum, maximum, flags);
    for (const color_relation &relation : xar_elements(relations))
        kov_printf("%d: %lf\n", relation.color, relation.value);
    xar_free(&relations);
}

const host_commands colours{
    {"color_map", "", show_regions},
    {"shading_color", "RED GREEN BLUE", [](host_line &words) { register_color(words, get_shading_color_info()); }},
    {"wireframe_color", "RED GREEN BLUE", [](host_line &words) { register_color(words, get_wireframe_color_info()); }},
    {"user_color", "RED GREEN BLUE",
     [](host_line &words) {
         const color added = read_color(words);
         kov_printf("%d\n", add_user_defined_color(&added));
     }},
    {"save_user_colors", "", [](host_line &) { menu_store_colormap(0); }},
    {"color_range", "MINIMUM MAXIMUM FLAGS [COLOR VALUE...]", edit_range}, // with the lines of the script behind it
    {"element_color", "[RED GREEN BLUE]", element_color},
    {"rainbow", "[NAME-NAME-...]", show_rainbow},
};

} // namespace
