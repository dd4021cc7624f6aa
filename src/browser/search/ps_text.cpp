#include "browser/search/ps_text.h"

#include "base/text_codec.h"
#include "browser/text/text_case.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <cwchar>
#include <utility>

namespace {

constexpr std::string_view short_marker = "%%LUMDX", long_marker = "FMBEGINPAGE";
constexpr std::size_t longest_line = 199;    // in characters: what is longer is no text
constexpr std::size_t longest_joined = 2000; // then a new line begins

std::size_t count_characters(std::string_view line) {
    std::size_t count = 0;
    for (std::size_t place = 0; place < line.size(); count++)
        place += static_cast<std::size_t>(std::max(codec_length(line.data() + place), 1));
    return count;
}

// Whether the line ends in an operator that shows text.
bool ps_string_check(std::string_view line) {
    const char last = line.empty() ? ' ' : line.back();
    return (last == 'T' || last == 'S' || last == 'P') &&
           (line.size() <= longest_line || count_characters(line) <= longest_line);
}

// False also for what is on no page. Most numbers are whole, and read in a fraction of the time.
bool take_number(std::string_view &line, double &number) {
    while (line.starts_with(' '))
        line.remove_prefix(1);
    std::size_t digits = 0;
    int whole = 0;
    for (; digits < line.size() && digits < 9 && line[digits] >= '0' && line[digits] <= '9'; digits++)
        whole = whole * 10 + (line[digits] - '0');
    if (digits > 0 && digits < line.size() && line[digits] == ' ') {
        number = whole;
        line.remove_prefix(digits);
        return true;
    }
    const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
    line.remove_prefix(static_cast<std::size_t>(end - line.data()));
    return error == std::errc() && std::abs(number) < 1e6;
}

bool is_ascii(std::string_view text) {
    std::uint64_t upper_bits = 0;
    std::size_t place = 0;
    for (std::uint64_t word; place + sizeof word <= text.size(); place += sizeof word) {
        std::memcpy(&word, text.data() + place, sizeof word);
        upper_bits |= word;
    }
    for (; place < text.size(); place++)
        upper_bits |= static_cast<std::uint8_t>(text[place]);
    return !(upper_bits & 0x8080808080808080);
}

bool goes_on(const ps_line &line, const ps_line &next) {
    return next.y == line.y && line.y != 0 && next.page == line.page && line.text.size() < longest_joined;
}

} // namespace

struct ps_text::shown_string {
    std::string_view text;
    bool has_backslash;
    double x, y;

    bool is_plain() const { return !has_backslash && is_ascii(text); }
};

// The string in parentheses, and the place behind it. False when the line has none. Parentheses that belong to the text
// stand behind a backslash.
bool ps_text::take_string(std::string_view line, shown_string &string) {
    if (!ps_string_check(line)) return false;
    const std::size_t start = line.find('(');
    if (start == line.npos) return false;
    line.remove_prefix(start + 1);
    std::size_t end = line.find(')'), escape = line.substr(0, end).find('\\');
    string.has_backslash = escape != line.npos;
    for (; escape < end; escape = line.find('\\', escape + 2))
        if (escape + 1 == end) end = line.find(')', end + 1);
    if (end == line.npos) return false;
    string.text = line.substr(0, end);
    line.remove_prefix(end + 1);
    if (!take_number(line, string.x) || !take_number(line, string.y)) string.x = string.y = 0;
    return true;
}

void shown_text::append(const shown_text &more) {
    if (wide.empty() && more.wide.empty()) {
        ascii += more.ascii;
        return;
    }
    wide = characters() + more.characters();
    ascii.clear();
}

std::wstring shown_text::characters(std::size_t first, std::size_t count) const {
    if (!wide.empty()) return wide.substr(first, count);
    const std::string_view part = std::string_view(ascii).substr(first, count);
    return {part.begin(), part.end()};
}

