// Triangles on their way into the picture: where their corners stand, how bright they are, and in whose material.
#include "graphics/backends/softshade/clipping.h"
#include "graphics/backends/softshade/raster.h"
#include "graphics/backends/softshade/run.h"
#include "graphics/backends/strip_edges.h"
#include "graphics/colours.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include "base/chunked_array.h"
#include "base/diagnostics.h"
#include "base/formatter.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

namespace {

constexpr int most_materials = 257;
constexpr float eye_plane = -1e-5F;

// Screens for transparent faces: the higher the level, the fewer pixels. These four rows repeat.
constexpr std::uint16_t screens[17][4] = {
    {0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF}, {0x7777, 0xFFFF, 0xFFFF, 0xFFFF}, {0x7777, 0xFFFF, 0xDDDD, 0xFFFF},
    {0x5555, 0xFFFF, 0x7777, 0xFFFF}, {0x5555, 0xFFFF, 0x5555, 0xFFFF}, {0x5555, 0xBBBB, 0x5555, 0xFFFF},
    {0x5555, 0xBBBB, 0x5555, 0xEEEE}, {0x5555, 0xAAAA, 0x5555, 0xEEEE}, {0x5555, 0xAAAA, 0x5555, 0xAAAA},
    {0x5555, 0xAAAA, 0x4444, 0xAAAA}, {0x5555, 0x8888, 0x5555, 0x2222}, {0xAAAA, 0x1111, 0xAAAA, 0x0000},
    {0xAAAA, 0x0000, 0xAAAA, 0x0000}, {0xAAAA, 0x0000, 0x8888, 0x0000}, {0x8888, 0x0000, 0x2222, 0x0000},
    {0x8888, 0x0000, 0x0000, 0x0000}, {0x0000, 0x0000, 0x0000, 0x0000},
};

struct float_vector {
    float x, y, z;

    float_vector operator-(const float_vector &other) const { return {x - other.x, y - other.y, z - other.z}; }
    float operator*(const float_vector &other) const { return x * other.x + y * other.y + z * other.z; }
    float_vector unit_or(const float_vector &other) const {
        const float length = std::sqrt(*this * *this);
        return length > 1e-9F ? float_vector{x / length, y / length, z / length} : other;
    }
};

struct float_matrix {
    float m[16];

    explicit float_matrix(const matrix4 from) { std::copy_n(from, 16, m); }
    float_vector turn(const float *v) const {
        return {v[0] * m[0] + v[1] * m[4] + v[2] * m[8], v[0] * m[1] + v[1] * m[5] + v[2] * m[9],
                v[0] * m[2] + v[1] * m[6] + v[2] * m[10]};
    }
    float_vector move(const float *v) const {
        constexpr float least = 1e-9F;
        float_vector out = turn(v);
        out = {out.x + m[12], out.y + m[13], out.z + m[14]};
        if (m[3] == 0 && m[7] == 0 && m[11] == 0) return out;
        float w = v[0] * m[3] + v[1] * m[7] + v[2] * m[11] + m[15];
        if (std::fabs(w) < least) w = std::copysign(least, w);
        return {out.x / w, out.y / w, out.z};
    }
};

constexpr auto is_behind_eye = [](const auto &place) { return place.z > eye_plane; };

// Where an edge that goes on behind the eye leaves the picture. In perspective x and y are divided by the distance from
// the eye, and z is that distance: only the products stand on a straight line.
struct eye_crossing {
    double part; // of the way from the first end to the second
    float_vector place;

    eye_crossing(const auto &from, const auto &to) : part((eye_plane - from.z) / (double(to.z) - from.z)) {
        const auto between = [&](double a, double b) {
            return static_cast<float>((a * from.z * (1 - part) + b * to.z * part) / eye_plane);
        };
        place = {between(from.x, to.x), between(from.y, to.y), eye_plane};
    }
};

shaded_polygon cut_at_eye(const softshade_vertex (&corners)[3]) {
    shaded_polygon left;
    for (int i = 0; i < 3; ++i) {
        const softshade_vertex &from = corners[i], &to = corners[(i + 1) % 3];
        if (!is_behind_eye(from)) left.add(from);
        if (is_behind_eye(from) == is_behind_eye(to)) continue;
        const eye_crossing crossing(from, to);
        const auto &[x, y, z] = crossing.place;
        const float shade = static_cast<float>(from.shade + crossing.part * (double(to.shade) - from.shade));
        left.add({x, y, z, shade, 0, 0, is_behind_eye(from) ? from.edge : int{edge_color::none}});
    }
    return left;
}

// What holds for one block or strip.
class shader {
public:
    shader(graph_window *window, softshade_info &info, bool keeps_back_faces)
        : window(window), info(info), to_pixels(shading_view().vertices), to_light(shading_view().normals),
          is_perspective(shading_view().is_perspective), cuts_at_eye(is_perspective && window->z_clipping),
          culls(!info.facet_normals && !info.two_sided && !window->z_clipping && !info.section_plane &&
                !shading_target().pattern && !keeps_back_faces && shading_view().culls) {}

