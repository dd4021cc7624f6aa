// Draws what display lists have recorded. Each item has a player, which maps its points to pixels and draws them on the
// device, or gives them to whoever copies or exports the list.
//
// Playing answers 0, or else what a player has answered, with which it has ended.
#pragma once
#include "graphics/displaylist/tokens.h"

constexpr int dl_unknown_item = 112; // an item of no known kind
constexpr int dl_nothing_to_play = -1;

int disp_list_playback(disp_list *list, const dl_clump_ref *clump = nullptr); // or one clump of it

// The same under a view that may differ from the one under which the list was recorded.
int disp_list_clump_playback(disp_list *list, const dl_clump_ref *clump, const matrix4 view_matrix);

// Plays a list inside another one: the first takes lists that can be seen from all sides (kind 5), the second is what
// kov_dl_attatch_disp_list records into the outer list.
int dl_play_display_list(const double *matrix, int kind, disp_list *list);
int dl_play_kov_dl_complex_entry(const double *matrix, int kind, void *entry, std::intptr_t, std::intptr_t *,
                                 std::intptr_t, std::intptr_t, int, std::intptr_t);

// Counts without playing. Each address may be null.
int disp_list_size(const disp_list *list, int *total_bytes, int *tokens, int *data_bytes);

// From what was recorded to pixels: first the matrix, then the one of the view. Mode 0: points are pixels already, or
// the device transforms them.
struct dl_transformation {
    matrix4 matrix, view;
    int mode;
};
int set_current_dl_transformation(const double *matrix, const double *view, int mode); // null for the identity
void get_current_dl_transform_data(dl_transformation *out);

// The matrix that the device itself applies. With load it gets a new one, else the matrix is copied out.
void set_get_hardware_view_trans(double *matrix, int load);

// Attributes that win over those of the list, -1 for none; and which of them end.
int set_dl_context_override(int color, int text_color, int line_style, double line_width, int draw_mode);
int reset_dl_context_override(int color, int text_color, int line_style, int line_width, int draw_mode);

// While it is on, everything that is played moves by the offset and stays there. Answers the flag.
int set_dl_translate_engaged(int on, const double *offset); // null: the last offset

// The text that is to be put to one that stands at a point of a clump, in the multibyte encoding.
const char *define_new_dl_text(const char *text, int length, const float_point position);
int set_dl_play_text_type(int type); // which of two texts is shown, 1 or 2; 0 for those that have only one

// Settings; each answers the value before.
int get_disp_list_output_device();
int set_residual_only_mode(int on); // attributes are set and restored, but nothing is played
std::intptr_t set_disp_list_playback_mode(std::intptr_t word);
