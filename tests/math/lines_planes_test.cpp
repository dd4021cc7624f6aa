#include "samples.h"
#include "support/captured_output.h"

#include "math/lines_planes.h"

#include <numbers>

using std::numbers::pi;
using ::testing::ElementsAre;

namespace {

const vector origin = {0, 0, 0}, x_axis = {1, 0, 0}, y_axis = {0, 1, 0}, z_axis = {0, 0, 1};

} // namespace

TEST(LineDistances, AgreeWithEachOther) {
    samples random;
    for (int i = 0; i < 1000; i++) {
        vector p, a, d, b, foot, unit;
        for (double *v : {p, a, d})
            random.fill(3, v);
        vadd(a, d, b);
        normalize_vector(d, unit);
        ASSERT_EQ(proj_point_line(p, d, a, foot), 0);
        const double expected = dist(p, foot);
        double distance;
        EXPECT_EQ(linpntds(d, a, p, &distance), 0);
        EXPECT_NEAR(distance, expected, 1e-12);
        EXPECT_NEAR(dist_pnt_line(p, a, b), expected, 1e-12);
        EXPECT_NEAR(dist_pnt_lin_sqr(p, a, d), expected * expected, 1e-11);
        vector between;
        EXPECT_NEAR(dot(vsub3(p, foot, between), unit), 0, 1e-13);
    }
}

TEST(LineDistances, LinesWithoutDirection) {
    const vector p = {3, 4, 0};
    vector out = {7, 7, 7};
    double distance = 7, flat[2] = {0, 0};
    EXPECT_EQ(dist_pnt_line(p, origin, origin), 5);
    EXPECT_EQ(dist_pnt_lin_sqr(p, origin, origin), 25);
    EXPECT_EQ(linpntds(origin, p, p, &distance), math_degenerate);
    EXPECT_EQ(dist_pnt_line_2d(p, p, flat, &distance), math_degenerate);
    EXPECT_EQ(proj_point_line(p, origin, p, out), math_degenerate);
    EXPECT_EQ(distance, 7);
    EXPECT_THAT(out, ElementsAre(7, 7, 7));
}

TEST(LineDistances, InThePlane) {
    double distance, d[2] = {0, -5};
    const double p[2] = {3, 4}, a[2] = {1, 1};
    EXPECT_EQ(dist_pnt_line_2d(p, a, d, &distance), 0);
    EXPECT_EQ(distance, 2);
    EXPECT_THAT(d, ElementsAre(0, -1));
}

TEST(LineDistances, ToASegment) {
    const double a[2] = {0, 0}, b[2] = {4, 0}, untouched[2] = {9, 9};
    const struct {
        double p[2];
        const double *end;
        double distance, foot[2];
    } cases[] = {
        {{1, 2}, b, 2, {1, 0}},
        {{-3, 4}, b, 5, {0, 0}},
        {{7, -4}, b, 5, {4, 0}},
        {{3, 4}, a, 5, {9, 9}},
    };
    for (const auto &[p, end, distance, expected] : cases) {
        double foot[2] = {untouched[0], untouched[1]};
        EXPECT_DOUBLE_EQ(dist_pnt2d_lnsgm(p, a, end, foot), distance);
        EXPECT_DOUBLE_EQ(dist_pnt2d_lnsgm_sqr(p, a, end, foot), distance * distance);
        EXPECT_THAT(foot, ElementsAre(expected[0], expected[1]));
    }
}

TEST(LineDistances, BetweenTwoLines) {
    const struct {
        vector p1, d1, p2, d2;
        double distance, with_sign;
    } cases[] = {
        {{0, 0, 0}, {1, 0, 0}, {0, 0, 3}, {0, 1, 0}, 3, 3},
        {{0, 0, 3}, {1, 0, 0}, {0, 0, 0}, {0, 5, 0}, 3, -3},
        {{0, 0, 0}, {1, 0, 0}, {5, 0, 2}, {-3, 0, 0}, 2, 2}, // parallel
    };
    for (const auto &[p1, d1, p2, d2, distance, with_sign] : cases) {
        double found;
        EXPECT_DOUBLE_EQ(lin_lin_dist(p1, d1, p2, d2), distance);
        EXPECT_EQ(linlinds(d1, p1, d2, p2, &found), 0);
        EXPECT_DOUBLE_EQ(found, with_sign);
    }
}

