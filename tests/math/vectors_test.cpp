#include "samples.h"

#include "base/growable_array.h"
#include "support/captured_output.h"

using ::testing::ElementsAre;

TEST(Vectors, OutputsMayBeInputs) {
    vector a = {1, 2, 3};
    const vector b = {0, 1, 0};
    cross(a, b, a);
    EXPECT_THAT(a, ElementsAre(-3, 0, 1));
    lincom(2, a, 1, b, a);
    EXPECT_THAT(a, ElementsAre(-6, 1, 2));
    cross_unit(a, b, a, nullptr);
    EXPECT_THAT(a, near({-2 / std::sqrt(40), 0, -6 / std::sqrt(40)}));
}

TEST(Vectors, NullIsZeroWhereItIsCopied) {
    double five[5] = {1, 1, 1, 1, 1}, x = 7, y = 7, z = 7;
    copy_vector_n(4, nullptr, five);
    EXPECT_THAT(five, ElementsAre(0, 0, 0, 0, 1));
    get_3d_vector(nullptr, &x, &y, nullptr);
    get_3d_vector(nullptr, nullptr, nullptr, &z);
    EXPECT_EQ(x + y + z, 0);
}

TEST(Vectors, DifferenceInThePlaneLeavesZ) {
    const vector a = {5, 5, 5}, b = {1, 2, 3};
    vector out = {0, 0, 9};
    vsub(a, b, out);
    EXPECT_THAT(out, ElementsAre(4, 3, 9));
}

TEST(Vectors, LengthsSurviveExtremeComponents) {
    const struct {
        vector v;
        double length;
    } cases[] = {
        {{3, 4, 0}, 5},
        {{0, 0, 0}, 0},
        {{1e200, 1e200, 0}, std::sqrt(2) * 1e200},
        {{0, 3e-200, -4e-200}, 5e-200},
        {{1, infinite, 0}, infinite},
    };
    for (const auto &[v, length] : cases)
        EXPECT_DOUBLE_EQ(vector_length(v), length);
    const vector unknown = {1, not_a_number, 0};
    EXPECT_TRUE(std::isnan(vector_length(unknown)));
}

TEST(Vectors, OnlyDirectionsAreNormalized) {
    const struct {
        vector v;
        int status;
        vector unit;
    } cases[] = {
        {{3, 4, 0}, 0, {0.6, 0.8, 0}},
        {{0, 0, -1e200}, 0, {0, 0, -1}},
        {{1e-10, 0, 0}, math_degenerate, {0, 0, 0}},
        {{1, infinite, 0}, math_degenerate, {0, 0, 0}},
        {{1, not_a_number, 0}, math_degenerate, {0, 0, 0}},
    };
    for (const auto &[v, status, unit] : cases) {
        vector out;
        copy_vector(v, out);
        EXPECT_EQ(normalize_vector(out, out), status);
        EXPECT_THAT(out, ElementsAre(unit[0], unit[1], unit[2]));
    }
}

TEST(Vectors, NearlyParallelVectorsHaveNoCommonNormal) {
    const vector x = {1, 0, 0}, nearly_x = {1, 1e-5, 0}, tilted = {3, 3, 0};
    vector out = {1, 1, 1};
    double sine = 1;
    EXPECT_EQ(cross_unit(x, nearly_x, out, &sine), math_degenerate);
    EXPECT_THAT(out, ElementsAre(0, 0, 0));
    EXPECT_EQ(sine, 0);
    EXPECT_EQ(cross_unit(x, tilted, out, &sine), 0);
    EXPECT_THAT(out, near({0, 0, 1}));
    EXPECT_DOUBLE_EQ(sine, std::sqrt(0.5));
}

