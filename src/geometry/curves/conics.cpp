// A conic lies in the xy plane of its system, whose axes are x and y here:
//
//     ellipse    a cos u x + b sin u y
//     parabola   u x + a u^2 y
//     hyperbola  a / cos u x + b tan u y
//
// A point at t has the parameter u = start + t (end - start). Whatever moves a conic keeps every point at its t.
#include "geometry/curves/conics.h"
#include "base/diagnostics.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/sampling.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "math/outlines.h"
#include "math/transforms.h"

#include <algorithm>

namespace {

constexpr double whole_turn = 2 * std::numbers::pi;

// The coordinates along the axes, and their derivatives by u.
struct shape_point {
    // Derivatives here are taken by u, while callers think in t: eval_conic_entity multiplies the
    // first ones by end - start and the second ones by its square.
    double x, y, first_x, first_y, second_x, second_y;
};

shape_point eval_shape(const conic *curve, double u) {
    const double a = curve->a, b = curve->b, c = std::cos(u), s = std::sin(u);
    switch (base_type_of(curve->type)) {
    case ent_ellipse:
        return {a * c, b * s, -a * s, b * c, -a * c, -b * s};
    case ent_parabola:
        return {u, a * u * u, 1, 2 * a * u, 0, 2 * a};
    case ent_hyperbola: {
        if (c == 0) dbg_err_syserr("eval_hyperbola", "domain error");
        // The hyperbola is built from secant and tangent, whose derivatives are secant * tangent
        // and secant squared. Both grow without limit as u nears a quarter turn, so start and end
        // have to stay between -pi/2 and pi/2 for one branch.
        const double secant = c == 0 ? 0 : 1 / c, tangent = s * secant;
        return {a * secant,
                b * tangent,
                a * secant * tangent,
                b * secant * secant,
                a * secant * (secant * secant + tangent * tangent),
                2 * b * secant * secant * tangent};
    }
    default:
        dbg_err_crash("eval_conic_entity", "invalid entity");
        return {};
    }
}

void get_axes(const conic *curve, vector x, vector y) {
    get_vectors(curve->system, x, y, nullptr, nullptr);
}

// z is derived again from x and y, so that the system stays right-handed even when a transform has
// mirrored the axes.
void put_axes(conic *curve, const vector x, const vector y) {
    vector z;
    cross(x, y, z);
    put_vectors(curve->system, x, y, z, nullptr);
}

// An ellipse whose axes were turned against each other has another pair of axes, which are perpendicular again: those
// at the parameters u0 and u0 + a quarter turn. Of the four ways to call them, u0 within an eighth turn changes least.
int make_ellipse_axes_perpendicular(conic *ellipse, vector x, vector y) {
    // p and q are the half axes as vectors, no longer perpendicular: the curve is p cos u + q sin
    // u. Its distance from the centre is largest or smallest where tan 2u = 2 p.q / (p.p - q.q),
    // and there the tangent is perpendicular to the radius.
    vector p, q, major, minor;
    scvec(ellipse->a, x, p);
    scvec(ellipse->b, y, q);
    const double mixed = 2 * dot(p, q), difference = dot(p, p) - dot(q, q);
    // Changing both signs keeps the quotient but makes the second argument of atan2 positive or
    // zero, so half the angle lies within an eighth turn. With p = (1, 0) and q = (1, 1), mixed is
    // 2 and difference -1; u0 becomes atan2(-2, 1) / 2 = -0.554, and the half axes are 0.618 and
    // 1.618 long. So major isn't necessarily the longer one.
    const double sense = difference < 0 ? -1 : 1;
    // For a circle both numbers are mere rounding errors, and atan2 would make an arbitrary turn
    // of them. The threshold leaves such axes where they are.
    const double u0 =
        std::fabs(mixed) > 1e-15 * (dot(p, p) + dot(q, q)) ? std::atan2(sense * mixed, sense * difference) / 2 : 0;
    lincom(std::cos(u0), p, std::sin(u0), q, major);
    lincom(-std::sin(u0), p, std::cos(u0), q, minor);
    const double a = vector_length(major), b = vector_length(minor);
    if (normalize_vector(major, x) || normalize_vector(minor, y)) return ent_degenerate;
    ellipse->a = a;
    ellipse->b = b;
    // The point at the old u has the parameter u - u0 on the new axes. Both ends shift alike,
    // which keeps every point at its t.
    ellipse->start -= u0;
    ellipse->end -= u0;
    return ent_ok;
}

// The tangent of a parabola is perpendicular to its axis at one point alone, which becomes its new origin.
int make_parabola_axes_perpendicular(conic *curve, vector x, vector y) {
    const double y_length = vector_length(y);
    if (!(y_length > math_zero_length) || curve->a == 0) return ent_degenerate;
    // The tangent is x + 2 a u y, and its product with y vanishes at this u. With x = (1, 1), y =
    // (0, 1) and a = 1 the vertex is at u = -0.5, the new origin (-0.5, -0.25) and the new x (1,
    // 0).
    const double vertex = -dot(x, y) / (2 * curve->a * y_length * y_length);
    vector origin;
    // The origin needs the old x, so it is computed before the next statement replaces x by the
    // tangent at the vertex.
    lincom(vertex, x, curve->a * vertex * vertex, y, origin);
    move_point(x, 2 * curve->a * vertex, y, x);
    const double x_length = vector_length(x);
    if (normalize_vector(x, x)) return ent_degenerate;
    normalize_vector(y, y);
    vadd(curve->system + 9, origin, curve->system + 9);
    // With unit axes the parameter is (u - vertex) * x_length, which is a length along x. Its
    // square brings in x_length squared, by which the factor a must be divided.
    curve->a *= y_length / (x_length * x_length);
    curve->start = (curve->start - vertex) * x_length;
    curve->end = (curve->end - vertex) * x_length;
    return ent_ok;
}

// A hyperbola keeps the directions of its axes: no other pair would leave its points at their parameters.
int make_hyperbola_axes_unit(conic *curve, vector x, vector y) {
    vector normal;
    // Parallel or vanishing axes would flatten the curve to a line, so they are refused before a
    // and b are touched.
    if (cross_unit(x, y, normal, nullptr)) return ent_degenerate;
    // The lengths go into a and b first; once the axes are unit vectors, the scale would be lost.
    curve->a *= vector_length(x);
    curve->b *= vector_length(y);
    normalize_vector(x, x);
    normalize_vector(y, y);
    return ent_ok;
}

// The parameters u where a coordinate of the curve is largest or smallest, without regard to its ends. Returns their
// number.
int find_extremes(const conic *curve, int coordinate, double u[2]) {
    vector x, y;
    get_axes(curve, x, y);
    const double along_x = x[coordinate], along_y = y[coordinate];
    switch (base_type_of(curve->type)) {
    case ent_ellipse:
        // The coordinate is a along_x cos u + b along_y sin u, which has its extremes at this
        // angle and half a turn further. They may lie outside start and end; the caller has to
        // move them by whole turns and sort them out.
        u[0] = std::atan2(curve->b * along_y, curve->a * along_x);
        u[1] = u[0] + std::numbers::pi;
        return 2;
    case ent_parabola:
        if (std::fabs(curve->a * along_y) < 1e-30) return 0;
        u[0] = -along_x / (2 * curve->a * along_y);
        return 1;
    default: {
        // The derivative of p / cos u + q tan u is zero where sin u = -q / p, which needs |q|
        // below |p|. For p = 2 and q = 1, u is -0.524 and the coordinate there 1.732. Otherwise
        // the coordinate rises or falls all along the branch.
        const double p = curve->a * along_x, q = curve->b * along_y;
        if (!(std::fabs(q) < std::fabs(p))) return 0;
        u[0] = std::asin(-q / p);
        return 1;
    }
    }
}

double param_of(const conic *curve, double u) {
    // A curve with start equal to end gives an infinity or a NaN here; the callers sort it out by
    // isfinite or by comparisons that fail for a NaN.
    return (u - curve->start) / (curve->end - curve->start);
}

// The matrix of a rotation and a shift of the plane.
void plane_transform(double angle, double x, double y, matrix out) {
    const vector x_axis = {std::cos(angle), std::sin(angle), 0}, y_axis = {-x_axis[1], x_axis[0], 0},
                 z_axis = {0, 0, 1}, origin = {x, y, 0};
    put_vectors(out, x_axis, y_axis, z_axis, origin);
}

// A second-degree equation, and the system in which it holds.
struct conic_equation {
    // Both pointers lead to arrays of the caller. The const methods therefore do change the
    // equation and the system, and must change them together, or the equation would no longer
    // describe the curve.
    double *terms;  // of x^2, xy, y^2, x, y and 1
    double *system; // a matrix

