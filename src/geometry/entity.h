// The records of all geometric entities: points, lines, arcs, free curves, texts, pictures and what holds several of
// them. Every record begins with the members of entity, so that lists and calls take any type by an entity pointer:
//
//     if (base_type(ent) == ent_circle) radius = entity_as<circle>(ent)->radius;
//
// An entity owns its growable arrays and what its comments say; calls of records/ allocate, copy and release it.
// Curves are evaluated at a parameter t, which runs from 0 at their first end to 1 at their second. This header needs
// no library but that of mathematics.
#pragma once
#include "math/matrix4.h"
#include "math/scalars.h"
#include "math/vectors.h"

#include <cmath>
#include <cstdint>
#include <cwchar>
#include <numbers>

// The type of an entity: the base type in the low 8 bits, flags above. Some calls look at the base type, some at the
// whole word; then a flag makes a difference.
using enttype = int;

enum entity_base_type {
    ent_point = 1,
    ent_line = 2,
    ent_arc = 3, // in the plane
    ent_dimension = 4,
    ent_center_line = 5,
    ent_text = 6,
    ent_witness_line = 7, // 7 to 9, 14, 37 and 38 have names, but no records
    ent_arrow_head = 8,
    ent_dimension_line = 9,
    ent_circle = 10,
    ent_symmetry_line = 11,
    ent_spline = 12,
    ent_axis = 13,
    ent_section_information = 14,
    ent_arc_z = 15,
    ent_layout_datum = 16,
    ent_layout_axis = 17,
    ent_csys = 18,
    ent_b_spline = 19,
    ent_disp_circle = 20,
    ent_disp_arc = 21,
    ent_trf_arc = 22,
    ent_dummy = 25,
    ent_inner_arc_arrows = 26,
    ent_outer_arc_arrows = 27,
    ent_line_arrow = 28,
    ent_arrow = 29,
    ent_ellipse = 30,
    ent_parabola = 31,
    ent_hyperbola = 32,
    ent_double_line_arrow = 33,
    ent_polyline = 34,
    ent_multiline = 35,
    ent_multipolyline = 36,
    ent_offset_reference = 37,
    ent_spline_point = 38,
    ent_polygon = 40,
    ent_compcrv = 41, // composite curve
    ent_filled_dot = 42,
    ent_wire = 46,
    ent_sketched_text = 47,
    ent_picture = 48,
    ent_placeholder = 49, // "NULL ENTITY"
    ent_cosmetic = 50,
    ent_vertex = 51,
    ent_frame = 52,
};

constexpr enttype ent_base_bits = 0xff;
constexpr enttype ent_variant_2000 = 0x2000;     // of a point, centre line or coordinate system
constexpr enttype ent_drawn_in_color_6 = 0x4000; // whatever its display info says
constexpr enttype ent_variant_8000 = 0x8000;     // a variant that outlines leave out
constexpr enttype ent_construction = 0x10000;    // a construction entity has this flag alone
constexpr enttype ent_variant_100000 = 0x100000;
constexpr enttype ent_secondary = 0x400000;

constexpr enttype base_type_of(enttype type) {
    return type & ent_base_bits;
}

// What calls on entities answer. Predicates answer 1 for yes and 0 for no.
enum entity_status {
    ent_ok = 0,
    ent_degenerate = 3,
    ent_not_found = 4,        // or of the wrong kind
    ent_unsupported = 13,     // cannot be allocated, or is not provided for
    ent_not_closed = 23,      // a loop
    ent_invalid = 25,         // or inconsistent input
    ent_impossible = 26,      // geometry that the operation cannot handle
    ent_no_such_point = 32,   // in this entity
    ent_limit = 33,           // of iterations or of a size
    ent_untransformable = 52, // arcs and circles, until they are ARC Z
    ent_no_outline = 72,
    ent_trouble = 100,
    ent_font_missing = 206,
};

// How an entity is drawn; all zeros for whatever is current. Fonts and colours are encoded, see
// records/entity_style.h.
struct gen_info {
    int font;
    int color;
    double width; // of lines; negative reads as 0
    int display_mode;
    int spare;
};

struct entity;

// What all records have in common, texts included.
struct entity_head {
    entity *next, *prev; // in the list
    enttype type;
    int id; // -1 for a new entity
};

struct entity : entity_head {
    ::gen_info gen_info;
    int flip; // -1 for a curve that runs from its second stored end to its first, as axes and symmetry lines do
    int kind; // for splines their end_condition, for an arrow its form; other types say what it means
};

// An entity as the record of its type, and a record that doesn't begin with all members of entity (a text) as an
// entity. Null stays null.
template <class Record> Record *entity_as(entity *ent) {
    return static_cast<Record *>(static_cast<void *>(ent));
}
template <class Record> const Record *entity_as(const entity *ent) {
    return static_cast<const Record *>(static_cast<const void *>(ent));
}
inline entity *as_entity(entity_head *record) {
    return static_cast<entity *>(record);
}

