#include "graphics/text/documents/editor.h"

#include "base/formatter.h"
#include "base/system_info.h"
#include "files/messages/keyed_format.h"
#include "graphics/messages.h"
#include "graphics/text/answers/keys.h"
#include "graphics/text/answers/line_editor.h"
#include "graphics/text/documents/files.h"
#include "graphics/text/documents/selection.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cwchar>
#include <utility>

namespace {

void refuse() {
    if (bell_able()) ring_terminal_bell(1);
}

// The line editor at work in a window, which draws it again when it has been covered.
class shown_line_editor {
public:
    shown_line_editor(text_window &owner, linedit_data *editor, bool is_prompt) : shown(owner) {
        shown.edited_line = editor;
        shown.edits_prompt = is_prompt;
    }
    ~shown_line_editor() { shown.edited_line = nullptr; }
    shown_line_editor(const shown_line_editor &) = delete;

private:
    text_window &shown;
};

// The window's pick function and the document's prompt, which come back at the end, unless both have gone.
class editing_window {
public:
    editing_window(const text_window &shown, text_document &document)
        : window(shown.window), id(shown.document), pick(shown.window->drawing->immediate_pick) {
        std::wcscpy(prompt, document.prompt);
        smsg_put_buffer(document.prompt, std::size(document.prompt),
                        "ESC:Quit; F1:Exit; F2:ToggleInput F5:Line#; F6:DelLine; F7:Cut; F9:Search");
        set_win_immediate_pick_func(window->drawing, select_in_text);
    }
    ~editing_window() {
        txttool_disp_prompt(id, prompt);
        if (!is_window_valid(window)) return;
        set_win_immediate_pick_func(window->drawing, pick);
        txttool_refresh(window);
    }
    editing_window(const editing_window &) = delete;

private:
    kov_window *window;
    int id;
    decltype(graph_window::immediate_pick) pick;
    text_line prompt;
};

class document_editor {
public:
    document_editor(int number, text_window &window, std::span<const edit_callback> asked)
        : id(number), document(*get_document(number)), shown(window), callbacks(asked) {}
    int run();

private:
    struct key_binding {
        int key;
        void (document_editor::*run)();
    };
    static const key_binding bindings[];

    int edit_line();
    void handle(int key);
    bool unmark();
    void show_current_line(int line_before);

    bool is_open() const { return get_document(id) == &document && window_of_document(id) == &shown; }
    bool may(edit_step step);
    bool store_line(edit_step step);
    void go_to(int line);
    void show_all() { txttool_display(id, document.first_line, text_view::first); }

    void abandon();
    void finish();
    void toggle_typing();
    void toggle_numbers();
    void delete_line();
    void cut();
    void insert_copied();
    void search();
    void delete_character();
    void next_line();
    void up() { leave_line(document.current_line - 1); }
    void down() { leave_line(document.current_line + 1); }
    void page_up() { leave_line(document.current_line - shown.rows); }
    void page_down();
    void leave_line(int line);
    void go_to_click();
    void keep_range() {}

    std::wstring ask_search_text();

