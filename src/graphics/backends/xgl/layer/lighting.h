// The colours of surfaces: materials under lights, and how all colours fade with the distance.
#pragma once
#include "graphics/backends/xgl/layer/frame_buffer.h"

#include <cmath>
#include <span>

lanes color_lanes(const xgl_context &context, const xgl_color &color); // as frame buffers have them; the depth is 0

// Between the two planes, colours turn into that of the cue.
class depth_cue {
public:
    explicit depth_cue(const xgl_context &context);

    bool is_on() const { return on; }
    float share_at(float device_z) const;
    xgl_color faded(const xgl_color &color, float share) const; // RGB
    lanes faded(const lanes &value, float share) const;

private:
    bool on;
    xgl_color color;
    float near_z, far_z, near_share, far_share;
};

struct space_vector {
    float x, y, z;
    float rest = 0; // it has the size of lanes

    space_vector operator-(const space_vector &other) const { return {x - other.x, y - other.y, z - other.z}; }
    space_vector operator-() const { return {-x, -y, -z}; }
    float operator*(const space_vector &other) const { return x * other.x + y * other.y + z * other.z; }
    space_vector unit() const {
        const float length = std::sqrt(*this * *this), part = 1 / length;
        return length > 1e-20F ? space_vector{x * part, y * part, z * part} : space_vector{0, 0, 1};
    }
};

struct four_vectors {
    lanes x, y, z;

    static four_vectors all(const space_vector &v) { return {to_lanes(v.x), to_lanes(v.y), to_lanes(v.z)}; }
    four_vectors operator-(const four_vectors &other) const { return {x - other.x, y - other.y, z - other.z}; }
    four_vectors operator-() const { return {-x, -y, -z}; }
    lanes operator*(const four_vectors &other) const { return x * other.x + y * other.y + z * other.z; }
    four_vectors unit() const;
};

// What holds for all surfaces until an attribute changes.
class surface_shader {
public:
    surface_shader() = default;
    explicit surface_shader(const xgl_context &context);

    struct face {
        lanes color, ambient; // the second with the light that comes from everywhere
        float diffuse, specular, power;
        lanes specular_color;
        float transparency;
        int lighting;
        bool has_own_colors;
        xgl_ramp ramp;     // of indexed colours
        float least_shine; // below, no highlight can be seen
    };
    const face &face_of(bool is_front) const { return faces[!is_front && is_two_sided]; }
    bool drops(bool is_front) const { return drops_back && !is_front; }

    // Into the space of the lights, normals as long as they come.
    space_vector turn(const float normal[3]) const { return std::bit_cast<space_vector>(turned(normal, normals)); }
    space_vector move(const float position[3]) const {
        return std::bit_cast<space_vector>(turned(position, model) + model[3]);
    }

    // Positive when a turned normal points to the eye, which is at the origin with perspective; else it looks along z.
    float facing(const space_vector &normal, const float position[3]) const {
        return is_perspective ? -(normal * move(position)) : normal.z;
    }

    // Up to four points at once, in place of their colours. Normals are turned; those of back faces get mirrored.
    struct point {
        lanes color;
        const space_vector *normal;
        const float *position;
    };
    void light(const face &material, bool is_front, std::span<point> points) const;

private:
    struct source {
        int kind;
        lanes color;
        float brightness;                 // with indexed colours
        space_vector direction, position; // the direction leads to the light
        float attenuation[2], cosine, exponent;
    };

    void add_light(const xgl_object &light, bool has_rgb);
    static lanes reaching(const source &light, const four_vectors &places, four_vectors *towards);
    lanes reflected(const face &material, const lanes &color, const lanes &diffuse, const lanes &specular) const;

    face faces[2]{};
    bool drops_back = false, is_two_sided = false, has_rgb = false, has_places = false, is_perspective = false;
    lanes model[4]{}, normals[3]{};
    lanes everywhere{}; // of ambient lights
    std::vector<source> lights;
};
