// Input: the lines of the script behind such a command are taken as those of a trail.
#include "base/formatter.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/feedback.h"
#include "graphics/host/commands.h"
#include "graphics/input.h"
#include "graphics/trail.h"

namespace {

void pick(host_line &line) {
    vector point;
    int button;
    if (kov_get_pick(point, &button, line.integer(), 0))
        kov_printf("picked %.6g %.6g with %d\n", point[0], point[1], button);
    else
        kov_printf("command %s\n", what_is_next_command());
}

void pick_box(host_line &) {
    outline box;
    if (kov_getbox(nullptr, box))
        kov_printf("box %.6g %.6g %.6g %.6g\n", box[0], box[1], box[3], box[4]);
    else
        kov_printf("command %s\n", what_is_next_command());
}

void replay(host_line &line) {
    if (trl_open_input(to_wide(line.word().c_str()).c_str())) set_input_mode(input_modes::trail);
}

const host_commands input{
    {"pick", "BUTTONS", pick},
    {"pick_box", "", pick_box},
    // What follows takes its input from the trail.
    {"replay", "TRAIL", replay},
};

} // namespace
