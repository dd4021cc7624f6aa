#include "geometry/records/display_services.h"

namespace {

constexpr int default_color = 2;

constinit display_services services = {
    .current_color = [] { return default_color; },
    .current_line_style = [] { return 0; },
    .current_line_width = [] { return 0.0; },
    .true_color_rgb = [](int, double *) { return 0; },
    .include_picture = [](image *) {},
    .forget_picture = [](image *) {},
    .release_picture_colors = [] {},
    .sketched_text_outline = [](const sketched_text *, double *) -> int { return ent_no_outline; },
};

} // namespace

const display_services &get_display_services() {
    return services;
}

void set_display_services(const display_services &display) {
    services = display;
}
