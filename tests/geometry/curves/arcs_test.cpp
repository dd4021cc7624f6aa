/*
 * Checks flat arcs, circles and arcs in space: building them from points, converting one kind into
 * another, turning them over, moving parameters by whole turns and cutting one arc out of another.
 * Many tests compare two entities by evaluating them at equal parameters, so a change of
 * representation counts as right when the course stays. Some functions replace an entity behind
 * the caller's pointer, so ownership is released before such a call and taken up again after it.
 */
#include "geometry/curves/arcs.h"

#include "base/growable_array.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi, degree = pi / 180;

// Comparing the first derivative besides the point makes sure that both run in the same direction
// and at the same speed.
void expect_same_course(const entity *a, const entity *b) {
    for (const double t : {0., 0.3, 1.}) {
        const evaluated at = eval(a, t), same = eval(b, t);
        EXPECT_THAT(at.point, near(same.point)) << t;
        EXPECT_THAT(at.first, near(same.first)) << t;
    }
}

} // namespace

TEST(Arcs, ArcThroughThreePointsPassesTheSecond) {
    // The angles are those of the three points, followed by the expected range. From 350 over 10
    // to 30 the arc passes zero, so its end is 30 + 360 = 390. The same points in reverse order
    // give the same range, as the arc is stored with rising angles. With 100 in the middle it goes
    // the other way round, from 30 to 350.
    const struct {
        double angles[3], start, end;
    } cases[] = {
        {{350, 10, 30}, 350, 390}, {{30, 10, 350}, 350, 390}, {{30, 100, 350}, 30, 350}, {{350, 100, 30}, 30, 350}};
    for (const auto &[angles, start, end] : cases) {
        vector p[3];
        for (int i = 0; i < 3; ++i)
            put_3d_vector(std::cos(angles[i] * degree), std::sin(angles[i] * degree), 5, p[i]);
        // The arc begins with the angles 0 and 1, which fit none of the cases and have to be
        // overwritten.
        const owned<qel_arc> arc = make_arc({0, 0}, 1, 0, 1);
        fill_arc(p[0], p[1], p[2], arc.get());
        EXPECT_NEAR(arc->start_angle / degree, start, 1e-9);
        EXPECT_NEAR(arc->end_angle / degree, end, 1e-9);
        // The points were given at height 5, but the ends are expected at height 0, since the arc
        // is flat.
        EXPECT_THAT(arc->end1, near({std::cos(start * degree), std::sin(start * degree), 0}));
        EXPECT_THAT(arc->end2, near({std::cos(end * degree), std::sin(end * degree), 0}));
    }
}

TEST(Arcs, KeepTheirCourseInSpace) {
    for (const sample_entity &sample : sample_entities()) {
        const int type = base_type(sample.curve.get());
        if (type != ent_arc && type != ent_circle) continue;
        SCOPED_TRACE(sample.name);
        entity *in_space;
        conv_2d_ent_to_3d(sample.curve.get(), &in_space);
        const owned<> converted(in_space);
        EXPECT_EQ(in_space->type, ent_arc_z);
        expect_same_course(sample.curve.get(), in_space);
    }
}

TEST(Arcs, CompositeCurveConvertsTheMembersThatItOwns) {
    const owned<circle> borrowed = make_circle({0, 0}, 1);
    // The chain takes over the released arc, while the circle still belongs to this test. Its
    // owned mark is cleared in the next line, so that it is left alone by the conversion.
    const owned<compcrv> chain = make_compcrv({{make_arc({0, 0}, 1, 0, 1).release()}, {borrowed.get()}});
    chain->members[1].owned = 0;
    entity *same;
    conv_2d_ent_to_3d(chain.get(), &same);
    // A composite curve is converted in place and comes back as the same entity, so it must not
    // get a second owner here.
    EXPECT_EQ(same, chain.get());
    EXPECT_EQ(chain->members[0].curve->type, ent_arc_z);
    EXPECT_EQ(chain->members[1].curve, borrowed.get());
}

TEST(Arcs, WholeTurnBecomesACircleInItsPlace) {
    const owned<line_ent> before = make_line({0, 0}, {1, 0});
    // The call below may put another entity into this pointer, so the arc is held by no owner
    // until then. Links, id and color are set by hand to see that they pass to the circle.
    entity *turn = make_arc({1, 2}, 3, 1, 1 + 2 * pi).release();
    before->next = turn;
    turn->prev = before.get();
    turn->id = 7;
    turn->gen_info.color = 4;
    ASSERT_EQ(replace_one_360_arc(&turn), 1);
    const owned<> whole(turn);
    EXPECT_EQ(before->next, whole.get());
    EXPECT_EQ(whole->type, ent_circle);
    EXPECT_EQ(whole->id, 7);
    EXPECT_EQ(whole->gen_info.color, 4);
    EXPECT_EQ(entity_as<circle>(whole.get())->radius, 3);

    // An empty sweep, a half turn and an end that is no number are not whole turns. The arc stays
    // the same entity, and the test has to release it itself.
    for (const double end : {1., 1 + pi, not_a_number}) {
        entity *arc = make_arc({1, 2}, 3, 1, end).release();
        EXPECT_EQ(replace_one_360_arc(&arc), 0);
        EXPECT_EQ(arc->type, ent_arc);
        release_sec_entity(arc);
    }
}

