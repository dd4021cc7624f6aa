// Two transforms: that of drawings, which keeps points in the plane, and that of space. Both walk all points that a
// type is made of; what is more than points (radii, axes, tangents) they scale and turn besides.
#include "geometry/curves/transforms.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/conics.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_lists.h"
#include "math/transforms.h"

#include <algorithm>

namespace {

// The first code of several steps that isn't 0.
class first_code {
public:
    // Later codes are dropped, so callers can go on with the remaining steps after a failure and
    // still report what went wrong first.
    void note(int result) {
        if (!code) code = result;
    }
    operator int() const { return code; }

private:
    int code = ent_ok;
};

// A failure doesn't stop the walk: the entities after it are transformed as well. The link is read
// after the call, so transform must leave the entity alive and linked. An empty list gives ent_ok.
template <class Transform> int for_each_entity(entity *first, Transform transform) {
    first_code code;
    for (entity *e = first; e; e = e->next)
        code.note(transform(e));
    return code;
}

// Calls change(point) for every point of a type that is made of points alone. false for other types.
template <class Change> bool change_points(entity *e, int type, Change change) {
    const auto change_array = [&](vector *points) {
        for (vector &point : xar_elements(points))
            change(point);
    };
    switch (type) {
    case ent_line:
    case ent_center_line:
        change(entity_as<line_ent>(e)->end1);
        change(entity_as<line_ent>(e)->end2);
        return true;
    case ent_arrow:
        change(entity_as<arrow>(e)->tail);
        change(entity_as<arrow>(e)->head);
        return true;
    case ent_point:
    case ent_filled_dot:
        change(entity_as<point_ent>(e)->position);
        return true;
    case ent_polyline:
        change_array(entity_as<polyline_ent>(e)->points);
        return true;
    case ent_multiline:
        change_array(entity_as<multiline_ent>(e)->first_points);
        change_array(entity_as<multiline_ent>(e)->second_points);
        return true;
    case ent_polygon:
    case ent_picture:
        change_array(entity_as<polygon_ent>(e)->points);
        return true;
    default:
        return false;
    }
}

// Callers divide by the scale, so zero and tiny values must be kept out. A NaN fails the
// comparison, an infinite value the second test.
bool is_scale(double scale) {
    return scale > math_zero_length && std::isfinite(scale);
}

// A curve without a weight array counts as having weight 1 everywhere, so the same formulas serve
// both kinds.
double weight_of(const b_spline *curve, int index) {
    return curve->weights ? curve->weights[index] : 1;
}

// Turns the member matrices of a frame, but for kinds that the modeller keeps in place.
template <class Transform> void transform_frame(frame *f, Transform transform) {
    for (frame_member &member : xar_elements(f->members)) {
        // The borrowed bit is masked out first; otherwise a borrowed member of kind 1 to 3 would
        // fall outside the range and stay behind.
        const int flags = member.flags & ~frame_member_borrowed;
        if (flags >= 1 && flags <= 3) transform(member.system);
    }
}

// The transform of drawings.

void into_plane(const matrix transform, vector point) {
    // The z is dropped after the transform, not before, so that a tilted transform still lets the
    // old z act on x and y.
    trfxpnt(transform, point, point);
    point[2] = 0;
}

// The points of free curves keep the whole part of the z that they had.
void keep_level(const vector original, vector point) {
    // Truncation goes towards zero: 2.7 becomes 2 and -2.7 becomes -2. The original must be a copy
    // taken before the transform, as the point itself is overwritten.
    point[2] = std::trunc(original[2]);
}

void draw_spline(const matrix transform, spline *curve) {
    for (vector &point : xar_elements(curve->points)) {
        vector original;
        copy_vector(point, original);
        trfxpnt(transform, point, point);
        keep_level(original, point);
    }
    // Tangents are directions, so they are turned and scaled but not shifted. Their z isn't reset
    // as that of the points is.
    for (vector &tangent : xar_elements(curve->tangents))
        trfxpntcs(transform, tangent, tangent);
}

void draw_b_spline(const matrix transform, b_spline *curve) {
    const std::span points = xar_elements(curve->ctrl_pts);
    for (int i = 0; i < static_cast<int>(points.size()); ++i) {
        vector original;
        copy_vector(points[i], original);
        // The stored point is already multiplied by its weight, so the weight goes along to scale
        // the shift. The level kept below is therefore that of the weighted z.
        trfxbsplpnt(transform, original, weight_of(curve, i), points[i]);
        keep_level(original, points[i]);
    }
}

int draw_csys(const matrix transform, double scale, csys_ent *e) {
    // Checked before anything is written, so a degenerate transform leaves the system as it was.
    // The division below relies on it.
    if (!is_scale(scale)) return ent_degenerate;
    trfxtrf(transform, e->system, e->system);
    e->system[11] = 0;
    // The product has taken the scale into its axes. Dividing it out again leaves them with the
    // length they had, while the origin keeps its scaled place.
    scale_orient(e->system, 1 / scale, e->system);
    return ent_ok;
}

// A sketched text remembers the way back, and its label takes on the size and the angle.
int draw_sketched_text(const matrix transform, double scale, sketched_text *e) {
    matrix inverse;
    // The inverse is made before the first change, so a transform that can't be inverted leaves
    // the text untouched.
    if (const int code = invtranf(transform, inverse)) return code;
    into_plane(transform, e->position);
    matrix_to_matrix4(inverse, e->view);
    e->scale *= scale;
    if (!e->label) return ent_ok;
    vector x;
    get_vectors(transform, x, nullptr, nullptr, nullptr);
    // The direction of the transformed x axis gives the turn. A label at 30 degrees under a
    // quarter turn has x = (0, 1), so atan2 gives 90 degrees and the label ends at 120.
    const double angle = deg_to_rad(e->label->rotation_angle) + std::atan2(x[1], x[0]);
    // The height is set from the accumulated scale, not multiplied: a text of scale 2 that is
    // enlarged by 3 gets the height 6, whatever the label had before.
    e->label->height = e->scale;
    e->label->rotation_angle = rad_to_deg(range_0_360(angle));
    return ent_ok;
}

int draw_datum(const matrix transform, datum_ent *e) {
    // Either part may be absent. The parts are transformed as entities of their own, by the same
    // rules as those in a list.
    for (entity *part : {e->line, e->attached})
        if (part) trf_x_one_entity(transform, part);
    return ent_ok;
}

// The transform of space.

void transform_spline(const matrix4 m, spline *curve) {
    for (vector &point : xar_elements(curve->points))
        point_x_matrix4(m, point, point);
    for (vector &tangent : xar_elements(curve->tangents))
        direction_x_matrix4(m, tangent, tangent);
}

// A control point is multiplied by its weight, and so must be the way that it is moved.
void transform_b_spline(const matrix4 m, b_spline *curve) {
    const std::span points = xar_elements(curve->ctrl_pts);
    matrix4 weighted;
    copy_matrix4(m, weighted);
    for (int i = 0; i < static_cast<int>(points.size()); ++i) {
        // The shift is taken from m each time, not from the last product, so weights don't pile
        // up. For weight 2, x = 3 is stored as 6; a shift by 5 gives 6 + 2 * 5 = 16, and 16 / 2 =
        // 8 is the moved point.
        scvec(weight_of(curve, i), m + 12, weighted + 12);
        point_x_matrix4(weighted, points[i], points[i]);
    }
}

int transform_trf_arc(const matrix4 m, double scale, trf_arc *arc) {
    if (!is_scale(scale)) return ent_degenerate;
    // A negative volume of the three rows means that the transform mirrors. This must be known
    // before the axes change, as the third one is turned round for it.
    const double turn = vol(m, m + 4, m + 8) < 0 ? -1 : 1;
    point_x_matrix4(m, arc->center, arc->center);
    for (vector &axis : arc->axes) {
        direction_x_matrix4(m, axis, axis);
        scvec(1 / scale, axis, axis);
    }
    // Keeps the axes right-handed under a mirror. Mirroring x turns (1,0,0) into (-1,0,0) and
    // leaves y and z; the cross product of the first two is then (0,0,-1), which is the reversed
    // third axis.
    scvec(turn, arc->axes[2], arc->axes[2]);
    arc->radius *= scale;
    return ent_ok;
}

int transform_csys(const matrix4 m, double scale, csys_ent *e) {
    if (!is_scale(scale)) return ent_degenerate;
    matrix_x_matrix4_to_matrix(e->system, m, e->system);
    scale_orient(e->system, 1 / scale, e->system);
    return ent_ok;
}

int transform_conic(const matrix4 m, conic *curve) {
    matrix transform;
    matrix4_to_matrix(m, transform);
    return transform_3d_ellipse(transform, curve);
}

int transform_cosmetic(const matrix4 m, cosmetic_ent *e) {
    if (e->owner_type == cosmetic_plane) return ent_ok;
    if (e->owner_type != cosmetic_entity_list) {
        dbg_err_crash("transform_3d_entity", "unknown cosmetic entity owner type: %d", e->owner_type);
        return ent_not_found;
    }
    // With a system of its own, the list is placed by it, so moving the system is enough;
    // transforming the entities too would move them twice. Without one, the entities themselves
    // are transformed, and a missing list counts as done.
    if (!e->system) return e->list ? entity3d_list_x_matrix4(m, *e->list) : ent_ok;
    matrix_x_matrix4_to_matrix(e->system, m, e->system);
    return ent_ok;
}

// The arc as it is in space after a transform, in its planar form again.
template <class Transform> int transform_planar_arc(const qel_arc *arc, qel_arc *out, Transform transform) {
    arc_z in_space;
    qel_arc moved;
    arc_to_arc_z(arc, &in_space);
    const bool done = !transform(&in_space) && !arc_z_to_arc(&in_space, &moved);
    // After a failure out still receives a complete arc, the unchanged source, along with
    // ent_impossible. A result with a vanishing radius is written as well, but reported as
    // ent_degenerate.
    if (!done) moved = *arc;
    // Flip and type come from the source in either case, so the detour through space can't alter
    // them.
    moved.flip = arc->flip;
    moved.type = arc->type;
    *out = moved;
    if (!done) return ent_impossible;
    return moved.radius < math_zero_length ? ent_degenerate : ent_ok;
}

} // namespace

