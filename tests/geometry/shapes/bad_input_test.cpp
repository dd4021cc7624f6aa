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
    for (const double x : {not_a_number, infinite}) {
        all.push_back(make_line({x, 0}, {1, 1}));
        all.push_back(make_arc({0, x}, 1, 0, 1));
        all.push_back(make_arc({0, 0}, x, 0, 1));
        all.push_back(make_circle({0, 0}, x));
        all.push_back(make_polyline({{x, 0}, {1, 1}, {2, 0}}));
        all.push_back(make_b_spline(2, {0, 0, 0, 1, 1, 1}, {{0, 0}, {x, 1}, {2, 0}}));
        all.push_back(make_b_spline(2, {0, 0, 0, x, x, x}, {{0, 0}, {1, 1}, {2, 0}}));
        owned<spline> curve = make_wave(4, x);
        all.push_back(std::move(curve));
    }
    all.push_back(make_b_spline(2, {0, 0, 0, 0, 0, 0}, {{0, 0}, {1, 1}, {2, 0}}));
    all.push_back(make_polyline({{1, 1}}));
    return all;
}

bool is_finite(const entity *e) {
    for (const double t : {0.0, 0.5, 1.0})
        if (!is_finite_n(3, eval(e, t).point)) return false;
    return true;
}

} // namespace

TEST(UnsoundEntities, AreAnsweredAndMakeNoOthers) {
    const outline box = {-1, -1, -1, 1, 1, 1};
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
        EXPECT_TRUE(trim_sec_entity(e, 0.2, 0.7, &piece) || is_finite(piece));
        release_sec_entity(piece);
        for (const int flags : {0, +PRJ_ELLIPSE, +PRJ_BSPLINE, +PRJ_EDGE_ON, +PRJ_POINT_IF_DEGENERATE}) {
            entity *copy = curve_copy(e);
            EXPECT_TRUE(project_entity_to_plane(nullptr, &copy, flags, 0, 0) || is_finite(copy)) << flags;
            release_sec_entity(copy);
        }
        entity *copy = curve_copy(e);
        clip_entlist_to_outline(&copy, box);
        release_entity_list(copy);
        entity *first, *second;
        split_entity(curve_copy(e), 0.5, 1e-3, &first, &second);
        release_sec_entity(first);
        release_sec_entity(second);
    }
}
