/*
 * Keeps drawings together with the window they were made in, and runs those of one window again,
 * oldest first, when the refresh function is called for it.
 */
#include "graphics/host/kept_drawings.h"

#include "graphics/menus.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/window_calls.h"

#include <vector>

namespace {

struct kept_drawing {
    graph_window *window;
    std::function<void()> draw;
};
std::vector<kept_drawing> drawings;

int draw_again(const refresh_target &target) {
    graph_window *const window = drawing_window(target.window);
    // Kept functions may ask for the current view, as those of "play" do, so their window is
    // entered before they run.
    const entered_window entered(window);
    for (const kept_drawing &kept : drawings)
        if (kept.window == window) kept.draw();
    return 1;
}

} // namespace

void keep_drawing(std::function<void()> draw) {
    // Drawings of windows that are gone are dropped here, before the list grows; draw_again only
    // skips them.
    std::erase_if(drawings, [](const kept_drawing &kept) { return !is_window_valid(kept.window); });
    set_refresh_func(refresh_other, draw_again);
    drawings.push_back({get_current_window_address(), std::move(draw)});
}
