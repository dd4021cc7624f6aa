#include "math/scalars.h"

#include "base/diagnostics.h"
#include "math/vectors.h"

#include <algorithm>
#include <limits>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;
constexpr double equal_tolerance = 1e-12;
constexpr double domain_slack = 1e-13;

bool counts_as_zero(double x) {
    return std::abs(x) <= 1e-30;
}

int to_int(double x) {
    constexpr double low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
    return std::isnan(x) ? 0 : static_cast<int>(std::clamp(x, low, high));
}

// Not floor(x + 0.5), which rounds up the number just below a half.
double nearest(double x) {
    double below = std::floor(x);
    return x - below >= 0.5 ? below + 1 : below;
}

} // namespace

int floating_equal(double a, double b) {
    return float_equal_eps(a, b, equal_tolerance);
}

int float_equal_eps(double a, double b, double eps) {
    if (counts_as_zero(a) || counts_as_zero(b)) return counts_as_zero(a) && counts_as_zero(b);
    return a == b || (std::isfinite(a) && std::abs(a - b) <= std::abs(a) * eps);
}

int floating_within_range(double x, double low, double high) {
    return (low < x && x < high) || floating_equal(x, low) || floating_equal(x, high);
}

int is_whole(double x) {
    double whole = nearest(x);
    return std::abs(x - whole) < equal_tolerance * std::max(1.0, std::abs(whole));
}

int iceil(double x) {
    return to_int(std::ceil(x));
}

double ceil2(double x) {
    return iceil(x);
}

int i_nearest(double x) {
    return to_int(nearest(x));
}

int mr_double_to_int(double x) {
    return to_int(std::clamp(x, -1234567890.0, 1234567890.0));
}

double ipower(double x, int n) {
    double base = n < 0 ? 1 / x : x, result = 1;
    for (unsigned exponent = n < 0 ? -static_cast<unsigned>(n) : n; exponent > 0; exponent /= 2) {
        if (exponent % 2 == 1) result *= base;
        base *= base;
    }
    return result;
}

double binomial_coeff(int n, int k) {
    if (k < 0 || n < k) return 0;
    double result = 1;
    int smaller = std::min(k, n - k);
    for (int i = 1; i <= smaller; ++i) // each result is n - smaller + i over i, a whole number
        result = result * (n - smaller + i) / i;
    return result;
}

double divide_eps(double a, double b) {
    constexpr double huge = 1e9;
    return b == 0 || b <= a / huge ? huge : a / b;
}

int make_nonzero(double *v, double eps) {
    if (!(std::abs(*v) < std::abs(eps))) return 0;
    *v = eps;
    return 1;
}

double qel_acos(double x) {
    bool just_outside = std::abs(x) > 1 && std::abs(x) < 1 + domain_slack;
    return std::acos(just_outside ? std::copysign(1, x) : x);
}

double qel_sqrt(double x) {
    return x < 0 && x > -domain_slack ? 0 : std::sqrt(x);
}

namespace {

// Whether the period is one. A negative one is reported once.
bool check_period(double period) {
    static bool reported = false;
    if (period == 0) dbg_err_syserr("adjust_mod_period", "zero period");
    if (period < 0 && !reported) {
        dbg_print_info("adjust_mod_period", "negative peroid (future msgs suppressed.)");
        reported = true;
    }
    return period > 0 && std::isfinite(period);
}

// Values that are far off hint at trouble elsewhere.
void report_far_value(double periods) {
    static bool reported = false;
    if (reported || std::abs(periods + 0.5) <= 81) return;
    dbg_err_syserr("adjust_mod_period", "%g is too many iterations (future msgs suppressed)",
                   std::abs(std::floor(periods)));
    reported = true;
}

} // namespace

void adjust_mod_period(double reference, double *v, double period) {
    double low = reference - period / 2, high = low + period;
    if (!check_period(period) || !std::isfinite(*v)) return;
    if (!(low < high) || (*v >= low && *v < high)) return; // too far out for a window, or in it
    report_far_value((*v - reference) / period);
    // Both steps are exact or rounded once, however far the value is off.
    double shifted = std::fmod(*v, period);
    shifted = std::fma(-std::floor((shifted - low) / period), period, shifted);
    if (shifted < low) shifted += period;
    *v = shifted < high ? shifted : std::max(shifted - period, low);
}

void adjust_angle(double reference, double *angle) {
    adjust_mod_period(reference, angle, 2 * pi);
}

double range_0_360(double a) {
    double angle = std::fmod(a, 2 * pi);
    if (angle < 0) angle += 2 * pi;
    return angle >= 2 * pi ? 0 : angle + 0.0; // + 0.0 makes a negative zero positive
}

double deg_to_rad(double a) {
    return a * (pi / 180);
}

double rad_to_deg(double a) {
    return a * (180 / pi);
}

double grad_to_rad(double a) {
    return a * (pi / 200);
}

double rad_to_grad(double a) {
    return a * (200 / pi);
}

int vec_to_angle(const double *v, double *angle) {
    *angle = 0;
    if (std::isnan(v[0]) || std::isnan(v[1])) return math_out_of_range;
    if (std::abs(v[0]) < 1e-9 && std::abs(v[1]) < 1e-9) return math_out_of_range;
    *angle = range_0_360(std::atan2(v[1], v[0]));
    return math_success;
}

double ang2vect(const vector axis, const vector a, const vector b) {
    vector normal;
    cross(a, b, normal);
    return range_0_360(std::atan2(vector_length(normal) * sign(dot(axis, normal)), dot(a, b)));
}

int get_ang_b(double a, double b, double c, double *angle) {
    if (!(c >= 0 && c <= pi) || a == 0 || b == 0 || std::isnan(a + b)) return math_out_of_range;
    // Seen from the corner between a and the third side, the far corner lies b sin c across the side a and a - b cos c
    // along it.
    if (c == 0)
        *angle = a < b ? pi : a == b ? pi / 2 : 0;
    else if (c == pi)
        *angle = 0;
    else
        *angle = std::atan2(b * std::sin(c), a - b * std::cos(c));
    return math_success;
}

int same_angle(const vector a, const vector b, const vector c, const vector d) {
    int parallel1 = isvecpar(a, b), parallel2 = isvecpar(c, d);
    if (parallel1 || parallel2) return parallel1 * parallel2;
    vector axis1, axis2;
    cross(a, b, axis1);
    cross(c, d, axis2);
    double angle1 = ang2vect(axis1, a, b), angle2 = ang2vect(axis2, c, d);
    if (std::abs(angle1 - angle2) < math_angle_tolerance) return 1;
    return pi - (angle1 + angle2) < math_angle_tolerance ? -1 : 0;
}

void euler_angles(const orient m, double angles[3]) {
    if (!angles) return;
    // Near a right angle about y, the turns about x and z are one and the same.
    constexpr double gimbal_lock = pi / 2 - 0.0008;
    double x = 0, y = std::asin(std::clamp(m[2], -1.0, 1.0)), z;
    if (std::abs(y) < gimbal_lock) {
        x = std::atan2(-m[5], m[8]);
        z = std::atan2(-m[1], m[0]);
    } else {
        z = std::atan2(m[3], m[4]);
    }
    put_3d_vector(x, y, z, angles);
}
