// Solids for the shaders, which get their triangles from applications: a sphere and a cube around the middle of the
// window, as blocks or as strips.
#include "base/chunked_array.h"
#include "graphics/backends/shading.h"
#include "graphics/colours.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/host/commands.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

struct solid {
    std::vector<block_vertex> vertices;
    std::vector<triangle_record> triangles;

    int add(double x, double y, double z, double nx, double ny, double nz) {
        vertices.push_back({{float(x), float(y), float(z)}, {float(nx), float(ny), float(nz)}, 0});
        return static_cast<int>(vertices.size()) - 1;
    }
    // Clockwise as it is seen from outside.
    void add_square(int a, int b, int c, int d, int edge) {
        triangles.push_back({{a, b, c}, {edge, edge, edge_color::none}, {}});
        triangles.push_back({{a, c, d}, {edge_color::none, edge, edge}, {}});
    }
};

solid make_sphere(const vector center, double radius, int parts) {
    solid made;
    for (int i = 0; i <= parts; ++i)
        for (int j = 0; j <= 2 * parts; ++j) {
            const double up = std::numbers::pi * i / parts, around = std::numbers::pi * j / parts;
            const double n[] = {std::sin(up) * std::cos(around), std::cos(up), std::sin(up) * std::sin(around)};
            made.add(center[0] + radius * n[0], center[1] + radius * n[1], center[2] + radius * n[2], n[0], n[1], n[2]);
        }
    const int row = 2 * parts + 1;
    for (int i = 0; i < parts; ++i)
        for (int j = 0; j < 2 * parts; ++j) {
            const int a = i * row + j;
            made.add_square(a, a + row, a + row + 1, a + 1, edge_color::none);
        }
    return made;
}

// Turned by two angles, so that three of its faces are seen.
solid make_cube(const vector center, double half) {
    solid made;
    const auto add = [&](const double(&p)[3], const double(&n)[3]) {
        const auto turn = [](const double(&v)[3], double(&out)[3]) {
            const double x = v[0] * std::cos(0.6) + v[2] * std::sin(0.6),
                         z = v[2] * std::cos(0.6) - v[0] * std::sin(0.6);
            out[0] = x;
            out[1] = v[1] * std::cos(0.5) - z * std::sin(0.5);
            out[2] = v[1] * std::sin(0.5) + z * std::cos(0.5);
        };
        double place[3], normal[3];
        turn(p, place);
        turn(n, normal);
        return made.add(center[0] + half * place[0], center[1] + half * place[1], center[2] + half * place[2],
                        normal[0], normal[1], normal[2]);
    };
    for (int axis = 0; axis < 3; ++axis)
        for (const int side : {-1, 1}) {
            int corners[4];
            for (int i = 0; i < 4; ++i) {
                double p[3], n[3] = {};
                p[axis] = n[axis] = side;
                p[(axis + 1) % 3] = (i == 1 || i == 2 ? 1 : -1);
                p[(axis + 2) % 3] = (i >= 2 ? 1 : -1) * -side;
                corners[i] = add(p, n);
            }
            made.add_square(corners[0], corners[1], corners[2], corners[3], color_white);
        }
    return made;
}

void write_block(graph_window *window, const solid &made) {
    block_vertex **vertices = har_alloc<block_vertex>(1000);
    har_append(&vertices, static_cast<int>(made.vertices.size()), made.vertices.data());
    window->functions.write_triangle_block(window, static_cast<int>(made.triangles.size()), made.triangles.data(),
                                           reinterpret_cast<void **>(vertices), 0);
    har_free(&vertices);
}

void shade(graph_window *window, const color &material, const solid &made) {
    color shown = material;
    shown.color_id = color_mgr_register_color(&material, get_shading_color_info());
    if (shown.color_id < 0 || !create_bitmap_color_info(&shown, 1)) throw host_error("no room for the colour");
    const int pair[] = {shown.color_id, shown.color_id};
    window->functions.set_cur_material(window, pair);
    write_block(window, made);
}

void shade_solid(host_line &words) {
    const std::string kind = words.word();
    const double size = words.real();
    color material = *get_default_color();
    material.red = words.real();
    material.green = words.real();
    material.blue = words.real();
    graph_window *const window = get_current_window_address();
    const vector center = {window->canvas.world_width / 2, window->canvas.world_height / 2, 0};
    const outline model = {center[0] - size, center[1] - size, -2 * size, center[0] + size, center[1] + size, 2 * size};
    double box[6];
    std::copy_n(model, 6, box);
    set_get_appl_model_volume(1, box);

    graph_fns &device = window->functions;
    device.start_rendering(window, 1);
    matrix4 view;
    get_current_view(view);
    device.init_window(window, view, nullptr, 0, 0, 0, 0, 2 * size, -2 * size);
    shade(window, material, kind == "cube" ? make_cube(center, size / 2) : make_sphere(center, size, 60));
    device.finish_rendering(window);
}

const host_commands shading{
    {"shade", "sphere|cube SIZE RED GREEN BLUE", shade_solid},
};

} // namespace