TEST(LineDistances, DoNotDependOnTheLengthOfDirections) {
    samples random;
    for (int i = 0; i < 2000; i++) {
        vector p, q, d, e;
        random.fill(3, p);
        random.fill(3, q);
        random.direction(d);
        random.direction(e);
        if (i % 2) scvec(random.number(0.1, 3), d, e);
        const double distance = lin_lin_dist(p, d, q, e);
        if (i % 2) {
            EXPECT_NEAR(distance, std::sqrt(dist_pnt_lin_sqr(p, q, d)), 1e-6);
        }
        for (const double length : {1e-6, 3000.0}) {
            vector long_d, long_e;
            scvec(length, d, long_d);
            scvec(length, e, long_e);
            ASSERT_NEAR(lin_lin_dist(p, long_d, q, long_e), distance, 1e-6) << i;
        }
    }
}

TEST(LineDistances, OneLineOrTwo) {
    const vector near = {9, 5e-5, 0}, apart = {9, 2e-4, 0}, back = {-2, 0, 0};
    EXPECT_EQ(colinear(origin, x_axis, near, back), 1);
    EXPECT_EQ(colinear(origin, x_axis, apart, back), 0);
    EXPECT_EQ(colinear(origin, x_axis, near, y_axis), 0);
}

TEST(Planes, PointsAreProjected) {
    samples random;
    for (int i = 0; i < 500; i++) {
        matrix plane;
        vector p, world, local, back, normal, between;
        random.similarity(plane);
        random.fill(3, p);
        project_pnt_on_plane(p, plane, world, local);
        EXPECT_NEAR(plnpntds(world, plane), 0, 1e-13);
        EXPECT_NEAR(local[2], 0, 1e-13);
        trfxpnt(plane, local, back);
        EXPECT_THAT(back, near(world));
        get_vectors(plane, nullptr, nullptr, normal, nullptr);
        EXPECT_NEAR(dot(vsub3(p, world, between), normal), plnpntds(p, plane), 1e-13);
    }
}

// A random point that lies on everything, given to the functions as parts of planes and lines.
TEST(Planes, MeetInPointsAndLines) {
    samples random;
    for (int i = 0; i < 1000; i++) {
        vector common, normals[3], points[3], found, direction, p, between;
        random.fill(3, common);
        for (int k = 0; k < 3; k++) {
            vector within, any;
            random.direction(normals[k]);
            random.fill(3, any);
            cross(normals[k], any, within);
            vadd(common, within, points[k]);
        }
        if (std::abs(vol(normals[0], normals[1], normals[2])) < 0.1) continue;

        ASSERT_EQ(int_3_plns(normals[0], points[0], normals[1], points[1], normals[2], points[2], found), 0);
        EXPECT_THAT(found, near(common, 1e-10));

        ASSERT_EQ(pln_pln_lin(points[0], normals[0], points[1], normals[1], found, direction), 0);
        EXPECT_NEAR(dot(found, direction), 0, 1e-11);
        EXPECT_NEAR(vector_length(direction), 1, 1e-15);
        EXPECT_NEAR(dist_pnt_lin_sqr(common, found, direction), 0, 1e-20);

        ASSERT_EQ(pln_x_lin(points[2], normals[2], found, direction, found), 0);
        EXPECT_THAT(found, near(common, 1e-10));

        random.fill(3, p);
        ASSERT_EQ(proj_pnt_on_line(p, normals[0], points[0], normals[1], points[1], found), 0);
        EXPECT_NEAR(dot(vsub3(p, found, between), direction), 0, 1e-11);
        EXPECT_NEAR(dist_pnt_lin_sqr(found, common, direction), 0, 1e-20);
    }
}

