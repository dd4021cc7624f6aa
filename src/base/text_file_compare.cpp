/*
 * Splits the lines of text files into words of a known kind and judges two lines word by word,
 * numbers within tolerances. A line_reader drops lines that don't count and has take_line cut the
 * others into words; lines_agree then goes through two such lines in step, and words_agree picks
 * the test for each pair by kind. dbg_comp_two_files streams both files in order, while the search
 * holds them in memory. Both hand differences to a difference_report, whose finish gives the
 * result. The number tests rely on the form that read_word gives to exponents, so words have to
 * pass through it first.
 */
#include "base/text_file_compare.h"
#include "base/formatter.h"
#include "base/name_patterns.h"
#include "base/string_twins.h"

#include <cerrno>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

namespace {

// Results of the two comparisons. find_string_in_file shares only the 9: its 1 means that a line
// was found.
constexpr int files_agree = 0, files_differ = 1, file_unreadable = 9;
constexpr char report_name[] = "dbgfile.dat";
// As parentheses and commas separate, "(1.0,2.0)" gives the two words "1.0" and "2.0".
constexpr std::string_view separators = " \t,()", digits = "0123456789", exponent_letters = "eEdD";

struct tolerance_rules {
    bool count_blanks;
    bool mix_numbers;
    // Integers get a tolerance only when this is above 1 and mix_numbers is set; otherwise they
    // must be equal.
    double absolute;
    double relative;
};

struct line_word {
    // As read_word writes it, which can be longer than in the line: "2d5" is kept as "2e+5".
    std::string text;
    int kind;
    int separators; // in front of the word
    // Index into the line's own text, so that lines_agree can show the rest of a line as it was
    // written.
    std::size_t start;
};

struct text_line {
    // Counted from 1 over all lines of the file, skipped ones too; 0 for a line that came from no
    // file.
    int number = 0;
    std::string text;
    std::vector<line_word> words;
    // Set once by take_line, so that the search needn't examine the text again for each pair of
    // lines.
    bool agrees_with_all = false;
};

struct difference {
    std::string first, second;
};

// Words

bool is_one_of(std::string_view set, char ch) {
    return set.find(ch) != set.npos;
}
bool is_sign(char ch) {
    return ch == '-' || ch == '+';
}
bool is_digit_or_point(char ch) {
    return ch == '.' || is_one_of(digits, ch);
}

// Signs may stand anywhere, but a digit is required: in "-e5" the "-" is no number yet, so
// read_word leaves the "e" a plain letter.
bool is_plain_number(std::string_view text) {
    return text.find_first_not_of("+-.0123456789") == text.npos && text.find_first_of(digits) != text.npos;
}

// rest begins with a letter, a sign or none, and a digit.
bool begins_with_exponent(std::string_view rest) {
    if (!is_one_of(exponent_letters, rest[0])) return false;
    // Index where the digit has to stand: 2 in "e+3", 1 in "e3".
    const std::size_t digit = rest.size() > 1 && is_sign(rest[1]) ? 2 : 1;
    return rest.size() > digit && is_one_of(digits, rest[digit]);
}

// Reads a word without the separators in front of it, and moves at behind it.
std::string read_word(std::string_view line, std::size_t &at) {
    std::string word;
    for (; at < line.size() && line[at] != '\n' && !is_one_of(separators, line[at]); at++) {
        const std::string_view rest = line.substr(at);
        const bool begins_number = is_sign(rest[0]) && rest.size() > 1 && is_digit_or_point(rest[1]);
        // A sign splits only behind a digit or point and in front of one: "1.5-2.5" becomes "1.5"
        // and "-2.5", but "a-2" stays whole.
        if (begins_number && !word.empty() && is_digit_or_point(word.back())) break;
        if (begins_with_exponent(rest) && is_plain_number(word)) {
            // One spelling for all exponents lets equal numbers match as text, and strtod knows no
            // "d": "1.5D3" becomes "1.5e+3". A word that has its exponent is no plain number any
            // more, so a second letter is copied as it is.
            word += 'e';
            if (is_sign(rest[1]))
                word += line[++at];
            else
                word += '+';
        } else {
            word += rest[0];
        }
    }
    return word;
}

// At the end of the line, or at a newline, the word is empty and its kind is dbg_no_word; callers
// take that as the end.
line_word next_word(std::string_view line, std::size_t &at) {
    const std::size_t start = std::min(line.find_first_not_of(separators, at), line.size());
    // at may lie behind the end of the line; the inner minimum then makes the count 0 instead of
    // negative.
    const int blanks = static_cast<int>(start - std::min(at, start));
    at = start;
    std::string text = read_word(line, at);
    const int kind = dbg_what_is_word(text.c_str());
    return {std::move(text), kind, blanks, start};
}

// What can't be read as a number agrees only with the same text. As an integer, a text counts with the number that it
// begins with.
std::optional<long long> read_integer(std::string_view text) {
    // from_chars accepts a minus sign but no plus sign.
    if (text.starts_with('+')) text.remove_prefix(1);
    long long value;
    // A number too large for long long fails here as well, so it agrees only with the same text.
    if (std::from_chars(text.data(), text.data() + text.size(), value).ec != std::errc{}) return {};
    return value;
}

std::optional<double> read_real(const char *text) {
    char *end;
    const double value = std::strtod(text, &end);
    // The whole text has to be a number. Infinity is refused because "1e+999" and "2e+999" would
    // both overflow to it and then count as equal.
    if (end == text || *end || std::isinf(value)) return {};
    return value;
}

// With absolute 0.5 and relative 0.01, 0.1 and 0.4 agree because neither is above 0.5. 100 and
// 100.4 agree since 0.4 is within 1.004, but 10 and 10.4 differ since 0.4 is more than 0.104.
bool reals_agree(double a, double b, double absolute, double relative) {
    // Needed when absolute is 0: a gap of 0 is not less than that.
    if (a == b) return true;
    const double gap = std::fabs(a - b), larger = std::max(std::fabs(a), std::fabs(b));
    return gap < absolute && (larger <= absolute || gap <= relative * larger);
}

// Also gets a text paired with an integer when mix_numbers is set; read_integer then takes the
// number that the text begins with.
bool integers_agree(const line_word &a, const line_word &b, const tolerance_rules &rules) {
    if (a.text == b.text) return true;
    const auto left = read_integer(a.text), right = read_integer(b.text);
    if (!left || !right) return false;
    if (!rules.mix_numbers || rules.absolute <= 1.0) return *left == *right;
    const double x = *left, y = *right, gap = std::fabs(x - y);
    // Both limits apply whatever the size. With absolute 5 and relative 0.1, 100 and 104 agree, as
    // 4 is within 5 and 10.4; 10 and 14 don't, as 4 is more than 1.4.
    return gap <= rules.absolute && gap <= rules.relative * std::max(std::fabs(x), std::fabs(y));
}

// The order of the tests matters: "*" has to win before kinds are compared, and unequal kinds have
// to be refused before numbers are read. So "3" and "3.0" differ unless mix_numbers is set.
bool words_agree(const line_word &a, const line_word &b, const tolerance_rules &rules) {
    if (a.kind == dbg_any_word || b.kind == dbg_any_word) return true;
    if (a.kind != b.kind && !rules.mix_numbers) return false;
    if (a.kind == dbg_text && b.kind == dbg_text) return compare_two_str_words(a.text.c_str(), b.text.c_str()) == 0;
    if (a.kind != dbg_real && b.kind != dbg_real) return integers_agree(a, b, rules);
    // compare_two_str_dbl reads its first text as a real, so the real goes first, whichever line
    // it came from.
    const line_word &real = a.kind == dbg_real ? a : b, &other = a.kind == dbg_real ? b : a;
    return compare_two_str_dbl(real.text.c_str(), other.text.c_str(), other.kind, rules.absolute, rules.relative) == 0;
}

// Lines

void take_line(text_line &line, std::string_view text) {
    // CR is no separator, so one left at the end would stick to the last word and make it differ.
    while (!text.empty() && is_one_of("\r\n", text.back()))
        text.remove_suffix(1);
    line.text = text;
    line.words.clear();
    for (std::size_t at = 0;;) {
        line_word word = next_word(text, at);
        // Separators behind the last word are dropped with this empty word, so they don't count
        // even with count_blanks.
        if (word.text.empty()) break;
        line.words.push_back(std::move(word));
    }
    line.agrees_with_all = is_wildcard_for_string(line.text.c_str());
}

std::string blanks_text(const line_word &word) {
    return kov_sprintf(nullptr, " %d blanks ", word.separators);
}

// Stores where the lines differ, unless found is null.
bool lines_agree(const text_line &a, const text_line &b, const tolerance_rules &rules, difference *found) {
    if (a.agrees_with_all || b.agrees_with_all) return true;
    const std::size_t shared = std::min(a.words.size(), b.words.size());
    for (std::size_t k = 0; k < shared; k++) {
        const line_word &left = a.words[k], &right = b.words[k];
        // Only the number of separators is compared, not which ones: "a, b" and "a  b" both have 2
        // in front of "b". Those before the first word count too.
        if (rules.count_blanks && left.separators != right.separators) {
            if (found) *found = {blanks_text(left), blanks_text(right)};
            return false;
        }
        if (!words_agree(left, right, rules)) {
            if (found) *found = {left.text, right.text};
            return false;
        }
    }
    if (a.words.size() == b.words.size()) return true;
    // A line that has no words left is shown as a blank, the other from its first extra word on.
    const auto rest = [shared](const text_line &line) {
        return line.words.size() > shared ? line.text.substr(line.words[shared].start) : " ";
    };
    if (found) *found = {rest(a), rest(b)};
    return false;
}

// The lines of a file that count.
class line_reader {
public:
    explicit line_reader(const char *name) : path(name), file(std::fopen(name, "r")) {
        if (!file) report_failure();
    }
    ~line_reader() {
        std::free(buffer);
        if (file) std::fclose(file);
    }
    line_reader(const line_reader &) = delete;
    line_reader &operator=(const line_reader &) = delete;

