/*
 * Builds a sphere or cube in the middle of the current window, shades it at once, and keeps the
 * drawing for refreshes. The solid is shared by the copies of the kept function and lives as long
 * as one of them.
 */
#include "graphics/colours.h"
#include "graphics/host/commands.h"
#include "graphics/host/kept_drawings.h"
#include "graphics/solids.h"
#include "graphics/window_calls.h"

#include <memory>

namespace {

// In the middle of the window.
void shade_solid(host_line &words) {
    const std::string kind = words.word();
    const double size = words.real();
    // A copy of the default colour, of which only the three parts are replaced.
    color material = *get_default_color();
    material.red = words.real();
    material.green = words.real();
    material.blue = words.real();
    // Any last word other than "strips" gives blocks, just as any kind other than "cube" gives a
    // sphere.
    const auto write = !words.ended() && words.word() == "strips" ? &solid::write_strips : &solid::write_block;

    graph_window *const window = get_current_window_address();
    // A world of 10 by 8 gives the centre (5, 4, 0).
    const vector center = {window->canvas.world_width / 2, window->canvas.world_height / 2, 0};
    const auto shown = std::make_shared<solid>(2 * size);
    if (kind == "cube")
        add_cube(shown.get(), center, size / 2);
    else
        add_sphere(shown.get(), center, size, 60);
    const int number = register_material(material);
    // Checked before the first drawing, so a failed command keeps nothing.
    if (number < 0) throw host_error("no room for the colour");
    const auto draw = [=] { shade(window, number, *shown, write); };
    draw();
    keep_drawing(draw);
}

const host_commands shading{
    {"shade", "sphere|cube SIZE RED GREEN BLUE [strips]", shade_solid},
};

} // namespace
