#include "graphics/device_path.h"

#include <cstring>

namespace {

using four_numbers = float __attribute__((vector_size(16)));
using two_numbers = double __attribute__((vector_size(16)));

// What device_box keeps of one axis, for four numbers at a time that needn't be of the same one.
struct four_ranges {
    four_numbers least, most, no_number = {};

    explicit four_ranges(float empty_side) : least(four_numbers{} + empty_side), most(four_numbers{} - empty_side) {}
    void add(const float *numbers) {
        four_numbers next;
        std::memcpy(&next, numbers, sizeof next);
        least = next < least ? next : least;
        most = next > most ? next : most;
        no_number += next - next;
    }
};

struct point_pair {
    two_numbers x, y, z;

    point_pair(const float *a, const float *b) : x{a[0], b[0]}, y{a[1], b[1]}, z{a[2], b[2]} {}
};

// A column of a matrix, which makes one coordinate of two points at a time.
struct column {
    two_numbers x, y, z, origin;

    explicit column(const double *m) : x{m[0], m[0]}, y{m[4], m[4]}, z{m[8], m[8]}, origin{m[12], m[12]} {}
    void map(const point_pair &pair, float *a, float *b) const {
        const two_numbers mapped = pair.x * x + pair.y * y + pair.z * z + origin;
        *a = static_cast<float>(mapped[0]);
        *b = static_cast<float>(mapped[1]);
    }
};

} // namespace

// Four points are twelve numbers, each of which belongs to the same axis as the one twelve places behind it.
void device_box::add(const float_point *points, int count) {
    four_ranges first(empty_side), second(empty_side), third(empty_side);
    int i = 0;
    for (; i + 4 <= count; i += 4) {
        first.add(points[i]);
        second.add(points[i] + 4);
        third.add(points[i] + 8);
    }
    if (i > 0) {
        const four_numbers sides_of_four[] = {first.least, second.least, third.least,
                                              first.most,  second.most,  third.most};
        float_point corners[8];
        std::memcpy(corners, sides_of_four, sizeof corners);
        for (const float_point &corner : corners)
            add(corner);
        const four_numbers all = first.no_number + second.no_number + third.no_number;
        no_number += all[0] + all[1] + all[2] + all[3];
    }
    for (; i < count; ++i)
        add(points[i]);
}

void map_points(const double *matrix, const float_point *points, int count, int step, float_point *out, division rule) {
    int i = 0;
    if (matrix[3] == 0 && matrix[7] == 0 && matrix[11] == 0) { // no perspective
        const column to_x(matrix), to_y(matrix + 1), to_z(matrix + 2);
        for (; i + 2 <= count; i += 2) {
            const point_pair pair(points[i * step], points[(i + 1) * step]);
            to_x.map(pair, &out[i][0], &out[i + 1][0]);
            to_y.map(pair, &out[i][1], &out[i + 1][1]);
            to_z.map(pair, &out[i][2], &out[i + 1][2]);
        }
    }
    for (; i < count; ++i)
        map_point(matrix, points[i * step], out[i], rule);
}
