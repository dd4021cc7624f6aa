// Type words taken apart, questions about the type of an entity, and the names of types. What differs between the types
// stands in type_table.h.
#pragma once
#include "geometry/entity.h"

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
