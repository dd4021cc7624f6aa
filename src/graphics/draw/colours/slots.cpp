/*
 * Keeps a table of counted slots for shading colours and one for wireframe colours. init_color_mgr
 * cuts the regions into slots, so these must be sized and mapped by then; it drops the old tables,
 * and ids from before no longer hold. Registering looks for the nearest used slot, takes a free
 * one if that is too far off, and lets the table's assign function write the colour into the
 * slot's entries. Releasing just lowers the count; the entries keep their colour until the slot is
 * given out again.
 */
#include "graphics/draw/colours/slots.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "graphics/draw/colours/colour_arrays.h"
#include "graphics/draw/colours/map_entries.h"
#include "graphics/draw/colours/regions.h"

namespace {

constexpr int default_slot = 0; // of the shading colours; it always shows the default colour

int assign_shade_slot(kov_color *slot, int id, const color *shown) {
    // A colour that is close to the default one shares its slot but must not repaint it.
    if (id == default_slot) return 0;
    // The colour has to be stored first, since the ramp is defined from slot->shown.
    set_kov_color_color(slot, shown);
    set_kov_color_ramp(slot, id);
    return 1;
}

int assign_wire_slot(kov_color *slot, int, const color *shown) {
    set_kov_color_color(slot, shown);
    set_kov_wireframe_entry(slot);
    return 1;
}

// The tolerances differ: a colour 0.12 away from the nearest used one shares its slot when
// shading, but gets its own as a wireframe colour if one is free.
color_info shading = {shading_colors, nullptr, 0.15, assign_shade_slot};
color_info wireframe = {wireframe_colors, nullptr, 0.1, assign_wire_slot};

// Counts and colours of the old table are lost. With a count of 0 or less no new table is made.
void make_slots(color_info *info, int count) {
    xar_free(&info->slots);
    if (count > 0) xar_alloc_or_resize(&info->slots, count, 1);
    for (kov_color &slot : xar_elements(info->slots))
        init_kov_color(&slot);
}

void make_wireframe_slots() {
    // Two entries make a slot, so 54 give 27; an odd one at the end stays unused.
    make_slots(&wireframe, wireframe_region_size() / 2);
    int next = wireframe_region_start();
    for (kov_color &slot : xar_elements(wireframe.slots))
        next = set_kov_color_mapping(&slot, next, 2);
}

// The default colour has one slot, and the rest of the region is divided by the usual ramp size:
// of 192 entries 32 go to the default ramp, and 160 / 20 makes 8 more slots, 9 in all.
int shading_slot_count() {
    const int others = shade_region_size() - get_default_color_ramp_size();
    if (others < 0 || shade_region_size() < 1) return 0;
    return get_ramp_size() > 0 ? 1 + others / get_ramp_size() : 1;
}

void make_shading_slots() {
    make_slots(&shading, shading_slot_count());
    // The first slot gets the long default ramp, the later ones the usual length. From 50 on, with
    // 32 and 20, that is 50 to 81, then 82 to 101.
    int next = shade_region_start(), length = get_default_color_ramp_size();
    for (kov_color &slot : xar_elements(shading.slots)) {
        next = set_kov_color_mapping(&slot, next, length);
        length = get_ramp_size();
    }
    if (!shading.slots) return;
    // Defined directly, because assign_shade_slot passes over this slot. init_kov_color has
    // already given it the default colour.
    set_kov_color_ramp(&shading.slots[default_slot], default_slot);
    // This use belongs to no registered colour. It keeps the slot from being given out as free
    // while registering and releasing balance.
    set_kov_color_ref_number(&shading.slots[default_slot], 1);
}

bool has_slot(const color_info *info, int id) {
    return info && id >= 0 && id < color_mgr_color_number_(info);
}

} // namespace

int init_color_mgr(int value) {
    make_wireframe_slots();
    make_shading_slots();
    return value;
}

color_info *get_shading_color_info() {
    return &shading;
}
color_info *get_wireframe_color_info() {
    return &wireframe;
}

int color_mgr_register_color(const color *wanted, color_info *info) {
    if (!wanted || !info) return -1;
    double distance;
    int id = color_mgr_find_color(wanted, info, &distance);
    // When no slot is free, id stays at the nearest used one, however far its colour is. So -1 is
    // left for a table without slots.
    if (id < 0 || distance >= info->tolerance) {
        const int free = allocate_color_in_table(info->slots, color_mgr_color_number_(info));
        if (free >= 0) id = free;
    }
    if (id < 0) return -1;
    // On a shared slot this repaints the entries for those who registered it earlier, too. The
    // exception is the default shading slot.
    info->assign(&info->slots[id], id, wanted);
    increase_color_ref_count(&info->slots[id]);
    return id;
}

int color_mgr_unregister_color(int id, color_info *info) {
    if (!info) return 1;
    if (!has_slot(info, id)) {
        if (!user_run_mode()) kov_printf("color_mgr_unregister_color : index %d out of bounds\n", id);
        return 0;
    }
    // Going from 1 to 0 is the normal release. Below 0 the count is put back to -1, so that
    // repeated releases don't drive it further down; the next allocation starts it at 0 again.
    if (decrease_color_ref_count(&info->slots[id]) >= 0) return 1;
    set_kov_color_ref_number(&info->slots[id], -1);
    if (!user_run_mode()) kov_printf("color_mgr_unregister_color : attempt to release non existent color\n");
    return 0;
}

