#include "geometry/shapes/entity_bindings.h"
#include "base/function_registry.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/shapes/trimming.h"

int bind_entutil_functions(int value) {
    kov_bind("one_entity_x_matrix4", one_entity_x_matrix4);
    kov_bind("entity_point_count", entity_point_count);
    kov_bind("sec_ent_param", sec_ent_param);
    kov_bind("init_entity", init_entity);
    kov_bind("trim_sec_entity", trim_sec_entity);
    return value;
}
