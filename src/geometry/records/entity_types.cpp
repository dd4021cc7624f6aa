/*
 * Takes type words apart and answers questions about them, by comparing either the base type or
 * the whole word with a few known types. Short tables of pairs translate one type into another,
 * and a table of names gives a type its text. Sizes and point counts come from the row that the
 * type has in the type table. Which of the two words a question looks at matters, as flags such as
 * that for construction change the whole word but not the base type.
 */
#include "geometry/records/entity_types.h"
#include "geometry/records/type_table.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <iterator>

namespace {

struct type_pair {
    enttype from;
    int to;
};

// Searches from the front, so the first pair with this type wins. A type without a pair gives
// otherwise.
template <std::size_t n> int paired_type(const type_pair (&pairs)[n], enttype type, int otherwise) {
    for (const type_pair &pair : pairs)
        if (pair.from == type) return pair.to;
    return otherwise;
}

constexpr type_pair display_forms[] = {
    {ent_inner_arc_arrows, ent_arc_z}, {ent_outer_arc_arrows, ent_arc_z}, {ent_disp_circle, ent_circle},
    {ent_disp_arc, ent_arc},           {ent_line_arrow, ent_line},
};
// Keys are whole type words without the two flags that without_construction takes off. A variant
// counts only when it is listed: 0x8001 counts as 1, but 0x8005 has no pair and gives 32, although
// 5 counts as 2.
constexpr type_pair general_types[] = {
    {1, 1},   {42, 1},     {0x8001, 1},  {2, 2},       {5, 2},   {0x2005, 2}, {0x8002, 2},
    {3, 3},   {0x8003, 3}, {10, 10},     {0x800a, 10}, {11, 11}, {12, 12},    {0x800c, 12},
    {15, 15}, {18, 18},    {0x2012, 18}, {19, 19},     {41, 41}, {52, 52},
};
constexpr int other_general_type = 32;
constexpr type_pair database_types[] = {{ent_csys, 25}, {ent_point, 66}};

constexpr type_name entity_names[] = {
    {ent_point, "POINT"},
    {ent_line, "LINE"},
    {ent_arc, "2D ARC"},
    {ent_dimension, "DIMENSION"},
    {ent_center_line, "CENTER LINE"},
    {ent_text, "TEXT"},
    {ent_witness_line, "WITNESS LINE"},
    {ent_arrow_head, "ARROW"},
    {ent_dimension_line, "DIMENSION LINE"},
    {ent_circle, "CIRCLE"},
    {ent_symmetry_line, "SYMMETRY LINE"},
    {ent_spline, "SPLINE"},
    {ent_axis, "AXIS"},
    {ent_section_information, "SECTION INFORMATION"},
    {ent_arc_z, "ARC Z"},
    {ent_layout_datum, "LAYOUT DATUM ENTITY"},
    {ent_layout_axis, "LAYOUT AXIS ENTITY"},
    {ent_csys, "COORDINATE SYSTEM"},
    {ent_b_spline, "B SPLINE"},
    {ent_disp_circle, "DISP CIRCLE"},
    {ent_disp_arc, "DISP ARC"},
    {ent_trf_arc, "TRANSFORMED ARC"},
    {ent_dummy, "DUMMY ENTITY"},
    {ent_inner_arc_arrows, "INNER ARC ARROWS"},
    {ent_outer_arc_arrows, "OUTER ARC ARROWS"},
    {ent_line_arrow, "LINE ARROW"},
    {ent_arrow, "ARROW ENTITY"},
    {ent_ellipse, "ELLIPSE"},
    {ent_parabola, "PARABOLA"},
    {ent_hyperbola, "HYPERBOLA"},
    {ent_double_line_arrow, "DOUBLE LINE ARROW"},
    {ent_polyline, "POLYLINE ENTITY"},
    {ent_multiline, "MULTILINE ENTITY"},
    {ent_multipolyline, "MULTIPOLYLINE ENTITY"},
    {ent_offset_reference, "OFFSET REFERENCE"},
    {ent_spline_point, "SPLINE POINT"},
    {ent_polygon, "POLYGON"},
    {ent_picture, "PICTURE"},
    {ent_compcrv, "COMPOSITE CURVE"},
    {ent_filled_dot, "FILLED DOT"},
    {ent_wire, "WIRE"},
    {ent_sketched_text, "SKETCHED TEXT"},
    {ent_placeholder, "NULL ENTITY"},
    {ent_cosmetic, "COSMETIC ENTITY"},
    {ent_vertex, "VERTEX ENTITY"},
    {ent_frame, "FRAME"},
};

constexpr int first_silhouette_edge = 256, last_silhouette_edge = 299;

constexpr enttype without_construction(enttype type) {
    return type & ~(ent_construction | ent_variant_100000);
}

bool is_one_of(int value, std::initializer_list<int> values) {
    return std::find(values.begin(), values.end(), value) != values.end();
}

} // namespace

// Reduced first, because the row of a display form has only the size of the bare entity:
// ent_disp_circle has to give the size of a circle record.
int entity_size(enttype type) {
    return get_ent_info_by_type(reduce_enttype(type))->size;
}

