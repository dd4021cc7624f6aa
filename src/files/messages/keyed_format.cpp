/*
 * Puts arguments into message texts and hands the result to a buffer or a stream. format_message
 * walks through the text, copies what is plain, and lets append_placeholder deal with "%", a
 * digit, options in brackets and a letter. Colour marks stay in the text until the end, and become
 * escape sequences only if the message begins with "%Q". msg_fmt_ takes the text itself, while
 * smsg_put_buffer_ and fmsg_put_ take a key, which is its own text when the catalogue has none.
 */
#include "files/messages/keyed_format.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/messages/colour_escapes.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/placeholder_options.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int longest_message = 1024;

// Placeholders

struct conversion {
    wchar_t letter;
    const char *letters; // for the formatter
    // Applies when the placeholder brings no options in brackets.
    placeholder_options usual;
};

const conversion conversions[] = {
    {L'd', "d", {}}, {L'f', "f", {4, 4, {}}}, {L'e', "e", {4, 4, {}}}, {L'g', "g", {}},
    {L's', "s", {}}, {L'w', "ws", {}},        {L'S', "s", {}},         {L'W', "ws", {}},
};

// Whether four digits behind the point would hide what the number is.
bool needs_exponent(double number) {
    // 0.00005 becomes 0.5 when multiplied by 10000, so four digits would lose it and the answer is
    // true. 20000.5 leaves no fraction and stays as it is, and so does 0. Above 1e16 the answer is
    // always true.
    const double magnitude = std::fabs(number);
    if (magnitude > 1e16) return true;
    if (magnitude >= 1e-4 && magnitude <= 10000) return false;
    const double digits = magnitude * 10000, fraction = digits - std::floor(digits);
    return fraction > 0.05 && fraction < 0.95;
}

bool is_text(const format_arg &argument) {
    return argument.kind == format_arg::narrow_text || argument.kind == format_arg::wide_text;
}

// The text of another message, or its key when there is none.
std::wstring message_of(const format_arg &key) {
    const bool is_wide = key.kind == format_arg::wide_text;
    const std::wstring wide = is_wide ? key.wide : to_wide(key.text);
    const wchar_t *text = msg_find_ws(wide.c_str(), is_wide);
    return text ? text : wide;
}

bool append_argument(std::wstring *out, const conversion &as, const placeholder_options *options,
                     const format_arg &argument) {
    // Options in brackets replace the usual ones altogether.
    const placeholder_options &used = options ? *options : as.usual;
    // A null text is no key to look up; it goes on to the formatter like other arguments.
    if ((as.letter == L'S' || as.letter == L'W') && is_text(argument) && !is_null_text(argument))
        return append_formatted(out, used, as.letters, message_of(argument).c_str());
    // Options in brackets also rule out the change to an exponent, so "f" then stays "f".
    const bool has_exponent =
        as.letter == L'f' && !options && argument.kind == format_arg::real && needs_exponent(argument.number);
    return append_formatted(out, used, has_exponent ? "e" : as.letters, argument);
}

// Appends what the placeholder at text stands for and returns the text behind it; null on failure.
const wchar_t *append_placeholder(std::wstring *out, const wchar_t *text, format_args args) {
    // The caller has seen that a digit follows the "%". It is the only one: in "%12d" the number
    // is 1, and the "2" is refused as an unknown type.
    const int number = text[1] - L'0';
    placeholder_options options;
    const bool has_options = text[2] == L'(';
    text = has_options ? read_placeholder_options(text + 3, &options) : text + 2;
    // Options that can't be read and a letter that isn't in the table both end up at the end of
    // the table, and so in one error.
    const auto *as = text ? std::ranges::find(conversions, *text, &conversion::letter) : std::end(conversions);
    if (as == std::end(conversions)) {
        kov_printf(" msg_format : %%%c : unknown type\n check messages text file \n", text ? *text : L'(');
        return nullptr;
    }
    // The number is compared with the count first, as only then may the argument be fetched.
    if (number >= args.size() || !append_argument(out, *as, has_options ? &options : nullptr, args[number])) {
        kov_printf(" msg_format : %%%d%c : no such argument\n check messages text file \n", number, *text);
        return nullptr;
    }
    return text + 1;
}

// Colours

