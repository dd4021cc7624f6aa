// Frames: sequences of trimmed and transformed members, some of which hold a curve. What the other members and the
// further arrays mean belongs to the modeller; they are carried along.
#pragma once
#include "geometry/entity.h"

frame *alloc_frame();
frame *init_frame(frame *f); // null for null
void clean_frame(frame *f);  // the function of the type table
void release_frame(frame *f);
void release_frame_list(frame *first); // its predecessor then ends the list that it was in

// What the modeller keeps with a frame holds for its present members only: to be called whenever they change.
void invalidate_frame_runtime_info(frame *f);
void invalidate_frames_runtime_info(frame *first);

// Copies all but the place in a list. Always returns 0.
int copy_frame(const frame *source, frame *destination);
frame *duplicate_frame(const frame *f);
void copy_frame_list(const frame *first, frame **copy);

// Whether a member holds a curve, and whether it releases that curve.
int frame_member_has_curve(const frame_member *member);
int frame_member_owns_curve(const frame_member *member);

// Gives a copy its own of what its original owns.
void own_frame_contents(frame *copy);
