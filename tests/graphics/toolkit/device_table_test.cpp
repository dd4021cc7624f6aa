/*
 * Checks that unfilled slots of the device table answer zero, and that a call reaches the drawing
 * window of a bundle unless the graphics type is 0.
 */
#include "graphics/device_shims.h"

#include <gmock/gmock.h>

namespace {

// Deduces the parameter types from the slot, so that one template can call them all with nulls and
// zeros.
template <class R, class... A> R call_with_zeros(R (*function)(A...)) {
    return function(A{}...);
}

TEST(DeviceTable, AnswersZeroFromEverySlotThatNobodyFilled) {
    graph_fns table;
    fill_graph_fns_w_dummy(&table);
#define DEVICE_SLOT(number, result, name, ...) EXPECT_FALSE(call_with_zeros(table.name)) << #name;
#include "graphics/device_slots.def"
#undef DEVICE_SLOT
}

// The sum shows which window was passed: 30 + 7 = 37.
int add_up(graph_window *window, int value) {
    return window->id + value;
}

TEST(DeviceTable, IsCalledForTheDrawingWindowOfABundleUnlessThereAreNoGraphics) {
    int graphics_type = 8;
    graph_window window = {};
    window.id = 30;
    window.graphics_type = &graphics_type;
    window.functions.set_zclipping = add_up;
    kov_window bundle = {};
    bundle.tag = 1;
    bundle.drawing = &window;
    EXPECT_EQ(gfn_set_zclipping(&bundle, 7), 37);
    EXPECT_EQ(gfn_set_zclipping(&window, 7), 37);
    graphics_type = 0;
    EXPECT_EQ(gfn_set_zclipping(&bundle, 7), 0);
}

} // namespace
