// The lights of a window, placed around its model.
#include "graphics/backends/xgl/lights.h"
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/window_parts.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace {

// Turns light definitions into attributes of XGL light objects and keeps the switches of each
// window. The objects are fetched by smi_initialize_lights, which must run before
// smi_define_light_entry uses them. Point and spot lights are placed by the centre and size that
// smi_load_model_dimensions stored; lights defined earlier don't move when these change. Each
// change of the switches also sets lights_changed, which makes smi_set_cur_material send its
// attributes again.
constexpr std::array<int, xgl_max_lights> first_alone = {1};

void send_switches(smi_window_info &info) {
    // The sum counts the lit lights as long as each switch is 0 or 1; materials divide their
    // diffuse share by it.
    info.lights_on = std::accumulate(info.light_switches.begin(), info.light_switches.end(), 0);
    info.lights_changed = 1;
    xgl_object_set(info.context, {{xgl_light_switches, info.light_switches}});
}

// The way to a place around the model, by elevation and azimuth in degrees.
std::array<double, 3> way_to(double elevation, double azimuth) {
    const double a = elevation * std::numbers::pi / 180, b = azimuth * std::numbers::pi / 180;
    // A vector of length 1: angles 0 and 0 give (0, 0, 1), elevation 90 gives (1, 0, 0), azimuth
    // 90 gives (0, 1, 0).
    return {std::sin(a), std::sin(b) * std::cos(a), std::cos(b) * std::cos(a)};
}
std::array<float, 3> coming_from(const std::array<double, 3> &way) {
    return {static_cast<float>(-way[0]), static_cast<float>(-way[1]), static_cast<float>(-way[2])};
}

void place_light(const smi_window_info &info, xgl_object *light, const light_entry &entry) {
    // Factor 0 puts the light 1.2 model sizes from the centre, factor 1 puts it 11 away. The
    // second attenuation shrinks as the model grows, so that large and small models are lit alike.
    const double distance = (entry.position_factor * 9.8 + 1.2) * info.model_size;
    std::array<double, 3> position = way_to(entry.angles[0], entry.angles[1]);
    for (int axis = 0; axis < 3; ++axis)
        position[axis] = info.model_center[axis] + distance * position[axis];
    xgl_object_set(light, {{xgl_light_position, position},
                           {xgl_light_attenuation_1, 0.1},
                           {xgl_light_attenuation_2, 1 / (7.1 * info.model_size)}});
}

} // namespace

void smi_initialize_lights(smi_window_info &info) {
    smi_trace(__func__);
    xgl_object_set(info.context, {{xgl_light_count, xgl_max_lights}});
    xgl_object_get(info.context, xgl_lights, &info.lights);
    info.light_switches = {};
    send_switches(info);
    info.light_state = 1;
}

void smi_lights_on(smi_window_info &info) {
    smi_trace(__func__);
    smi_flush_batch();
    send_switches(info);
}
void smi_lights_off(smi_window_info &info) {
    smi_trace(__func__);
    smi_flush_batch();
    // The window's own switches stay as they are, so that smi_lights_on can bring them back.
    info.lights_on = info.lights_changed = 1;
    xgl_object_set(info.context, {{xgl_light_switches, first_alone}});
}

int smi_define_light_entry(graph_window *window, const light_entry *entry, int number, int mode) {
    constexpr int color_alone = 1;
    smi_trace(__func__);
    if (!smi_has_context(window) || number < 0 || number >= xgl_max_lights) return 0;
    smi_window_info &info = smi_info(window);
    smi_flush_batch();
    // With the colour alone, a lit entry leaves the switches untouched, but an entry that is off
    // still puts its light out.
    if (mode != color_alone || !entry->on) {
        info.light_switches[number] = entry->on;
        send_switches(info);
    }
    if (!entry->on) return 0;
    xgl_object *const light = info.lights[number];
    xgl_object_set(light,
                   {{xgl_light_color, xgl_color{{static_cast<float>(entry->red), static_cast<float>(entry->green),
                                                 static_cast<float>(entry->blue)}}}});
    if (mode == color_alone || entry->kind < light_ambient || entry->kind > light_spot) return 0;

    // The number goes to XGL unchanged, so the kinds must have the values of xgl_light.
    xgl_object_set(light, {{xgl_light_type, entry->kind}});
    const auto [elevation, azimuth] = entry->angles;
    if (entry->kind == light_directional)
        xgl_object_set(light, {{xgl_light_direction, coming_from(way_to(elevation, azimuth))}});
    if (entry->kind == light_point || entry->kind == light_spot) place_light(info, light, *entry);
    if (entry->kind != light_spot) return 0;
    // Without shifts a spot points at the model's centre. An angle of 1 becomes half a right
    // angle, 45 degrees to each side.
    const auto [elevation_shift, azimuth_shift, angle] = entry->device_parameters;
    xgl_object_set(light,
                   {{xgl_light_direction, coming_from(way_to(elevation - elevation_shift, azimuth - azimuth_shift))},
                    {xgl_light_half_angle, 0.5 * static_cast<float>(angle)},
                    {xgl_light_exponent, 10.0}});
    return 0;
}

int smi_load_model_dimensions(graph_window *window, const double *center, double size) {
    smi_trace(__func__);
    if (!smi_has_context(window)) return 0;
    smi_window_info &info = smi_info(window);
    std::copy_n(center, 3, info.model_center);
    info.model_size = size;
    return 1;
}
