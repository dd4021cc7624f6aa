#include "browser/view/document_window.h"

#include "browser/documents/volume.h"
#include "browser/view/canvas.h"
#include "browser/view/help_volume.h"
#include "browser/view/hot_views.h"
#include "browser/view/page_picture.h"
#include "browser/view/scrolling.h"
#include "browser/windows/window.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <utility>

static struct {
    std::string name = "volume#0";
    int number = 0;
    show_function show = nullptr; // when the canvas is drawn for the first time
    int start_y = -1;
    uif_callback_fn close = nullptr; // null for graphics_exit
    int shows_documents = 0;
} window;

const char *get_volume_window_name() {
    return window.name.c_str();
}

int has_document_window() {
    return uif_is_component(get_volume_window_name(), "g_window");
}

int window_mode() {
    return window.shows_documents;
}

void set_close_function(uif_callback_fn close) {
    window.close = close;
}

static void display_contents_or_help() {
    if (help_mode())
        display_index();
    else
        display_contents();
}

static constexpr binding buttons[] = {
    {"next", calls<display_next>},
    {"previous", calls<display_prev>},
    {"index", calls<display_index>},
    {"contents", calls<display_contents_or_help>},
    {"sel_page", calls<lmx_select_page>},
    {"hel", calls<lmx_help>},
    {"s_bar", scroll_y},
};

static void set_canvas_callback(uif_callback_fn function) {
    const uif_attr on_expose = attr(attribute::event_mask, graphics_kind::expose);
    uif_set_callback(get_volume_window_name(), "g_window", function, 0, 0, &on_expose, 1);
}

// The first time that the canvas of a new window is drawn.
static uif_word graphics_expose(uif_word, uif_word, uif_callback_info *) {
    set_canvas_callback(calls<page_redraw>);
    bind_components(get_volume_window_name(), buttons);
    const uif_callback_fn close = std::exchange(window.close, nullptr);
    uif_set_callback(get_volume_window_name(), "quit", close ? close : graphics_exit);
    if (!help_mode()) window.shows_documents = 1;
    if (const show_function show = std::exchange(window.show, nullptr)) show();
    return 0;
}

// As large as a page, where the screen has room for it beside the frame and the buttons.
static void fit_canvas_to_pages() {
    constexpr int room_beside = 100, room_above = 140;
    int screen_width, screen_height;
    XpGetScreenSize(&screen_width, &screen_height);
    uif_attr size[] = {
        attr(attribute::width, std::min({get_volume_width(), page_picture_size, screen_width - room_beside})),
        attr(attribute::height, std::min({get_volume_height(), page_picture_size, screen_height - room_above}))};
    uif_modify_component(get_volume_window_name(), "g_window", component_db::instances, size, 2);
}

static int create_document_window() {
    window.name = "volume#" + std::to_string(++window.number);
    if (uif_secondary_window(get_volume_window_name(), "lmxvolum") != 0) return 0;
    fit_canvas_to_pages();
    set_canvas_callback(graphics_expose);
    uif_set_callback(get_volume_window_name(), "cancel", graphics_exit);
    return 1;
}

int open_document_window(const std::wstring &title, show_function show, int is_help) {
    const bool exists = has_document_window();
    if (!exists && !create_document_window()) return 0;
    uif_window_title(get_volume_window_name(), message::text_as_is, title.c_str());
    set_help_vol_window(is_help);

    const bool can_draw = exists && uif_pixmap_get_window_ptr(get_volume_window_name(), "g_window") && !window.show;
    if (!can_draw) {
        window.show = show;
        return 1;
    }
    uif_set_callback(get_volume_window_name(), "quit", graphics_exit);
    show();
    return 1;
}

int open_document(int y) {
    window.start_y = y;
    return open_document_window(get_volume_title(), [] { start_volume_display(window.start_y, -1, -1); });
}

uif_word graphics_exit(uif_word, uif_word, uif_callback_info *info) {
    if (help_mode() && !hv_mode() && window_mode()) {
        help_quit();
        return 0;
    }
    help_reset();
    uif_remove_window(info->component->top_window->name);
    window.shows_documents = 0;
    return 0;
}
