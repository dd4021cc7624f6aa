// A window of the graphics toolkit inside a dialog of the user-interface framework, which has buttons to zoom. view.res
// describes the dialog, and the drawing area in it.
#include "base/base.h"
#include "files/files.h"
#include "graphics/graphics.h"
#include "graphics/named_functions.h"
#include "uif/component_life.h"
#include "uif/uif.h"

#include <cstdlib>

#include <X11/Intrinsic.h>

namespace {

// What the toolkit asks for. Its events come through the framework, and its window gets the dialog's drawing area in
// place of a frame of its own.

int next_event(XEvent *event, int (*)(int), int, void *) {
    XtAppNextEvent(XtDisplayToApplicationContext(uif_get_display_info()), event);
    XtDispatchEvent(event);
    return 1;
}

unsigned long give_area(int, int, int, int, uif_component **frame) {
    *frame = uif_get_component_of_entity("view", "area", component_db::instances);
    return uif_pixmap_get_window_ptr("view", "area");
}

int get_size_of_area(int *width, int *height) {
    return uif_pixmap_get_sizes("view", "area", width, height);
}

// The picture.

int draw(const refresh_target &target) {
    const vector center = {500, 400, 0};
    set_color(color_geometry);
    putcirc(target.window, center, 300, center_mark::none);
    for (int i = 0; i <= 10; i++) {
        const vector from = {200, 100.0 + 60 * i, 0}, to = {800, 700.0 - 60 * i, 0};
        putlin(target.window, from, to);
    }
    return 1;
}

int redraw() {
    clear_window();
    return refresh_window(get_current_window_ptr(), 2);
}

// The buttons.

uif_word zoom(uif_word closer, uif_word, uif_callback_info *) {
    if (closer)
        window_zoom(1.5);
    else
        window_reset_pz_matrix();
    update_window_zoom_params(get_current_window_ptr());
    return redraw();
}

uif_word leave(uif_word, uif_word, uif_callback_info *) {
    std::exit(0);
}

void open_dialog(int argc, char **argv) {
    setenv("VIEWER_DIRECTORY", SOURCE_DIRECTORY "/share", 0);
    setenv("VIEWER_RES_DIRECTORY", SOURCE_DIRECTORY "/tests/graphics/viewer", 0);
    Initialize_Toolkit_File_Man("viewer", nullptr);
    Initialize_Utility_Msg_sys();
    if (uif_initialize(&argc, argv, "viewer", "Viewer", 1)) std::exit(2);
    uif_secondary_window("view", "view");
    uif_process_create_list();
    uif_set_callback("view", "zoom", zoom, 1);
    uif_set_callback("view", "all", zoom, 0);
    uif_set_callback("view", "ok", leave);
    for (XEvent event; !uif_pixmap_get_window_ptr("view", "area");)
        next_event(&event, nullptr, 0, nullptr);
}

// The toolkit's window follows its area when that is told to have another size. Its first size is what would fit on a
// screen beside menus and messages.
void fill_area() {
    XEvent event = {};
    XConfigureEvent &resized = event.xconfigure;
    resized.type = ConfigureNotify;
    resized.display = uif_get_display_info();
    resized.event = resized.window = uif_pixmap_get_window_ptr("view", "area");
    uif_pixmap_get_sizes("view", "area", &resized.width, &resized.height);
    XPutBackEvent(resized.display, &event);
}

void open_window() {
    bound::toolkit_create_window_frame_func.rebind(give_area);
    bound::toolkit_init_active_area_func.rebind(get_size_of_area);
    bound::toolkit_get_event_func.bind(next_event);
    if (!kov_tool_initialize(1)) std::exit(2);
    set_refresh_func(refresh_other, draw);
    create_window("DRAWING", 0, nullptr);
    initialize_kov_colors();
    fill_area();
}

} // namespace

int main(int argc, char **argv) {
    open_dialog(argc, argv);
    open_window();
    while (uif_trail_mode())
        uif_do_trail_event(); // with the option -uiftrail
    vector point;
    int button;
    for (;;) // the toolkit's wait for picks is the main loop
        kov_get_pick(point, &button, pick_code::buttons, 0);
}
