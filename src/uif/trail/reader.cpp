/*
 * Keeps the whole text of one trail in memory and hands it out as events and lines.
 * uif_trl_start_input has to come first: it loads the file and takes the two header lines. After
 * that control runs from uif_trl_get_command through next_trail_event and next_trail_line down to
 * read_line, which sorts a line by its first character and obeys directives, and to read_text,
 * which cuts it off. They share the state in input, and the lines they answer are views into its
 * text.
 */
#include "uif/trail/reader.h"

#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/text_lines.h"
#include "files/by_name/versioned_files.h"
#include "files/system/io.h"
#include "uif/application.h"
#include "uif/trail.h"
#include "uif/trail/trail_text.h"

#include <cctype>
#include <charconv>
#include <utility>

namespace {

struct {
    std::string text;      // of the whole file
    std::size_t place = 0; // of the next line
    trail_line line;
    bool is_pushed_back = false;
    int line_number = -1, event_line_number = -1;
    int version = -1, number = -1; // the header's
    int configured_version = -1;
} input;

void close() {
    input.text.clear();
    input.place = 0;
    input.is_pushed_back = false;
    input.line_number = input.event_line_number = -1;
    uif_set_step_mode(0);
}

void uif_trl_process_directive(std::string_view directive) {
    if (directive.starts_with("breakpoint"))
        qel_breakpoint(0);
    else if (directive.starts_with("step_mode"))
        uif_set_step_mode(1);
    else if (directive.starts_with("normal_mode"))
        uif_set_step_mode(0);
}

// With the text "ab", a newline and "cd", the first call finds end = 2 and leaves place = 3. The
// second takes the size, 5, as the end and leaves place = 6, so that the third answers false.
bool read_text() {
    if (input.place >= input.text.size()) return false;
    const std::size_t end = std::min(input.text.find('\n', input.place), input.text.size());
    input.line.text = {&input.text[input.place], end - input.place};
    // data_of reads a line as a C string, so a NUL has to stand in place of the newline. After a
    // last line without a newline this writes over the terminator of the string, which the
    // standard allows for a NUL.
    input.text[end] = '\0';
    input.place = end + 1;
    input.line_number++;
    return true;
}

trail_line::kinds kind_of(std::string_view line) {
    switch (line.empty() ? '\0' : line.front()) {
    case '!':
    case '$':
        return trail_line::comment;
    case '#':
        return trail_line::event;
    case ' ':
        return trail_line::data;
    case '{':
        return trail_line::block_begin;
    case '}':
        return trail_line::block_end;
    }
    return trail_line::malformed;
}

trail_line read_line() {
    // A line that was pushed back comes out without a new line number, and its directive doesn't
    // run a second time.
    if (std::exchange(input.is_pushed_back, false)) return input.line;
    if (read_text()) {
        input.line.kind = kind_of(input.line.text);
        if (input.line.text.starts_with('$')) uif_trl_process_directive(input.line.text.substr(1));
    } else {
        input.line = {trail_line::end_of_file, {}};
    }
    return input.line;
}

// The next number that is a word.
bool take_number(std::string_view *line, int *number) {
    for (std::string_view word = take_trail_word(line); !word.empty(); word = take_trail_word(line))
        if (std::from_chars(word.begin(), word.end(), *number).ptr == word.end()) return true;
    return false;
}

// "! Trail file version No. 4 7 demo"
int check_header(std::string_view header, std::string_view application, int version) {
    // Words that aren't wholly a number are passed over: "!", "Trail", "file", "version" and "No."
    // go by, then 4 is the version and 7 the number. A header that ends without an application
    // name is accepted.
    if (!take_number(&header, &input.version) || !take_number(&header, &input.number)) return trail_opening::unusable;
    std::string_view word;
    do
        word = take_trail_word(&header);
    while (!word.empty() && !std::isalpha(static_cast<unsigned char>(word.front())));
    if (!word.empty() && word != application) return trail_opening::other_application;
    if (input.version == version) return trail_opening::ready;
    return input.version < version ? trail_opening::older_version : trail_opening::unusable;
}

// "trail" is "trail.txt". No trail has a second extension, and its version is always the highest.
std::wstring file_name_of(const std::wstring &name) {
    // Without a slash rfind gives npos, and npos + 2 wraps round to 1. So a dot that begins the
    // name is no extension: ".trail" becomes ".trail.txt". "trail.txt.3" has a second dot and
    // gives the empty name, which the opening refuses.
    const std::size_t dot = name.find(L'.', name.rfind(L'/') + 2);
    if (dot == name.npos) return name + L".txt";
    return name.find(L'.', dot + 1) == name.npos ? name : L"";
}

bool parse_event(std::string_view line, uif_trl_event *event) {
    line.remove_prefix(1);
    event->operation = find_trail_operation(take_trail_word(&line));
    event->component.clear();
    if (event->operation < 0 || !take_trail_name(&line, &event->device)) return false;
    return event->operation == trail_operation::shortcut || take_trail_name(&line, &event->component);
}

// Without the blanks around it.
std::wstring data_of(std::string_view line) {
    std::wstring data = to_wide(line.data() + (line.starts_with("  ") ? 2 : 1));
    if (data.ends_with(L' ')) data.pop_back();
    return data;
}

} // namespace

int uif_trl_start_input(const wchar_t *name, const char *application, int version) {
    const std::wstring file_name = file_name_of(name);
    wchar_t path[1024], path_on_disk[1024];
    std::string text;
    if (file_name.empty() || kov_get_version_name(file_name.c_str(), path, false) < 0 ||
        !get_real_name(path, path_on_disk) || !read_whole_file(to_narrow(path_on_disk).c_str(), text))
        return trail_opening::unusable;
    // Comes after the file has been read, so that a name that can't be opened leaves the trail
    // before it as it was.
    close();
    plain_lines(text);
    input.text = std::move(text);
    input.configured_version = version;
    input.line_number = input.event_line_number = 0;
    int result = read_text() ? check_header(input.line.text, application, version) : trail_opening::unusable;
    if (!read_text()) result = trail_opening::unusable; // the application's class
    if (result != trail_opening::ready && result != trail_opening::older_version) close();
    return result;
}

int configured_trail_version() {
    return input.configured_version;
}

void uif_trl_input_versions(int *version, int *number) {
    *version = input.version;
    *number = input.number;
}

int uif_trl_get_line_number() {
    return input.event_line_number;
}

int uif_trl_get_command(uif_trl_event *event) {
    event->data.clear();
    const trail_line line = next_trail_event();
    if (line.kind == trail_line::end_of_file) return 0;
    if (line.kind != trail_line::event || !parse_event(line.text, event)) return -2;

    trail_line next; // a comment ends the data as well
    while ((next = read_line()).kind == trail_line::data)
        event->data.push_back(data_of(next.text));
    // This line may begin the next event. It may also be the end of the file, which the next call
    // then meets and answers with 0.
    push_back_trail_line();
    return 1;
}

trail_line next_trail_line() {
    trail_line line;
    do
        line = read_line();
    while (line.kind == trail_line::comment);
    return line;
}

trail_line next_trail_event() {
    const trail_line line = next_trail_line();
    input.event_line_number = input.line_number;
    if (line.kind == trail_line::end_of_file) close();
    return line;
}

void push_back_trail_line() {
    input.is_pushed_back = true;
}

// Goes past a line that was pushed back and past directives, so its place is between the opening
// and the first event.
bool next_line_of_header(std::string *line) {
    if (!read_text()) {
        close();
        return false;
    }
    *line = input.line.text;
    return true;
}
