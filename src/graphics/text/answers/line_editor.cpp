#include "graphics/text/answers/line_editor.h"

#include "base/scanner.h"
#include "base/system_info.h"
#include "files/messages/colour_escapes.h"
#include "geometry/entity.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/stroke_text.h"
#include "graphics/text/answers/keys.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/text/messages/window.h"
#include "graphics/trail.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <optional>

namespace {

constexpr int input_color = 1, background_color = 3;
constexpr double text_lift = 0.1;  // of the text above the lower edge of its line
constexpr double part_used = 0.95; // of the window's width
constexpr double stroke_height = -10;

// The line that is edited in the place of the current message.
class answered_question : public open_question {
public:
    explicit answered_question(const linedit_data &edited) : editor(edited), before(set_open_question(this)) {}
    ~answered_question() { set_open_question(before); }
    answered_question(const answered_question &) = delete;

    void draw() const override { refresh_linedit_line(&editor); }
    std::wstring shown_text() const override { return shown_linedit_text(&editor); }

private:
    const linedit_data &editor;
    const open_question *before;
};

int cell_count(const linedit_data &editor) {
    return static_cast<int>(editor.cells.size());
}

std::wstring shown_text(const linedit_data &editor, int from, int to) {
    std::wstring text;
    for (int i = from; i < to; i++) {
        const linedit_data::cell &cell = editor.cells[i];
        if (!editor.echoes && i >= editor.prompt_length)
            text += L'*';
        else
            text += cell.character;
    }
    text = show_control_characters(text);
    get_rid_of_special_characters(text.data());
    return text;
}

// Texts that are drawn with strokes hold 80 characters.
template <class Use> void for_each_stroke_text(const std::wstring &characters, Use use) {
    for (std::size_t i = 0; i < characters.size(); i += text_longest) {
        text record;
        init_text_(nullptr, ent_text, 1, characters.substr(i, text_longest).c_str(), 0, nullptr, 0, &record, nullptr,
                   -1);
        record.height = stroke_height;
        use(record);
    }
}

double width_of(const linedit_data &editor, const std::wstring &characters) {
    if (characters.empty()) return 0;
    double width = 0, height;
    if (!editor.draws_strokes) {
        get_text_outline(editor.window, characters.c_str(), &width, &height);
        return width;
    }
    for_each_stroke_text(characters, [&](text &record) {
        double length = 0;
        get_text_entity_params(&record, nullptr, nullptr, nullptr, &length);
        width += length;
    });
    return width;
}

void write(const linedit_data &editor, vector place, const std::wstring &characters) {
    if (!editor.draws_strokes) return horwchar_(editor.window, place, characters.c_str(), editor.height);
    for_each_stroke_text(characters, [&](text &record) {
        std::copy_n(place, 3, record.position);
        stroke_text_entity(&record, text_drawing::normal);
        double length = 0;
        get_text_entity_params(&record, nullptr, nullptr, nullptr, &length);
        place[0] += length;
    });
}

double place_of(const linedit_data &editor, int cell) {
    return editor.start[0] + width_of(editor, shown_text(editor, editor.first, cell));
}

// The cells from `first` on that fit the line.
int end_of_shown(const linedit_data &editor) {
    int fits = editor.first, too_many = cell_count(editor) + 1;
    while (fits + 1 < too_many) {
        const int middle = (fits + too_many) / 2;
        (width_of(editor, shown_text(editor, editor.first, middle)) < editor.width ? fits : too_many) = middle;
    }
    return fits;
}

// The line scrolls no further than it must for the cursor to be seen, which also stands behind the last cell.
void show_cursor_cell(linedit_data &editor) {
    editor.first = std::min(editor.first, editor.cursor);
    editor.end = end_of_shown(editor);
    while (editor.first < editor.cursor &&
           (editor.cursor > editor.end || (editor.cursor == editor.end && editor.end < cell_count(editor)))) {
        editor.first++;
        editor.end = end_of_shown(editor);
    }
}

struct strip { // of the line, between two places
    vector lower, upper;
};
strip strip_between(const linedit_data &editor, double from, double to) {
    const double bottom = editor.start[1] - text_lift;
    return {{from, bottom, 0}, {to, bottom + editor.height, 0}};
}

// Runs of equal colour from this cell to the end, in place of what was there, up to the edge of the window.
void draw_from(const linedit_data &editor, int from) {
    const text_writing writing(editor.window);
    vector place = {place_of(editor, from), editor.start[1], editor.start[2]};
    const double edge = editor.start[0] + editor.width / part_used;
    strip rest = strip_between(editor, place[0], std::max(edge, place[0]));
    rest.upper[1] += text_lift; // capitals with accents are higher than the cursor
    clear_block(editor.window, rest.lower, rest.upper);
    while (from < editor.end) {
        const int color = editor.cells[from].color;
        int to = from;
        while (to < editor.end && editor.cells[to].color == color)
            to++;
        const std::wstring run = shown_text(editor, from, to);
        set_text_color_(editor.window, color);
        write(editor, place, run);
        place[0] += width_of(editor, run);
        from = to;
    }
}

// The cursor covers one character: of a pair the second, behind the text a blank.
void draw_cursor_cell(const linedit_data &editor, int box_color) {
    if (editor.cursor < editor.first || editor.cursor > editor.end) return;
    const bool is_behind = editor.cursor == cell_count(editor);
    const std::wstring cell = is_behind ? L" " : shown_text(editor, editor.cursor, editor.cursor + 1);
    const std::wstring covered(1, cell.back());
    const double from = place_of(editor, editor.cursor) + width_of(editor, cell.substr(0, cell.size() - 1));
    const strip box = strip_between(editor, from, from + width_of(editor, covered));
    const text_writing writing(editor.window);
    draw_filled_box(editor.window, box.lower, box.upper, box_color);
    if (is_behind) return;
    vector place = {from, editor.start[1], editor.start[2]};
    set_text_color_(editor.window, editor.cells[editor.cursor].color);
    write(editor, place, covered);
}

int color_under_cursor(const linedit_data &editor) {
    return editor.cursor < cell_count(editor) ? editor.cells[editor.cursor].color : input_color;
}

// Moves the cursor after a change of the cells from `changed` on; a move alone changes none.
void finish_change(linedit_data &editor, int cursor, int changed) {
    const int first = editor.first, end = editor.end;
    editor.cursor = cursor;
    show_cursor_cell(editor);
    if (editor.first != first)
        changed = editor.first;
    else if (editor.end != end)
        changed = std::min({changed, end, editor.end});
    if (changed < cell_count(editor) || changed < end) draw_from(editor, std::clamp(changed, editor.first, editor.end));
    edtmsg_draw_cursor(&editor);
}

bool move_cursor(linedit_data &editor, int to) {
    if (to < 0 || to > cell_count(editor) || to == editor.cursor) return false;
    edtmsg_erase_cursor(&editor);
    finish_change(editor, to, cell_count(editor) + 1);
    return true;
}

bool process_arrow(linedit_data &editor, int key, bool to_the_end) {
    if (key == key_code::left) return move_cursor(editor, to_the_end ? 0 : editor.cursor - 1);
    if (key == key_code::right) return move_cursor(editor, to_the_end ? cell_count(editor) : editor.cursor + 1);
    return false;
}

bool delete_before_cursor(linedit_data &editor) {
    if (editor.cursor <= editor.prompt_length) return false;
    edtmsg_erase_cursor(&editor);
    const int deleted = editor.cursor - 1;
    editor.cells.erase(editor.cells.begin() + deleted);
    finish_change(editor, deleted, deleted);
    return true;
}

bool insert_at_cursor(linedit_data &editor, int key) {
    const int input_length = cell_count(editor) - editor.prompt_length;
    if (input_length >= editor.max_length - 1 || editor.cursor < editor.prompt_length) return false;
    if (editor.before_typing) editor.before_typing();
    edtmsg_erase_cursor(&editor);
    const int place = editor.cursor;
    editor.cells.insert(editor.cells.begin() + place, {letter_of_key(key), input_color});
    finish_change(editor, place + 1, place);
    return true;
}

bool process_key(linedit_data &editor, int key, int key_before) {
    if (key == key_code::del || key == key_code::backspace) return delete_before_cursor(editor);
    if (is_special_key(key) || key == key_code::escape) return true;
    if (is_arrow_key(key)) return process_arrow(editor, key, key_before == key_code::control_prefix);
    return is_text_key(key) && insert_at_cursor(editor, key);
}

int key_of_trail() {
    narrow_trail_line line;
    int key = 0;
    if (trl_get(line))
        kov_sscanf(line, "%d", &key);
    else
        process_eof();
    return key;
}

// Where nobody can type, the edit ends as if the user had escaped.
int next_key(std::span<const int> end_keys) {
    switch (get_input_mode()) {
    case input_modes::interactive:
    case input_modes::buffered:
        return get_one_graphic_char();
    case input_modes::trail:
        return key_of_trail();
    default:
        return std::ranges::count(end_keys, key_code::escape) ? key_code::escape : end_keys.front();
    }
}

void add_prompt(linedit_data &editor, const wchar_t *prompt, int *cursor) {
    int color = get_message_text_color();
    const int wanted = *cursor;
    for (const wchar_t *place = prompt; *place;) {
        if (is_color_escape_seq(place, &color, &place)) {
            if (place - prompt <= wanted) *cursor -= color_escape_length;
            continue;
        }
        editor.cells.push_back({*place++, color});
    }
    editor.prompt_length = cell_count(editor);
}

} // namespace

