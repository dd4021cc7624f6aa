#include "graphics/device_table.h"

void fill_graph_fns_w_dummy(graph_fns *table) {
#define DEVICE_SLOT(number, result, name, ...) table->name = graph_dummy;
#include "graphics/device_slots.def"
#undef DEVICE_SLOT
}