    // Moves the system by a transform of the plane and rewrites the equation for it.
    void change_system(double angle, double shift_x, double shift_y) const {
        matrix m;
        plane_transform(angle, shift_x, shift_y, m);
        trfxtrf(system, m, system);
        // The old terms are copied, because each new one needs several of them. Old x is m[0] x +
        // m[1] y + ox in new coordinates, old y is m[3] x + m[4] y + oy; the lines below collect
        // the products.
        const double a = terms[0], b = terms[1], c = terms[2], d = terms[3], e = terms[4], f = terms[5];
        const double ox = m[9], oy = m[10];
        terms[0] = a * m[0] * m[0] + b * m[0] * m[3] + c * m[3] * m[3];
        terms[1] = 2 * a * m[0] * m[1] + b * (m[0] * m[4] + m[1] * m[3]) + 2 * c * m[3] * m[4];
        terms[2] = a * m[1] * m[1] + b * m[1] * m[4] + c * m[4] * m[4];
        terms[3] = 2 * a * m[0] * ox + b * (m[0] * oy + m[3] * ox) + 2 * c * m[3] * oy + d * m[0] + e * m[3];
        terms[4] = 2 * a * m[1] * ox + b * (m[4] * ox + m[1] * oy) + 2 * c * m[4] * oy + d * m[1] + e * m[4];
        terms[5] = a * ox * ox + b * ox * oy + c * oy * oy + d * ox + e * oy + f;
    }
    void turn(double angle) const { change_system(angle, 0, 0); }