std::unique_ptr<linedit_data> setup_linedit_data(window_ref *window, const vector start, const wchar_t *prompt,
                                                 const wchar_t *input, int max_length, int cursor, int echo) {
    empty_keyboard_buffer();
    auto editor = std::make_unique<linedit_data>();
    editor->window = drawing_window(window);
    std::copy_n(start, 3, editor->start);
    editor->max_length = max_length;
    editor->echoes = echo;
    editor->draws_strokes = stroke_use(window);

    vector lower, upper;
    get_window_outline(window, lower, upper);
    editor->width = part_used * (upper[0] - lower[0]);
    double width;
    get_text_outline(window, L"W", &width, &editor->height);

    add_prompt(*editor, prompt, &cursor);
    if (input && max_length > 0)
        for (; *input; input++)
            editor->cells.push_back({*input, input_color});
    editor->cursor = std::clamp(cursor, 0, cell_count(*editor));
    show_cursor_cell(*editor);
    refresh_linedit_line(editor.get());
    return editor;
}

void refresh_linedit_line(const linedit_data *editor) {
    draw_from(*editor, editor->first);
    edtmsg_draw_cursor(editor);
}

std::wstring shown_linedit_text(const linedit_data *editor) {
    return shown_text(*editor, editor->first, editor->end);
}

