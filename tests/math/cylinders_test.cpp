#include "samples.h"

#include "math/cylinders.h"

#include <numbers>

using std::numbers::pi;
using ::testing::ElementsAre;

namespace {

const vector x_axis = {1, 0, 0}, z_axis = {0, 0, 1}, origin = {0, 0, 0};

} // namespace

// A tangent line is perpendicular to the radius at the point where it touches.
TEST(Cylinders, TangentsFromAPoint) {
    samples random;
    for (int i = 0; i < 500; i++) {
        vector p, c, axis, touching[2];
        random.fill(3, c);
        random.direction(axis);
        vector foot, from_p;
        do { // beside the axis
            random.fill(3, p);
            copy_vector(c, foot);
            adjust_axis_pnt(p, axis, foot);
        } while (dist(foot, p) < 1e-9);
        const double radius = dist(foot, p) * random.number(0.1, 0.9);
        ASSERT_EQ(pnt_to_cyl_tan_pnt(p, c, axis, radius, 1e-9, touching), 2);
        EXPECT_THAT(c, ::testing::ElementsAreArray(foot));
        for (const vector &t : touching) {
            vector outwards;
            EXPECT_NEAR(vector_length(vsub3(t, c, outwards)), radius, 1e-12);
            EXPECT_NEAR(dot(outwards, vsub3(t, p, from_p)), 0, 1e-11);
        }
        EXPECT_GT(dist(touching[0], touching[1]), 1e-6);
    }
}

TEST(Cylinders, TangentsOfSpecialPoints) {
    const struct {
        double x, radius;
        int count;
    } cases[] = {{0.5, 1, 0}, {1 + 5e-7, 1, 1}, {2, 1, 2}, {2, 1e-7, 0}, {0, 1, 0}};
    for (const auto &[x, radius, count] : cases) {
        const vector p = {x, 0, 5};
        vector c = {0, 0, 0}, out[2];
        EXPECT_EQ(pnt_to_cyl_tan_pnt(p, c, z_axis, radius, 1e-6, out), count);
        if (count == 1) {
            EXPECT_THAT(out[0], ElementsAre(x, 0, 5));
        }
    }
}

TEST(Cylinders, CommonTangents) {
    const struct {
        double radius1, radius2, distance;
        int count;
    } cases[] = {
        {1, 1, 3, 4}, {1, 2, 4, 4}, {2, 1, 4, 4}, {1, 1, 2, 3}, {2, 1, 2, 2}, {1, 2, 2, 2},
        {2, 1, 1, 1}, {1, 2, 1, 1}, {3, 1, 1, 0}, {1, 1, 0, 0}, {1, 0, 3, 0},
    };
    for (const auto &[radius1, radius2, distance, count] : cases) {
        const vector c1 = {0, 0, 1}, down = {0, 0, -1};
        vector c2 = {distance, 0, 7}, on1[4], on2[4];
        ASSERT_EQ(cyl_to_cyl_tan_pnts(c1, z_axis, radius1, c2, down, radius2, on1, on2), count);
        for (int i = 0; i < count; i++) {
            vector tangent, out1, out2;
            vsub3(on2[i], on1[i], tangent);
            EXPECT_NEAR(vector_length(vsub3(on1[i], c1, out1)), radius1, 1e-12);
            EXPECT_NEAR(vector_length(vsub3(on2[i], c2, out2)), radius2, 1e-12);
            EXPECT_NEAR(dot(tangent, out1), 0, 1e-12);
            EXPECT_NEAR(dot(tangent, out2), 0, 1e-12);
            for (int k = 0; k < i; k++)
                EXPECT_GT(dist(on1[i], on1[k]) + dist(on2[i], on2[k]), 1e-6);
        }
    }
    vector c2 = {3, 0, 0}, out[4];
    EXPECT_EQ(cyl_to_cyl_tan_pnts(origin, z_axis, 1, c2, x_axis, 1, out, out), 0);
}

