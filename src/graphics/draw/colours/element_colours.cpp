/*
 * Keeps the colours of an element and its surfaces in a color_prop, which owns two growable
 * arrays: the colours, and one entry per coloured surface with an index into them for each of its
 * two sides. Sides with the same colour share one index, so a colour goes only with its last user.
 * Both arrays fill gaps with their last item, so indices and pointers into them don't survive a
 * release. change_elem_color also frees a record that has no surfaces left.
 */
#include "graphics/draw/colours/element_colours.h"

#include "base/growable_array.h"
#include "graphics/draw/colours/colour_arrays.h"

#include <algorithm>

namespace {

constexpr int all_surfaces = -2, both_sides = 2, no_color = -1;

bool is_side(int side) {
    return side == 0 || side == 1;
}

surface_color *find_surface(const color_prop *prop, int surface) {
    const int index = prop ? find_surf_in_tab(&prop->surfaces, surface) : -1;
    return index < 0 ? nullptr : &prop->surfaces[index];
}

// Drops a colour unless another side has it, too. The last colour takes its place.
void drop_color(color_prop *prop, int dropped) {
    const std::span<surface_color> surfaces = xar_elements(prop->surfaces);
    int uses = 0;
    for (const surface_color &entry : surfaces)
        uses += static_cast<int>(std::ranges::count(entry.sides, dropped));
    // The side being released still counts as a use. With colours 0, 1 and 2, dropping 0 moves
    // colour 2 to its place, and sides that said 2 now say 0.
    if (uses > 1) return;
    const int last = xar_count_func(&prop->colors) - 1;
    prop->colors[dropped] = prop->colors[last];
    for (surface_color &entry : surfaces)
        std::ranges::replace(entry.sides, last, dropped);
    xar_shrink(&prop->colors, 1);
}

} // namespace

// A null colour releases instead of setting. Side 2 means both sides only then; together with a
// colour it changes nothing.
void change_elem_color(const color *shown, color_prop **prop, int surface, int side) {
    if (shown) {
        change_elem_color_(shown, prop, surface, side);
    } else if (surface == all_surfaces) {
        release_all_elem_color(prop);
    } else if (side == both_sides) {
        release_surf_color(prop, surface, 0);
        release_surf_color(prop, surface, 1);
    } else {
        release_surf_color(prop, surface, side);
    }
    release_empty_color_prop(prop);
}

void change_elem_color_(const color *shown, color_prop **prop, int surface, int side) {
    if (!is_side(side)) return;
    const color given = *shown; // it may be one of the element's own, which move
    alloc_color_prop(prop);
    // The old colour goes before the new one is added, since the release may renumber colours and
    // remove the surface's entry. An index or entry fetched earlier could be stale.
    release_surf_color(prop, surface, side);
    // Where the element has a colour closer than 0.1, the side takes that one and not exactly the
    // one given.
    const int index = add_color_to_tab(&given, &(*prop)->colors);
    surface_color *entry = find_surface(*prop, surface);
    if (!entry) {
        const surface_color added = {surface, {no_color, no_color}};
        entry = xar_alloc_or_append(&(*prop)->surfaces, 1, 1, &added);
    }
    entry->sides[side] = index;
}

void release_surf_color(color_prop **prop, int surface, int side) {
    surface_color *const entry = find_surface(*prop, surface);
    if (!entry || !is_side(side)) return;
    if (entry->sides[side] != no_color) {
        const int dropped = entry->sides[side];
        // The side is cleared only after this call, which counts it as a use. Cleared before, a
        // colour shared with one other side would count 1 and be dropped under it.
        drop_color(*prop, dropped);
        entry->sides[side] = no_color;
    }
    // An entry stays while one side has a colour. is_colored relies on this, as it looks only for
    // the entry.
    if (entry->sides[0] != no_color || entry->sides[1] != no_color) return;
    *entry = *xar_last(&(*prop)->surfaces);
    xar_shrink(&(*prop)->surfaces, 1);
}

// The colour on side 0 of the whole element outlives this. It is copied first, because releasing
// the record frees the array that whole points into.
void release_all_elem_color(color_prop **prop) {
    const color *whole;
    get_elem_rgb_color(*prop, whole_element, &whole, 0);
    const color kept = whole ? *whole : color{};
    release_color_prop_(prop);
    if (whole) change_elem_color_(&kept, prop, whole_element, 0);
}

int is_colored(const color_prop *prop, int surface) {
    return find_surface(prop, surface) != nullptr;
}
int is_colored_(const color_prop *prop, int surface, int side) {
    const surface_color *const entry = find_surface(prop, surface);
    return entry && is_side(side) && entry->sides[side] != no_color;
}

int find_surf_in_tab(surface_color *const *surfaces, int surface) {
    const std::span<surface_color> entries = xar_elements(*surfaces);
    const auto found = std::ranges::find(entries, surface, &surface_color::surface);
    return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

void get_elem_rgb_color(const color_prop *prop, int surface, const color **out, int side) {
    *out = is_colored_(prop, surface, side) ? &prop->colors[find_surface(prop, surface)->sides[side]] : nullptr;
}

// The context's colour wins when it supersedes or when the side has none of its own. Without
// either, out is null.
void get_elem_context_color(const color_prop *prop, int surface, const color *context, int supersedes,
                            const color **out, int side) {
    get_elem_rgb_color(prop, surface, out, side);
    if (context && (supersedes || !*out)) *out = context;
}

// A colour on either side of the surface is enough to turn the result into 1.
void get_elem_supersede_flag(const color_prop *prop, int surface, int value, int flag, int *out) {
    *out = flag && is_colored(prop, surface) ? 1 : value;
}

void alloc_color_prop(color_prop **prop) {
    if (!*prop) *prop = getmem_records<color_prop>();
}

// The arrays go before the record, which holds the only pointers to them used here.
void release_color_prop_(color_prop **prop) {
    if (!*prop) return;
    xar_free(&(*prop)->colors);
    xar_free(&(*prop)->surfaces);
    relmem(prop);
}

void release_empty_color_prop(color_prop **prop) {
    if (*prop && xar_count_func(&(*prop)->surfaces) == 0) release_color_prop_(prop);
}

// Without a source the target stays as it was.
int copy_color_prop(const color_prop *from, color_prop **to) {
    if (!from) return 0;
    // Copying a record onto itself must stop here, or the release below would free the source.
    if (from == *to) return 1;
    release_color_prop_(to);
    alloc_color_prop(to);
    xar_cpy(&from->colors, &(*to)->colors);
    xar_cpy(&from->surfaces, &(*to)->surfaces);
    return 1;
}
