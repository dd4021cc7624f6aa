#include "geometry/records/entity_copies.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/frames.h"
#include "geometry/records/pictures.h"
#include "geometry/records/record_parts.h"

#include "base/diagnostics.h"
#include "math/transforms.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>
#include <vector>

namespace {

template <class T> void replace_array(T *source, T **destination) {
    xar_free(destination);
    *destination = xar_cpy(&source);
}

// Give a copy its own of all that its original owns.

void own_members(compcrv *copy) {
    own_array(&copy->members);
    for (compcrv_member &member : xar_elements(copy->members))
        if (member.owned) own_entity(&member.curve);
}
void own_points(polyline_ent *copy) {
    own_array(&copy->points);
}
void own_point_pairs(multiline_ent *copy) {
    own_array(&copy->first_points);
    own_array(&copy->second_points);
}
void own_spline_arrays(spline *copy) {
    own_array(&copy->points);
    own_array(&copy->tangents);
    own_array(&copy->params);
}
void own_b_spline_arrays(b_spline *copy) {
    own_array(&copy->knots);
    own_array(&copy->weights);
    own_array(&copy->ctrl_pts);
}
void own_datum(datum_ent *copy) {
    own_entity(&copy->attached);
    own_entity(&copy->line);
}
void own_dimension_items(dimension_ent *copy) {
    own_array(&copy->items);
}
void own_entries(vertex_ent *copy) {
    own_array(&copy->entries);
    own_array(&copy->further_entries);
}

void own_contents(entity *copy) {
    switch (base_type(copy)) {
    case ent_dimension:
        return own_dimension_items(entity_as<dimension_ent>(copy));
    case ent_spline:
        return own_spline_arrays(entity_as<spline>(copy));
    case ent_b_spline:
        return own_b_spline_arrays(entity_as<b_spline>(copy));
    case ent_layout_datum:
    case ent_layout_axis:
        return own_datum(entity_as<datum_ent>(copy));
    case ent_polyline:
        return own_points(entity_as<polyline_ent>(copy));
    case ent_multiline:
        return own_point_pairs(entity_as<multiline_ent>(copy));
    case ent_polygon:
        return own_corners(entity_as<polygon_ent>(copy));
    case ent_picture:
        return own_image(entity_as<picture_ent>(copy));
    case ent_compcrv:
        return own_members(entity_as<compcrv>(copy));
    case ent_sketched_text:
        return own_label(entity_as<sketched_text>(copy));
    case ent_cosmetic:
        return own_cosmetic_contents(entity_as<cosmetic_ent>(copy));
    case ent_vertex:
        return own_entries(entity_as<vertex_ent>(copy));
    case ent_frame:
        return own_frame_contents(entity_as<frame>(copy));
    }
}

void release_contents(entity *e) {
    if (base_type(e) == ent_dimension)
        xar_free(&entity_as<dimension_ent>(e)->items); // the rest belongs to the modeller
    else if (const auto clean = get_ent_info(e)->functions.clean)
        clean(e);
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
    std::memcpy(static_cast<void *>(copy), source, size);
    copy->next = copy->prev = nullptr;
    own_contents(copy);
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
    copy_whole_entity(source, destination);
    destination->type = type;
    destination->id = id;
}

void copy_whole_entity(const entity *source, entity *destination) {
    if (source == destination) return;
    // The original may be among what the destination owns, so that is released last.
    entity *copy = curve_copy(source);
    if (!copy) return;
    copy->next = destination->next;
    copy->prev = destination->prev;
    release_contents(destination);
    std::memcpy(static_cast<void *>(destination), copy, entity_size(copy->type));
    relmem(&copy);
}

void copy_spline(const spline *source, spline *destination) {
    copy_whole_entity(source, destination);
}
void copy_b_spline(const b_spline *source, b_spline *destination) {
    copy_whole_entity(source, destination);
}
void copy_compcrv(const compcrv *source, compcrv *destination) {
    copy_whole_entity(source, destination);
    destination->next = destination->prev = nullptr;
}
void copy_vertex_ent(const vertex_ent *source, vertex_ent *destination) {
    copy_whole_entity(source, destination);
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
    if (source == destination) return 1;
    const auto copy = get_ent_info(source)->functions.copy_geometry;
    if (copy != err_copy_geom) put_entity_flip(destination, get_entity_flip(source));
    copy(source, destination);
    return copy != err_copy_geom;
}

void exchange_entities(entity *a, entity *b) {
    auto *const a_bytes = entity_as<std::byte>(a), *const b_bytes = entity_as<std::byte>(b);
    std::swap_ranges(a_bytes, a_bytes + entity_size(a->type), b_bytes);
    std::swap(a->next, b->next);
    std::swap(a->prev, b->prev);
    std::swap(a->id, b->id);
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
