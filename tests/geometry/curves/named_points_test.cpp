/*
 * Checks access to points of a curve by name or number, the tangents at its ends, and vertices
 * that record which ends of which entities meet. Named points are compared with eval, so they
 * follow the direction in which the curve runs. The vertex test is one sequence of calls on a
 * single record, in which each step relies on the state left by those before.
 */
#include "geometry/curves/named_points.h"

#include "geometry/curves/vertices.h"
#include "geometry/records/entity_lists.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

TEST(NamedPoints, AreThoseOfTheCurveAsItRuns) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const bool has_ends = !entity_without_ends(sample.curve.get());
        for (const auto &[type, t] : {std::pair{start_point, 0.}, {middle_point, 0.5}, {end_point, 1.}}) {
            vector point;
            // A curve without ends refuses all three names, the middle included, with 32.
            const int expected = has_ends ? 0 : 32;
            ASSERT_EQ(copy_entity_point(sample.curve.get(), type, point), expected);
            if (has_ends) {
                EXPECT_THAT(point, near(eval(sample.curve.get(), t).point, 1e-9));
            }
        }
    }
}

// An arc over a full turn counts as a curve without ends, so the strict call refuses its start.
// The weak one still returns the stored end, and the center is available either way.
TEST(NamedPoints, WholeTurnKeepsItsStoredEnds) {
    const owned<qel_arc> turn = make_arc({0, 0}, 2, 0, 2 * std::numbers::pi);
    vector point;
    EXPECT_EQ(copy_entity_point(turn.get(), start_point, point), 32);
    EXPECT_EQ(copy_entity_point_weak(turn.get(), start_point, point), 0);
    EXPECT_THAT(point, ElementsAre(2, 0, 0));
    EXPECT_EQ(copy_entity_point(turn.get(), center_point, point), 0);
    EXPECT_THAT(point, ElementsAre(0, 0, 0));
}

TEST(NamedPoints, SplinePointsHaveNumbers) {
    const owned<spline> curve = make_wave(4, 0);
    int third, none;
    // Numbers begin at 0, so 2 is the third point. Joined with start_point by a bitwise or, the
    // number decides: the result is (2, 0, 0), not the start. Number 4 is past the last of the
    // four points.
    get_pnt_idx_mask(2, &third);
    get_pnt_idx_mask(4, &none);
    vector point;
    EXPECT_EQ(copy_entity_point(curve.get(), third | start_point, point), 0);
    EXPECT_THAT(point, ElementsAre(2, 0, 0));
    EXPECT_EQ(copy_entity_point(curve.get(), none | start_point, point), 32);
}

TEST(EndTangents, PointAwayFromTheCurve) {
    for (const sample_entity &sample : sample_entities()) {
        vector tangent;
        // Flipped curves and those that have no end tangent are passed over.
        if (sample.curve->flip == -1 || get_end_tan(sample.curve.get(), 1, tangent)) continue;
        SCOPED_TRACE(sample.name);
        vector back = {}, on = {};
        // The derivative at 0 points into the curve, so end 1 has its opposite, while end 2 has
        // the derivative at 1 as it is. A line from (0, 0) to (4, 0) gives (-1, 0) and (1, 0).
        scvec(-1, eval(sample.curve.get(), 0).first, back);
        normalize_vector(back, back);
        EXPECT_THAT(tangent, near(back));
        EXPECT_EQ(get_end_tan(sample.curve.get(), 2, tangent), 0);
        normalize_vector(eval(sample.curve.get(), 1).first, on);
        EXPECT_THAT(tangent, near(on));
    }
}

TEST(Vertices, KnowWhichEndsMeet) {
    const owned<line_ent> line = make_line({1, 2}, {5, 2}), other = make_line({5, 2}, {5, 9});
    line->id = 3;
    other->id = 4;
    const owned<vertex_ent> vertex(make_entity<vertex_ent>(ent_vertex));
    // The second round repeats both registrations; they succeed again but must not add entries, so
    // the count stays 2.
    for (int repeated = 0; repeated < 2; ++repeated) {
        EXPECT_EQ(register_ent_with_vertex(vertex.get(), line.get(), 2), 0);
        EXPECT_EQ(register_ent_with_vertex(vertex.get(), other.get(), 1), 0);
    }
    EXPECT_EQ(count_ents_in_vertex(vertex.get()), 2);
    EXPECT_THAT(vertex->position, ElementsAre(5, 2, 0));
    EXPECT_EQ(which_ent_end_on_vertex(vertex.get(), 4), 1);
    EXPECT_TRUE(ent_ends_on_vertex(vertex.get(), line.get(), 2));
    EXPECT_FALSE(ent_ends_on_vertex(vertex.get(), line.get(), 1));

    int ids[2] = {}, ends[2] = {};
    // With room for one entry just ids[0] is filled, ids[1] keeps its 0 and the result is 0. With
    // room for both the result is their number. Null is accepted for the ends.
    EXPECT_EQ(around_vertex_ent(vertex.get(), 1, ids, ends), 0);
    EXPECT_THAT(ids, ElementsAre(3, 0));
    EXPECT_EQ(around_vertex_ent(vertex.get(), 2, ids, nullptr), 2);
    EXPECT_THAT(ids, ElementsAre(3, 4));

    EXPECT_EQ(replace_ent_in_vertex(vertex.get(), 3, 9, 2), 0);
    // The first call has already replaced id 3 by 9, so there is no entry left to replace and the
    // answer is 4.
    EXPECT_EQ(replace_ent_in_vertex(vertex.get(), 3, 9, 2), 4);
    // Must come last of the changes: once the vertex is a dummy it takes no more registrations and
    // answers 4. A line is no vertex, so the same call returns 0 for it.
    EXPECT_EQ(make_vertex_dummy(vertex.get(), 5), 1);
    EXPECT_EQ(register_ent_with_vertex(vertex.get(), line.get(), 1), 4);
    EXPECT_EQ(make_vertex_dummy(line.get(), 5), 0);
}