TEST(Vectors, DerivativeOfTheUnitNormalIsItsRateOfChange) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        constexpr double step = 1e-6;
        vector a, b, da, db, derivative, before, after;
        for (double *v : {a, b, da, db})
            random.fill(3, v, 1);
        if (std::abs(dot(a, b)) > 0.9 * vector_length(a) * vector_length(b) || dot(a, a) < 0.1 || dot(b, b) < 0.1)
            continue;
        unit_cross_der(a, b, da, db, derivative);
        auto normal_at = [&](double t, vector out) {
            vector moved_a, moved_b;
            move_point(a, t, da, moved_a);
            move_point(b, t, db, moved_b);
            cross_unit(moved_a, moved_b, out, nullptr);
        };
        normal_at(-step, before);
        normal_at(step, after);
        for (int k = 0; k < 3; ++k)
            EXPECT_NEAR(derivative[k], (after[k] - before[k]) / (2 * step), 1e-6);
    }
}

TEST(Vectors, NormalVectorTurnsAboutTheSmallestComponent) {
    const struct {
        vector v, normal;
    } cases[] = {
        {{0, 0, 5}, {5, 0, 0}},
        {{1, 1, 1}, {-1, 1, 0}},
        {{0, 0, 0}, {0, 0, 0}},
        {{1, 1 + 1e-12, 1 - 1e-12}, {-1, 1, 0}},
    };
    for (const auto &[v, normal] : cases) {
        vector out;
        EXPECT_EQ(normal_vector(v, out), 0);
        EXPECT_THAT(out, near(normal, 1e-11));
    }
}

TEST(Vectors, TiesAmongComponentsGoToTheLater) {
    const vector x_or_y = {2, -2, 1}, all = {1, 1, 1}, first = {-3, 2, 1};
    EXPECT_EQ(biggest_component(x_or_y), 1);
    EXPECT_EQ(biggest_component(all), 2);
    EXPECT_EQ(biggest_component(first), 0);
}

TEST(Vectors, EqualVectorsAnswersWhetherTheyDiffer) {
    const vector a = {0, 0, 0}, near_a = {0, 0, 5e-10}, other = {0, 0, 2e-9}, unknown = {0, 0, not_a_number};
    EXPECT_EQ(equal_vectors(a, near_a), 0);
    EXPECT_EQ(equal_vectors(a, other), 1);
    EXPECT_EQ(equal_vectors(a, unknown), 1);
}

TEST(Vectors, PointsInARow) {
    const vector points[] = {{0, 0, 0}, {3, 4, 0}, {3, 4, 12}}, between = {1.5, 2, 0};
    EXPECT_EQ(chord_length(points, 3), 17);
    EXPECT_EQ(chord_length(points, 1), 0);
    EXPECT_EQ(closest_point_index(between, points, 3), 0);
    EXPECT_EQ(closest_point_index(points[2], points, 3), 2);
    EXPECT_EQ(closest_point_index(between, points, 0), -1);
    EXPECT_TRUE(same_array_3d(points, points, 3, 0));
    EXPECT_FALSE(same_array_3d(points, points + 1, 2, 3.9));
}

TEST(Vectors, ParallelAndPerpendicular) {
    const double slightly = 0.001, clearly = 0.002;
    const struct {
        vector a, b;
        int parallel, nearly_parallel, perpendicular;
    } cases[] = {
        {{1, 0, 0}, {5, 0, 0}, 1, 1, 0},        {{1, 0, 0}, {-1, slightly, 0}, -1, -1, 0},
        {{1, 0, 0}, {1, clearly, 0}, 0, 1, 0},  {{1, 0, 0}, {1, 1, 0}, 0, 0, 0},
        {{1, 0, 0}, {slightly, 1, 0}, 0, 0, 1}, {{1, 0, 0}, {clearly, 1, 0}, 0, 0, 0},
        {{0, 0, 0}, {1, 0, 0}, 0, 0, 1},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(isvecpar(c.a, c.b), c.parallel);
        EXPECT_EQ(vct_in_line(c.b, c.a), c.parallel);
        EXPECT_EQ(is_vec_almost_par(c.a, c.b), c.nearly_parallel);
        EXPECT_EQ(isvecnor(c.a, c.b), c.perpendicular);
    }
    const vector down = {0, 0, -2}, x = {1, 0, 0};
    EXPECT_EQ(isvecpar(nullptr, down), -1);
    EXPECT_EQ(isvecnor(x, nullptr), 1);
}

