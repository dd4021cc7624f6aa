#include "geometry/records/entity_fields.h"

#include "base/diagnostics.h"

#include <cstring>

namespace {

double get_number(const entity *e, entity_column column) {
    double value = 0;
    get_data_from_entity(e, column, &value, sizeof(double));
    return value;
}

bool has_flip(const entity *e) {
    return get_ent_info(e)->properties & ent_has_flip;
}

} // namespace

void get_data_from_entity(const entity *e, entity_column column, void *out, int length) {
    const int position = get_ent_info(e)->positions[column];
    if (!out)
        dbg_err_crash("get_int_from_entity", "null ptr for results");
    else if (position != -1)
        std::memcpy(out, reinterpret_cast<const char *>(e) + position, length);
}

void put_data_to_entity(entity *e, entity_column column, const void *data, int length) {
    const int position = get_ent_info(e)->positions[column];
    if (!data)
        dbg_err_crash("get_int_from_entity", "null ptr to new_data");
    else if (position != -1)
        std::memcpy(reinterpret_cast<char *>(e) + position, data, length);
}

void get_entity_cntr(const entity *e, vector out) {
    get_data_from_entity(e, column_center, out, sizeof(vector));
}
void get_entity_loc_sys(const entity *e, matrix out) {
    get_data_from_entity(e, column_system, out, sizeof(matrix));
}
void get_entity_z_vect(const entity *e, vector out) {
    get_data_from_entity(e, column_z_axis, out, sizeof(vector));
}
void get_entity_xyz_vects(const entity *e, vector out[3]) {
    get_data_from_entity(e, column_axes, out, 3 * sizeof(vector));
}

double get_entity_rad(const entity *e) {
    return get_number(e, column_radius);
}
double get_arc_start_angle(const entity *e) {
    return get_number(e, column_start_angle);
}
double get_arc_end_angle(const entity *e) {
    return get_number(e, column_end_angle);
}
double get_arc_angle(const entity *e) {
    return get_arc_end_angle(e) - get_arc_start_angle(e);
}

void put_entity_end1(entity *e, const vector end1) {
    put_data_to_entity(e, column_end1, end1, sizeof(vector));
}
void put_entity_end2(entity *e, const vector end2) {
    put_data_to_entity(e, column_end2, end2, sizeof(vector));
}
void put_entity_cntr(entity *e, const vector center) {
    put_data_to_entity(e, column_center, center, sizeof(vector));
}
void put_entity_rad(entity *e, double radius) {
    put_data_to_entity(e, column_radius, &radius, sizeof(double));
}
void put_arc_start_angle(entity *e, double angle) {
    put_data_to_entity(e, column_start_angle, &angle, sizeof(double));
}
void put_arc_end_angle(entity *e, double angle) {
    put_data_to_entity(e, column_end_angle, &angle, sizeof(double));
}
void put_entity_loc_sys(entity *e, const matrix system) {
    put_data_to_entity(e, column_system, system, sizeof(matrix));
}
void put_entity_z_vect(entity *e, const vector z_axis) {
    put_data_to_entity(e, column_z_axis, z_axis, sizeof(vector));
}
void put_entity_xyz_vects(entity *e, const vector axes[3]) {
    put_data_to_entity(e, column_axes, axes, 3 * sizeof(vector));
}

int get_entity_flip(const entity *e) {
    return has_flip(e) ? e->flip : 1;
}

void put_entity_flip(entity *e, int flip) {
    if (has_flip(e)) e->flip = flip;
}

void flip_entity(entity *e) {
    if (has_flip(e))
        e->flip = e->flip == -1 ? 1 : -1;
    else
        dbg_print_info("flip_entity", "can't flip entity of type %d", get_entity_type(e));
}
