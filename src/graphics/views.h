// What a graphics window shows: its viewports, each a rectangle of the window, and the view in each of them.
#pragma once
#include "math/math_types.h"

#include <cstdint>

struct color;
struct kov_dl;

constexpr int view_attribute_words = 4;

// Two corners: the box that a view fits into its viewport.
struct view_box {
    vector lower, upper;
};

// The display lists of a view, and for each of them the number of the view that owns it. The two growable arrays have
// the same length.
struct view_display_data {
    kov_dl *lists;
    std::intptr_t *owners;
    int *applications; // up to five, or null
    int application_count;
    int word;
};

struct view {
    int number; // 0, or of an edit view its own: the owner mark of display lists
    unsigned attributes[view_attribute_words];
    double offset_x, offset_y; // of the eye, with perspective
    matrix4 extra;
    matrix4 view_matrix;     // model to view
    matrix4 viewport_matrix; // view to window
    wchar_t *name;
    view_box default_box;
    int *display_list_word; // growable array
    int resume_word;
    view_display_data display;
};

namespace viewport_kind {
constexpr int own_view = -1;
constexpr int own_view_16 = 16;
constexpr int format = 36;
constexpr int own_view_65 = 65;
} // namespace viewport_kind

struct viewport {
    viewport *next;
    outline area; // in the window's coordinates
    int id;
    std::intptr_t value; // what the caller has loaded into it; 0 for nothing
    int kind;            // kinds -1, 16 and 65 own their view
    wchar_t *name;
    view *shown;
    double *pan_zoom; // a matrix4, or null
    int is_loaded;
    std::intptr_t caller_word;
    int *display_array; // growable array
    int state_words[2];
    color *wireframe_colors; // growable arrays
    color *shade_colors;
    viewport *first_sub_viewport;
    viewport *parent;
    viewport *next_at_level;
};
