/*
 * Builds solids out of numbered vertices and draws them through the window's function table,
 * either as one indexed block or as strips. Vertices go in first, since the faces name them by
 * number and add_strip looks them up at once. The block route reads the shared vertex array, while
 * each strip carries copies of its own. In shade, the volume, view, clipping and material are set
 * before the chosen writer is called, between the start and the end of rendering.
 */
#include "graphics/solids.h"

#include "base/chunked_array.h"
#include "graphics/colours.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Edges lie as deep as their faces, and would be hidden by halves.
class over_faces {
public:
    // Overlay stays on for as long as the object lives, and the destructor turns it off however
    // the scope is left.
    explicit over_faces(graph_window *window) : window(window) { window->functions.set_edge_overlay(window, 1); }
    ~over_faces() { window->functions.set_edge_overlay(window, 0); }
    // A copy would turn the overlay off a second time, perhaps while the other object still needs
    // it.
    over_faces(const over_faces &) = delete;

private:
    graph_window *window;
};

} // namespace

// The vertex array and each sent array are raw pointers that no member frees. A strip has no
// destructor of its own, so the vector may move strips about as it grows without freeing what they
// point to.
solid::~solid() {
    har_free(&vertices);
    for (strip &made : strips)
        xar_free(&made.sent);
}

void solid::add(const std::array<double, 3> &place, const std::array<double, 3> &normal) {
    // The array is made with the first vertex, so a solid without vertices holds null here.
    if (!vertices) vertices = har_alloc<block_vertex>(1000);
    // Vertices get their numbers from the order of adding, starting at 0. Those are the numbers
    // add_square and add_strip take.
    block_vertex &made = *har_inflate(&vertices);
    std::ranges::copy(place, made.position);
    std::ranges::copy(normal, made.normal);
}

void solid::add_square(const std::array<int, 4> &corners, int color) {
    const auto [a, b, c, d] = corners;
    // The square is cut along a to c. Corners 4, 5, 6, 7 give the triangles 4 5 6 and 4 6 7, and
    // the side 4 to 6 gets no colour in either, so the cut is not drawn as an edge.
    triangles.push_back({{a, b, c}, {color, color, edge_color::none}, {}});
    triangles.push_back({{a, c, d}, {edge_color::none, color, color}, {}});
    if (color == edge_color::none) return;
    // Only the two triangles just pushed are copied, with the same corners and side colours.
    // Without a colour the square leaves no edge records at all.
    for (auto triangle = triangles.end() - 2; triangle != triangles.end(); ++triangle) {
        edge_record &edge = edges.emplace_back();
        std::ranges::copy(triangle->vertices, edge.vertices);
        std::ranges::copy(triangle->edge_colors, edge.colors);
    }
}

// Positions and normals are copied now, so every corner must have been added before.
void solid::add_strip(const std::vector<int> &corners, const std::vector<int> &edge_colors) {
    strip &made = strips.emplace_back(strip{{}, edge_colors});
    for (const int corner : corners) {
        const block_vertex &vertex = *har_access(&vertices, corner);
        strip_vertex &added = made.vertices.emplace_back();
        std::ranges::copy(vertex.position, added.position);
        std::ranges::copy(vertex.normal, added.normal);
    }
    const int count = static_cast<int>(corners.size());
    // The back end gets this second copy, which it may replace. The one in made.vertices stays as
    // it was for drawing the edges.
    std::ranges::copy(made.vertices, xar_alloc_or_extend(&made.sent, count, 1));
}

void solid::write_block(graph_window *window) {
    window->functions.write_triangle_block(window, static_cast<int>(triangles.size()), triangles.data(),
                                           reinterpret_cast<void **>(vertices), 0);
    // Made after the triangles are written, so that the overlay holds for the edges alone, until
    // the end of the method.
    const over_faces lifted(window);
    window->functions.write_edge_block(window, static_cast<int>(edges.size()), edges.data(),
                                       reinterpret_cast<void **>(vertices));
}

void solid::write_strips(graph_window *window) {
    const graph_fns &device = window->functions;
    // All faces go out before any edge. The count comes from the sent array and not from the
    // corners, as the back end may have changed that array.
    for (strip &made : strips)
        if (const int count = xar_count_func(&made.sent)) // otherwise it went into a later one
            device.write_strip(window, count, &made.sent, &made.converted);
    const over_faces lifted(window);
    for (const strip &made : strips)
        if (!made.edge_colors.empty())
            device.write_strip_edges(window, static_cast<int>(made.vertices.size()), made.vertices.data(),
                                     made.edge_colors.data());
}

