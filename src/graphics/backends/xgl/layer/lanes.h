// Four numbers that the processor works on at once.
#pragma once
#include <cstdint>

using lanes = float __attribute__((vector_size(16)));
using int_lanes = int __attribute__((vector_size(16)));

inline lanes to_lanes(float value) {
    return lanes{value, value, value, value};
}

// How vectors change under a matrix; each of its rows is a number's share in the result.
inline lanes turned(const float v[3], const lanes rows[3]) {
    return to_lanes(v[0]) * rows[0] + to_lanes(v[1]) * rows[1] + to_lanes(v[2]) * rows[2];
}
