// Answers for the parts of the framework that tests on a screen need and that aren't built yet. Whatever is there goes
// before these; the file goes with the last of them.
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/instances.h"
#include "uif/menus.h"
#include "uif/trail.h"
#include "uif/vocabulary.h"
#include "uif/xp_controls.h"

#define absent [[gnu::weak]]

absent int get_gwindow_ignore() {
    return 0;
}
absent int _uif_gframe_dispatch_event(unsigned long, _XEvent *) {
    return 0;
}
absent Pixmap _uif_get_button_pixmap(Widget, const wchar_t *) {
    return 0;
}

absent int _uif_is_mapped() {
    return 1;
}
absent int _uif_get_iconic() {
    return 0;
}
absent void _uif_set_iconic(int) {}
absent void _uif_handle_shell_mapped(int) {}
absent void _uif_main_notify_CB(const char *) {}
absent void _uif_trail_set_error() {}
absent int uif_trail_mode() {
    return 0;
}
absent void _uif_log_window_create(uif_component *, int) {}

static uif_component *last_device;
absent int uif_id_callback(uif_component *component, int reason, void *call_data) {
    if (component->top_window) last_device = component->top_window;
    uif_callback_info info{component, reason, call_data};
    for (const uif_callback_rec *callback = component->callbacks; callback; callback = callback->next) {
        if (callback->reason == reason) callback->function(callback->data1, callback->data2, &info);
    }
    return 1;
}
absent int uif_callback(const char *window, const char *component, int reason, void *call_data) {
    uif_component *found = uif_get_component_of_entity(window, component, component_db::instances);
    return found ? uif_id_callback(found, reason, call_data) : -1;
}
absent uif_component *_uif_get_last_app_device() {
    return last_device;
}

absent int uif_id_modify_component(uif_component *component, uif_attr *attributes, int n) {
    const auto modify = class_operations_of(component->class_id).modify;
    return modify ? modify(component, widget_of(component), attributes, n) : 0;
}
absent int uif_id_manage_component(uif_component *component) {
    return class_operations_of(component->class_id).manage(widget_of(component), component);
}
absent int uif_id_unmanage_component(uif_component *component) {
    return class_operations_of(component->class_id).unmanage(widget_of(component), component);
}
absent int _uif_gdata_init_hidden_button(uif_component *, const char *, Widget) {
    return 0;
}
absent void _uif_set_default_button(uif_component *) {}

absent int _uif_clientmenu_update(uif_component *) {
    return 0;
}
absent int _uif_load_menubar(const char *, uif_attr *, int) {
    return 0;
}
absent int _uif_load_default_menubar() {
    return 0;
}