// 0 for null.
inline enttype base_type(const entity *ent) {
    return ent ? base_type_of(ent->type) : 0;
}

// Points and lines.

struct point_ent : entity { // point, filled dot
    vector position;
    int words[2]; // -1 when new
};

struct line_ent : entity { // line, centre line, symmetry line, axis
    vector end1, end2;
};

struct arrow : entity { // kind is the type of arrow that it stands for
    vector tail, head;
};

struct csys_ent : entity {
    int word; // -1 when new, as the next one
    matrix system;
    int last_word;
};

// Arcs and circles. An arc runs from the start to the end angle about its z axis, from end1 to end2; the angles are in
// radians and the end is above the start. The angles of an ARC Z count from end1.

struct circle : entity { // in the plane
    vector center;
    double radius;
};

struct qel_arc : circle { // 2D ARC
    vector end1, end2;
    double start_angle, end_angle;
};

struct arc_z : qel_arc {
    vector z_axis; // of unit length
};

struct trf_arc : entity { // TRANSFORMED ARC: in the xy plane of its own axes
    double radius;
    vector center;
    double start_angle, end_angle;
    vector axes[3];
};

// Ellipses (a cos u, b sin u), parabolas (u, a u^2) and hyperbolas (a / cos u, b tan u) in the xy plane of their
// system, for u from start to end.
struct conic : entity {
    vector end1, end2;
    double start, end;
    double a, b;
    matrix system;
};

// Free curves.

enum end_condition {
    spline_free_ends = 0,
    spline_start_tangent = 1,
    spline_end_tangent = 2,
    spline_both_tangents = 3,
    spline_periodic = 4, // this value alone; the other bits combine
    spline_natural_start = 8,
    spline_natural_end = 0x10,
};

// SPLINE: cubics between points, each of which has a parameter and the derivative there. The arrays have the same
// count, and the parameters increase. A periodic spline repeats its first point at the end. Growth step 4.
struct spline : entity {
    vector *points;
    vector *tangents;
    double *params;
};

// B SPLINE. Control points of a rational curve are stored multiplied by their weights. A clamped curve has degree + 1
// more knots than control points, a periodic one has one more. Growth step 4.
struct b_spline : entity {
    int degree;
    double *knots;
    double *weights; // null for a curve that isn't rational
    vector *ctrl_pts;
};

// What is made of points. A point count of -1 means all of them.

struct polyline_ent : entity {
    vector *points; // growth step 1
    int point_count;
};

struct multiline_ent : entity { // lines between points of the same index
    vector *first_points, *second_points;
    int point_count;
};

struct polygon_ent : entity { // kind is -1 when new
    vector *points;           // growth step 5
};

// An image, as picture files bring it. Each table is owned and may be null.
struct image {
    int rows, columns;             // height and width in pixels
    std::uint16_t bits_per_sample; // the tables have 2^bits entries, for each of three colours unless they are grey
    std::uint16_t photometric;     // image_photometric
    std::uint16_t *gray_response;
    std::uint16_t *color_response;
    std::uint16_t *color_map; // reds, then greens, then blues
    std::uint8_t *pixels_8;   // rows x columns
    std::uint32_t *pixels_32; // the same as 0x00rrggbb; used where there are no pixels_8
    int *translation;         // growable: the colour index of each pixel value, made when it is first drawn
};

enum image_photometric { image_white_is_zero, image_black_is_zero, image_rgb, image_palette };

struct picture_ent : polygon_ent { // its corners
    image *picture;                // owned; null without one
};

struct multipolyline_ent : entity { // none of it owned
    vector *points;                 // of all polylines, one after the other
    int *counts;                    // the number of points of each polyline
    int polylines;
};

// What holds other entities.

struct compcrv_member {
    entity *curve;
    int direction; // 1, or -1 for a member that is passed from its end to its start
    int owned;     // not 0 when the composite curve releases it
};

struct compcrv : entity {
    compcrv_member *members; // growth step 5
    int closed;
    int word;
};

struct datum_ent : entity { // layout datum, layout axis; owns both
    entity *attached;       // is drawn with it
    entity *line;
};

struct dimension_item {
    std::int64_t content;
};

struct dimension_ent : entity { // belongs to the modeller, but for its items
    dimension_item *items;      // growth step 2
    std::int64_t content[8];
};

enum cosmetic_owner { cosmetic_no_owner = -1, cosmetic_plane = 1, cosmetic_entity_list = 3 };

struct cosmetic_ent : entity { // owns all that it points to
    int owner_type;            // cosmetic_owner
    int owner_id;
    entity *text;
    entity **list;  // a cell with the first entity of its list
    double *system; // a matrix; null unless it belongs to an entity list
    int attributes;
};

constexpr int vertex_dummy = 1, vertex_new = 2; // flags

struct vertex_entry {
    int id;
    int end; // 1 the start of this entity, 2 its end
};