    bool next(text_line &line) {
        while (file) {
            // getline allocates the buffer, enlarges it as needed and uses it again for the next
            // line; the destructor frees it. take_line copies the text, so a text_line stays valid
            // after the next read.
            const ssize_t length = getline(&buffer, &room, file);
            if (length < 0) {
                // A file can open and still fail while it is read, as a directory does on Linux;
                // without this it would pass for one that ended.
                if (std::ferror(file)) report_failure();
                return false;
            }
            number++;
            const std::string_view text(buffer, length);
            const std::size_t first = text.find_first_not_of(" \t");
            // Blanks in front of the "!" don't matter. A skipped line still raises number, so that
            // reports give the place in the file, but not count.
            if (first == text.npos || is_one_of("!\r\n", text[first])) continue;
            line.number = number;
            take_line(line, text);
            count++;
            return true;
        }
        return false;
    }

    // To be asked again after the last next, because that is when a read error shows.
    bool failed() const { return has_failed; }
    int lines_read() const { return count; }

private:
    // Not copied: the caller's string has to outlive the reader.
    const char *path;
    std::FILE *file;
    bool has_failed = false;
    char *buffer = nullptr;
    std::size_t room = 0;
    int number = 0, count = 0;

    void report_failure() {
        if (!has_failed) std::fprintf(stderr, "Can't read %s: %s\n", path, std::strerror(errno));
        has_failed = true;
    }
};

// The report

// Says where the files differ, in the report file and, at the end, on standard output.
class difference_report {
public:
    difference_report(const char *path1, const char *path2) : first_path(path1), second_path(path2) {}
    ~difference_report() {
        if (file) std::fclose(file);
    }
    difference_report(const difference_report &) = delete;
    difference_report &operator=(const difference_report &) = delete;

