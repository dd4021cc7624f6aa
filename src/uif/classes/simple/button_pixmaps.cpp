// The pictures of buttons, each loaded once.
#include "uif/class_operations.h"
#include "uif/classes/simple/bitmap_file.h"
#include "uif/text_files.h"
#include "uif/warning.h"
#include "uif/xp_drawing.h"

#include <algorithm>

namespace {
struct named_pixmap {
    std::wstring name;
    Pixmap pixmap;
};
} // namespace

// Gives 0 on failure, after a warning that tells a file that wasn't found from one that couldn't
// be used.
static Pixmap load(Widget widget, const wchar_t *name) {
    wchar_t path[1024];
    std::FILE *file = uif_search_fopen(uif_search_list, name, L".bmp", "r", -1, path);
    if (!file) {
        uif_warning(warning_type::error, "Could not find pixmap file %0ws%s", name, ".bmp");
        return 0;
    }
    const std::optional<bitmap_image> image = read_bitmap(file);
    std::fclose(file);
    Pixmap pixmap = 0;
    if (image) {
        // The bitmap gets a pointer to the pixels inside image, so image must live until the
        // pixmap is made.
        const xp_bitmap bitmap{image->width, image->height, image->row_bytes, image->pixels.data()};
        pixmap = XpLoadLabelPixmap(widget, &bitmap);
    }
    if (!pixmap) uif_warning(warning_type::error, "Could not read pixmap file %0ws", name);
    return pixmap;
}

// A picture that could not be loaded is looked for again each time.
Pixmap _uif_get_button_pixmap(Widget widget, const wchar_t *name) {
    // Kept for the whole run and found by name alone, whatever the widget. Buttons with one
    // picture share a pixmap, so freeing it for one of them would leave a dead entry here for the
    // others.
    static std::vector<named_pixmap> loaded;
    if (!name) return 0;
    const auto known = std::ranges::find(loaded, name, &named_pixmap::name);
    if (known != loaded.end()) return known->pixmap;
    const Pixmap pixmap = load(widget, name);
    if (pixmap) loaded.push_back({name, pixmap});
    return pixmap;
}
