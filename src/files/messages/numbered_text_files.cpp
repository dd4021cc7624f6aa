/*
 * Turns a hand-written message file into one string of texts and a list of tags with their
 * offsets. Lines, joined where the flag allows it, are gathered into records that end with a
 * comment's end; each record is then split into its tag and the side of the comment that suits the
 * language. msg_get_text_file_size checks the collected tags against the bank's range and derives
 * the bank's sizes. The functions that search for a mark rewind the stream themselves, so they may
 * run in any order.
 */
#include "files/messages/numbered_text_files.h"

#include "base/language.h"
#include "base/memory_blocks.h"
#include "base/scanner.h"
#include "base/string_twins.h"
#include "base/text_codec.h"
#include "base/wide_strings.h"
#include "files/messages/bilingual_text.h"
#include "files/messages/message_warnings.h"

#include <algorithm>
#include <climits>
#include <cwchar>
#include <string>
#include <string_view>
#include <sys/stat.h>

namespace {

int joins_lines, keeps_delimiters;

constexpr std::wstring_view white_space = L" \t\n\v\f\r";

// Lines

// Adds characters up to the newline, which is dropped. False at the end of the file.
bool read_line(std::FILE *stream, std::wstring *line) {
    // Longer lines arrive in several pieces, and only the last piece ends with the newline.
    wchar_t piece[256];
    bool is_there = false;
    while (codec_fgetws(stream, piece, static_cast<int>(std::size(piece)))) {
        is_there = true;
        *line += piece;
        if (!line->ends_with(L'\n')) continue;
        line->pop_back();
        break;
    }
    // A last line without a newline still counts as a line.
    return is_there;
}

// Drops a backslash at the end, also with blanks behind it. A doubled one does not continue the line.
bool drop_continuation(std::wstring *line) {
    const std::size_t last = line->find_last_not_of(L" \t\r");
    if (last == line->npos || (*line)[last] != L'\\') return false;
    // The backslashes at the end are counted, and only an odd number continues the line. With
    // "ab\" last is 2 and before is 1, which gives 1; with "ab\\" last is 3, which gives 2, and
    // the line ends there.
    const std::size_t before = line->find_last_not_of(L'\\', last);
    const std::size_t count = last - (before == line->npos ? 0 : before + 1) + 1;
    if (count % 2 == 0) return false;
    // This drops the backslash together with the blanks behind it.
    line->resize(last);
    return true;
}

bool read_joined_line(std::FILE *stream, std::wstring *line) {
    line->clear();
    if (!read_line(stream, line)) return false;
    // The backslash has to go before the next line is appended to the same string. If the file
    // ends there, the line is returned without it.
    while (joins_lines && drop_continuation(line) && read_line(stream, line)) {
    }
    return true;
}

// Comments

struct comment {
    std::size_t start;      // in the line
    std::wstring_view text; // without its delimiters
};

bool find_comment(std::wstring_view line, comment *found) {
    const std::size_t start = line.find(L"/*");
    const std::size_t end = start == line.npos ? start : line.find(L"*/", start + 2);
    if (end == line.npos) return false;
    *found = {start, line.substr(start + 2, end - start - 2)};
    return true;
}

// Blanks around the quotes are dropped and those inside stay, so quotes let a message begin or end
// with blanks. A single quote character is left alone.
std::wstring_view without_quotes(std::wstring_view text) {
    const std::size_t first = text.find_first_not_of(white_space);
    if (first == text.npos) return {};
    text = text.substr(first, text.find_last_not_of(white_space) - first + 1);
    const bool is_quoted = text.size() > 1 && text.front() == L'"' && text.back() == L'"';
    return is_quoted ? text.substr(1, text.size() - 2) : text;
}

// Only the first comment counts, and it must hold nothing else than the mark, apart from blanks
// around it and a pair of quotes.
bool is_mark(const wchar_t *text, std::wstring_view mark) {
    comment found;
    return find_comment(text, &found) && without_quotes(found.text) == mark;
}

void warn_of_missing_translation(const wchar_t *text) {
    const std::wstring_view view(text);
    if (get_language() == language_other) return; // nobody translates into a language that the system does not know
    // Blank texts and the marks of the file format need no translation.
    if (view.find_first_not_of(white_space) != view.npos && view != L"MESSAGE_END" && view != L"MESSAGE_START" &&
        !view.starts_with(L"MESSAGE_INCLUDE"))
        mstg_warning("Translation missing for: %ws", text);
}

// The side of a bilingual text that the user reads, as a new block.
wchar_t *choose_language(const wchar_t *text) {
    if (get_language() == language_usascii) return kov_get_after_bar(text);
    // Without a part behind the bar the user gets the part before it, so an untranslated message
    // still shows up.
    if (wchar_t *translation = kov_get_after_bar_low(text, only_after_bar)) return translation;
    warn_of_missing_translation(text);
    return kov_get_after_bar_low(text, before_bar);
}

// A newline becomes the escape that the formatter turns into a newline again.
std::wstring escape_newlines(std::wstring_view text) {
    std::wstring escaped;
    for (std::size_t i = 0; i < text.size(); i++) {
        // Only the "\r" is skipped here; the next round turns its newline into the escape. A "\r"
        // that stands alone is kept.
        if (text.substr(i, 2) == L"\r\n") continue;
        if (text[i] == L'\n')
            escaped += L"\\n";
        else
            escaped += text[i];
    }
    return escaped;
}

// Messages

constexpr std::size_t longest_definition = 250;

struct message {
    int tag;
    // A block that the receiver of the message has to release.
    wchar_t *text; // null when the record is no definition
};

// Empty at the end of the text.
std::wstring_view take_word(std::wstring_view *text) {
    const auto is_blank = [](wchar_t ch) { return is_white_space(ch); };
    const auto first = std::ranges::find_if_not(*text, is_blank), last = std::find_if(first, text->end(), is_blank);
    *text = {last, text->end()};
    return {first, last};
}

// Reads "#define NAME TAG".
bool read_tag(const wchar_t *record, int *tag) {
    std::wstring_view rest = record;
    // The comment has been cut off by now, so the limit applies to the definition alone.
    if (rest.size() > longest_definition || !rest.starts_with(L'#')) return false;
    rest.remove_prefix(1);
    if (take_word(&rest) != L"define" || take_word(&rest).empty()) return false;
    wchar_t *end;
    *tag = static_cast<int>(std::clamp<long>(std::wcstol(rest.data(), &end, 10), INT_MIN, INT_MAX));
    // No digits were read when the end has not moved. The clamp above keeps a huge number from
    // wrapping into some other tag.
    return end != rest.data();
}

message read_definition(wchar_t *record) {
    // This must come before read_tag, because it ends the record where the comment began.
    message found{0, mstg_extract_comment(record)};
    if (!found.text || !read_tag(record, &found.tag)) {
        mstg_warning("Error parsing line %ws", record);
        relmem(&found.text);
    }
    return found;
}

bool skip_to_messages(std::FILE *stream) {
    std::rewind(stream);
    while (const wchar_t *line = mstg_fgetws(stream))
        if (is_mark(line, L"MESSAGE_START")) return true;
    return false;
}

} // namespace

