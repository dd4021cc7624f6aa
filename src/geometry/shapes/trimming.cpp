// A curve with the flip -1 is cut along its stored geometry: the piece from t0 to t1 is the stored stretch from 1 - t1
// to 1 - t0, and has the same flip. So no type needs to know about directions. Pieces are made in new records, which
// then change places with those that callers bring.
#include "geometry/shapes/trimming.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "geometry/curves/b_spline_edits.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/named_points.h"
#include "geometry/curves/spline_edits.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/frames.h"

#include <algorithm>
#include <numbers>
#include <utility>

namespace {

struct stretch {
    double from, to; // parameters along the stored geometry
};

stretch stored_stretch(const entity *e, double t0, double t1) {
    // A flip of -1 mirrors the range but keeps its order: 0.2 to 0.5 becomes 0.5 to 0.8, so from
    // stays below to whenever t0 is below t1.
    return e->flip == -1 ? stretch{1 - t1, 1 - t0} : stretch{t0, t1};
}

// Lines, arcs and ellipses: new ends and new angles.
void trim_ends(const entity *e, const stretch &part, entity *piece) {
    const int type = base_type(e);
    vector start, end;
    // The evaluator counts along the entity's direction, as in is_shorter, so the stored
    // parameters are turned back before they are passed to it.
    eval_section_entity(e, turned_param(e, part.from), start, nullptr, nullptr);
    eval_section_entity(e, turned_param(e, part.to), end, nullptr, nullptr);
    put_entity_end1(piece, start);
    put_entity_end2(piece, end);

    const bool is_circle = type == ent_circle;
    // A circle's stretch is measured from angle 0 over a full turn, since its piece is an arc.
    const double first = is_circle ? 0 : get_arc_start_angle(e);
    const double sweep = is_circle ? 2 * std::numbers::pi : get_arc_angle(e);
    // For these two types the piece's angles start at 0 and only the sweep is kept. With a start
    // of 1, a sweep of 2 and the part 0.25 to 0.75, they get 0 and 1, while the others get 1.5 and
    // 2.5.
    const bool counts_from_end = type == ent_arc_z || type == ent_trf_arc;
    put_arc_start_angle(piece, counts_from_end ? 0 : first + part.from * sweep);
    put_arc_end_angle(piece, counts_from_end ? (part.to - part.from) * sweep : first + part.to * sweep);
}

// The x axis points to the start of the arc.
void trim_trf_arc(const trf_arc *arc, const stretch &part, trf_arc *piece) {
    // The first two axes are turned within their plane by the angle of the new start. That is why
    // trim_ends can then store angles that begin at 0.
    const double angle = arc->start_angle + part.from * (arc->end_angle - arc->start_angle);
    piece->radius = arc->radius;
    copy_vector(arc->center, piece->center);
    lincom(std::cos(angle), arc->axes[0], std::sin(angle), arc->axes[1], piece->axes[0]);
    lincom(-std::sin(angle), arc->axes[0], std::cos(angle), arc->axes[1], piece->axes[1]);
    copy_vector(arc->axes[2], piece->axes[2]);
    trim_ends(arc, part, piece);
}

int fill_piece(const entity *e, double t0, double t1, entity *piece) {
    const stretch part = stored_stretch(e, t0, t1);
    piece->flip = e->flip;
    switch (base_type(e)) {
    case ent_line:
    case ent_arc:
    case ent_arc_z:
    case ent_ellipse:
        copy_ent_geom(e, piece);
        trim_ends(e, part, piece);
        return ent_ok;
    case ent_circle:
        copy_circle_geom(entity_as<circle>(e), entity_as<circle>(piece));
        trim_ends(e, part, piece);
        return ent_ok;
    case ent_trf_arc:
        trim_trf_arc(entity_as<trf_arc>(e), part, entity_as<trf_arc>(piece));
        return ent_ok;
    case ent_spline:
        // Written as a negation, so that equal parameters are refused along with reversed ones.
        if (!(t0 < t1)) return ent_impossible;
        // trim_spline answers nonzero for success, but trim_b_spline below answers nonzero for
        // failure.
        return trim_spline(entity_as<spline>(e), part.from, part.to, entity_as<spline>(piece)) ? ent_ok
                                                                                               : ent_impossible;
    case ent_b_spline:
        return trim_b_spline(entity_as<b_spline>(e), part.from, part.to, entity_as<b_spline>(piece)) ? ent_impossible
                                                                                                     : ent_ok;
    case ent_compcrv:
        // Gets t0 and t1 as they came, because trim_compcrv applies the flip itself; passing part
        // would turn the range twice. trim_frame doesn't, and so gets part.
        return trim_compcrv(entity_as<compcrv>(e), t0, t1, entity_as<compcrv>(piece), nullptr);
    case ent_frame:
        return trim_frame(entity_as<frame>(e), part.from, part.to, entity_as<frame>(piece));
    default:
        return ent_impossible;
    }
}

// Measures two chords through the middle instead of one from end to end, so that a piece whose
// ends meet, such as a full turn, doesn't count as short.
bool is_shorter(const entity *e, double t0, double t1, double tolerance) {
    vector start, middle, end;
    eval_section_entity(e, t0, start, nullptr, nullptr);
    eval_section_entity(e, (t0 + t1) / 2, middle, nullptr, nullptr);
    eval_section_entity(e, t1, end, nullptr, nullptr);
    return dist(start, middle) + dist(middle, end) < tolerance;
}

// A member of a composite curve: the piece from t0 to t1 in the direction in which the curve passes it.
int trim_member(const compcrv_member &member, double t0, double t1, compcrv_member *piece) {
    *piece = {nullptr, member.direction, 1};
    // The comparison is exact; trim_compcrv snaps values near 0 and 1 so that whole members are
    // copied here and not cut.
    if (t0 == 0 && t1 == 1) {
        piece->curve = curve_copy(member.curve);
        return piece->curve ? ent_ok : ent_impossible;
    }
    // A member passed backwards is cut from the other side: 0.25 to 1 along the composite is 0 to
    // 0.75 of the member's curve.
    if (member.direction == -1) return trim_sec_entity(member.curve, 1 - t1, 1 - t0, &piece->curve);
    return trim_sec_entity(member.curve, t0, t1, &piece->curve);
}

int trim_frame_member(double t0, double t1, frame_member *member) {
    const bool is_free = member->kind == 3 && member->curve && !analytic_ent(member->curve);
    if (!is_free) {
        // Only the range is narrowed: from 2 to 6, cut at 0.25 and 0.5, becomes 3 to 4. The old
        // start is kept aside because both new values depend on it.
        const double start = member->start, range = member->end - start;
        member->start = start + t0 * range;
        member->end = start + t1 * range;
        return ent_ok;
    }
    entity *piece = nullptr;
    // The new curve is made before the old one is released, so a failure leaves the member as it
    // was.
    if (const int code = trim_sec_entity(member->curve, t0, t1, &piece)) return code;
    if (frame_member_owns_curve(member)) release_sec_entity(member->curve);
    member->curve = piece;
    // The member now owns the curve it holds, whatever held for the old one, so the borrowed mark
    // has to go.
    member->flags &= ~frame_member_borrowed;
    member->start = 0;
    member->end = 1;
    return ent_ok;
}

} // namespace

