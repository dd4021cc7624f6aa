// Documents: lists of lines that text windows show. tools.h has the calls that other rooms make, and says what the
// numbers of documents, lines and rows are. What is refused (a document that isn't open, a line that isn't there)
// changes nothing and answers 0, unless a comment says otherwise.
#pragma once
#include "graphics/tools.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

constexpr int longest_line = std::extent_v<text_line> - 1;

struct document_line {
    text_line text; // with its tabs, which are only drawn as blanks
    int color;      // -1 for that of the window
};

// The lines stand in blocks, so that a change in the middle of a long text moves only a few of them.
class document_lines {
public:
    int count() const;
    document_line &operator[](int line);
    const document_line &operator[](int line) const;

    document_line &append(std::wstring_view text); // what is too long is cut, as in the next one
    void insert(int line, std::wstring_view text); // in front of this line, or at the end
    void insert(int line, const document_line &copied);
    void remove(int line);

private:
    struct block {
        static constexpr int room = 404, appended = 364; // what appending leaves free is for insertions

        int first, count;
        document_line lines[room];
    };
    std::size_t block_of(int line) const;
    block &add_block(std::size_t place, int first);
    void count_on(std::size_t place, int change);
    document_line &make_room(int line);

    std::vector<std::unique_ptr<block>> blocks; // none of them is empty
};

struct text_document {
    document_lines lines;
    bool shows_numbers = false, shows_highlight = true;
    int first_line = 0; // that its window shows
    int current_line = 0;
    int highlighted_line = 0, drawn_highlight = 0;
    text_line prompt = L"";
    std::string file;     // from which it was read
    bool is_whole = true; // all of the file is in the document
};
text_document *get_document(int document); // null when it isn't open
int new_document();                        // -1 when there are six already
void free_document(int document);

// Before or behind the current line, and in its place.
int txttool_insert_line(int document, const wchar_t *text);
int txttool_insert_after_line(int document, const wchar_t *text);
int txttool_replace_line(int document, const wchar_t *text);

// Copy or move lines behind another one, -1 for the beginning. -1 when there are no such lines, or when they would move
// into themselves.
int txttool_copy_block(int document, int first, int last, int to);
int txttool_move_block(int document, int first, int last, int to);

// The current and the highlighted line are always some line of the document: setting them takes the nearest one. The
// current one is stored, the other numbers are answered, -1 without a document.
int txttool_get_current_line(int document, int *line);
int txttool_set_hlighted_line(int document, int line);
int txttool_get_hlighted_line(int document);
int txttool_get_first_screen_line(int document);
int txttool_get_num_of_lines(int document);

int txttool_get_line(int document, int line, text_line &out);
int txttool_set_txt_color(int document, int line, int color);
