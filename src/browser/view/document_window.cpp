#include "browser/view/document_window.h"

#include "base/text_conversions.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/view/canvas.h"
#include "browser/view/help_volume.h"
#include "browser/view/hot_views.h"
#include "browser/view/scrolling.h"
#include "browser/windows/window.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/xp_app.h"

#include <utility>

static struct {
    std::string name = "volume#0";
    int number = 0;
    show_function show = nullptr; // when the canvas is drawn for the first time
    int start_y = -1;
    uif_callback_fn close = nullptr;     // null for close_document
    int page_width = 0, page_height = 0; // for which the canvas was made
    struct {
        uif_callback_fn function;
        int events;
    } mouse[mouse_user::count] = {};
    int last_mouse_user = mouse_user::hot_lines;
} window;

const char *get_volume_window_name() {
    return window.name.c_str();
}

int has_document_window() {
    return uif_is_component(get_volume_window_name(), "g_window");
}

void raise_document_window() {
    uif_attr raise = attr(attribute::raise, 1);
    uif_modify_component(get_volume_window_name(), get_volume_window_name(), component_db::instances, &raise, 1);
}

static int tell_when_damaged(int is_read) {
    if (!is_read) show_error(message::damaged_file, to_wide(get_volume_error().c_str()).c_str());
    return is_read;
}

int load_listed_volume(int volume) {
    if (volume < 0) {
        show_error(message::volume_unreadable);
        return 0;
    }
    return tell_when_damaged(load_new_volume_data(get_vols_file_name(volume)));
}

void set_close_function(uif_callback_fn close) {
    window.close = close;
}

// --- callbacks ---

static void display_contents_or_help() {
    if (help_mode())
        display_index();
    else
        display_contents();
}

// A pressed button would keep the focus, and with it the keys that turn pages.
static void give_focus_to_page() {
    give_focus(get_volume_window_name());
}

static constexpr binding buttons[] = {
    {"next", calls<give_focus_to_page, display_next>},
    {"previous", calls<give_focus_to_page, display_prev>},
    {"index", calls<give_focus_to_page, display_index>},
    {"contents", calls<give_focus_to_page, display_contents_or_help>},
    {"sel_page", calls<give_focus_to_page, lmx_select_page>},
    {"hel", calls<give_focus_to_page, lmx_help>},
    {"s_bar", scroll_y},
};

static void set_canvas_callback(uif_callback_fn function, int events) {
    const uif_attr mask = attr(attribute::event_mask, events);
    uif_set_callback(get_volume_window_name(), "g_window", function, 0, 0, &mask, 1);
}

// The lines of the contents keep the mouse only as long as the view is held to their pages: whoever follows one of them
// goes on with what was under way.
static int first_mouse_user() {
    return is_view_limited() ? window.last_mouse_user : mouse_user::rubber_band;
}

static uif_word pass_on_mouse(uif_word data1, uif_word data2, uif_callback_info *info) {
    const int kind = uif_pixmap_get_CB_reason(info), first = first_mouse_user();
    for (int i = 0; i < mouse_user::count; i++) {
        const auto &[function, events] = window.mouse[(first + i) % mouse_user::count];
        if (function && events & kind) return function(data1, data2, info);
    }
    return 0;
}

void set_mouse_function(int user, uif_callback_fn function, int events) {
    window.mouse[user] = {function, events};
    if (function) window.last_mouse_user = user;
}

// --- opening and closing ---

// The first time that the canvas of a new window is drawn.
static uif_word graphics_expose(uif_word, uif_word, uif_callback_info *) {
    set_canvas_callback(calls<page_redraw>, graphics_kind::expose);
    set_canvas_callback(pass_on_mouse,
                        graphics_kind::button_press | graphics_kind::button_release | graphics_kind::drag);
    bind_components(get_volume_window_name(), buttons);
    const uif_callback_fn close = std::exchange(window.close, nullptr);
    uif_set_callback(get_volume_window_name(), "quit", close ? close : calls<close_document>);
    if (const show_function show = std::exchange(window.show, nullptr)) show();
    return 0;
}