    void reserve(int vertices) {
        if (static_cast<int>(info.cache.size()) < vertices) info.cache.resize(vertices);
        static int last_stamp;
        stamp = ++last_stamp;
    }

    // Brightness and place of a vertex are found once for all triangles that share it.
    template <class Vertex>
    void draw(const Vertex *const (&corners)[3], const int (&numbers)[3], const int (&edges)[3], const float *facet) {
        softshade_vertex screen[3];
        bool is_known[3];
        for (int i = 0; i < 3; ++i) {
            const cached_vertex &cached = info.cache[numbers[i]];
            is_known[i] = cached.stamp == stamp;
            const float_vector place =
                is_known[i] ? float_vector{cached.x, cached.y, cached.z} : to_pixels.move(corners[i]->position);
            screen[i] = {place.x, place.y, place.z, cached.shade, 0, 0, edge_of(edges[i])};
        }
        const bool runs_left = (screen[1].x - screen[0].x) * (screen[2].y - screen[0].y) -
                                   (screen[1].y - screen[0].y) * (screen[2].x - screen[0].x) >
                               0;
        // Corners behind the eye are mirrored.
        const bool is_mirrored = cuts_at_eye && std::ranges::count_if(screen, is_behind_eye) % 2;
        const bool faces_front = runs_left != is_mirrored;
        for (int i = 0; i < 3; ++i)
            if (!is_known[i] || facet) light(*corners[i], numbers[i], facet, &screen[i]);
        if (culls && !faces_front) return;
        if (!info.vertex_colors) {
            const color_ramp &ramp = faces_front ? info.front : info.back;
            for (softshade_vertex &corner : screen)
                corner.shade = ramp.base + corner.shade * ramp.length;
        }
        render(screen, faces_front);
    }

private:
    int edge_of(int color) const {
        return color == edge_color::brightest ? info.front.base + info.front.length : color;
    }

    template <class Vertex> void light(const Vertex &vertex, int number, const float *facet, softshade_vertex *corner) {
        corner->shade = info.vertex_colors ? vertex.shade : brightness(vertex, facet);
        info.cache[number] = {corner->x, corner->y, corner->z, corner->shade, stamp};
    }

    template <class Vertex> float brightness(const Vertex &vertex, const float *facet) const {
        const float_vector normal = to_light.turn(facet ? facet : vertex.normal).unit_or({1, 0, 0});
        double sum = 0;
        for (const softshade_light &source : info.lights)
            if (source.on) sum += light_from(source, normal, vertex.position);
        return static_cast<float>(std::min(sum, 1.0));
    }

    double light_from(const softshade_light &source, const float_vector &normal, const float *position) const {
        if (source.kind == light_ambient) return source.intensity * (info.specular_light ? info.ambient : 1);
        float_vector direction = {float(source.place[0]), float(source.place[1]), float(source.place[2])};
        if (source.kind == light_point) direction = (direction - to_light.move(position)).unit_or({0, 0, -1});
        double aligned = normal * direction;
        if (aligned < 0 && culls) return 0;
        aligned = std::min(std::fabs(aligned), 1.0);
        if (!info.specular_light) return source.intensity * aligned;
        const double mirrored = std::clamp(2 * aligned * normal.z - direction.z, 0.0, 1.0);
        return source.intensity *
               (info.diffuse * aligned + info.specular * std::pow(mirrored, info.exponent_factor * 100));
    }

