// The edges of triangles, over their faces.
#include "base/chunked_array.h"
#include "graphics/backends/shading.h"
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/colours.h"

#include <algorithm>

namespace {

// The brightest colour of the current material; that of geometry without one.
int default_color(const smi_window_info &info) {
    int first = 0, last = color_geometry;
    if (info.front_material >= 0) get_intensity_range(info.front_material, &first, &last);
    return last;
}

xgl_point point_of(const strip_vertex &vertex) {
    return {{vertex.position[0], vertex.position[1], vertex.position[2]}};
}

} // namespace

int smi_write_strip_edges(graph_window *window, int count, const strip_vertex *vertices, const int *colors) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (info.skips) return 1;
    smi_flush_batch();
    const int brightest = default_color(info);
    const auto draw = [&](int from, int to) {
        const int color = *colors++;
        if (color == edge_color::none) return;
        smi_set_color(window, color == edge_color::brightest ? brightest : color);
        smi_draw_arc_marker(info);
        const xgl_point ends[] = {point_of(vertices[from]), point_of(vertices[to])};
        const xgl_point_list line = {xgl_point_type::plain, nullptr, 2, 0, ends};
        xgl_multipolyline(info.context, 1, &line);
    };
    if (count >= 3) {
        draw(0, 1);
        draw(1, 2);
        draw(0, 2);
    }
    for (int i = 3; i < count; ++i) { // the two edges of a new triangle, in the order of its strip
        draw(i % 2 ? i - 2 : i - 1, i);
        draw(i % 2 ? i - 1 : i - 2, i);
    }
    smi_post(info);
    return 1;
}

int smi_write_edge_block(graph_window *window, int count, const edge_record *edges, void **vertices) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (info.skips) return 0;
    smi_flush_batch();
    if (info.line_width != 1) xgl_object_set(info.context, {{xgl_line_width, info.line_width = 1}});
    smi_draw_arc_marker(info);
    auto **const block = reinterpret_cast<block_vertex **>(vertices);
    xgl_color last{};
    for (const edge_record &record : std::span(edges, std::max(count, 0))) {
        const block_vertex *corners[3];
        std::ranges::transform(record.vertices, corners, [&](int number) { return har_access(&block, number); });
        if (std::ranges::count(corners, nullptr)) continue;
        // Each point brings the colour of the edge that ends there.
        xgl_color_point ring[4];
        for (int i = 0; i < 4; ++i) {
            std::copy_n(corners[i % 3]->position, 3, ring[i].position);
            if (i > 0 && record.colors[i - 1] >= 0)
                last = smi_color_of_entry(info, x_get_map_of(info.resources, record.colors[i - 1]));
            ring[i].color = last;
        }
        const bool is_whole = !std::ranges::count(record.colors, int{edge_color::none});
        for (int i = 0; i < 3; ++i) {
            if (record.colors[i] == edge_color::none) continue;
            const xgl_point_list line = {xgl_point_type::color, nullptr, is_whole ? 4 : 2, 0, &ring[i]};
            xgl_multipolyline(info.context, 1, &line);
            if (is_whole) break;
        }
    }
    smi_post(info);
    return 0;
}
