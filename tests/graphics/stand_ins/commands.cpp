// Stands in for whoever brings the calls of graphics/commands.h.
#include "graphics/commands.h"

[[gnu::weak]] int process_mouse_pick(const double *, int) {
    return 0;
}