    void render(softshade_vertex (&corners)[3], bool faces_front) {
        if (!cuts_at_eye || std::ranges::none_of(corners, is_behind_eye)) {
            render_triangle(window, corners, faces_front, is_perspective);
            return;
        }
        const shaded_polygon left = cut_at_eye(corners);
        for (int i = 2; i < left.count; ++i) {
            const softshade_vertex part[] = {left.corners[0], left.corners[i - 1], left.corners[i]};
            render_triangle(window, part, faces_front, 1);
        }
    }

    graph_window *window;
    softshade_info &info;
    const float_matrix to_pixels, to_light;
    const bool is_perspective, cuts_at_eye, culls;
    int stamp = 0;
};

void put_edge(graph_window *window, float_vector a, float_vector b) {
    const bool is_perspective = shading_view().is_perspective;
    if (is_perspective && window->z_clipping) {
        if (is_behind_eye(a) && is_behind_eye(b)) return;
        if (is_behind_eye(a) != is_behind_eye(b)) (is_behind_eye(a) ? a : b) = eye_crossing(a, b).place;
    }
    shaded_polygon line; // there and back: the ends of what is left come first
    for (const float_vector &end : {a, b})
        line.add({end.x, end.y, end.z, 0, 0, 0, edge_color::none});
    clip_to_raster(&line, is_perspective);
    if (!line.count) return;
    const softshade_vertex &start = line.corners[0], &end = line.corners[1];
    const float_point from = {start.x, start.y, start.z}, to = {end.x, end.y, end.z};
    softshade_putlin(window, from, to);
}

int store(int softshade_info::*setting, graph_window *window, int value) {
    softshade_info *const info = softshade_of(window);
    if (info) info->*setting = value;
    return 0;
}

color_ramp ramp_of(int material, color **found) {
    int first = 0, last = 0;
    get_bitmap_intensity_range(material, &first, &last, found);
    return {last - first, first};
}

} // namespace

// Triangles.

int softshade_write_triangle_block(graph_window *window, int count, const triangle_record *triangles, void **vertices,
                                   int two_sided) {
    softshade_info *const info = softshade_of(window);
    if (!info || count <= 0) return 0;
    const std::ptrdiff_t vertex_count = har_total(&vertices);
    auto *const *const chunks = reinterpret_cast<block_vertex *const *>(vertices);
    const std::ptrdiff_t chunk_length = vertex_count ? xar_count_func(&vertices[0]) : 1;
    shader shading(window, *info, two_sided);
    shading.reserve(static_cast<int>(vertex_count));
    for (const triangle_record &triangle : std::span(triangles, count)) {
        const block_vertex *corners[3];
        const auto is_there = [&](int number) { return number >= 0 && number < vertex_count; };
        if (!std::ranges::all_of(triangle.vertices, is_there)) continue;
        std::ranges::transform(triangle.vertices, corners,
                               [&](int number) { return &chunks[number / chunk_length][number % chunk_length]; });
        shading.draw(corners, triangle.vertices, triangle.edge_colors, info->facet_normals ? triangle.normal : nullptr);
    }
    return 0;
}

int softshade_write_strip(graph_window *window, int count, strip_vertex **vertices, int *) {
    softshade_info *const info = softshade_of(window);
    if (!info) return count;
    constexpr int no_edges[] = {edge_color::none, edge_color::none, edge_color::none};
    const strip_vertex *const strip = *vertices;
    shader shading(window, *info, false);
    shading.reserve(count);
    for (int i = 2; i < count; ++i) {
        const bool is_odd = i % 2;
        const int numbers[] = {i - 2, is_odd ? i - 1 : i, is_odd ? i : i - 1};
        const strip_vertex *const corners[] = {&strip[numbers[0]], &strip[numbers[1]], &strip[numbers[2]]};
        shading.draw(corners, numbers, no_edges, nullptr);
    }
    return count;
}

int softshade_write_strip_edge(graph_window *window, int count, const strip_vertex *vertices, const int *colours) {
    const softshade_info *const info = softshade_of(window);
    if (!info || !shading_target().bitmap) return 0;
    const float_matrix to_pixels(shading_view().vertices);
    each_strip_edge(count, [&](int from, int to) {
        const int color = *colours++;
        if (color == edge_color::none) return;
        set_raster_color(color == edge_color::brightest ? info->front.base + info->front.length : color);
        put_edge(window, to_pixels.move(vertices[from].position), to_pixels.move(vertices[to].position));
    });
    return 0;
}

// Materials.

