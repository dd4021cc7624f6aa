/*
 * Makes, fills and releases entity records. alloc_entity takes memory of the size of the type and
 * hands it to init_entity, which calls the type's init function and then sets the links, the id
 * and the display info. release_sec_entity goes the other way: first the release hook, then
 * clean_entity with the type's clean function, at last the memory. Composite curves and datums
 * release what they own through the same function, so the hook sees those entities too.
 */
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/record_parts.h"

#include "base/diagnostics.h"
#include "math/transforms.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

namespace {

constexpr int construction_font = 4, construction_color = 5; // as gen_info has them
constexpr int free_curve_step = 4, member_step = 5, entry_step = 2;

// Null from the start, which release_sec_entity takes as no hook. There is one for the whole
// program.
entity_release_function release_hook;

template <class T> void make_array(T **array, int step) {
    *array = xar_alloc<T>(0, step);
}

// What can't be released is a damaged record. Its user shall not lose more than that.
int report_unknown_size(const char *function) {
    if (!user_run_mode()) err_crash(function, "unknown entity size");
    return ent_impossible;
}

} // namespace

// The output is written only at the end, so a failure leaves the caller's pointer as it was;
// make_entity relies on this for its null. init_entity also turns a null from getmem into an error
// code.
int alloc_entity(enttype type, entity **out) {
    const int size = entity_size(type);
    if (size < 1) return ent_unsupported;
    entity *made = static_cast<entity *>(getmem(size));
    if (const int code = init_entity(made, type)) {
        relmem(&made);
        return code;
    }
    *out = made;
    return ent_ok;
}

int alloc_section_ent(enttype type, entity **out) {
    const int code = alloc_entity(type, out);
    // Undoes the colour 5 that init_entity gives a construction entity; its font 4 stays. The
    // style is asked for first because a text keeps other values in these bytes.
    if (!code && entity_has_style(*out)) (*out)->gen_info.color = 0;
    return code;
}

int init_entity(entity *e, enttype type) {
    if (!e) return ent_impossible;
    e->type = type;
    put_entity_flip(e, 1);
    const auto init = get_ent_info_by_type(type)->functions.init;
    if (!init) return ent_ok;
    init(e);
    // The init function gets the whole record and may have overwritten the type, so it is written
    // again before init_entity_gen_info asks what kind of entity this is.
    e->type = type;
    init_entity_gen_info(e);
    return ent_ok;
}

void init_entity_gen_info(entity *e) {
    e->next = e->prev = nullptr;
    e->id = -1;
    init_entity_gen_info_only(e);
}

void init_entity_gen_info_only(entity *e) {
    // A text has its height, its rotation and its width factor there.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Winvalid-offsetof"
    static_assert(offsetof(text, height) == offsetof(entity, gen_info));
    // The slant angle begins right behind the display info, so the clearing below doesn't reach
    // it.
    static_assert(offsetof(text, slant_angle) == offsetof(entity, gen_info) + sizeof(gen_info));
#pragma GCC diagnostic pop
    // Done before the test for a style, so a text gets zeros in the fields that lie here.
    init_gen_info_struct(&e->gen_info);
    if (!is_construction_entity(e) || !entity_has_style(e)) return;
    e->gen_info.font = construction_font;
    e->gen_info.color = construction_color;
}

void init_gen_info_struct(gen_info *info) {
    *info = {};
}

// Goes down into nested composite curves. Members that the curve doesn't own keep their ids.
void init_entity_id(entity *e) {
    e->id = -1;
    if (base_type(e) != ent_compcrv) return;
    for (const compcrv_member &member : xar_elements(entity_as<compcrv>(e)->members))
        if (member.owned && member.curve) init_entity_id(member.curve);
}

// Leaves the memory of the record to the caller. The bytes are overwritten last, because the clean
// function still needs the pointers in them; afterwards not even the links may be read.
void clean_entity(entity *e) {
    const int size = entity_size(get_entity_type(e));
    if (size < 0) {
        report_unknown_size("clean_entity");
        return;
    }
    if (const auto clean = get_ent_info(e)->functions.clean) clean(e);
    byte_fill_func(e, size, 0xff);
}

