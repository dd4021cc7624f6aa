// A text is read twice: the first pass says which arguments it wants and of which kind, the second one builds the
// result.
#include "files/messages/numbered_format.h"

#include "base/formatter.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "files/messages/message_warnings.h"
#include "files/messages/numbered_catalogue.h"
#include "files/messages/placeholder_options.h"
#include "files/search/path_forms.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <string>
#include <vector>

namespace {

// The values leave this file as plain ints through get_default_type, where 0 has to mean an
// unknown letter, so unused_argument must stay first.
enum argument_kind {
    unused_argument,
    integer_argument,
    real_argument,
    text_argument,
    tag_argument,
    file_name_argument,
    record_argument,
    directory_argument,
    path_argument,
};

struct conversion_row {
    wchar_t letter;
    argument_kind kind;
    int usual_size;      // width and precision when no width is given; -1: none
    const char *letters; // for the formatter
};

// Upper and lower case are different rows: "d" is an integer, "D" a directory. The row of "w"
// serves both "ws" and "wU"; read_placeholder looks at the second letter and changes the kind for
// the latter.
constexpr conversion_row conversions[] = {
    {L'd', integer_argument, -1, "d"},    {L'i', integer_argument, -1, "i"},   {L'o', integer_argument, -1, "o"},
    {L'u', integer_argument, -1, "u"},    {L'x', integer_argument, -1, "x"},   {L'X', integer_argument, -1, "X"},
    {L'c', integer_argument, -1, "c"},    {L'f', real_argument, 4, "f"},       {L'e', real_argument, 4, "e"},
    {L'g', real_argument, -1, "g"},       {L's', text_argument, -1, "s"},      {L'w', text_argument, -1, "ws"},
    {L't', tag_argument, -1, "ws"},       {L'U', file_name_argument, -1, "s"}, {L'P', record_argument, -1, "s"},
    {L'D', directory_argument, -1, "pd"}, {L'F', path_argument, -1, "pf"},
};

// The terminator has no row either, so a text that ends behind a number, such as "%3", counts as
// malformed.
const conversion_row *find_conversion(wchar_t letter) {
    const auto *row = std::ranges::find(conversions, letter, &conversion_row::letter);
    return row == std::end(conversions) ? nullptr : row;
}

struct placeholder {
    int number; // of its argument
    placeholder_options options;
    argument_kind kind;
    const conversion_row *conversion;
};

// Every number up to the highest must be used, so a text that gives a higher one is wrong.
constexpr int most_arguments = 100;

// Reads what stands behind the "%" and returns the text behind the letters; null when it is malformed.
const wchar_t *read_placeholder(const wchar_t *text, placeholder *found) {
    const wchar_t *const digits = text;
    // The number is held at 100 while digits follow, so a long one cannot overflow: "%250d" goes
    // 2, 25, 100 and is then rejected below. 99 is the highest that passes.
    for (found->number = 0; is_digit(*text); text++)
        found->number = std::min(10 * found->number + (*text - L'0'), most_arguments);
    // At least one digit is required; a plain "%d" is malformed here. The limit also keeps the
    // number a valid index of wanted_kinds.
    if (text == digits || found->number == most_arguments) return nullptr;
    found->options = {};
    if (*text == L'(' && !(text = read_placeholder_options(text + 1, &found->options))) return nullptr;

    found->conversion = find_conversion(*text);
    if (!found->conversion) return nullptr;
    // The kind is kept apart from the row, since "wU" has the row of "w" but wants a file name.
    found->kind = found->conversion->kind;
    // The step past the letter happens in both cases. Only "w" needs a second letter, and "ws"
    // keeps the kind that its row gives.
    if (*text++ != L'w') return text;
    if (*text == L'U')
        found->kind = file_name_argument;
    else if (*text != L's')
        return nullptr;
    return text + 1;
}

// The arguments that the text of the first pass wants, and those that the caller has given.
argument_kind wanted_kinds[most_arguments];
// One more than the highest number met. Entries from here on are left over from earlier texts and
// mean nothing.
int wanted_count;
// For texts these hold pointers to the caller's characters, so the second pass must run while the
// caller's arguments still exist.
std::vector<format_arg> arguments;

// A number may occur several times as long as its kind stays the same: "%0d %0x" is fine, "%0d
// %0ws" is not. Numbers that are skipped get an entry as unused, so "%2d" alone gives three
// entries, of which 0 and 1 stay unused until a later placeholder fills them.
bool want_argument(int number, argument_kind kind) {
    while (wanted_count <= number)
        wanted_kinds[wanted_count++] = unused_argument;
    if (wanted_kinds[number] == unused_argument) wanted_kinds[number] = kind;
    return wanted_kinds[number] == kind;
}

// Formats an argument as its placeholder says. False when it is something else than the letters stand for.
bool append_value(std::wstring *out, const placeholder &place, const char *letters, const format_arg &argument) {
    placeholder_options options = place.options;
    // The usual size steps in only when no width is given. "%0f" is formatted as "%4.4f" and
    // "%0(.2)f" as "%4.2f", while "%0(8)f" keeps its width of 8 and gets no precision.
    if (options.width < 0 && place.conversion->usual_size >= 0) {
        options.width = place.conversion->usual_size;
        if (options.precision < 0) options.precision = place.conversion->usual_size;
    }
    return append_formatted(out, options, letters, argument);
}

// Declared ahead because the calls form a circle: a message formats its arguments, and an argument
// may be a tag whose text is a message again.
bool append_message(std::wstring *out, const wchar_t *text);

// The first pass runs without collect here, since the outer message is still being built and its
// list of wanted arguments must stay. A text with placeholders, or a malformed one, yields a
// warning and an empty string. This also ends the recursion after one level, because a text
// without placeholders cannot name another tag.
std::wstring text_of_tag(int tag) {
    std::wstring result;
    const wchar_t *text = mstg_lookup_tag_check(tag);
    if (text && msgt_firstpass_fmt(text, 0) != 0)
        mstg_warning("parameters in %%t conversion: %ws", text);
    else if (text)
        append_message(&result, text);
    return result;
}

// A wide name is converted directly, a narrow one by way of a wide copy. Null narrow texts and
// arguments of other kinds skip the conversion: append_value makes an empty text of the former and
// returns false for the latter.
bool append_file_name(std::wstring *out, const placeholder &place, const char *letters, const format_arg &generic) {
    if (generic.kind == format_arg::wide_text)
        return append_value(out, place, letters, sys_generic_to_filename(generic.wide));
    if (generic.kind != format_arg::narrow_text || !generic.text) return append_value(out, place, letters, generic);
    const std::string name = to_narrow(sys_generic_to_filename(to_wide(generic.text).c_str()));
    return append_value(out, place, letters, name.c_str());
}

// The record becomes absolute.
bool append_record(std::wstring *out, const placeholder &place, const format_arg &argument) {
    // The pointer may be used as a record only after this check, and the constness goes because
    // the caller's own record is changed.
    if (argument.kind != format_arg::address) return false;
    auto *record = static_cast<KovFile *>(const_cast<void *>(argument.pointer));
    concat_vzo_paths(vzo_get_cur_dir(), record);
    char name[vzo_name_room];
    return vzo_get_full_name(record, name) == 0 && append_value(out, place, place.conversion->letters, name);
}

// The number must be below the size of the argument list; append_message checks that before it
// calls.
bool append_argument(std::wstring *out, const placeholder &place) {
    const format_arg &argument = arguments[place.number];
    const char *letters = place.conversion->letters;
    // Only a warning: a null text is still formatted, as an empty one.
    if (is_null_text(argument)) mstg_warning("Null pointer");
    // The placeholder decides, not the argument. Where the two don't match, the result is false
    // and the whole message fails.
    switch (place.kind) {
    case tag_argument:
        return argument.kind == format_arg::integer &&
               append_value(out, place, letters, text_of_tag(static_cast<int>(argument.whole)).c_str());
    case file_name_argument:
        return append_file_name(out, place, letters, argument);
    case record_argument:
        return append_record(out, place, argument);
    default:
        return append_value(out, place, letters, argument);
    }
}

// On failure the part that was already built stays in the output, so a caller has to drop it. None
// of the escape letters is a percent sign, so this pass meets the same placeholders as the first
// one.
bool append_message(std::wstring *out, const wchar_t *text) {
    while (*text) {
        wchar_t special;
        if (*text == L'\\' && get_special_char(text[1], &special)) {
            *out += special;
            text += 2;
        } else if (text[0] == L'%' && text[1] == L'%') {
            *out += L'%';
            text += 2;
        } else if (*text == L'%') {
            placeholder found;
            text = read_placeholder(text + 1, &found);
            // The size is checked again because this pass can be called without
            // mstg_setup_arg_list having accepted the arguments.
            if (!text || found.number >= static_cast<int>(arguments.size()) || !append_argument(out, found))
                return false;
        } else {
            const wchar_t *end = text + 1; // a backslash that begins no escape stands for itself
            while (*end && *end != L'%' && *end != L'\\')
                end++;
            out->append(text, end);
            text = end;
        }
    }
    return true;
}

} // namespace

