/*
 * Turns bookmarks into lettered lines and back. For reading, read_line gathers the lines in one
 * record, which goes to the caller's list when the next title or the end of the file shows that it
 * is complete. For writing, bookmark_lines makes the group of one bookmark, and the whole file is
 * put together in memory before it is saved. Both directions must agree on the meaning of N and C,
 * which carry the line breaks of the text.
 */
#include "browser/bookmarks/bookmark_file.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/line_fields.h"

static constexpr std::size_t most_volume_title = 255, most_text = 256, most_directory_name = 63;
static constexpr std::size_t piece_length = 65;

template <class Text> static void cut(Text &text, std::size_t most) {
    if (text.size() > most) text.resize(most);
}

bookmark within_limits(bookmark record) {
    cut(record.volume_title, most_volume_title);
    cut(record.text, most_text);
    cut(record.entry.text, most_hit_text);
    cut(record.language, most_directory_name);
    cut(record.product, most_directory_name);
    return record;
}

namespace {

struct bookmark_reading {
    // The caller's own list: bookmarks are added behind what it already holds.
    std::vector<bookmark> &bookmarks;
    bookmark latest; // what a bookmark doesn't say of its place is as in the one before
    bool has_text = false;
    bool is_pending = false;

    void store() {
        // The copy is cut to the limits while latest keeps its full values for the next bookmark.
        if (is_pending) bookmarks.push_back(within_limits(latest));
        is_pending = false;
    }
};

bool read_rectangle(std::wstring_view value, hit_entry &entry) {
    const bool has_all = take_numbers(value, entry.x, entry.y, entry.w, entry.h);
    for (int *const number : {&entry.x, &entry.y, &entry.w, &entry.h})
        *number = within_reach(*number);
    return has_all;
}

bool read_line(bookmark_reading &reading, wchar_t letter, std::wstring_view value) {
    bookmark &latest = reading.latest;
    switch (letter) {
    case L'T':
        // A title ends the bookmark before it. Text, language and product then start afresh, with
        // defaults for groups that lack L or P lines, while the rectangle and the volume carry
        // over.
        reading.store();
        latest.entry.text = readable_text(value);
        latest.text.clear();
        latest.language = "USASCII";
        latest.product = "kov_v";
        reading.has_text = false;
        reading.is_pending = true;
        return true;
    case L'B':
        return read_rectangle(value, latest.entry);
    case L'V':
        latest.volume_title = readable_text(value);
        return true;
    case L'N':
        // The break goes before a piece and not before the first one: the lines "N ab", "C cd" and
        // "N ef" give "abcd", a line break and "ef".
        if (reading.has_text) latest.text += L'\n';
        [[fallthrough]];
    case L'C':
        latest.text += readable_text(value);
        reading.has_text = true;
        return true;
    case L'L':
        latest.language = to_narrow(std::wstring(value).c_str());
        return true;
    case L'P':
        latest.product = to_narrow(std::wstring(value).c_str());
        return true;
    default:
        return false;
    }
}

} // namespace

bool read_bookmarks(const std::string &path, std::vector<bookmark> &bookmarks) {
    const doc_file_holder file = doc_file_open(path, doc_file_bookmarks);
    if (!file) return false;
    bookmark_reading reading{bookmarks, {}};
    bool is_understood = true;
    // After a line that isn't understood, the condition gives null without reading on.
    while (const wchar_t *text = is_understood ? doc_next_line(*file) : nullptr) {
        const std::wstring_view line = text;
        if (line.find_first_not_of(L" \t") == line.npos) continue; // people part bookmarks with them
        // Skips the letter and the blank. A line of one letter has an empty value, and min keeps
        // substr within the line.
        is_understood = read_line(reading, *text, line.substr(std::min<std::size_t>(2, line.size())));
    }
    // No further title follows the last bookmark, so it is stored here, even when a wrong line cut
    // it short.
    reading.store();
    return is_understood && !file->is_damaged;
}

// Only the text of a bookmark may have several lines.
static std::string in_one_line(std::wstring text) {
    for (wchar_t &c : text)
        if (c == L'\n') c = L' ';
    return to_narrow(text.c_str());
}

static std::string text_piece(char letter, const std::wstring &piece) {
    return std::string{letter, ' '} + to_narrow(piece.c_str()) + "\n";
}

// The last piece of the text stands behind the language and the product.
static std::string bookmark_lines(const bookmark &record) {
    const hit_entry &entry = record.entry;
    std::string lines = "T " + in_one_line(entry.text) + "\n";
    lines += kov_sprintf(nullptr, "B %d %d %d %d\n", entry.x, entry.y, entry.w, entry.h);
    lines += "V " + in_one_line(record.volume_title) + "\n";

    char letter = 'N';
    std::wstring piece;
    for (const wchar_t c : record.text) {
        if (c != L'\n') piece += c;
        // A piece goes out when it reaches 65 characters or its line ends. A line of 70 characters
        // becomes an N piece of 65 and a C piece of 5.
        if (c != L'\n' && piece.size() < piece_length) continue;
        lines += text_piece(letter, piece);
        letter = c == L'\n' ? 'N' : 'C';
        piece.clear();
    }
    // The reader takes L and P anywhere after the title, so they may stand between two pieces of
    // the text.
    lines += "L " + record.language + "\nP " + record.product + "\n";
    return piece.empty() ? lines : lines + text_piece(letter, piece);
}

bool write_bookmarks(const std::string &path, std::span<const bookmark> bookmarks) {
    std::string contents = doc_header(doc_file_bookmarks);
    for (const bookmark &record : bookmarks)
        contents += bookmark_lines(record);
    return save_doc_file(path, contents);
}