// The size is checked before anything else, so neither the hook nor a clean function gets a record
// of unknown type; such a record stays allocated. The hook runs while the entity is still whole.
// The caller's own pointer isn't cleared.
int release_sec_entity(entity *e) {
    if (!e) return ent_ok;
    if (entity_size(e->type) < 1) return report_unknown_size("release_sec_entity");
    if (release_hook) release_hook(e);
    clean_entity(e);
    relmem(&e);
    return ent_ok;
}

int release_entity_list(entity *first) {
    if (!first) return ent_ok;
    // Ends the walk back at this entity, even if it was taken from the middle of a longer list.
    // The other prev links are set anew from the next links, so only those have to be right.
    first->prev = nullptr;
    entity *last = first;
    for (; last->next; last = last->next)
        last->next->prev = last;
    while (last) {
        entity *before = last->prev;
        if (const int code = release_sec_entity(last)) return code;
        // Keeps the rest a proper list in case the next release fails. With A, B, C and a damaged
        // B, C is released and A and B stay linked, with B as the last one.
        if (before) before->next = nullptr;
        last = before;
    }
    return ent_ok;
}

// The caller can keep the result and set it again later to restore the former hook.
entity_release_function set_ent_release_func(entity_release_function function) {
    return std::exchange(release_hook, function);
}

spline *alloc_spline() {
    return make_entity<spline>(ent_spline);
}
void release_spline(spline *curve) {
    release_sec_entity(curve);
}
// The three arrays run in parallel, one tangent and one parameter for each point, so they must
// change their length together.
void resize_spline(spline *curve, int count) {
    xar_resize(&curve->points, count);
    xar_resize(&curve->tangents, count);
    xar_resize(&curve->params, count);
}
b_spline *alloc_b_spline() {
    return make_entity<b_spline>(ent_b_spline);
}
void free_b_spline(b_spline *curve) {
    release_sec_entity(curve);
}

void init_line(line_ent *line) {
    clear_geometry(line);
}
// init_entity sets the flip to 1 before it calls an init function, so the -1 written here is the
// one that stays.
void init_line_3d(line_ent *line) {
    clear_geometry(line);
    line->flip = -1;
}
void init_qel_arc_ent(qel_arc *arc) {
    clear_geometry(arc);
}
void init_arc_z(arc_z *arc) {
    clear_geometry(arc);
}
void init_trf_arc(trf_arc *arc) {
    clear_geometry(arc);
    get_vectors(nullptr, arc->axes[0], arc->axes[1], arc->axes[2], arc->center);
}
void init_circle(circle *circle) {
    clear_geometry(circle);
}
void init_point(point_ent *point) {
    clear_geometry(point);
    point->words[0] = point->words[1] = -1;
}
void init_conic(conic *conic) {
    clear_geometry(conic);
    copy_matrix(nullptr, conic->system);
}
void init_arrow(arrow *arrow) {
    clear_geometry(arrow);
    arrow->kind = ent_line_arrow;
}
void init_csys_ent(csys_ent *csys) {
    clear_geometry(csys);
    copy_matrix(nullptr, csys->system);
    csys->flip = csys->word = csys->last_word = -1;
}

void init_spline(spline *curve) {
    clear_geometry(curve);
    curve->type = ent_spline;
    curve->flip = 1;
    curve->kind = spline_free_ends;
    make_array(&curve->points, free_curve_step);
    make_array(&curve->tangents, free_curve_step);
    make_array(&curve->params, free_curve_step);
}
// Makes no array for the weights, though clean_b_spline frees one along with the others.
void init_b_spline(b_spline *curve) {
    clear_geometry(curve);
    curve->type = ent_b_spline;
    curve->flip = 1;
    curve->kind = spline_free_ends;
    curve->degree = 3;
    make_array(&curve->knots, free_curve_step);
    make_array(&curve->ctrl_pts, free_curve_step);
}

