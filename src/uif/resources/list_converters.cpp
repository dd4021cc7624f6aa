/*
 * Turns the text of an attribute into a growable array, or into one pair of colours, and answers
 * null when nothing was added. Simple lists are taken word by word with next_token, which moves
 * the text pointer on. Commands go through command_words, which remembers between words where a
 * function stands. Columns of tables are first cut at the semicolons, and a column_format tells
 * their two kinds apart, as a record_format does for node types and tree columns. The colours
 * carry over from one call to the next.
 */
#include "uif/resources/list_converters.h"

#include "base/growable_array.h"
#include "uif/commands.h"
#include "uif/resources/colors.h"
#include "uif/resources/keyword_converters.h"
#include "uif/resources/words.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/warning.h"

#include <cwchar>

namespace {

// The element's type follows from the list alone, so that nullptr or a pair in braces can be
// passed and converts to it.
template <class T> void append(T **list, std::type_identity_t<T> element) {
    xar_alloc_or_append(list, 1, 4, &element);
}

// A word that does not start with a number gives 0, and what follows the digits is dropped: "12px"
// gives 12.
int to_int(const wchar_t *word) {
    return static_cast<int>(std::wcstol(word, nullptr, 10));
}

} // namespace

wchar_t **ws_to_string_list(wchar_t *text) {
    wchar_t **list = nullptr;
    while (const wchar_t *const word = next_token(&text))
        append(&list, copy_of_ws(word));
    return list;
}

wchar_t **ws_to_lang_string_list(wchar_t *text) {
    wchar_t **list = nullptr;
    while (const wchar_t *const word = next_token(&text))
        append(&list, kovuif_get_after_bar(word));
    return list;
}

// A last name without a label stays in the list and makes the count odd, which is how are_pairs
// notices it for option columns.
wchar_t **ws_to_lang_itemlist(wchar_t *text) {
    wchar_t **list = nullptr;
    while (const wchar_t *const name = next_token(&text)) {
        append(&list, copy_of_ws(name));
        if (const wchar_t *const label = next_token(&text)) append(&list, kovuif_get_after_bar(label));
    }
    return list;
}

int *ws_to_int_list(wchar_t *text) {
    int *list = nullptr;
    while (const wchar_t *const word = next_token(&text))
        append(&list, to_int(word));
    return list;
}

number_pair *ws_to_int_pair_list(wchar_t *text) {
    number_pair *list = nullptr, pair;
    while (uif_get_int_pair(&text, &pair.first, &pair.second))
        append(&list, pair);
    return list;
}

// The text ( 3, right ) becomes the pair {2, justification::right}.
number_pair *ws_to_justification_list(wchar_t *text) {
    number_pair *list = nullptr, pair;
    while (uif_get_justication_pair(&text, &pair.first, &pair.second))
        append(&list, {pair.first - 1, pair.second});
    return list;
}

number_pair *ws_to_color_definition(wchar_t *text) {
    // Static, so that a definition with only one of the colours takes the other from an earlier
    // call. Both are -1 at first.
    static number_pair colors = {-1, -1};
    number_pair *value = nullptr;
    while (const wchar_t *const keyword = next_token(&text)) {
        const wchar_t *const color = next_token(&text);
        // A wrong pair costs a warning and the loop goes on with the next two words, so the result
        // is null only when no pair was good.
        if (!color || !_uif_process_color_definition(keyword, color, &colors)) {
            uif_warning(warning_type::warning, "Invalid color definition on line %d\n", get_line_num());
            continue;
        }
        if (!value) value = getmem_records<number_pair>();
        *value = colors;
    }
    return value;
}

// The list takes over the narrow copy of a sequence that parses. One that does not is released and
// left out, and the rest are still read. The parse is only a test: key and the modifiers are not
// kept.
char **ws_to_shortcut_keys(wchar_t *text) {
    char **list = nullptr;
    while (const wchar_t *const word = next_token(&text)) {
        char *const sequence = narrow_copy(word), *key = nullptr;
        int shift, control, alt;
        if (_uif_parse_key_sequence(sequence, &key, &shift, &control, &alt))
            append(&list, sequence);
        else
            rlsmem(sequence);
        rlsmem(key);
    }
    return list;
}

// Execute arguments

namespace {

// Where the words of a command stand to a function: behind its name, or among its arguments.
class command_words {
public:
    wchar_t **list = nullptr;

    bool add(wchar_t *word); // false, with an error, when it is out of place

private:
    bool open_function(wchar_t **word);
    bool open_arguments(wchar_t **word);
    bool close_arguments(wchar_t **word);
    void add_text(const wchar_t *text) {
        if (*text) append(&list, copy_of_ws(text));
    }

