#include "graphics/text/documents/windows.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "files/messages/colour_escapes.h"
#include "graphics/colours.h"
#include "graphics/commands.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/text/answers/line_editor.h"
#include "graphics/text/documents/selection.h"
#include "graphics/text/messages/scroll_bars.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/toolkit.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <optional>
#include <utility>

namespace {

constexpr int rows_below = 2; // the last one is that of the prompt
constexpr int number_width = 8;

std::array<text_window, 6> text_windows;
std::optional<text_window_place> next_place;

// Other rooms may delete a window, too, and another one may then have its address.
bool is_open(const text_window &shown) {
    return shown.window && is_window_valid(shown.window) && shown.window->drawing->kind == window_kind::text_tool;
}

void measure(window_ref *window, double *width, double *height) {
    get_text_outline(window, L"Z", width, height);
}

struct letter_width {
    window_ref *window;
    double operator()(const std::wstring &text) const {
        double width, height;
        get_text_outline(window, text.c_str(), &width, &height);
        return width;
    }
};

double window_height(const text_window &shown) {
    vector lower, upper;
    get_window_outline(shown.window, lower, upper);
    return upper[1] - lower[1];
}

int rows_that_fit(const text_window &shown) {
    const double rows = window_height(shown) / (text_row::pitch * shown.line_height) - rows_below;
    return std::max(static_cast<int>(rows + 0.01), 1); // pixels have rounded the height
}

void find_row(const text_window &shown, int row, vector point) {
    point[0] = point[2] = 0;
    point[1] = window_height(shown) - (text_row::pitch * row + text_row::offset - text_row::depth) * shown.line_height;
}

bool shows_line(const text_window &shown, const text_document &document, int line) {
    return line >= document.first_line && line < document.first_line + shown.rows;
}

// The numbers have room of their own beside the columns.
std::wstring row_text(const text_window &shown, const text_document &document, int line) {
    const std::wstring text = document.lines[line].text;
    if (!document.shows_numbers) return text;
    wchar_t number[number_width + 1];
    kov_wsprintf(number, "%6d  ", line + 1);
    return number + text.substr(0, shown.columns);
}

void draw_text(const text_window &shown, const vector point, const wchar_t *text, int color,
               decltype(horwchar_) *draw) {
    const text_writing writing(shown.window);
    set_text_color_(shown.window, color < 0 ? shown.text_color : color);
    draw(shown.window, point, text, shown.line_height);
}

void draw_row(const text_window &shown, const text_document &document, int line) {
    vector point;
    find_row(shown, line - document.first_line + 1, point);
    const bool is_highlighted = document.shows_highlight && line == document.highlighted_line;
    std::wstring text = row_text(shown, document, line);
    draw_text(shown, point, get_rid_of_special_characters(text.data()), document.lines[line].color,
              is_highlighted ? horwchar_in_box : horwchar_);
}

// The cell in which a line begins: behind its number, and left of the window while it is edited and has scrolled.
int first_column(const text_window &shown, const text_document &document, int line) {
    const bool is_edited = shown.edited_line && !shown.edits_prompt && line == document.current_line;
    return (document.shows_numbers ? number_width : 0) - (is_edited ? shown.edited_line->first : 0);
}

// Letters of a row, in reverse.
void draw_marked(const text_window &shown, int line, const std::wstring &row, int from, int to) {
    if (from >= to) return;
    vector place, upper;
    place_of_row(shown, line, place);
    place[0] = place_of_letter(row, from, letter_width{shown.window});
    const vector lower = {place[0], place[1] - text_row::depth * shown.line_height, 0};
    put_3d_vector(place_of_letter(row, to, letter_width{shown.window}), lower[1] + text_row::pitch * shown.line_height,
                  0, upper);
    draw_filled_box(shown.window, lower, upper, color_letter);
    std::wstring text = row.substr(from, to - from);
    draw_text(shown, place, get_rid_of_special_characters(text.data()), color_background, horwchar_);
}

void draw_prompt(const text_window &shown, const text_document &document) {
    vector point;
    place_of_prompt(shown, point);
    draw_text(shown, point, document.prompt, -1, horwchar_);
}

void draw_rows(const text_window &shown, const text_document &document) {
    const int end = std::min(document.first_line + shown.rows, document.lines.count());
    for (int line = document.first_line; line < end; line++)
        draw_row(shown, document, line);
}

void redraw(const text_window &shown, text_document &document) {
    clear_window_(shown.window);
    draw_rows(shown, document);
    draw_prompt(shown, document);
    document.drawn_highlight = document.highlighted_line;
    if (const int count = document.lines.count(); count > 0)
        display_msg_bubble(shown.window->drawing->scroll_bar, 1 - static_cast<double>(document.first_line) / count);
}

// The first line to be shown.
int choose_first_line(const text_window &shown, const text_document &document, int line, text_view view) {
    switch (view) {
    case text_view::first:
        return line;
    case text_view::last:
        return line - shown.rows + 1;
    case text_view::middle:
        return line - shown.rows / 2 + 1;
    case text_view::highlighted:
        return line < document.first_line ? line - shown.rows + 2 : line - 1;
    case text_view::unchanged:
        break;
    }
    return document.first_line;
}

} // namespace