int mstg_set_include_escape(int flag) {
    return joins_lines = flag;
}
int mstg_set_keep_delim_pref(int flag) {
    return keeps_delimiters = flag;
}

// Only lines without a single character are skipped; one with blanks is returned.
wchar_t *mstg_fgetws(std::FILE *stream) {
    static std::wstring line;
    while (read_joined_line(stream, &line))
        if (!line.empty()) return line.data();
    return nullptr;
}

wchar_t *mstg_fget_message(std::FILE *stream) {
    static std::wstring record;
    record.clear();
    for (std::wstring line; read_joined_line(stream, &line);) {
        // Blank lines are dropped between records only. Inside a comment they belong to the
        // message.
        if (record.empty() && line.find_first_not_of(white_space) == line.npos) continue;
        if (!record.empty()) {
            // A likely sign that the comment before was never closed. The line is added to the
            // record all the same.
            if (line.starts_with(L'#')) mstg_warning("Warning: '#' found at start of line: %ws. ", line.c_str());
            record += L'\n';
        }
        record += line;
        if (line.find(L"*/") != line.npos) break;
    }
    return record.empty() ? nullptr : record.data();
}

wchar_t *mstg_extract_comment(wchar_t *line) {
    comment found;
    if (!find_comment(line, &found)) return nullptr;
    // The copy is made before the line is cut: with delimiters kept, the text begins at the very
    // character that becomes the terminator. The 4 stands for the two delimiters of two characters
    // each.
    const std::wstring text(keeps_delimiters ? std::wstring_view(line + found.start, found.text.size() + 4)
                                             : without_quotes(found.text));
    line[found.start] = L'\0';
    if (keeps_delimiters) return mstg_make_wcopy(text.c_str());

    wchar_t *chosen = choose_language(text.c_str());
    // The chosen block is handed on as it is when both sides are wanted or there is no newline;
    // otherwise an escaped copy takes its place and the block is released.
    if (kov_get_vbar_pref() == whole_text || !std::wcschr(chosen, L'\n')) return chosen;
    wchar_t *escaped = mstg_make_wcopy(escape_newlines(chosen).c_str());
    rlsmem(chosen);
    return escaped;
}

