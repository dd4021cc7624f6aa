#include "graphics/backends/x11/selection.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/language.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/pens.h"
#include "graphics/backends/x11/picks.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/colours.h"
#include "graphics/messages.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <compare>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include <X11/Xatom.h>

namespace {

std::optional<std::string> cut_buffer;
int highlighted_window = -1; // its id

// A character's place: lines from 1, columns from 0.
struct text_cell {
    int line, column;
    auto operator<=>(const text_cell &) const = default;
};

// What is being selected in a window.
class selected_text {
public:
    explicit selected_text(graph_window *window)
        : window(window), info(*window->device), is_message_window(info.resource_class == text_class) {
        double x_factor, y_factor, z_factor, width, height;
        x11_get_factors(&x_factor, &y_factor, &z_factor);
        x11_get_text_outline(window, L"Z", &width, &height);
        cell_width = std::max(width, 1.0);
        cell_height = std::max(is_message_window ? get_msg_height() * y_factor : height * 1.3, 1.0);
        lift = static_cast<int>(0.1 * y_factor);
    }

    text_cell cell_at(double x, double y) const {
        return {1 + whole(std::clamp(y, 0.0, double(info.height)) / cell_height),
                whole(std::clamp(x, 0.0, double(info.width)) / cell_width)};
    }
    bool is_left_of(double x, const text_cell &cell) const { return x < cell.column * cell_width; }

    void select(const text_cell &a, const text_cell &b) {
        const text_cell old_from = from, old_to = to;
        from = std::min(a, b);
        to = std::max(a, b);
        for (int line = old_from.line; line <= old_to.line; ++line)
            if (line < from.line || line > to.line) draw(line, 0, 0);
        for (int line = from.line; line <= to.line; ++line) {
            const auto [first, last] = part_of(line);
            draw(line, first, last);
        }
    }

    std::wstring text() {
        std::wstring all;
        for (int line = from.line; line <= to.line; ++line) {
            const auto [first, last] = part_of(line);
            if (line > from.line) all += L'\n';
            all += text_of(line).substr(first, last - first);
        }
        return all;
    }

private:
    struct part {
        int first, last; // the last one is excluded
    };

    static int whole(double value) { return static_cast<int>(value); }

    // Of a line, as it is shown: scrolled sideways.
    const std::wstring &text_of(int line) {
        const auto [place, is_new] = lines.try_emplace(line);
        if (is_new) place->second = is_message_window ? message_line(line) : document_line(line);
        return place->second;
    }

    static std::wstring message_line(int line) {
        const int current = x11_get_msg_lines(nullptr) - 1;
        if (line > current) return L"";
        int has_colours;
        const bool is_current = line == current;
        const wchar_t *const text =
            is_current ? get_cur_msg_line(&has_colours) : get_visible_msg_hist_line(current - line - 1, &has_colours);
        const std::size_t offset = !is_current || msg_prompt_scroll_status() ? msg_get_column_offset() : 0;
        const std::wstring whole_line = text ? text : L"";
        return whole_line.substr(std::min(offset, whole_line.size()));
    }

    std::wstring document_line(int line) const {
        const int document = txttool_id_from_window(kov_window_from_drawing_window(window));
        text_line text = L"";
        if (document >= 0) txttool_get_visible_line(document, line, text);
        return text;
    }

    part part_of(int line) {
        const int length = static_cast<int>(text_of(line).size());
        const int first = line == from.line ? std::min(from.column, length) : 0;
        const int last = line == to.line ? std::min(to.column, length) : length;
        return {first, std::max(first, last)};
    }

    void draw(int line, int first, int last) {
        const std::wstring &text = text_of(line);
        const int color = is_message_window ? int(color_geometry) : int(color_letter);
        draw_run(line, 0, text, color, color_background);
        if (first < last) draw_run(line, first, shown_part(text, first, last), color_background, color);
        XFlush(info.display);
    }

    // Japanese characters may be wider than a cell: then fewer of them fit.
    std::wstring shown_part(const std::wstring &text, int first, int last) const {
        std::wstring shown = text.substr(first, last - first);
        double width, height;
        while (get_language() == language_japanese && !shown.empty()) {
            x11_get_text_outline(window, shown.c_str(), &width, &height);
            if (width <= (last - first) * cell_width) break;
            shown.pop_back();
        }
        return shown;
    }

    void draw_run(int line, int column, const std::wstring &text, int color, int background) const {
        const int x = static_cast<int>(column * cell_width), top = static_cast<int>((line - 1) * cell_height);
        const int bottom = static_cast<int>(line * cell_height);
        const int width = column ? static_cast<int>(text.size() * cell_width) : info.width;
        {
            const x_other_color fill(info, background, info.gc(gc_drawing));
            const int filled = background == color_background ? width : static_cast<int>(text.size() * cell_width);
            XFillRectangle(info.display, info.window, info.gc(gc_drawing), x, top, filled, bottom - top);
        }
        const x_other_color pen(info, color, info.gc(gc_text));
        x_draw_string(info.display, info.window, info.gc(gc_text), x_get_all_cs_fonts(text_font), x, bottom - lift,
                      text.c_str());
    }