    // Whether a term of the second degree counts beside the others: all terms may be multiplied by any number.
    bool has(int term) const {
        const double largest = std::max({std::fabs(terms[0]), std::fabs(terms[1]), std::fabs(terms[2])});
        return std::fabs(terms[term]) > 1e-9 * largest;
    }

    void turn_to_axes() const {
        // Turning by this angle removes the xy term. For xy - 1 = 0 it is atan2(1, 0) / 2, an
        // eighth turn, and the equation becomes x^2 / 2 - y^2 / 2 - 1 = 0.
        if (has(1)) turn(std::atan2(terms[1], terms[0] - terms[2]) / 2);
    }

    void move_to_center(int type) const {
        // Completing the squares gives the centre, which is right only without an xy term:
        // turn_to_axes has to come first.
        double x = has(0) ? -terms[3] / (2 * terms[0]) : 0, y = has(2) ? -terms[4] / (2 * terms[2]) : 0;
        if (type == ent_parabola) {
            // A parabola has one square alone, so the other coordinate follows from the demand
            // that the new origin lies on the curve. For x^2 - 2x - y + 3 = 0, x is 1 and y is 2,
            // which leaves x^2 - y = 0.
            if (has(0))
                y = -(terms[5] + 0.5 * x * terms[3]) / terms[4];
            else
                x = -(terms[5] + 0.5 * y * terms[4]) / terms[3];
        }
        change_system(0, x, y);
    }

