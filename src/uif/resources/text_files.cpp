#include "uif/text_files.h"

#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "uif/resources/words.h"
#include "uif/warning.h"

#include <utility>

namespace {

int line_number; // of the innermost file

// A logical line while it grows, in the caller's buffer.
class growing_line {
public:
    growing_line(wchar_t *text, int limit) : buffer(text), room(limit) { *buffer = L'\0'; }

    // Reads a physical line to its end, however long it is. False at the end of the file.
    bool read(std::FILE *stream);

    bool is_cut() const { return cut; }
    bool goes_on() const { return characters > 1 && last == L'\\'; }
    void join_next();

private:
    wchar_t *const buffer;
    const int room;
    int length = 0;
    bool cut = false;
    std::size_t characters = 0; // of the last physical line, without its newline
    wchar_t last = 0;
};

bool growing_line::read(std::FILE *stream) {
    wchar_t overflow[256];
    characters = 0;
    last = 0;
    for (bool is_first = true;; is_first = false) {
        const bool fits = room - length > 1;
        wchar_t *const part = fits ? buffer + length : overflow;
        if (!codec_fgetws(stream, part, fits ? room - length : std::size(overflow))) return !is_first;
        int n = static_cast<int>(std::wcslen(part));
        const bool is_complete = n > 0 && part[n - 1] == L'\n';
        if (is_complete) part[--n] = L'\0';
        if (n > 0) last = part[n - 1];
        if (fits)
            length += n;
        else if (n > 0)
            cut = true;
        characters += n;
        if (is_complete) return true;
    }
}

void growing_line::join_next() {
    if (cut) return;
    if (!_uif_get_include_escape())
        length--;
    else if (room - length > 1)
        buffer[length++] = L'\n';
    buffer[length] = L'\0';
}

bool is_ignored(const wchar_t *line) {
    return *line == L'!' || blankstr(line);
}

} // namespace

int kovuif_get_line(std::FILE *stream, wchar_t *buffer, int limit) {
    growing_line line(buffer, limit);
    if (!line.read(stream)) return 0;
    line_number++;
    while (line.goes_on()) {
        line.join_next();
        if (!line.read(stream)) break;
        line_number++;
    }
    if (line.is_cut()) uif_warning(warning_type::error, "Line too long: at line %0d\n", line_number);
    return 1;
}

int get_line_num() {
    return line_number;
}

uif_text_file::uif_text_file(const wchar_t *name, const char *extension, const char *not_found, const char *found)
    : stream(nullptr), outer_line_number(std::exchange(line_number, 0)) {
    wchar_t path[1024];
    stream = uif_search_fopen(uif_search_list, name, to_wide(extension).c_str(), "r", -1, path);
    if (stream) full_name = path;
    uif_warning(stream ? warning_type::message : warning_type::warning, stream ? found : not_found, name, extension);
}

uif_text_file::uif_text_file(std::FILE *opened) : stream(opened), outer_line_number(std::exchange(line_number, 0)) {}

uif_text_file::~uif_text_file() {
    if (stream) std::fclose(stream);
    line_number = outer_line_number;
}

bool uif_text_file::may_start_programs() const {
    return uif_may_start_programs(stream);
}

wchar_t *uif_text_file::next_line() {
    if (!line) line = std::make_unique_for_overwrite<wchar_t[]>(uif_line_limit);
    while (stream && kovuif_get_line(stream, line.get(), uif_line_limit))
        if (!is_ignored(line.get())) return line.get();
    return nullptr;
}
