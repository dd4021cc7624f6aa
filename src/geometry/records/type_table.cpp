/*
 * Keeps one row for each base type, with its flags, size, functions and the places of its members,
 * and finds it through an array of slots indexed by that type. The rows are written as constants
 * and copied into a table that is built at compile time but can be changed. Functions can be put
 * into a row later, and they serve all variants of the type, since flags are removed before each
 * lookup. A lookup that fails is reported and ends at a row without functions, so that callers
 * don't get null.
 */
#include "geometry/records/type_table.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_types.h"
#include "geometry/records/frames.h"
#include "geometry/records/pictures.h"

#include "base/diagnostics.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <initializer_list>
#include <iterator>

// The records derive from each other, which gives their members places that the compiler knows, but doesn't promise.
#pragma GCC diagnostic ignored "-Winvalid-offsetof"

namespace {

// Base types have to lie between 0 and 255.
constexpr int type_slots = 256;
constexpr int unallocatable = -1;

// The column of a function that takes the record of its type.
template <auto function> struct on_entity;
// Wraps a function of one record type in one that takes a plain entity, so that it fits its column
// without a cast of the function pointer, through which it couldn't validly be called. The result
// is dropped, which lets init_frame, which returns the frame, serve as an init function. Functions
// with a const record are excluded here and fall to the next form.
template <class Result, class Record, Result (*function)(Record *)>
requires(!std::is_const_v<Record>) struct on_entity<function> {
    static void call(entity *e) { function(entity_as<Record>(e)); }
};
// For counting points: here the result is the answer and is passed on.
template <class Record, int (*function)(const Record *)> struct on_entity<function> {
    static int call(const entity *e) { return function(entity_as<Record>(e)); }
};
// For copying geometry, from the first record to the second. A result, such as the 0 of
// copy_frame, is dropped.
template <class Result, class Record, Result (*function)(const Record *, Record *)> struct on_entity<function> {
    static void call(const entity *source, entity *destination) {
        function(entity_as<Record>(source), entity_as<Record>(destination));
    }
};
template <auto function> constexpr auto with = on_entity<function>::call;

using column_positions = decltype(ent_info::positions);
struct placed_column {
    entity_column column;
    int position;
};
// Turns a list of columns into an array indexed by column. Columns that aren't listed stay -1,
// which can't be a real place, whereas 0 could be one.
constexpr column_positions positions(std::initializer_list<placed_column> placed) {
    column_positions result;
    result.fill(-1);
    for (const placed_column &p : placed)
        result[p.column] = p.position;
    return result;
}

constexpr column_positions none = positions({});
constexpr column_positions of_line = positions({
    {column_end1, offsetof(line_ent, end1)},
    {column_end2, offsetof(line_ent, end2)},
});
constexpr column_positions of_arrow = positions({
    {column_end1, offsetof(arrow, tail)},
    {column_end2, offsetof(arrow, head)},
});
constexpr column_positions of_circle = positions({
    {column_center, offsetof(circle, center)},
    {column_radius, offsetof(circle, radius)},
});
constexpr column_positions of_arc = positions({
    {column_end1, offsetof(qel_arc, end1)},
    {column_end2, offsetof(qel_arc, end2)},
    {column_center, offsetof(qel_arc, center)},
    {column_radius, offsetof(qel_arc, radius)},
    {column_start_angle, offsetof(qel_arc, start_angle)},
    {column_end_angle, offsetof(qel_arc, end_angle)},
});
// Takes the places from qel_arc and adds the axis. This holds only while the shared members lie at
// the same places in arc_z.
constexpr column_positions of_arc_z = [] {
    column_positions result = of_arc;
    result[column_z_axis] = offsetof(arc_z, z_axis);
    return result;
}();
// Has no columns for end points, and the row of this type accordingly takes ent_is_bounded out of
// the flags of a curve.
constexpr column_positions of_trf_arc = positions({
    {column_center, offsetof(trf_arc, center)},
    {column_radius, offsetof(trf_arc, radius)},
    {column_start_angle, offsetof(trf_arc, start_angle)},
    {column_end_angle, offsetof(trf_arc, end_angle)},
    {column_axes, offsetof(trf_arc, axes)},
});
constexpr column_positions of_conic = positions({
    {column_end1, offsetof(conic, end1)},
    {column_end2, offsetof(conic, end2)},
    {column_system, offsetof(conic, system)},
});
// The origin follows the nine numbers of the three axes, so with doubles of 8 bytes it begins 72
// bytes into the matrix.
constexpr int origin_of_matrix = 9 * sizeof(double);
// An ellipse stores no centre of its own: the column points at the origin of its system, so
// writing one changes the other. Parabolas and hyperbolas use of_conic as it is, and have neither
// a centre nor angles as columns.
constexpr column_positions of_ellipse = [] {
    column_positions result = of_conic;
    result[column_center] = offsetof(conic, system) + origin_of_matrix;
    result[column_start_angle] = offsetof(conic, start);
    result[column_end_angle] = offsetof(conic, end);
    return result;
}();
// The centre lies inside the system here too, as for ellipses.
constexpr column_positions of_csys = positions({
    {column_center, offsetof(csys_ent, system) + origin_of_matrix},
    {column_system, offsetof(csys_ent, system)},
});
constexpr column_positions of_point = positions({{column_center, offsetof(point_ent, position)}});
constexpr column_positions of_vertex = positions({{column_center, offsetof(vertex_ent, position)}});
// Both columns lead to the same point, so it can be read as an end or as a centre.
constexpr column_positions of_placeholder = positions({
    {column_end1, offsetof(placeholder_ent, position)},
    {column_center, offsetof(placeholder_ent, position)},
});
constexpr column_positions of_sketched_text = positions({
    {column_end1, offsetof(sketched_text, position)},
    {column_center, offsetof(sketched_text, position)},
});

// Sets of flags that build on each other: curve is straight with open ends and a flip added. The
// rows take flags away from them or add some, as for a circle, which is round and has a flip but
// no ends.
constexpr int straight = ent_is_bounded | ent_is_curve;
constexpr int curve = straight | ent_has_open_ends | ent_has_flip;
constexpr int round = ent_has_center | ent_has_radius;

// clang-format off
constexpr ent_info type_rows[] = {
    {ent_line, curve, 3, kind_section_curve, class_line, sizeof(line_ent),
     {.init = with<init_line>, .copy_geometry = with<copy_line_geom>}, of_line},
    {ent_center_line, straight, 0, kind_center_line, class_line, sizeof(line_ent),
     {.init = with<init_line>, .copy_geometry = with<copy_line_geom>}, of_line},
    {ent_arc, curve | round, 3, kind_section_curve, class_arc, sizeof(qel_arc),
     {.init = with<init_qel_arc_ent>, .copy_geometry = with<copy_qel_arc_geom>}, of_arc},
    {ent_arc_z, curve | round | ent_has_z_axis, 3, kind_section_curve, class_arc, sizeof(arc_z),
     {.init = with<init_arc_z>, .copy_geometry = with<copy_arc_z_geom>}, of_arc_z},
    {ent_trf_arc, (curve & ~ent_is_bounded) | round | ent_has_axes, 3, 0, class_arc, sizeof(trf_arc),
     {.init = with<init_trf_arc>}, of_trf_arc},
    {ent_circle, round | ent_has_flip, 1, 0, class_arc, sizeof(circle),
     {.init = with<init_circle>, .copy_geometry = with<copy_circle_geom>}, of_circle},
    {ent_spline, curve, 1, kind_section_curve, class_spline, sizeof(spline),
     {.init = with<init_spline>, .clean = with<clean_spline>, .point_count = with<point_count_spline>,
      .copy_geometry = with<copy_spline_geom>}, none},
    {ent_b_spline, curve, 1, kind_section_curve, class_b_spline, sizeof(b_spline),
     {.init = with<init_b_spline>, .clean = with<clean_b_spline>, .copy_geometry = with<copy_b_spline_geom>}, none},
    {ent_symmetry_line, straight, 0, kind_center_line, class_axis_line, sizeof(line_ent),
     {.init = with<init_line_3d>}, of_line},
    {ent_axis, straight, 0, 0, class_axis_line, sizeof(line_ent), {.init = with<init_line_3d>}, of_line},
    {ent_filled_dot, ent_has_center | ent_has_flip, 0, 0, class_point, sizeof(point_ent),
     {.init = with<init_point>, .copy_geometry = with<copy_point_geom>}, of_point},
    {ent_point, ent_has_center | ent_has_flip, 0, 0, class_point, sizeof(point_ent),
     {.init = with<init_point>, .copy_geometry = with<copy_point_geom>}, of_point},
    {ent_vertex, 0, 0, 0, class_none, sizeof(vertex_ent),
     {.init = with<init_vertex_ent>, .clean = with<clean_vertex_ent>}, of_vertex},
    {ent_ellipse, curve | ent_has_center | ent_has_system, 3, 0, class_conic, sizeof(conic),
     {.init = with<init_conic>, .copy_geometry = with<copy_conic_geom>}, of_ellipse},
    {ent_parabola, curve | ent_has_system, 3, 0, class_conic, sizeof(conic),
     {.init = with<init_conic>, .copy_geometry = with<copy_conic_geom>}, of_conic},
    {ent_hyperbola, curve | ent_has_system, 3, 0, class_conic, sizeof(conic),
     {.init = with<init_conic>, .copy_geometry = with<copy_conic_geom>}, of_conic},
    {ent_arrow, ent_is_bounded | ent_has_flip, 0, 0, class_arrow, sizeof(arrow),
     {.init = with<init_arrow>, .copy_geometry = with<copy_arrow_entity>}, of_arrow},
    {ent_csys, ent_has_center | ent_has_system, 0, kind_csys, class_none, sizeof(csys_ent),
     {.init = with<init_csys_ent>, .copy_geometry = with<copy_csys_geom>}, of_csys},
    {ent_dimension, 0, 0, kind_dimension, class_none, sizeof(dimension_ent), {.clean = with<clean_dimen_ent>}, none},
    {ent_polyline, ent_has_open_ends | ent_has_flip, 3, 0, class_polyline, sizeof(polyline_ent),
     {.init = with<init_polyline>, .clean = with<clean_polyline>, .point_count = with<point_count_polyline>}, none},
    {ent_multiline, ent_has_open_ends | ent_has_flip, 0, 0, class_multiline, sizeof(multiline_ent),
     {.init = with<init_multiline>, .clean = with<clean_multilne>, .point_count = with<point_count_multilne>}, none},
    {ent_polygon, 0, 0, 0, class_polygon, sizeof(polygon_ent),
     {.init = with<init_polygon>, .clean = with<clean_polygon>, .point_count = with<point_count_polygon>}, none},
    {ent_picture, 0, 0, 0, class_picture, sizeof(picture_ent),
     {.init = with<init_picture>, .clean = with<clean_picture>, .point_count = with<point_count_polygon>}, none},
    {ent_compcrv, ent_is_bounded | ent_has_open_ends | ent_has_flip, 0, 0, class_compcrv, sizeof(compcrv),
     {.init = with<init_compcrv>, .clean = with<clean_compcrv>}, none},
    {ent_text, 0, 0, kind_text, class_none, sizeof(text), {.init = with<init_text_ent>}, none},
    {ent_placeholder, ent_has_center, 0, kind_segment_table, class_point, sizeof(placeholder_ent),
     {.init = with<init_placeholder>, .copy_geometry = with<copy_placeholder_geom>}, of_placeholder},
    {ent_sketched_text, ent_has_center | ent_has_flip, 0, kind_segment_table, class_point, sizeof(sketched_text),
     {.init = with<init_sketched_text>, .clean = with<clean_sketched_text>,
      .copy_geometry = with<copy_sketched_text>}, of_sketched_text},
    {ent_layout_axis, 0, 0, kind_layout, class_none, sizeof(datum_ent),
     {.init = with<init_datum_ent>, .clean = with<clean_datum_ent>}, none},
    {ent_layout_datum, 0, 0, kind_layout, class_none, sizeof(datum_ent),
     {.init = with<init_datum_ent>, .clean = with<clean_datum_ent>}, none},
    {ent_wire, 0, 0, 0, class_none, 0, {}, none},
    {ent_cosmetic, 0, 0, 0, class_none, sizeof(cosmetic_ent), {.clean = with<clean_cosmetic_ent>}, none},
    {ent_dummy, 0, 0, 0, class_display_form, sizeof(entity), {}, none},
    {ent_disp_arc, 0, 0, 0, class_display_form, sizeof(entity), {}, none},
    {ent_disp_circle, 0, 0, 0, class_display_form, sizeof(entity), {}, none},
    {ent_line_arrow, 0, 0, 0, class_display_form, sizeof(entity), {}, none},
    {ent_double_line_arrow, 0, 0, 0, class_display_form, sizeof(entity), {}, none},
    {ent_inner_arc_arrows, 0, 0, 0, class_display_form, sizeof(entity), {}, none},
    {ent_outer_arc_arrows, 0, 0, 0, class_display_form, sizeof(entity), {}, none},
    {ent_multipolyline, 0, 0, 0, class_display_form, sizeof(multipolyline_ent), {}, none},
    {ent_frame, ent_has_flip, 1, 0, class_none, sizeof(frame),
     {.init = with<init_frame>, .clean = with<clean_frame>, .copy_geometry = with<copy_frame>}, none},
};
// clang-format on

constexpr enttype segment_table_types[] = {
    2,      3,  15,     10, 5,      1,  12,       0x8002, 0x8003, 0x800f, 0x800a,  0x8005,  0x8001, 18,     0x2005,
    0x2012, 25, 0x800c, 19, 0x2001, 47, 0x10000c, 49,     0x8031, 50,     0x10002, 0x1000a, 41,     0x8029, 52,
};

// Empties the slots, then lets each slot point at the row of its type. A row whose type is out of
// range, or whose slot is taken, is reported and not entered: of two rows for type 3, the first
// would stay. The slots point into rows, which therefore has to outlive them.
constexpr void enter_rows(int row_count, int slot_count, ent_info *rows, ent_info **slots) {
    std::fill(slots, slots + slot_count, nullptr);
    for (ent_info *row = rows; row != rows + row_count; ++row) {
        if (row->type < 0 || row->type >= slot_count)
            dbg_err_crash("fill_direct_ent_table", "type out of range");
        else if (slots[row->type])
            dbg_err_crash("fill_direct_ent_table", "twice defined type");
        else
            slots[row->type] = row;
    }
}

// The slots point into the rows of the same object, so a copy of the table would still lead to the
// rows of the first one.
struct type_table {
    ent_info rows[std::size(type_rows)];
    ent_info *slots[type_slots];

