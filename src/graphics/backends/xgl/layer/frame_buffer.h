// A picture in memory with the depth of each pixel, for surfaces that hide one another. It knows no window: what was
// drawn since the last time is handed out as runs of pixels.
//
// A pixel covers the point with its numbers, and belongs to a triangle when that point does: triangles that share an
// edge leave no gap and don't overlap.
#pragma once
#include "graphics/backends/xgl/layer/pipeline.h"

#include <cstdint>
#include <span>

struct shaded_point {
    float x, y;
    lanes value; // red, green and blue from 0 to 255, and the depth; an index is in the place of blue
};

struct surface_style {
    float transparency = 0;
    bool mixes = false; // with what is behind; else some pixels are left out
    bool tests_depth = true;
    bool clips_depth = false; // to the pipeline's range
};

struct pixel_run {
    int x, y, length;
};

class frame_buffer {
public:
    void resize(int width, int height);

    // Pixels that nothing is drawn on have the background's colour. Changes must have been taken.
    void clear(const pixel_area &area, std::uint32_t background, bool depths);

    void set_pipeline(const xgl_pipeline *pipeline) { view = pipeline; } // whose limits hold from here on
    void fill_triangle(const shaded_point &a, const shaded_point &b, const shaded_point &c, const surface_style &style);
    void draw_line(const shaded_point &from, const shaded_point &to); // both inside the limits
    // Flat, in the colour of its first corner. Where it covers itself, it is open.
    void fill_area(std::span<const shaded_point> corners);

    // What has changed since the last call, and nothing else: the window may show other things beside it.
    const std::vector<pixel_run> &take_changes();
    std::span<const std::uint32_t> colors_of(const pixel_run &run) const {
        return {&colors[static_cast<std::size_t>(run.y) * width + run.x], static_cast<std::size_t>(run.length)};
    }
    static constexpr std::uint32_t color_bits = 0xFFFFFF; // the rest of a pixel is for this class

private:
    // Ranges are empty when the last pixel is smaller.
    struct row_state {
        int first, last;           // what was drawn on since take_changes
        int deep_first, deep_last; // where depths were written before that
        bool has_old_depths;       // to be cleared before anything is drawn
        std::uint32_t background;  // the colour of all pixels that are older than the next time
        std::uint32_t cleared;
    };

    row_state &begin_row(int y) {
        has_changes = true;
        if (rows[y].has_old_depths) clear_depths(y);
        return rows[y];
    }
    void clear_depths(int y);
    void add_runs(int y);
    void pass_time();
    void fill_run(int y, int from, int to, lanes value, const lanes &step, const surface_style &style);
    bool lets_through(int x, int y, float transparency) const;

    // Members, since compilers compare with constants in more steps.
    const lanes least_value = {0, 0, 0, -1e30F}, most_value = {255, 255, 255, 1e30F};

    int width = 0, height = 0;
    bool has_changes = false;
    const xgl_pipeline *view = nullptr;
    std::uint32_t now = 0; // in the upper byte of pixels, when they were drawn; take_changes and clear pass the time
    std::vector<std::uint32_t> colors;
    std::vector<float> depths;
    std::vector<row_state> rows;
    std::vector<pixel_run> runs;
};