    int id;
    text_document &document;
    text_window &shown;
    std::span<const edit_callback> callbacks;
    std::wstring line; // the current one as the user has it
    int column = 0;
    bool types = false;
    std::wstring wanted; // what was searched for last
    bool goes_on = true;
    int result = edit_finished;
};

const document_editor::key_binding document_editor::bindings[] = {
    {key_code::escape, &document_editor::abandon},
    {key_code::f1, &document_editor::finish},
    {key_code::window_closed, &document_editor::finish},
    {key_code::f2, &document_editor::toggle_typing},
    {key_code::f5, &document_editor::toggle_numbers},
    {key_code::f6, &document_editor::delete_line},
    {key_code::f7, &document_editor::cut},
    {key_code::f8, &document_editor::insert_copied},
    {key_code::f9, &document_editor::search},
    {key_code::del, &document_editor::delete_character},
    {key_code::backspace, &document_editor::delete_character},
    {key_code::enter, &document_editor::next_line},
    {'\n', &document_editor::next_line},
    {key_code::up, &document_editor::up},
    {key_code::down, &document_editor::down},
    {key_code::page_up, &document_editor::page_up},
    {key_code::page_down, &document_editor::page_down},
    {selection_key::click, &document_editor::go_to_click},
    {selection_key::range, &document_editor::keep_range},
};

int document_editor::run() {
    go_to(document.current_line);
    show_all();
    while (goes_on) {
        const int line_before = document.current_line;
        const int key = edit_line();
        if (!is_open()) return edit_abandoned;
        handle(key);
        if (goes_on) show_current_line(line_before);
    }
    return result;
}

// The user changes the line, or only moves in it, until another key comes.
int document_editor::edit_line() {
    wchar_t number[20] = L"";
    if (document.shows_numbers) kov_wsprintf(number, "%6d  ", document.current_line + 1);
    const int number_length = static_cast<int>(std::wcslen(number));
    const std::wstring fixed = number + (types ? L"" : line);
    vector place;
    place_of_row(shown, document.current_line, place);
    const int room = types ? std::min(shown.columns, longest_line) + 1 : 0;
    const auto editor = setup_linedit_data(shown.window, place, fixed.c_str(), types ? line.c_str() : nullptr, room,
                                           number_length + column, 1);
    const shown_line_editor is_shown(shown, editor.get(), false);
    editor->before_typing = [&] {
        if (unmark()) refresh_linedit_line(editor.get());
    };

    int end_keys[std::size(bindings)];
    std::ranges::transform(bindings, end_keys, &key_binding::key);
    for (;;) {
        const int key = linedit_string(editor.get(), end_keys, 1);
        column = std::max(editor->cursor - number_length, 0);
        if (types) line = linedit_return_string(editor.get());
        if (key != selection_key::range || !is_open()) return key;
        handle(key);
        if (!is_open()) return key;
        txttool_refresh_editline(id);
    }
}

void document_editor::handle(int key) {
    const bool is_selection = key == selection_key::click || key == selection_key::range;
    if (is_selection && get_input_mode() == input_modes::trail) unmark(); // as the press did
    // The mouse selects in what is seen, so the document gets that first.
    if (is_selection && !(store_line(edit_step::store_line) && record_selection(document, key))) return;
    const auto binding = std::ranges::find(bindings, key, &key_binding::key);
    if (binding != std::end(bindings))
        (this->*binding->run)();
    else
        kov_printf("Unknown Key not processed: %d\n", key);
    if (!is_selection) unmark();
}

// Says whether anything was marked.
bool document_editor::unmark() {
    const text_place start = std::exchange(get_text_selection().start, {});
    const text_place end = std::exchange(get_text_selection().end, {});
    if (start == end) return false;
    for (int marked = start.line; marked <= end.line; marked++)
        txttool_display_line(id, marked);
    return true;
}

void document_editor::show_current_line(int line_before) {
    const int current = document.current_line;
    if (current == line_before) return;
    if (current < document.first_line) {
        txttool_display(id, current, text_view::first);
    } else if (current >= document.first_line + shown.rows) {
        txttool_display(id, current, text_view::last);
    } else {
        txttool_display_line(id, line_before);
        txttool_display_line(id, current);
    }
}

// The application may also close what is edited.
bool document_editor::may(edit_step step) {
    const auto callback = std::ranges::find(callbacks, step, &edit_callback::step);
    const bool agrees = callback == callbacks.end() || callback->function(id, line.c_str(), callback->data);
    if (!is_open())
        abandon();
    else if (!agrees)
        refuse();
    return goes_on && agrees;
}

// Puts what the user has typed into the document.
bool document_editor::store_line(edit_step step) {
    if (!types) return true;
    if (!may(step)) return false;
    if (document.lines.count() > 0)
        txttool_replace_line(id, line.c_str());
    else if (!line.empty())
        txttool_append_line(id, line.c_str());
    return true;
}

void document_editor::go_to(int target) {
    txttool_set_current_line(id, target);
    text_line text = L"";
    txttool_get_line(id, document.current_line, text);
    line = text;
    column = std::min(column, static_cast<int>(line.size()));
}

void document_editor::abandon() {
    types = goes_on = false;
    result = edit_abandoned;
}

void document_editor::finish() {
    if (store_line(edit_step::store_line)) goes_on = false;
}

void document_editor::toggle_typing() {
    if (types ? store_line(edit_step::store_line) : may(edit_step::begin_typing)) types = !types;
}

void document_editor::toggle_numbers() {
    if (!store_line(edit_step::store_line)) return;
    document.shows_numbers = !document.shows_numbers;
    show_all();
}

void document_editor::delete_line() {
    if (!may(edit_step::delete_line)) return;
    txttool_delete_line(id);
    go_to(document.current_line);
    show_all();
}

void document_editor::cut() {
    const auto [start, end, copied] = get_text_selection();
    const auto has_typed_since = [this] { return types && line != document.lines[document.current_line].text; };
    if (start == end || has_typed_since()) return refuse();
    if (!may(edit_step::cut)) return;
    const std::wstring rest =
        std::wstring(document.lines[start.line].text, start.column) + (document.lines[end.line].text + end.column);
    if (rest.size() > longest_line) return refuse();
    document.current_line = start.line;
    txttool_replace_line(id, rest.c_str());
    for (int removed = start.line; removed < end.line; removed++)
        document.lines.remove(start.line + 1);
    column = start.column;
    go_to(start.line);
    show_all();
}

void document_editor::insert_copied() {
    if (!store_line(edit_step::store_line)) return;
    int place = document.current_line;
    for (const std::wstring &copied : get_text_selection().copied)
        document.lines.insert(std::min(++place, document.lines.count()), copied);
    show_all();
}

void document_editor::delete_character() {
    if (!types || column == 0) return refuse();
    if (may(edit_step::delete_character)) line.erase(--column, 1);
}

void document_editor::next_line() {
    if (types) {
        const std::wstring rest = line.substr(column);
        line.resize(column);
        if (!store_line(edit_step::store_line)) {
            line += rest;
            return;
        }
        if (document.lines.count() == 0) txttool_append_line(id, L"");
        txttool_insert_after_line(id, rest.c_str());
        column = 0;
    }
    go_to(document.current_line + 1);
    if (types) show_all();
}

void document_editor::leave_line(int target) {
    if (store_line(edit_step::leave_line)) go_to(target);
}

void document_editor::page_down() {
    if (!store_line(edit_step::leave_line)) return;
    go_to(document.first_line + shown.rows);
    txttool_display(id, document.current_line, text_view::first);
}

void document_editor::go_to_click() {
    column = get_text_selection().start.column;
    go_to(get_text_selection().start.line);
}

// Empty when the user has escaped.
std::wstring document_editor::ask_search_text() {
    text_line question = L"";
    smsg_put_buffer(question, std::size(question), "Enter Search String:");
    txttool_display_line(id, document.current_line); // no longer as the one that is edited
    show_prompt(shown, L"");
    vector place;
    place_of_prompt(shown, place);
    const auto editor = setup_linedit_data(shown.window, place, question, L"", shown.columns,
                                           static_cast<int>(std::wcslen(question)), 1);
    const shown_line_editor is_shown(shown, editor.get(), true);
    constexpr int end_keys[] = {key_code::enter, key_code::escape, key_code::f9};
    const int key = linedit_string(editor.get(), end_keys, 1);
    if (key == key_code::escape || !is_open()) return L"";
    const std::wstring typed = linedit_return_string(editor.get());
    return typed.empty() && key == key_code::f9 ? wanted : typed;
}

void document_editor::search() {
    if (!store_line(edit_step::store_line)) return;
    wanted = ask_search_text();
    if (!is_open()) return abandon();
    if (wanted.empty()) return show_all();

    // Behind the cursor in the current line, anywhere in those that follow.
    struct search_state {
        const std::wstring &wanted;
        int first_line;
        std::size_t from, found;
    } state = {wanted, document.current_line, static_cast<std::size_t>(column) + 1, 0};
    const auto visit = [](const wchar_t *text, int number, void *data) -> int {
        search_state &search = *static_cast<search_state *>(data);
        search.found = std::wstring_view(text).find(search.wanted, number == search.first_line ? search.from : 0);
        return search.found == std::wstring_view::npos;
    };
    if (txttool_scan(id, document.lines.count(), visit, &state, 0, text_view::unchanged)) {
        document.current_line = state.first_line;
        show_all();
        text_line message = L"";
        smsg_put_buffer(message, std::size(message), "Not Found.");
        return show_prompt(shown, message);
    }
    column = static_cast<int>(state.found);
    go_to(document.current_line);
    txttool_display(id, document.current_line, text_view::middle);
}

} // namespace

