// Work on components that waits until the program is ready for its next event, so that many small changes cost as much
// as one.
#pragma once
#include "uif/xp_types.h"

// The work is dropped when the component goes before it is done.
void postpone_work(uif_component *component, void (*work)(uif_component *));
void do_postponed_work();
