/*
 * Feeds geometry functions with records that are empty, have no size or hold coordinates that are
 * not finite. unsound_entities builds them, the first test passes each one alone through
 * measuring, trimming, converting, projecting, clipping and splitting, and the second pairs them
 * with each other and with sound curves. A function may refuse such input, but where its result is
 * checked, anything it reports as found must be finite. The other calls only have to return.
 */
#include "base/growable_array.h"
#include "geometry/geometry.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

namespace {

// Entities that hold nothing, have no size, or whose coordinates are no numbers.
std::vector<owned<>> unsound_entities() {
    std::vector<owned<>> all;
    for (const int type : {ent_point, ent_line, ent_arc, ent_circle, ent_spline, ent_arc_z, ent_csys, ent_b_spline,
                           ent_trf_arc, ent_arrow, ent_ellipse, ent_parabola, ent_hyperbola, ent_polyline, ent_polygon,
                           ent_compcrv, ent_filled_dot, ent_placeholder, ent_vertex})
        all.emplace_back(make_entity<entity>(type));
    // The two behave differently in checks: comparisons with a NaN are false, while infinity
    // passes a test such as radius > 0.
    for (const double x : {not_a_number, infinite}) {
        all.push_back(make_line({x, 0}, {1, 1}));
        all.push_back(make_arc({0, x}, 1, 0, 1));
        // An infinite radius also yields a NaN, since the start angle 0 makes end1.y the product
        // of infinity and 0.
        all.push_back(make_arc({0, 0}, x, 0, 1));
        all.push_back(make_circle({0, 0}, x));
        all.push_back(make_polyline({{x, 0}, {1, 1}, {2, 0}}));
        all.push_back(make_b_spline(2, {0, 0, 0, 1, 1, 1}, {{0, 0}, {x, 1}, {2, 0}}));
        all.push_back(make_b_spline(2, {0, 0, 0, x, x, x}, {{0, 0}, {1, 1}, {2, 0}}));
        owned<spline> curve = make_wave(4, x);
        all.push_back(std::move(curve));
    }
    // Equal knots leave the curve no parameter range at all.
    all.push_back(make_b_spline(2, {0, 0, 0, 0, 0, 0}, {{0, 0}, {1, 1}, {2, 0}}));
    all.push_back(make_polyline({{1, 1}}));
    return all;
}

bool is_finite(const entity *e) {
    // Looks at both ends and the middle only, which is enough to notice a NaN or infinity that has
    // spread through a record.
    for (const double t : {0.0, 0.5, 1.0})
        if (!is_finite_n(3, eval(e, t).point)) return false;
    return true;
}

} // namespace

TEST(UnsoundEntities, AreAnsweredAndMakeNoOthers) {
    const outline box = {-1, -1, -1, 1, 1, 1};
    // The square is closed by repeating its first corner, which is why 5 points are passed below.
    const vector square[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, up = {0, 0, 1};
    for (const owned<> &unsound : unsound_entities()) {
        const entity *e = unsound.get();
        SCOPED_TRACE("type " + std::to_string(e->type));
        vector start, end;
        double length;
        ent_length(e, &length);
        entity_in_plane_tol(e, start, end, 1e-3, 1);
        entity_in_given_plane(e, nullptr, up, square[0], 1e-3);
        is_entity_in_poly(e, square, 5);
        entity_is_arc_geometrically(e, 1e-3, nullptr, nullptr, nullptr);
        entity_is_a_point(e, 1e-3);
        is_entity_proj_line(e, nullptr, start, end);

        entity *piece = nullptr;
        // The piece is looked at only when the answer is 0, because || stops at a refusal. It
        // starts as null, so there is a definite value to release either way.
        EXPECT_TRUE(trim_sec_entity(e, 0.2, 0.7, &piece) || is_finite(piece));
        release_sec_entity(piece);
        const owned<b_spline> converted(alloc_b_spline());
        EXPECT_TRUE(entity_to_bspline(e, converted.get()) || is_finite(converted.get()));
        // The unary plus makes each flag a plain int like the 0, as a braced list in a loop needs
        // one type.
        for (const int flags : {0, +PRJ_ELLIPSE, +PRJ_BSPLINE, +PRJ_EDGE_ON, +PRJ_POINT_IF_DEGENERATE}) {
            // Projection may replace the curve through the pointer, so each round takes a new copy
            // and releases whatever the pointer holds afterwards.
            entity *copy = curve_copy(e);
            EXPECT_TRUE(project_entity_to_plane(nullptr, &copy, flags, 0, 0) || is_finite(copy)) << flags;
            release_sec_entity(copy);
        }
        entity *copy = curve_copy(e);
        clip_entlist_to_outline(&copy, box);
        // Clipping can leave several pieces, so the result is released as a list.
        release_entity_list(copy);
        entity *first, *second;
        // The copy is handed over and not released here. Both pointers start without a value, so
        // this relies on split_entity setting them even when it cannot split.
        split_entity(curve_copy(e), 0.5, 1e-3, &first, &second);
        release_sec_entity(first);
        release_sec_entity(second);
    }
}

// Neither among each other nor with sound ones. What is found is a place.
TEST(UnsoundEntities, MeetOthersAtPlacesOrNotAtAll) {
    std::vector<owned<>> all = unsound_entities();
    all.push_back(make_line({-5, 0.5}, {5, 0.5}));
    all.push_back(make_circle({0, 0}, 1));
    all.push_back(make_wave(5, 2));
    const vector along = {1, 0, 0}, point = {0.5, 0.5, 0};
    for (const owned<> &first : all) {
        SCOPED_TRACE("type " + std::to_string(first->type));
        double t = 0, distance;
        // The two answers have opposite senses: here a nonzero value means refusal, while
        // point_on_entity returns true for a hit. The sum is finite only if both numbers are.
        EXPECT_TRUE(normal_to_entity(first.get(), point, nullptr, &t, &distance) || std::isfinite(t + distance));
        EXPECT_TRUE(!point_on_entity(first.get(), point, 1e-3, &t, nullptr) || std::isfinite(t));
        double *params = nullptr;
        find_all_tangents(along, first.get(), &params);
        for (const double at : xar_elements(params))
            EXPECT_TRUE(std::isfinite(at));
        xar_free(&params);
        // Each pair is met in both orders and each entity also meets itself: 40 entities give 1600
        // pairs, with three sets of flags each.
        for (const owned<> &second : all)
            for (const int flags : {0, IX_EXACT | IX_OVERLAPS, +IX_EXTENDED}) {
                vector *points = nullptr;
                param_pair *pairs = nullptr;
                entity_x_entity_low(first.get(), second.get(), 1e-3, &points, &pairs, flags);
                for (const vector &place : xar_elements(points))
                    EXPECT_TRUE(is_finite_n(3, place)) << second->type << ", flags " << flags;
                xar_free(&points);
                xar_free(&pairs);
                double ranges[4][2];
                overlapping_entities(first.get(), second.get(), ranges[0], ranges[1], ranges[2], ranges[3]);
                same_entity(first.get(), second.get(), 1e-3);
                equal_ent(first.get(), second.get(), 1e-3);
            }
    }
}