TEST(Planes, ParallelOnesAndLinesDoNotMeet) {
    vector out = {7, 7, 7}, direction = {7, 7, 7};
    const vector high = {0, 0, 1}, nearly_level = {1, 0, 0.0009}, down = {0, 0, -1}, nowhere = {not_a_number, 0, 0};
    EXPECT_EQ(pln_x_lin(high, z_axis, origin, nearly_level, out), math_parallel);
    EXPECT_EQ(pln_x_lin(high, z_axis, origin, nowhere, out), math_parallel);
    EXPECT_EQ(pln_pln_lin(high, z_axis, origin, down, out, direction), math_parallel);
    EXPECT_NE(int_3_plns(z_axis, origin, z_axis, high, x_axis, origin, out), 0);
    EXPECT_NE(proj_pnt_on_line(high, z_axis, origin, z_axis, high, out), 0);
    EXPECT_THAT(out, ElementsAre(7, 7, 7));
    EXPECT_THAT(direction, ElementsAre(7, 7, 7));
}

TEST(Planes, ParallelWithinThreeDegrees) {
    const struct {
        double degrees;
        int parallel;
    } cases[] = {{0, 1}, {2, 1}, {4, 0}, {90, 0}, {178, 1}, {180, 1}};
    for (const auto &[degrees, parallel] : cases) {
        const double c = std::cos(degrees * pi / 180), s = std::sin(degrees * pi / 180);
        const matrix turned = {1, 0, 0, 0, 3 * c, -3 * s, 0, 3 * s, 3 * c, 1, 2, 3};
        EXPECT_EQ(prlpln(nullptr, turned), parallel) << degrees;
    }
}

TEST(Lines, NearestPointsOfTwoLines) {
    samples random;
    for (int i = 0; i < 1000; i++) {
        vector p1, p2, d1, d2, on1, on2, found, between;
        double t1, t2;
        random.fill(3, p1);
        random.fill(3, p2);
        random.direction(d1);
        random.direction(d2);
        if (std::abs(dot(d1, d2)) > 0.9) continue;
        ASSERT_EQ(vec_x_vec(p1, d1, p2, d2, &t1, &t2), 0);
        move_point(p1, t1, d1, on1);
        move_point(p2, t2, d2, on2);
        vsub3(on1, on2, between);
        EXPECT_NEAR(dot(between, d1), 0, 1e-11);
        EXPECT_NEAR(dot(between, d2), 0, 1e-11);
        ASSERT_EQ(lin_lin_pnt(p1, d1, p2, d2, found), 0);
        EXPECT_THAT(found, near(on1, 1e-10));
    }
    double t = 7;
    vector out = {7, 7, 7};
    EXPECT_NE(vec_x_vec(origin, x_axis, z_axis, x_axis, &t, nullptr), 0);
    EXPECT_EQ(lin_lin_pnt(origin, x_axis, z_axis, x_axis, out), math_parallel);
    EXPECT_EQ(t, 7);
    EXPECT_THAT(out, ElementsAre(7, 7, 7));
}

TEST(Rays, MeetAPlaneAlsoBehindTheirPoint) {
    const matrix plane = {0, 0, 1, 1, 0, 0, 0, 1, 0, 5, 0, 0}; // x = 5, its axes along y and z
    const double ray[6] = {6, 2, 3, 1, 0, 0}, along[6] = {6, 2, 3, 0, 1, 0};
    vector hit = {7, 7, 7};
    double uv[2], t;
    EXPECT_EQ(pln_ray_intersect(plane, along, hit, uv, &t), 0);
    EXPECT_THAT(hit, ElementsAre(7, 7, 7));
    EXPECT_EQ(pln_ray_intersect(plane, ray, hit, uv, &t), 1);
    EXPECT_THAT(hit, ElementsAre(5, 2, 3));
    EXPECT_THAT(uv, ElementsAre(2, 3));
    EXPECT_EQ(t, -1);
}

TEST(Rays, FromTheScreenToAPlane) {
    const matrix4 from_above = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 10, 20, 0, 1};
    const matrix level = {1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 2, 3}, upright = {0, 0, 1, 1, 0, 0, 0, 1, 0, 5, 0, 0};
    const double screen[2] = {4, 5};
    double uv[2] = {7, 7};
    EXPECT_EQ(screen_to_plane(screen, from_above, upright, uv), math_not_found);
    EXPECT_THAT(uv, ElementsAre(7, 7));
    EXPECT_EQ(screen_to_plane(screen, from_above, level, uv), 0);
    EXPECT_THAT(uv, ElementsAre(13, 23));
}

