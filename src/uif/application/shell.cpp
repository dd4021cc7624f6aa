// The name of the application, its main window, and whether its shell shows.
#include "base/memory_blocks.h"
#include "uif/application.h"
#include "uif/texts.h"
#include "uif/xp_app.h"
#include "uif/xp_windows.h"

#include <utility>

static struct {
    char *name;
    uif_component *main_window;
    int mapped = 1;
    int iconic;
} application;

const char *uif_application_name() {
    return application.name;
}
void uif_set_application_name(const char *name) {
    rlsmem(std::exchange(application.name, copy_of_s(name)));
}

uif_component *uif_get_main_window_id() {
    return application.main_window;
}
void uif_set_main_window_id(uif_component *main_window) {
    application.main_window = main_window;
}

// Window managers put the window that shows last above the others, and give it the focus.
int uif_map_application(int mapped) {
    const int before = _uif_set_mapped(mapped);
    if (before == mapped) return before;
    XpMapTopShell();
    if (mapped) XpMapPopups(1);
    return before;
}

void uif_raise_application() {
    if (!_uif_set_mapped(1)) {
        XpMapPopups(1);
        XpMapTopShell();
    }
    XpRaiseTopShell();
    XpFocusTopShell();
}

int _uif_set_mapped(int mapped) {
    return std::exchange(application.mapped, mapped);
}
int _uif_is_mapped() {
    return application.mapped;
}

// Popups are windows of their own, and go with the shell.
void _uif_handle_shell_mapped(int mapped) {
    application.mapped = mapped;
    XpMapPopups(mapped);
}

void _uif_set_iconic(int iconic) {
    application.iconic = iconic;
}
int _uif_get_iconic() {
    return application.iconic;
}
