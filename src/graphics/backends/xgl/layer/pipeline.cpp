#include "graphics/backends/xgl/layer/pipeline.h"

#include "graphics/backends/xgl/layer/rasters.h"

#include <algorithm>
#include <cmath>

namespace {

// How one axis of the VDC window leads to the viewport.
struct axis_map {
    double scale, shift;

    axis_map(double from0, double from1, double to0, double to1)
        : scale(from1 == from0 ? 0 : (to1 - to0) / (from1 - from0)), shift(to0 - from0 * scale) {}
    double operator()(double value) const { return value * scale + shift; }
};

void write_rows(const xgl_matrix &matrix, lanes rows[4]) {
    for (int i = 0; i < 16; ++i)
        rows[i / 4][i % 4] = static_cast<float>(matrix[i]);
}

int to_edge(double value, int size) { // of the raster
    return value > 0 ? static_cast<int>(std::min(std::floor(value + 0.5), double(size))) : 0;
}

// Cuts a line where a distance turns negative; false when all of it is negative.
bool cut(device_point *from, device_point *to, float from_distance, float to_distance) {
    if (!(from_distance >= 0 || to_distance >= 0)) return false;
    if (from_distance >= 0 && to_distance >= 0) return true;
    device_point &outside = from_distance < 0 ? *from : *to;
    outside = between(*from, *to, from_distance / (from_distance - to_distance));
    return true;
}

} // namespace

xgl_matrix xgl_product(const xgl_matrix &first, const xgl_matrix &second) {
    xgl_matrix out{};
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            for (int i = 0; i < 4; ++i)
                out[4 * row + column] += first[4 * row + i] * second[4 * i + column];
    return out;
}

xgl_pipeline::xgl_pipeline(const xgl_context &context) {
    const xgl_box &vdc = context.get<xgl_box>(xgl_vdc_window), &dc = context.get<xgl_box>(xgl_dc_viewport),
                  &clip = context.get<xgl_box>(xgl_clip_bounds);
    const axis_map x(vdc[0], vdc[1], dc[0], dc[1]), y(vdc[3], vdc[2], dc[2], dc[3]), z(vdc[5], vdc[4], dc[4], dc[5]);
    z_scale = z.scale;
    z_shift = z.shift;

    xgl_matrix all = xgl_product(context.model.matrix, context.view.matrix);
    is_perspective = all[3] != 0 || all[7] != 0 || all[11] != 0 || all[15] != 1;
    for (int row = 0; row < 16; row += 4) {
        const double w = all[row + 3];
        all[row] = all[row] * x.scale + w * x.shift;
        all[row + 1] = all[row + 1] * y.scale + w * y.shift;
        all[row + 2] = all[row + 2] * z.scale + w * z.shift;
    }
    write_rows(all, to_device);
    write_rows(context.model.matrix, model);

    const int planes = context.number(xgl_clip_planes), width = context.raster().width(),
              height = context.raster().height();
    area = {0, 0, width, height};
    if (planes & xgl_clip_sides)
        area = {to_edge(x(clip[0]), width), to_edge(y(clip[3]), height), to_edge(x(clip[1]) + 1, width),
                to_edge(y(clip[2]) + 1, height)};
    constexpr float endless = 1e30F;
    nearest = planes & xgl_clip_near ? device_z(clip[5]) : -endless;
    farthest = planes & xgl_clip_far ? device_z(clip[4]) : endless;
    clips_depth = planes & (xgl_clip_near | xgl_clip_far);
}

bool xgl_pipeline::cut_to_area(device_point *from, device_point *to) const {
    if (is_perspective) {
        if (!cut(from, to, from->w - least_w, to->w - least_w)) return false;
        *from = divided(*from);
        *to = divided(*to);
        if (is_seen(*from) && is_seen(*to)) return true;
    }
    if (area.is_empty()) return false;
    // Half a pixel more, so that lines on the edge are drawn.
    const float left = static_cast<float>(area.left) - 0.5F, top = static_cast<float>(area.top) - 0.5F,
                right = static_cast<float>(area.right) - 0.5F, bottom = static_cast<float>(area.bottom) - 0.5F;
    return cut(from, to, from->x - left, to->x - left) && cut(from, to, right - from->x, right - to->x) &&
           cut(from, to, from->y - top, to->y - top) && cut(from, to, bottom - from->y, bottom - to->y) &&
           (!clips_depth ||
            (cut(from, to, from->z - nearest, to->z - nearest) && cut(from, to, farthest - from->z, farthest - to->z)));
}
