#include "geometry/records/entity_copies.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/frames.h"
#include "geometry/records/pictures.h"
#include "geometry/records/record_parts.h"

#include "base/diagnostics.h"
#include "math/transforms.h"

#include <cstring>
#include <unordered_map>
#include <vector>

namespace {

// What a type adds to the members that all entities have, where the record owns something. The destination may be all
// zeros.

void copy_members(const compcrv *source, compcrv *destination) {
    compcrv_member *members = xar_cpy(&source->members);
    for (compcrv_member &member : xar_elements(members))
        if (member.owned && member.curve) member.curve = curve_copy(member.curve);
    clean_compcrv(destination);
    destination->members = members;
    destination->closed = source->closed;
    destination->word = source->word;
}

void copy_points(const polyline_ent *source, polyline_ent *destination) {
    replace_array(source->points, &destination->points);
    destination->point_count = source->point_count;
}

void copy_point_pairs(const multiline_ent *source, multiline_ent *destination) {
    replace_array(source->first_points, &destination->first_points);
    replace_array(source->second_points, &destination->second_points);
    destination->point_count = source->point_count;
}

void copy_datum(const datum_ent *source, datum_ent *destination) {
    replace_owned_entity(source->attached, &destination->attached);
    replace_owned_entity(source->line, &destination->line);
}

void copy_dimension(const dimension_ent *source, dimension_ent *destination) {
    replace_array(source->items, &destination->items);
    std::memcpy(destination->content, source->content, sizeof source->content);
}

void copy_vertex(const vertex_ent *source, vertex_ent *destination) {
    replace_array(source->entries, &destination->entries);
    replace_array(source->further_entries, &destination->further_entries);
    destination->flags = source->flags;
    destination->value = source->value;
    copy_vector(source->position, destination->position);
}

using content_copier = void (*)(const entity *source, entity *destination);

template <class Record, auto copy> void copy_as(const entity *source, entity *destination) {
    copy(entity_as<Record>(source), entity_as<Record>(destination));
}

content_copier copier_of_contents(int base_type) {
    switch (base_type) {
    case ent_dimension:
        return copy_as<dimension_ent, copy_dimension>;
    case ent_spline:
        return copy_as<spline, copy_spline_geom>;
    case ent_b_spline:
        return copy_as<b_spline, copy_b_spline_geom>;
    case ent_layout_datum:
    case ent_layout_axis:
        return copy_as<datum_ent, copy_datum>;
    case ent_polyline:
        return copy_as<polyline_ent, copy_points>;
    case ent_multiline:
        return copy_as<multiline_ent, copy_point_pairs>;
    case ent_polygon:
        return copy_as<polygon_ent, copy_corners>;
    case ent_picture:
        return copy_as<picture_ent, copy_picture_contents>;
    case ent_compcrv:
        return copy_as<compcrv, copy_members>;
    case ent_sketched_text:
        return copy_as<sketched_text, copy_sketched_text_contents>;
    case ent_cosmetic:
        return copy_as<cosmetic_ent, copy_cosmetic_contents>;
    case ent_vertex:
        return copy_as<vertex_ent, copy_vertex>;
    case ent_frame:
        return copy_as<frame, copy_frame_contents>;
    default:
        return nullptr;
    }
}

// All but the links. The destination is of the same size, and its contents are sound or all zeros.
void copy_record(const entity *source, entity *destination) {
    if (source == destination) return;
    entity *next = destination->next, *prev = destination->prev;
    if (const content_copier copy = copier_of_contents(base_type(source))) {
        *destination = *source;
        copy(source, destination);
    } else
        std::memcpy(static_cast<void *>(destination), source, entity_size(source->type));
    destination->next = next;
    destination->prev = prev;
}

void copy_wire(const entity *source, entity *destination) {
    kov_call_as<std::intptr_t(const entity *, entity *)>("dgm_copy_wire")(source, destination);
}

// The texts of a new list that refer to something, and the copies that they may mean. These can stand further down the
// list, so the texts are corrected when all copies are there.
class text_references {
public:
    explicit text_references(const entity *first) {
        for (const entity *e = first; e && !any; e = e->next)
            any = base_type(e) == ent_text && entity_as<text>(e)->value_a;
    }
    void add(const entity *source, entity *copy) {
        if (!any) return;
        copies[reinterpret_cast<std::intptr_t>(source)] = copy;
        if (base_type(copy) == ent_text) texts.push_back(entity_as<text>(copy));
    }
    void correct() {
        for (text *t : texts)
            if (const auto found = copies.find(t->value_a); found != copies.end())
                t->value_a = reinterpret_cast<std::intptr_t>(found->second);
    }

private:
    bool any = false;
    std::vector<text *> texts;
    std::unordered_map<std::intptr_t, entity *> copies;
};

} // namespace