int trim_sec_entity(const entity *e, double t0, double t1, entity **piece) {
    const int base = entity_circle(e) ? ent_arc : base_type(e);
    const enttype type = (e->type & ~(ent_base_bits | ent_construction)) | base;
    // *piece is read here, so callers must set it to null or to an entity of the resulting base
    // type.
    if (!std::isfinite(t0) || !std::isfinite(t1) || (*piece && base_type(*piece) != base)) return ent_impossible;
    entity *record;
    if (alloc_entity(type, &record)) return ent_impossible;
    // Frees the record on each early return. After an exchange it frees what *piece held before.
    owned_entity<> made(record);
    if (const int code = fill_piece(e, t0, t1, record)) return code;
    // Only the modeller can evaluate a frame.
    if (base != ent_frame && !has_finite_points(record)) return ent_impossible;

    const bool has_own_look = *piece || !is_construction_entity(e);
    // An existing piece keeps its own look: the record takes it over before the two are exchanged.
    // The exchange leaves the caller's pointer valid, and comes last because *piece may be e
    // itself.
    if (has_own_look) copy_ent_style(record, *piece ? *piece : e);
    if (*piece)
        exchange_entities(record, *piece);
    else
        *piece = made.release();
    return ent_ok;
}

int entity_can_be_trimmed_on_place(const entity *e) {
    // The piece of a circle is an arc, and trim_sec_entity refuses to fill a record of another
    // base type.
    return !entity_circle(e);
}

int check_and_trim(const entity *e, double t0, double t1, double tolerance, entity **piece) {
    // The negated test also refuses NaN.
    if (!(t0 <= t1)) return ent_impossible;
    if (t0 == t1) return ent_degenerate;
    const bool is_whole = t0 == 0 && t1 == 1;
    const bool is_checked = !entity_without_ends(e) && e->type != ent_spline && !is_whole;
    if (is_checked && is_shorter(e, t0, t1, tolerance)) return ent_degenerate;
    return trim_sec_entity(e, t0, t1, piece);
}