// The second line of a file with short markers has one that begins no page. In other files, the first marker is the
// definition of the operator.
ps_text::ps_text(const char *path, plain_text wanted, std::function<bool()> go_on)
    : lines(path, std::move(go_on)), wanted(std::move(wanted)) {
    std::string_view line;
    lines.read(line);
    encoding.take_line(line);
    has_short_markers = lines.read(line) && line.starts_with(short_marker);
    encoding.take_line(line);
    page = has_short_markers ? -1 : -2;
    is_ahead = read_string(ahead);
}

bool ps_text::read(ps_line &line) {
    if (!is_ahead) return false;
    std::swap(line, ahead);
    while ((is_ahead = read_string(ahead)) && !is_behind_gap && goes_on(line, ahead))
        line.text.append(ahead.text);
    return true;
}

bool ps_text::read_string(ps_line &found) {
    shown_string string;
    is_behind_gap = false;
    const bool may_pass = !wanted.text.empty() && !encoding.is_open();
    if (!(may_pass && pass_unwanted(string)) && !next_string(string)) return false;
    take_text(string, found.text);
    found.page = std::max(page, 0);
    found.x = string.x;
    found.y = last_height = string.y;
    return true;
}

bool ps_text::next_string(shown_string &string) {
    for (std::string_view line; lines.read(line);) {
        pagecheck(line);
        if (!encoding.is_open() && take_string(line, string)) return true;
        encoding.take_line(line);
    }
    return false;
}

// Strings are passed over when they are plain, without the wanted text, and between strings of other heights, since
// those of the same height are joined. So each is undecided until the next one has been read. True when the string is
// the next to be taken; otherwise that will come next.
bool ps_text::pass_unwanted(shown_string &string) {
    find_wanted();
    std::size_t undecided = lines.place();
    int undecided_page = page;
    while (!lines.at_hand().empty()) {
        const std::size_t start = lines.place();
        const int start_page = page;
        std::string_view line;
        lines.read(line);
        pagecheck(line);
        if (!take_string(line, string)) {
            if (encoding.begins_in(line)) break;
            continue;
        }
        if (string.y == last_height) break;
        last_height = string.y;
        is_behind_gap = true;
        if (lines.place() > wanted_place || !string.is_plain()) return true;
        undecided = start;
        undecided_page = start_page;
    }
    lines.return_to(undecided);
    page = undecided_page;
    return false;
}

void ps_text::find_wanted() {
    if (lines.place() < wanted_place) return;
    const std::string_view text = lines.at_hand();
    wanted_place = lines.place() + std::min(wanted.find_in(text), text.size());
}

void ps_text::pagecheck(std::string_view line) {
    page += has_short_markers ? line.starts_with(short_marker) : line.find(long_marker) != line.npos;
}

void ps_text::take_text(const shown_string &string, shown_text &text) const {
    text.ascii.clear();
    text.wide.clear();
    if (string.is_plain()) {
        text.ascii = string.text;
        return;
    }
    text.wide.resize(string.text.size() + 1);
    codec_widen({text.wide.data(), text.wide.size()}, string.text.data(), string.text.size());
    text.wide.resize(std::wcslen(text.wide.c_str()));
    restore_letters(text.wide.data());
    translate_codes(text.wide);
}

// Characters may be written as codes; parentheses and backslashes also stand for themselves behind a backslash.
void ps_text::translate_codes(std::wstring &text) const {
    constexpr std::wstring_view escaped = L"()\\";
    const auto is_octal = [](wchar_t character) { return character >= L'0' && character <= L'7'; };
    auto out = text.begin();
    for (auto next = text.begin(); next != text.end();) {
        if (*next != L'\\' || next + 1 == text.end()) {
            *out++ = *next++;
            continue;
        }
        const auto digits = next + 1, most = digits + std::min<std::ptrdiff_t>(text.end() - digits, 3);
        const auto end = std::find_if_not(digits, most, is_octal);
        unsigned code = 0;
        for (auto digit = digits; digit != end; digit++)
            code = code * 8 + static_cast<unsigned>(*digit - L'0');
        if (end != digits) {
            *out++ = encoding.TranslateWchar(code);
            next = end;
        } else {
            if (escaped.find(*digits) == escaped.npos) *out++ = L'\\';
            *out++ = *digits;
            next = digits + 1;
        }
    }
    text.erase(out, text.end());
}