wchar_t *mstg_make_wcopy(const wchar_t *text) {
    return mknewwstr(text);
}

// Looks at the first line only, where the mark must stand at the very start. The two numbers may
// have been written even when the result is false.
bool read_text_file_range(std::FILE *stream, int *first, int *last) {
    constexpr std::wstring_view mark = L"/*MESSAGE_INCLUDE";
    std::rewind(stream);
    std::wstring line;
    return read_line(stream, &line) && line.starts_with(mark) &&
           kov_wsscanf(line.c_str() + mark.size(), "%d%d", first, last) == 2 && *last >= *first;
}

text_file_data msg_get_text_file_data(std::FILE *stream, const wchar_t *file_name) {
    text_file_data data;
    if (!skip_to_messages(stream)) return data;
    struct stat status;
    // Just an estimate that saves repeated growing; when the size is not known, the string grows
    // as needed.
    if (fstat(fileno(stream), &status) == 0) data.texts.reserve(static_cast<std::size_t>(status.st_size));
    wchar_t *record;
    while ((record = mstg_fget_message(stream)) && !is_mark(record, L"MESSAGE_END")) {
        message found = read_definition(record);
        if (found.text && (found.tag < 0 || found.tag > largest_message_tag)) {
            mstg_warning("Message tag %d out of range in file %ws", found.tag, file_name);
        } else if (found.text) {
            // The offset is the size before the text is added. After "Hi", which takes three
            // characters with its terminator, the next text begins at 3.
            data.messages.push_back({found.tag, static_cast<int>(data.texts.size())});
            data.texts.append(found.text, std::wcslen(found.text) + 1);
        }
        relmem(&found.text);
    }
    return data;
}

int msg_get_text_file_size(const text_file_data &data, mstg_bank *bank) {
    // Offsets and sizes are ints, so a larger pool cannot be described. The check for no messages
    // also has to precede minmax, which needs at least one.
    if (data.messages.empty() || data.texts.size() > INT_MAX) return 0;
    const auto [lowest, highest] = std::ranges::minmax(data.messages, {}, &mstg_slot::tag);
    if (lowest.tag < bank->first || highest.tag > bank->last) {
        mstg_warning("Message range not as declared in file %ws", bank->file_name);
        return 0;
    }
    bank->pool_size = static_cast<int>(data.texts.size());
    // About a third more places than messages, and at least two: 3 messages get 6, 100 get 135.
    bank->hash_size = static_cast<int>(data.messages.size()) * 4 / 3 + 2;
    return 1;
}
