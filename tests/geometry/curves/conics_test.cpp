/*
 * Checks conics of all three kinds in two ways: as entities that are evaluated, and as entities
 * built from an equation or from a tilted circle. The expected points come from independent
 * arithmetic, such as a flattened point of the original curve or the left side of the equation,
 * and are compared with what eval gives for the conic under test. Random views and placements are
 * drawn from samples, and the nonzero return codes are pinned down as well.
 */
#include "geometry/curves/conics.h"

#include "geometry/sample_entities.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi;

// Zero when the two axes stand at right angles. get_vectors takes null for the vectors that are
// not wanted.
double axes_cosine(const conic *curve) {
    vector x, y;
    get_vectors(curve->system, x, y, nullptr, nullptr);
    return dot(x, y);
}

std::vector<sample_entity> conic_samples() {
    std::vector<sample_entity> conics;
    for (sample_entity &sample : sample_entities())
        if (is_conic(sample.curve.get())) conics.push_back(std::move(sample));
    return conics;
}

// Left side of the equation in the order x^2, xy, y^2, x, y, 1; it is zero just for points on the
// conic. The z of p is ignored, so it suits conics in the plane z = 0.
double value_at(const double c[6], const vector p) {
    return c[0] * p[0] * p[0] + c[1] * p[0] * p[1] + c[2] * p[1] * p[1] + c[3] * p[0] + c[4] * p[1] + c[5];
}

} // namespace

// Seen at an angle, a conic remains one, but has other axes.
TEST(Conics, FlattenedConicHasTheFlattenedPoints) {
    samples random;
    for (const sample_entity &sample : conic_samples())
        for (int run = 0; run < 20; ++run) {
            SCOPED_TRACE(sample.name);
            const conic *curve = entity_as<conic>(sample.curve.get());
            matrix view;
            vector normal;
            get_vectors(curve->system, nullptr, nullptr, normal, nullptr);
            // Row 6 to 8 of the view yields the z that is dropped below, so it is the direction of
            // sight. If it were perpendicular to the normal, it would lie in the plane of the
            // conic, which would collapse to a line; such views are drawn again.
            do
                random.similarity(view, 2);
            while (isvecnor(view + 6, normal)); // edge-on there is no conic
            // Clears the row and the offset that produce z, so that trfxpnt puts each point on z =
            // 0.
            view[6] = view[7] = view[8] = view[11] = 0;
            conic seen = *curve;
            ASSERT_EQ(transform_3d_ellipse(view, &seen), 0);
            if (seen.type != ent_hyperbola) {
                EXPECT_NEAR(axes_cosine(&seen), 0, 1e-9);
            }
            // Equal parameters must give equal points, not just the same shape, so the new axes
            // must come with new end parameters.
            for (const double t : {0., 0.2, 0.7, 1.}) {
                evaluated at = eval(curve, t);
                trfxpnt(view, at.point, at.point);
                ASSERT_THAT(eval(&seen, t).point, near(at.point, 1e-8));
            }
        }
}

TEST(Conics, SeenEdgeOnThereIsNoConic) {
    // Drops y but keeps x and z, so an ellipse in the xy plane would shrink to a stretch of the x
    // axis. The refusal must leave the system as it was.
    const matrix side_view = {1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0};
    const owned<conic> ellipse = make_conic(ent_ellipse, 5, 2, 0, 1, nullptr);
    const conic before = *ellipse;
    EXPECT_EQ(transform_3d_ellipse(side_view, ellipse.get()), 3);
    EXPECT_THAT(ellipse->system, ElementsAreArray(before.system));
}

TEST(Conics, PointsOfEllipsesAreFoundAtTheirParameters) {
    for (const sample_entity &sample : conic_samples()) {
        if (!is_ellipse(sample.curve.get())) continue;
        SCOPED_TRACE(sample.name);
        for (const double t : {0., 0.2, 0.5, 0.7, 0.999}) {
            double found;
            ellipse_ent_param(entity_as<conic>(sample.curve.get()), eval(sample.curve.get(), t).point, &found);
            // On a full ellipse the parameters 0 and 1 are one point, so the answer may be off by
            // a whole turn: found = 1 for t = 0 becomes 1 - round(1) = 0.
            if (is_full_ellipse(sample.curve.get())) found -= std::round(found - t);
            EXPECT_NEAR(found, t, 1e-9);
        }
    }
}