TEST(Cylinders, LinesMeetTheSurface) {
    const struct {
        vector p, d;
        int count;
        double t[2];
    } cases[] = {
        {{0, 0, 0}, {1, 0, 0}, 2, {1, -1}},  {{0, 0, 3}, {2, 0, 5}, 2, {0.5, -0.5}},
        {{4, 1, 0}, {2, 0, 0}, 1, {-2, -2}}, {{0, 2, 0}, {1, 0, 0}, 0, {7, 7}},
        {{1, 0, 0}, {0, 0, 1}, 5, {7, 7}},   {{2, 0, 0}, {0, 0, 1}, 0, {7, 7}},
        {{0, 0, 0}, {0, 0, 0}, 0, {7, 7}},   {{0, 0, 0}, {1e-5, 0, 1}, 2, {1e5, -1e5}},
    };
    const vector axis = {0, 0, -3};
    for (const auto &[p, d, count, expected] : cases) {
        double t[2] = {7, 7};
        EXPECT_EQ(lin_x_cyl(p, d, origin, axis, 1, 1e-9, t), count);
        EXPECT_THAT(t, near(expected, 1e-9));
    }
}

// Lines at a known distance from the axis: those within the tolerance of the surface touch it.
TEST(Cylinders, LinesAtAnyDistanceFromTheAxis) {
    constexpr double tolerance = 1e-6;
    samples random;
    for (int i = 0; i < 6000; i++) {
        const double radius = i % 2 ? 1 : 100;
        vector axis, c, any, out, across, d, p, on_line, from_c;
        random.direction(axis);
        random.fill(3, c);
        do
            random.direction(any);
        while (cross_unit(axis, any, out, nullptr) != 0);
        cross(axis, out, across);
        const double distance = i % 3 ? random.number(0, 2 * radius) : radius;
        const bool touches = distance == radius, is_along = i % 5 == 0;
        lincom(is_along ? 0 : random.number(0.1, 50), across, random.number(1, 9000), axis, d);
        move_point(c, distance, out, p);
        move_point(p, random.number(-1, 1), d, p);
        double t[2];
        const int kind = lin_x_cyl(p, d, c, axis, radius, tolerance, t);
        if (is_along) {
            ASSERT_EQ(kind, touches ? 5 : 0) << i;
            continue;
        }
        if (touches)
            ASSERT_THAT(kind, testing::AnyOf(1, 2)) << i; // rounding may leave a narrow cut
        else
            ASSERT_EQ(kind, distance < radius ? 2 : 0) << i;
        for (int k = 0; k < kind; k++) {
            move_point(p, t[k], d, on_line);
            vsub3(on_line, c, from_c);
            move_point(from_c, -dot(from_c, axis), axis, from_c);
            EXPECT_NEAR(vector_length(from_c), radius, tolerance);
        }
    }
}

TEST(CylindricalCoordinates, OfAPoint) {
    const vector p = {0, -2, 3};
    vector cyl, back;
    trf_cart_to_cyl_easy(nullptr, p, cyl);
    EXPECT_THAT(cyl, ElementsAre(2, -pi / 2, 3));
    trf_cyl_to_cart_coord(nullptr, cyl, back);
    EXPECT_THAT(back, near(p));
    trf_cart_to_cyl_easy(nullptr, z_axis, cyl);
    EXPECT_THAT(cyl, ElementsAre(0, 0, 1));
}

// r, theta and z as quadratic functions of u and v. Differences of the Cartesian points are the measure of the
// derivatives, and the way back gives the cylindrical ones again.
TEST(CylindricalCoordinates, DerivativesOfASurface) {
    samples random;
    for (int i = 0; i < 300; i++) {
        vector base, by_u, by_v, by_uv, p, d1, d2, d12;
        for (double *part : {base, by_u, by_v, by_uv})
            random.fill(3, part, 1);
        base[0] += 2;
        matrix system, into_system;
        random.similarity(system);
        invtranf(system, into_system);
        const auto point_at = [&](double u, double v, vector out) {
            vector cyl;
            for (int k = 0; k < 3; k++)
                cyl[k] = base[k] + u * by_u[k] + v * by_v[k] + u * v * by_uv[k];
            trf_cyl_to_cart_coord(system, cyl, out);
        };
        trf_cyl_to_pnt_coord(base, by_u, by_v, by_uv, system, p, d1, d2, d12);

        constexpr double h = 1e-4;
        vector corners[2][2], along_u[2], along_v[2];
        for (int k = 0; k < 2; k++) {
            point_at(k ? h : -h, 0, along_u[k]);
            point_at(0, k ? h : -h, along_v[k]);
            for (int l = 0; l < 2; l++)
                point_at(k ? h : -h, l ? h : -h, corners[k][l]);
        }
        for (int k = 0; k < 3; k++) {
            EXPECT_NEAR(d1[k], (along_u[1][k] - along_u[0][k]) / (2 * h), 1e-6);
            EXPECT_NEAR(d2[k], (along_v[1][k] - along_v[0][k]) / (2 * h), 1e-6);
            const double twist = corners[1][1][k] - corners[1][0][k] - corners[0][1][k] + corners[0][0][k];
            EXPECT_NEAR(d12[k], twist / (4 * h * h), 1e-5);
        }

        vector cyl, d1_cyl, d2_cyl, d12_cyl;
        trf_pnt_to_cyl_coord(p, d1, d2, d12, into_system, base[1], cyl, d1_cyl, d2_cyl, d12_cyl);
        EXPECT_THAT(cyl, near(base));
        EXPECT_THAT(d1_cyl, near(by_u, 1e-11));
        EXPECT_THAT(d2_cyl, near(by_v, 1e-11));
        EXPECT_THAT(d12_cyl, near(by_uv, 1e-10));
    }
}

