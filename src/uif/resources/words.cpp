#include "uif/resources/words.h"

#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "uif/attributes.h"
#include "uif/resources/keyword_converters.h"
#include "uif/resources/vocabulary_table.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/warning.h"

#include <climits>

namespace {

int keeps_escaped_newlines;
int token_number;

bool is_blank(wchar_t character) {
    return character == L' ' || character == L'\t';
}

bool is_digit(wchar_t character) {
    return character >= L'0' && character <= L'9';
}

bool is_escaped(const wchar_t *text, wchar_t character) {
    return text[0] == L'\\' && text[1] == character;
}

// A word as it stands in the text, between its quotes if it has some.
struct word_place {
    wchar_t *begin, *end;
    wchar_t *next; // behind the quote or blank that ends it
    bool is_quoted;
};

// The next quote that is not doubled, or the end of the text.
wchar_t *find_quote(wchar_t *text) {
    while (*text && (text[0] != L'"' || text[1] == L'"'))
        text += *text == L'"' ? 2 : 1;
    return text;
}

bool find_word(wchar_t *text, word_place *word) {
    if (*text == L'"') {
        wchar_t *const quote = find_quote(text + 1);
        *word = {text + 1, quote, quote + 1, true};
        if (*quote) return true;
        uif_warning(warning_type::warning, "Missing quote on line %0d\n", get_line_num());
        word->next = quote;
        return false;
    }
    wchar_t *end = text;
    while (*end && !is_blank(*end))
        end++;
    *word = {text, end, *end ? end + 1 : end, false};
    return end != text;
}

// Writes the word as it is meant; out may be where it stands.
void write_word(const word_place &word, bool with_newlines, wchar_t *out) {
    for (const wchar_t *text = word.begin; text < word.end; text++) {
        if (word.is_quoted && *text == L'"') text++;
        if (keeps_escaped_newlines && !word.is_quoted && is_escaped(text, L'\n')) {
            text++;
        } else if (with_newlines && is_escaped(text, L'n')) {
            *out++ = L'\n';
            text++;
        } else {
            *out++ = *text;
        }
    }
    *out = L'\0';
}

constexpr int most_digits = 12;

struct number_messages {
    const char *too_long, *not_a_number;
};
constexpr number_messages first_number = {
    "UIF: Integer too big in first number of pair on line %0d ( Max num chars is %1d).",
    "UIF: bad first number in number pair on line %0d.",
};
constexpr number_messages second_number = {
    "UIF: Integer too big in second number of pair on line %0d ( Max num chars is %1d).",
    "UIF: bad second number in number pair on line %0d.",
};

bool read_number(wchar_t **cursor, int *number, const number_messages &messages) {
    wchar_t *const digits = *cursor;
    while (is_digit(**cursor))
        ++*cursor;
    if (*cursor == digits) return false;
    if (*cursor - digits > most_digits) {
        uif_warning(warning_type::warning, messages.too_long, get_line_num(), most_digits);
        return false;
    }
    const long value = std::wcstol(digits, nullptr, 10);
    if (value > INT_MAX) {
        uif_warning(warning_type::warning, messages.not_a_number, get_line_num());
        return false;
    }
    *number = static_cast<int>(value);
    return true;
}

// Blanks with one comma among them.
bool skip_comma(wchar_t **cursor) {
    int commas = 0;
    for (; is_blank(**cursor) || **cursor == L','; ++*cursor)
        commas += **cursor == L',';
    if (commas > 1)
        uif_warning(warning_type::warning,
                    "UIF: more than one comma in the separating characters between values in pair on line %0d.",
                    get_line_num());
    if (commas == 0)
        uif_warning(warning_type::warning,
                    "UIF: bad separating characters between two values in pair on line %0d.\n"
                    "(Separating characters must be either space, tab, or comma. There must be one comma)",
                    get_line_num());
    return commas == 1;
}

bool read_first_of_pair(wchar_t **cursor, int *number) {
    *cursor = uif_ws_skip_whitespace(*cursor);
    return read_number(cursor, number, first_number) && **cursor && skip_comma(cursor);
}

wchar_t *find_delimiter(wchar_t *text, wchar_t delimiter) {
    if (delimiter == L'"') return find_quote(text);
    while (*text && *text != delimiter) {
        if (*text == L'"') text = find_quote(text + 1);
        if (*text) text++;
    }
    return text;
}

int read_integer(const wchar_t *text) {
    wchar_t *end;
    const long value = std::wcstol(text, &end, 10);
    if (end == text) uif_warning(warning_type::warning, "Warning, possible failure from watoi in uif_cvt_ws_to_arg.");
    return static_cast<int>(value);
}

} // namespace