// The equation of a conic is that of its own system, carried to where it stands.
TEST(Conics, EquationGivesTheConicThroughItsEnds) {
    // Each point solves its equation, as (-2, 2) does x^2 - 2y = 4 - 4 = 0. The third row has
    // equal ends, which stands for a full ellipse. The xy and x terms are zero in each row, and
    // the rotation below leaves them out; a row that has them would need a longer formula.
    const struct {
        int type;
        double terms[6];     // in the own system
        double points[2][2]; // the same
    } shapes[] = {
        {ent_ellipse, {1, 0, 4, 0, 0, -4}, {{2, 0}, {0, 1}}},
        {ent_ellipse, {4, 0, 1, 0, 0, -4}, {{0, -2}, {-1, 0}}},
        {ent_ellipse, {1, 0, 4, 0, 0, -4}, {{2, 0}, {2, 0}}},
        {ent_parabola, {1, 0, 0, 0, -2, 0}, {{-2, 2}, {1, 0.5}}},
        {ent_parabola, {1, 0, 0, 0, 2, 0}, {{3, -4.5}, {1, -0.5}}},
        {ent_hyperbola, {1, 0, -1, 0, 0, -1}, {{std::sqrt(2), -1}, {std::sqrt(5), 2}}},
        {ent_hyperbola, {1, 0, -1, 0, 0, -1}, {{-std::sqrt(2), 1}, {-std::sqrt(5), 2}}},
    };
    samples random;
    for (const auto &[type, terms, points] : shapes)
        for (int run = 0; run < 300; ++run) {
            const double angle = random.number(-pi, pi), c = std::cos(angle), s = std::sin(angle);
            const double x = random.number(-5, 5), y = random.number(-5, 5);
            const double size = std::pow(10, random.number(-8, 8)); // the equation stays the same
            // Own coordinates are (c, s) (p - origin) and (-s, c) (p - origin).
            double carried[6] = {
                terms[0] * c * c + terms[2] * s * s,
                2 * c * s * (terms[0] - terms[2]),
                terms[0] * s * s + terms[2] * c * c,
                -s * terms[4],
                c * terms[4],
                terms[5],
            };
            // The linear terms are kept aside because the shift by (x, y) needs their old values
            // after carried[3] and carried[4] are overwritten. With angle 0 and origin (1, 0), x^2
            // + 4y^2 - 4 becomes x^2 - 2x + 4y^2 - 3.
            const double d = carried[3], e = carried[4];
            carried[5] += carried[0] * x * x + carried[1] * x * y + carried[2] * y * y - d * x - e * y;
            carried[3] = d - 2 * carried[0] * x - carried[1] * y;
            carried[4] = e - 2 * carried[2] * y - carried[1] * x;
            vector ends[2];
            // The inverse of the rotation above takes the ends from the own system to where the
            // conic stands.
            for (int i = 0; i < 2; ++i)
                put_3d_vector(x + c * points[i][0] - s * points[i][1], y + s * points[i][0] + c * points[i][1], 0,
                              ends[i]);
            for (double &term : carried)
                term *= size;
            // Taken before the calls below, so that the last check does not depend on what they
            // leave in carried.
            const std::vector<double> equation(carried, carried + 6);

            ASSERT_EQ(conic_eqn_type(carried), type);
            const owned<conic> made(make_entity<conic>(type));
            ASSERT_EQ(conic_eqn_to_entity(carried, ends[0], ends[1], made.get()), 0) << type << " run " << run;
            ASSERT_GT(made->a, 0);              // parabolas open along their own y axis
            if (!is_full_ellipse(made.get())) { // which begins on its major axis
                ASSERT_THAT(eval(made.get(), 0).point, near(ends[0], 1e-6));
                ASSERT_THAT(eval(made.get(), 1).point, near(ends[1], 1e-6));
            }
            // A point between the ends shows that the right curve joins them, and is the one
            // position check a full ellipse gets. Dividing by size makes the tolerance the same
            // for all scales.
            ASSERT_NEAR(value_at(equation.data(), eval(made.get(), 0.4).point) / size, 0, 1e-6);
        }
}

// Here the constant term is zero though the vertex is elsewhere: y = x^2 + 2x has its vertex at
// (-1, -1). The random origins of the test above hardly ever lead to this case.
TEST(Conics, ParabolaMayPassTheOriginBesideItsVertex) {
    const struct {
        double terms[6];
        vector ends[2];
    } parabolas[] = {
        {{1, 0, 0, 2, -1, 0}, {{-2, 0, 0}, {1, 3, 0}}}, // y = x^2 + 2x
        {{0, 0, 1, -1, 2, 0}, {{3, 1, 0}, {0, -2, 0}}}, // x = y^2 + 2y
    };
    for (const auto &[equation, ends] : parabolas) {
        double terms[6];
        std::copy_n(equation, 6, terms);
        const owned<conic> made(make_entity<conic>(ent_parabola));
        ASSERT_EQ(conic_eqn_to_entity(terms, ends[0], ends[1], made.get()), 0);
        EXPECT_THAT(eval(made.get(), 0).point, near(ends[0]));
        EXPECT_THAT(eval(made.get(), 1).point, near(ends[1]));
    }
}

TEST(Conics, EquationsOfNoConicAreRefused) {
    const double equations[][6] = {
        {1, 0, -1, 0, 0, 0}, // two lines
        {1, 0, 1, 0, 0, 1},  // no point at all
        {0, 0, 0, 1, 1, 1},  // a line
        {1, 0, 1, not_a_number, 0, -1},
    };
    const vector end1 = {1, 0, 0}, end2 = {0, 1, 0};
    for (const auto &equation : equations) {
        // The terms are handed over as a copy, since the table is const.
        double terms[6];
        std::copy_n(equation, 6, terms);
        conic made = {};
        EXPECT_EQ(conic_eqn_to_entity(terms, end1, end2, &made), 26);
    }
}

TEST(Conics, TiltedCircleIsAnEllipse) {
    const vector center = {1, 2, 0}, point = {1, 5, 0};
    conic *made = nullptr;
    // The circle has radius 3, from (1, 2) to (1, 5). Tilted by pi / 3 its other half axis is 3 *
    // cos(pi / 3) = 1.5, so a quarter turn from the top ends at (1 - 1.5, 2).
    ASSERT_EQ(center_point_angle_ellipse(center, point, pi / 3, 0, pi / 2, &made), 0);
    const owned<conic> ellipse(made);
    EXPECT_THAT(ellipse->end1, near({1, 5, 0}));
    EXPECT_THAT(ellipse->end2, near({-0.5, 2, 0}));
    // With the point on the center there is no radius and no direction for the axis, which is
    // refused with 3.
    EXPECT_EQ(center_point_angle_ellipse(center, center, 1, 0, 1, &made), 3);
}
