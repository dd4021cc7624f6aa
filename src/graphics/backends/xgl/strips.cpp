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

namespace {

using facet_normal = float[3];

struct {
    std::vector<xgl_color_point> colored;
    std::vector<xgl_normal_point> lit;
    std::vector<std::array<float, 3>> facets;
} buffers;

// The batch. It belongs to one window at a time.
struct {
    smi_window_info *owner = nullptr;
    std::vector<xgl_color_point> colored;
    std::vector<xgl_normal_point> lit;
    strip_vertex **receiver = nullptr; // of the lit batch: the caller's variable
} batch;

xgl_color color_of_shade(const smi_window_info &info, float shade) {
    return smi_color_of_entry(info, x_get_map_of(info.resources, static_cast<int>(std::lround(shade))));
}

template <class Point> xgl_point_list list_of(xgl_point_type type, const std::vector<Point> &points) {
    return {type, nullptr, static_cast<int>(points.size()), 0, points.data()};
}

xgl_color_point to_colored(const smi_window_info &info, const strip_vertex &vertex) {
    xgl_color_point point;
    std::copy_n(vertex.position, 3, point.position);
    point.color = color_of_shade(info, vertex.shade);
    return point;
}
template <class Vertex> xgl_normal_point to_lit(const Vertex &vertex) {
    xgl_normal_point point;
    std::copy_n(vertex.position, 3, point.position);
    std::copy_n(vertex.normal, 3, point.normal);
    return point;
}

bool is_shaded_by_facets(const smi_window_info &info) {
    return info.shading_sent == shaded_by_facets || info.shading_sent == shaded_by_facets_on_both_sides;
}

// The mean normal of each triangle. Where points have normals of their own, XGL finds out itself which way a face
// looks.
const facet_normal *find_facets(std::span<const strip_vertex> strip) {
    buffers.facets.resize(strip.size() - 2);
    for (std::size_t i = 0; i < buffers.facets.size(); ++i)
        for (int axis = 0; axis < 3; ++axis)
            buffers.facets[i][axis] =
                (strip[i].normal[axis] + strip[i + 1].normal[axis] + strip[i + 2].normal[axis]) / 3;
    return reinterpret_cast<const facet_normal *>(buffers.facets.data());
}

// --- batches ---

void take_batch(smi_window_info &info) {
    if (batch.owner != &info) smi_flush_batch();
    batch.owner = &info;
}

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

} // namespace

void smi_flush_batch() {
    smi_window_info *const owner = batch.owner;
    if (!owner) return;
    batch.owner = nullptr;
    if (!batch.lit.empty()) give_to_receiver();
    if (!owner->skips && !batch.lit.empty())
        xgl_triangle_strip(owner->context, nullptr, list_of(xgl_point_type::normal, batch.lit));
    if (!owner->skips && !batch.colored.empty())
        xgl_triangle_strip(owner->context, nullptr, list_of(xgl_point_type::color, batch.colored));
    batch.lit.clear();
    batch.colored.clear();
}

void smi_free_buffers() {
    buffers = {};
}

int smi_write_strip_batched(graph_window *window, int count, strip_vertex **vertices, int *) {
    constexpr std::size_t most = 100000;
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (info.skips || count < 3) return 0;
    take_batch(info);
    if (batch.colored.size() > most) {
        smi_flush_batch();
        batch.owner = &info;
    }
    append(batch.colored, *vertices, count, [&](const strip_vertex &vertex) { return to_colored(info, vertex); });
    return 0;
}

int smi_write_strip_batched_smi_fmt(graph_window *window, int count, strip_vertex **vertices, int *converted) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (*converted == 1) {
        smi_flush_batch();
        const bool holds_batch = xar_count_func(reinterpret_cast<xgl_normal_point **>(vertices)) > header_places;
        if (!info.skips && holds_batch)
            xgl_triangle_strip(info.context, nullptr, *reinterpret_cast<const xgl_point_list *>(*vertices));
        return 0;
    }
    if (info.skips || count < 3) return 0;
    if (count + 3 > most_in_array) return smi_write_strip(window, count, vertices, converted);
    take_batch(info);
    if (static_cast<int>(batch.lit.size()) + count + 3 > most_in_array) {
        smi_flush_batch();
        batch.owner = &info;
    }
    append(batch.lit, *vertices, count, to_lit<strip_vertex>);
    batch.receiver = vertices;
    xar_resize(vertices, 0);
    *converted = 1;
    return 0;
}

int smi_write_strip(graph_window *window, int count, strip_vertex **vertices, int *) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (info.skips || count < 3) return 0;
    smi_flush_batch();
    const std::span strip(*vertices, count);
    const facet_normal *const normals = is_shaded_by_facets(info) ? find_facets(strip) : nullptr;
    const xgl_facet_list facets = {2, count - 2, normals};
    if (info.color_shaded) {
        buffers.colored.resize(count);
        std::ranges::transform(strip, buffers.colored.begin(),
                               [&](const strip_vertex &v) { return to_colored(info, v); });
        xgl_triangle_strip(info.context, normals ? &facets : nullptr, list_of(xgl_point_type::color, buffers.colored));
    } else {
        buffers.lit.resize(count);
        std::ranges::transform(strip, buffers.lit.begin(), to_lit<strip_vertex>);
        xgl_triangle_strip(info.context, normals ? &facets : nullptr, list_of(xgl_point_type::normal, buffers.lit));
    }
    return 0;
}

int smi_write_triangle_block(graph_window *window, int count, const triangle_record *triangles, void **vertices,
                             int two_sided) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_set_shd_surf_type(info, two_sided);
    if (info.skips) return 0;
    smi_flush_batch();
    auto **const block = reinterpret_cast<block_vertex **>(vertices);
    const bool is_colored = info.shading_sent == shaded_by_own_colors;
    const bool has_facets = is_shaded_by_facets(info);
    for (const triangle_record &triangle : std::span(triangles, std::max(count, 0))) {
        const block_vertex *corners[3];
        std::ranges::transform(triangle.vertices, corners, [&](int number) { return har_access(&block, number); });
        if (std::ranges::count(corners, nullptr)) continue;
        facet_normal normal;
        for (int axis = 0; axis < 3; ++axis)
            normal[axis] = has_facets
                               ? triangle.normal[axis]
                               : (corners[0]->normal[axis] + corners[1]->normal[axis] + corners[2]->normal[axis]) / 3;
        const xgl_facet_list facet = {2, 1, &normal};
        if (is_colored) {
            xgl_color_normal_point points[3];
            for (int i = 0; i < 3; ++i) {
                std::copy_n(corners[i]->position, 3, points[i].position);
                std::copy_n(corners[i]->normal, 3, points[i].normal);
                points[i].color = color_of_shade(info, corners[i]->shade);
            }
            xgl_multi_simple_polygon(info.context, nullptr, {xgl_point_type::color_normal, nullptr, 3, 0, points});
        } else if (has_facets) {
            xgl_point points[3];
            for (int i = 0; i < 3; ++i)
                std::copy_n(corners[i]->position, 3, points[i].position);
            xgl_multi_simple_polygon(info.context, info.caps.lacks_facet_normals ? nullptr : &facet,
                                     {xgl_point_type::plain, nullptr, 3, 0, points});
        } else {
            const xgl_normal_point points[] = {to_lit(*corners[0]), to_lit(*corners[1]), to_lit(*corners[2])};
            xgl_multi_simple_polygon(info.context, info.caps.lacks_facet_normals ? nullptr : &facet,
                                     {xgl_point_type::normal, nullptr, 3, 0, points});
        }
    }
    smi_post(info);
    return 0;
}
