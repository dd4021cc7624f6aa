#include "graphics/backends/x11/selection.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/language.h"
#include "files/messages/colour_escapes.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/pens.h"
#include "graphics/backends/x11/picks.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/colours.h"
#include "graphics/marked_text.h"
#include "graphics/messages.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include <X11/Xatom.h>

namespace {

std::optional<std::wstring> cut_text;
int highlighted_window = -1; // its id

// What is being selected in a window.
class selected_text {
public:
    explicit selected_text(graph_window *window)
        : window(window), info(*window->device), is_message_window(info.resource_class == text_class) {
        double x_factor, y_factor, z_factor, width, height;
        x11_get_factors(&x_factor, &y_factor, &z_factor);
        x11_get_text_outline(window, L"Z", &width, &height);
        if (is_message_window) {
            cell_height = get_msg_height() * y_factor;
            lift = 0.1 * y_factor;
        } else {
            cell_height = height * text_row::pitch;
            offset = height * text_row::offset;
            lift = height * text_row::depth;
        }
        cell_height = std::max(cell_height, 1.0);
    }

    text_cell cell_at(double x, double y) {
        const int row = 1 + static_cast<int>(std::clamp(y, 0.0, double(info.height)) / cell_height);
        return {row, letter_at(row_at(row).text, std::clamp(x, 0.0, double(info.width)), width_of)};
    }
    bool is_left_of(double x, const text_cell &cell) {
        return x < place_of_letter(row_at(cell.row).text, cell.column, width_of);
    }

    void select(const text_cell &a, const text_cell &b) {
        const text_cell old_from = from, old_to = to;
        from = std::min(a, b);
        to = std::max(a, b);
        for (int row = old_from.row; row <= old_to.row; ++row)
            if (row < from.row || row > to.row) draw(row, {});
        for (int row = from.row; row <= to.row; ++row)
            draw(row, part_of(row));
    }

    std::wstring text() {
        std::wstring all;
        for (int row = from.row; row <= to.row; ++row) {
            const auto [first, last] = part_of(row);
            if (row > from.row) all += L'\n';
            all += row_at(row).text.substr(first, last - first);
        }
        return all;
    }

    // Whoever edits the document works with what is marked.
    void tell_document() const {
        if (!is_message_window) txttool_mark(document(), from, to);
    }

private:
    struct part {
        int first = 0, last = 0; // the last one is excluded
    };

    static double width_of(const std::wstring &text) {
        double width, height;
        x11_get_text_outline(nullptr, text.c_str(), &width, &height);
        return width;
    }

    int document() const { return txttool_id_from_window(kov_window_from_drawing_window(window)); }

    const shown_row &row_at(int row) {
        const auto [place, is_new] = rows.try_emplace(row);
        if (is_new) place->second = is_message_window ? message_at(row) : txttool_get_shown_row(document(), row);
        return place->second;
    }

    // As it is shown: scrolled sideways.
    static shown_row message_at(int row) {
        const int current = x11_get_msg_lines(nullptr) - 1;
        if (row > current) return {};
        if (row == current) return {get_shown_msg_line()};
        const wchar_t *const message = get_visible_msg_hist_line(current - row - 1, nullptr);
        const std::wstring text = message ? message : L"";
        return {text.substr(std::min<std::size_t>(msg_get_column_offset(), text.size()))};
    }

    part part_of(int row) {
        const auto &[text, number_length] = row_at(row);
        const int length = static_cast<int>(text.size()), least = std::min(number_length, length);
        const int first = row == from.row ? std::clamp(from.column, least, length) : least;
        const int last = row == to.row ? std::min(to.column, length) : length;
        return {first, std::max(first, last)};
    }

    void draw(int row, const part &marked) {
        std::wstring text = row_at(row).text;
        get_rid_of_special_characters(text.data());
        const int color = is_message_window ? int(color_geometry) : int(color_letter);
        draw_run(row, 0, info.width, text, color, color_background);
        if (marked.first < marked.last) {
            const std::wstring part = text.substr(marked.first, marked.last - marked.first);
            draw_run(row, place_of_letter(text, marked.first, width_of), width_of(part), part, color_background, color);
        }
        XFlush(info.display);
    }

    void draw_run(int row, double left, double width, const std::wstring &text, int color, int background) const {
        const int x = static_cast<int>(left), top = static_cast<int>(std::ceil((row - 1) * cell_height + offset));
        const int bottom = static_cast<int>(std::ceil(row * cell_height + offset));
        const int line = static_cast<int>(std::lround(row * cell_height + offset - lift)); // where others draw it
        {
            const x_other_color fill(info, background, info.gc(gc_drawing));
            XFillRectangle(info.display, info.window, info.gc(gc_drawing), x, top, static_cast<int>(width),
                           bottom - top);
        }
        const x_other_color pen(info, color, info.gc(gc_text));
        x_draw_string(info.display, info.window, info.gc(gc_text), x_get_all_cs_fonts(text_font), x, line,
                      text.c_str());
    }

