// Four numbers that the processor works on at once.
#pragma once
#include <array>

using lanes = float __attribute__((vector_size(16)));
using int_lanes = int __attribute__((vector_size(16)));

inline lanes to_lanes(float value) {
    return lanes{value, value, value, value};
}

// How vectors change under a matrix; each of its rows is a number's share in the result.
inline lanes turned(const float v[3], const lanes rows[3]) {
    return to_lanes(v[0]) * rows[0] + to_lanes(v[1]) * rows[1] + to_lanes(v[2]) * rows[2];
}

// What stands in the same place of each of them comes together.
inline std::array<lanes, 4> transposed(const lanes &a, const lanes &b, const lanes &c, const lanes &d) {
    const lanes ab = __builtin_shufflevector(a, b, 0, 4, 1, 5), cd = __builtin_shufflevector(c, d, 0, 4, 1, 5),
                ab_behind = __builtin_shufflevector(a, b, 2, 6, 3, 7),
                cd_behind = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    return {__builtin_shufflevector(ab, cd, 0, 1, 4, 5), __builtin_shufflevector(ab, cd, 2, 3, 6, 7),
            __builtin_shufflevector(ab_behind, cd_behind, 0, 1, 4, 5),
            __builtin_shufflevector(ab_behind, cd_behind, 2, 3, 6, 7)};
}
