#include "graphics/draw/markers.h"
#include "graphics/draw_primitives.h"
#include "graphics/host/commands.h"
#include "graphics/window_calls.h"

namespace {

void filled_polygon(host_line &line) {
    const int color = line.integer();
    std::vector<std::array<double, 3>> corners;
    while (!line.ended())
        corners.push_back(line.point());
    draw_filled_poly(get_current_window_ptr(), reinterpret_cast<const vector *>(corners.data()),
                     static_cast<int>(corners.size()), color, color);
}

void arc(host_line &line) {
    const std::array<double, 3> center = line.point();
    qel_arc made = {};
    made.type = ent_arc;
    copy_vector(center.data(), made.center);
    made.radius = line.real();
    made.start_angle = line.real();
    made.end_angle = line.real();
    const auto put_end = [&](double angle, vector out) {
        put_3d_vector(center[0] + made.radius * std::cos(angle), center[1] + made.radius * std::sin(angle), 0, out);
    };
    put_end(made.start_angle, made.end1);
    put_end(made.end_angle, made.end2);
    putarc(get_current_window_ptr(), &made, center_mark::none);
}

const host_commands shapes{
    {"box", "X1 Y1 X2 Y2",
     [](host_line &line) {
         const std::array<double, 3> a = line.point(), b = line.point();
         draw_box(get_current_window_ptr(), a.data(), b.data());
     }},
    {"filled_box", "COLOUR X1 Y1 X2 Y2",
     [](host_line &line) {
         const int color = line.integer();
         const std::array<double, 3> a = line.point(), b = line.point();
         draw_filled_box(get_current_window_ptr(), a.data(), b.data(), color);
     }},
    {"filled_polygon", "COLOUR X Y ...", filled_polygon},
    {"arc", "X Y RADIUS START END", arc},
    {"circle", "X Y RADIUS",
     [](host_line &line) {
         const std::array<double, 3> center = line.point();
         putcirc(get_current_window_ptr(), center.data(), line.real(), center_mark::added);
     }},
    {"mark", "X Y TYPE PIXELS",
     [](host_line &line) {
         const std::array<double, 3> center = line.point();
         const int type = line.integer();
         if (type < zi_plus || type > zi_disc) throw host_error("types are 2 to 4");
         draw_zi_primitive(get_current_window_ptr(), center.data(), type, line.real(), nullptr);
     }},
};

} // namespace