text_window *find_text_window(window_ref *window) {
    if (!window) return nullptr;
    const auto found = std::ranges::find_if(text_windows, [window](const text_window &shown) {
        return is_open(shown) && drawing_window(shown.window) == drawing_window(window);
    });
    return found == text_windows.end() ? nullptr : &*found;
}

text_window *window_of_document(int document) {
    const auto found = std::ranges::find_if(
        text_windows, [document](const text_window &shown) { return is_open(shown) && shown.document == document; });
    return document < 0 || found == text_windows.end() ? nullptr : &*found;
}

int count_windows_with(decltype(text_window::take_key) take_key) {
    return static_cast<int>(std::ranges::count_if(
        text_windows, [take_key](const text_window &shown) { return is_open(shown) && shown.take_key == take_key; }));
}

void forget_deleted_windows() {
    for (text_window &shown : text_windows) {
        if (!shown.window || is_open(shown)) continue;
        if (shown.owns_document && shown.document >= 0) free_document(shown.document);
        shown = {};
    }
}

// Making and deleting

kov_window *txttool_win_create(int rows, int columns, double x, double y, int with_bar, const char *title,
                               int blocking) {
    forget_deleted_windows();
    const auto free = std::ranges::find_if_not(text_windows, is_open);
    if (free == text_windows.end()) {
        kov_printf("No more text tool slots available\n");
        return nullptr;
    }
    kov_window *const current = get_current_window_ptr();
    window_ref *const measured = get_message_window_ptr() ? get_message_window_ptr() : current;
    double width, height;
    measure(measured, &width, &height);
    const bool has_bar = with_bar && get_graphics_type();
    const text_window_place usual = {width * (columns + number_width + (has_bar ? 2 : 0)),
                                     (text_row::pitch * (rows + rows_below) + text_row::offset) * height, x, y};
    const std::optional<text_window_place> kept = std::exchange(next_place, std::nullopt);
    const text_window_place place = kept.value_or(usual);
    const double numbers[] = {place.width, place.height, place.x, place.y};
    if (!blocking) set_create_train_text_window(1); // a replay may lack it, and has the ids of views all the same
    kov_window *const window = create_window(title ? title : "INFORMATION  WINDOW", window_kind::text_tool, numbers);
    if (!window) return nullptr;
    *free = {.window = window,
             .rows = rows,
             .columns = columns,
             .is_blocking = blocking != 0,
             .text_color = std::max(get_text_color(), 0)}; // nobody may have set one yet
    measure(window, &free->character_width, &free->line_height);
    set_txt_tool_window(window);
    if (kept) free->rows = rows_that_fit(*free);
    if (has_bar && init_txttool_scrollbar(window)) display_msg_scroll_bar(window);
    if (current) enter_window(current); // who shows a text goes on drawing where it did
    return window;
}