int trf_x_one_entity(const matrix transform, entity *e) {
    // Tested before the entity is touched: a single NaN or infinite element would otherwise spread
    // into its coordinates. A null transform skips the test.
    if (transform && !is_finite_n(12, transform)) return ent_impossible;
    const double scale = get_transform_scale(transform);
    const int type = base_type(e);
    // Three flags are taken out because they don't affect the geometry's treatment. Other variant
    // bits stay in word, make it differ from the base type and so lead to ent_not_found below,
    // except for the kinds named there.
    const enttype word = e->type & ~(ent_construction | ent_variant_100000 | ent_secondary);
    const auto move = [&](vector point) { into_plane(transform, point); };

    // Of the variants, only some points, centre lines and coordinate systems are transformed.
    const bool is_plain = word == type || (word == (ent_point | ent_variant_2000));
    if (!is_plain && type != ent_center_line && type != ent_csys) return ent_not_found;
    // Types made of points alone end here; the switch below handles those that need more than
    // moved points.
    if (change_points(e, type, move)) return ent_ok;

    switch (type) {
    case ent_arc: {
        qel_arc *arc = entity_as<qel_arc>(e);
        const int code = transform_arc(arc, arc, transform);
        // Done whatever the code is: an arc that couldn't be transformed keeps its x and y but is
        // still brought into the plane.
        arc->center[2] = arc->end1[2] = arc->end2[2] = 0;
        return code;
    }
    case ent_circle:
        move(entity_as<circle>(e)->center);
        // The radius isn't a point, so it has to follow the scale separately, or the circle would
        // keep its size while its centre moves.
        entity_as<circle>(e)->radius *= scale;
        return ent_ok;
    case ent_spline:
        draw_spline(transform, entity_as<spline>(e));
        return ent_ok;
    case ent_b_spline:
        draw_b_spline(transform, entity_as<b_spline>(e));
        return ent_ok;
    // These carry their own position in space, so they take the transform of space and aren't
    // flattened afterwards.
    case ent_arc_z:
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola:
        return transform_3d_entity(transform, e);
    case ent_csys:
        return draw_csys(transform, scale, entity_as<csys_ent>(e));
    case ent_placeholder:
        move(entity_as<placeholder_ent>(e)->position);
        return ent_ok;
    case ent_text:
        move(entity_as<text>(e)->position);
        return ent_ok;
    case ent_layout_datum:
    case ent_layout_axis:
        return draw_datum(transform, entity_as<datum_ent>(e));
    case ent_sketched_text:
        return draw_sketched_text(transform, scale, entity_as<sketched_text>(e));
    case ent_frame:
        transform_frame(entity_as<frame>(e), [&](matrix system) { trfxtrf(transform, system, system); });
        return ent_ok;
    default:
        return ent_not_found;
    }
}

