// Stands in for whoever brings the calls of graphics/trail.h: plain lines go out to "trail.txt", and come in without
// their comments.
#include "graphics/trail.h"
#include "base/text_conversions.h"

#include <cstdio>
#include <deque>
#include <fstream>
#include <string>
#include <utility>

static std::ofstream output;
static int writes = 1;
static std::deque<std::string> input;
static int lines_read;

[[gnu::weak]] int trl_open_output() {
    output = std::ofstream("trail.txt");
    return 0;
}
[[gnu::weak]] int trl_enable_output(int on) {
    return std::exchange(writes, on);
}
[[gnu::weak]] void trl_put(const char *line) {
    if (writes) output << line << std::flush;
}
[[gnu::weak]] void trl_putw(const wchar_t *line) {
    trl_put(to_narrow(line).c_str());
}
[[gnu::weak]] void trl_comment(const char *text) {
    trl_put(("!" + std::string(text) + "\n").c_str());
}
[[gnu::weak]] void trl_comment_ws(const wchar_t *text) {
    trl_comment(to_narrow(text).c_str());
}
[[gnu::weak]] void kov_put_trail(double *, const char *, int) {}
[[gnu::weak]] int trl_open_input(const wchar_t *file) {
    std::ifstream trail(to_narrow(file));
    input.clear();
    lines_read = 0;
    for (std::string line; std::getline(trail, line);)
        if (!line.starts_with('!')) input.push_back(line + '\n');
    return !input.empty();
}
[[gnu::weak]] int trl_close_input() {
    input.clear();
    return 0;
}
[[gnu::weak]] char *trl_look(narrow_trail_line &line) {
    if (input.empty()) return nullptr;
    std::snprintf(line, sizeof line, "%s", input.front().c_str());
    return line;
}
[[gnu::weak]] char *trl_get(narrow_trail_line &line) {
    if (!trl_look(line)) return nullptr;
    input.pop_front();
    lines_read++;
    return line;
}
[[gnu::weak]] wchar_t *trl_getw(trail_line &line) {
    narrow_trail_line bytes;
    return trl_get(bytes) ? strtows(line, bytes) : nullptr;
}
[[gnu::weak]] wchar_t *trl_look_ws(trail_line &line) {
    narrow_trail_line bytes;
    return trl_look(bytes) ? strtows(line, bytes) : nullptr;
}
[[gnu::weak]] int trl_input_line_number() {
    return lines_read;
}
[[gnu::weak]] void trl_put_text(const wchar_t *text) {
    const bool is_like_a_comment = *text == L'!' || *text == L'`';
    trl_put(((is_like_a_comment ? "\b" : "") + to_narrow(text) + "\n").c_str());
}
[[gnu::weak]] wchar_t *trl_get_text(wchar_t *out, int length) {
    narrow_trail_line line;
    if (!trl_get(line)) return nullptr;
    std::wstring text = to_wide(line[0] == '\b' ? line + 1 : line);
    text.pop_back();
    return cut_text<wchar_t>({out, static_cast<std::size_t>(length)}, text);
}
[[gnu::weak]] int put_trl_vzo_edit(KovFile *) {
    return 0;
}
[[gnu::weak]] int get_trl_vzo_edit(KovFile *) {
    return 0;
}
[[gnu::weak]] void trail_error(int) {}
[[gnu::weak]] void init_trl_sp_functions() {}
[[gnu::weak]] int execute_trl_comment_action() {
    return 1;
}
[[gnu::weak]] int trl_stop() {
    return 1;
}
[[gnu::weak]] int get_train_input_graphic_mode() {
    return 0;
}
[[gnu::weak]] int train_set_typefile_params(int, const wchar_t *const *) {
    return 0;
}
