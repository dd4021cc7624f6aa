// The base window on a device that draws into a picture, with the display lists of its view.
#pragma once
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/playback.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/picture_device.h"
#include "graphics/tessellation.h"
#include "graphics/toolkit_windows.h"
#include "graphics/view_calls.h"

#include <mutex>

using draw_function = void (*)(window_ref *window);

class ListWindow : public ToolkitWindows {
protected:
    graph_window *window;
    picture_device device;
    view *shown = nullptr;

    ListWindow() : window((use_device(), get_current_window_address())), device(window) {
        static std::once_flag started;
        std::call_once(started, kov_init_trig_tables);
        set_disp_list_output_device(1);
        invalidate_gc_attributes();
        draw_mode(draw_modes::copy);
        get_current_view_and_object(&shown, nullptr);
    }

    // 1, or 0 when a valid list was there.
    std::intptr_t record(draw_function draw, int id = dl_id::viewport, int kind = 0, view *in = nullptr) {
        const dl_display_call call{.function = draw_it,
                                   .user_data = reinterpret_cast<std::intptr_t>(draw),
                                   .arguments = {reinterpret_cast<std::intptr_t>(window)}};
        if (!in) in = shown;
        return kov_dl_create(in->view_matrix, in, id, kind, 0, &call);
    }
    picture draw_directly(draw_function draw) {
        device.take();
        const pushed_view_matrix in_view(window, shown->view_matrix);
        draw(window);
        return device.take();
    }
    picture play(int id = dl_id::viewport) {
        device.take();
        EXPECT_EQ(kov_dl_display(id, 0, shown, shown->view_matrix), 0);
        return device.take();
    }

    static void draw_line(window_ref *window) {
        constexpr vector from = {100, 100, 0}, to = {400, 250, 0};
        set_color(5);
        putlin(window, from, to);
    }

private:
    static std::intptr_t draw_it(std::intptr_t draw, std::intptr_t window, std::intptr_t, std::intptr_t, std::intptr_t,
                                 std::intptr_t) {
        reinterpret_cast<draw_function>(draw)(reinterpret_cast<window_ref *>(window));
        return 1;
    }
};
