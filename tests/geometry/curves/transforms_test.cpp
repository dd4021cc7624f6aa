#include "geometry/curves/transforms.h"

#include "base/growable_array.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

const matrix moved = {1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 2, 3};
const matrix turned_and_doubled = {0, -2, 0, 2, 0, 0, 0, 0, 2, 1, 2, 3};
const matrix mirrored = {-1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};

} // namespace

TEST(DrawingTransform, PointsStayInThePlane) {
    const owned<line_ent> line = make_line({0, 0, 5}, {1, 0, 5});
    EXPECT_EQ(trf_x_one_entity(moved, line.get()), 0);
    EXPECT_THAT(line->end1, ElementsAre(1, 2, 0));
    EXPECT_THAT(line->end2, ElementsAre(2, 2, 0));

    const owned<spline> curve = make_wave(2, 1);
    curve->points[0][2] = 2.7;
    trf_x_one_entity(moved, curve.get());
    EXPECT_THAT(curve->points[0], ElementsAre(1, 2, 2)); // free curves keep the whole part of their level
}

// But for two types: a mirrored 2D arc keeps its flip, and so runs the other way; free curves are cut to whole levels.
TEST(DrawingTransform, MovesAllPointsAlike) {
    for (const double *transform : {turned_and_doubled, mirrored})
        for (const sample_entity &sample : sample_entities()) {
            const int type = base_type(sample.curve.get());
            if (!sample.is_planar || type == ent_compcrv || type == ent_trf_arc) continue;
            SCOPED_TRACE(sample.name);
            const bool runs_back = type == ent_arc && transform == mirrored;
            const bool is_circle = type == ent_circle;
            const evaluated before = eval(sample.curve.get(), 0.3);
            ASSERT_EQ(trf_x_one_entity(transform, sample.curve.get()), 0);
            if (is_circle) continue; // which always begins to the right of its centre
            vector expected;
            trfxpnt(transform, before.point, expected);
            const evaluated now = eval(sample.curve.get(), runs_back ? 0.7 : 0.3);
            EXPECT_NEAR(now.point[0], expected[0], 1e-9);
            EXPECT_NEAR(now.point[1], expected[1], 1e-9);
        }
}

TEST(DrawingTransform, SketchedTextKnowsTheWayBack) {
    const owned<sketched_text> label(make_entity<sketched_text>(ent_sketched_text));
    label->label->rotation_angle = 300;
    ASSERT_EQ(trf_x_one_entity(turned_and_doubled, label.get()), 0);
    EXPECT_THAT(label->position, ElementsAre(1, 2, 0));
    EXPECT_EQ(label->scale, 2);
    EXPECT_EQ(label->label->height, 2);
    EXPECT_NEAR(label->label->rotation_angle, 30, 1e-9);
    const vector place = {1, 2, 3};
    vector back;
    point_x_matrix4(label->view, place, back);
    EXPECT_THAT(back, near({0, 0, 0}));
}

TEST(Transforms, AxesOfMirroredArcsFitTheirPoints) {
    for (const sample_entity &sample : sample_entities()) {
        if (base_type(sample.curve.get()) != ent_trf_arc) continue;
        trf_arc *arc = entity_as<trf_arc>(sample.curve.get());
        ASSERT_EQ(transform_3d_entity(mirrored, arc), 0);
        vector z_axis;
        cross(arc->axes[0], arc->axes[1], z_axis);
        EXPECT_THAT(arc->axes[2], near(z_axis));
    }
}

TEST(Transforms, SomeTypesAreRefused) {
    const owned<> circle = make_circle({0, 0}, 1), arc = make_arc({0, 0}, 1, 0, 1), variant = make_line({0, 0}, {1, 0}),
                  axis(make_entity<entity>(ent_axis)), dummy(make_entity<entity>(ent_dummy));
    variant->type |= ent_variant_8000;
    EXPECT_EQ(transform_3d_entity(moved, circle.get()), 52);
    EXPECT_EQ(transform_3d_entity(moved, arc.get()), 52);
    EXPECT_EQ(transform_3d_entity(moved, variant.get()), 4);
    EXPECT_EQ(transform_3d_entity(moved, axis.get()), 0);
    EXPECT_EQ(trf_x_one_entity(moved, variant.get()), 4);
    EXPECT_EQ(trf_x_one_entity(moved, axis.get()), 4);
    EXPECT_EQ(trf_x_one_entity(moved, dummy.get()), 4);
}

