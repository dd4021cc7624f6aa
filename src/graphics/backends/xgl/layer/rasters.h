// Where contexts draw: windows, with one buffer or two, and pictures in memory.
//
// Lines and flat areas go to the X window at once, or into a pixmap while that is the draw buffer. Surfaces that hide
// one another go into a frame buffer in memory, whose changes are put on top before anything else is drawn.
#pragma once
#include "graphics/backends/x11/pictures.h"
#include "graphics/backends/xgl/layer/frame_buffer.h"

#include <memory>
#include <optional>

struct memory_raster : xgl_object {
    memory_raster();
    void set(xgl_attribute attribute, const xgl_value &value) override;

private:
    std::vector<std::uint32_t> pixels;
};

class window_raster : public xgl_object {
public:
    explicit window_raster(const xgl_window &window);
    ~window_raster();
    void set(xgl_attribute attribute, const xgl_value &value) override;

    void resize();
    int width() const { return info.width; }
    int height() const { return info.height; }
    bool has_rgb() const { return number(xgl_color_type) == xgl_rgb; }

    // Drawing through X: with the lines, the mode and the limits of a context, after all that waited in memory.
    struct pen {
        Display *display;
        Drawable drawable;
        GC gc;
    };
    pen use(const xgl_context &context);
    void set_color(const xgl_color &color);
    std::uint32_t pixel_of(const xgl_color &color) const;

    frame_buffer &surfaces(); // what is drawn into it is seen after put_surfaces
    void put_surfaces();

    void clear(const pixel_area &area, const xgl_color &background, bool depths);
    void switch_buffers();
    void copy(const memory_raster &from, const xgl_rectangle &part, int x, int y);

    Display *display() const { return info.display; }
    Drawable drawable() const { return info.window; } // of the draw buffer

private:
    std::uint32_t pixel_of_bits(std::uint32_t color) const; // of the frame buffer
    bool has_plain_pixels() const {                         // the same as in the frame buffer
        return has_rgb() && visual.red_mask == 0xFF0000 && visual.green_mask == 0xFF00 && visual.blue_mask == 0xFF;
    }
    bool take_size(); // false when it is still the same, or another program has destroyed the window
    void choose_target();
    GC begin_copying(); // through all planes; the limits are still those of before
    void fill(const pixel_area &area, unsigned long pixel);

    window_info info; // of the draw buffer: pictures are put through it
    resource_set set_of_window{};
    gc_set contexts{};
    XVisualInfo visual{};
    colormap_record colors{};
    xgl_object map;

    Window window;
    Pixmap second = 0;
    frame_buffer surfaces_in_memory;
    std::unique_ptr<x_picture> transfer; // on the way to the window
    unsigned used_at = 0;                // the change count for which the graphics context is set
    const xgl_context *user = nullptr;

    struct {
        Drawable drawable;
        pixel_area area;
        unsigned long pixel, request;
    } last_fill{};
};

inline window_raster &raster_of(xgl_object *object) {
    return *static_cast<window_raster *>(object);
}