void init_polyline(polyline_ent *line) {
    clear_geometry(line);
    line->flip = 1;
    make_array(&line->points, 1);
    // With -1 point_count_polyline goes by the length of the array, so points can be appended
    // without keeping this count up to date.
    line->point_count = -1;
}
void init_multiline(multiline_ent *lines) {
    clear_geometry(lines);
    make_array(&lines->first_points, 1);
    make_array(&lines->second_points, 1);
    lines->point_count = -1;
}
void init_compcrv(compcrv *curve) {
    clear_geometry(curve);
    make_array(&curve->members, member_step);
}
void init_text_ent(text *record) {
    init_text_(nullptr, ent_text, 0, L"", 1, nullptr, 0, record, nullptr, -1);
}
void init_datum_ent(datum_ent *datum) {
    clear_geometry(datum);
}
void init_vertex_ent(vertex_ent *vertex) {
    clear_geometry(vertex);
    vertex->flags = vertex_new;
    vertex->value = -1;
    make_array(&vertex->entries, entry_step);
    make_array(&vertex->further_entries, entry_step);
}

// Sets these four fields and nothing else, so the record must have been initialised before.
void init_arrow_entity(arrow *e, int flip, int kind, const vector tail, const vector head) {
    e->flip = flip;
    e->kind = kind;
    copy_vector(tail, e->tail);
    copy_vector(head, e->head);
}

void clean_spline(spline *curve) {
    xar_free(&curve->points);
    xar_free(&curve->tangents);
    xar_free(&curve->params);
}
void clean_b_spline(b_spline *curve) {
    xar_free(&curve->knots);
    xar_free(&curve->weights);
    xar_free(&curve->ctrl_pts);
}
void clean_polyline(polyline_ent *line) {
    xar_free(&line->points);
}
void clean_multilne(multiline_ent *lines) {
    xar_free(&lines->first_points);
    xar_free(&lines->second_points);
}
void clean_compcrv(compcrv *curve) {
    // Members that aren't owned belong to someone else and must outlive this call. An owned one
    // without a curve does no harm, as release_sec_entity accepts null.
    for (const compcrv_member &member : xar_elements(curve->members))
        if (member.owned) release_sec_entity(member.curve);
    xar_free(&curve->members);
}
// Each pointer is set to null before its entity is released, so the datum never points to a
// released one.
void clean_datum_ent(datum_ent *datum) {
    release_sec_entity(std::exchange(datum->line, nullptr));
    release_sec_entity(std::exchange(datum->attached, nullptr));
}
void clean_dimen_ent(dimension_ent *dimension) {
    // A function bound under this name does the whole cleaning; the items are freed here only when
    // there is none.
    if (kov_is_bound("clean_dimv_node"))
        kov_call_as<std::intptr_t(dimension_ent *)>("clean_dimv_node")(dimension);
    else
        xar_free(&dimension->items);
}
void clean_vertex_ent(vertex_ent *vertex) {
    xar_free(&vertex->entries);
    xar_free(&vertex->further_entries);
}

// A negative count means all points, as one does that is larger than the array.
static int counted_points(const vector *points, int count) {
    // With 10 points in the array, a count of -1 gives 10, 4 gives 4 and 25 gives 10.
    const int all = xar_count_func(&points);
    return count < 0 ? all : std::min(count, all);
}

int point_count_spline(const spline *curve) {
    return xar_count_func(&curve->points);
}
int point_count_polyline(const polyline_ent *line) {
    return counted_points(line->points, line->point_count);
}
// A point counts only where both sides have one: with 5 first points, 3 second points and a count
// of -1 the result is 3.
int point_count_multilne(const multiline_ent *lines) {
    return std::min(counted_points(lines->first_points, lines->point_count),
                    counted_points(lines->second_points, lines->point_count));
}
