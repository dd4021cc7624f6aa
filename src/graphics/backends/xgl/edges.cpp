// The edges of triangles, over their faces.
#include "graphics/backends/shading.h"
#include "graphics/backends/strip_edges.h"
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/colours.h"

#include <algorithm>
#include <span>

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
    smi_begin_drawing(info);
    const int brightest = default_color(info);
    each_strip_edge(count, [&](int from, int to) {
        const int color = *colors++;
        if (color == edge_color::none) return;
        smi_set_color(window, color == edge_color::brightest ? brightest : color);
        smi_draw_arc_marker(info);
        const xgl_point ends[] = {point_of(vertices[from]), point_of(vertices[to])};
        const xgl_point_list line = {xgl_point_type::plain, nullptr, 2, 0, ends};
        xgl_multipolyline(info.context, 1, &line);
    });
    smi_post(info);
    return 1;
}

int smi_write_edge_block(graph_window *window, int count, const edge_record *edges, void **vertices) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (info.skips) return 0;
    smi_begin_drawing(info);
    if (info.line_width != 1) xgl_object_set(info.context, {{xgl_line_width, info.line_width = 1}});
    smi_draw_arc_marker(info);
    const auto color_of = [&](int index) { return smi_color_of_entry(info, x_get_map_of(info.resources, index)); };
    xgl_color last = color_of(default_color(info));
    for (const edge_record &record : std::span(edges, std::max(count, 0))) {
        block_corners corners;
        if (!smi_find_corners(vertices, record.vertices, &corners)) continue;
        xgl_color_point ring[4]; // each with the colour of the edge that ends there
        for (int i = 0; i < 4; ++i) {
            if (i > 0 && record.colors[i - 1] >= 0) last = color_of(record.colors[i - 1]);
            const auto &[x, y, z] = corners[i % 3]->position;
            ring[i] = {{x, y, z}, last};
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

int smi_display_edges(graph_window *window, int count, const strip_vertex *vertices) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (info.skips) return 0;
    smi_begin_drawing(info);
    smi_draw_arc_marker(info);
    std::vector<std::array<xgl_point, 2>> ends;
    each_strip_edge(count, [&](int from, int to) {
        ends.push_back({point_of(vertices[from]), point_of(vertices[to])});
    });
    std::vector<xgl_point_list> lines;
    for (const auto &pair : ends)
        lines.push_back({xgl_point_type::plain, nullptr, 2, 0, pair.data()});
    xgl_multipolyline(info.context, static_cast<int>(lines.size()), lines.data());
    return 0;
}
