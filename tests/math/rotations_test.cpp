#include "samples.h"
#include "support/captured_output.h"

#include "math/rotations.h"

#include <numbers>

using std::numbers::pi;
using ::testing::ElementsAre;

namespace {

const vector x_axis = {1, 0, 0}, y_axis = {0, 1, 0}, z_axis = {0, 0, 1};

} // namespace

TEST(Rotations, QuarterTurnAboutAnAxisOfAnyLength) {
    const vector axis = {0, 0, 2}, centre = {1, 0, 0}, p = {2, 0, 0};
    orient r;
    vector out;
    EXPECT_EQ(rotvect(axis, 1, 0, r), 0);
    EXPECT_THAT(r, ElementsAre(0, -1, 0, 1, 0, 0, 0, 0, 1));
    EXPECT_EQ(rot_pnt(centre, axis, pi / 2, p, out), 0);
    EXPECT_THAT(out, near({1, 1, 0}));
}

// Every form of the rotation about a line does the same to a point.
TEST(Rotations, FormsAgree) {
    samples random;
    for (int i = 0; i < 500; i++) {
        double ray[6];
        vector p, expected, out;
        matrix about_line, about_ray, system, turned, composed;
        random.fill(6, ray);
        random.fill(3, p);
        random.similarity(system, 2);
        const double angle = random.number(-7, 7);
        rot_pnt(ray, ray + 3, angle, p, expected);

        EXPECT_EQ(rotline(ray, ray + 3, std::sin(angle), std::cos(angle), about_line), 1);
        trfxpnt(about_line, p, out);
        EXPECT_THAT(out, near(expected, 1e-11));
        rayrotmat(ray, angle, about_ray);
        EXPECT_THAT(about_ray, near(about_line));
        rotate_lsys(system, ray, ray + 3, angle, turned);
        trfxtrf(about_line, system, composed);
        EXPECT_THAT(turned, near(composed, 1e-11));
    }
    matrix about_origin;
    EXPECT_EQ(rotline(nullptr, z_axis, 1, 0, about_origin), 1);
    EXPECT_THAT(about_origin, ElementsAre(0, -1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0));
}

TEST(Rotations, OfADrawing) {
    for (double angle : {0.0, 0.3, 0.3, -2.0, 0.0}) {
        vector x, y, z;
        matrix m;
        get_rotated_2d_sys(angle, x, y, z);
        EXPECT_THAT(x, ElementsAre(std::cos(angle), std::sin(angle), 0));
        EXPECT_THAT(y, ElementsAre(-std::sin(angle), std::cos(angle), 0));
        EXPECT_THAT(z, ElementsAre(0, 0, 1));
        rot2d_transf(angle, m);
        EXPECT_THAT(m, ElementsAre(x[0], y[0], 0, x[1], y[1], 0, 0, 0, 1, 0, 0, 0));
    }
}

TEST(Rotations, FromOneVectorToAnother) {
    samples random;
    for (int i = 0; i < 500; i++) {
        vector a, b, axis, turned;
        orient r;
        random.direction(a);
        random.direction(b);
        if (cross_unit(a, b, axis, nullptr) != 0) continue;
        scvec(i % 2 ? 3 : -3, axis, axis); // also against the sense of the turn
        vect_to_vect_matrix(a, b, axis, r);
        matrix_x_vector(r, a, turned);
        EXPECT_THAT(turned, near(b));
    }
    orient r;
    vect_to_vect_matrix(x_axis, x_axis, z_axis, r);
    EXPECT_THAT(r, ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1));
}

TEST(Rotations, AreTakenApart) {
    samples random;
    for (int i = 0; i < 1000; i++) {
        vector axis, found;
        orient r, back;
        random.direction(axis);
        const double angle = random.number(0.01, 2 * pi - 0.01), scale = random.number(0.1, 10);
        rotvect(axis, std::sin(angle), std::cos(angle), r);
        scale_orient(r, scale, r);
        double found_angle;
        ASSERT_EQ(decompose_rotation(r, found, &found_angle), 0);
        EXPECT_GT(found[2], -math_zero_length);
        rotvect(found, std::sin(found_angle), std::cos(found_angle), back);
        scale_orient(back, scale, back);
        EXPECT_THAT(back, near(r, 1e-10));
    }
    const orient mirror = {1, 0, 0, 0, 1, 0, 0, 0, -1};
    EXPECT_EQ(decompose_rotation(nullptr, nullptr, nullptr), math_singular);
    EXPECT_EQ(decompose_rotation(mirror, nullptr, nullptr), math_reflection);
}