    // The line is counted even if the report file couldn't be opened, so the result and the total
    // on standard output still hold.
    void add(int line, const std::string &first, const std::string &second) {
        open("\n  File_1: %s     File_2: %s\n");
        print(file, "\nLine: %d    Differ: %s   %s", line, first.c_str(), second.c_str());
        differing_lines++;
    }

    int finish(int count1, int count2) {
        // Unequal counts alone make the files differ, even when each line found a partner. When
        // the files agree, the report file is not touched.
        if (differing_lines == 0 && count1 == count2) return files_agree;
        open("\n     File_1: %s     File_2: %s\n");
        print(file, "\n\n\n      **********************************\n");
        for (std::FILE *stream : {file, stdout}) {
            if (count1 != count2) {
                print(stream, "     !!! Line Counts Are Different !!!\n");
                print(stream, "     File_1 : %d    File_2 = %d\n", count1, count2);
            }
            if (differing_lines > 0) print(stream, "     Total num of diff lines: %d\n", differing_lines);
        }
        return files_differ;
    }

private:
    const char *first_path, *second_path;
    std::FILE *file = nullptr;
    bool opened = false;
    int differing_lines = 0;

    void open(const char *names_format) {
        if (opened) return;
        // Set before the attempt, so that a failure is reported once and not tried again for each
        // difference. print then passes over the null file.
        opened = true;
        file = std::fopen(report_name, "a");
        if (!file) {
            std::fprintf(stderr, "Can't write the differences to %s: %s\n", report_name, std::strerror(errno));
            return;
        }
        print(file, "\n\n\n      ***** Tolerance Compare File *****\n");
        print(file, names_format, first_path, second_path);
    }