TEST(CylindricalCoordinates, ConversionInPlace) {
    vector cyl = {1, pi / 2, 3}, d = {2, 5, 1}, d2 = {0, 0, 4}, p, pd, pd2;
    trf_cyl_to_cart(nullptr, cyl, d, d2, p, pd, pd2);
    EXPECT_EQ(convert_cyl_to_cart(cyl, d, d2), 0);
    EXPECT_THAT(cyl, near({0, 1, 3}));
    EXPECT_THAT(d, near({-5, 2, 1}));
    EXPECT_THAT(d2, near({-20, -25, 4}));
    EXPECT_THAT(p, ::testing::ElementsAreArray(cyl));
    EXPECT_THAT(pd, ::testing::ElementsAreArray(d));
    EXPECT_THAT(pd2, ::testing::ElementsAreArray(d2));
    EXPECT_EQ(convert_cyl_to_cart(nullptr, d, d2), math_out_of_range);
    trf_cyl_to_cart(nullptr, cyl, d, d2, nullptr, pd, pd2);
    EXPECT_THAT(pd, ::testing::ElementsAreArray(d));
}

TEST(CylindricalCoordinates, AnglesNextToAReference) {
    const vector p = {1, 1, 0};
    vector cyl = {0, 10, 0};
    const auto convert = [&cyl](const vector point, int near_ref) {
        trf_cart_to_cyl(point, nullptr, nullptr, nullptr, 0, 0, cyl, near_ref, 0, nullptr, 0, 0, nullptr, 0, 0, nullptr,
                        0);
    };
    convert(p, 1);
    EXPECT_NEAR(cyl[1], pi / 4 + 2 * pi, 1e-14);
    cyl[1] = 10;
    convert(z_axis, 1);
    EXPECT_THAT(cyl, ElementsAre(0, 10, 1));
    convert(z_axis, 0);
    EXPECT_THAT(cyl, ElementsAre(0, 0, 1));
}

// On the axis: r = u + 2 v, theta = 0.3 + 0.5 u + 0.7 v.
TEST(CylindricalCoordinates, DerivativesOnTheAxis) {
    const vector on_axis = {0, 0.3, 0}, by_u = {1, 0.5, 0}, by_v = {2, 0.7, 0}, by_uv = {0, 0, 0};
    vector p, d1, d2, d12, cyl = {0, 0.3, 0}, d1_cyl = {0, 0.5, 0}, d2_cyl = {0, 0.7, 0}, d12_cyl = {0, 9, 0};
    trf_cyl_to_pnt_coord(on_axis, by_u, by_v, by_uv, nullptr, p, d1, d2, d12);
    trf_cart_to_cyl(p, d1, d2, d12, 0, 0, cyl, 1, 0, d1_cyl, 1, 0, d2_cyl, 1, 0, d12_cyl, 1);
    EXPECT_THAT(cyl, ElementsAre(0, 0.3, 0));
    EXPECT_THAT(d1_cyl, near(by_u));
    EXPECT_THAT(d2_cyl, near(by_v));
    EXPECT_THAT(d12_cyl, near({0, 9, 0}));

    // Where theta doesn't change along v, its change along u has a limit there.
    const vector only_u = {0, 0.5, 0}, only_v = {2, 0, 0};
    trf_cyl_to_pnt_coord(on_axis, only_u, only_v, by_uv, nullptr, p, d1, d2, d12);
    trf_cart_to_cyl(p, d1, d2, d12, 1, 0, cyl, 1, 0, d1_cyl, 0, 0, d2_cyl, 0, 0, nullptr, 0);
    EXPECT_THAT(d1_cyl, near(only_u));
    EXPECT_THAT(d2_cyl, near(only_v));
}
