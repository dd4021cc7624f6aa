// What is played, item by item, for those who look for a fault in a list.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/displaylist/playback_state.h"

namespace {

constexpr int trace_items = 22; // a run mode

// Chooses how print reads the data of an item: whole and flags take its first int, real a float,
// lines the count of the token, polylines the count in the item's own record, and name reads no
// data. A wrong choice reads the data as another type than the item holds.
enum class shown { name, whole, real, lines, polylines, flags };

// Links a kind to the text that is printed for it. A kind that isn't listed prints nothing, and
// one listed twice would print twice, as trace_item doesn't stop at the first match. dl_zi_text
// shares its text with dl_zi_primitive.
constexpr struct {
    dl_item_kind kind;
    const char *name;
    // Rows that give no third value print the name alone.
    shown data = shown::name;
} traces[] = {
    {dl_viewmatrix, "dl_play_viewmatrix"},
    {dl_complex_entry, "dl_play_complex_entry"},
    {dl_empty_entity, "dl_play_empty_entity"},
    {dl_color, "dl_play_color", shown::whole},
    {dl_textcolor, "dl_play_textcolor", shown::whole},
    {dl_drawmode, "dl_play_drawmode", shown::whole},
    {dl_linetype, "dl_play_linetype", shown::whole},
    {dl_linewidth, "dl_play_linewidth", shown::real},
    {dl_set_wire_color, "dl_play_set_wire_color"},
    {dl_reset_wire_color, "dl_play_reset_wire_color"},
    {dl_putlin, "dl_play_putlin"},
    {dl_putarc, "dl_play_putarc"},
    {dl_movepoint, "dl_play_movepoint"},
    {dl_drawpoint, "dl_play_drawpoint"},
    {dl_hortext, "dl_play_hortext"},
    {dl_vertext, "dl_play_vertext"},
    {dl_drawbox, "dl_play_drawbox"},
    {dl_drawfilledbox, "dl_play_drawfilledbox"},
    {dl_drawfilledtriangle, "dl_play_drawfilledtriangle"},
    {dl_drawfilledpoly, "dl_play_drawfilledpoly"},
    {dl_clearblock, "dl_play_clearblock"},
    {dl_setclipping, "dl_play_setclipping"},
    {dl_resetclipping, "dl_play_resetclipping"},
    {dl_multi_line, "dl_play_multi_line", shown::lines},
    {dl_multi_polyline, "dl_play_multi_polyline", shown::polylines},
    {dl_text_entity, "dl_play_text_entity"},
    {DL_ATTR_ITEM_DELETED, "dl_play_item_deleted"},
    {DL_ATTR_CLUMP_START, "dl_play_clump_start"},
    {dl_viewport, "dl_play_viewport"},
    {dl_ellipse, "dl_play_ellipse"},
    {dl_disp_mode, "dl_play_disp_mode", shown::whole},
    {DL_ATTR_COLOR_OVERRIDE, "dl_play_clump_clr_override", shown::whole},
    {dl_clip_plane, "dl_play_clip_plane"},
    {dl_triangles, "dl_play_triangles"},
    {dl_transform, "dl_play_transform"},
    {dl_load_orientation, "dl_play_load_orientation"},
    {dl_reset_window, "dl_play_reset_window"},
    {dl_triangle_array, "dl_play_triangle_array"},
    {dl_arc3, "dl_play_arc3"},
    {dl_triangle_block, "dl_play_triangle_block"},
    {dl_set_invariance, "dl_play_set_invariance", shown::flags},
    {dl_set_invar_ref_point, "dl_play_set_invar_ref_point"},
    {dl_zi_primitive, "dl_play_zi_primitive"},
    {dl_zi_text, "dl_play_zi_primitive"},
    {dl_filled_circle, "dl_play_filled_circle"},
};

void print(const char *name, shown data, const dl_token *token) {
    switch (data) {
    case shown::name:
        kov_printf("%s\n", name);
        break;
    case shown::whole:
        kov_printf("%s %d\n", name, *token->data<int>());
        break;
    case shown::real:
        // The item holds a float, which is widened to the double that %lf takes.
        kov_printf("%s %lf\n", name, double{*token->data<float>()});
        break;
    case shown::lines:
        // A line has two points, so a count of 6 prints as (3).
        kov_printf("%s (%d)\n", name, token->count / 2);
        break;
    case shown::polylines:
        kov_printf("%s (%d)\n", name, token->data<dl_multi_polyline_data>()->polyline_count);
        break;
    case shown::flags:
        kov_printf("%s (%d)\n", name, *token->data<int>());
        break;
    }
}

} // namespace

void trace_playing(const char *message) {
    // The message goes through %s, so a percent sign in it is printed as it stands. No line break
    // is added; the caller has to bring its own.
    if (get_run_mode() == trace_items) kov_printf("%s", message);
}

void trace_item(const dl_token *token) {
    // Leaves before the table is searched, so outside this run mode an item costs one comparison.
    if (get_run_mode() != trace_items) return;
    for (const auto &[kind, name, data] : traces)
        if (kind == token->kind) print(name, data, token);
}