    constexpr type_table() : rows(), slots() {
        std::copy(std::begin(type_rows), std::end(type_rows), rows);
        complete();
    }
    // Can be repeated: the rows are entered at the same slots again, setting a bit twice changes
    // nothing, and functions that were put into the rows meanwhile stay there.
    constexpr void complete() {
        enter_rows(std::size(rows), type_slots, rows, slots);
        // Listed with their flags, but marked by base type: 0x8001 and 1 mark the same row. Every
        // base type in the list needs a row, as the slot isn't checked for null.
        for (const enttype type : segment_table_types)
            slots[base_type_of(type)]->kind |= kind_segment_table;
    }
};

// Ready before any code runs, so initializers in other files can already look up types or set
// functions. It isn't const because rows are changed at run time.
constinit type_table table;
// What a failed lookup gives: no flags, no functions, and the size -1, which no real row has.
constexpr ent_info row_without_type = {type_slots - 1, 0, 0, 0, class_none, unallocatable, {}, none};

} // namespace

// Stands in for a missing point_count function, with the same parameter and result, and prints the
// whole type word.
int err_point_count(const entity *e) {
    dbg_print_info("entity_point_count", "W-unknown type %d", get_entity_type(e));
    return -1;
}

// Has the parameters of a copy_geometry function, though it copies nothing. It reports the base
// type of the source.
void err_copy_geom(const entity *source, entity *) {
    dbg_err_crash("copy_ent_geom", "not implemented for %d.", get_entity_geom_type(source));
}

