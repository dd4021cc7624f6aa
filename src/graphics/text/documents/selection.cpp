#include "graphics/text/documents/selection.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/marked_text.h"
#include "graphics/messages.h"
#include "graphics/text/answers/line_editor.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstring>
#include <cwchar>

static text_selection selection;
static text_place pressed_at;

text_selection &get_text_selection() {
    return selection;
}

bool is_marked(const text_window &shown) {
    return shown.edited_line && !shown.edits_prompt && selection.start < selection.end;
}

static std::vector<std::wstring> copy_lines(const document_lines &lines, const text_place &start,
                                            const text_place &end) {
    std::vector<std::wstring> copied;
    for (int line = start.line; line <= end.line; line++)
        copied.push_back(lines[line].text);
    copied.back().resize(end.column);
    copied.front().erase(0, start.column);
    return copied;
}

int select_in_text(graph_window *window, const double *point, int button, int pressed) {
    const text_window *const shown = find_text_window(window);
    if (!shown || !shown->edited_line) return 0;
    if (pressed && button == pick_code::middle && shown->edited_line->max_length == 0) ring_terminal_bell(1);
    const text_place place = txttool_find_row_col(*shown, point);
    if (pressed) {
        if (button != pick_code::left) return 0;
        pressed_at = place;
        if (place.line < 0) txttool_unmark(shown->document);
        selection.start = selection.end = place;
    } else if (button == pick_code::released_left && pressed_at.line >= 0 && place.line >= 0) {
        selection.start = std::min(pressed_at, place);
        selection.end = std::max(pressed_at, place);
    }
    return 0; // the press goes on to whoever waits for a key
}

void txttool_mark(int document, const text_cell &from, const text_cell &to) {
    const text_window *const shown = window_of_document(document);
    if (!shown || !shown->edited_line || pressed_at.line < 0) return;
    selection.start = place_of_cell(*shown, from);
    selection.end = place_of_cell(*shown, to);
}

const wchar_t *select_from_txttool_window(window_ref *window) {
    static constexpr wchar_t click[] = {selection_key::click, 0}, range[] = {selection_key::range, 0};
    if (txttool_id_from_window(window) < 0 || selection.start.line < 0) return nullptr;
    return selection.start == selection.end ? click : range;
}

// In the trail: where the selection starts and ends, then the document's first line on the screen and its current one.
// For a range there is a seventh number, of the copied lines that follow.

static bool is_place(const text_document &document, const text_place &place) {
    return place.line >= 0 && place.line < document.lines.count() && place.column >= 0 &&
           place.column <= static_cast<int>(std::wcslen(document.lines[place.line].text));
}

static bool read_selection(text_document &document, bool is_range) {
    narrow_trail_line line;
    int first_line = 0, current_line = 0, copied = 0;
    selection.copied.resize(is_range ? 0 : selection.copied.size());
    const int found = trl_get(line)
                          ? kov_sscanf(line, "%d %d %d %d %d %d %d", &selection.start.line, &selection.start.column,
                                       &selection.end.line, &selection.end.column, &first_line, &current_line, &copied)
                          : 0;
    if (found != (is_range ? 7 : 6) || !is_place(document, selection.start) || !is_place(document, selection.end))
        return false;
    document.first_line = std::clamp(first_line, 0, document.lines.count() - 1);
    for (text_line text; copied > 0 && trl_get_text(text, std::size(text)); copied--)
        selection.copied.push_back(text);
    return copied == 0 && selection.start <= selection.end;
}

static void write_selection(const text_document &document, bool is_range) {
    char line[100];
    kov_sprintf(line, "%d %d %d %d %d %d", selection.start.line, selection.start.column, selection.end.line,
                selection.end.column, document.first_line, document.current_line);
    if (!is_range) return trl_put((std::string(line) + "\n").c_str());
    trl_put((std::string(line) + " " + std::to_string(selection.copied.size()) + "\n").c_str());
    for (const std::wstring &text : selection.copied)
        trl_put_text(text.c_str());
}

// The trail has no line for it, but a click on the cursor does nothing else.
void txttool_unmark(int document) {
    const text_window *const shown = window_of_document(document);
    if (!shown || !is_marked(*shown) || get_input_mode() == input_modes::trail) return;
    selection.start = selection.end = place_of_cursor(*shown);
    trl_put((std::to_string(selection_key::click) + "\n").c_str());
    write_selection(*get_document(document), false);
    selection.start = selection.end = {};
}

// What was picked with the mouse may lie behind the ends of lines.
static bool take_picked_selection(const text_document &document) {
    for (text_place *place : {&selection.start, &selection.end}) {
        if (place->line < 0 || place->line >= document.lines.count()) return false;
        const int length = static_cast<int>(std::wcslen(document.lines[place->line].text));
        place->column = std::min(place->column, length);
    }
    if (selection.start < selection.end) selection.copied = copy_lines(document.lines, selection.start, selection.end);
    return true;
}

bool record_selection(text_document &document, int key) {
    const bool is_range = key == selection_key::range, replays = get_input_mode() == input_modes::trail;
    if (!(replays ? read_selection(document, is_range) : take_picked_selection(document))) {
        selection.start = selection.end = {};
        if (replays) trail_error(get_run_mode());
        return false;
    }
    write_selection(document, is_range);
    return true;
}

static constexpr char picked_line[] = "@ txttool sel";

static bool trail_has_picked_line() {
    narrow_trail_line line;
    return get_input_mode() == input_modes::trail && trl_look(line) && std::string_view(line).starts_with(picked_line);
}

static bool pick_place(const text_window &shown, text_place &place) {
    const entered_window text(shown.window); // otherwise a text takes no picks
    vector point;
    if (!kovmenu_get_pick(point, nullptr, pick_code::left)) return false;
    const bool is_inside = drawing_window(get_viewing_window()) == drawing_window(shown.window);
    place = is_inside ? txttool_find_row_col(shown, point) : text_place{};
    return true;
}

static bool take_picked_line(const text_document &document, text_place &place) {
    narrow_trail_line recorded;
    trl_get(recorded);
    return kov_sscanf(recorded + std::strlen(picked_line), "%d %d", &place.line, &place.column) == 2 &&
           is_place(document, place);
}

int select_txt_tool_line(int document, int *line) {
    const text_window *const shown = window_of_document(document);
    if (!shown) return -1;
    if (get_multiple_windows()) pop_window(shown->window, 0);
    text_place place;
    while (place.line < 0 && !trail_has_picked_line())
        if (!pick_place(*shown, place)) return '@';
    const bool replays = get_input_mode() == input_modes::trail;
    if (replays && !(trail_has_picked_line() && take_picked_line(*get_document(document), place))) return 2;
    trl_put(kov_sprintf(nullptr, "%s %d %d\n", picked_line, place.line, place.column));
    *line = place.line;
    return 0;
}