TEST(Rotations, HaveAnAxisWhereverItPoints) {
    samples random;
    for (int i = 0; i < 3000; i++) {
        vector axis, found;
        orient r;
        random.direction(axis);
        axis[i % 3] *= i % 2 ? 1e-9 : 1e-5; // nearly level
        normalize_vector(axis, axis);
        const double angle = random.number(0.01, pi - 0.01);
        rotvect(axis, std::sin(angle), std::cos(angle), r);
        scale_orient(r, i % 5 ? 1000 : 0.001, r);
        double found_angle;
        ASSERT_EQ(decompose_rotation(r, found, &found_angle), 0);
        EXPECT_NEAR(std::abs(dot(axis, found)), 1, 1e-12);
        EXPECT_NEAR(std::cos(found_angle), std::cos(angle), 1e-9);
    }
}

// Turning the first system by the three angles, each about an axis as it stands by then, gives the second one.
TEST(SystemAngles, TurnOneSystemIntoTheOther) {
    const int orders[][3] = {{0, 1, 2}, {1, 2, 0}, {2, 0, 1}, {0, 2, 1}, {1, 0, 2}, {2, 1, 0}};
    samples random;
    for (int i = 0; i < 3000; i++) {
        const auto &order = orders[i % 6];
        matrix from, to;
        random.similarity(from);
        random.similarity(to);
        if (i % 4 == 0) { // the first and the last axis in one line
            vector axes[3], origin;
            get_vectors(from, axes[0], axes[1], axes[2], origin);
            copy_matrix(from, to);
            rotate_lsys(to, origin, axes[order[0]], random.number(-3, 3), to);
            get_vectors(to, axes[0], axes[1], axes[2], origin);
            rotate_lsys(to, origin, axes[order[1]], i % 8 ? pi / 2 : -pi / 2, to);
        }
        double angles[3];
        csys_to_csys_angle(from, to, order, angles);
        for (int k = 0; k < 3; k++) {
            vector axes[3], origin;
            get_vectors(from, axes[0], axes[1], axes[2], origin);
            rotate_lsys(from, origin, axes[order[k]], angles[k], from);
        }
        for (int k = 0; k < 9; k++)
            ASSERT_NEAR(from[k], to[k], 1e-9) << order[0] << order[1] << order[2];
    }
}

TEST(SystemAngles, OfEqualSystemsAreZero) {
    const int order[] = {0, 1, 2};
    double angles[3];
    csys_to_csys_angle(nullptr, nullptr, order, angles);
    EXPECT_THAT(angles, ElementsAre(0, 0, 0));
}

TEST(SystemAngles, SignFollowsTheAxis) {
    const vector down = {0, 0, -5};
    EXPECT_DOUBLE_EQ(signed_angle_about_axis(z_axis, x_axis, y_axis), pi / 2);
    EXPECT_DOUBLE_EQ(signed_angle_about_axis(down, x_axis, y_axis), -pi / 2);
    const vector slightly_left = {std::cos(1e-5), std::sin(1e-5), 0};
    EXPECT_NEAR(signed_angle_about_axis(down, x_axis, slightly_left), -1e-5, 1e-15);
}

TEST(Projections, KeepWhatTheyPromise) {
    samples random;
    for (int i = 0; i < 300; i++) {
        vector v, n, d, out, rest;
        random.direction(n);
        do
            random.fill(3, v);
        while (isvecpar(v, n) != 0);
        random.fill(3, d);
        project_onto_plane(v, n, out);
        EXPECT_NEAR(dot(out, n), 0, 1e-13);
        project_onto_vector(v, d, out);
        EXPECT_NEAR(dot(vsub3(v, out, rest), d), 0, 1e-11);
        ASSERT_EQ(rotate_onto_plane(v, n, out), 0);
        EXPECT_NEAR(dot(out, n), 0, 1e-12);
        EXPECT_NEAR(vector_length(out), vector_length(v), 1e-12);
        rotate_onto_dir(v, d, out);
        EXPECT_NE(isvecpar(out, d), 0);
        EXPECT_GT(dot(out, v), -1e-12);
        EXPECT_NEAR(vector_length(out), vector_length(v), 1e-12);
    }
}