// The two strings run in parallel: "n" is at position 1 of the first, and the newline at position
// 1 of the second. A new escape needs an entry at the same place in both.
int get_special_char(wchar_t letter, wchar_t *character) {
    constexpr std::wstring_view letters = L"\\ntrfb\"/", characters = L"\\\n\t\r\f\b\"/";
    const std::size_t row = letters.find(letter);
    if (row == letters.npos) return 0;
    *character = characters[row];
    return 1;
}

// The options are the fixed text "4.4" for any row with a usual size, so a row with a size other
// than 4 needs a change here too.
int get_default_type(wchar_t letter, int *kind, const char **options) {
    const conversion_row *row = find_conversion(letter);
    *kind = row ? row->kind : unused_argument;
    *options = row && row->usual_size >= 0 ? "4.4" : "";
    return *kind;
}

// The count is the highest number plus one, not the number of placeholders: "%1ws %1ws" gives 2.
// Conflicting kinds are noticed only with collect set. After -1 the wanted list may be half filled
// and must not be used.
int msgt_firstpass_fmt(const wchar_t *text, int collect) {
    int count = 0;
    if (collect) wanted_count = 0;
    while ((text = std::wcschr(text, L'%'))) {
        // Both signs are passed at once, or the second one would be read as the start of a
        // placeholder.
        if (text[1] == L'%') {
            text += 2;
            continue;
        }
        placeholder found;
        text = read_placeholder(text + 1, &found);
        if (!text || (collect && !want_argument(found.number, found.kind))) return -1;
        count = std::max(count, found.number + 1);
    }
    return count;
}