int softshade_set_cur_material(graph_window *window, const int *pair) {
    softshade_info *const info = softshade_of(window);
    if (!info) return 0;
    info->material = pair[0];
    if (pair[0] < 0 || pair[0] >= most_materials) {
        if (!user_run_mode()) kov_printf("Softshade material index larger than current array.\n");
        return 0;
    }
    color *material = nullptr;
    info->front = ramp_of(pair[0], &material);
    info->back = ramp_of(pair[1], nullptr);
    double transparency = info->transparency && material ? material->transparency : 0;
    if (info->specular_light && material) {
        info->ambient = material->ambient;
        info->diffuse = material->diffuse;
        info->specular = material->specular;
        info->exponent_factor = material->shininess;
    }
    if (info->transparency_override >= 0) transparency = info->transparency_override;
    const int level = std::clamp(static_cast<int>(transparency * 17), 0, 16);
    shading_target().pattern = level ? screens[level] : nullptr;
    return 0;
}

int softshade_define_mat_entry(graph_window *, int, int, const color *, int material) {
    if (material < most_materials) return 1;
    if (!user_run_mode()) crash();
    return 0;
}

int softshade_set_trans_override(graph_window *window, double value) {
    softshade_info *const info = softshade_of(window);
    if (!info) return 0;
    if (value <= 1) info->transparency_override = value < 0 ? -1 : static_cast<float>(value);
    return 1;
}

int softshade_color_ramp_data(graph_window *, int start, int first_length, int length, int *count) {
    constexpr int picture_colors = 256;
    *count = length > 0 ? (picture_colors - start - first_length) / length + 1 : -1;
    if (*count < 1) *count = -1;
    return 0;
}

int softshade_shade_color_process(graph_window *window, int on) {
    return store(&softshade_info::vertex_colors, window, on);
}
int softshade_shade_facet_process(graph_window *window, int on) {
    return store(&softshade_info::facet_normals, window, on);
}
int softshade_shade_2sided_process(graph_window *window, int on) {
    return store(&softshade_info::two_sided, window, on);
}

// Lights.

int softshade_define_light_entry(graph_window *window, const light_entry *light, int index, int mode) {
    constexpr int refused = -1, intensity_alone = 1;
    softshade_info *const info = softshade_of(window);
    if (!info || index < 0 || index >= softshade_light_count) return refused;
    softshade_light &entry = info->lights[index];
    if (light->kind == light_ambient) {
        entry = {.kind = light_ambient, .on = 1, .intensity = light->red, .place = {}};
        return 0;
    }
    if (!light->on) return entry.on = 0;
    entry.intensity = light->red;
    if (mode == intensity_alone) return 0;
    constexpr double degree = std::numbers::pi / 180;
    const double a = light->angles[0] * degree, b = light->angles[1] * degree;
    const double direction[] = {std::sin(a), std::sin(b) * std::cos(a), std::cos(b) * std::cos(a)};
    entry.kind = light->kind;
    entry.on = 1;
    std::copy_n(direction, 3, entry.place);
    if (light->kind != light_point) return 0;
    const double radius = get_hard_outline_radius(), nearness = light->position_factor;
    const double distance = (1 - nearness) * 1.2 * radius + nearness * 11 * radius;
    vector center;
    get_hard_outline_center(center);
    for (int axis = 0; axis < 3; ++axis)
        entry.place[axis] = center[axis] + distance * direction[axis];
    return 0;
}

// What it can do.

int softshade_has_clip_plane(graph_window *) {
    return get_run_mode() == full_software_shading;
}
int softshade_has_color_dynamics(graph_window *window) {
    const softshade_info *const info = softshade_of(window);
    return info ? info->specular_light : 0;
}
int softshade_has_mono_lights(graph_window *) {
    return 1;
}
int softshade_show_lights() {
    return 0;
}
int softshade_has_directional_light() {
    return 1;
}
int softshade_has_point_light() {
    return 1;
}
int softshade_has_spot_light() {
    return 0;
}
int softshade_number_lights() {
    return softshade_light_count;
}
int softshade_has_light_dynamics(graph_window *) {
    return 1;
}

void softshade_init_info(softshade_info **info) {
    delete *info;
    *info = new softshade_info;
    (*info)->transparency = (*info)->specular_light = get_run_mode() == full_software_shading;
}
void softshade_delete_info(softshade_info **info) {
    delete *info;
    *info = nullptr;
}