int _uif_set_include_escape(int flag) {
    return keeps_escaped_newlines = flag;
}
int _uif_get_include_escape() {
    return keeps_escaped_newlines;
}

void ResetTokenNum() {
    token_number = 0;
}
void IncrTokenNum() {
    token_number++;
}
int GetTokenNum() {
    return token_number;
}

wchar_t *uif_ws_skip_whitespace(wchar_t *text) {
    for (;;) {
        if (is_blank(*text))
            text++;
        else if (keeps_escaped_newlines && is_escaped(text, L'\n'))
            text += 2;
        else
            return text;
    }
}

bool is_word(const wchar_t *word, const char *name) {
    return word && wu_strcmp_s(word, name) == 0;
}

wchar_t *next_token(wchar_t **cursor) {
    *cursor = uif_ws_skip_whitespace(*cursor);
    return uif_get_token(cursor);
}

wchar_t *uif_get_token(wchar_t **cursor) {
    word_place word;
    const bool is_found = find_word(*cursor, &word);
    *cursor = word.next;
    if (!is_found) return nullptr;
    write_word(word, !keeps_escaped_newlines, word.begin);
    IncrTokenNum();
    return word.begin;
}

wchar_t *uif_get_copy_of_token(wchar_t **cursor) {
    word_place word;
    const bool is_found = find_word(*cursor, &word);
    *cursor = word.next;
    if (!is_found) return nullptr;
    auto *const copy = getmem_records<wchar_t>(word.end - word.begin + 1);
    write_word(word, false, copy);
    IncrTokenNum();
    return copy;
}

wchar_t *text_up_to(wchar_t **cursor, wchar_t delimiter) {
    wchar_t *const text = *cursor, *const end = find_delimiter(text, delimiter);
    *cursor = *end ? end + 1 : end;
    *end = L'\0';
    return text;
}

wchar_t *uif_get_delimited_wstr(wchar_t **cursor, wchar_t delimiter) {
    if (*find_delimiter(*cursor, delimiter)) return text_up_to(cursor, delimiter);
    const wchar_t shown[] = {delimiter, L'\0'};
    uif_warning(warning_type::warning, "Missing %ws (or \") on line %d\n", shown, get_line_num());
    return nullptr;
}

int uif_get_int_pair(wchar_t **cursor, int *first, int *second) {
    if (!read_first_of_pair(cursor, first) || !read_number(cursor, second, second_number)) return 0;
    IncrTokenNum();
    return 1;
}

int uif_get_justication_pair(wchar_t **cursor, int *number, int *justification) {
    if (!read_first_of_pair(cursor, number)) return 0;
    const wchar_t *const word = uif_get_token(cursor);
    if (!word) {
        uif_warning(warning_type::warning, "UIF: Missing justification specification on line %0d.\n", get_line_num());
        return 0;
    }
    *justification = find_keyword(justifications, word);
    if (*justification) return 1;
    uif_warning(warning_type::warning, "UIF: Unknown justification specification (%ws) on line %0d.\n", word,
                get_line_num());
    return 0;
}

int uif_cvt_ws_to_arg_val(wchar_t *text, int id, int type, uif_word *value) {
    const uif_text_converter converter = kovuif_res_ws_cvtr_of(id);
    *value = 0;
    if (type == value_type::integer)
        *value = read_integer(text);
    else if (converter && type != value_type::flag)
        *value = converter(text);
    else if (type == value_type::string)
        *value = to_word(copy_of_ws(text));
    else if (type == value_type::keyword || type == value_type::list)
        kov_printf("got \"%ws\"\n", text);
    return 1;
}