int txttool_edit(int document, std::span<const edit_callback> callbacks) {
    text_window *const shown = window_of_document(document);
    if (!shown) return edit_abandoned;
    const editing_window editing(*shown, *get_document(document));
    return document_editor(document, *shown, callbacks).run();
}

namespace {

// A document with a window of its own: both go, however the edit ends.
class edited_file {
public:
    explicit edited_file(const wchar_t *file) : document(txttool_file_open(file, 0)) {}
    ~edited_file() {
        if (window && is_window_valid(window)) txttool_win_delete(window);
        txttool_close(document);
    }
    edited_file(const edited_file &) = delete;

    bool open_window() {
        window = txttool_win_create(10, 80, 0.2, 0.8, 1, nullptr, 1);
        if (!window || !txttool_attach_window(document, window)) return false;
        find_text_window(window)->close = [](text_window &) { return 1; }; // which finishes the edit
        txttool_disp_number(document, 1);
        txttool_disp_cursor(document, 0);
        txttool_display(document, 0, text_view::first);
        return true;
    }

    const int document;

private:
    kov_window *window = nullptr;
};

} // namespace

int koveditor(const wchar_t *file, const wchar_t *save_name, std::span<const edit_callback> callbacks) {
    edited_file edited(file);
    if (edited.document < 0) return 0;
    if (!get_document(edited.document)->is_whole) {
        msg_put("%0w has lines that are too long to be edited.", file);
        return 0;
    }
    if (!edited.open_window()) return 0;
    while (txttool_edit(edited.document, callbacks) == edit_finished) {
        if (txttool_save(edited.document, save_name, 0)) break;
        msg_put("%0w was not saved.", save_name);
    }
    return 1;
}
