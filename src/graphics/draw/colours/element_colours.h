// The colours of a model's element: of the whole, which counts as surface -1, and of the two sides of each surface. A
// property that holds no colour doesn't exist.
#pragma once
struct color;

struct surface_color {
    int surface;
    int sides[2]; // in the property's colours, -1 for none
};

struct color_prop { // growable arrays
    color *colors;
    surface_color *surfaces;
};

constexpr int whole_element = -1;

// With a colour: gives it to a side of a surface. Without one: takes the colours of side 0 or 1, of both with side 2,
// or of all single surfaces with surface -2. The second only gives.
void change_elem_color(const color *shown, color_prop **prop, int surface, int side);
void change_elem_color_(const color *shown, color_prop **prop, int surface, int side);
void release_surf_color(color_prop **prop, int surface, int side);
void release_all_elem_color(color_prop **prop); // the whole element's colour of side 0 stays

int is_colored(const color_prop *prop, int surface);
int is_colored_(const color_prop *prop, int surface, int side);
int find_surf_in_tab(surface_color *const *surfaces, int surface); // -1: it has no colours

// The colour of a side, or null. Around the element there may be a colour, which counts where the element has none, or
// always when it supersedes.
void get_elem_rgb_color(const color_prop *prop, int surface, const color **out, int side);
void get_elem_context_color(const color_prop *prop, int surface, const color *context, int supersedes,
                            const color **out, int side);
void get_elem_supersede_flag(const color_prop *prop, int surface, int value, int flag, int *out);

void alloc_color_prop(color_prop **prop);
void release_color_prop_(color_prop **prop);
void release_empty_color_prop(color_prop **prop);
int copy_color_prop(const color_prop *from, color_prop **to); // 0 for a null source