    graph_window *window;
    const window_info &info;
    const bool is_message_window;
    double cell_height, offset = 0; // of the first row from the top of the window
    double lift;                    // of a text above the lower edge of its row
    text_cell from{1, 0}, to{0, 0}; // nothing yet
    std::map<int, shown_row> rows;
};

bool has_selectable_text(const window_info *info) {
    return info && info->window && (info->resource_class == text_class || info->resource_class == text_tool_class);
}

void offer(graph_window *window, const std::wstring &text) {
    cut_text = text;
    const window_info *const messages = xwn_get_vd_id(get_message_window());
    const window_info *const owner = messages && messages->window ? messages : window->device;
    XSetSelectionOwner(owner->display, XA_PRIMARY, owner->window, CurrentTime);
    highlighted_window = window->id;
}

Atom pasted_property(Display *display) {
    return XInternAtom(display, "PASTE_THIS", False);
}
Atom utf8_type(Display *display) {
    return XInternAtom(display, "UTF8_STRING", False);
}

void ask_for_selection(Display *display, Window window, Atom type) {
    XConvertSelection(display, XA_PRIMARY, type, pasted_property(display), window, CurrentTime);
    XFlush(display);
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
    if (!has_selected) return true;
    selection.tell_document();
    if (const std::wstring text = selection.text(); !text.empty()) offer(window, text);
    return true;
}

void xwn_clear_hilited_text() {
    const int id = std::exchange(highlighted_window, -1);
    if (id < 0 || !is_window_id_valid(id)) return;
    graph_window *const window = get_window_address(id);
    if (id != get_message_window()) {
        txttool_unmark(txttool_id_from_window(window));
        txttool_refresh(window);
        return;
    }
    display_message_history();
    display_message_and_help_window();
}

const char *xwn_get_cut_buffer() {
    static std::string latin;
    if (!cut_text) return nullptr;
    return (latin = x_latin_text(*cut_text)).c_str();
}

void x_answer_selection_request(const XSelectionRequestEvent &request) {
    XEvent answer = {};
    answer.xselection.type = SelectionNotify;
    answer.xselection.requestor = request.requestor;
    answer.xselection.selection = request.selection;
    answer.xselection.target = request.target;
    answer.xselection.time = request.time;
    const Atom property = request.property ? request.property : request.target; // old programs name none
    const auto put = [&](Atom type, int format, const void *data, std::size_t count) {
        answer.xselection.property = property;
        XChangeProperty(request.display, request.requestor, property, type, format, PropModeReplace,
                        static_cast<const unsigned char *>(data), static_cast<int>(count));
    };
    const Atom all_types = XInternAtom(request.display, "TARGETS", False), utf8 = utf8_type(request.display);
    if (cut_text && request.target == XA_STRING) {
        const std::string text = x_latin_text(*cut_text);
        put(XA_STRING, 8, text.data(), text.size());
    } else if (cut_text && request.target == utf8) {
        const std::string text = x_utf8_text(*cut_text);
        put(utf8, 8, text.data(), text.size());
    } else if (cut_text && request.target == all_types) {
        const Atom types[] = {all_types, utf8, XA_STRING};
        put(XA_ATOM, 32, types, std::size(types));
    }
    XSendEvent(request.display, request.requestor, False, 0, &answer);
    XFlush(request.display);
}

void xwn_paste(graph_window *window) {
    const window_info *const info = window->device;
    if (!has_selectable_text(info)) return;
    ask_for_selection(info->display, info->window, utf8_type(info->display));
}

bool x_read_pasted_text(const XSelectionEvent &answer) {
    constexpr std::size_t longest = 75, most_bytes = 4 * longest;
    int index, kind;
    const bool is_ours = x11_get_window_and_type(answer.requestor, &index, &kind) != no_owner;
    const Atom utf8 = utf8_type(answer.display);
    if (is_ours && !answer.property && answer.target == utf8) { // an old program
        ask_for_selection(answer.display, answer.requestor, XA_STRING);
        return false;
    }
    if (!is_ours || answer.property != pasted_property(answer.display)) return complain();
    Atom type;
    int format;
    unsigned long length, left;
    unsigned char *data = nullptr;
    const int status = XGetWindowProperty(answer.display, answer.requestor, answer.property, 0, most_bytes / 4, False,
                                          AnyPropertyType, &type, &format, &length, &left, &data);
    XDeleteProperty(answer.display, answer.requestor, answer.property);
    if (status != Success || !data) return complain();
    const bool is_text = (type == XA_STRING || type == utf8) && format == 8;
    if (is_text) { // of whatever type: some programs have only one
        const std::string text(reinterpret_cast<char *>(data), length);
        x_type_text((type == utf8 ? x_text_of_utf8(text) : x_wide_text(text)).substr(0, longest));
    }
    XFree(data);
    return is_text || complain();
}