// Surplus arguments are accepted. "%0d %2d" is refused even with three arguments, because nothing
// tells the kind of number 1.
int mstg_setup_arg_list(format_args args) {
    arguments.assign(args.begin(), args.end());
    return args.size() >= wanted_count &&
           std::find(wanted_kinds, wanted_kinds + wanted_count, unused_argument) == wanted_kinds + wanted_count;
}

wchar_t *mstg_secondpass_fmt(const wchar_t *text) {
    static std::wstring result, next; // two, for the last result may be an argument of the next message
    // The last result stays untouched until the new one is complete, so it can be read as an
    // argument meanwhile. A failed message leaves it in place as well.
    next.clear();
    if (!append_message(&next, text)) return nullptr;
    result.swap(next);
    return result.data();
}

// The steps share the wanted list and the arguments, so their order is fixed: collect from this
// text, check the arguments against it, then build.
wchar_t *vws_mstg_put(wide_destination buffer, int tag, format_args args) {
    [[maybe_unused]] static const int is_initialised = mstg_runtime_init();
    const wchar_t *text = mstg_lookup_tag_check(tag);
    if (!text) return nullptr;
    if (msgt_firstpass_fmt(text, 1) < 0) {
        mstg_warning("Message tag: %d - format string error", tag);
        return nullptr;
    }
    if (!mstg_setup_arg_list(args)) {
        mstg_warning("argument list error");
        return nullptr;
    }
    wchar_t *result = mstg_secondpass_fmt(text);
    if (!result) mstg_warning("Message tag: %d - invalid format string", tag);
    return result && buffer.text ? cut_text(buffer, result) : result;
}