int trf_x_entity(const matrix transform, entity *first) {
    return for_each_entity(first, [&](entity *e) { return trf_x_one_entity(transform, e); });
}

int one_entity_x_matrix4(const matrix4 m, entity *e) {
    matrix transform;
    matrix4_to_matrix(m, transform);
    return trf_x_one_entity(transform, e);
}

int entity_x_matrix4(const matrix4 m, entity *first) {
    return for_each_entity(first, [&](entity *e) { return one_entity_x_matrix4(m, e); });
}

int transform_arc(const qel_arc *arc, qel_arc *out, const matrix transform) {
    // The space transform refuses planar arcs, which is why it is given the arc_z that
    // transform_planar_arc makes, not the arc itself.
    return transform_planar_arc(arc, out, [&](arc_z *in_space) { return transform_3d_entity(transform, in_space); });
}

int arc_x_matrix4(const qel_arc *arc, qel_arc *out, const matrix4 m) {
    return transform_planar_arc(arc, out, [&](arc_z *in_space) { return entity3d_x_matrix4(m, in_space); });
}

// A type of 0 counts as a line. The variant bit stays in the result, so an entity that has it
// isn't taken for the plain type with the same base bits.
int get_ent_type_(const entity *e) {
    return e->type ? e->type & (ent_base_bits | ent_variant_8000) : ent_line;
}

