#include "datafile/row_input.h"

#include "datafile/line_input.h"

#include <cstring>

// The line that begins a row has the name in front, unless the file is compact.
bool row_input::begin_line() {
    rest = ugc_take_line(file, level);
    if (!rest) return false;
    const bool has_name = !is_continued && *file->taken_line != '$' && std::strchr(rest, ' ');
    if (has_name) rest = value_of_line(rest);
    return true;
}

row_value row_input::next() {
    if (!rest && !begin_line()) return {};
    row_value value = {rest};
    char *comma = std::strchr(rest, ',');
    if (comma) *comma = '\0';
    is_continued = comma && comma[1] == '\0';
    rest = comma && !is_continued ? comma + 1 : nullptr;
    if (!has_runs) return value;

    const char *star;
    const int count = leading_number(value.text, &star);
    if (*star != '*' || star == value.text) return value;
    if (count < 1) {
        set_ugc_file_read_status(ugc_damaged);
        return {};
    }
    return {value.text + (star + 1 - value.text), count};
}
