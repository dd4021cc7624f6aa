// Where a parameter lies among the knots of a curve.
#pragma once

// How many of n values, which stand in ascending order, come before a place. Nobody can guess which half of the values
// it is in, so the processor isn't asked to: the halves are chosen by arithmetic.
template <class IsBefore> int count_before(const double *values, int n, IsBefore is_before) {
    const double *low = values;
    while (n > 1) {
        const int half = n / 2;
        low += half * is_before(low[half - 1]);
        n -= half;
    }
    return static_cast<int>(low - values) + (n == 1 && is_before(*low));
}

inline int count_up_to(double t, const double *values, int n) {
    return count_before(values, n, [t](double value) { return value <= t; });
}
inline int count_below(double t, const double *values, int n) {
    return count_before(values, n, [t](double value) { return value < t; });
}
