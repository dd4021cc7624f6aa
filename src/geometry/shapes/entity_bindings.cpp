#include "geometry/shapes/entity_bindings.h"
#include "base/function_registry.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/shapes/trimming.h"

static void bind_if_free(const char *name, auto function) {
    if (!kov_is_bound(name)) kov_bind(name, function);
}

int bind_entutil_functions(int value) {
    bind_if_free("one_entity_x_matrix4", one_entity_x_matrix4);
    bind_if_free("entity_point_count", entity_point_count);
    bind_if_free("sec_ent_param", sec_ent_param);
    bind_if_free("init_entity", init_entity);
    bind_if_free("trim_sec_entity", trim_sec_entity);
    return value;
}
