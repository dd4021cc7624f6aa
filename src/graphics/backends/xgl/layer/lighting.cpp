/*
 * Turns the materials, lights and depth cue of a context into colours for points. A surface_shader
 * reads its settings when it is made: a face for each side, the matrices and the lights that are
 * switched on. Its method light then works on up to four points at once, a lane for each, asks
 * reaching how much of a light arrives, and has reflected replace the points' colours. With RGB
 * these run from 0 to 255; else the brightness picks an index from a ramp of the colour map, kept
 * in the place of blue.
 */
#include "graphics/backends/xgl/layer/lighting.h"

#include "graphics/backends/xgl/layer/rasters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

lanes in_each_color(float value) { // and 0 in the place of the depth
    return lanes{value, value, value, 0};
}

lanes roots(const lanes &v) {
    return lanes{std::sqrt(v[0]), std::sqrt(v[1]), std::sqrt(v[2]), std::sqrt(v[3])};
}
// Lanes of a comparison are 0 or -1, so their bits can simply be joined.
bool any(const int_lanes &v) {
    return v[0] | v[1] | v[2] | v[3];
}

template <class T> const T &of_face(const xgl_context &context, xgl_attribute front, xgl_attribute back, bool is_back) {
    return context.get<T>(is_back ? back : front);
}

// The ramp that ends with a colour.
xgl_ramp ramp_of(const xgl_context &context, int top) {
    // A ramp with offset 16 and length 8 ends with colour 23. A colour that ends no ramp gets one
    // of length 1, which reflected turns into that same colour at any brightness.
    const xgl_object *const map = context.raster().get<xgl_object *>(xgl_color_map);
    for (const xgl_ramp &ramp : map->get<std::vector<xgl_ramp>>(xgl_ramps))
        if (ramp.length > 0 && ramp.offset + ramp.length - 1 == top) return ramp;
    return {top, 1};
}

surface_shader::face make_face(const xgl_context &context, bool is_back) {
    const auto coefficient = [&](xgl_attribute front, xgl_attribute back) {
        return static_cast<float>(of_face<double>(context, front, back, is_back));
    };
    const xgl_color &color = of_face<xgl_color>(context, xgl_front_color, xgl_back_color, is_back);
    surface_shader::face face = {
        .color = color_lanes(context, color),
        .ambient = in_each_color(coefficient(xgl_front_ambient, xgl_back_ambient)),
        .diffuse = coefficient(xgl_front_diffuse, xgl_back_diffuse),
        .specular = coefficient(xgl_front_specular, xgl_back_specular),
        .power = std::max(coefficient(xgl_front_specular_power, xgl_back_specular_power), 0.0F),
        .specular_color = color_lanes(
            context, of_face<xgl_color>(context, xgl_front_specular_color, xgl_back_specular_color, is_back)),
        .transparency = coefficient(xgl_front_transparency, xgl_back_transparency),
        .lighting = of_face<int>(context, xgl_front_lighting, xgl_back_lighting, is_back),
        .has_own_colors = of_face<int>(context, xgl_front_source, xgl_back_source, is_back) == xgl_colors_of_points,
        .ramp = {},
        .least_shine = 1,
    };
    if (!context.raster().has_rgb()) face.ramp = ramp_of(context, color.index);
    constexpr float unseen = 1.0F / 512;
    // Below this cosine a highlight is weaker than 1/512 before the coefficient, and light can
    // spare itself the power: with a power of 9 the limit is 0.5. With a power of 0 the highlight
    // doesn't fade, so any positive cosine counts.
    if (face.specular > 0) face.least_shine = face.power > 0 ? std::pow(unseen, 1 / face.power) : 0;
    return face;
}

} // namespace

