// Answers for the parts of the framework that tests on a screen need and that aren't built yet. Whatever is there goes
// before these; the file goes with the last of them.
#include "uif/application.h"
#include "uif/class_operations.h"
#include "uif/trail.h"
#include "uif/xp/windows/client_area.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"

#include <Xm/MainW.h>
#include <Xm/RowColumn.h>

#define absent [[gnu::weak]]

static Widget main_window, menu_bar;

absent Widget XpCreateMainWindow(Widget parent, const char *name, uif_component *, uif_attr *, int) {
    main_window = XmCreateMainWindow(parent ? parent : XpGetShellId(), const_cast<char *>(name), nullptr, 0);
    menu_bar = XmCreateMenuBar(main_window, const_cast<char *>("uif_menubar"), nullptr, 0);
    XtManageChild(menu_bar);
    XtManageChild(main_window);
    return main_window;
}
absent Widget XpGetMainWindow() {
    return main_window;
}
absent Widget XpMainGetMenuBar() {
    return menu_bar;
}
absent Widget XpGetMainClientArea() {
    return nullptr;
}
absent Widget XpGetBlockingWidget() {
    return nullptr;
}
absent int XpRaisePopups(int) {
    return 1;
}
absent int XpWmFindClient(const void *) {
    return 0;
}
absent int XpWmIsFocus(const xp_client *) {
    return 0;
}
absent void XpWmResetFocusOn(Widget, XEvent *, String *, Cardinal *) {}
absent int get_gwindow_ignore() {
    return 0;
}
absent int _uif_gframe_dispatch_event(unsigned long, _XEvent *) {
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
