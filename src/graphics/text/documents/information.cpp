#include "graphics/text/documents/information.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/system_info.h"
#include "files/messages/keyed_format.h"
#include "graphics/messages.h"
#include "graphics/text/answers/keys.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/documents/files.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int most_windows = 4;

int waits = -1; // not decided yet
int pages_in_trails;

void show_from(text_window &shown, int line) {
    txttool_display(shown.document, std::max(line, 0), text_view::first);
}

int close(text_window &shown) {
    txttool_close(shown.document);
    return 1;
}

int close_by_frame(text_window &shown) {
    return shown.is_blocking || close(shown); // the call that waits gets a key
}

int next_key(int quit_key) {
    empty_keyboard_buffer();
    for (;;) {
        const int key = get_one_graphic_char();
        if (key == quit_key || key == 13 || key == ' ' || key == 'b' || key == 'q' || key == key_code::window_closed)
            return key;
    }
}

// 1, or -1 for the quit key.
int page(text_window &shown) {
    if (get_input_mode() == input_modes::trail && pages_in_trails != 1) return close(shown);
    const int quit_key = shown.quit_key;
    for (;;) {
        const int key = next_key(quit_key);
        if (type_process_char(shown, key)) return key == quit_key ? -1 : 1;
    }
}

void set_prompt(int document, const wchar_t *prompt) {
    wchar_t usual[256] = L"";
    if (!prompt)
        smsg_put_buffer(usual, std::size(usual), "Hit Return to continue ('q' to quit, 'b' for previous page):");
    txttool_disp_prompt(document, prompt ? prompt : usual);
}

text_window *make_window(int document, const text_display &display, int blocking) {
    kov_window *const window =
        txttool_win_create(display.rows, display.columns, display.x, display.y, 0, nullptr, blocking);
    if (!window) return nullptr;
    txttool_attach_window(document, window);
    text_window *const shown = find_text_window(window);
    shown->owns_document = true;
    shown->text_color = 0;
    shown->quit_key = display.quit_key ? display.quit_key : 'q';
    shown->close = close_by_frame;
    if (!blocking) shown->take_key = type_process_char;
    return shown;
}

// A document that is closed at the end, also after an error.
class temporary_document {
public:
    explicit temporary_document(int number) : document(number) {}
    ~temporary_document() { txttool_close(document); }
    temporary_document(const temporary_document &) = delete;

private:
    int document;
};

int show(int document, const text_display &display, int blocking) {
    if (document < 0) return 0;
    const bool too_many = !blocking && count_windows_with(type_process_char) >= most_windows;
    if (too_many) msg_put("Limit of 4 Information Windows reached.");
    text_window *const shown = too_many ? nullptr : make_window(document, display, blocking);
    if (!shown) {
        txttool_close(document);
        return 0;
    }
    const without_busy_clock no_clock;
    set_prompt(document, display.prompt);
    txttool_disp_number(document, 0);
    txttool_disp_cursor(document, 0);
    show_from(*shown, 0);
    if (!blocking) return 1;
    const temporary_document paged(document);
    return page(*shown);
}

} // namespace

int type_process_char(text_window &shown, int key) {
    if (key == shown.quit_key) return close(shown);
    const int first = txttool_get_first_screen_line(shown.document), count = txttool_get_num_of_lines(shown.document);
    const int step = key == 13 ? 1 : shown.rows;
    switch (key) {
    case 13:
    case ' ':
        if (first + step >= count) return close(shown);
        show_from(shown, first + step);
        return 0;
    case 'b':
        if (first > 0)
            show_from(shown, first - shown.rows);
        else if (bell_able())
            ring_terminal_bell(1);
        return 0;
    case 'q':
    case key_code::window_closed:
        return close(shown);
    default:
        return 0;
    }
}

static int show_file(const wchar_t *file, int version, const text_display &display, int blocking) {
    if (!get_graphics_type()) return 1;
    forget_deleted_windows();
    return show(txttool_file_open(file, version), display, blocking);
}

int typefile(const wchar_t *file) {
    return kov_typefile(file, -1);
}
int typefile_blocking(const wchar_t *file) {
    return show_file(file, -1, {}, 1);
}
int kov_typefile(const wchar_t *file, int version) {
    return kov_typefile_variable_size(file, version, {});
}
int kov_typefile_variable_size(const wchar_t *file, int version, const text_display &display) {
    return show_file(file, version, display, get_typefile_blocking());
}
int kov_typearray(const text_line *lines, int count, const text_display &display) {
    if (!get_graphics_type()) return 1;
    forget_deleted_windows();
    return show(txttool_array_open(lines, count), display, get_typefile_blocking());
}
int kov_typearr(const text_line *lines, int count) {
    return kov_typearray(lines, count, {});
}

int get_typefile_blocking() {
    if (get_input_mode() == input_modes::trail) return waits = 1;
    return waits = std::max(waits, 0);
}

int set_typefile_blocking(int on) {
    if (waits < 0) return std::exchange(waits, on != 0);
    if (!user_run_mode()) kov_printf("typefile_blocking_flag change ignored after initialization\n");
    return waits;
}

int set_sys_typefile_input(int on) {
    return std::exchange(pages_in_trails, on);
}
