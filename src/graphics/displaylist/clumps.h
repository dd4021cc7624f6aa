// Lists of entities: the items of each entity stand together in a clump, so that one entity can be drawn, recoloured,
// moved, deleted or recorded anew without the others. A view has one such list, that of id 38, which all calls with a
// view mean.
//
// A clump is found by four keys of the application; -1 matches any. Its handle is the address of its index entry.
//
// What is played follows the view. In perspective it can't follow turns, nor from a view without or into one: the list
// is then no longer valid. Polylines lose their depth, as plane drawings may, unless in_drawing_mode is bound and
// answers 0.
#pragma once
#include "graphics/displaylist/clump_index.h"
#include "graphics/displaylist/list_lookup.h"
#include "math/math_types.h"

struct text;

// What calls answer besides 0.
namespace clump_answer {
constexpr int no_handle = -1;
constexpr int not_fitted = 26;     // a text, even after the clump was recorded anew
constexpr int not_valid = 99;      // there is no list, or it must be recorded anew
constexpr int recorded_anew = 112; // to make room for a text: the handle is another one now
} // namespace clump_answer

int should_use_entity_disp_lists();

// What is drawn between these two is a clump. Meanwhile nothing reaches the device. The handle is null when such lists
// aren't in use.
dl_clump_ref *start_clump(view *shown, int, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3, std::intptr_t k4);
void end_clump(dl_clump_ref *const *handle);

// The whole list.
int is_entity_disp_list_valid(view *shown);
int one_entity_disp_list_valid(); // in the current window
int entity_disp_list_valid(const disp_list *list);
view *invalidate_entity_disp_list(view *shown); // in all windows of the current bundle
void restart_entity_disp_list(disp_list *list);
int entity_disp_list_playback(view *shown, int mode);

constexpr int erase_clumps = 16; // a mode of playing

// Single clumps. Entries may be null.
dl_clump_ref *get_clump_address(view *shown, int id, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3,
                                std::intptr_t k4);
int display_clump(view *shown, int id, dl_clump_ref *const *entries, int count, int mode);
int delete_clump(view *shown, int id, dl_clump_ref **entries, int count);                  // clears the handles
int update_clump_attributes(view *shown, int id, dl_clump_ref *const *entries, int count); // to the current ones
int set_clump_override_attributes(view *shown, int id, dl_clump_ref *const *entries, int count, int color);

// All clumps with these keys that the filter, which may be null, answers not 0 for.
enum clump_operation { play_clumps, delete_clumps, update_clumps, move_clumps };
using clump_filter = int (*)(const std::intptr_t keys[4], disp_list *list, dl_clump_ref *entry, void *user_data);
int process_clump_entity_list(view *shown, int id, int operation, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3,
                              std::intptr_t k4, int mode, const double *offset, clump_filter filter, void *user_data);

// Each text of a clump can have a second one (recorded_text.h). Once a type is set, 1 or 2, that one of the two is
// recorded and shown. Adding puts the other one to the text that stands at the same place.
int set_clump_text_type(int type); // answers the one before
int add_clump_text_string(view *shown, int id, text *record, dl_clump_ref **handle);