int txttool_win_delete(window_ref *window) {
    text_window *const shown = find_text_window(window);
    if (!shown) return 0;
    delete_window_(std::exchange(*shown, {}).window);
    return 1;
}

int txttool_attach_window(int document, window_ref *window) {
    text_window *const shown = find_text_window(window);
    if (!shown || !get_document(document) || (shown->document >= 0 && shown->document != document)) return 0;
    if (text_window *const before = window_of_document(document)) before->document = -1;
    shown->document = document;
    return 1;
}

int txttool_close(int document) {
    if (!get_document(document)) return 0;
    if (const text_window *const shown = window_of_document(document)) txttool_win_delete(shown->window);
    for (text_window &deleted : text_windows)
        if (deleted.document == document) deleted.document = -1; // its number may soon be that of another one
    free_document(document);
    return 1;
}

int txttool_id_from_window(window_ref *window) {
    const text_window *const shown = find_text_window(window);
    return shown ? shown->document : -1;
}

int txttool_closed(window_ref *window) {
    const text_window *const shown = find_text_window(window);
    return shown && shown->is_closed;
}

int txttool_wm_close(window_ref *window) {
    text_window *shown = find_text_window(window);
    if (!shown) {
        if (!user_run_mode()) kov_printf("Warning : txttool_wm_close(...) invalid window specified\n");
        return 0;
    }
    if (!shown->close || shown->close(*shown) != 1) {
        if (bell_able()) ring_terminal_bell(1);
        return 0;
    }
    shown = is_window_valid(window) ? find_text_window(window) : nullptr; // it may be gone already
    if (!shown || shown->is_blocking) return shown != nullptr;
    unmap_window(window);
    shown->is_closed = true;
    return 0;
}

int txttool_dispatch_event(int window_id, const wchar_t *keys) {
    if (!is_window_id_valid(window_id) || !keys || !*keys) return 0;
    text_window *const shown = find_text_window(get_window_address(window_id));
    if (!shown || !shown->take_key) return 0;
    while (*keys && !shown->take_key(*shown, *keys))
        keys++;
    return 1;
}

int txttool_get_posn_data(int document, text_window_place *place) {
    const text_window *const shown = window_of_document(document);
    if (!shown || !place) return 92;
    constexpr double screen_columns = 33, screen_rows = 28, in_pixels = 1000;
    double screen_width, screen_height;
    get_wc_xyres(&screen_width, &screen_height);
    window_position(shown->window, &place->x, &place->y, &place->width, &place->height);
    place->width /= screen_width / screen_columns;
    place->height /= screen_height / screen_rows;
    place->x += in_pixels;
    place->y += in_pixels;
    return 0;
}
void txttool_set_posn_data(const text_window_place &place) {
    next_place = place;
}

// Drawing

int txttool_display(int document, int line, text_view view) {
    text_document *const displayed = get_document(document);
    const text_window *const shown = window_of_document(document);
    if (!displayed || !shown) return 0;
    if (view == text_view::highlighted) {
        line = displayed->highlighted_line;
        if (shows_line(*shown, *displayed, line)) {
            txttool_display_line(document, std::exchange(displayed->drawn_highlight, line));
            return txttool_display_line(document, line);
        }
    }
    if (line < 0 || line >= displayed->lines.count()) {
        clear_window_(shown->window);
        display_msg_bubble(shown->window->drawing->scroll_bar, 0);
        draw_prompt(*shown, *displayed);
        return 1;
    }
    displayed->first_line = std::max(choose_first_line(*shown, *displayed, line, view), 0);
    redraw(*shown, *displayed);
    return 1;
}