// Adds parts + 1 rows of 2 * parts + 1 vertices. The solid must be empty, because the faces number
// their corners from 0. With parts = 2 that is 15 vertices and 8 squares, so 16 triangles.
void add_sphere(solid *out, const vector center, double radius, int parts) {
    for (int i = 0; i <= parts; ++i)
        for (int j = 0; j <= 2 * parts; ++j) {
            // The first angle runs from pole to pole and the second once around. The last vertex
            // of a row falls on the first, so the seam needs no wrapping of numbers. The direction
            // has length 1 and serves as the normal too.
            const double up = std::numbers::pi * i / parts, around = std::numbers::pi * j / parts;
            const std::array n{std::sin(up) * std::cos(around), std::cos(up), std::sin(up) * std::sin(around)};
            out->add({center[0] + radius * n[0], center[1] + radius * n[1], center[2] + radius * n[2]}, n);
        }
    const int row = 2 * parts + 1;
    for (int i = 0; i < parts; ++i) {
        // One strip joins two neighbouring rows, the farther row first. With parts = 2 the first
        // ring is 5 0 6 1 7 2 8 3 9 4, and its start 5 0 6 runs against the square's 0 5 6.
        std::vector<int> ring;
        for (int at = i * row; at < (i + 1) * row; ++at)
            ring.insert(ring.end(), {at + row, at});
        out->add_strip(ring);
        // Stops one short of the row's end, as the last vertex has no neighbour to its right.
        for (int at = i * row; at < (i + 1) * row - 1; ++at)
            out->add_square({at, at + row, at + row + 1, at + 1}, edge_color::none);
    }
}

void add_cube(solid *out, const vector center, double half) {
    // Turns by 0.6 radians about y, then by 0.5 about x. Lengths are kept, so a turned normal
    // still has length 1.
    const auto turned = [](const std::array<double, 3> &v) {
        const double x = v[0] * std::cos(0.6) + v[2] * std::sin(0.6), z = v[2] * std::cos(0.6) - v[0] * std::sin(0.6);
        return std::array{x, v[1] * std::cos(0.5) - z * std::sin(0.5), v[1] * std::sin(0.5) + z * std::cos(0.5)};
    };
    constexpr int edge = color_white;
    int next = 0;
    for (int axis = 0; axis < 3; ++axis)
        for (const int side : {-1, 1}) {
            std::array<double, 3> normal{};
            normal[axis] = side;
            for (int i = 0; i < 4; ++i) {
                // The unturned normal is also the middle of the face, and the other two axes then
                // move to the corner.
                std::array<double, 3> place = normal;
                place[(axis + 1) % 3] = i == 1 || i == 2 ? 1 : -1;
                // The factor -side reverses the order on opposite faces, so both run clockwise
                // from outside. For axis 0 and side 1 the corners are (1,-1,1), (1,1,1), (1,1,-1),
                // (1,-1,-1).
                place[(axis + 2) % 3] = (i >= 2 ? 1 : -1) * -side;
                place = turned(place);
                for (int k = 0; k < 3; ++k)
                    place[k] = center[k] + half * place[k];
                // Each face adds four vertices of its own, 24 in all, since a corner needs a
                // different normal on each of its three faces.
                out->add(place, turned(normal));
            }
            // Counting starts at 0, so this solid must be empty as well.
            const int a = next, b = next + 1, c = next + 2, d = next + 3;
            next += 4;
            out->add_square({a, b, c, d}, edge);
            // Starting at b makes the first triangle b a c, the reverse of a b c. Of the five
            // sides only a to c, the cut, goes without colour.
            out->add_strip({b, a, c, d}, {edge, edge_color::none, edge, edge, edge});
        }
}

int register_material(const color &material) {
    color shown = material;
    // The number goes into a copy, as the caller's material is const. If it is negative, the next
    // step is skipped and the answer is -1.
    shown.color_id = color_mgr_register_color(&material, get_shading_color_info());
    return shown.color_id >= 0 && create_bitmap_color_info(&shown, 1) ? shown.color_id : -1;
}

void shade(graph_window *window, int material, solid &shown, void (solid::*write)(graph_window *)) {
    const graph_fns &device = window->functions;
    const double width = window->canvas.world_width, height = window->canvas.world_height;
    // Low corner first, then high, around the middle of the canvas at depth 0. A canvas of 400 by
    // 300 and a reach of 100 give 100, 50, -100 and 300, 250, 100.
    double box[] = {width / 2 - shown.reach, height / 2 - shown.reach, -shown.reach,
                    width / 2 + shown.reach, height / 2 + shown.reach, shown.reach};
    set_get_appl_model_volume(1, box);
    device.start_rendering(window, 1);
    matrix4 view;
    get_current_view(view);
    device.init_window(window, view, nullptr, 0, 0, 0, 0, shown.reach, -shown.reach);
    vector front = {0, 0, shown.reach}, back = {0, 0, -shown.reach};
    // Both points are changed in place, first by the view and then to pixels, because the clipping
    // call below takes its depths from them.
    for (double *const point : {front, back}) {
        point_x_matrix4(view, point, point);
        point_x_matrix4(window->pan_zoom_pixel, point, point);
    }
    device.set_clipping_ortho(window, front[2], back[2]);
    // Front and back of the faces get the same material.
    const int sides[] = {material, material};
    device.set_cur_material(window, sides);
    (shown.*write)(window);
    device.finish_rendering(window);
}