    // The major axis of an ellipse, the axis of a parabola, and the axis that a hyperbola meets, get their places.
    void choose_axes(int type) const {
        constexpr double quarter = std::numbers::pi / 2;
        // The half axis along x is the root of -terms[5] / terms[0], so the larger factor belongs
        // to the shorter axis; a quarter turn exchanges them.
        if (type == ent_ellipse && std::fabs(terms[0]) > std::fabs(terms[2])) turn(quarter);
        if (type == ent_hyperbola && terms[5] * terms[0] > 0) turn(quarter);
        if (type != ent_parabola) return;
        // The aim is y = a x^2 with a positive a, for which terms 0 and 4 need opposite signs. A
        // half turn reverses y; if y is the squared coordinate, a quarter turn towards the open
        // side makes it x.
        if (has(0)) {
            if (terms[4] * terms[0] > 0) turn(2 * quarter);
        } else if (has(2)) {
            turn(terms[3] * terms[2] < 0 ? -quarter : quarter);
        }
    }
};

int set_ellipse_shape(const conic_equation &equation, const vector p, const vector q, conic *curve) {
    const double a = curve->a = std::sqrt(-equation.terms[5] / equation.terms[0]);
    const double b = curve->b = std::sqrt(-equation.terms[5] / equation.terms[2]);
    // Ends that nearly coincide mean the whole ellipse, not an empty arc. The tolerance grows with
    // the size: half axes 2 and 1 give 1.5e-6.
    const double tolerance = std::max(1e-9, 1e-6 * (a + b) / 2);
    curve->end = whole_turn;
    if (dist2_sqr(p, q) < tolerance * tolerance) return ent_ok;
    // x is a cos u and y is b sin u, so multiplying crosswise gives both arguments the same factor
    // a b. The end is counted on from the start, since atan2 jumps from pi to -pi.
    curve->start = std::atan2(a * p[1], b * p[0]);
    curve->end = curve->start + range_0_360(std::atan2(a * q[1], b * q[0]) - curve->start);
    return ent_ok;
}

int set_parabola_shape(const conic_equation &equation, const vector p, const vector q, conic *curve) {
    // What is left is terms[0] x^2 + terms[4] y = 0, and u is the x coordinate itself. The y
    // coordinates of the ends aren't looked at.
    curve->a = -equation.terms[0] / equation.terms[4];
    curve->start = p[0];
    curve->end = q[0];
    return ent_ok;
}

int set_hyperbola_shape(const conic_equation &equation, vector p, vector q, conic *curve) {
    if (std::fabs(p[1]) < math_zero_length || std::fabs(q[1]) < math_zero_length) return ent_impossible;
    if (p[0] < 0) { // the other branch
        // The parametrisation with u between -pi/2 and pi/2 covers the branch with positive x
        // alone. The half turn changes the system of the curve too, so p and q, which were
        // computed in the old one, change their signs with it.
        equation.turn(std::numbers::pi);
        for (double *end : {p, q})
            put_3d_vector(-end[0], -end[1], end[2], end);
    }
    const double *terms = equation.terms;
    // Both ends must lie on the same branch, and the signs must allow both roots below.
    if (q[0] <= 0 || terms[5] * terms[0] >= 0 || terms[5] * terms[2] <= 0) return ent_impossible;
    curve->a = std::sqrt(-terms[5] / terms[0]);
    curve->b = std::sqrt(terms[5] / terms[2]);
    curve->start = std::atan2(p[1], curve->b);
    curve->end = std::atan2(q[1], curve->b);
    return ent_ok;
}

int set_shape(const conic_equation &equation, conic *curve) {
    vector p, q;
    matrix inverse;
    // The ends are brought into the system of the equation, which must have its last place by now;
    // a later turn would have to be applied to p and q as well.
    if (invtranf(curve->system, inverse)) return ent_impossible;
    trfxpnt(inverse, curve->end1, p);
    trfxpnt(inverse, curve->end2, q);
    const int type = base_type_of(curve->type);
    if (type == ent_parabola) return set_parabola_shape(equation, p, q, curve);
    // These terms serve as divisors or under roots. The negated comparison refuses a NaN too. A
    // parabola has returned before, as it lacks one square and its constant term.
    for (const int term : {0, 2, 5})
        if (!(std::fabs(equation.terms[term]) >= 1e-18)) return ent_impossible;
    return type == ent_ellipse ? set_ellipse_shape(equation, p, q, curve) : set_hyperbola_shape(equation, p, q, curve);
}

} // namespace

int is_conic(const entity *e) {
    const int type = base_type(e);
    return type == ent_ellipse || type == ent_parabola || type == ent_hyperbola;
}

int is_ellipse(const entity *e) {
    return base_type(e) == ent_ellipse;
}

int is_full_ellipse(const entity *e) {
    return is_ellipse(e) && get_arc_angle(e) >= whole_turn - 1e-4;
}

void init_conic_struct(conic *curve, enttype type) {
    init_entity(curve, type);
}

// The plane is parallel to xy, so major_direction must be perpendicular to z for y to be a unit
// vector. Start, end and the end points are left to the caller.
void fill_ellipse(const vector center, const vector major_direction, double a, double b, conic *ellipse) {
    const vector z = {0, 0, 1};
    vector x, y;
    ellipse->a = a;
    ellipse->b = b;
    normalize_vector(major_direction, x);
    cross(z, x, y);
    put_vectors(ellipse->system, x, y, z, center);
}