int entity3d_x_matrix4(const matrix4 matrix_or_null, entity *e) {
    matrix4 m;
    // From here on only the local copy is used, so the helpers below needn't deal with a null
    // matrix.
    copy_matrix4(matrix_or_null, m);
    if (!is_finite_n(16, m)) return ent_impossible;
    const double scale = get_matrix4_scale(m);
    const int type = get_ent_type_(e);
    const auto move = [&](vector point) { point_x_matrix4(m, point, point); };
    if (change_points(e, type, move)) return ent_ok;

    switch (type) {
    case ent_witness_line:
    case ent_dimension_line:
    case ent_symmetry_line:
    case ent_axis:
        move(entity_as<line_ent>(e)->end1);
        move(entity_as<line_ent>(e)->end2);
        return ent_ok;
    // The planar form can't express a tilted arc, so it is refused and left unchanged. The callers
    // that accept drawing entities, transform_3d_entlist and get_transf_3d_ent, convert them to
    // space first.
    case ent_arc:
    case ent_circle:
        if (get_run_mode()) dbg_err_crash("transform_3d_entity", "arcs and circles cannot be transformed.");
        return ent_untransformable;
    case ent_arc_z:
        return arc_z_x_matrix4(m, entity_as<arc_z>(e));
    case ent_trf_arc:
        return transform_trf_arc(m, scale, entity_as<trf_arc>(e));
    case ent_spline:
        transform_spline(m, entity_as<spline>(e));
        return ent_ok;
    case ent_b_spline:
        transform_b_spline(m, entity_as<b_spline>(e));
        return ent_ok;
    case ent_csys:
        return transform_csys(m, scale, entity_as<csys_ent>(e));
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola:
        return transform_conic(m, entity_as<conic>(e));
    // Members are transformed recursively, so a nested composite works too. Those that the curve
    // doesn't own are left alone, since changing them here would alter another holder's geometry.
    // A failing member doesn't stop the rest.
    case ent_compcrv: {
        first_code code;
        for (const compcrv_member &member : xar_elements(entity_as<compcrv>(e)->members))
            if (member.owned) code.note(entity3d_x_matrix4(m, member.curve));
        return code;
    }
    case ent_cosmetic:
        return transform_cosmetic(m, entity_as<cosmetic_ent>(e));
    // Unlike in drawings, a text keeps its position here, and that counts as success.
    case ent_text:
        return ent_ok;
    case ent_frame:
        transform_frame(entity_as<frame>(e), [&](matrix system) { matrix_x_matrix4_to_matrix(system, m, system); });
        return ent_ok;
    default:
        if (get_run_mode()) kov_printf("entity3d_x_matrix4: unknown entity type %d.\n", e->type);
        return ent_not_found;
    }
}

