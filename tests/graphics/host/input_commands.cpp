// Input: the lines of the script behind such a command are taken as those of a trail.
#include "base/formatter.h"
#include "graphics/commands.h"
#include "graphics/host/commands.h"
#include "graphics/toolkit.h"

namespace {

void pick(host_line &line) {
    vector point;
    int button;
    if (kov_get_pick(point, &button, line.integer(), 0))
        kov_printf("picked %.6g %.6g with %d\n", point[0], point[1], button);
    else
        kov_printf("command %s\n", what_is_next_command());
}

const host_commands input{
    {"pick", "BUTTONS", pick},
};

} // namespace