// What has no scale, or leaves the plane, must not leave numbers that are none.
TEST(Transforms, HopelessOnesChangeNothing) {
    const matrix flat = {}, tilted = {1, 0, 0, 0, 0, -1, 0, 1, 0, 0, 0, 0};
    const owned<qel_arc> arc = make_arc({1, 2}, 3, 0.5, 2);
    for (const double *transform : {flat, tilted}) {
        const evaluated before = eval(arc.get(), 0.3);
        EXPECT_EQ(trf_x_one_entity(transform, arc.get()), 26);
        EXPECT_THAT(eval(arc.get(), 0.3).point, ElementsAreArray(before.point));
    }
    const matrix broken = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, not_a_number, 0};
    const owned<line_ent> line = make_line({1, 2}, {3, 4});
    EXPECT_EQ(trf_x_one_entity(broken, line.get()), 26);
    EXPECT_EQ(transform_3d_entity(broken, line.get()), 26);
    EXPECT_THAT(line->end1, ElementsAre(1, 2, 0));

    const owned<arc_z> in_space = make_arc_z({1, 2}, 3, {1, 0}, {0, 0, 1}, 2);
    EXPECT_EQ(transform_3d_entity(flat, in_space.get()), 3);
    EXPECT_THAT(in_space->z_axis, ElementsAre(0, 0, 1));
}

TEST(Transforms, ListsAreConvertedInPlace) {
    entity *first = make_circle({1, 2}, 3).release(), *second = make_line({0, 0}, {1, 0}).release();
    first->next = second;
    second->prev = first;
    EXPECT_EQ(transform_3d_entlist(turned_and_doubled, &first), 0);
    EXPECT_EQ(first->type, ent_arc_z);
    EXPECT_EQ(first->next, second);
    EXPECT_EQ(second->prev, first);
    EXPECT_EQ(entity_as<arc_z>(first)->radius, 6);
    EXPECT_THAT(entity_as<line_ent>(second)->end2, ElementsAre(1, 4, 3));
    release_entity_list(first);
}

TEST(Transforms, CosmeticEntityMovesItsSystemOrItsList) {
    for (const bool has_system : {true, false}) {
        entity *made;
        alloc_cosmetic_ent(cosmetic_entity_list, 1, nullptr, make_line({0, 0}, {1, 0}).release(), nullptr, 0, &made);
        const owned<cosmetic_ent> cosmetic(entity_as<cosmetic_ent>(made));
        if (!has_system) relmem(&cosmetic->system);
        EXPECT_EQ(transform_3d_entity(moved, made), 0);
        const double *origin = has_system ? cosmetic->system + 9 : entity_as<line_ent>(*cosmetic->list)->end1;
        EXPECT_THAT(std::vector(origin, origin + 3), ElementsAre(1, 2, 3));
    }
}

TEST(Flattening, PutsAllPointsOnALevel) {
    for (const sample_entity &sample : sample_entities()) {
        const int type = base_type(sample.curve.get());
        if (type == ent_trf_arc || type == ent_arc_z || type == ent_compcrv || type == ent_arrow) continue;
        SCOPED_TRACE(sample.name);
        const evaluated before = eval(sample.curve.get(), 0.3);
        set_entity_zcoords(sample.curve.get(), 4);
        const evaluated now = eval(sample.curve.get(), 0.3);
        EXPECT_NEAR(now.point[0], before.point[0], 1e-9);
        EXPECT_NEAR(now.point[1], before.point[1], 1e-9);
        EXPECT_NEAR(now.point[2], type == ent_arc || type == ent_circle ? 0 : 4, 1e-9);
    }
}

TEST(Flattening, UprightConicKeepsItsAxes) {
    const matrix upright = {1, 0, 0, 0, 0, -1, 0, 1, 0, 0, 0, 7};
    const owned<conic> ellipse = make_conic(ent_ellipse, 5, 2, 0, 1, upright);
    set_entity_zcoords(ellipse.get(), 4);
    EXPECT_THAT(ellipse->system, ElementsAre(1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 0, 4));
    EXPECT_EQ(ellipse->a, 5);
}

TEST(Coordinates, AnglesOfAllPointsAreConverted) {
    const owned<polyline_ent> line = make_polyline({{180, 180}, {90, 90}});
    ang_to_rad_uv_ent(deg_to_rad, '$', line.get());
    EXPECT_THAT(line->points[0], near({std::numbers::pi, 180, 0}));
    ang_to_rad_uv_ent(deg_to_rad, 'x', line.get());
    EXPECT_THAT(line->points[1], near({std::numbers::pi / 2, 90, 0}));
}
