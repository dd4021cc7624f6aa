// Messages that other programs send to the application. Each names a Notify component of the main window, which comes
// into being when there are callbacks for it.
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/components.h"
#include "uif/entities.h"
#include "uif/warning.h"
#include "uif/xp_app.h"

#include <algorithm>
#include <chrono>
#include <string>
#include <vector>

static std::vector<std::string> pending; // arrived during a replay, which has not asked for them yet

static uif_component *find_notify_component(const char *name) {
    uif_component *const main_window = uif_get_main_window_id();
    uif_component *component = uif_id_get_component(main_window, name);
    if (component || !main_window || !_uif_has_unresolved_callback(main_window->name, name)) return component;
    kovuif_component_add(main_window, name, component_class::notify, nullptr, 0, nullptr, &component);
    if (component) uif_resolve_callbacks(component);
    return component;
}

static void dispatch(const char *name) {
    uif_component *const component = find_notify_component(name);
    if (!component)
        uif_warning(warning_type::trace, "uif_notify event received with no callback loaded %s", name);
    else if (component->class_id != component_class::notify)
        uif_warning(warning_type::trace, "uif_notify event received for wrong component type %s", name);
    else
        uif_id_callback(component, reason::notify);
}

void _uif_main_notify_CB(const char *name) {
    if (uif_trail_mode())
        pending.push_back(name);
    else
        dispatch(name);
}

// The other program may have much to do before it sends the message; one that never does must not hold up the replay.
int _uif_play_notify_event(const char *name) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + minutes(10);
    for (;;) {
        const auto found = std::ranges::find(pending, name);
        if (found != pending.end()) {
            pending.erase(found);
            dispatch(name);
            return 1;
        }
        const auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
        if (left <= 0 || !XpGetNotifyEvent(static_cast<unsigned long>(left))) return 0;
    }
}