TEST(Vectors, ParallelInProjection) {
    const vector a = {1, 0, 5}, b = {2, 0, -7}, c = {-1, 0, 0}, z = {0, 0, 1};
    EXPECT_EQ(is_vec_proj_par(a, b, z), 1);
    EXPECT_EQ(is_vec_proj_par(a, c, z), -1);
    EXPECT_EQ(is_vec_proj_almost_par(a, c, z), -1);
    EXPECT_EQ(isvecpar(a, b), 0);
    const vector down = {0, 0, -1}, x = {1, 0, 0};
    EXPECT_EQ(is_vec_proj_par(nullptr, down, x), -1);
    EXPECT_EQ(is_vec_proj_par(a, b, nullptr), 1);
}

TEST(Vectors, AlignedVectorsMayPointBackwards) {
    const vector a = {1, 2, 3}, back = {-2, -4, -6}, across = {3, 0, -1};
    EXPECT_TRUE(check_alignment(a, back));
    EXPECT_FALSE(check_parallelity(a, back));
    EXPECT_TRUE(check_parallelity(a, a));
    EXPECT_TRUE(check_perpendicularity(a, across));
    EXPECT_FALSE(check_perpendicularity(a, back));
}

TEST(Vectors, SectorsRunCounterClockwise) {
    const struct {
        double from, to, at; // degrees
        int inside;
    } cases[] = {
        {0, 90, 45, 1}, {0, 90, 225, 0},  {0, 90, 270, 0},  {0, 90, 90, 1},   {90, 0, 225, 1},
        {90, 0, 45, 0}, {90, 0, 270, 1},  {0, 180, 90, 1},  {0, 180, 270, 0}, {0, 0, 0, 1},
        {0, 0, 90, 0},  {0, 270, 200, 1}, {0, 270, 300, 0},
    };
    const vector up = {0, 0, 1}, down = {0, 0, -1};
    for (const auto &[from, to, at, inside] : cases) {
        auto unit = [](double degrees, vector out) {
            double angle = degrees * std::acos(-1) / 180;
            put_3d_vector(std::cos(angle), std::sin(angle), 0, out);
        };
        vector a, b, v;
        unit(from, a);
        unit(to, b);
        unit(at, v);
        SCOPED_TRACE(::testing::Message() << at << " between " << from << " and " << to);
        EXPECT_EQ(between_2_vect2d(a, b, v, 1e-9), inside);
        EXPECT_EQ(between_2_vect(a, b, up, v), inside);
        if (from == to || to - from == 180) continue; // seen from below, the same
        EXPECT_EQ(between_2_vect(b, a, down, v), inside);
    }
}

TEST(Vectors, IntegerMatricesAreFilledRowByRow) {
    int *table = nullptr;
    alloc_intmtx(&table, 3, 2, 7);
    put_intmtx_val(table, 1, 2, 5);
    put_intmtx_val(table, 0, 0, 4);
    EXPECT_THAT(std::vector<int>(table, table + xar_count_func(&table)), ElementsAre(3, 2, 4, 7, 7, 7, 7, 5));
    EXPECT_EQ(get_intmtx_val(table, 1, 2), 5);
    alloc_intmtx(&table, 40, 50, -1);
    EXPECT_EQ(get_intmtx_val(table, 49, 39), -1);
    EXPECT_EQ(xar_count_func(&table), 2002);
    xar_free(&table);
    EXPECT_EXIT((print_on_standard_error(), alloc_intmtx(&table, -1, 1, 0)), ::testing::ExitedWithCode(2),
                "invalid request");
}
