/*
 * Cuts curves at parameters from 0 to 1 and checks the ends of what remains, the refusals and the
 * codes that go with them. Single curves, composite curves and frames each have a trimming
 * function of their own, and split_entity makes two pieces of one curve. Lengths decide what is
 * too short to keep and when a parameter snaps to an end or a joint, so the samples have round
 * lengths that turn parameters into distances. New pieces are owned by the tests and go into owned
 * pointers at once.
 */
#include "base/growable_array.h"
#include "geometry/records/frames.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/trimming.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi;

// Splits a curve that it takes over and owns what comes out. The second piece is null where the
// curve wasn't divided in two.
struct pieces {
    owned<> first, second;

    pieces(owned<> e, double t, double tolerance = 0.01) {
        entity *one, *other;
        // Both pointers are read right afterwards, so the call has to set them even if there is no
        // second piece.
        split_entity(e.release(), t, tolerance, &one, &other);
        first.reset(one);
        second.reset(other);
    }
};

} // namespace

TEST(Trimming, CircleBecomesAnArc) {
    const owned<circle> whole = make_circle({1, 2}, 3);
    // The stretch from one quarter to three quarters is the same from either direction, so the
    // angles hold for both flips. What changes is the end it starts from: (1, 5) as the circle
    // stands and (1, -1) when it is flipped.
    for (const int flip : {1, -1}) {
        whole->flip = flip;
        entity *made = nullptr;
        ASSERT_EQ(trim_sec_entity(whole.get(), 0.25, 0.75, &made), 0);
        const owned<qel_arc> arc(entity_as<qel_arc>(made));
        EXPECT_EQ(arc->type, ent_arc);
        EXPECT_DOUBLE_EQ(arc->start_angle, pi / 2);
        EXPECT_DOUBLE_EQ(arc->end_angle, 3 * pi / 2);
        EXPECT_THAT(flip == 1 ? arc->end1 : arc->end2, near(eval(whole.get(), 0.25).point));
    }
}

TEST(Trimming, WrongPiecesAndIntervalsChangeNothing) {
    const owned<> line = make_line({0, 0}, {10, 0}), arc = make_arc({0, 0}, 1, 0, 1);
    entity *given = arc.get(), *none = nullptr;
    // The output must be null on entry, and here it already holds the arc.
    EXPECT_EQ(trim_sec_entity(line.get(), 0, 0.5, &given), 26);
    EXPECT_EQ(trim_sec_entity(line.get(), not_a_number, 0.5, &none), 26);
    EXPECT_EQ(check_and_trim(line.get(), 0.6, 0.5, 0.1, &none), 26);
    // The line is 10 long, so a distance of 0.1 is 0.01 in the parameter. A stretch of 0.009 is
    // too short and one of 0.011 is long enough. An interval that runs backwards gets another code
    // than one that is short.
    EXPECT_EQ(check_and_trim(line.get(), 0.5, 0.5, 0.1, &none), 3);
    EXPECT_EQ(check_and_trim(line.get(), 0.5, 0.509, 0.1, &none), 3);
    // No refused call has left anything behind, which also makes the variable fit for the next
    // one.
    EXPECT_EQ(none, nullptr);
    ASSERT_EQ(check_and_trim(line.get(), 0.5, 0.511, 0.1, &none), 0);
    const owned<> piece(none);
}

TEST(Trimming, SplitPiecesMeetAtTheParameter) {
    const pieces line(make_line({0, 0}, {10, 0}), 0.3);
    ASSERT_TRUE(line.second);
    EXPECT_THAT(eval(line.first.get(), 1).point, ElementsAre(3, 0, 0));
    EXPECT_THAT(eval(line.second.get(), 0).point, ElementsAre(3, 0, 0));
    EXPECT_THAT(eval(line.second.get(), 1).point, ElementsAre(10, 0, 0));

    // What would be too short is dropped.
    const pieces at_start(make_line({0, 0}, {10, 0}), 0.001), at_end(make_line({0, 0}, {10, 0}), 0.999);
    // A parameter of 0.001 is 0.01 along the line, no more than the tolerance. The rest is in the
    // first piece both times, even where it is the stretch after the parameter.
    EXPECT_FALSE(at_start.second);
    EXPECT_FALSE(at_end.second);
    EXPECT_THAT(eval(at_start.first.get(), 0).point, near({0.01, 0, 0}));
    EXPECT_THAT(eval(at_end.first.get(), 1).point, near({9.99, 0, 0}));

    const pieces opened(make_circle({0, 0}, 1), 0.3);
    EXPECT_FALSE(opened.second);
    EXPECT_EQ(opened.first->type, ent_arc);
    // A closed curve has no ends to divide, so it is opened at the parameter instead: 0.3 of a
    // turn is 0.6 pi, and the arc runs on from there for a whole turn.
    EXPECT_DOUBLE_EQ(entity_as<qel_arc>(opened.first.get())->start_angle, 0.6 * pi);
    EXPECT_DOUBLE_EQ(entity_as<qel_arc>(opened.first.get())->end_angle, 2.6 * pi);

    owned<> construction = make_line({0, 0}, {10, 0});
    // The flag is added to the type, and a curve that carries it is not split.
    construction->type |= ent_construction;
    EXPECT_FALSE(pieces(std::move(construction), 0.5).second);
}