lanes color_lanes(const xgl_context &context, const xgl_color &color) {
    // The index goes where to_color takes the lowest byte from.
    if (!context.raster().has_rgb()) return lanes{0, 0, static_cast<float>(color.index & 0xFF), 0};
    // The comparison with 0 comes first, so a part that is no number becomes 0 as well.
    const auto part = [&](int i) { return (color.rgb[i] > 0 ? std::min(color.rgb[i], 1.0F) : 0) * 255; };
    return lanes{part(0), part(1), part(2), 0};
}

// Depth cueing.

depth_cue::depth_cue(const xgl_context &context)
    : on(context.number(xgl_depth_cue_mode) == xgl_depth_cue_on && context.raster().has_rgb()),
      color(context.get<xgl_color>(xgl_depth_cue_color)) {
    const xgl_pipeline &view = context.pipeline();
    const auto &planes = context.get<std::array<double, 2>>(xgl_depth_cue_planes);
    const auto &shares = context.get<std::array<double, 2>>(xgl_depth_cue_scales);
    // The planes are converted to the device's depths once, so share_at can compare them with z
    // directly.
    near_z = view.device_z(planes[0]);
    far_z = view.device_z(planes[1]);
    near_share = static_cast<float>(shares[0]);
    far_share = static_cast<float>(shares[1]);
}

float depth_cue::share_at(float z) const {
    // Also catches a z that is no number, and planes that coincide or are swapped, which would
    // spoil the division below.
    if (!(z > near_z) || far_z <= near_z) return near_share;
    // With planes at 0.2 and 0.6 and shares of 1 and 0, a depth of 0.3 is a quarter of the way and
    // gives 0.75.
    return z >= far_z ? far_share : near_share + (z - near_z) / (far_z - near_z) * (far_share - near_share);
}

// A share of 1 keeps the drawn colour, 0 gives the cue's. The index is not carried over.
xgl_color depth_cue::faded(const xgl_color &drawn, float share) const {
    xgl_color out;
    for (int i = 0; i < 3; ++i)
        out.rgb[i] = color.rgb[i] + share * (drawn.rgb[i] - color.rgb[i]);
    return out;
}
lanes depth_cue::faded(const lanes &value, float share) const {
    // The end has the value's own depth, so fading leaves the depth as it is.
    const lanes end = {color.rgb[0] * 255, color.rgb[1] * 255, color.rgb[2] * 255, value[3]};
    return end + in_each_color(share) * (value - end);
}

// Surfaces.

surface_shader::surface_shader(const xgl_context &context)
    : faces{make_face(context, false), make_face(context, true)},
      drops_back(context.number(xgl_face_culling) == xgl_drop_back_faces), is_two_sided(context.number(xgl_two_sided)),
      has_rgb(context.raster().has_rgb()) {
    const xgl_pipeline &view = context.pipeline();
    is_perspective = view.is_perspective;
    std::ranges::copy(view.model, model);
    // Normals stay upright under the cofactors.
    const auto across = [this](int a, int b) {
        const lanes &u = model[a], &v = model[b];
        return lanes{u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0], 0};
    };
    // They are the inverse transposed matrix times the determinant, and need no division, so a
    // flat model does no harm here. With x stretched by 2, the normal (1, 1, 0) becomes (1, 2, 0),
    // still upright on the edge (1, -1, 0) that became (2, -1, 0). The length is not kept.
    const lanes cofactors[] = {across(1, 2), across(2, 0), across(0, 1)};
    const float determinant =
        model[0][0] * cofactors[0][0] + model[0][1] * cofactors[0][1] + model[0][2] * cofactors[0][2];
    // A mirroring model has a negative determinant, which would turn the normals to the other
    // side.
    std::ranges::transform(cofactors, normals, [=](const lanes &row) { return determinant < 0 ? -row : row; });

    const auto &sources = context.get<std::array<xgl_object *, xgl_max_lights>>(xgl_lights);
    // A light that is switched on has to be there, as it is used without a check.
    const auto &switches = context.get<std::array<int, xgl_max_lights>>(xgl_light_switches);
    for (int i = 0; i < xgl_max_lights; ++i)
        if (switches[i]) add_light(*sources[i], has_rgb);
    // Needs the sum of the ambient lights, so it has to follow the loop that adds them.
    for (face &material : faces)
        material.ambient *= everywhere;
    // Directional lights without perspective don't depend on where a point is, and light then
    // skips moving the points.
    has_places = is_perspective || std::ranges::any_of(lights, [](const source &light) {
                     return light.kind == xgl_point_light || light.kind == xgl_spot_light;
                 });
}