TEST(Projections, OfVectorsWithoutDirection) {
    const vector up = {0, 0, 2}, nothing = {0, 0, 0};
    vector out = {7, 7, 7};
    EXPECT_EQ(rotate_onto_plane(up, z_axis, out), math_degenerate);
    EXPECT_THAT(out, ElementsAre(7, 7, 7));
    diagnostic_mode on;
    EXPECT_EQ(printed_by([&] { rotate_onto_plane(up, z_axis, out); }), "rotate_onto_plane: failed\n");
    EXPECT_EQ(rotate_onto_plane(nothing, z_axis, out), 0);
    EXPECT_THAT(out, ElementsAre(0, 0, 0));
    project_onto_vector(up, nothing, out);
    EXPECT_THAT(out, ElementsAre(0, 0, 0));
    rotate_onto_dir(up, nothing, out);
    EXPECT_THAT(out, ElementsAre(0, 0, 0));
}

TEST(DrawingMoves, AlongTheAxesOfTheDrawingIfItHasAny) {
    const vector p = {1, 2, 3}, d = {0, 0.5, 0.5}, x = {0, 2, 0}, y = {-2, 0, 0};
    vector out = {7, 7, 7};
    move_vert(0, d, 4, p, out);
    EXPECT_THAT(out, ElementsAre(1, 6, 3));
    move_horiz(0, d, 4, p, out);
    EXPECT_THAT(out, ElementsAre(5, 2, 3));
    move_vert(1, d, 4, p, out);
    EXPECT_THAT(out, ElementsAre(1, 4, 5));
    move_horiz(1, d, 4, p, out);
    EXPECT_THAT(out, ElementsAre(1, 4, 5));
    dot_point_to_point(p, 0, x, y, out);
    EXPECT_THAT(out, ElementsAre(1, 2, 3));
    dot_point_to_point(p, 1, x, y, out);
    EXPECT_THAT(out, ElementsAre(-4, 2, 0));
    point_to_dot_point(p, 1, x, y, out);
    EXPECT_THAT(out, ElementsAre(4, -2, 0));
    point_to_dot_point(p, 0, x, y, out);
    EXPECT_THAT(out, ElementsAre(1, 2, 3));
}

// A helix of radius r and pitch h per radian has the curvature r / (r^2 + h^2), towards its axis.
TEST(Curvature, OfAHelix) {
    constexpr double r = 3, h = 2;
    const double expected = r / (r * r + h * h);
    for (double t = 0; t < 6; t += 0.5) {
        const vector d1 = {-r * std::sin(t), r * std::cos(t), h}, d2 = {-r * std::cos(t), -r * std::sin(t), 0};
        double k;
        vector to_centre;
        EXPECT_EQ(calc_curvature(d1, d2, nullptr, &k), 0);
        EXPECT_NEAR(k, expected, 1e-15);
        EXPECT_EQ(calc_curvature_vect(d1, d2, to_centre), 0);
        EXPECT_THAT(to_centre, near({-expected * std::cos(t), -expected * std::sin(t), 0}));
    }
}

TEST(Curvature, SignsAndStandstill) {
    const vector d2 = {0, 2, 5}, down = {0, 0, -1}, still = {1e-5, 0, 0};
    vector out;
    double k = 7;
    EXPECT_EQ(calc_curvature(still, d2, nullptr, &k), math_no_solution);
    EXPECT_EQ(k, 7);
    EXPECT_EQ(calc_curvature(x_axis, d2, z_axis, &k), 0);
    EXPECT_EQ(k, 2);
    EXPECT_EQ(calc_curvature(x_axis, d2, down, &k), 0);
    EXPECT_EQ(k, -2);
    EXPECT_EQ(calc_curvature_vect(still, d2, out), math_out_of_range);
    EXPECT_THAT(out, ElementsAre(0, 0, 0));
}
