// The life of entities: made, filled with their defaults, released. An entity owns its arrays and what the comments of
// geometry/entity.h say; releasing it releases that too.
//
//     line_ent *line = make_entity<line_ent>(ent_line);
//     ...
//     release_sec_entity(line);
#pragma once
#include "geometry/entity.h"

#include <memory>

// Stores a new entity. 13 for a type that has no record of its own; out stays as it was. One made for a section has no
// colour.
int alloc_entity(enttype type, entity **out);
int alloc_section_ent(enttype type, entity **out);

template <class Record> Record *make_entity(enttype type) {
    entity *made = nullptr;
    alloc_entity(type, &made);
    return entity_as<Record>(made);
}

// Fills a record of the right size: the type, the flip 1, the defaults of the type, no links and the id -1. What it
// held before isn't released. 26 for null.
int init_entity(entity *e, enttype type);

// Its parts: everything that entities have in common but for the type, and the display info alone. Construction
// entities have a font and a colour of their own.
void init_entity_gen_info(entity *e);
void init_entity_gen_info_only(entity *e);
void init_gen_info_struct(gen_info *info);
void init_entity_id(entity *e); // -1, also for the members that a composite curve owns

// Releases what the entity owns, and makes its record unusable.
void clean_entity(entity *e);

// 0, also for null; 26 for what is no entity.
int release_sec_entity(entity *e);

// An entity that is released at the end of its scope.
struct entity_releaser {
    void operator()(entity *e) const { release_sec_entity(e); }
};
template <class Record = entity> using owned_entity = std::unique_ptr<Record, entity_releaser>;

// A whole list, from its last entity to its first. Ends at the first one that can't be released, with its code.
int release_entity_list(entity *first);

// Is called with every entity before it is released; null for nothing. Returns the one before.
using entity_release_function = void (*)(entity *e);
entity_release_function set_ent_release_func(entity_release_function function);

// Free curves.
spline *alloc_spline();
void release_spline(spline *curve);
void resize_spline(spline *curve, int count);
b_spline *alloc_b_spline();
void free_b_spline(b_spline *curve);

// What the types do when they are initialised, cleaned and counted: the functions of the type table.

void init_line(line_ent *line);
void init_line_3d(line_ent *line);
void init_qel_arc_ent(qel_arc *arc);
void init_arc_z(arc_z *arc);
void init_trf_arc(trf_arc *arc);
void init_circle(circle *circle);
void init_point(point_ent *point);
void init_conic(conic *conic);
void init_arrow(arrow *arrow);
void init_csys_ent(csys_ent *csys);
void init_spline(spline *curve);
void init_b_spline(b_spline *curve);
void init_polyline(polyline_ent *line);
void init_multiline(multiline_ent *lines);
void init_compcrv(compcrv *curve);
void init_text_ent(text *record);
void init_datum_ent(datum_ent *datum);
void init_vertex_ent(vertex_ent *vertex);

void init_arrow_entity(arrow *e, int flip, int kind, const vector tail, const vector head);

void clean_spline(spline *curve);
void clean_b_spline(b_spline *curve);
void clean_polyline(polyline_ent *line);
void clean_multilne(multiline_ent *lines);
void clean_compcrv(compcrv *curve);
void clean_datum_ent(datum_ent *datum);
void clean_dimen_ent(dimension_ent *dimension);
void clean_vertex_ent(vertex_ent *vertex);

int point_count_spline(const spline *curve);
int point_count_polyline(const polyline_ent *line);
int point_count_multilne(const multiline_ent *lines);