entity *curve_copy(const entity *source) {
    if (!source) return nullptr;
    if (base_type(source) == ent_wire) {
        copy_wire(source, nullptr);
        return nullptr;
    }
    const int size = entity_size(source->type);
    if (size < 1) return nullptr;
    entity *copy = static_cast<entity *>(getmem(size));
    copy_record(source, copy);
    return copy;
}

void copy_entity(const entity *source, entity *destination) {
    if (!destination) {
        err_crash("copy_entity", "to_ent_ptr is NULL");
        return;
    }
    if (base_type(source) != base_type(destination)) {
        err_crash("copy_entity", "mismatched entity types");
        return;
    }
    if (base_type(source) == ent_wire) return copy_wire(source, destination);
    const enttype type = destination->type;
    const int id = destination->id;
    copy_record(source, destination);
    destination->type = type;
    destination->id = id;
}

void copy_spline(const spline *source, spline *destination) {
    copy_record(source, destination);
}
void copy_b_spline(const b_spline *source, b_spline *destination) {
    copy_record(source, destination);
}
void copy_compcrv(const compcrv *source, compcrv *destination) {
    copy_record(source, destination);
    destination->next = destination->prev = nullptr;
}
void copy_vertex_ent(const vertex_ent *source, vertex_ent *destination) {
    copy_record(source, destination);
    destination->next = destination->prev = nullptr;
}

entity *copy_entity_list(const entity *first) {
    text_references references(first);
    entity *first_copy = nullptr, *last_copy = nullptr;
    for (const entity *e = first; e; e = e->next) {
        entity *copy = curve_copy(e);
        if (!copy) continue;
        references.add(e, copy);
        copy->prev = last_copy;
        (last_copy ? last_copy->next : first_copy) = copy;
        last_copy = copy;
    }
    references.correct();
    return first_copy;
}

int copy_ent_geom(const entity *source, entity *destination) {
    if (!source || base_type(source) != base_type(destination)) return 0;
    const auto copy = get_ent_info(source)->functions.copy_geometry;
    if (copy != err_copy_geom) put_entity_flip(destination, get_entity_flip(source));
    copy(source, destination);
    return copy != err_copy_geom;
}

void copy_ent_gen_info(gen_info *destination, const gen_info *source) {
    *destination = source ? *source : gen_info{};
}
void copy_ent_style(entity *destination, const entity *source) {
    if (entity_has_style(destination) && entity_has_style(source)) destination->gen_info = source->gen_info;
}

void copy_point_geom(const point_ent *source, point_ent *destination) {
    copy_vector(source->position, destination->position);
}
void copy_line_geom(const line_ent *source, line_ent *destination) {
    copy_vector(source->end1, destination->end1);
    copy_vector(source->end2, destination->end2);
}
void copy_circle_geom(const circle *source, circle *destination) {
    copy_vector(source->center, destination->center);
    destination->radius = source->radius;
}
void copy_qel_arc_geom(const qel_arc *source, qel_arc *destination) {
    copy_circle_geom(source, destination);
    copy_vector(source->end1, destination->end1);
    copy_vector(source->end2, destination->end2);
    destination->start_angle = source->start_angle;
    destination->end_angle = source->end_angle;
}
void copy_arc_z_geom(const arc_z *source, arc_z *destination) {
    copy_qel_arc_geom(source, destination);
    copy_vector(source->z_axis, destination->z_axis);
}
void copy_conic_geom(const conic *source, conic *destination) {
    copy_vector(source->end1, destination->end1);
    copy_vector(source->end2, destination->end2);
    destination->start = source->start;
    destination->end = source->end;
    destination->a = source->a;
    destination->b = source->b;
    copy_matrix(source->system, destination->system);
}
void copy_csys_geom(const csys_ent *source, csys_ent *destination) {
    copy_matrix(source->system, destination->system);
}
void copy_arrow_entity(const arrow *source, arrow *destination) {
    destination->kind = source->kind;
    copy_vector(source->tail, destination->tail);
    copy_vector(source->head, destination->head);
}
void copy_spline_geom(const spline *source, spline *destination) {
    destination->kind = source->kind;
    replace_array(source->points, &destination->points);
    replace_array(source->tangents, &destination->tangents);
    replace_array(source->params, &destination->params);
}
void copy_b_spline_geom(const b_spline *source, b_spline *destination) {
    destination->kind = source->kind;
    destination->degree = source->degree;
    replace_array(source->knots, &destination->knots);
    replace_array(source->weights, &destination->weights);
    replace_array(source->ctrl_pts, &destination->ctrl_pts);
}
