// All kinds of items: each is recorded and played, and those that lists keep for themselves are copied. A new one
// belongs into the table.
#include "graphics/colours.h"
#include "graphics/displaylist/copying.h"
#include "graphics/displaylist/list_window.h"
#include "graphics/displaylist/tokens.h"
#include "graphics/stroke_text.h"
#include "graphics/text/font_files.h"
#include "support/source_path.h"

#include <set>

namespace {

// A recorded_item keeps only addresses, so whatever the tables point at lives as long as the
// program, and plain numbers are passed by address too.
constexpr float_point points[] = {{100, 100, 0}, {400, 250, 0}, {200, 500, 0}, {250, 600, 0}};
constexpr int one = 1, two = 2, four = 4;
constexpr double size = 20;
constexpr vector up = {0, 0, 1};
constexpr matrix4 place = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 300, 300, 0, 1};
constexpr char bytes[48] = {};
const color element{};
// init_text_ fills a text through a pointer, so it works on a local one that then becomes the
// constant.
const text record = [] {
    text made;
    constexpr vector origin = {};
    init_text_(nullptr, ent_text, 1, L"text", 0, origin, 0, &made, nullptr, -1);
    return made;
}();
const stroke_text_entry layout{};
const shaded_block block{1, 1, {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}, {}, nullptr};

// One template serves both arc types, since they name these two fields alike. Fields not set here
// stay zero.
template <class Arc>
const Arc half_circle = [] {
    Arc arc{};
    arc.radius = 50;
    arc.end_angle = 3;
    return arc;
}();

// With the arguments that kov_dl_record_item takes. Lines are gathered: the list has another kind for them.
struct recorded_item {
    dl_item_kind kind;
    const void *arguments[4];
    // Falls back on the kind above, which must be declared before it for that. Another kind is
    // given where the list holds something else: dl_putlin is looked for as dl_multi_line, and
    // dl_movepoint as dl_drawbox, the box that record_with_box adds after it.
    dl_item_kind listed = kind;
};
// Arguments left out are null pointers.
const recorded_item items[] = {
    {dl_color, {&one}},
    {dl_textcolor, {&one}},
    {dl_drawmode, {&one}},
    {dl_linetype, {&one}},
    {dl_linewidth, {&size}},
    {dl_disp_mode, {&one}},
    {dl_set_wire_color, {&element}},
    {dl_reset_wire_color, {}},
    {dl_putlin, {points[0], points[1]}, dl_multi_line},
    {dl_movepoint, {points[0]}, dl_drawbox},
    {dl_drawpoint, {points[1]}, dl_multi_line},
    {dl_array_line, {points, &four, &one}, dl_multi_polyline},
    {dl_multi_line, {points, points + 2, &two}},
    {dl_multi_polyline, {points, &four, &one}},
    {dl_putarc, {&half_circle<float_arc>}},
    {dl_arc3, {&half_circle<float_arc_z>}},
    {dl_ellipse, {up, place, &one}},
    {dl_star, {points[0]}},
    {dl_hortext, {points[0], L"text"}},
    {dl_vertext, {points[0], L"text"}},
    {dl_text_entity, {&record, &layout}},
    {dl_drawbox, {points[0], points[1]}},
    {dl_drawfilledbox, {points[0], points[1]}},
    {dl_drawfilledtriangle, {points[0], points[1], points[2]}},
    {dl_drawfilledpoly, {points, &two, &one, &one}},
    {dl_filled_circle, {points[0], &size, &size}},
    {dl_clearblock, {points[0], points[1]}},
    {dl_setclipping, {points[0], points[1]}},
    {dl_resetclipping, {}},
    {dl_set_invariance, {&one}},
    {dl_set_invar_ref_point, {points[0]}},
    {dl_zi_primitive, {points[0], &two, &size}},
    {dl_zi_text, {points[0], L"text"}},
};

// The device and the application take them when they are played. Copies are without them.
const recorded_item items_of_shading[] = {
    {dl_clip_plane, {&one, &one, up, &size}},
    {dl_triangles, {bytes}},
    {dl_transform, {bytes}},
    {dl_load_orientation, {place}},
    {dl_reset_window, {}},
    {dl_triangle_array, {nullptr}},
    {dl_trans_override, {&size}},
    {dl_clear_zbuffer, {&size}},
    {dl_triangle_block, {&block}},
};

