// The text of a volume's PostScript file. Each line of it shows a string at a place, "(Hello world) 72 700 T"; strings
// at the same height of a page are joined, since words are often shown piece by piece. Markers tell where pages begin.
#pragma once
#include "browser/search/diacritics.h"
#include "browser/search/file_lines.h"
#include "browser/text/plain_text.h"

#include <functional>
#include <string>

// Nearly all text is ASCII. As long as it is, it stays as narrow as it came, which halves the time of a search.
struct shown_text {
    std::string ascii;
    std::wstring wide; // instead, when there is another character

    void append(const shown_text &more);
    std::size_t size() const { return ascii.size() + wide.size(); }
    std::wstring characters(std::size_t first = 0, std::size_t count = std::string::npos) const;
};

struct ps_line {
    shown_text text;
    int page = 0;        // counted from 0; what stands before the first page belongs to it
    double x = 0, y = 0; // of its first string, in PostScript units; 0 when the file doesn't tell
};

class ps_text {
public:
    // When there is a wanted text, lines without it may be left out, which takes a fraction of the time. go_on is asked
    // from time to time, and ends the file by answering false.
    explicit ps_text(const char *path, plain_text wanted = {}, std::function<bool()> go_on = {});
    bool read(ps_line &line); // false at the end of the file

private:
    struct shown_string;

    bool read_string(ps_line &line);
    bool next_string(shown_string &string);
    bool pass_unwanted(shown_string &string);
    void find_wanted();
    void pagecheck(std::string_view line);
    static bool take_string(std::string_view line, shown_string &string);
    void take_text(const shown_string &string, shown_text &text) const;
    void translate_codes(std::wstring &text) const;

    file_lines lines;
    diacritic_encoding encoding;
    bool has_short_markers; // in files that hold text alone
    int page;
    ps_line ahead; // the string behind the line that was read last
    bool is_ahead;

    plain_text wanted;
    std::size_t wanted_place = 0; // in the file: where the wanted text comes next, or how far there is none
    double last_height = 0;       // of the string that was read last
    bool is_behind_gap = false;   // strings were passed over in front of it
};