TEST(Arcs, TurningOverKeepsTheCourse) {
    for (const int flip : {1, -1}) {
        const owned<qel_arc> arc = make_arc({1, 2}, 3, 0.5, 2), turned_arc = make_arc({1, 2}, 3, 0.5, 2);
        arc->flip = turned_arc->flip = flip;
        flip_arc(turned_arc.get());
        expect_same_course(arc.get(), turned_arc.get());

        const owned<arc_z> in_space = make_arc_z({1, 2, 1}, 3, {0.6, 0, 0.8}, {0, 1, 0}, 5),
                           turned = make_arc_z({1, 2, 1}, 3, {0.6, 0, 0.8}, {0, 1, 0}, 5);
        in_space->flip = turned->flip = flip;
        flip_arc_z(turned.get());
        // An arc in space ends with a flip of 1 whichever sign it had, so the change of direction
        // must go into its other data.
        EXPECT_EQ(turned->flip, 1);
        expect_same_course(in_space.get(), turned.get());
    }
}

TEST(Arcs, ParametersComeBackByWholeTurns) {
    const owned<> half = make_arc({0, 0}, 1, 0, pi), whole = make_circle({0, 0}, 1), line = make_line({0, 0}, {1, 0});
    const owned<> parabola = make_conic(ent_parabola, 1, 0, 0, 1, nullptr);
    // A whole turn is 2 in the parameter of the half circle and 1 in that of the circle. A value
    // moves by turns to where it is least far outside 0 to 1: 1.75 becomes -0.25, which is 0.25
    // outside and not 0.75, while 1.25 stays, as -0.75 would be further off. Lines and parabolas
    // have no turns. The curves are held by reference and must outlive the table.
    const struct {
        const owned<> &curve;
        double t, expected;
    } cases[] = {{half, 1.75, -0.25}, {half, 1.25, 1.25}, {half, -0.75, 1.25}, {half, 0.5, 0.5},
                 {whole, 2.25, 0.25}, {whole, -0.1, 0.9}, {line, 5, 5},        {parabola, 7, 7}};
    for (const auto &[curve, t, expected] : cases) {
        double moved = t;
        adjust_sect_ent_param(curve.get(), &moved);
        EXPECT_NEAR(moved, expected, 1e-12) << curve->type << " at " << t;
    }
}

TEST(Arcs, PeriodIsOneTurn) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        double period;
        if (!is_periodic_entity(sample.curve.get(), &period)) {
            EXPECT_EQ(period, 0);
            continue;
        }
        const evaluated at = eval(sample.curve.get(), 0.3), later = eval(sample.curve.get(), 0.3 + period);
        EXPECT_THAT(later.point, near(at.point, 1e-9));
    }
}

TEST(Arcs, AxisIsThatOfTheCourse) {
    const owned<qel_arc> arc = make_arc({1, 2}, 3, 0.5, 2);
    // The negative flip reverses the course, so the axis must point down.
    arc->flip = -1;
    vector center, axis;
    double radius;
    ASSERT_EQ(get_arc_param_data(arc.get(), center, &radius, axis), 1);
    EXPECT_THAT(center, ElementsAre(1, 2, 0));
    EXPECT_EQ(radius, 3);
    EXPECT_THAT(axis, ElementsAre(0, 0, -1));
    EXPECT_EQ(get_entity_radius(make_line({0, 0}, {1, 0}).get(), &radius), 32);
}

// Every place of an arc is either covered by the other arc or lies on one piece.
TEST(Arcs, CuttingLeavesWhatIsNotCovered) {
    samples random;
    for (int run = 0; run < 2000; ++run) {
        const double start = random.number(-3, 9), other_start = random.number(-3, 9);
        const owned<qel_arc> arc = make_arc({1, 2}, 3, start, start + random.number(0.1, 2 * pi)),
                             other = make_arc({1, 2}, 3, other_start, other_start + random.number(0.1, 2 * pi));
        // Cutting can leave no piece, one, or two if the other arc lies within this one. Only the
        // first count entries are filled and may be read.
        qel_arc pieces[2];
        const int count = cut_arc_from_arc(arc.get(), other.get(), 1e-6, &pieces[0], &pieces[1]);
        for (int i = 0; i < 40; ++i) {
            // The samples are the middles of 40 equal parts, which keeps them off the ends of the
            // arc.
            const double angle = start + (i + 0.5) / 40 * (arc->end_angle - start);
            const int on_pieces =
                (count > 0 && angle_in_arc(angle, &pieces[0])) + (count > 1 && angle_in_arc(angle, &pieces[1]));
            // A sum of exactly 1 rules out both a gap and an overlap between the pieces and the
            // other arc.
            ASSERT_EQ(on_pieces + angle_in_arc(angle, other.get()), 1) << "run " << run;
        }
        for (int i = 0; i < count; ++i) {
            const evaluated end = eval(&pieces[i], 1);
            // The end point stored in a piece must have been updated along with its angles.
            ASSERT_THAT(pieces[i].end2, near(end.point));
        }
    }
}
