// Where a parameter lies among the knots of a curve.
#pragma once

// How many of n values, which stand in ascending order, come before a place. No jump depends on a value, since the
// processor would guess half of them wrong: of four parts of the values the right one is found by counting, and the
// last few are counted through.
template <class IsBefore> int count_before(const double *values, int n, IsBefore is_before) {
    const double *low = values;
    while (n > 8) {
        const int part = n / 4;
        const int passed = is_before(low[part - 1]) + is_before(low[2 * part - 1]) + is_before(low[3 * part - 1]);
        low += part * passed;
        n -= 3 * part;
    }
    int count = static_cast<int>(low - values);
    for (int i = 0; i < n; ++i)
        count += is_before(low[i]);
    return count;
}

inline int count_up_to(double t, const double *values, int n) {
    return count_before(values, n, [t](double value) { return value <= t; });
}
inline int count_below(double t, const double *values, int n) {
    return count_before(values, n, [t](double value) { return value < t; });
}
