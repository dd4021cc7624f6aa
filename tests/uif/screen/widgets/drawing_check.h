// Components that draw only what changes have to look, after any change, as if all had been drawn anew.
#pragma once
#include "uif/components.h"

void wait_until_drawn(const uif_component *component); // also until its window is on the screen
bool looks_as_drawn_anew(const uif_component *component);
bool looks_like(const uif_component *component, const uif_component *other);
