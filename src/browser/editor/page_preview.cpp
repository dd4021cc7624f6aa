// The window that shows a page image of the edited volume.
#include "browser/documents/volume.h"
#include "browser/editor/editor_window.h"
#include "browser/view/page_picture.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/xp_drawing.h"

static constexpr char window[] = "lmx_page";

static struct {
    Pixmap picture = 0;
    std::string path;
    int left = 0;
    int width = 0, height = 0;
} preview;

static void draw() {
    if (!preview.picture) {
        preview.picture = uif_create_pixmap(page_picture_size, page_picture_size);
        if (!load_pixmap_file(preview.path.c_str(), preview.left, preview.picture))
            volume_error(message::file_unreadable, preview.path);
    }
    const pen_keeper pen;
    uif_pixmap_set_mode(pen_mode::copy);
    uif_pixmap_copy_area(preview.picture, 0, 0, preview.width, preview.height,
                         uif_pixmap_get_window_ptr(window, "page"), 0, 0);
}

static void forget_picture() {
    if (preview.picture) uif_destroy_pixmap(preview.picture);
    preview.picture = 0;
}

void page_preview_close() {
    forget_picture();
    if (uif_is_component(window, window)) uif_remove_window(window);
}

void page_preview_open(const std::string &path, int left, const std::wstring &title) {
    constexpr int smallest = smallest_page_size, largest = largest_page_size;
    preview.path = path;
    preview.left = left;
    preview.width = corrected_field("volume_width", smallest, largest, smallest, largest);
    preview.height = corrected_field("volume_height", smallest, largest, smallest, largest);
    forget_picture();

    const bool was_open = uif_is_component(window, window);
    if (!was_open && uif_secondary_window(window, "lmxshowp") != 0) return;
    fit_to_page(window, "page", preview.width, preview.height);
    static constexpr binding bindings[] = {{"quit", calls<page_preview_close>}, {"cancel", calls<page_preview_close>}};
    bind_components(window, bindings);
    const uif_attr on_expose = attr(attribute::event_mask, graphics_kind::expose);
    uif_set_callback(window, "page", calls<draw>, 0, 0, &on_expose, 1);
    uif_window_title(window, message::title_page_image, title.c_str());
    if (!was_open) return;
    uif_attr raise = attr(attribute::raise, 1); // it may lie under another window
    uif_modify_component(window, window, component_db::instances, &raise, 1);
    draw();
}
