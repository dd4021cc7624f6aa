/*
 * Converts a picture file into a page image in two steps, with a grey_image between them. The
 * extension chooses the reader, which fills the image; then its rows go to a page_image_writer,
 * whose finish writes the file. Both steps report through step_progress, and either can be stopped
 * before anything is written.
 */
#include "browser/pictures/picture_conversion.h"

#include "base/narrow_strings.h"
#include "browser/pages/page_image.h"
#include "browser/pictures/picture_readers.h"

#include <algorithm>
#include <string>

namespace {

constexpr struct {
    const char *extension;
    bool (*read)(const char *path, grey_image &image, const rows_done &go_on);
} readers[] = {
    {"pcx", read_pcx_image},
    {"tif", read_tiff_image},
    {"tiff", read_tiff_image},
};

std::string extension_of(const std::string &path) {
    // The search includes the slash, so that a dot in a directory's name doesn't count: "a.b/c"
    // has no extension.
    const std::size_t dot = path.find_last_of("./");
    return dot != path.npos && path[dot] == '.' ? path.substr(dot + 1) : "";
}

// Turns rows into percent, and asks only when these change.
class step_progress {
public:
    step_progress(conversion_step step, const grey_image &image, const conversion_progress &go_on)
        : step(step), image(image), ask(go_on) {}

    bool go_on(int row) {
        // The height is read at each call, since the image has no size yet when the object is
        // made. A reader must set the size before it reports a row, or this divides by 0.
        const int percent = static_cast<int>(row * std::int64_t{100} / image.height);
        if (percent == last) return true;
        last = percent;
        has_stopped = !ask(step, percent);
        return !has_stopped;
    }
    bool has_stopped = false;

private:
    const conversion_step step;
    const grey_image &image;
    const conversion_progress &ask;
    // No percentage equals -1, so the first row always asks.
    int last = -1;
};

} // namespace

conversion_result convert_picture(const char *page, const char *picture, const conversion_progress &go_on) {
    const std::string extension = extension_of(picture);
    const auto *reader = std::ranges::find_if(
        readers, [&extension](const auto &known) { return u_strcmp(extension.c_str(), known.extension) == 0; });
    if (reader == std::end(readers)) return picture_kind_is_unknown;

    grey_image image;
    step_progress reading(reading_picture, image, go_on), writing(writing_page, image, go_on);
    if (!reader->read(picture, image, [&reading](int row) { return reading.go_on(row); })) return picture_is_unreadable;
    // A stopped reader returns true as well; only has_stopped tells an incomplete picture from a
    // whole one.
    if (reading.has_stopped) return conversion_stopped;

    page_image_writer writer(image.width, image.height);
    for (int y = 0; y < image.height; y++) {
        if (!writing.go_on(y)) return conversion_stopped;
        writer.add({image.row(y), static_cast<std::size_t>(image.width)});
    }
    return writer.finish(page) ? page_converted : page_is_unwritable;
}
