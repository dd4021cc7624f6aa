/*
 * Makes, copies and releases frames, which own three growable arrays and some of the curves that
 * their members refer to. Releasing goes from the inside out, curves and groups before the arrays
 * that point to them, and copying goes from the outside in. The runtime arrays are never copied;
 * they are dropped when members change.
 */
#include "geometry/records/frames.h"
#include "geometry/records/record_parts.h"

#include <algorithm>

namespace {

constexpr int frame_step = 4;
// Members of the kinds 3, 4 and 5 can hold a curve.
constexpr int first_curve_kind = 3, last_curve_kind = 5;

// Borrowed curves are left alone, since somebody else releases them.
void free_members(frame_member **members) {
    for (const frame_member &member : xar_elements(*members))
        if (frame_member_owns_curve(&member)) release_sec_entity(member.curve);
    xar_free(members);
}

void free_groups(int ***groups) {
    for (int *&group : xar_elements(*groups))
        xar_free(&group);
    xar_free(groups);
}

frame *next_frame(const frame *f) {
    return entity_as<frame>(f->next);
}

} // namespace

frame *alloc_frame() {
    return init_frame(getmem_records<frame>());
}

// Overwrites the record without releasing anything, so a frame in use has to be cleaned before.
frame *init_frame(frame *f) {
    if (!f) return nullptr;
    *f = {};
    f->type = ent_frame;
    f->id = -1;
    f->flip = 1;
    f->items = xar_alloc<std::int16_t>(0, frame_step);
    f->members = xar_alloc<frame_member>(0, frame_step);
    f->groups = xar_alloc<int *>(0, frame_step);
    return f;
}

void clean_frame(frame *f) {
    invalidate_frame_runtime_info(f);
    free_groups(&f->groups);
    free_members(&f->members);
    xar_free(&f->items);
}

void release_frame(frame *f) {
    release_sec_entity(f);
}

void release_frame_list(frame *first) {
    // Has to come first: afterwards the predecessor would point to a released frame, and first
    // could no longer be read.
    if (first && first->prev) first->prev->next = nullptr;
    release_entity_list(first);
}

void invalidate_frame_runtime_info(frame *f) {
    for (void *&array : f->runtime)
        xar_free(&array);
}

void invalidate_frames_runtime_info(frame *first) {
    for (frame *f = first; f; f = next_frame(f))
        invalidate_frame_runtime_info(f);
}

int copy_frame(const frame *source, frame *destination) {
    if (!source || !destination || source == destination) return 0;
    copy_whole_entity(source, destination);
    return 0;
}

frame *duplicate_frame(const frame *f) {
    return entity_as<frame>(curve_copy(f));
}

void copy_frame_list(const frame *first, frame **copy) {
    *copy = entity_as<frame>(copy_entity_list(first));
}

int frame_member_has_curve(const frame_member *member) {
    return member->kind >= first_curve_kind && member->kind <= last_curve_kind && member->curve;
}
int frame_member_owns_curve(const frame_member *member) {
    return frame_member_has_curve(member) && !(member->flags & frame_member_borrowed);
}

// Expects a copy that still shares its pointers with the original. Each outer array is replaced
// before its elements, as otherwise the new curves and groups would be written into the array of
// the original.
void own_frame_contents(frame *copy) {
    own_array(&copy->items);
    own_array(&copy->members);
    for (frame_member &member : xar_elements(copy->members))
        if (frame_member_owns_curve(&member)) own_entity(&member.curve);
    own_array(&copy->groups);
    for (int *&group : xar_elements(copy->groups))
        own_array(&group);
    // Only forgotten, not freed: these arrays still belong to the original.
    std::ranges::fill(copy->runtime, nullptr);
}