int entity3d_list_x_matrix4(const matrix4 m, entity *first) {
    return for_each_entity(first, [&](entity *e) { return entity3d_x_matrix4(m, e); });
}

int transform_3d_entity(const matrix transform, entity *e) {
    matrix4 m;
    matrix_to_matrix4(transform, m);
    return entity3d_x_matrix4(m, e);
}

int transform_3d_entity_list(const matrix transform, entity *first) {
    return for_each_entity(first, [&](entity *e) { return transform_3d_entity(transform, e); });
}

int transform_3dent_array(const matrix transform, entity **entities) {
    first_code code;
    for (entity *e : xar_elements(entities))
        code.note(transform_3d_entity(transform, e));
    return code;
}

int transform_3d_entlist(const matrix transform, entity **first) {
    first_code code;
    // Walks by the address of each link, so that replacing the first entity updates the caller's
    // list head without a special case.
    for (entity **place = first; *place; place = &(*place)->next) {
        entity *old = *place, *in_space;
        conv_2d_ent_to_3d(old, &in_space);
        // A conversion that yields a new record takes over both links of the old one before that
        // is released; afterwards they could no longer be read. The list stays converted even when
        // the transform then fails.
        if (in_space != old) {
            in_space->next = old->next;
            in_space->prev = old->prev;
            if (old->next) old->next->prev = in_space;
            *place = in_space;
            release_sec_entity(old);
        }
        code.note(transform_3d_entity(transform, in_space));
    }
    return code;
}

// The source stays unchanged. A null source gives ent_ok with a null out, so callers must check
// the pointer as well as the code.
int get_transf_3d_ent(const matrix transform, const entity *e, entity **out) {
    *out = nullptr;
    if (!e) return ent_ok;
    entity *copy = curve_copy(e);
    if (!copy) return ent_not_found;
    conv_2d_ent_to_3d(copy, out);
    // When the conversion made another record, the intermediate copy has no owner left and is
    // released here; otherwise it is the result itself. The caller gets out even if the transform
    // returns an error.
    if (*out != copy) release_sec_entity(copy);
    return transform_3d_entity(transform, *out);
}

void trfxbsplpnt(const matrix transform, const vector point, double weight, vector out) {
    vector moved;
    trfxpntcs(transform, point, moved);
    // The turned point still lacks the shift, which is multiplied by the weight because the point
    // is. Weight 2 and a shift of 5 add 10. Without a transform there is nothing to add. The local
    // vector lets point and out be the same.
    if (transform) move_point(moved, weight, transform + 9, moved);
    copy_vector(moved, out);
}

namespace {

// The axes lose their z, and with it their length and their right angle, which the shape takes on.
void flatten_conic(conic *curve, double z) {
    curve->system[6] = curve->system[7] = 0;
    curve->system[11] = z;
    if (normalize_ellipse(curve)) dbg_err_syserr("set_entity_coords", "W-skipped conic perp. to plane");
}

void set_ends_zcoords(entity *e, double z) {
    vector end = {};
    // The end is read whole and written back with a new z, so x and y survive. The size is that of
    // a local array; for a vector parameter, sizeof would give the size of a pointer.
    get_data_from_entity(e, column_end1, end, sizeof end);
    end[2] = z;
    put_entity_end1(e, end);
    get_data_from_entity(e, column_end2, end, sizeof end);
    end[2] = z;
    put_entity_end2(e, end);
}

void set_center_zcoord(entity *e, double z) {
    vector center = {};
    get_entity_cntr(e, center);
    center[2] = z;
    put_entity_cntr(e, center);
}

} // namespace