void edtmsg_draw_cursor(const linedit_data *editor) {
    draw_cursor_cell(*editor, color_under_cursor(*editor) == 1 ? 0 : 1);
}
void edtmsg_erase_cursor(const linedit_data *editor) {
    draw_cursor_cell(*editor, background_color);
}

int graphics_gets_process_key(linedit_data *editor, int key, int key_before) {
    return process_key(*editor, key, key_before) ? 0 : key_refused;
}

int linedit_string(linedit_data *editor, std::span<const int> end_keys, int record) {
    for (int key, before = 0;; before = key) {
        key = next_key(end_keys);
        if (!is_window_valid(editor->window)) return key_code::window_closed;
        if (record) trl_put((std::to_string(key) + "\n").c_str());
        if (std::ranges::count(end_keys, key)) {
            edtmsg_erase_cursor(editor);
            return key;
        }
        const bool may_edit = editor->max_length > 0 || is_special_key(key) || is_arrow_key(key);
        if (key && (!may_edit || !process_key(*editor, key, before)) && bell_able()) ring_terminal_bell(1);
    }
}

std::wstring linedit_return_string(const linedit_data *editor) {
    std::wstring input;
    for (int i = editor->prompt_length; i < cell_count(*editor); i++)
        input += editor->cells[i].character;
    return input;
}

int graphics_edit_string(window_ref *window, const vector start, std::wstring &text, int max_length,
                         const wchar_t *prompt, int echo) {
    if (max_length > longest_edited_input) return 26;
    const without_item_help no_help;
    const entered_window entered(window);
    const text_writing writing(window);
    const switched_setting<get_graphics_busy, set_graphics_busy> busy(1);
    const int whole_length = static_cast<int>(std::wcslen(prompt) + text.size());
    const auto editor = setup_linedit_data(window, start, prompt, text.c_str(), max_length, whole_length, echo);
    std::optional<answered_question> question;
    if (editor->window && editor->window == drawing_window(get_message_window_ptr())) question.emplace(*editor);
    const int end_keys[] = {key_code::enter, key_code::escape};
    const int ended_by = linedit_string(editor.get(), {end_keys, get_escape_mode_enabled() ? 2u : 1u}, 0);
    if (ended_by == key_code::escape) return answer_escaped;
    text = linedit_return_string(editor.get());
    return 0;
}
