/*
 * Condenses the settings of a context into one matrix from model coordinates to pixels, and into
 * the limits of what is drawn: an area of the raster and a range of depths. Lines and polygons are
 * cut at these limits by shared code, which hands each limit to them as a signed distance. Cutting
 * happens before the division by w; lines come out divided, polygons don't.
 */
#include "graphics/backends/xgl/layer/pipeline.h"

#include "graphics/backends/xgl/layer/rasters.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// How one axis of the VDC window leads to the viewport.
struct axis_map {
    double scale, shift;

    // An empty range gets a scale of 0 instead of a division by zero, and then all values land on
    // to0. From -1..1 to 0..200, the scale is 100 and the shift 100, so 0.5 leads to 150.
    axis_map(double from0, double from1, double to0, double to1)
        : scale(from1 == from0 ? 0 : (to1 - to0) / (from1 - from0)), shift(to0 - from0 * scale) {}
    double operator()(double value) const { return value * scale + shift; }
};

void write_rows(const xgl_matrix &matrix, lanes rows[4]) {
    for (int i = 0; i < 16; ++i)
        rows[i / 4][i % 4] = static_cast<float>(matrix[i]);
}

// Rounds to the nearest edge within the raster. The limit applies while the value is still a
// double, so huge ones can't overflow the int; NaN gives 0.
int to_edge(double value, int size) { // of the raster
    return value > 0 ? static_cast<int>(std::min(std::floor(value + 0.5), double(size))) : 0;
}

// Cuts a line where a distance turns negative; false when all of it is negative.
bool cut(device_point *from, device_point *to, float from_distance, float to_distance) {
    // Written as a negation so that two NaN distances count as outside.
    if (!(from_distance >= 0 || to_distance >= 0)) return false;
    if (from_distance >= 0 && to_distance >= 0) return true;
    device_point &outside = from_distance < 0 ? *from : *to;
    // The part counts from the first point, whichever is outside: distances of -1 and 3 give 0.25,
    // 3 and -1 give 0.75.
    outside = between(*from, *to, from_distance / (from_distance - to_distance));
    return true;
}

} // namespace

// Points are rows that get multiplied from the left, so the first matrix acts first.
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
    // The bounds of y and z are crossed: pixels count down from the top, and the largest z of the
    // window is the nearest. With a window of 0..1 and a viewport of 0..100, a y of 0.25 leads to
    // 75.
    const axis_map x(vdc[0], vdc[1], dc[0], dc[1]), y(vdc[3], vdc[2], dc[2], dc[3]), z(vdc[5], vdc[4], dc[4], dc[5]);
    z_scale = z.scale;
    z_shift = z.shift;

    xgl_matrix all = xgl_product(context.model.matrix, context.view.matrix);
    // Any last column other than 0, 0, 0, 1 makes w differ from 1, and then points need the
    // division.
    is_perspective = all[3] != 0 || all[7] != 0 || all[11] != 0 || all[15] != 1;
    for (int row = 0; row < 16; row += 4) {
        const double w = all[row + 3];
        // The shift is multiplied by w since the division comes later: (x * scale + w * shift) / w
        // is x / w * scale + shift.
        all[row] = all[row] * x.scale + w * x.shift;
        all[row + 1] = all[row + 1] * y.scale + w * y.shift;
        all[row + 2] = all[row + 2] * z.scale + w * z.shift;
    }
    write_rows(all, to_device);
    write_rows(context.model.matrix, model);

    const int planes = context.number(xgl_clip_planes), width = context.raster().width(),
              height = context.raster().height();
    area = {0, 0, width, height};
    // The right and bottom edges get one more because they are outside of the area, while the clip
    // bounds themselves are still drawn.
    if (planes & xgl_clip_sides)
        area = {to_edge(x(clip[0]), width), to_edge(y(clip[3]), height), to_edge(x(clip[1]) + 1, width),
                to_edge(y(clip[2]) + 1, height)};
    constexpr float endless = 1e30F;
    // is_in_front compares with nearest * w even when the near plane is off, so there has to be a
    // number that lets everything pass.
    nearest = planes & xgl_clip_near ? device_z(clip[5]) : -endless;
    farthest = planes & xgl_clip_far ? device_z(clip[4]) : endless;
    clips_depth = planes & (xgl_clip_near | xgl_clip_far);
}