// Two planes that meet in the x axis, the second one turned about it.
TEST(PlacedPlanes, AngleBetweenTheirNormals) {
    const double *planes[] = {nullptr, nullptr};
    for (int degrees : {0, 30, 90, 150, 180, 210, 330}) {
        const double c = std::cos(degrees * pi / 180), s = std::sin(degrees * pi / 180);
        const matrix transforms[] = {{1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}, {1, 0, 0, 0, c, -s, 0, s, c, 4, 0, 0}};
        const int same[] = {1, 1}, opposite[] = {1, -1};
        const int between = degrees > 180 ? 360 - degrees : degrees;
        double angle;
        pln_pln_ang(planes, same, transforms, &angle);
        EXPECT_NEAR(angle, (180 - between) * pi / 180, 1e-12) << degrees;
        pln_pln_ang(planes, opposite, transforms, &angle);
        EXPECT_NEAR(angle, between * pi / 180, 1e-12) << degrees;
    }
}

TEST(PlacedPlanes, DistanceAlongTheFirstNormal) {
    const double *planes[] = {nullptr, nullptr};
    const matrix transforms[] = {{2, 0, 0, 0, 2, 0, 0, 0, 2, 0, 0, 1}, {1, 0, 0, 0, 1, 0, 0, 0, 1, 8, 9, 4}};
    const int up[] = {1, 1}, down[] = {-1, 1};
    double distance;
    pln_pln_dist(planes, up, transforms, &distance);
    EXPECT_EQ(distance, 3);
    pln_pln_dist(planes, down, transforms, &distance);
    EXPECT_EQ(distance, -3);
}

TEST(SkewLines, SegmentWithGivenAngles) {
    samples random;
    const auto slanted = [&random] {
        const double angle = random.number(0.2, 1.5);
        return random.whole(0, 1) ? angle : pi - angle;
    };
    int solved = 0;
    for (int i = 0; i < 5000; i++) {
        vector p1, p2, d1, d2, end1, end2, segment, unit1, unit2;
        for (double *v : {p1, p2, d1, d2})
            random.fill(3, v);
        normalize_vector(d1, unit1);
        normalize_vector(d2, unit2);
        const double angle1 = i % 3 ? slanted() : pi / 2, angle2 = i % 2 ? slanted() : pi / 2;
        double t[2] = {7, 7};
        if (skew_line_params(p1, d1, angle1, p2, d2, angle2, 1e-9, t) != 0) {
            EXPECT_THAT(t, ElementsAre(7, 7));
            continue;
        }
        solved++;
        move_point(p1, t[0], d1, end1);
        move_point(p2, t[1], d2, end2);
        vsub3(end2, end1, segment);
        const double length = vector_length(segment);
        EXPECT_NEAR(-dot(segment, unit1), length * std::cos(angle1), 1e-9);
        EXPECT_NEAR(dot(segment, unit2), length * std::cos(angle2), 1e-9);
    }
    EXPECT_GT(solved, 2000);
}

TEST(SkewLines, EdgesOfTheProblem) {
    const vector high = {0, 0, 3};
    double t[2];
    // Right angles give the common perpendicular; no segment is as flat to both lines as the second one should be.
    EXPECT_EQ(skew_line_params(origin, x_axis, pi / 2, high, y_axis, pi / 2, 1e-9, t), 0);
    EXPECT_THAT(t, near({0, 0}));
    EXPECT_EQ(skew_line_params(origin, x_axis, pi / 5, high, y_axis, pi / 5, 1e-9, t), math_no_solution);
    EXPECT_EQ(skew_line_params(origin, x_axis, 1, high, origin, 1, 1e-9, t), math_no_solution);
    EXPECT_EQ(skew_line_params(origin, x_axis, 1, origin, y_axis, 1, 1e-9, t), 0); // they meet
    EXPECT_THAT(t, near({0, 0}));
    diagnostic_mode on;
    const std::string text =
        printed_by([&] { EXPECT_EQ(skew_line_params(origin, x_axis, 1, high, x_axis, 1, 1e-9, t), math_no_solution); });
    EXPECT_THAT(text, ::testing::HasSubstr("skew_line_params"));
}