void split_entity(entity *e, double t, double tolerance, entity **first, entity **second) {
    *first = e;
    *second = nullptr;
    // Only the entity's own links are cleared; its neighbours aren't touched here.
    e->next = e->prev = nullptr;
    if (!entity_has_geom(e) || is_construction_entity(e) || !std::isfinite(t)) return;
    if (entity_circle(e)) {
        entity *arc = nullptr;
        // One full turn that begins and ends at t. On success e is released, so callers must go on
        // with *first; on failure *first is still the circle.
        if (trim_sec_entity(e, t, t + 1, &arc)) return;
        release_sec_entity(e);
        *first = arc;
        return;
    }
    vector point, start, end;
    eval_section_entity(e, t, point, nullptr, nullptr);
    eval_section_entity(e, 0, start, nullptr, nullptr);
    eval_section_entity(e, 1, end, nullptr, nullptr);
    // Comparing with 0.5 decides which end is meant when both lie at the same place. With t
    // outside 0 to 1 the entity is trimmed to a range that reaches beyond its old end.
    if (t < 0.5 && (t <= 0 || dist(point, start) <= tolerance)) {
        trim_sec_entity(e, t, 1, &e);
    } else if (t > 0.5 && (t >= 1 || dist(point, end) <= tolerance)) {
        trim_sec_entity(e, 0, t, &e);
    } else {
        owned_entity<> rest(curve_copy(e));
        entity *piece = rest.get();
        // The rest is cut first, while e is still whole. If either cut fails, e stays uncut, the
        // copy is freed and there is no second piece.
        if (piece && !trim_sec_entity(e, t, 1, &piece) && !trim_sec_entity(e, 0, t, &e)) *second = rest.release();
    }
}

void round_up_entity_param(const entity *e, double t, double tolerance, double *out) {
    vector point, target;
    const auto is_near = [&](double other) {
        eval_section_entity(e, other, target, nullptr, nullptr);
        return dist(point, target) <= tolerance;
    };
    eval_section_entity(e, t, point, nullptr, nullptr);
    *out = t;
    // The start is tried first, so it wins over the end on a closed curve.
    if (is_near(0)) {
        *out = 0;
        return;
    }
    double joint = 1;
    if (base_type(e) == ent_compcrv) {
        const double members = xar_count_func(&entity_as<compcrv>(e)->members);
        // Goes up to the next joint: with 4 members, 0.3 gives ceil(1.2) = 2 and so 0.5. The
        // clamping keeps the result between the first joint and 1, and avoids a division by zero
        // without members.
        joint = std::clamp(std::ceil(t * members), 1.0, std::max(members, 1.0)) / std::max(members, 1.0);
    }
    if (is_near(joint)) *out = joint;
}

int trim_compcrv(const compcrv *source, double t0, double t1, compcrv *result, int *count) {
    if (source == result) {
        dbg_err_crash("trim_compcrv", "Input and output entities are same");
        return ent_impossible;
    }
    if (source->closed) return ent_unsupported;
    const int members = xar_count_func(&source->members);
    // Either order of t0 and t1 is accepted, and sorted below; equal values and NaN are not.
    if (!members || !(t0 < t1 || t1 < t0)) return ent_impossible;

    // The first and the last member, and where in them the piece begins and ends. Parts as good as nothing are left
    // out.
    const stretch part = stored_stretch(source, std::min(t0, t1), std::max(t0, t1));
    // Each member takes an equal share of the parameter range. The clamping puts 1 into the last
    // member and not behind it. With 4 members, 0.25 to 0.625 runs from the start of member 1 to
    // the middle of member 2.
    const auto member_at = [&](double t) { return static_cast<int>(std::clamp(t * members, 0.0, members - 1.0)); };
    int first = member_at(part.from), last = member_at(part.to);
    double start = part.from * members - first, end = part.to * members - last;
    // A boundary on a joint would give an empty sliver: with 4 members, an end at 0.5 is the start
    // of member 2, and becomes the end of member 1. Requiring first < last keeps at least one
    // member.
    if (first < last && std::fabs(start - 1) < math_zero_length) ++first, start = 0;
    if (first < last && std::fabs(end) < math_zero_length) --last, end = 1;
    if (std::fabs(start) < math_zero_length) start = 0;
    if (std::fabs(end - 1) < math_zero_length) end = 1;

    const owned_entity<compcrv> made(make_entity<compcrv>(ent_compcrv));
    for (int i = first; i <= last; ++i) {
        compcrv_member piece;
        if (const int code = trim_member(source->members[i], i == first ? start : 0, i == last ? end : 1, &piece))
            return code;
        *xar_extend(&made->members, 1) = piece;
    }
    // Reached only when all members were made, so a failure leaves the result untouched. Its old
    // members go to the temporary record.
    std::swap(made->members, result->members);
    result->closed = 0;
    result->flip = source->flip;
    if (count) *count = last - first + 1;
    return ent_ok;
}

int trim_frame(const frame *source, double t0, double t1, frame *result) {
    // Members are trimmed in a duplicate, so that a failure halfway changes neither source nor
    // result. The parameters must already be those of the stored geometry, as no flip is applied
    // here.
    const owned_entity<frame> made(duplicate_frame(source));
    for (frame_member &member : xar_elements(made->members))
        if (const int code = trim_frame_member(t0, t1, &member)) return code;
    return copy_frame(made.get(), result);
}
