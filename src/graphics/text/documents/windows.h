// The windows in which documents are shown: rows of text, below them an empty row and one for a prompt. There are at
// most six.
#pragma once
#include "graphics/marked_text.h"
#include "graphics/text/documents/lines.h"

struct linedit_data;

struct text_window {
    kov_window *window = nullptr; // null: this place is free
    int document = -1;
    bool owns_document = false; // which is closed with it
    int rows = 0, columns = 0;
    double line_height = 0, character_width = 0;
    bool is_blocking = false, is_closed = false;
    int text_color = 0; // of lines that have none of their own
    int quit_key = 'q'; // of windows in which the user pages

    // Of whoever has opened it; may be null. The first answers 1 when the window may be closed, the second, which gets
    // keys that nobody else waits for, when it has closed the window.
    int (*close)(text_window &shown) = nullptr;
    int (*take_key)(text_window &shown, int key) = nullptr;

    linedit_data *edited_line = nullptr; // while the document is edited: the current one,
    bool edits_prompt = false;           // or what is searched for, in the place of the prompt
};
text_window *find_text_window(window_ref *window); // null for other windows, as the next one
text_window *window_of_document(int document);
int count_windows_with(decltype(text_window::take_key) take_key);
void forget_deleted_windows(); // those that other rooms have deleted

// Moves what the window shows. Either the step is given, in rows towards the beginning, or the fraction of the way from
// the end to the beginning.
int scroll_txttool_window(graph_window *window, const int *step, const double *fraction);

int txttool_is_doc_line_vis(int document, int line);
int txttool_get_num_vis_lines(int document);

// Draw a line again, if it is to be seen, and the line that is edited with what is marked.
int txttool_display_line(int document, int line);
int txttool_refresh_editline(int document);

// Draws a text in the place of the document's prompt, until the window is drawn again.
void show_prompt(const text_window &shown, const wchar_t *text);

// Visits so many lines from the current one on, or backwards for a count below 0. Each becomes the current line, and
// may be highlighted and shown. 0 when a visit answers 0, which ends it.
int txttool_scan(int document, int count, int (*visit)(const wchar_t *text, int line, void *data), void *data,
                 int highlight, text_view view);

struct text_place {
    int line = -1, column = 0;

    auto operator<=>(const text_place &) const = default;
};

// Where a point of the window lies in its document; line is -1 outside the text. For a cell behind the last line, it is
// the end of the text.
text_place txttool_find_row_col(const text_window &shown, const vector point);
text_place place_of_cell(const text_window &shown, const text_cell &cell);
text_place place_of_cursor(const text_window &shown); // while a line of the document is edited

// Where texts begin: at a character, in a row with its number, and in that of the prompt. Lines that aren't shown are
// outside the window.
void txttool_find_x_y(const text_window &shown, const text_place &place, vector point);
void place_of_row(const text_window &shown, int line, vector point);
void place_of_prompt(const text_window &shown, vector point);

// Where the window of a document stands, for the next one that is made. 0, or 92 without such a window.
struct text_window_place {
    double width, height, x, y;
};
int txttool_get_posn_data(int document, text_window_place *place);
void txttool_set_posn_data(const text_window_place &place);
