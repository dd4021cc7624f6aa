// Letters with accents in PostScript text. They are written as codes, "\351", and the file says in a vector of names
// which glyph each code stands for.
#pragma once
#include <string_view>
#include <vector>

class diacritic_encoding {
public:
    // Looks for the vector and reads it. To be called with the lines of the file that show no text, and with all of
    // them while the vector is open. One that never ends takes the rest of the file.
    void take_line(std::string_view line);
    bool begins_in(std::string_view line) const;
    bool is_open() const { return state == in_vector; }

    // The character of a code. Without a vector, it is the code itself.
    wchar_t TranslateWchar(unsigned code) const;

private:
    void add_names(std::string_view line);

    std::vector<wchar_t> characters; // by their codes
    enum { before_vector, in_vector, behind_vector } state = before_vector;
};