    // Never both true: open_function refuses to start inside arguments, and open_arguments clears
    // the first as it sets the second.
    bool is_behind_function = false, is_in_arguments = false;
};

bool refuse(const char *error) {
    uif_warning(warning_type::error, error);
    return false;
}

// One word can hold a whole call, so the name, '[' and ']' are handled in this order, each step
// moving word past what it took. "@marked[all]" gives "@marked", "[", "all" and "]", the same as
// with blanks between them.
bool command_words::add(wchar_t *word) {
    if (std::wcschr(word, L'@') && !open_function(&word)) return false;
    if (std::wcschr(word, L'[') && !open_arguments(&word)) return false;
    if (std::wcschr(word, L']') && !close_arguments(&word)) return false;
    // Text that is left over parts the name from a later '['. After a bare "@marked" nothing is
    // left, and the flag stays set for the next word.
    if (*word) is_behind_function = false;
    add_text(word);
    return true;
}

bool command_words::open_function(wchar_t **word) {
    if (is_in_arguments) return refuse("cannot have nested functions");
    const std::size_t length = std::wcscspn(*word, L"[");
    append(&list, copy_of_ws_n(*word, static_cast<int>(length)));
    *word += length;
    return is_behind_function = true;
}

bool command_words::open_arguments(wchar_t **word) {
    if (!is_behind_function || is_in_arguments) return refuse("Invalid use of function parameter delimiter '['");
    // The bracket must begin what is left of the word: behind "@marked", a word like "all[" is
    // refused here.
    if (**word != L'[') return refuse("Invalid position of function parameter delimiter '['");
    add_text(L"[");
    ++*word;
    is_behind_function = false;
    return is_in_arguments = true;
}

bool command_words::close_arguments(wchar_t **word) {
    if (!is_in_arguments) return refuse("Invalid use of function parameter delimiter ']'");
    // The last argument may touch the bracket, so the text before it goes in first; add_text drops
    // it when it is empty.
    add_text(text_up_to(word, L']'));
    add_text(L"]");
    is_in_arguments = false;
    return true;
}

} // namespace

// The first word out of place ends the reading, and the elements before it are kept.
wchar_t **ws_to_exec_string_list(wchar_t *text) {
    command_words command;
    while (wchar_t *const word = next_token(&text))
        if (!command.add(word)) break;
    return command.list;
}

// Columns of tables

namespace {

// What differs between the kinds of columns: how the texts behind the number are read, which count
// is complete, and the message for each failure. Each message takes the line number.
struct column_format {
    wchar_t **(*read_texts)(wchar_t *text);
    bool (*is_complete)(int texts);
    const char *incomplete, *malformed, *none;
};

// Zero needs its own test, because 0 % 2 is 0 as well.
bool are_pairs(int texts) {
    return texts > 0 && texts % 2 == 0;
}
bool are_two(int texts) {
    return texts == 2;
}

constexpr column_format option_columns = {
    ws_to_lang_itemlist,
    are_pairs,
    "Should have name and label for each OptionColumn entry (line %u)",
    "Malformed OptionColumns data at line %u",
    "No valid OptionColumns data found on line %u",
};
constexpr column_format check_columns = {
    ws_to_lang_string_list,
    are_two,
    "Should have two labels for CheckColumns (line %u)",
    "Malformed CheckColumns data at line %u",
    "No valid CheckColumns data found on line %u",
};

// For "2 on On off Off", wcstol reads 2 and leaves texts pointing behind it; the column is stored
// as 1 with four texts. When there is no number, texts still equals text.
bool read_column(wchar_t *text, const column_format &format, uif_column_texts *column) {
    wchar_t *texts;
    const long number = std::wcstol(text, &texts, 10);
    if (texts == text || number < 1) {
        uif_warning(warning_type::error, format.malformed, get_line_num());
        return false;
    }
    *column = {static_cast<int>(number) - 1, format.read_texts(texts)};
    if (format.is_complete(xar_count_func(&column->texts))) return true;
    uif_warning(warning_type::error, format.incomplete, get_line_num());
    return false;
}

// A semicolon at the end is allowed, since the loop stops when only blanks remain. The first wrong
// column ends the reading and those before it are kept; if there are none, the warning follows the
// error.
uif_column_texts *read_columns(wchar_t *text, const column_format &format) {
    uif_column_texts *list = nullptr, column;
    while (*(text = uif_ws_skip_whitespace(text))) {
        if (!read_column(text_up_to(&text, L';'), format, &column)) break;
        append(&list, column);
    }
    if (!list) uif_warning(warning_type::warning, format.none, get_line_num());
    return list;
}

} // namespace

