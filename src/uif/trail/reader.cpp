#include "uif/trail/reader.h"

#include "base/system_info.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "uif/application.h"

#include <charconv>
#include <optional>
#include <string_view>
#include <utility>

namespace {
struct {
    std::FILE *file = nullptr;
    int line_number = -1;
    int event_line_number = -1;
    trail_input::versions versions;
    std::optional<std::pair<trail_input::line_kind, std::wstring>> pushed_back;
} input;

void obey_directive(std::wstring_view directive) {
    if (directive.starts_with(L"breakpoint"))
        qel_breakpoint(0);
    else if (directive.starts_with(L"step_mode"))
        uif_set_step_mode(1);
    else if (directive.starts_with(L"normal_mode"))
        uif_set_step_mode(0);
}

// None for a comment, and for a directive, which is obeyed.
std::optional<trail_input::line_kind> kind_of(const std::wstring &line) {
    switch (line.empty() ? L'\0' : line.front()) {
    case L'$':
        obey_directive(std::wstring_view(line).substr(1));
        return {};
    case L'!':
        return {};
    case L'#':
        return trail_input::event_line;
    case L' ':
        return trail_input::data_line;
    case L'{':
        return trail_input::block_begin;
    case L'}':
        return trail_input::block_end;
    }
    return trail_input::malformed;
}

bool take_number(std::string_view &text, int &number) {
    text.remove_prefix(std::min(text.find_first_of("0123456789"), text.size()));
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return false;
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return true;
}

// "! Trail file version No. 4 7 demo"
trail_input::opening check_header(const std::wstring &line, const std::string &application, int version) {
    const std::string header = to_narrow(line.c_str());
    std::string_view rest = header;
    if (!take_number(rest, input.versions.trail) || !take_number(rest, input.versions.number))
        return trail_input::unusable;
    constexpr char letters[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    rest.remove_prefix(std::min(rest.find_first_of(letters), rest.size()));
    if (!rest.empty() && rest.substr(0, rest.find(' ')) != application) return trail_input::other_application;
    if (input.versions.trail > version) return trail_input::unusable;
    return input.versions.trail == version ? trail_input::ready : trail_input::older_version;
}

// "trail" is "trail.txt"; a second extension belongs to no trail.
std::wstring with_extension(const std::wstring &name) {
    const std::size_t base = name.rfind(L'/') + 1;
    const std::size_t dot = name.find(L'.', base);
    if (dot == std::wstring::npos) return name + L".txt";
    return name.find(L'.', dot + 1) == std::wstring::npos ? name : L"";
}
} // namespace

trail_input::opening trail_input::open(const wchar_t *name, const char *application, int version) {
    const std::wstring file_name = with_extension(name);
    if (file_name.empty()) return unusable;
    std::FILE *const file = kov_qel_fopen(file_name.c_str(), 0, "r");
    if (!file) return unusable;
    close();
    input.file = file;
    input.line_number = 0;

    std::wstring header, class_name;
    opening result = unusable;
    if (next_raw_line(header) && next_raw_line(class_name)) result = check_header(header, application, version);
    if (result == unusable || result == other_application) close();
    return result;
}

void trail_input::close() {
    if (input.file) std::fclose(input.file);
    input.file = nullptr;
    input.line_number = input.event_line_number = -1;
    input.pushed_back.reset();
    uif_set_step_mode(0);
}

bool trail_input::next_raw_line(std::wstring &line) {
    line.clear();
    if (!input.file) return false;
    wchar_t piece[1024];
    while (codec_fgetws(input.file, piece, static_cast<int>(std::size(piece)))) {
        line += piece;
        if (line.ends_with(L'\n')) break;
    }
    if (line.empty()) return false;
    input.line_number++;
    if (line.ends_with(L'\n')) line.pop_back();
    return true;
}

bool trail_input::is_readable() {
    return !input.file || !std::ferror(input.file);
}

trail_input::line_kind trail_input::next_line(std::wstring &line) {
    if (auto pushed_back = std::exchange(input.pushed_back, std::nullopt)) {
        line = std::move(pushed_back->second);
        return pushed_back->first;
    }
    while (next_raw_line(line))
        if (const std::optional<line_kind> kind = kind_of(line)) return *kind;
    if (!is_readable()) return read_error;
    close();
    return end_of_file;
}

void trail_input::push_back(line_kind kind, std::wstring line) {
    input.pushed_back.emplace(kind, std::move(line));
}

int trail_input::line_number() {
    return input.line_number;
}

int trail_input::event_line_number() {
    return input.event_line_number;
}

void trail_input::begin_event() {
    input.event_line_number = input.line_number;
}

trail_input::versions trail_input::get_versions() {
    return input.versions;
}

bool take_trail_name(std::string_view &line, std::string &name) {
    name.clear();
    std::size_t i = std::min(line.find_first_not_of(" \t"), line.size());
    if (i == line.size() || line[i] != '"') return false;
    for (i++; i < line.size(); i++) {
        if (line[i] == '"' && line.substr(i + 1, 1) != "\"") {
            line.remove_prefix(i + 1);
            return true;
        }
        if (line[i] == '"') i++;
        name += line[i];
    }
    return false;
}

static bool parse_event(std::string_view line, uif_trl_event &event) {
    line.remove_prefix(1);
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    const std::size_t end = std::min(line.find_first_of(" \t"), line.size());
    event.operation = find_trail_operation(line.substr(0, end));
    line.remove_prefix(end);
    if (event.operation < 0 || !take_trail_name(line, event.device)) return false;
    event.component.clear();
    return event.operation == trail_operation::shortcut || take_trail_name(line, event.component);
}

int uif_trl_get_command(uif_trl_event &event) {
    using namespace trail_input;
    event.data.clear();
    std::wstring line;
    const line_kind kind = next_line(line);
    if (kind == end_of_file) return 0;
    if (kind == read_error) return -1;
    begin_event();
    if (kind != event_line || !parse_event(to_narrow(line.c_str()), event)) return -2;

    // A comment ends the data as well.
    while (next_raw_line(line)) {
        const std::optional<line_kind> next = kind_of(line);
        if (next != data_line) {
            if (next) push_back(*next, line);
            return 1;
        }
        event.data.push_back(line.substr(1));
    }
    return is_readable() ? 1 : -1;
}