void surface_shader::add_light(const xgl_object &light, bool has_rgb) {
    const xgl_color &color = light.get<xgl_color>(xgl_light_color);
    source made{};
    made.kind = light.number(xgl_light_type);
    // Without RGB the first part alone serves as the intensity.
    made.color = has_rgb ? lanes{color.rgb[0], color.rgb[1], color.rgb[2], 0} : in_each_color(color.rgb[0]);
    // Ambient light has no direction or place; it is summed up here and doesn't enter the list
    // that light goes through for each group of points.
    if (made.kind == xgl_ambient_light) {
        everywhere += made.color;
        return;
    }
    const auto &direction = light.get<std::array<float, 3>>(xgl_light_direction);
    const auto &position = light.get<std::array<double, 3>>(xgl_light_position);
    // Turned round, so that it points to the light, as reaching has to return it.
    made.direction = (-space_vector{direction[0], direction[1], direction[2]}).unit();
    made.position = {static_cast<float>(position[0]), static_cast<float>(position[1]), static_cast<float>(position[2])};
    made.attenuation[0] = light.real(xgl_light_attenuation_1);
    made.attenuation[1] = light.real(xgl_light_attenuation_2);
    // A value of 1 stands for 90 degrees from the axis, so 0.5 gives 45 degrees and a cosine of
    // about 0.71.
    made.cosine = std::cos(light.real(xgl_light_half_angle) * std::numbers::pi_v<float> / 2);
    made.exponent = light.real(xgl_light_exponent);
    lights.push_back(made);
}

four_vectors four_vectors::unit() const {
    const lanes length = roots(*this * *this), part = 1 / length;
    const int_lanes has_length = length > 1e-20F;
    // A vector without length becomes (0, 0, 1), so no infinite or undefined numbers get into the
    // sums.
    return {has_length ? x * part : 0, has_length ? y * part : 0, has_length ? z * part : 1};
}

// How much of a light comes to places, and from where.
lanes surface_shader::reaching(const source &light, const four_vectors &places, four_vectors *towards) {
    *towards = four_vectors::all(light.direction);
    // Returns before the places are used, which are left at their defaults when has_places is
    // false.
    if (light.kind == xgl_directional_light) return to_lanes(1);
    const four_vectors way = four_vectors::all(light.position) - places;
    const lanes distance = roots(way * way), share = light.attenuation[0] + light.attenuation[1] * distance;
    *towards = way.unit();
    // With attenuations of 1 and 0.5, a distance of 2 leaves 1 / 2 of the light. A sum of 0 or
    // less counts as no attenuation, and the limit below holds back very small sums.
    lanes left = share > 0 ? 1 / share : 1;
    left = left < 1e3F ? left : 1e3F;
    if (light.kind == xgl_point_light) return left;
    // The stored direction points back along the axis, so a place right on it has a cosine of 1.
    // Places beside the cone get nothing, nor do those with a cosine of 0 or less, for which the
    // power may be undefined or infinite.
    const lanes cosine = *towards * four_vectors::all(light.direction);
    for (int i = 0; i < 4; ++i)
        left[i] *= cosine[i] < light.cosine || cosine[i] <= 0 ? 0 : std::pow(cosine[i], light.exponent);
    return left;
}