TEST(Trimming, CompositeCurveKeepsTheMembersOfTheStretch) {
    const owned<compcrv> curve =
        make_compcrv({{make_line({0, 0}, {4, 0}).release()}, {make_line({4, 4}, {4, 0}).release(), -1}});
    const owned<compcrv> piece(make_entity<compcrv>(ent_compcrv));
    int count;
    ASSERT_EQ(trim_compcrv(curve.get(), 0.5, 1, piece.get(), &count), 0);
    EXPECT_EQ(count, 1);
    EXPECT_THAT(eval(piece.get(), 0.25).point, ElementsAre(4, 1, 0));

    // The piece still has the member from the first trim, which must be replaced and not added to.
    ASSERT_EQ(trim_compcrv(curve.get(), 0.25, 0.75, piece.get(), &count), 0);
    EXPECT_EQ(count, 2);
    EXPECT_THAT(eval(piece.get(), 0).point, ElementsAre(2, 0, 0));
    EXPECT_THAT(eval(piece.get(), 1).point, ElementsAre(4, 2, 0));

    // A curve can't be trimmed into itself.
    EXPECT_EQ(trim_compcrv(curve.get(), 0, 1, curve.get(), &count), 26);
    // Set last, since a closed curve is refused and the steps above need an open one.
    curve->closed = 1;
    EXPECT_EQ(trim_compcrv(curve.get(), 0, 0.5, piece.get(), &count), 13);
}

TEST(Trimming, ParameterSnapsToEndsAndJoints) {
    const owned<> line = make_line({0, 0}, {10, 0});
    const owned<compcrv> curve =
        make_compcrv({{make_line({0, 0}, {10, 0}).release()}, {make_line({10, 0}, {20, 0}).release()}});
    // The 0.05 is a distance. On the line of 10 a parameter of 0.001 is 0.01 from the start and
    // snaps. On the curve of 20 the parameter 0.4999 is 0.002 from the joint and snaps, but 0.4 is
    // 2 away and stays.
    const struct {
        const entity *e;
        double t, snapped;
    } cases[] = {
        {line.get(), 0.001, 0},  {line.get(), 0.999, 1},     {line.get(), 0.5, 0.5},
        {curve.get(), 0.4, 0.4}, {curve.get(), 0.4999, 0.5}, {curve.get(), 0.9999, 1},
    };
    for (const auto &[e, t, snapped] : cases) {
        double found;
        round_up_entity_param(e, t, 0.05, &found);
        EXPECT_EQ(found, snapped);
    }
}

TEST(Trimming, FrameTrimsItsFreeCurvesAndTheRangesOfOtherMembers) {
    const owned<frame> source(alloc_frame()), piece(alloc_frame());
    const owned<spline> wave = make_wave(5, 1);
    frame_member *given = xar_extend(&source->members, 2);
    given[0].end = 1;
    given[0].curve = wave.get();
    given[0].kind = 3;
    // The curve belongs to wave, so the frame must not free it.
    given[0].flags = frame_member_borrowed;
    // This member has no curve, just a range from 2 to 6. A quarter of the way is 3 and half of it
    // 4.
    given[1].start = 2;
    given[1].end = 6;
    ASSERT_EQ(trim_frame(source.get(), 0.25, 0.5, piece.get()), 0);
    const frame_member *members = piece->members;
    // The piece gets a trimmed curve of its own in place of the borrowed one.
    EXPECT_NE(members[0].curve, wave.get());
    EXPECT_TRUE(frame_member_owns_curve(members));
    EXPECT_THAT(eval(members[0].curve, 1).point, near(eval(wave.get(), 0.5).point));
    EXPECT_EQ(members[1].start, 3);
    EXPECT_EQ(members[1].end, 4);
}