// A type without a function for this in its row is reported by err_point_count, which answers -1.
int entity_point_count(const entity *e) {
    const auto count = get_ent_info(e)->functions.point_count;
    return count ? count(e) : err_point_count(e);
}

enttype get_entity_type(const entity *e) {
    return e ? e->type : -1;
}
int get_entity_geom_type(const entity *e) {
    return e ? base_type_of(e->type) : -1;
}
enttype enttype_ignore_constr(enttype type) {
    return type & ~ent_construction;
}
// Looked up once, by the base type, so the flags are lost also where there is no pair.
int reduce_enttype(enttype type) {
    return paired_type(display_forms, base_type_of(type), base_type_of(type));
}
// Null is looked up as type 0, which has no pair, and so gives 32, not the -1 of get_entity_type.
int gen_ent_type(const entity *e) {
    return paired_type(general_types, e ? without_construction(e->type) : 0, other_general_type);
}

int entity_circle(const entity *e) {
    return base_type(e) == ent_circle;
}
int entity_b_spline(const entity *e) {
    return base_type(e) == ent_b_spline;
}
int entity_arc(const entity *e) {
    return base_type(e) == ent_arc;
}
int entity_coord_sys(const entity *e) {
    return base_type(e) == ent_csys;
}
int entity_arcz(const entity *e) {
    return base_type(e) == ent_arc_z;
}
int entity_spline(const entity *e) {
    return base_type(e) == ent_spline;
}
// Wider than is_linear_entity in one way and narrower in another: a centre line counts here but
// not there, a polyline or a wire there but not here.
int entity_line(const entity *e) {
    return is_one_of(base_type(e), {ent_line, ent_center_line});
}
int entity_point(const entity *e) {
    return is_one_of(base_type(e), {ent_point, ent_filled_dot});
}
int entity_arrow(const entity *e) {
    return base_type(e) == ent_arrow;
}
int entity_ellipse(const entity *e) {
    return base_type(e) == ent_ellipse;
}
int entity_centerline(const entity *e) {
    return base_type(e) == ent_center_line;
}
int is_linear_entity(const entity *e) {
    return is_one_of(base_type(e), {ent_line, ent_polyline, ent_wire});
}
// Null has the base type 0, which is why 0 is in the list.
int entity_has_style(const entity *e) {
    return !is_one_of(base_type(e), {0, ent_dimension, ent_text});
}

// Unlike entity_arcz, this needs the bare type: an ent_arc_z that also has the construction flag
// answers 0 here and 1 there.
int entity_arc_z(const entity *e) {
    return get_entity_type(e) == ent_arc_z;
}
int is_sketched_text(const entity *e) {
    return get_entity_type(e) == ent_sketched_text;
}
int analytic_ent(const entity *e) {
    return e && !is_one_of(e->type, {ent_spline, ent_b_spline});
}
// All that is left beside the base type must be the construction flag alone. A further flag makes
// the answer 0, whereas is_secondary_entity tests one bit and ignores the others.
int is_construction_entity(const entity *e) {
    return e && (e->type & ~ent_base_bits) == ent_construction;
}
int is_construction_line(const entity *e) {
    return entity_line(e) && is_construction_entity(e);
}
int is_secondary_entity(const entity *e) {
    return e && (e->type & ent_secondary) != 0;
}
int ent_type_is_known(enttype type) {
    return is_one_of(type, {0x8001, 0x8002, 0x8003, 0x800a, 0x800c, 0x800f, 0x8029, 0x8031});
}
int entity_is_known(const entity *e) {
    return e && ent_type_is_known(e->type);
}
int entity_has_geom(const entity *e) {
    return e && is_one_of(without_construction(e->type),
                          {ent_line, ent_arc, ent_circle, ent_spline, ent_arc_z, ent_b_spline, ent_ellipse, ent_frame});
}

int within_silh_edge_range(int code) {
    return code >= first_silhouette_edge && code <= last_silhouette_edge;
}

// All codes from 256 to 299 are looked up as 256, so 270 gets the name that the table has for 256,
// or the default if it has none.
const char *gen_get_type_name(const type_name *names, int count, int code, const char *default_name) {
    if (within_silh_edge_range(code)) code = first_silhouette_edge;
    for (const type_name *name = names; name != names + count; ++name)
        if (name->code == code) return name->name;
    return default_name ? default_name : "UNKNOWN";
}

// The names must match exactly, capitals included, and searched may not be null. Silhouette edges
// don't come back as they were: the name found for 270 leads to 256.
int gen_get_name_type(const type_name *names, int count, const char *searched, int default_code) {
    for (const type_name *name = names; name != names + count; ++name)
        if (!std::strcmp(name->name, searched)) return name->code;
    return default_code;
}

const char *get_3d_ent_name(enttype type) {
    return gen_get_type_name(entity_names, std::size(entity_names), base_type_of(type), "UNKNOWN 3D ENTITY");
}

// Takes the whole type word, so a point or a coordinate system with any flag gives -1.
int ent_to_db_type(enttype type) {
    return paired_type(database_types, type, -1);
}