int txttool_display_line(int document, int line) {
    const text_document *const displayed = get_document(document);
    const text_window *const shown = window_of_document(document);
    if (!displayed || !shown || !shows_line(*shown, *displayed, line)) return 0;
    vector lower, upper;
    get_window_outline(shown->window, lower, upper);
    find_row(*shown, line - displayed->first_line + 1, lower);
    lower[1] -= text_row::depth * shown->line_height;
    upper[1] = lower[1] + text_row::pitch * shown->line_height;
    clear_block(shown->window, lower, upper);
    if (line < displayed->lines.count()) draw_row(*shown, *displayed, line);
    return 1;
}

void show_prompt(const text_window &shown, const wchar_t *text) {
    vector lower, upper, place;
    get_window_outline(shown.window, lower, upper);
    place_of_prompt(shown, place);
    upper[1] = lower[1] + text_row::pitch * shown.line_height;
    clear_block(shown.window, lower, upper);
    draw_text(shown, place, text, -1, horwchar_);
}

int txttool_refresh(window_ref *window) {
    text_window *const shown = find_text_window(window);
    text_document *const displayed = shown ? get_document(shown->document) : nullptr;
    if (!displayed) return 0;
    shown->rows = rows_that_fit(*shown);
    redraw(*shown, *displayed);
    return txttool_refresh_editline(shown->document);
}

static void draw_mark(const text_window &shown) {
    const text_document &document = *get_document(shown.document);
    const text_selection &marked = get_text_selection();
    const int last = std::min(marked.end.line, document.first_line + shown.rows - 1);
    for (int line = std::max(marked.start.line, document.first_line); line <= last; line++) {
        const shown_row row = txttool_get_shown_row(shown.document, line - document.first_line + 1);
        const int length = static_cast<int>(row.text.size()), before = first_column(shown, document, line);
        const int from = line == marked.start.line ? marked.start.column + before : row.number_length;
        const int to = line == marked.end.line ? marked.end.column + before : length;
        draw_marked(shown, line, row.text, std::clamp(from, row.number_length, length), std::min(to, length));
    }
}

int txttool_refresh_editline(int document) {
    const text_window *const shown = window_of_document(document);
    if (!shown || !shown->edited_line) return shown != nullptr;
    if (shown->edits_prompt)
        show_prompt(*shown, L"");
    else
        place_of_row(*shown, get_document(document)->current_line, shown->edited_line->start);
    refresh_linedit_line(shown->edited_line);
    if (!is_marked(*shown)) return 1;
    draw_mark(*shown);
    edtmsg_draw_cursor(shown->edited_line);
    return 1;
}

int scroll_txttool_window(graph_window *window, const int *step, const double *fraction) {
    const text_window *const shown = find_text_window(window);
    text_document *const displayed = shown ? get_document(shown->document) : nullptr;
    if (!displayed || displayed->lines.count() == 0) return 0;
    if (shown->edited_line && shown->edited_line->max_length > 0) return 0; // the typed line stays in sight
    const int count = displayed->lines.count();
    const int first = step ? displayed->first_line - *step : static_cast<int>(count * (1 - *fraction));
    displayed->first_line = std::clamp(first, 0, count - 1);
    redraw(*shown, *displayed);
    return txttool_refresh_editline(shown->document);
}

int init_txttool_scrollbar(window_ref *window) {
    const text_window *const shown = find_text_window(window);
    if (!shown) return 0;
    vector lower, upper;
    get_window_outline(window, lower, upper);
    lower[0] = upper[0] - 2 * shown->character_width;
    return init_msg_scroll_bar(drawing_window(window), lower, upper, scroll_bar_kind::vertical,
                               scroll_txttool_window) != nullptr;
}