uif_column_texts *ws_to_table_option_data(wchar_t *text) {
    return read_columns(text, option_columns);
}
uif_column_texts *ws_to_table_check_data(wchar_t *text) {
    return read_columns(text, check_columns);
}

// Node types and tree columns

namespace {

constexpr uif_keyword uif_graph_nodetype_kwd_tran[] = {
    {"Name", node_type_attribute::name},
    {"HelpText", node_type_attribute::help_text},
    {"PrefixString", node_type_attribute::prefix},
    {"AppendString", node_type_attribute::suffix},
};
constexpr uif_keyword uif_tree_treecolumn_kwd_tran[] = {
    {"Name", tree_column_attribute::name},
    {"Title", tree_column_attribute::title},
    {"Width", tree_column_attribute::width},
    {"Justify", tree_column_attribute::justify},
};

// No keyword may have the code 0, which find_keyword answers for an unknown word.
struct record_format {
    std::span<const uif_keyword> keywords; // the first begins a record
    const char *unknown_keyword, *no_record, *no_value;
};
constexpr record_format node_types = {
    uif_graph_nodetype_kwd_tran,
    "Invalid keyword <%ws> for Node Type",
    "No Node Type Name to apply attribute <%ws> to",
    "NodeType requires type/value pairs",
};
constexpr record_format tree_columns = {
    uif_tree_treecolumn_kwd_tran,
    "Invalid keyword <%ws> for Tree column",
    "No TreeColumn Name to apply attribute <%ws> to",
    "TreeColumn requires type/value pairs",
};

// Here "center" is no justification.
int column_justification(const wchar_t *word) {
    // An unknown word gives 0 and ends in the warning, as "center" does; "centre" is still taken.
    const int code = find_keyword(justifications, word);
    if (code && wu_strcmp_s(word, "center") != 0) return code;
    uif_warning(warning_type::warning, "Unknown justification keyeord %ws, using UIF_JUSTIFY_LEFT", word);
    return justification::left;
}

// Texts are copies that belong to the record, while width and justify are plain numbers.
// free_records tells them apart by the same ids, so another numeric attribute has to be added
// there too.
uif_data record_value(int id, const wchar_t *word) {
    switch (id) {
    case node_type_attribute::name:
    case tree_column_attribute::name:
        return narrow_copy(word);
    case tree_column_attribute::width:
        return to_int(word);
    case tree_column_attribute::justify:
        return column_justification(word);
    default:
        return copy_of_ws(word);
    }
}

// Each record is an array of its own inside the outer one, so its texts go first, then the record,
// and the outer array last.
void free_records(uif_attr **records) {
    for (uif_attr *record : xar_elements(records)) {
        for (const uif_attr &value : xar_elements(record))
            if (value.id != tree_column_attribute::width && value.id != tree_column_attribute::justify)
                rlsmem(attr_value<void *>(value));
        xar_free(&record);
    }
    xar_free(&records);
}

// Reads one keyword with its value; false, with an error, when something is wrong.
bool read_into_records(const wchar_t *keyword, const wchar_t *value, const record_format &format, uif_attr ***records) {
    // The checks come before the first change, so a pair that fails leaves the records as they
    // were. An unknown keyword is reported before a missing record, and that before a missing
    // value.
    const int id = find_keyword(format.keywords, keyword);
    const bool is_new = id == format.keywords[0].code;
    const char *error = !id ? format.unknown_keyword : !is_new && !*records ? format.no_record : nullptr;
    if (!error && !value) error = format.no_value;
    if (error) {
        uif_warning(warning_type::error, error, keyword);
        return false;
    }
    // The first keyword opens an empty record, and values go to the last one: "Name part HelpText
    // x Name group" makes two records, with two attributes and one.
    if (is_new) append(records, nullptr);
    uif_add_xar_arg(xar_last(records), id, record_value(id, value));
    return true;
}

// A keyword at the end of the text gets a null value, which is an error. One error gives up the
// whole list, with the records already read.
uif_attr **read_records(wchar_t *text, const record_format &format) {
    uif_attr **records = nullptr;
    while (const wchar_t *const keyword = next_token(&text)) {
        if (read_into_records(keyword, next_token(&text), format, &records)) continue;
        free_records(records);
        return nullptr;
    }
    return records;
}

} // namespace

uif_attr **uif_ws_to_node_types(wchar_t *text) {
    return read_records(text, node_types);
}
uif_attr **uif_ws_to_tree_cols(wchar_t *text) {
    return read_records(text, tree_columns);
}