// Hands out how far a point is inside of each limit, as a function; negative is outside. All are held before the
// division by w: what lies just in front of the eye is then so far away that floats lose its direction.
template <class Cut> bool xgl_pipeline::cut_at_limits(float margin, Cut cut) const {
    using point = const device_point &;
    // For an area from 0 to 100 and a margin of 0.5, x may go from -0.5 to 99.5: half a pixel
    // around the centres 0 to 99.
    const float left = static_cast<float>(area.left) - margin, top = static_cast<float>(area.top) - margin,
                right = static_cast<float>(area.right) + margin - 1,
                bottom = static_cast<float>(area.bottom) + margin - 1;
    // The limit of w must come first: the others compare x with left * w in place of x / w with
    // left, which holds for positive w alone. The first cut that returns false ends the chain.
    return !area.is_empty() && (!is_perspective || cut([](point p) { return p.w - least_w; })) &&
           (!clips_depth || (cut([=, this](point p) { return p.z - nearest * p.w; }) &&
                             cut([=, this](point p) { return farthest * p.w - p.z; }))) &&
           cut([=](point p) { return p.x - left * p.w; }) && cut([=](point p) { return right * p.w - p.x; }) &&
           cut([=](point p) { return p.y - top * p.w; }) && cut([=](point p) { return bottom * p.w - p.y; });
}

bool xgl_pipeline::cut_line(device_point *from, device_point *to) const {
    constexpr float half = 0.5F; // lines on the edge are drawn
    // Saves the cuts when both ends are seen anyway. Points behind the eye would change sides in
    // the division and could seem to be seen, hence the test of w before it.
    if (is_perspective && from->w >= least_w && to->w >= least_w) {
        const device_point start = divided(*from), end = divided(*to);
        if (is_seen(start) && is_seen(end)) {
            *from = start;
            *to = end;
            return true;
        }
    }
    // The ends may have been moved by earlier cuts even when the result is false.
    if (!cut_at_limits(half, [=](auto inside) { return cut(from, to, inside(*from), inside(*to)); })) return false;
    if (!is_perspective) return true;
    *from = divided(*from);
    *to = divided(*to);
    return true;
}

void xgl_pipeline::clip(std::vector<area_corner> *corners, float margin) const {
    // Shared by all calls, so two threads mustn't clip at once.
    static std::vector<area_corner> left; // in memory that the next one uses again
    const bool is_seen = cut_at_limits(margin, [&](auto distance) {
        left.clear();
        for (std::size_t i = 0; i < corners->size(); ++i) {
            const area_corner *inner = &(*corners)[i], *outer = &(*corners)[i + 1 < corners->size() ? i + 1 : 0];
            // Goes around the polygon edge by edge, from the last corner back to the first.
            // Corners inside stay, and each edge that crosses the limit adds a point there, with
            // its colour mixed by the same part.
            if (distance(inner->place) >= 0) left.push_back(*inner);
            if ((distance(inner->place) >= 0) == (distance(outer->place) >= 0)) continue;
            if (distance(inner->place) < 0) std::swap(inner, outer); // neighbours find the same point on their edge
            // One distance is at least 0 and the other negative, so the divisor is positive.
            const float depth = distance(inner->place), part = depth / (depth - distance(outer->place));
            left.push_back({between(inner->place, outer->place, part),
                            inner->value + to_lanes(part) * (outer->value - inner->value)});
        }
        corners->swap(left);
        // Fewer than three corners have no area, which ends the cutting.
        return corners->size() > 2;
    });
    if (!is_seen) corners->clear();
}
