#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/record_parts.h"

#include "base/diagnostics.h"
#include "base/wide_strings.h"
#include "math/transforms.h"

namespace {

constexpr int sketched_text_id = 82;
constexpr int sketched_text_font = 1;

cosmetic_ent *as_cosmetic(entity *e) {
    return is_cosmetic_ent(e) ? entity_as<cosmetic_ent>(e) : nullptr;
}
const cosmetic_ent *as_cosmetic(const entity *e) {
    return as_cosmetic(const_cast<entity *>(e));
}

// The same, and reports any other entity under the name of a function.
const cosmetic_ent *expect_cosmetic(const entity *e, const char *function) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    if (!cosmetic) dbg_err_crash(function, "entity has wrong type = %d", e ? e->type : -1);
    return cosmetic;
}

int change_attributes(entity *e, int cleared, int set, const char *function) {
    cosmetic_ent *cosmetic = as_cosmetic(e);
    if (!cosmetic) {
        dbg_err_crash(function, "wrong entity type");
        return ent_impossible;
    }
    cosmetic->attributes = (cosmetic->attributes & ~cleared) | set;
    return ent_ok;
}

double *new_system(const matrix system) {
    double *copy = getmem_records<double>(std::size(matrix{}));
    copy_matrix(system, copy);
    return copy;
}

} // namespace

int alloc_cosmetic_ent(int owner_type, int owner_id, entity *text, entity *list, const matrix system, int attributes,
                       entity **out) {
    if (const int code = alloc_entity(ent_cosmetic, out)) return code;
    init_cosm_ent_low(*out, owner_type, owner_id, text, list, system, attributes);
    return ent_ok;
}

void init_cosm_ent_low(entity *e, int owner_type, int owner_id, entity *text, entity *list, const matrix system,
                       int attributes) {
    cosmetic_ent *cosmetic = entity_as<cosmetic_ent>(e);
    e->id = -1;
    cosmetic->owner_type = owner_type;
    cosmetic->owner_id = owner_id;
    cosmetic->text = text;
    if (!cosmetic->list) cosmetic->list = getmem_records<entity *>();
    *cosmetic->list = list;
    relmem(&cosmetic->system);
    if (owner_type == cosmetic_entity_list) cosmetic->system = new_system(system);
    cosmetic->attributes = attributes;
}

void init_cosmetic_ent(entity *e) {
    init_cosm_ent_low(e, cosmetic_no_owner, -1, nullptr, nullptr, nullptr, 0);
}

void copy_cosmetic_ent(const entity *source, entity **copy) {
    if (!*copy) alloc_cosmetic_ent(cosmetic_no_owner, -1, nullptr, nullptr, nullptr, 0, copy);
    copy_whole_entity(source, *copy);
}

int is_cosmetic_ent(const entity *e) {
    return base_type(e) == ent_cosmetic;
}
int is_cosm_plane_entity(const entity *e) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic && cosmetic->owner_type == cosmetic_plane;
}
int is_cosm_entlist_entity(const entity *e) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic && cosmetic->owner_type == cosmetic_entity_list;
}
int is_2d_cosmetic_ent(const entity *e) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic && cosmetic->system;
}
int is_3d_cosmetic_ent(const entity *e) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic && !cosmetic->system;
}

entity *get_cosm_ent_text_low(const entity *e) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic ? cosmetic->text : nullptr;
}
entity *get_cosm_ent_entity_low(const entity *e) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic && cosmetic->list ? *cosmetic->list : nullptr;
}
const double *get_cosm_ent_local_sys(const entity *e) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic ? cosmetic->system : nullptr;
}
int get_cosm_ent_owner_type(const entity *e) {
    const cosmetic_ent *cosmetic = expect_cosmetic(e, "get_cosm_ent_owner_type");
    return cosmetic ? cosmetic->owner_type : -1;
}
int get_cosm_ent_owner_id(const entity *e) {
    const cosmetic_ent *cosmetic = expect_cosmetic(e, "get_cosm_ent_owner_id");
    return cosmetic ? cosmetic->owner_id : -1;
}
int set_cosm_ent_owner_id(entity *e, int id) {
    if (!expect_cosmetic(e, "set_cosm_ent_owner_id")) return ent_impossible;
    as_cosmetic(e)->owner_id = id;
    return ent_ok;
}
int is_cosm_ent_attr_low(const entity *e, int bits) {
    const cosmetic_ent *cosmetic = as_cosmetic(e);
    return cosmetic && (cosmetic->attributes & bits) != 0;
}
int set_cosm_ent_attr_low(entity *e, int bits) {
    return change_attributes(e, 0, bits, "set_cosm_ent_attr_low");
}
int clr_cosm_ent_attr_low(entity *e, int bits) {
    return change_attributes(e, bits, 0, "clr_cosm_ent_attr_low");
}

int release_all_cosmetic_ents() {
    return 0;
}

void copy_sketched_text_entity(const sketched_text *source, sketched_text **copy) {
    if (!*copy) *copy = make_entity<sketched_text>(ent_sketched_text);
    copy_whole_entity(source, *copy);
}

int is_placeholder(const entity *e) {
    return base_type(e) == ent_placeholder;
}

void clean_cosmetic_ent(cosmetic_ent *e) {
    if (e->list) release_entity_list(*e->list);
    relmem(&e->list);
    release_sec_entity(std::exchange(e->text, nullptr));
    relmem(&e->system);
}

void init_sketched_text(sketched_text *e) {
    clear_geometry(e);
    e->label = make_entity<text>(ent_text);
    e->label->id = sketched_text_id;
    e->label->height = 1;
    e->label->flags = text_zoom_invariant;
    e->label->font_id = sketched_text_font;
    e->font_name = mknewwstr(L"font3d");
    e->scale = 1;
}

void clean_sketched_text(sketched_text *e) {
    release_sec_entity(as_entity(std::exchange(e->label, nullptr)));
    relmem(&e->font_name);
}

void copy_sketched_text(const sketched_text *source, sketched_text *destination) {
    copy_vector(source->position, destination->position);
}

void init_placeholder(placeholder_ent *e) {
    clear_geometry(e);
}

int copy_placeholder_geom(const placeholder_ent *source, placeholder_ent *destination) {
    destination->size_code = source->size_code;
    copy_vector(source->position, destination->position);
    return 1;
}

void own_cosmetic_contents(cosmetic_ent *copy) {
    entity *list = copy_entity_list(get_cosm_ent_entity_low(copy));
    copy->list = getmem_records<entity *>();
    *copy->list = list;
    copy->text = is_cosm_plane_entity(copy) ? curve_copy(copy->text) : nullptr;
    if (copy->system) copy->system = new_system(copy->system);
}

void own_label(sketched_text *copy) {
    copy->label = entity_as<text>(curve_copy(as_entity(copy->label)));
    if (copy->font_name) copy->font_name = mknewwstr(copy->font_name);
}