// These stand for lists, or for what belongs to a clump, and are written with them.
constexpr dl_item_kind written_by_lists[] = {dl_viewmatrix, dl_complex_entry, dl_viewport, DL_ATTR_ITEM_DELETED,
                                             DL_ATTR_COLOR_OVERRIDE};
// Nobody plays them by themselves.
constexpr int without_player[] = {dl_empty_entity, dl_array_line, 23, DL_ATTR_CLUMP_START, DL_ATTR_END_OF_CLUMP};

class DisplayListItems : public ListWindow {
protected:
    // The kinds with text need fonts and text settings before they are recorded. A constructor
    // can't hold a fatal ASSERT_EQ, so a failed load is reported and the test goes on.
    DisplayListItems() {
        look_for_fonts_in(source_path("share"));
        EXPECT_EQ(load_std_fonts(), 0);
        set_default_text_params(window);
    }

    // Follows the tokens up to one of kind 0 or the end of the chain. A set is enough, since only
    // the presence of a kind is asked, not how often it occurs.
    std::set<int> listed_kinds(int id) {
        std::set<int> kinds;
        for (const dl_token *token = first_token(find_list(shown, id, 0)->list); token && token->kind;
             token = token->next)
            kinds.insert(token->kind);
        return kinds;
    }

    // Attributes are written with the box.
    void record_with_box(const recorded_item &item) {
        // Static, because the lambda below captures nothing and must still reach the item. Each
        // call sets it before record runs the lambda.
        static const recorded_item *recorded;
        recorded = &item;
        // Otherwise a kind left over from an earlier item could be taken for this one's.
        kov_dl_delete(1, 0, shown);
        record([](window_ref *drawn) {
            const auto &[first, second, third, fourth] = recorded->arguments;
            kov_dl_record_item(drawn, recorded->kind, first, second, third, fourth);
            kov_dl_record_item(drawn, dl_drawbox, points[0], points[1]);
        });
        EXPECT_TRUE(listed_kinds(1).contains(item.listed)) << "isn't recorded";
    }
};

// Reads a player by exchange: setting null hands back the old one, which is put in again at once.
// A kind counts as having none if its entry equals that of DL_ATTR_END_OF_LIST.
bool has_player(int kind) {
    const auto player_of = [](int of) {
        const dl_player player = set_alt_play_func(static_cast<dl_item_kind>(of), nullptr);
        set_alt_play_func(static_cast<dl_item_kind>(of), player);
        return player;
    };
    return player_of(kind) != player_of(DL_ATTR_END_OF_LIST);
}

TEST_F(DisplayListItems, OfEachKindAreRecordedPlayedAndCopied) {
    // Starts with the kinds that aren't recorded by themselves. Both loops add theirs, so the last
    // one can tell which kind is in no table.
    std::set<int> tried(std::begin(written_by_lists), std::end(written_by_lists));
    tried.insert(std::begin(without_player), std::end(without_player));
    for (const recorded_item &item : items_of_shading) {
        SCOPED_TRACE(item.kind);
        tried.insert(item.kind);
        record_with_box(item);
        play();
    }
    for (const recorded_item &item : items) {
        SCOPED_TRACE(item.kind);
        tried.insert(item.kind);
        record_with_box(item);
        play();
        kov_dl_delete(2, 0, shown);
        // An empty recording brings list 2 into being, so that find_list has one to return and the
        // copy has a place to go.
        record([](window_ref *) {}, 2);
        disp_list *const copy = find_list(shown, 2, 0)->list;
        invalidate_disp_list_(copy);
        dl_copy_display_lists(find_list(shown, 1, 0)->list, copy, 0);
        EXPECT_TRUE(listed_kinds(2).contains(item.listed)) << "isn't copied";
    }
    // Goes through all kinds after DL_ATTR_END_OF_LIST, so a new one fails here until a table has
    // it. Those written by lists need a player too; exactly the ones in without_player must have
    // none.
    for (int kind = DL_ATTR_END_OF_LIST + 1; kind < dl_item_kinds; ++kind) {
        EXPECT_TRUE(tried.contains(kind)) << kind << " isn't in the table";
        EXPECT_EQ(has_player(kind), !std::ranges::count(without_player, kind)) << kind;
    }
}

} // namespace