// The length of a mark: "%Q" for the colour of messages, "%3q" for another one; 0 when the text begins with none.
int colour_mark(const wchar_t *text, int *colour) {
    *colour = get_message_text_color();
    // The characters are tested from left to right, so a text that ends early is not read beyond
    // its terminator.
    if (text[0] != L'%') return 0;
    if (text[1] == L'Q') return 2;
    if (!is_digit(text[1]) || (text[2] != L'q' && text[2] != L'Q')) return 0;
    *colour = text[1] - L'0';
    return 3;
}

// The mark at the beginning only says that there are colours.
std::wstring with_colours(const wchar_t *text) {
    std::wstring result;
    int colour;
    // Steps over the opening mark, which gives no sequence of its own: "%Qab%3qcd" becomes "ab",
    // the sequence for colour 3 and "cd".
    text += colour_mark(text, &colour);
    while (*text) {
        if (const int length = colour_mark(text, &colour)) {
            wchar_t escape[color_escape_length];
            // The sequence has no terminator, so it is appended as a range up to the place
            // returned.
            result.append(escape, put_color_escape_seq(escape, colour));
            text += length;
        } else {
            result += *text++;
        }
    }
    return result;
}

bool format_message(std::wstring *out, const wchar_t *original, format_args args) {
    const std::wstring copy = original; // a text that was looked up may go when a placeholder looks up another one
    const wchar_t *text = copy.c_str();
    int colour;
    while (*text) {
        if (*text != L'%') {
            *out += *text++;
        } else if (text[1] == L'%') {
            *out += L'%';
            text += 2;
        } else if (const int length = colour_mark(text, &colour)) {
            // Marks are tried before placeholders because "%3q" has a digit too and would fail
            // there as an unknown type. They are copied unchanged, since the end of this function
            // decides about them.
            out->append(text, length);
            text += length;
        } else if (!is_digit(text[1])) {
            kov_printf(" msg_format : non digit after %% \n");
            return false;
        } else if (!(text = append_placeholder(out, text, args))) {
            return false;
        }
    }
    // Works on the finished message, so marks that came in with an argument's text count as well.
    if (out->starts_with(L"%Q")) *out = with_colours(out->c_str());
    return true;
}

bool format_message_of_key(std::wstring *out, const char *key, format_args args) {
    const std::wstring wide = to_wide(key);
    const wchar_t *text = msg_find_ws(wide.c_str(), 0);
    return format_message(out, text ? text : wide.c_str(), args);
}

} // namespace

// Returns -1 and leaves the buffer alone when the text can't be formatted. A message that is too
// long is cut without a report.
int msg_fmt_(wide_destination out, int size, const wchar_t *text, format_args args) {
    std::wstring message;
    if (!format_message(&message, text, args)) return -1;
    // The smaller of size and room holds, and a negative size counts as 0.
    cut_text(wide_destination{out.text, std::min<std::size_t>(out.room, std::max(size, 0))}, message);
    return 0;
}

wchar_t *smsg_put_buffer_(wide_destination out, int size, const char *key, format_args args) {
    if (!out.text || !key) return nullptr;
    if (size > longest_message && get_run_mode() != 0)
        kov_printf("smsg_put_buffer: Excessive sized buffer %d using %d for msg > %s <\n", size, longest_message, key);
    std::wstring message;
    if (!format_message_of_key(&message, key, args)) return nullptr;

    // A size below 1 asks for the longest message, and 2000 is cut to 1024.
    const std::size_t wanted = size < 1 ? longest_message : std::min(size, longest_message);
    const std::size_t room = std::min(wanted, out.room);
    // The room includes the terminator: 10 characters in a room of 8 lose 3, and 7 stay.
    if (message.size() >= room && get_run_mode() != 0)
        kov_printf("Message >%ws< has been truncated by %d characters\n", message.c_str(), message.size() - room + 1);
    return cut_text(wide_destination{out.text, room}, message);
}

int fmsg_put_(std::FILE *stream, const char *key, format_args args) {
    std::wstring message;
    if (!key || !format_message_of_key(&message, key, args)) return -1;
    // A backslash and an "n" in the message become one newline, and the search goes on behind it.
    for (std::size_t place = 0; (place = message.find(L"\\n", place)) != message.npos; place++)
        message.replace(place, 2, L"\n");
    // An empty message prints no characters, which is no failure.
    return kov_fprintf(stream, "%ws", message.c_str()) > 0 || message.empty() ? 0 : -1;
}