    graph_window *window;
    const window_info &info;
    const bool is_message_window;
    double cell_width, cell_height;
    int lift;                       // of a text above the lower edge of its line
    text_cell from{1, 0}, to{0, 0}; // nothing yet
    std::map<int, std::wstring> lines;
};

bool has_selectable_text(const window_info *info) {
    return info && info->window && (info->resource_class == text_class || info->resource_class == text_tool_class);
}

void offer(graph_window *window, const std::wstring &text) {
    cut_buffer = x_latin_text(text);
    const window_info *const messages = xwn_get_vd_id(get_message_window());
    const window_info *const owner = messages && messages->window ? messages : window->device;
    XSetSelectionOwner(owner->display, XA_PRIMARY, owner->window, CurrentTime);
    highlighted_window = window->id;
}

Atom pasted_property(Display *display) {
    return XInternAtom(display, "PASTE_THIS", False);
}

bool complain() {
    if (!user_run_mode()) kov_printf("Could not retrieve paste_buffer\n");
    return false;
}

} // namespace

bool xwn_cut(graph_window *window, double x, double y) {
    if (!has_selectable_text(window->device)) return false;
    xwn_clear_hilited_text();
    const int id = window->id;
    selected_text selection(window);
    const text_cell anchor = selection.cell_at(x, y);
    text_cell last = anchor;
    std::optional<bool> takes_pointed; // a drag to the right takes the character under the pointer, too
    bool has_selected = false;
    x_pick pick = {.held = pick_code::left};
    do {
        xwn_locate_and_pick(&pick);
        if (!is_window_id_valid(id)) return true; // a notification has deleted it
        if (pick.window != id || pick.keys) continue;
        if (!takes_pointed) takes_pointed = !selection.is_left_of(pick.point[0], anchor);
        text_cell cell = selection.cell_at(pick.point[0], pick.point[1]);
        if (cell == last) continue;
        last = cell;
        if (*takes_pointed && pick.point[0] >= 0) ++cell.column;
        selection.select(anchor, cell);
        has_selected = true;
    } while (pick.held);
    if (const std::wstring text = has_selected ? selection.text() : L""; !text.empty()) offer(window, text);
    return true;
}

void xwn_clear_hilited_text() {
    const int id = std::exchange(highlighted_window, -1);
    if (id < 0 || !is_window_id_valid(id)) return;
    graph_window *const window = get_window_address(id);
    if (id != get_message_window()) {
        txttool_refresh(window);
        return;
    }
    display_message_history();
    display_message_and_help_window();
}

const char *xwn_get_cut_buffer() {
    return cut_buffer ? cut_buffer->c_str() : nullptr;
}

void x_answer_selection_request(const XSelectionRequestEvent &request) {
    XEvent answer = {};
    answer.xselection.type = SelectionNotify;
    answer.xselection.requestor = request.requestor;
    answer.xselection.selection = request.selection;
    answer.xselection.target = request.target;
    answer.xselection.time = request.time;
    if (request.target == XA_STRING && cut_buffer) {
        answer.xselection.property = request.property ? request.property : request.target; // old programs name none
        XChangeProperty(request.display, request.requestor, answer.xselection.property, XA_STRING, 8, PropModeReplace,
                        reinterpret_cast<const unsigned char *>(cut_buffer->data()),
                        static_cast<int>(cut_buffer->size()));
    }
    XSendEvent(request.display, request.requestor, False, 0, &answer);
    XFlush(request.display);
}

void xwn_paste(graph_window *window) {
    const window_info *const info = window->device;
    if (!has_selectable_text(info)) return;
    XConvertSelection(info->display, XA_PRIMARY, XA_STRING, pasted_property(info->display), info->window, CurrentTime);
    XFlush(info->display);
}

bool x_read_pasted_text(const XSelectionEvent &answer) {
    constexpr long longest = 75;
    int index, kind;
    const bool is_ours = x11_get_window_and_type(answer.requestor, &index, &kind) != no_owner;
    if (!is_ours || answer.property != pasted_property(answer.display)) return complain();
    Atom type;
    int format;
    unsigned long length, left;
    unsigned char *data = nullptr;
    const int status = XGetWindowProperty(answer.display, answer.requestor, answer.property, 0, (longest + 3) / 4,
                                          False, AnyPropertyType, &type, &format, &length, &left, &data);
    XDeleteProperty(answer.display, answer.requestor, answer.property);
    if (status != Success || !data) return complain();
    const bool is_text = type == XA_STRING && format == 8;
    if (is_text) x_type_text(x_wide_text({reinterpret_cast<char *>(data), std::min<std::size_t>(length, longest)}));
    XFree(data);
    return is_text || complain();
}