    template <class... Arguments> void print(std::FILE *stream, const char *format, const Arguments &...arguments) {
        if (stream) kov_fprintf(stream, format, arguments...);
    }
};

std::vector<text_line> read_lines(line_reader &reader) {
    std::vector<text_line> lines;
    for (text_line line; reader.next(line);)
        lines.push_back(line);
    return lines;
}

// Reports the lines that agree with none of the others.
void report_missing(const std::vector<text_line> &lines, const std::vector<text_line> &others,
                    const tolerance_rules &rules, const char *mark, difference_report &report) {
    std::size_t next = 0; // the files mostly agree in order, so the search begins behind the last match
    for (const text_line &line : lines) {
        std::size_t tried = 0;
        // With no others the loop never runs, so nothing is divided by 0 and each line is reported
        // as missing.
        for (; tried < others.size(); tried++) {
            // Wraps round: after a match with the last of 5 lines next is 5, and the search goes
            // on at 5 % 5 = 0. A match is not used up, so several lines can agree with the same
            // one.
            const std::size_t place = (next + tried) % others.size();
            if (!lines_agree(line, others[place], rules, nullptr)) continue;
            next = place + 1;
            break;
        }
        if (tried == others.size()) report.add(line.number, mark, line.text);
    }
}

} // namespace

int dbg_comp_two_files(const char *path1, const char *path2, int blanks, int mixed, double abs_tol, double rel_tol) {
    kov_printf("\n");
    kov_printf("   File_1 is: %s\n", path1);
    kov_printf("   File_2 is: %s\n", path2);
    const tolerance_rules rules{blanks != 0, mixed != 0, abs_tol, rel_tol};
    line_reader reader1(path1), reader2(path2);
    if (reader1.failed() || reader2.failed()) return file_unreadable;

    difference_report report(path1, path2);
    difference found;
    text_line line1, line2;
    for (bool more = true; more;) {
        // Both are read in each round, so that the counts cover the whole files. Lines pair up by
        // their order among those that count; one extra line therefore shifts all pairs behind it.
        const bool has1 = reader1.next(line1), has2 = reader2.next(line2);
        more = has1 || has2; // what the longer file has left is only counted
        if (has1 && has2 && !lines_agree(line1, line2, rules, &found))
            report.add(line1.number, found.first, found.second);
    }
    // Differences found before a read error stay in the report file, but without a summary.
    if (reader1.failed() || reader2.failed()) return file_unreadable;
    return report.finish(reader1.lines_read(), reader2.lines_read());
}

int dbg_comp_two_files_search(const char *path1, const char *path2, int blanks, int mixed, double abs_tol,
                              double rel_tol) {
    kov_printf("\n   File_1 is: %s\n", path1);
    kov_printf("   File_2 is: %s\n", path2);
    const tolerance_rules rules{blanks != 0, mixed != 0, abs_tol, rel_tol};
    line_reader reader1(path1), reader2(path2);
    const std::vector<text_line> lines1 = read_lines(reader1), lines2 = read_lines(reader2);
    // Checked before anything is reported, so an unreadable file leaves the report file as it was.
    if (reader1.failed() || reader2.failed()) return file_unreadable;

    difference_report report(path1, path2);
    // The mark takes the place of the first text, and the line number belongs to the file that has
    // the line.
    report_missing(lines1, lines2, rules, "<", report);
    report_missing(lines2, lines1, rules, ">", report);
    return report.finish(reader1.lines_read(), reader2.lines_read());
}