int center_point_angle_ellipse(const vector center, const vector point, double tilt, double start, double end,
                               conic **ellipse) {
    vector direction;
    const double radius = vector_length(vsub3(point, center, direction));
    // Tested before an entity is made, so a null *ellipse stays null when the point falls on the
    // centre.
    if (!(radius > math_zero_length)) return ent_degenerate;
    if (!*ellipse) *ellipse = make_entity<conic>(ent_ellipse);
    if ((*ellipse)->type != ent_ellipse) {
        dbg_err_crash("center_point_angle_ellipse", "invalid entity");
        return ent_invalid;
    }
    conic *made = *ellipse;
    made->start = start;
    made->end = end;
    // A circle seen at a tilt keeps its radius along one axis and shrinks by the cosine along the
    // other: radius 2 at a tilt of pi / 3 gives b = 1.
    fill_ellipse(center, direction, radius, radius * std::cos(tilt), made);
    // The end points are computed last, since they depend on the system, the half axes, start and
    // end.
    eval_conic_entity(made, 0, made->end1, nullptr, nullptr);
    eval_conic_entity(made, 1, made->end2, nullptr, nullptr);
    return ent_ok;
}

// The x axis points to the first end, so the arc begins at u = 0 and its whole angle becomes the
// end. The type isn't set: the record must already be an ellipse.
void arc_z_to_ellipse(const arc_z *arc, conic *ellipse) {
    vector x, y;
    normalize_vector(vsub3(arc->end1, arc->center, x), x);
    cross(arc->z_axis, x, y);
    put_vectors(ellipse->system, x, y, arc->z_axis, arc->center);
    ellipse->a = ellipse->b = arc->radius;
    ellipse->start = 0;
    ellipse->end = arc->end_angle - arc->start_angle;
    copy_vector(arc->end1, ellipse->end1);
    copy_vector(arc->end2, ellipse->end2);
}

// Serves parabolas and hyperbolas as well, since normalize_ellipse chooses by type. The work is
// done on a copy, and a transform that flattens the curve leaves the original as it was.
int transform_3d_ellipse(const matrix transform, conic *curve) {
    conic moved = *curve;
    trfxpnt(transform, curve->end1, moved.end1);
    trfxpnt(transform, curve->end2, moved.end2);
    trfxtrf(transform, curve->system, moved.system);
    if (const int code = normalize_ellipse(&moved)) return code;
    *curve = moved;
    return ent_ok;
}

int prj_arc_z_to_xy_plane(const matrix transform, const arc_z *arc, conic *ellipse) {
    // When the projection fails, the ellipse keeps the arc as it was before the transform.
    arc_z_to_ellipse(arc, ellipse);
    return transform_3d_ellipse(transform, ellipse);
}

int normalize_ellipse(conic *curve) {
    conic changed = *curve;
    vector x, y;
    get_axes(curve, x, y);
    const int type = base_type_of(curve->type);
    const int code = type == ent_ellipse    ? make_ellipse_axes_perpendicular(&changed, x, y)
                     : type == ent_parabola ? make_parabola_axes_perpendicular(&changed, x, y)
                                            : make_hyperbola_axes_unit(&changed, x, y);
    if (code) return code;
    put_axes(&changed, x, y);
    *curve = changed;
    return ent_ok;
}

// The sign of one determinant tells the types apart, that of another whether there is a curve at all.
int conic_eqn_type(const double coefficients[6]) {
    // The mixed terms are halved to fill a symmetric 3 by 3 matrix; whole is its determinant, and
    // determinant that of its second-degree part.
    const double a = coefficients[0], b = coefficients[1] / 2, c = coefficients[2], d = coefficients[3] / 2,
                 e = coefficients[4] / 2, f = coefficients[5];
    const double determinant = a * c - b * b, zero = 1e-12 * (a * a + 4 * b * b + c * c);
    const double whole = a * (c * f - e * e) - b * (b * f - e * d) + d * (b * e - c * d);
    // x^2 + y^2 - 1 has whole = -1 and a + c = 2, a real ellipse; with + 1 instead the product is
    // positive, and no point fulfils the equation.
    if (determinant > zero) return whole * (a + c) < 0 ? ent_ellipse : -1;
    // The equation splits into lines, as x^2 - y^2 = 0 does.
    if (whole == 0) return -1;
    return determinant < -zero ? ent_hyperbola : ent_parabola;
}