struct vertex_ent : entity {
    int flags;
    int value; // -1 unless it is a dummy
    vertex_entry *entries;
    int *further_entries;
    vector position;
};

struct placeholder_ent : entity {
    vector position;
    int size_code;
};

constexpr int frame_member_borrowed = 0x8000; // in its flags: the entity belongs to somebody else

struct frame_member {
    double start, end;
    matrix system;
    entity *curve; // of the kinds 3 to 5
    int words[4];  // belong to the modeller
    std::int16_t kind;
    std::uint16_t flags;
};

struct frame : entity {
    int word;
    std::int16_t *items; // all arrays have growth step 4
    frame_member *members;
    int **groups;     // an array of arrays
    void *runtime[2]; // growable arrays of the modeller, dropped whenever the frame changes
};

// Texts. A text has no display info; where other entities keep it, it has its height, rotation and width factor.

constexpr int text_longest = 80;
constexpr double text_value_unset = -1, text_default_height = -10;

enum text_flags {
    text_underlined = 0x800,
    text_top_line_deepest = 0x1000, // the top line counts from the deepest baseline
    text_zoom_invariant = 0x2000,
    text_mirrored = 0x4000,
};

struct text : entity_head {
    double height;         // in model units, or one of the two values above
    double rotation_angle; // in degrees, counter-clockwise
    double width_factor;   // of the characters, relative to the height; below 1e-9 the default applies
    double slant_angle;    // in degrees
    double thickness;      // the width of its lines
    vector position;       // the start of the baseline
    unsigned flags;        // text_flags, and others of the caller
    int value_b;
    std::intptr_t value_a; // may be the address of an entity of the same list
    int reserved;
    int id_pair[2]; // of another record; -1, -1 for none
    int font_id;
    std::int16_t format_info; // -1 for none
    wchar_t text[text_longest + 1];
};

struct sketched_text : entity {
    vector position;
    matrix4 view; // the way back to where it was before it was transformed
    text *label;  // owned, as the font name
    double scale;
    wchar_t *font_name;
};

// Fills a text record; a text of more than 80 characters is cut. A null position is the origin, a null id pair is none.
// Returns next.
inline entity *init_text_(entity *next, enttype type, int id, const wchar_t *characters, unsigned flags,
                          const vector position, std::intptr_t value_a, text *record, const int *id_pair, int value_b) {
    *record = {};
    record->next = next;
    record->type = type;
    record->id = id;
    record->height = record->width_factor = record->thickness = text_value_unset;
    copy_vector(position, record->position);
    record->flags = flags;
    record->value_a = value_a;
    record->value_b = value_b;
    record->reserved = -1;
    record->id_pair[0] = id_pair ? id_pair[0] : -1;
    record->id_pair[1] = id_pair ? id_pair[1] : -1;
    record->format_info = -1;
    if (characters) std::wcsncpy(record->text, characters, text_longest);
    return next;
}

// The 2D arc of an arc whose axis is parallel to the z axis; 1, and nothing is stored, for others. The same points, the
// other way round when the axis points down, which turns the flip.
inline int arc_z_to_arc(const arc_z *from, qel_arc *to) {
    const int sense = isvecpar(from->z_axis, nullptr);
    if (!sense) return 1;
    const double x = from->end1[0] - from->center[0], y = from->end1[1] - from->center[1];
    const bool at_center = std::fabs(x) < math_zero_length && std::fabs(y) < math_zero_length;
    const double first = at_center ? 0 : range_0_360(std::atan2(y, x));

    qel_arc arc = *from;
    arc.type = ent_arc;
    arc.flip = from->flip == -1 ? -sense : sense;
    arc.start_angle = sense > 0 ? first + from->start_angle : first - from->end_angle;
    arc.end_angle = sense > 0 ? first + from->end_angle : first - from->start_angle;
    if (sense < 0) {
        copy_vector(from->end2, arc.end1);
        copy_vector(from->end1, arc.end2);
    }
    if (arc.end_angle < arc.start_angle) arc.end_angle += 2 * std::numbers::pi;
    *to = arc;
    return 0;
}

// Moves, turns, mirrors and scales an ARC Z by a matrix that does nothing else. 3, and nothing changes, for a matrix
// without a scale.
inline int arc_z_x_matrix4(const matrix4 m, arc_z *arc) {
    if (!m) return ent_ok;
    const double scale = get_matrix4_scale(m);
    if (!(scale > 0) || !std::isfinite(scale)) return ent_degenerate;
    const double turn = vol(m, m + 4, m + 8) < 0 ? -1 : 1; // a mirrored arc runs the other way round
    point_x_matrix4(m, arc->center, arc->center);
    point_x_matrix4(m, arc->end1, arc->end1);
    point_x_matrix4(m, arc->end2, arc->end2);
    direction_x_matrix4(m, arc->z_axis, arc->z_axis);
    scvec(turn / scale, arc->z_axis, arc->z_axis);
    arc->radius *= scale;
    return ent_ok;
}
