// What differs between the types of entities stands in one table with a row for each base type. General code asks the
// row where an entity has its ends, its centre or its axes, and never looks at the type itself.
#pragma once
#include "base/function_registry.h"
#include "geometry/entity.h"

#include <array>

struct window_ref;

enum entity_properties {
    ent_is_bounded = 1, // it has two end points or, for arcs, angles; an arc without is a full circle
    ent_has_open_ends = 2,
    ent_has_center = 4,
    ent_is_curve = 8,
    ent_has_radius = 0x10,
    ent_has_z_axis = 0x20,
    ent_has_system = 0x40,
    ent_has_axes = 0x80,
    ent_has_flip = 0x100,
};

enum entity_kinds {
    kind_segment_table = 1,
    kind_center_line = 2, // or symmetry line
    kind_csys = 4,
    kind_dimension = 8,
    kind_text = 0x10,
    kind_layout = 0x20,
    kind_section_curve = 0x40,
};

enum entity_geometry_class {
    class_none = 0,
    class_point = 1,
    class_line = 2,
    class_arc = 4, // and circle
    class_spline = 8,
    class_b_spline = 0x10,
    class_conic = 0x20,
    class_arrow = 0x40,
    class_axis_line = 0x80,
    class_polyline = 0x100,
    class_multiline = 0x200,
    class_compcrv = 0x400,
    class_display_form = 0x800,
    class_polygon = 0x1000,
    class_picture = 0x2000,
};

// What a type may have at a position of its own. Vectors, but for the doubles radius and angles, the local system
// (a matrix) and the axes (three vectors).
enum entity_column {
    column_end1,
    column_end2,
    column_center,
    column_radius,
    column_start_angle,
    column_end_angle,
    column_system,
    column_axes,
    column_z_axis,
    entity_columns,
};

int err_point_count(const entity *e);                          // -1: a type without points to count
void err_copy_geom(const entity *source, entity *destination); // reports a type whose geometry can't be copied

struct entity_functions {
    void (*init)(entity *e) = nullptr;  // fills the geometry of a new record
    void (*clean)(entity *e) = nullptr; // releases what the geometry owns
    int (*point_count)(const entity *e) = err_point_count;
    void (*copy_geometry)(const entity *source, entity *destination) = err_copy_geom;
    void (*display)(window_ref *window, entity *e, int flags, double scale) = nullptr; // null: it is not drawn
};

struct ent_info {
    int type;
    int properties;
    int modeller_class;
    int kind;
    int geometry_class;
    int size; // in bytes; below 1 for what can't be allocated
    entity_functions functions;
    std::array<int, entity_columns> positions; // in bytes from the start of the record; -1 for what the type lacks
};

// The row of a type or an entity. A type without a row gets one that has nothing; it is reported.
const ent_info *get_ent_info_by_type(enttype type);
const ent_info *get_ent_info(const entity *e);

// Replaces a function of a type for the rest of the run. function has the type that entity_functions gives. Returns the
// type.
enum entity_action { action_init = 1, action_clean, action_point_count, action_copy_geometry, action_display };
int init_entity_runtime_func_(enttype type, int action, any_function function);
template <class F> int init_entity_runtime_func(enttype type, int action, F *function) {
    return init_entity_runtime_func_(type, action, reinterpret_cast<any_function>(function));
}

// The table is complete before any call. The first of these completes it again and returns its argument; the second
// enters rows into a table with a slot for each type, and reports types out of range and those that occur twice.
int init_entity_info_tab(int value);
void fill_direct_ent_table(int row_count, int slot_count, ent_info *rows, ent_info **slots);

// The type words that segment tables hold.
void get_list_segtab_ents(int *count, const enttype **list);

int entity_size(enttype type);           // a display form has that of the type that it stands for
int entity_point_count(const entity *e); // -1 for types that aren't made of points

// Type words. -1 for null.
enttype get_entity_type(const entity *e);
int get_entity_geom_type(const entity *e); // the base type
enttype enttype_ignore_constr(enttype type);
int reduce_enttype(enttype type); // the base type; of a display form that of the type that it stands for

// The type that an entity counts as, with all variants of points, lines, arcs and so on taken together; 32 for others.
int gen_ent_type(const entity *e);

// Questions about an entity. The answer is 0 for null.

// By its base type.
int entity_circle(const entity *e);
int entity_b_spline(const entity *e);
int entity_arc(const entity *e); // in the plane
int entity_coord_sys(const entity *e);
int entity_arcz(const entity *e);
int entity_spline(const entity *e);
int entity_line(const entity *e);  // or centre line
int entity_point(const entity *e); // or filled dot
int entity_arrow(const entity *e);
int entity_ellipse(const entity *e);
int entity_centerline(const entity *e);
int is_linear_entity(const entity *e); // line, polyline or wire
int entity_has_style(const entity *e); // has it display info?

// By its whole type word.
int entity_arc_z(const entity *e);
int is_sketched_text(const entity *e);
int analytic_ent(const entity *e); // neither spline nor B-spline
int is_construction_entity(const entity *e);
int is_construction_line(const entity *e);
int is_secondary_entity(const entity *e);
int ent_type_is_known(enttype type); // one of the known types with the flag ent_variant_8000?
int entity_is_known(const entity *e);
int entity_has_geom(const entity *e); // of a section, for construction or not

// Names and codes, looked up in tables of them.

struct type_name {
    int code;
    const char *name;
};

int within_silh_edge_range(int code); // codes of silhouette edges, which all have the name of the first one

// The name, or without one the default, or "UNKNOWN" when that is null; the code, or the default.
const char *gen_get_type_name(const type_name *table, int count, int code, const char *default_name);
int gen_get_name_type(const type_name *table, int count, const char *name, int default_code);

const char *get_3d_ent_name(enttype type);
int ent_to_db_type(enttype type); // the type of a database object; -1 for none
