// The way of points to the pixels, and what cuts it short.
#pragma once
#include "graphics/backends/xgl/layer/lanes.h"
#include "graphics/backends/xgl/layer/objects.h"

#include <bit>
#include <vector>

xgl_matrix xgl_product(const xgl_matrix &first, const xgl_matrix &second);

// In pixels with y down, the smaller z nearer. Without perspective, w is 1.
struct device_point {
    float x, y, z, w;
};
constexpr float least_w = 1e-6F; // of points in front of the eye

// A corner of an area on the way to the pixels, with its colour.
struct area_corner {
    device_point place;
    lanes value;
};

struct pixel_area {
    int left, top, right, bottom; // the last two are outside

    bool is_empty() const { return left >= right || top >= bottom; }
    bool operator==(const pixel_area &) const = default;
};

struct xgl_pipeline {
    lanes to_device[4]; // rows that lead to x, y, z and w
    lanes model[4];
    bool is_perspective = false;

    // What is drawn at all.
    pixel_area area{};
    float nearest = 0, farthest = 0;
    bool clips_depth = false;

    xgl_pipeline() = default;
    explicit xgl_pipeline(const xgl_context &context);

    device_point map(const float p[3]) const { // before the division by w
        return std::bit_cast<device_point>(turned(p, to_device) + to_device[3]);
    }
    bool is_seen(const device_point &p) const { // of a divided point
        return p.x >= static_cast<float>(area.left) && p.x < static_cast<float>(area.right) &&
               p.y >= static_cast<float>(area.top) && p.y < static_cast<float>(area.bottom) &&
               (!clips_depth || (p.z >= nearest && p.z <= farthest));
    }

    // The part of a line that is seen, with divided ends; false when there is none.
    bool clip(device_point *from, device_point *to) const {
        return (!is_perspective && is_seen(*from) && is_seen(*to)) || cut_line(from, to);
    }

    // The same for areas, which keep as many pixels more around what is drawn. Their corners aren't divided yet.
    void clip(std::vector<area_corner> *corners, float margin) const;
    bool is_in_front(const device_point &p) const { // of the eye and the near plane
        return p.w >= least_w && p.z >= nearest * p.w;
    }

    float device_z(double z) const { return static_cast<float>(z * z_scale + z_shift); } // of a z in the VDC window

private:
    bool cut_line(device_point *from, device_point *to) const;
    template <class Cut> bool cut_at_limits(float margin, Cut cut) const;

    double z_scale = 0, z_shift = 0;
};

inline device_point divided(const device_point &p) {
    return {p.x / p.w, p.y / p.w, p.z / p.w, 1};
}

// On the line between two points: the first at 0, the second at 1.
inline device_point between(const device_point &from, const device_point &to, float part) {
    return {from.x + part * (to.x - from.x), from.y + part * (to.y - from.y), from.z + part * (to.z - from.z),
            from.w + part * (to.w - from.w)};
}
