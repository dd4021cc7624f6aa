#include "graphics/backends/x11/devices.h"

#include "graphics/back_end.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/spaceball.h"
#include "graphics/input.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <string_view>
#include <utility>

#include <X11/extensions/XInput.h>
#include <spnav_magellan.h>

namespace {

constexpr double dial_step = 4e-5;

bool are_allowed, has_extension;

// How far each kind of device has come: what isn't there simply stays where it is.
struct {
    XID id = 0;
    XDevice *device = nullptr;
    int motion_type = 0;
    XEventClass motion_class = 0;
    bool is_enabled = false;
} dials;
struct {
    bool is_asked = false, is_there = false;
} spaceball, magellan;

// --- dials ---

bool is_dial_motion(const XEvent &event) {
    return dials.is_enabled && event.type == dials.motion_type &&
           reinterpret_cast<const XDeviceMotionEvent &>(event).deviceid == dials.id;
}

void find_motion_events() {
    for (const XInputClassInfo &part : std::span(dials.device->classes, dials.device->num_classes))
        if (part.input_class == ValuatorClass) dials.motion_type = part.event_type_base;
    dials.motion_class = dials.id << 8 | dials.motion_type;
}

// Of a row of motions of one dial only the last counts.
bool read_dials(XEvent *event, input_event *moved) {
    const auto motion = [](const XEvent &any) -> const XDeviceMotionEvent & {
        return reinterpret_cast<const XDeviceMotionEvent &>(any);
    };
    const int axis = motion(*event).first_axis;
    int value = motion(*event).axis_data[0];
    XEvent next;
    while (XCheckTypedWindowEvent(event->xany.display, event->xany.window, dials.motion_type, &next)) {
        if (!is_dial_motion(next) || motion(next).first_axis != axis) break;
        value = motion(next).axis_data[0];
    }
    moved->kind = event_dial;
    moved->dial = {axis + 1, static_cast<float>(value) * dial_step, 0};
    return true;
}

// --- 3D mice ---

bool make_button(int button, input_event *moved) {
    moved->kind = event_spaceball;
    moved->ball = {{}, button};
    return true;
}

// The next event of the device; others that come meanwhile are dropped.
bool next_spaceball_event(Display *display, spaceball_event *told) {
    while (XPendingWithDelay(display)) {
        XEvent event;
        x_next_event(&event);
        if (SPW_InputIsSpaceballEvent(&event, told)) return true;
    }
    return false;
}

bool read_spaceball(XEvent *event, input_event *moved) {
    constexpr int zero_button = 8;
    constexpr double least = 1e-4;
    Display *const display = event->xany.display;
    spaceball_event told;
    if (!spaceball.is_there || !SPW_InputIsSpaceballEvent(event, &told)) return false;
    double sum[6] = {};
    do {
        if (told.kind == spaceball_event::pressed) {
            if (told.button == zero_button) SPW_Rezero(display);
            SPW_Beep(display, "c");
            return make_button(told.button, moved);
        }
        std::transform(sum, sum + 6, told.axes, sum, std::plus<>());
    } while (next_spaceball_event(display, &told));
    for (double &axis : sum)
        axis *= dial_step;
    if (std::ranges::none_of(sum, [](double axis) { return std::fabs(axis) >= least; })) return false;
    moved->kind = event_spaceball;
    moved->ball = {{sum[0], sum[1], -sum[2], sum[3], -sum[5], sum[4]}, -1};
    return true;
}

void change_sensitivity(Display *display, int button) {
    const double usual = _3DInputSensitivity();
    if (button == 5) MagellanApplicationSensitivity(display, usual / 2);
    if (button == 6) MagellanApplicationSensitivity(display, usual * 2);
    if (button == 7) MagellanApplicationSensitivity(display, 1);
}

// Goes on to other events when there is no motion; the last one that was fetched then is the event.
bool read_magellan(XEvent *event, input_event *moved) {
    if (!magellan.is_there) return false;
    Display *const display = event->xany.display;
    MagellanFloatEvent told, motion = {};
    bool has_moved = false;
    for (;;) {
        const int kind = MagellanTranslateEvent(display, event, &told, 1, 1);
        if (kind == MagellanInputButtonPressEvent) {
            change_sensitivity(display, told.MagellanButton);
            return make_button(told.MagellanButton, moved);
        }
        if (kind != MagellanInputMotionEvent && kind != MagellanInputButtonReleaseEvent) {
            if (has_moved) XPutBackEvent(display, event);
            break;
        }
        if (kind == MagellanInputMotionEvent) {
            motion = told;
            has_moved = true;
        }
        if (!XPending(display)) break;
        x_next_event(event);
    }
    if (!has_moved) return false;
    constexpr double shift = 2e-5, depth = shift * 0.05, turn = 8e-6;
    const double *const axes = motion.MagellanData;
    moved->kind = event_spaceball;
    moved->ball = {
        {axes[0] * shift, axes[1] * shift, -axes[2] * depth, axes[3] * turn, -axes[5] * turn, axes[4] * turn}, -1};
    return true;
}

} // namespace

int kov_set_input_devices_allowed(int allowed) {
    return are_allowed = allowed;
}

void x_check_extensions_supported(Display *display) {
    int code, event, error;
    has_extension = are_allowed && XQueryExtension(display, "XInputExtension", &code, &event, &error);
}

void x_find_input_devices(Display *display) {
    dials = {};
    spaceball = magellan = {};
    if (!has_extension) return;
    int count = 0;
    XDeviceInfo *const devices = XListInputDevices(display, &count);
    for (const XDeviceInfo &device : std::span(devices, count))
        if (device.use > 1 && std::string_view(device.name) == "sundials") dials.id = device.id;
    if (devices) XFreeDeviceList(devices);
}

void x_open_input_devices(Display *display) {
    if (dials.id) dials.device = XOpenDevice(display, dials.id);
}

void x_attach_input_devices(Display *display, Window window) {
    if (!has_extension) return;
    if (dials.device) {
        find_motion_events();
        XSelectExtensionEvent(display, window, &dials.motion_class, 1);
        dials.is_enabled = true;
    }
    // Their library takes the first window alone, and sends events to the one that has the focus.
    if (!std::exchange(spaceball.is_asked, true)) spaceball.is_there = SPW_InputCheckForSpaceball(display, window);
    if (!std::exchange(magellan.is_asked, true) && !spaceball.is_there)
        magellan.is_there = MagellanInit(display, 1) > 0;
}

void x_dials_focus(Display *display, Window window) {
    if (!dials.is_enabled) return;
    Window focus;
    int revert;
    Time time;
    XGetDeviceFocus(display, dials.device, &focus, &revert, &time);
    XSetDeviceFocus(display, dials.device, window, revert, CurrentTime);
}

int x11_has_input_device(graph_window *) {
    return dials.is_enabled || spaceball.is_there;
}

bool x_read_device(XEvent *event, input_event *moved) {
    if (is_dial_motion(*event)) return read_dials(event, moved);
    return read_spaceball(event, moved) || (event->type == ClientMessage && read_magellan(event, moved));
}