// The result is never null. Rows are shared by all variants of a base type, so a flag makes no
// difference here.
const ent_info *get_ent_info_by_type(enttype type) {
    if (const ent_info *row = table.slots[base_type_of(type)]) return row;
    dbg_err_crash("get_ent_info_by_type", "inadmissible entity type %d", type);
    return &row_without_type;
}

const ent_info *get_ent_info(const entity *e) {
    // Null has the base type 0, so e->type isn't read for it. Otherwise the whole word is passed
    // on, which lets the report of an unknown type show its flags.
    return get_ent_info_by_type(base_type(e) ? e->type : 0);
}

// Replaces one function in the row of a type, for all its variants. The result is the type as it
// was given, also when the type or the action is unknown, so it doesn't tell whether anything was
// set. Type 0 is passed over without a report.
int init_entity_runtime_func_(enttype type, int action, any_function function) {
    if (!type) return 0;
    ent_info *row = table.slots[base_type_of(type)];
    if (!row) {
        // Called for its report only.
        get_ent_info_by_type(type);
        return type;
    }
    // Casts the function to the type of the column that it goes into. The compiler can't check
    // this, so the caller has to pass one with exactly the parameters and result of that column.
    const auto put = [function](auto &column) {
        column = reinterpret_cast<std::remove_reference_t<decltype(column)>>(function);
    };
    switch (action) {
    case action_init:
        put(row->functions.init);
        break;
    case action_clean:
        put(row->functions.clean);
        break;
    case action_point_count:
        put(row->functions.point_count);
        break;
    case action_copy_geometry:
        put(row->functions.copy_geometry);
        break;
    // No row of the table comes with a display function, so this column is null until one is set
    // here.
    case action_display:
        put(row->functions.display);
        break;
    default:
        dbg_err_crash("init_entity_runtime_func", "undefined action on entity");
    }
    return type;
}

// Enters the rows again and hands the value back unchanged. Slots are empty for a moment
// meanwhile, so no type may be looked up at the same time.
int init_entity_info_tab(int value) {
    table.complete();
    return value;
}

// Does the same for a table of the caller, who provides room for slot_count slots. No row is
// marked with kind_segment_table here; only complete does that.
void fill_direct_ent_table(int row_count, int slot_count, ent_info *rows, ent_info **slots) {
    enter_rows(row_count, slot_count, rows, slots);
}

void get_list_segtab_ents(int *count, const enttype **list) {
    *count = std::size(segment_table_types);
    *list = segment_table_types;
}