// A size that the user gave the window stays as long as that of the pages does.
static void fit_canvas_to_pages() {
    if (window.page_width == get_volume_width() && window.page_height == get_volume_height()) return;
    window.page_width = get_volume_width();
    window.page_height = get_volume_height();
    fit_to_page(get_volume_window_name(), "g_window", get_volume_width(), get_volume_height());
}

static int create_document_window() {
    window.name = "volume#" + std::to_string(++window.number);
    if (uif_secondary_window(get_volume_window_name(), "lmxvolum") != 0) return 0;
    window.page_width = window.page_height = 0;
    set_canvas_callback(graphics_expose, graphics_kind::expose);
    uif_set_callback(get_volume_window_name(), "cancel", calls<close_document>);
    take_clicks_on_lines();
    return 1;
}

// Help that is closed by its frame leads back to the document, as with Close. Older trails press "cancel" there, which
// closes the window, and go on in the next one.
static void choose_closing_button(int is_help) {
    uif_attr button = attr(attribute::closing_button, is_help ? "quit" : "cancel");
    uif_modify_component(get_volume_window_name(), get_volume_window_name(), component_db::instances, &button, 1);
}

static void fit_window_to_volume(const std::wstring &title, int is_help) {
    fit_canvas_to_pages();
    uif_window_title(get_volume_window_name(), message::text_as_is, title.c_str());
    set_help_vol_window(is_help);
    choose_closing_button(is_help);
}

int open_document_window(const std::wstring &title, show_function show, int is_help) {
    const bool exists = has_document_window();
    if (!exists && !create_document_window()) return 0;
    fit_window_to_volume(title, is_help);

    const bool can_draw = exists && uif_pixmap_get_window_ptr(get_volume_window_name(), "g_window") && !window.show;
    if (!can_draw) {
        window.show = show;
        return 1;
    }
    uif_set_callback(get_volume_window_name(), "quit", calls<close_document>);
    raise_document_window();
    show();
    return 1;
}

int open_document(int y) {
    window.start_y = y;
    return open_document_window(get_volume_title(), [] { start_volume_display(window.start_y, -1, -1); });
}

shown_place get_shown_place() {
    const int height = get_volume_height(), y = get_current_y();
    const std::string page = y < 0 ? "" : get_volume_page_name(y / height);
    return {get_volume_source(), has_document_window(), height, y, page, get_mark_layers()};
}

// Another one with the same number when the page has gone.
static int page_of(const shown_place &place) {
    const int before = place.y / place.page_height;
    if (get_volume_page_name(before) == place.page) return before;
    for (int page = 0; page < get_volume_max_page(); page++)
        if (get_volume_page_name(page) == place.page) return page;
    return before;
}

// The same page, where the volume has other pages before it now, or pages of another height.
static int row_of(const shown_place &place) {
    if (place.y < 0) return place.y;
    const int height = get_volume_height();
    return page_of(place) * height + (place.page_height == height ? place.y % height : 0);
}

int return_to_place(const shown_place &place) {
    if (!tell_when_damaged(read_volume_again(place.volume))) return 0;
    set_mark_layers(place.marks);
    return !place.has_window || open_document(row_of(place));
}

void reload_document() {
    const shown_place place = get_shown_place();
    if (!tell_when_damaged(read_volume_again(place.volume)) || !place.has_window) return;
    fit_window_to_volume(get_volume_title(), 0);
    start_volume_display(row_of(place), -1, -1);
}

void close_document() {
    if (help_mode() && help_quit()) {
        XpEndDoubleClick(); // the same button closes the document now
        return give_focus_to_page();
    }
    uif_remove_window(get_volume_window_name());
    window.show = nullptr;
}
