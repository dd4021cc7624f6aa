#include "graphics/backends/softshade/clipping.h"

#include "graphics/backends/softshade/raster.h"

#include <algorithm>

void clip_to_raster(shaded_polygon *polygon, bool is_perspective) {
    const window_bitmap &bitmap = *shading_target().bitmap;
    const double right = bitmap.column_count - 1, bottom = bitmap.row_count; // the last row is left out
    const auto is_inside = [&](const softshade_vertex &corner) {
        return corner.x >= 0 && corner.y >= 0 && corner.x <= right && corner.y <= bottom;
    };
    bool all_inside = true;
    for (const softshade_vertex &corner : polygon->all())
        all_inside = all_inside && is_inside(corner);
    if (all_inside) return;
    cut_polygon(
        polygon, [](const softshade_vertex &corner) { return double(corner.x); }, is_perspective);
    cut_polygon(
        polygon, [](const softshade_vertex &corner) { return double(corner.y); }, is_perspective);
    cut_polygon(
        polygon, [&](const softshade_vertex &corner) { return right - corner.x; }, is_perspective);
    cut_polygon(
        polygon, [&](const softshade_vertex &corner) { return bottom - corner.y; }, is_perspective);
    for (softshade_vertex &corner : polygon->all()) { // cuts of huge triangles miss the border by some pixels
        corner.x = static_cast<float>(std::clamp<double>(corner.x, 0, right));
        corner.y = static_cast<float>(std::clamp<double>(corner.y, 0, bottom));
    }
}

void clip_to_section(shaded_polygon *polygon) {
    const auto &section = shading_target().section;
    if (!section) return;
    const auto side_of = [&](const softshade_vertex &corner) {
        return (corner.x - section->point[0]) * section->normal[0] +
               (corner.y - section->point[1]) * section->normal[1] +
               (corner.z - section->point[2]) * section->normal[2];
    };
    cut_polygon(polygon, side_of, false);
}