int txttool_scan(int document, int count, int (*visit)(const wchar_t *text, int line, void *data), void *data,
                 int highlight, text_view view) {
    text_document *scanned = get_document(document);
    if (!scanned) return 0;
    const int step = count < 0 ? -1 : 1;
    for (int line = scanned->current_line; count != 0; line += step, count -= step) {
        scanned = get_document(document); // visits may delete lines, and close it
        if (!scanned || line < 0 || line >= scanned->lines.count()) break;
        scanned->current_line = line;
        if (highlight && scanned->shows_highlight) {
            scanned->highlighted_line = line;
            if (view != text_view::unchanged) txttool_display(document, line, view);
        }
        if (!visit(scanned->lines[line].text, line, data)) return 0;
    }
    return 1;
}

// What is where

int txttool_is_doc_line_vis(int document, int line) {
    const text_window *const shown = window_of_document(document);
    return shown && shows_line(*shown, *get_document(document), line);
}
int txttool_get_num_vis_lines(int document) {
    const text_window *const shown = window_of_document(document);
    return shown ? shown->rows : -1;
}

int txttool_get_visible_line(int document, int row, text_line &out) {
    const text_document *const displayed = get_document(document);
    const text_window *const shown = window_of_document(document);
    *out = 0;
    if (!displayed || !shown || row < 1 || row > shown->rows + rows_below) return 0;
    if (row <= shown->rows) return txttool_get_line(document, displayed->first_line + row - 1, out);
    std::wcscpy(out, displayed->prompt);
    return 1;
}

shown_row txttool_get_shown_row(int document, int row) {
    text_line text;
    if (!txttool_get_visible_line(document, row, text)) return {};
    const text_document &displayed = *get_document(document);
    const text_window &shown = *window_of_document(document);
    const bool is_prompt = row > shown.rows;
    const int line = displayed.first_line + row - 1, number = displayed.shows_numbers ? number_width : 0;
    if (shown.edited_line && (shown.edits_prompt ? is_prompt : line == displayed.current_line))
        return {shown_linedit_text(shown.edited_line), is_prompt ? 0 : std::max(number - shown.edited_line->first, 0)};
    if (is_prompt) return {text};
    return {row_text(shown, displayed, line), number};
}

text_place place_of_cell(const text_window &shown, const text_cell &cell) {
    const text_document &document = *get_document(shown.document);
    const int line = document.first_line + cell.row - 1, last_line = document.lines.count() - 1;
    if (cell.row > shown.rows || line > last_line) return {last_line, longest_line};
    return {line, std::clamp(cell.column - first_column(shown, document, line), 0, longest_line)};
}

text_place place_of_cursor(const text_window &shown) {
    const text_document &document = *get_document(shown.document);
    const int number = document.shows_numbers ? number_width : 0;
    return {document.current_line, std::max(shown.edited_line->cursor - number, 0)};
}

text_place txttool_find_row_col(const text_window &shown, const vector point) {
    const text_document &document = *get_document(shown.document);
    const int row = static_cast<int>((window_height(shown) - point[1]) / (text_row::pitch * shown.line_height));
    const int line = document.first_line + row;
    if (point[1] >= window_height(shown) || row >= shown.rows || line >= document.lines.count()) return {};
    const std::wstring text = txttool_get_shown_row(shown.document, row + 1).text;
    return place_of_cell(shown, {row + 1, letter_at(text, std::max(point[0], 0.0), letter_width{shown.window})});
}

void txttool_find_x_y(const text_window &shown, const text_place &place, vector point) {
    place_of_row(shown, place.line, point);
    const text_document &document = *get_document(shown.document);
    const std::wstring text = txttool_get_shown_row(shown.document, place.line - document.first_line + 1).text;
    const int column = std::max(place.column + first_column(shown, document, place.line), 0);
    point[0] = place_of_letter(text, column, letter_width{shown.window});
}

void place_of_row(const text_window &shown, int line, vector point) {
    const text_document &document = *get_document(shown.document);
    constexpr int above_window = -1;
    find_row(shown, shows_line(shown, document, line) ? line - document.first_line + 1 : above_window, point);
}
void place_of_prompt(const text_window &shown, vector point) {
    find_row(shown, shown.rows + rows_below, point);
}