// The coefficients are overwritten by those of the final system. After a failure past the type
// test, the curve is already initialised and partly filled.
int conic_eqn_to_entity(double coefficients[6], const vector end1, const vector end2, conic *curve) {
    const int type = is_finite_n(6, coefficients) ? conic_eqn_type(coefficients) : -1;
    if (type == -1) return ent_impossible;
    init_conic_struct(curve, type);
    copy_vector(end1, curve->end1);
    copy_vector(end2, curve->end2);

    const conic_equation equation = {coefficients, curve->system};
    // The order matters: the centre is found without an xy term, and the last turns go round the
    // new origin, so they don't move it again.
    equation.turn_to_axes();
    equation.move_to_center(type);
    equation.choose_axes(type);
    if (const int code = set_shape(equation, curve)) return code;
    if (!std::isfinite(curve->a + curve->b + curve->start + curve->end)) return ent_impossible;
    // The ends are exchanged together with the parameters, so each still belongs to its own, and
    // the flip keeps the direction from end1 to end2 as the caller gave it.
    if (type != ent_ellipse && curve->start > curve->end) {
        std::swap(curve->start, curve->end);
        std::swap(curve->end1, curve->end2);
        curve->flip = -1;
    }
    return ent_ok;
}

void eval_conic_entity(const conic *curve, double t, vector point, vector first, vector second) {
    const double range = curve->end - curve->start;
    const shape_point at = eval_shape(curve, curve->start + t * range);
    vector x, y;
    get_axes(curve, x, y);
    if (point) {
        lincom(at.x, x, at.y, y, point);
        vadd(point, curve->system + 9, point);
    }
    if (first) lincom(at.first_x * range, x, at.first_y * range, y, first);
    if (second) lincom(at.second_x * range * range, x, at.second_y * range * range, y, second);
}

int ellipse_ent_param(const conic *ellipse, const vector point, double *t) {
    vector x, y, from_center;
    get_axes(ellipse, x, y);
    vsub3(point, ellipse->system + 9, from_center);
    // This isn't the angle seen from the centre: with a = 2 and b = 1 the point (1.414, 0.707) is
    // seen at 0.464 but has u = 0.785.
    const double u = std::atan2(ellipse->a * dot(from_center, y), ellipse->b * dot(from_center, x));
    const double found = param_of(ellipse, angle_near_middle(u, ellipse->start, ellipse->end));
    *t = std::isfinite(found) ? turned_param(ellipse, found) : 0;
    return 0;
}

void conic_outline(const conic *curve, outline box) {
    const auto include = [&](double t, int start) {
        vector point;
        eval_conic_entity(curve, t, point, nullptr, nullptr);
        update_box(box, point, start);
    };
    include(0, 1);
    include(1, 0);
    const double vertex = param_of(curve, 0); // belongs to the box of a parabola or hyperbola, also beyond its ends
    if (!is_ellipse(curve) && std::isfinite(vertex)) include(vertex, 0);
    for (int coordinate = 0; coordinate < 3; ++coordinate) {
        double u[2];
        const int count = find_extremes(curve, coordinate, u);
        for (int i = 0; i < count; ++i) {
            // The angle is known up to whole turns, and the wrong one would miss the arc: from 3
            // to 5, an extreme at -2 counts as 4.283, which is t = 0.64.
            if (is_ellipse(curve)) u[i] = angle_near_middle(u[i], curve->start, curve->end);
            const double t = param_of(curve, u[i]);
            if (t > 0 && t < 1) include(t, 0);
        }
    }
}

// A conic is bent most where it meets its axes.
double conic_param_step(const conic *curve) {
    double least = 1 / math_zero_length;
    const auto consider = [&](double t) {
        // Places beyond the ends don't count, and the negated test also drops the NaN of a curve
        // without range.
        if (!(t >= 0 && t <= 1)) return;
        vector first, second;
        eval_conic_entity(curve, t, nullptr, first, second);
        least = std::min(least, crv_param_step(first, second));
    };
    consider(0);
    consider(1);
    if (!is_ellipse(curve)) {
        consider(param_of(curve, 0));
        return least;
    }
    for (int quarter = 0; quarter < 4; ++quarter)
        consider(param_of(curve, angle_near_middle(quarter * std::numbers::pi / 2, curve->start, curve->end)));
    return least;
}
