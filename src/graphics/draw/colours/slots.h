// The registered colours. Each has a slot with entries of the colour map: a shading colour a ramp from black to the
// colour, a wireframe colour a pair, dimmed and full. Whoever registers a colour releases it again; a slot that nobody
// uses is free for the next colour. Colours that are close to each other share a slot, which shows the newer one.
#pragma once
#include "graphics/colours.h"

struct kov_color {
    color shown;
    int first, last; // entries of the colour map
    int uses;        // 0 or less: the slot is free
};

enum color_kind { shading_colors = 2, wireframe_colors = 3 };

struct color_info {
    int kind;         // a color_kind
    kov_color *slots; // growable array
    double tolerance; // colours that are closer share a slot
    int (*assign)(kov_color *slot, int id, const color *shown);
};

int init_color_mgr(int value); // makes the slots of both kinds in their regions; answers its argument

// Registering answers the slot's id, and -1 when there are no slots. In lists, the ids stand in the colours.
int color_mgr_register_color(const color *wanted, color_info *info);
int color_mgr_unregister_color(int id, color_info *info); // 0 for an id that nobody has registered
void color_mgr_register_list(color *colors, int count, color_info *info);
void color_mgr_unregister_list(const color *colors, int count, color_info *info);
int color_mgr_reset_color(int id, const color *shown, color_info *info); // 0 without such a slot
int color_mgr_color_number();                                            // of shading colours, as the next one
int get_number_color_ramps();
int color_mgr_color_number_(const color_info *info); // -1 for null

int find_color_in_table(const kov_color *slots, int count, const color *wanted, double *distance); // the nearest used
int allocate_color_in_table(kov_color *slots, int count);                                          // -1: none is free

// The entries of a slot: of either kind, and of a wireframe colour. Where there is no such slot, get_intensity_range_
// answers 0, and drawing takes the colours that are always there.
int get_intensity_range_(int id, int *first, int *last, int kind);
int get_colormap_draw_index(int id, int *draw, int *dim); // answers the id

// Single slots.
void init_kov_color(kov_color *slot);
color *get_kov_color_color(kov_color *slot);
void set_kov_color_color(kov_color *slot, const color *shown);
void get_kov_color_ramp_ind(const kov_color *slot, int *first, int *last); // either may be null
void set_kov_color_ramp_ind(kov_color *slot, int first, int last);
int set_kov_color_mapping(kov_color *slot, int start, int length); // the next free entry
int get_kov_color_ref_number(const kov_color *slot);
void set_kov_color_ref_number(kov_color *slot, int uses);
int increase_color_ref_count(kov_color *slot); // the new count, as the next one
int decrease_color_ref_count(kov_color *slot);
int set_kov_color_ramp(const kov_color *slot, int id); // defines the entries, as the next one
int set_kov_wireframe_entry(const kov_color *slot);
