// Graphics frames: windows that hold one drawing area each, made by the program. The area's component stands for the
// frame. A frame can also ask for the events of X windows that no widget owns, such as those that others make inside.
#include "base/memory_blocks.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/classes/component_access.h"
#include "uif/classes/simple/graphics_component.h"
#include "uif/component_life.h"
#include "uif/entities.h"
#include "uif/frames.h"
#include "uif/windows.h"
#include "uif/xp_controls.h"

#include <algorithm>
#include <array>

namespace {
// The component is the drawing area inside the frame, not the window around it, which is reached
// through its top_window.
struct gframe_row {
    uif_component *component;
    std::vector<Window> windows; // whose events the frame gets
};
} // namespace

// Rows move when frames are added or removed, so a pointer from frame_of must not be kept across
// either.
static std::vector<gframe_row> current_frames;

// May be called for a component that isn't listed. A frame deleted by the program is taken out
// here first, and the destroy routine of its area asks once more.
void forget_graphics_frame(const uif_component *component) {
    std::erase_if(current_frames, [component](const gframe_row &row) { return row.component == component; });
}

static gframe_row *frame_of(const uif_component *component) {
    const auto found = std::ranges::find(current_frames, component, &gframe_row::component);
    return found == current_frames.end() ? nullptr : &*found;
}

// The drawing area is attached to all four sides of its form at distance 0, so it fills the
// window. Its name, "graphics", is the one under which _uif_gframe_create looks for it.
static void define_entity(const char *name, int class_id, std::span<uif_attr> attributes) {
    std::array<uif_attr, 4> attached = {
        attr(attribute::attach_left_to_form, 0), attr(attribute::attach_right_to_form, 0),
        attr(attribute::attach_top_to_form, 0), attr(attribute::attach_bottom_to_form, 0)};
    uif_component *entity = kovuif_resource_create(name, class_id, attributes.data(), attributes.size());
    kovuif_component_add(entity, "graphics", component_class::graphics, attached.data(), attached.size());
    kovuif_resource_complete(entity);
}

static void define_frame_entities() {
    uif_attr blocks_nothing[] = {attr(attribute::blocking, 2)};
    define_entity("std_p_frame", component_class::popup, blocks_nothing);
    define_entity("std_c_frame", component_class::client, {});
}

uif_component *_uif_gframe_create(int x, int y, int width, int height, Window *window_out, int popup) {
    // Counts attempts, not open frames. It goes up even if the window is refused, so names such as
    // frame_0 and frame_1 are not used twice, and the two entities are defined just once.
    static int frames_made = 0;
    if (frames_made == 0) define_frame_entities();
    const std::string name = "frame_" + std::to_string(frames_made++);
    // Both calls give something other than 0 when they refuse to open the window.
    const int refused =
        popup ? uif_secondary_window(name.c_str(), "std_p_frame") : uif_application_window(name.c_str(), "std_c_frame");
    if (refused) return nullptr;

    // The window is found under its own name within itself, and the drawing area under the name
    // that the entity gave it.
    uif_component *window = live_component(name.c_str(), name.c_str());
    uif_component *area = live_component(name.c_str(), "graphics");
    if (!window || !area) return nullptr;
    current_frames.push_back({area, {}});
    set_attributes(window, {attr(attribute::x, x), attr(attribute::y, y)});
    set_attributes(area, {attr(attribute::width, width), attr(attribute::height, height)});
    uif_id_manage_component(window);
    if (auto *data = class_data_of<gwindow_data>(area)) {
        // Read only after the window is managed, because a widget has no X window before it is
        // realized. On the earlier returns *window_out is left as it was.
        data->window = XpGetWindow(widget_of(area));
        if (window_out) *window_out = data->window;
    }
    return area;
}

int _uif_gframe_delete(uif_component *component) {
    // Components that are no frames are refused, so this can't remove an ordinary window by way of
    // its drawing area.
    if (!frame_of(component)) return 0;
    forget_graphics_frame(component);
    // Taken before the removal, since the area is part of the window and can't be asked
    // afterwards.
    uif_component *window = component->top_window;
    uif_id_unmanage_component(window);
    _uif_id_remove_window(window);
    return 1;
}

int _uif_gframe_title(uif_component *component, const wchar_t *title, int of_icon) {
    if (!frame_of(component)) return 0;
    modify_attribute(component->top_window, of_icon ? attribute::icon_title : attribute::title, title);
    return 1;
}

// Input is watched on the drawing area, but activation and closing concern the window around it,
// so one function may be registered in up to three places. The second parameter isn't used.
int _uif_gframe_set_callback(uif_component *component, int, uif_callback_fn function, uif_word data1, uif_word data2,
                             int event_mask, int reuse) {
    if (!frame_of(component)) return 0;
    uif_component *window = component->top_window;
    uif_id_add_input_callback(component, function, data1, data2, event_mask);
    // The mask is also kept in the area's record, where _uifGWindowModify stores it.
    modify_attribute(component, attribute::event_mask, event_mask);
    // A reuse of -1 leaves the present setting alone.
    if (reuse != -1) modify_attribute(component, attribute::popup_reuse, reuse);

    int result = 1;
    if (event_mask & frame_event::activated)
        result &= uif_id_add_callback(window, reason::activate, function, data1, data2);
    // Closing arrives as the window's "cancel" callback. The comparison turns the answer into 0 or
    // 1, so that it can be combined with the other result.
    if (event_mask & frame_event::closed)
        result &= uif_set_callback(window->name, "cancel", function, data1, data2) == 1;
    return result;
}

int _uif_gframe_set_eventhandler(uif_component *component, uif_callback_fn function, uif_word data1, uif_word data2,
                                 const Window *windows, int count) {
    gframe_row *frame = frame_of(component);
    if (!frame) return 0;
    // The new list replaces the old one rather than adding to it. A count of 0 or less leaves the
    // frame with no foreign windows. The windows are copied, so the caller's array need not last.
    frame->windows.assign(windows, windows + std::max(count, 0));
    return uif_id_add_callback(component, reason::graphics_event, function, data1, data2);
}

// Gives 0 if no frame asked for the window's events. If several did, only the one made first gets
// the event.
int _uif_gframe_dispatch_event(Window window, XEvent *event) {
    const auto frame = std::ranges::find_if(current_frames, [window](const gframe_row &row) {
        return std::ranges::find(row.windows, window) != row.windows.end();
    });
    if (frame == current_frames.end()) return 0;
    uif_gwindow_cb_data data{.kind = graphics_kind::x_event, .event = event};
    uif_id_callback(frame->component, reason::graphics_event, &data);
    // Text that the callback left in the event is released here, so it must not be used after the
    // dispatch.
    relmem(&data.trail_text);
    return 1;
}

// The result is the common bits, not 1, so callers should test it against 0.
int _uif_gframe_is_event_selected(int event_mask, const uif_gwindow_cb_data *event) {
    return event_mask & event->kind;
}

Window _uif_gframe_top_window(uif_component *component) {
    return frame_of(component) ? inquire_attribute<Window>(component->top_window, attribute::shell_window) : 0;
}

// The framework tells here which window got the last input; graphics frames need not know.
uif_component *_uif_set_cur_graphics_window(uif_component *window) {
    return window;
}
