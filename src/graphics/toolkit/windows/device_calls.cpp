#include "graphics/shaded_solids.h"

#include "graphics/device_shims.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

namespace {

constexpr int hardware_spins = 8;

template <auto slot> int call_device(window_ref *window) {
    if (window) device_shim<slot>(window);
    return 0;
}

} // namespace

int restore_window_2d(window_ref *window) {
    return call_device<&graph_fns::restore_2d>(window);
}
int restore_window_3d(window_ref *window) {
    return call_device<&graph_fns::restore_3d>(window);
}
int reset_window(window_ref *window) {
    return call_device<&graph_fns::reset_window>(window);
}
int update_window(window_ref *window) {
    return call_device<&graph_fns::update_window>(window);
}
int initialize_hardware(window_ref *window) {
    return call_device<&graph_fns::initialize_hardware>(window);
}
int reset_hardware(window_ref *window) {
    return call_device<&graph_fns::reset_hardware>(window);
}

int init_dynamic_graphics(window_ref *window, int flags, const view *shown) {
    if (flags & hardware_spins) {
        initialize_hardware(window);
        call_device<&graph_fns::init_spin>(window);
        return call_device<&graph_fns::init_dynamic_graphics>(window);
    }
    if (!window || !get_graphics_type()) return 0;
    return load_hardware_data(window, get_graph_fn_ptr(window)->init_wire_spin, shown->view_matrix, nullptr);
}

int dynamic_update_window(window_ref *window) {
    return update_window(window);
}

int reset_hardware_graphics(window_ref *window, int flags) {
    if (!(flags & hardware_spins)) return call_device<&graph_fns::reset_wire_spin>(window);
    call_device<&graph_fns::reset_spin>(window);
    return initialize_hardware(window);
}
int disable_hardware_graphics(window_ref *window, int flags) {
    return flags & hardware_spins ? reset_hardware(window) : 0;
}
int reset_dynamic_graphics(window_ref *window, int flags) {
    reset_hardware_graphics(window, flags);
    return disable_hardware_graphics(window, flags);
}

int can_use_trans_override() {
    return !bound::dep_cannot_use_trans_override(get_current_window_ptr());
}
