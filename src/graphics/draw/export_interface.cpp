#include "graphics/draw/export_interface.h"

#include "graphics/device_path.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <memory>

namespace {

bool wants_floats(const graph_window *window) {
    return window->text_parameters.interface_mode == interface_with_floats;
}

std::unique_ptr<float_point[]> all_as_floats(const vector *points, int count) {
    auto floats = std::make_unique<float_point[]>(count);
    for (int i = 0; i < count; ++i)
        std::copy_n(as_floats(points[i]).point, 3, floats[i]);
    return floats;
}

} // namespace

void export_line(const graph_window *window, const vector from, const vector to) {
    if (wants_floats(window))
        bound::kovintf_line_f(as_floats(from).point, as_floats(to).point);
    else
        bound::kovintf_line(from, to);
}

void export_polyline(const graph_window *window, const vector *points, int count) {
    if (wants_floats(window))
        bound::kovintf_polyline_f(count, all_as_floats(points, count).get());
    else
        bound::kovintf_polyline(count, points);
}

void export_box(const graph_window *window, const vector a, const vector b) {
    if (wants_floats(window))
        bound::kovintf_box_f(as_floats(a).point, as_floats(b).point);
    else
        bound::kovintf_box(a, b);
}

void export_filled_poly(const graph_window *window, const vector *points, int count) {
    if (wants_floats(window))
        bound::kovintf_filled_poly_f(all_as_floats(points, count).get(), count);
    else
        bound::kovintf_filled_poly(points, count);
}

void export_filled_circle(const graph_window *window, const vector center, double radius, double least_radius) {
    if (wants_floats(window))
        bound::kovintf_filled_circle_f(as_floats(center).point, static_cast<float>(radius),
                                       static_cast<float>(least_radius));
    else
        bound::kovintf_filled_circle(center, radius, least_radius);
}
