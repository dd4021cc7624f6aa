#pragma once
#include "uif/types.h"

// A live tree of an entity, without widgets.
uif_component *_uif_build_instance(const uif_component *entity, const char *name);