int find_string_in_file(const char *path, const char *line, int blanks, int mixed, double abs_tol, double rel_tol) {
    const tolerance_rules rules{blanks != 0, mixed != 0, abs_tol, rel_tol};
    line_reader reader(path);
    text_line sought, found;
    // The sought line skips the reader's filter: an empty one has no words and agrees only with
    // "&" lines and lines of nothing but separators.
    take_line(sought, line);
    while (reader.next(found))
        if (lines_agree(sought, found, rules, nullptr)) return 1;
    // A match found before a read error has already returned 1.
    return reader.failed() ? file_unreadable : 0;
}

// The returned place serves as the next start; an empty word ends such a loop. From 1 in "a, 12"
// it reads "12" with 2 separators and returns 5. A negative start counts as 0.
int dbg_next_word_on_line(const char *line, int start, int *kind, narrow_destination word, int *separators) {
    std::size_t at = std::max(start, 0);
    const line_word found = next_word(line, at);
    if (kind) *kind = found.kind;
    if (separators) *separators = found.separators;
    copy_into(word, found.text);
    return static_cast<int>(at);
}

int dbg_read_word_from_string(const char *line, int start, narrow_destination word, int *separators) {
    return dbg_next_word_on_line(line, start, nullptr, word, separators);
}

// Expects the form that read_word gives: "1.5e+3" is a real, but "1e5", without a sign in the
// exponent, is text.
int dbg_what_is_word(const char *word) {
    const std::string_view text(word);
    if (text.empty()) return dbg_no_word;
    if (text == "*") return dbg_any_word;
    if (text.find_first_of(digits) == text.npos) return dbg_text;

    // There is a digit in the text, so this always finds a place.
    const std::size_t leading_signs = text.find_first_not_of("+-");
    int points = 0, exponents = 0;
    for (std::size_t k = leading_signs; k < text.size(); k++) {
        if (text[k] == '.') {
            points++;
        } else if (begins_with_exponent(text.substr(k)) && is_sign(text[k + 1])) {
            exponents++;
            // Steps over the exponent's sign, which would otherwise make the word a text.
            k++;
        } else if (!is_one_of(digits, text[k])) {
            return dbg_text;
        }
    }
    if (points > 2 || exponents > 1 || leading_signs + exponents > 2) return dbg_text;
    return points + exponents > 0 ? dbg_real : dbg_integer;
}

int is_wildcard_for_string(const char *line) {
    constexpr std::string_view ignored = " \t,\n";
    const std::string_view text(line);
    const std::size_t first = text.find_first_not_of(ignored);
    return first != text.npos && text[first] == '&' && text.find_first_not_of(ignored, first + 1) == text.npos;
}

int compare_two_str_dbl(const char *a, const char *b, int kind_of_b, double abs_tol, double rel_tol) {
    // Lets texts agree that can't be read as numbers, as long as they are the same.
    if (std::strcmp(a, b) == 0) return 0;
    const std::optional<double> left = read_real(a);
    // An integer that can't be read stays empty through the conversion to double, and so counts as
    // different.
    const std::optional<double> right = kind_of_b == dbg_real ? read_real(b) : std::optional<double>(read_integer(b));
    return !left || !right || !reals_agree(*left, *right, abs_tol, rel_tol);
}

int compare_two_str_words(const char *a, const char *b) {
    const int a_is_pattern = string_is_pattern(a), b_is_pattern = string_is_pattern(b);
    // Two patterns, or two plain words, are compared literally. Only this case gives an order as
    // strcmp does; a match of pattern and word gives just 0 or 1.
    if (a_is_pattern == b_is_pattern) return std::strcmp(a, b);
    return a_is_pattern ? !match_user_filter(b, a) : !match_user_filter(a, b);
}
