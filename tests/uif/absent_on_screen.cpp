// Answers for the parts of the framework that tests on a screen need and that aren't built yet. Whatever is there goes
// before these; the file goes with the last of them.
#include "uif/trail.h"
#include "uif/xp_controls.h"

#define absent [[gnu::weak]]

absent int get_gwindow_ignore() {
    return 0;
}
absent Widget XpCreateInputPanel(Widget, const char *, uif_component *, uif_attr *, int) {
    return nullptr;
}
absent Widget XpCreateInfoPanel(Widget, const char *, uif_component *, uif_attr *, int) {
    return nullptr;
}
absent int XpInputPanelModify(uif_component *, Widget, uif_attr *, int) {
    return 0;
}
absent int XpInfoPanelModify(uif_component *, Widget, uif_attr *, int) {
    return 0;
}

absent void _uif_trail_set_error() {}
absent void uif_log_trail_event(uif_component *, int, void *) {}
absent void _uif_log_window_create(uif_component *, int) {}
