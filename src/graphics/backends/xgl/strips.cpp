// Triangle strips and blocks.
//
// Some devices draw one long strip quicker than many short ones. For them, strips wait in a batch, joined by triangles
// without a size: the last vertex of one strip and the first of the next come twice. Each strip starts at an even
// place, or its triangles would run the other way.
//
// Strips that are lit are batched in XGL's own form: the caller's array gets the whole batch, and hands it back the
// next time, when nothing has to be converted any more.
#include "base/chunked_array.h"
#include "base/growable_array.h"
#include "graphics/backends/shading.h"
#include "graphics/backends/xgl/device_functions.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <span>
#include <utility>

namespace {

using normal = std::array<float, 3>;

// Kept from strip to strip of a frame.
struct {
    std::vector<xgl_color_point> colored;
    std::vector<normal> facets;
} buffers;

// The batch. It belongs to one window at a time.
struct {
    smi_window_info *owner = nullptr;
    std::vector<xgl_color_point> colored;
    std::vector<xgl_normal_point> lit;
    strip_vertex **receiver = nullptr; // of the lit batch: the caller's variable
} batch;

// --- faces ---

bool is_shaded_by_facets(const smi_window_info &info) {
    return info.shading_sent == shaded_by_facets || info.shading_sent == shaded_by_facets_on_both_sides;
}

xgl_color color_of_shade(const smi_window_info &info, float shade) {
    return smi_color_of_entry(info, x_get_map_of(info.resources, static_cast<int>(std::lround(shade))));
}
xgl_color_point to_colored(const smi_window_info &info, const strip_vertex &vertex) {
    const auto &[x, y, z] = vertex.position;
    return {{x, y, z}, color_of_shade(info, vertex.shade)};
}
template <class Vertex> xgl_normal_point to_lit(const Vertex &vertex) {
    const auto &[x, y, z] = vertex.position;
    const auto &[to_x, to_y, to_z] = vertex.normal;
    return {{x, y, z}, {to_x, to_y, to_z}};
}

template <class Vertex> normal mean_normal(const Vertex &a, const Vertex &b, const Vertex &c) {
    normal mean;
    for (int axis = 0; axis < 3; ++axis)
        mean[axis] = (a.normal[axis] + b.normal[axis] + c.normal[axis]) / 3;
    return mean;
}
xgl_facet_list facets_of(std::span<const normal> normals) {
    constexpr int with_normals = 2;
    return {with_normals, static_cast<int>(normals.size()), reinterpret_cast<const float(*)[3]>(normals.data())};
}

template <class Point> xgl_point_list list_of(xgl_point_type type, std::span<const Point> points) {
    return {type, nullptr, static_cast<int>(points.size()), 0, points.data()};
}
void draw_strip(const smi_window_info &info, const xgl_facet_list *facets, std::span<const xgl_color_point> points) {
    xgl_triangle_strip(info.context, facets, list_of(xgl_point_type::color, points));
}
void draw_strip(const smi_window_info &info, const xgl_facet_list *facets, std::span<const xgl_normal_point> points) {
    xgl_triangle_strip(info.context, facets, list_of(xgl_point_type::normal, points));
}

// --- batches ---

void take_batch(smi_window_info &info, bool has_room) {
    if (batch.owner != &info || !has_room) smi_begin_drawing(info);
    batch.owner = &info;
}

constexpr int most_joints = 3; // vertices that a strip brings twice
template <class Point, class Convert>
void append(std::vector<Point> &points, const strip_vertex *vertices, int count, Convert convert) {
    const Point first = convert(vertices[0]);
    points.insert(points.end(), points.size() % 2 ? 1 : 2, first);
    std::transform(vertices, vertices + count, std::back_inserter(points), convert);
    points.push_back(Point(points.back()));
}

// Arrays of XGL's form begin with the list that describes them, in as many places of a vertex as it needs.
constexpr int header_places = (sizeof(xgl_point_list) + sizeof(xgl_normal_point) - 1) / sizeof(xgl_normal_point);
constexpr int most_in_array = xar_largest_count(sizeof(xgl_normal_point)) - header_places;

xgl_normal_point *make_array(const std::vector<xgl_normal_point> &points) {
    const int count = static_cast<int>(points.size());
    auto *const array = xar_alloc<xgl_normal_point>(header_places + count, 20);
    std::ranges::copy(points, array + header_places);
    new (array) xgl_point_list{xgl_point_type::normal, nullptr, count, 0, array + header_places};
    return array;
}

void give_to_receiver() {
    xgl_normal_point *const array = make_array(batch.lit);
    xar_free(batch.receiver);
    *batch.receiver = reinterpret_cast<strip_vertex *>(array);
    batch.receiver = nullptr;
}

// Draws an array that an earlier flush has left; false when it still has the toolkit's form. Callers keep their arrays
// when the shading changes, so each writer may get one.
bool draw_converted(smi_window_info &info, strip_vertex **vertices, const int *converted) {
    if (!converted || *converted != 1) return false;
    smi_begin_drawing(info);
    const bool holds_batch = xar_count_func(reinterpret_cast<xgl_normal_point **>(vertices)) > header_places;
    if (!info.skips && holds_batch)
        xgl_triangle_strip(info.context, nullptr, *reinterpret_cast<const xgl_point_list *>(*vertices));
    return true;
}

// --- blocks ---

template <class Point>
void draw_triangle(const smi_window_info &info, const normal *facet, xgl_point_type type, const Point (&points)[3]) {
    const xgl_facet_list facets = facets_of({facet, 1});
    const bool has_facet = facet && !info.caps.lacks_facet_normals;
    xgl_multi_simple_polygon(info.context, has_facet ? &facets : nullptr, {type, nullptr, 3, 0, points});
}

void draw_by_own_colors(const smi_window_info &info, const block_corners &corners) {
    xgl_color_normal_point points[3];
    std::ranges::transform(corners, points, [&](const block_vertex *corner) {
        const auto &[position, normal] = to_lit(*corner);
        return xgl_color_normal_point{{position[0], position[1], position[2]},
                                      color_of_shade(info, corner->shade),
                                      {normal[0], normal[1], normal[2]}};
    });
    draw_triangle(info, nullptr, xgl_point_type::color_normal, points);
}
void draw_by_facet(const smi_window_info &info, const block_corners &corners, const float (&facet)[3]) {
    xgl_point points[3];
    for (int i = 0; i < 3; ++i)
        std::copy_n(corners[i]->position, 3, points[i].position);
    const normal towards = {facet[0], facet[1], facet[2]};
    draw_triangle(info, &towards, xgl_point_type::plain, points);
}
void draw_by_normals(const smi_window_info &info, const block_corners &corners) {
    const auto &[a, b, c] = corners;
    const normal mean = mean_normal(*a, *b, *c);
    draw_triangle(info, &mean, xgl_point_type::normal, {to_lit(*a), to_lit(*b), to_lit(*c)});
}

} // namespace

