// Redrawing menus and windows: by the device where it can do that, else by what is registered for them (menus.h).
#include "graphics/device_shims.h"
#include "graphics/menus/menu_device.h"
#include "graphics/window_calls.h"

#include <map>
#include <utility>

namespace {

using refresh_function = int (*)(const refresh_target &target);

std::map<refresh_kind, refresh_function> functions;
int redraws_asynchronously, refreshes_in_software;

// What windows of a kind are redrawn by. Others show models, but for those that bring a function of their own.
constexpr struct {
    int kind;
    refresh_kind function;
} functions_by_kind[] = {
    {window_kind::messages, refresh_messages},
    {window_kind::conversion, refresh_japanese_line},
    {window_kind::not_entered, refresh_thermometer},
    {9, refresh_kind_9},
    {window_kind::text_tool, refresh_text_tool},
    {window_kind::sub_window, refresh_scroll_bar},
    {window_kind::graph, refresh_graph},
    {window_kind::color_range, refresh_color_range},
};

class async_redraw_scope {
public:
    async_redraw_scope() : previous(set_async_redraw(1)) {}
    ~async_redraw_scope() { set_async_redraw(previous); }
    async_redraw_scope(const async_redraw_scope &) = delete;

private:
    int previous;
};

// While one of these stands, a window is what its bundle draws in. In the current bundle it has to be entered: whoever
// redraws it finds it current, and would leave texts and views to the window before it.
class drawing_into {
public:
    explicit drawing_into(graph_window *window)
        : bundle(kov_window_from_drawing_window(window)), previous(bundle->drawing),
          current(get_current_window_address()) {
        if (previous == current)
            enter_window_low(window);
        else
            bundle->drawing = window;
    }
    ~drawing_into() { // the function may have deleted any of them
        const bool stands = is_window_valid(current);
        const bool is_restored = stands && kov_window_from_drawing_window(current) == bundle;
        if (!is_restored && is_window_valid(bundle) && (!previous || is_window_valid(previous)))
            bundle->drawing = previous;
        if (stands) enter_window(current);
    }
    drawing_into(const drawing_into &) = delete;

private:
    kov_window *bundle;
    graph_window *previous, *current;
};

int call_registered(refresh_kind kind, const refresh_target &target) {
    const auto found = functions.find(kind);
    return found == functions.end() ? 0 : found->second(target);
}

// A window without a function of its own has one that leads back here.
int call_own_function(graph_window *window) {
    static const graph_window *under_way;
    if (!window->refresh || under_way == window) return 0;
    const graph_window *const previous = std::exchange(under_way, window);
    const int result = window->refresh(window);
    under_way = previous;
    return result;
}

int refresh_by_kind(graph_window *window) {
    if (window->kind == window_kind::palette || window->kind == window_kind::question) return call_own_function(window);
    window_ref *const parent = is_window_id_valid(window->parent_id) ? get_window_address(window->parent_id) : nullptr;
    for (const auto &[kind, function] : functions_by_kind)
        if (kind == window->kind) {
            const int answer = call_registered(function, {-1, window, parent});
            if (answer || kind != window_kind::sub_window) return answer;
            return call_own_function(window); // it may be no scroll bar
        }
    const drawing_into drawing(window);
    const refresh_target target = {-1, kov_window_from_drawing_window(window), nullptr};
    const int answer = call_registered(refresh_other, target);
    if (is_window_valid(window)) call_registered(refresh_lesson, target);
    return answer;
}

} // namespace

int set_refresh_func(refresh_kind kind, refresh_function function) {
    functions[kind] = function;
    return kind;
}

int async_redraw() {
    return redraws_asynchronously;
}
int set_async_redraw(int on) {
    return std::exchange(redraws_asynchronously, on);
}

int total_software_refresh() {
    return refreshes_in_software;
}
void set_total_software_refresh() {
    refreshes_in_software = 1;
}

int refresh_menu(int slot, int skip_hardware) {
    const async_redraw_scope asynchronous;
    if (!skip_hardware)
        if (const int answer = call_menu_device<&graph_fns::hardware_refresh_menu>(slot)) return answer;
    return call_registered(refresh_menu_items, {index_of_active_menu(slot), nullptr, nullptr});
}

int refresh_all_menus(int value) {
    for (int slot = 0; slot <= number_active_menus(); slot++)
        refresh_menu(slot, 0);
    return value;
}

int refresh_window_(window_ref *window, int kind, int skip_hardware) {
    if (kind != 2 || !window) return 0;
    const async_redraw_scope asynchronous;
    if (!skip_hardware && device_shim<&graph_fns::hardware_refresh_window>(window)) return 1;
    return refresh_by_kind(drawing_window(window));
}

int refresh_window(window_ref *window, int kind) {
    if (kind != 2 || !window) return 0;
    const drawing_into drawing(drawing_window(window));
    return refresh_window_(window, kind, 0);
}