// Takes one to four points: there are four lanes, and an empty span has no last point to repeat.
void surface_shader::light(const face &material, bool is_front, std::span<point> points) const {
    const auto each = [&](auto vector_of) {
        const auto at = [&](std::size_t i) {
            // Missing points are filled up with the last one: of three points, the third stands in
            // two lanes. The results of the extra lanes are not written back.
            return std::bit_cast<lanes>(vector_of(points[std::min(i, points.size() - 1)]));
        };
        const auto [x, y, z, rest] = transposed(at(0), at(1), at(2), at(3));
        return four_vectors{x, y, z};
    };
    // The back is lit as if its normals pointed the other way. These normals hide the member of
    // the same name, which holds the matrix.
    const four_vectors unit = each([](const point &p) { return *p.normal; }).unit(), normals = is_front ? unit : -unit;
    const four_vectors places = has_places ? each([&](const point &p) { return move(p.position); }) : four_vectors{};
    // The eye is at the origin. Without perspective it looks along z, and the product with it is
    // simply the z of a vector.
    const four_vectors eye = is_perspective ? (-places).unit() : four_vectors{};
    const auto along_eye = [&](const four_vectors &v) { return is_perspective ? v * eye : v.z; };

    const lanes &ambient = material.ambient;
    // The ambient part has been multiplied by the ambient lights already, so the sum starts with
    // it and the lights below are added.
    four_vectors diffuse = {to_lanes(ambient[0]), to_lanes(ambient[1]), to_lanes(ambient[2])}, specular{};
    const auto add = [](four_vectors *sum, const lanes &color, const lanes &shares) {
        sum->x += color[0] * shares;
        sum->y += color[1] * shares;
        sum->z += color[2] * shares;
    };
    for (const source &light : lights) {
        four_vectors towards;
        const lanes arriving = reaching(light, places, &towards), aligned = normals * towards;
        const int_lanes is_reached = (arriving > 0) & (aligned > 0);
        add(&diffuse, light.color, is_reached ? material.diffuse * arriving * aligned : 0);
        if (material.specular <= 0) continue;
        // The cosine between the mirrored light and the eye, without computing the mirrored
        // vector. Light and eye at 45 degrees on opposite sides of the normal give 2 * 0.71 * 0.71
        // - 0 = 1, the full highlight.
        const lanes mirrored = 2 * aligned * along_eye(normals) - along_eye(towards);
        const int_lanes shines = is_reached & (mirrored > material.least_shine);
        // The powers are the costly part, and often no point of the four has a highlight.
        if (!any(shines)) continue;
        lanes shine{};
        for (int i = 0; i < 4; ++i)
            if (shines[i]) shine[i] = material.specular * arriving[i] * std::pow(mirrored[i], material.power);
        add(&specular, light.color, shine);
    }
    // Back from a lane for each point to a vector for each point, with 0 in the place of the
    // depth.
    const auto from_all_sides = transposed(diffuse.x, diffuse.y, diffuse.z, lanes{}),
               highlights = transposed(specular.x, specular.y, specular.z, lanes{});
    for (std::size_t i = 0; i < points.size(); ++i)
        points[i].color = reflected(material, points[i].color, from_all_sides[i], highlights[i]);
}

lanes surface_shader::reflected(const face &material, const lanes &color, const lanes &diffuse,
                                const lanes &specular) const {
    if (has_rgb) {
        // Highlights have their own colour and are not tinted by the surface. Strong or many
        // lights may exceed 255, so the sum is cut there.
        const lanes sum = color * diffuse + material.specular_color * specular, most = in_each_color(255);
        return sum > most ? most : sum;
    }
    // All colours of the light are equal without RGB, so the first is enough. With a ramp of
    // offset 16 and length 8, a brightness of 0.5 gives 19.5 and 1 gives 23; without the limit the
    // index would run past the ramp.
    const float brightness = std::min(diffuse[0] + specular[0], 1.0F);
    return lanes{
        0, 0, static_cast<float>(material.ramp.offset) + brightness * static_cast<float>(material.ramp.length - 1), 0};
}