void smi_flush_batch() {
    if (!batch.owner) return;
    const smi_window_info &owner = *std::exchange(batch.owner, nullptr);
    if (!batch.lit.empty()) {
        give_to_receiver();
        draw_strip(owner, nullptr, batch.lit);
    }
    if (!batch.colored.empty()) draw_strip(owner, nullptr, batch.colored);
    batch.lit.clear();
    batch.colored.clear();
}

void smi_free_buffers() {
    buffers = {};
}

int smi_write_strip_batched(graph_window *window, int count, strip_vertex **vertices, int *converted) {
    constexpr std::size_t enough = 100000;
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (draw_converted(info, vertices, converted) || info.skips || count < 3) return 0;
    take_batch(info, batch.colored.size() < enough);
    append(batch.colored, *vertices, count, [&](const strip_vertex &vertex) { return to_colored(info, vertex); });
    return 0;
}

int smi_write_strip_batched_smi_fmt(graph_window *window, int count, strip_vertex **vertices, int *converted) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (draw_converted(info, vertices, converted) || info.skips || count < 3) return 0;
    const int needed = count + most_joints;
    if (needed > most_in_array) return smi_write_strip(window, count, vertices, converted);
    take_batch(info, static_cast<int>(batch.lit.size()) + needed <= most_in_array);
    append(batch.lit, *vertices, count, to_lit<strip_vertex>);
    batch.receiver = vertices;
    xar_resize(vertices, 0);
    *converted = 1;
    return 0;
}

int smi_write_strip(graph_window *window, int count, strip_vertex **vertices, int *converted) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (draw_converted(info, vertices, converted) || info.skips || count < 3) return 0;
    smi_begin_drawing(info);
    const std::span strip(*vertices, count);
    const bool has_facets = is_shaded_by_facets(info); // else XGL finds out itself which way a face looks
    buffers.facets.resize(has_facets ? count - 2 : 0);
    for (std::size_t i = 0; i < buffers.facets.size(); ++i)
        buffers.facets[i] = mean_normal(strip[i], strip[i + 1], strip[i + 2]);
    const xgl_facet_list facets = facets_of(buffers.facets);
    if (info.color_shaded) {
        buffers.colored.resize(count);
        std::ranges::transform(strip, buffers.colored.begin(),
                               [&](const strip_vertex &vertex) { return to_colored(info, vertex); });
        draw_strip(info, has_facets ? &facets : nullptr, buffers.colored);
    } else {
        // A strip's vertices are XGL's points with a little more.
        constexpr int words_behind = (sizeof(strip_vertex) - sizeof(xgl_normal_point)) / sizeof(float);
        xgl_triangle_strip(info.context, has_facets ? &facets : nullptr,
                           {xgl_point_type::normal, nullptr, count, words_behind, strip.data()});
    }
    return 0;
}

bool smi_find_corners(void **vertices, const int (&numbers)[3], block_corners *corners) {
    auto **const block = reinterpret_cast<block_vertex **>(vertices);
    std::ranges::transform(numbers, corners->begin(), [&](int number) { return har_access(&block, number); });
    return !std::ranges::count(*corners, nullptr);
}

int smi_write_triangle_block(graph_window *window, int count, const triangle_record *triangles, void **vertices,
                             int two_sided) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_set_shd_surf_type(info, two_sided);
    if (info.skips) return 0;
    smi_begin_drawing(info);
    for (const triangle_record &triangle : std::span(triangles, std::max(count, 0))) {
        block_corners corners;
        if (!smi_find_corners(vertices, triangle.vertices, &corners)) continue;
        if (info.shading_sent == shaded_by_own_colors)
            draw_by_own_colors(info, corners);
        else if (is_shaded_by_facets(info))
            draw_by_facet(info, corners, triangle.normal);
        else
            draw_by_normals(info, corners);
    }
    smi_post(info);
    return 0;
}