void color_mgr_register_list(color *colors, int count, color_info *info) {
    for (int i = 0; i < count; i++)
        colors[i].color_id = color_mgr_register_color(&colors[i], info);
}

void color_mgr_unregister_list(const color *colors, int count, color_info *info) {
    // Colours that got no slot carry -1 and are skipped.
    for (int i = 0; i < count; i++)
        if (colors[i].color_id >= 0) color_mgr_unregister_color(colors[i].color_id, info);
}

int color_mgr_find_color(const color *wanted, const color_info *info, double *distance) {
    return find_color_in_table(info ? info->slots : nullptr, color_mgr_color_number_(info), wanted, distance);
}

// Repaints a slot for everyone who shares it, without touching its count. A slot that is not in
// use brings a message but is changed all the same, and a null colour changes nothing.
int color_mgr_reset_color(int id, const color *shown, color_info *info) {
    if (!has_slot(info, id)) return 0;
    kov_color *const slot = &info->slots[id];
    if (slot->uses < 1 && !user_run_mode())
        kov_printf("color_mgr_reset_color : resetting of non allocated\t    color color_id - %d\n", id);
    if (!shown) return 1;
    set_kov_color_color(slot, shown);
    // Doesn't go through assign, so the default shading slot can be changed here.
    info->kind == wireframe_colors ? set_kov_wireframe_entry(slot) : set_kov_color_ramp(slot, id);
    return 1;
}

int color_mgr_color_number() {
    return color_mgr_color_number_(&shading);
}
int get_number_color_ramps() {
    return color_mgr_color_number();
}
int color_mgr_color_number_(const color_info *info) {
    return info ? xar_count_func(&info->slots) : -1;
}

// Free slots still hold an old colour, so they must not take part in the comparison.
int find_color_in_table(const kov_color *slots, int count, const color *wanted, double *distance) {
    nearest_color nearest;
    for (int id = 0; id < count; id++)
        if (slots[id].uses > 0) nearest.offer(id, color_dist(&slots[id].shown, wanted));
    if (distance) *distance = nearest.distance;
    return nearest.index;
}

int allocate_color_in_table(kov_color *slots, int count) {
    for (int id = 0; id < count; id++) {
        if (slots[id].uses > 0) continue;
        // The count is still 0 afterwards: the caller has to raise it, or the next call gives out
        // the same slot. The entries first and last stay as they were mapped.
        init_kov_color(&slots[id]);
        return id;
    }
    return -1;
}

int get_intensity_range(int id, int *first, int *last) {
    return get_intensity_range_(id, first, last, shading_colors);
}

int get_intensity_range_(int id, int *first, int *last, int kind) {
    if (kind != shading_colors && kind != wireframe_colors) return 0;
    const color_info *const info = kind == shading_colors ? &shading : &wireframe;
    if (!info->slots) return 0;
    // A slot with count 0 still answers its entries; one that was released too often, at -1, does
    // not.
    if (has_slot(info, id) && info->slots[id].uses >= 0) {
        get_kov_color_ramp_ind(&info->slots[id], first, last);
        return 1;
    }
    if (!user_run_mode()) kov_printf("get_intensity_range : wrong color_id - %d\n", id);
    *first = *last = 1;
    return 0;
}

int get_colormap_draw_index(int id, int *draw, int *dim) {
    // The lower entry of a pair is the dimmed one, so dim goes in as first and draw as last: the
    // pair 242, 243 gives dim 242 and draw 243.
    if (id == -1 || get_run_mode() == black_on_white || !get_intensity_range_(id, dim, draw, wireframe_colors)) {
        *draw = color_geometry;
        *dim = color_hidden;
    }
    return id;
}

// Doesn't set first and last; these come from set_kov_color_mapping.
void init_kov_color(kov_color *slot) {
    set_kov_color_color(slot, get_default_color());
    slot->uses = 0;
}

color *get_kov_color_color(kov_color *slot) {
    return &slot->shown;
}
void set_kov_color_color(kov_color *slot, const color *shown) {
    color_copy(&slot->shown, shown);
}

void get_kov_color_ramp_ind(const kov_color *slot, int *first, int *last) {
    if (first) *first = slot->first;
    if (last) *last = slot->last;
}
void set_kov_color_ramp_ind(kov_color *slot, int first, int last) {
    slot->first = first;
    slot->last = last;
}
// last belongs to the slot: start 50 and length 32 give 50 to 81, and the answer 82 is where the
// next slot starts.
int set_kov_color_mapping(kov_color *slot, int start, int length) {
    set_kov_color_ramp_ind(slot, start, start + length - 1);
    return start + length;
}

int get_kov_color_ref_number(const kov_color *slot) {
    return slot->uses;
}
void set_kov_color_ref_number(kov_color *slot, int uses) {
    slot->uses = uses;
}
int increase_color_ref_count(kov_color *slot) {
    return ++slot->uses;
}
int decrease_color_ref_count(kov_color *slot) {
    return --slot->uses;
}

int set_kov_color_ramp(const kov_color *slot, int id) {
    return def_color_ramp(&slot->shown, slot->first, slot->last - slot->first + 1, id);
}
int set_kov_wireframe_entry(const kov_color *slot) {
    return def_wireframe_color(&slot->shown, slot->first, slot->last);
}
