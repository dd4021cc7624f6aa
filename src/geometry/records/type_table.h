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
