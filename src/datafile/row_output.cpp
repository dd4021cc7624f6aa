#include "datafile/row_output.h"

#include "datafile/line_output.h"

#include <charconv>
#include <cstring>
#include <utility>

// The length counts two characters for the level, whatever it takes.
row_output::row_output(ugc_file *output, int level, std::string_view name)
    : file(output), line_start(file->compact ? "$" : std::to_string(level) + " "),
      line_length(file->compact ? 3 : name.size() + 3) {
    ugc_append_text(file, line_start);
    if (file->compact) return;
    ugc_append_text(file, name);
    ugc_append_text(file, " ");
}

bool breaks_row(std::string_view value) {
    return value == "," || value == "\n" || value == "\r";
}

void row_output::add(std::string_view next) {
    if (count > 0 && next == std::string_view(value, value_length)) {
        count++;
        return;
    }
    if (count > 0) put_run(false);
    std::memcpy(value, next.data(), next.size());
    value_length = next.size();
    count = 1;
}

void row_output::finish() {
    put_run(true);
    ugc_append_text(file, "\n");
}

// An empty value, which is the character 0, can't end a row by itself: a comma at the end says that the row goes on.
void row_output::put_run(bool is_last) {
    char piece[ugc_number_room + 16] = ",", *end = piece + 1;
    if (count > 1 || (is_last && value_length == 0)) {
        end = std::to_chars(end, piece + sizeof piece, count).ptr;
        *end++ = '*';
    }
    std::memcpy(end, value, value_length);
    const std::string_view text(piece + 1, end + value_length);

    line_length += text.size() + 1;
    if (std::exchange(is_first, false)) return ugc_append_text(file, text);
    if (line_length <= 77) return ugc_append_text(file, {piece, text.size() + 1});
    ugc_append_text(file, ",\n");
    ugc_append_text(file, line_start);
    ugc_append_text(file, text);
    line_length = text.size() + 2;
}