// The steps aren't exclusive: an entity with ends and a centre gets both set, and then whatever
// its geometry class holds besides. The result is 0 in every case.
int set_entity_zcoords(entity *e, double z) {
    const ent_info *info = get_ent_info(e);
    if (info->properties & ent_is_bounded) set_ends_zcoords(e, z);
    if (info->properties & ent_has_center) set_center_zcoord(e, z);
    if (info->kind & kind_text) entity_as<text>(e)->position[2] = z;

    const auto flatten = [](vector *points, double level) {
        for (vector &point : xar_elements(points))
            point[2] = level;
    };
    switch (info->geometry_class) {
    case class_spline:
        flatten(entity_as<spline>(e)->points, z);
        // Tangents are directions: in a plane of constant z they have no z part, whatever the
        // level is.
        flatten(entity_as<spline>(e)->tangents, 0);
        break;
    case class_b_spline: {
        b_spline *curve = entity_as<b_spline>(e);
        // The stored z is multiplied by the weight. At level 5, a point of weight 2 gets 10, which
        // divides back to 5; storing 5 would put it at 2.5.
        for (int i = 0; i < xar_count_func(&curve->ctrl_pts); ++i)
            curve->ctrl_pts[i][2] = z * weight_of(curve, i);
        break;
    }
    case class_conic:
        flatten_conic(entity_as<conic>(e), z);
        break;
    case class_polyline:
        flatten(entity_as<polyline_ent>(e)->points, z);
        break;
    }
    return 0;
}

int strip_entity_zcoords(entity *e) {
    return set_entity_zcoords(e, 0);
}

void ang_to_rad_pnt_arr(coordinate_converter converter, vector *points, int count, int coordinate) {
    for (int i = 0; i < count; ++i)
        points[i][coordinate] = converter(points[i][coordinate]);
}

// Converts in place and leaves no mark of it, so a second call converts the values again. Types
// without a case are reported and stay unchanged.
void ang_to_rad_ent(entity *e, coordinate_converter converter, int coordinate) {
    const auto convert = [&](vector point) { point[coordinate] = converter(point[coordinate]); };
    switch (base_type(e)) {
    case ent_point:
        return convert(entity_as<point_ent>(e)->position);
    case ent_circle:
        return convert(entity_as<circle>(e)->center);
    case ent_line:
        convert(entity_as<line_ent>(e)->end1);
        return convert(entity_as<line_ent>(e)->end2);
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola:
        convert(entity_as<conic>(e)->end1);
        return convert(entity_as<conic>(e)->end2);
    case ent_arc:
    case ent_arc_z:
        for (double *point : {entity_as<qel_arc>(e)->center, entity_as<qel_arc>(e)->end1, entity_as<qel_arc>(e)->end2})
            convert(point);
        return;
    case ent_spline: {
        vector *points = entity_as<spline>(e)->points;
        // The count is taken through the address of the array pointer, for which the local
        // variable serves.
        return ang_to_rad_pnt_arr(converter, points, xar_count_func(&points), coordinate);
    }
    case ent_b_spline: {
        vector *points = entity_as<b_spline>(e)->ctrl_pts;
        return ang_to_rad_pnt_arr(converter, points, xar_count_func(&points), coordinate);
    }
    case ent_polyline:
        return ang_to_rad_pnt_arr(converter, entity_as<polyline_ent>(e)->points, entity_point_count(e), coordinate);
    default:
        dbg_err_syserr("ang_to_rad_ent()", "unknown entity type.");
    }
}

void ang_to_rad_uv_ent(coordinate_converter converter, char kind, entity *e) {
    // Four kinds have their first coordinate converted, and '&' its second one too, by the next
    // line. An entity of another kind is left as it is.
    if (kind == '$' || kind == '%' || kind == '&' || kind == '+') ang_to_rad_ent(e, converter, 0);
    if (kind == '&') ang_to_rad_ent(e, converter, 1);
}
