// Whole tables described in one record. Each thing that the record can hold is a row of a table, which says what its
// index means, and how it is kept.
#include "base/growable_array.h"
#include "uif/classes/table/find_table.h"
#include "uif/classes/table/table_texts.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <utility>

using text_or_none = std::optional<std::wstring>;

// Collects what an application says about a table, until uif_table_configure or uif_table_update
// applies the record and deletes it. The two filling calls check the index and then let a rule
// store the value. What was never said stays 0, empty or none, and the applying code relies on
// that to use what the resource file has or to leave the table alone.
struct table_config {
    // The vectors take their sizes from columns and rows, which works because those two are
    // declared first and so are initialised first.
    table_config(int column_count, int row_count)
        : columns(column_count), rows(row_count), headers(columns), row_labels(rows) {}

    int columns, rows; // 0 rows where it says nothing about row labels
    // None differs from an empty text: it is handed on as a null pointer.
    std::vector<text_or_none> headers, row_labels;
    // The vectors have their full size from the start, so only these flags tell an update whether
    // a header or label was ever given.
    bool headers_set = false, row_labels_set = false;
    std::vector<number_pair> editable, multi_line, widths;  // {column from 1, value}
    std::vector<number_pair> column_just, header_just;      // {column from 0, justification}
    std::vector<int> file_columns, file_headers, file_rows; // from 1
    // 0 stands for not said, which is why the setters of the visible counts refuse it.
    int visible_rows = 0, visible_columns = 0, locked_columns = 0;
    table_display_hook display{};
    std::vector<table_column_type> column_types;
};

// --- making and filling a record ---

table_config *uif_table_init_info(int columns, int rows) {
    // The caller holds the new record until an applying call takes it over. 0 is accepted for both
    // numbers.
    if (columns >= 0 && rows >= 0) return new table_config(columns, rows);
    uif_warning(warning_type::warning, "Invalid number of rows:(%d) or columns:(%d)", rows, columns);
    return nullptr;
}
table_config *uif_table_init_column_info(int columns) {
    // With 0 rows no index of a row label is in range, so such a record can hold none.
    return columns >= 0 ? new table_config(columns, 0) : nullptr;
}

namespace {
// The two calls that fill records word some of their complaints in their own way.
struct filling_call {
    // Fills the first placeholder of the complaints that go through refuse.
    const char *name;
    bool is_for_columns; // only
    // no_labels is used without the name and takes just the column, while the other two begin with
    // the name.
    const char *no_labels, *bad_option_count, *no_option_names;
};
constexpr filling_call set_any_info = {"uif_table_set_info:", false, "Table CheckMark Column %d : No Labels set",
                                       "%s invalid number of options: %d", "%s Option Names not set"};
constexpr filling_call set_column_info = {"uif_table_set_column_info:", true,
                                          "Table CheckMark Column %d: No Labels Set", "%s Invalid Number of Options %d",
                                          "%s Option Names not specified"};

// One thing to put into a record.
struct entry {
    // Refers to one of the two constants above, which live as long as the program.
    const filling_call &call;
    table_config *config;
    int index; // from 0
    // What these hold depends on the type: a number, a text, a list of texts or a function. Each
    // setter reads them in its own way, with no check that the caller passed the right kind.
    uif_word value, second, third;

    int number() const { return word_as<int>(value); }
    const wchar_t *text() const { return word_as<const wchar_t *>(value); }
    // Reports what is wrong.
    template <class... Arguments> int refuse(const char *complaint, const Arguments &...arguments) const {
        // The name always goes first, so a complaint given to refuse needs a %s for it in front of
        // its other placeholders.
        uif_warning(warning_type::error, complaint, call.name, arguments...);
        return uif_refused;
    }
};

// Copies the texts, so the record does not depend on the memory of the application. No list gives
// an empty result, and a null text within a list becomes an empty one, which keeps the positions.
std::vector<std::wstring> texts_of(const wchar_t *const *texts, int count) {
    std::vector<std::wstring> result;
    for (int i = 0; texts && i < count; i++)
        result.emplace_back(texts[i] ? texts[i] : L"");
    return result;
}

text_or_none text_or_nothing(const wchar_t *text) {
    // Headers and labels keep null apart from an empty text, unlike texts_of.
    return text ? text_or_none(text) : std::nullopt;
}

int set_header(const entry &given) {
    given.config->headers[given.index] = text_or_nothing(given.text());
    // Set for a null text too, so that an update also passes on a header that was given as null.
    given.config->headers_set = true;
    return uif_done;
}
int set_row_label(const entry &given) {
    given.config->row_labels[given.index] = text_or_nothing(given.text());
    given.config->row_labels_set = true;
    return uif_done;
}

int set_editable(const entry &given) {
    // The column is stored from 1, and any number other than 0 becomes 1.
    given.config->editable.push_back({given.index + 1, given.number() != 0});
    return uif_done;
}

// A pair with the column, counted from where the list counts from.
template <auto list, int first> int add_pair(const entry &given) {
    (given.config->*list).push_back({given.index + first, given.number()});
    return uif_done;
}

// The template argument names the list in the record, so one function serves columns, headers and
// row labels. Only the value 1 marks something; another value is refused without a warning, and no
// mark can be taken back.
template <auto list> int mark_as_file(const entry &given) {
    if (given.number() != 1) return uif_refused;
    (given.config->*list).push_back(given.index + 1);
    return uif_done;
}

int set_visible_rows(const entry &given) {
    // 0 is refused because visible_count reads it as nothing said.
    if (given.number() < 1) return given.refuse("%s invalid visible_row count: %d", given.number());
    given.config->visible_rows = given.number();
    return uif_done;
}
int set_visible_columns(const entry &given) {
    if (given.number() < 1) return given.refuse("%s invalid visible_column count: %d", given.number());
    given.config->visible_columns = given.number();
    return uif_done;
}
int set_locked_columns(const entry &given) {
    // 0 is accepted but equals the starting value, so uif_table_configure then uses the number
    // from the resource file.
    if (given.number() < 0) return uif_refused;
    given.config->locked_columns = given.number();
    return uif_done;
}

int set_display(const entry &given) {
    // Replaces an earlier function, whereas most other settings add to a list. The second word is
    // kept beside the function.
    given.config->display = {word_as<table_display_function *>(given.value), given.second};
    return uif_done;
}

int set_text_type(const entry &given) {
    // Column types count columns from 0. A text column needs neither values nor labels, so both
    // lists stay empty.
    given.config->column_types.push_back({given.index, column_kind::text, {}, {}});
    return uif_done;
}
int set_check_type(const entry &given) {
    const auto *const labels = word_as<const wchar_t *const *>(given.value);
    // Missing labels only bring a warning. The column still becomes a check column, with two empty
    // labels.
    if (!labels) uif_warning(warning_type::warning, given.call.no_labels, given.index);
    std::vector<std::wstring> shown = texts_of(labels, 2);
    // Keeps one label for each of the values 0 and 1, even when texts_of returned nothing.
    shown.resize(2);
    given.config->column_types.push_back({given.index, column_kind::check, {L"0", L"1"}, shown});
    return uif_done;
}
int set_option_type(const entry &given) {
    // The first word is the number of options, the second their names and the third their labels.
    // Missing labels are let through and give an empty list.
    const auto *const names = word_as<const wchar_t *const *>(given.second);
    const auto *const labels = word_as<const wchar_t *const *>(given.third);
    // Checked before the lists are read, since texts_of reads as many entries as this number says.
    if (given.number() < 1) return given.refuse(given.call.bad_option_count, given.number());
    if (!names) return given.refuse(given.call.no_option_names);
    given.config->column_types.push_back(
        {given.index, column_kind::option, texts_of(names, given.number()), texts_of(labels, given.number())});
    return uif_done;
}

// Tells set_info which range the index has to lie in; with nothing, the index is not looked at for
// the rule.
enum class index_of { column, row, nothing };
constexpr bool for_columns = true;

// Ties a type to its range check and its setter. A new kind of setting needs a row here and a
// setter, while set_info stays the same.
constexpr struct info_rule {
    int type;
    index_of index;
    int (*set)(const entry &);
    bool is_for_columns = false; // does uif_table_set_column_info take it
} rules[] = {
    {table_info::header, index_of::column, set_header, for_columns},
    {table_info::editable, index_of::column, set_editable, for_columns},
    {table_info::multi_line, index_of::column, add_pair<&table_config::multi_line, 1>, for_columns},
    {table_info::justify, index_of::column, add_pair<&table_config::column_just, 0>, for_columns},
    {table_info::row_label, index_of::row, set_row_label},
    {table_info::file_column, index_of::column, mark_as_file<&table_config::file_columns>, for_columns},
    {table_info::file_header, index_of::column, mark_as_file<&table_config::file_headers>, for_columns},
    {table_info::file_label, index_of::row, mark_as_file<&table_config::file_rows>},
    {table_info::visible_rows, index_of::nothing, set_visible_rows},
    {table_info::visible_columns, index_of::nothing, set_visible_columns},
    {table_info::width, index_of::column, add_pair<&table_config::widths, 1>},
    {table_info::justify_header, index_of::column, add_pair<&table_config::header_just, 0>, for_columns},
    {table_info::display, index_of::nothing, set_display, for_columns},
    {table_info::locked_columns, index_of::nothing, set_locked_columns},
    {table_info::text, index_of::column, set_text_type, for_columns},
    {table_info::check, index_of::column, set_check_type, for_columns},
    {table_info::option, index_of::column, set_option_type, for_columns},
};
} // namespace

static int set_info(const entry &given, int type) {
    // Comes first, since the checks below read the sizes in the record.
    if (!given.config) return given.refuse("%s NULL config info");
    const bool has_column = given.index >= 0 && given.index < given.config->columns;
    // The call for columns wants a valid column for every type, even for display, whose rule has
    // no use for an index.
    if (given.call.is_for_columns && !has_column) return given.refuse("%s invalid column number: %d", given.index);
    const auto rule = std::ranges::find(rules, type, &info_rule::type);
    // A type that is known but not meant for columns gets the same complaint as an unknown one
    // when it comes through the call for columns.
    if (rule == std::end(rules) || (given.call.is_for_columns && !rule->is_for_columns)) {
        uif_warning(warning_type::warning, "%s invalid attr_type: %d", given.call.name, type);
        return uif_refused;
    }
    // Matters for uif_table_set_info, as the call for columns has been checked above. With 4
    // columns the indexes 0 to 3 pass.
    if (rule->index == index_of::column && !has_column)
        return given.refuse("%s invalid column number: %d", given.index);
    if (rule->index == index_of::row && (given.index < 0 || given.index >= given.config->rows))
        return given.refuse("%s invalid row number: %d", given.index);
    // The index is in range for its rule by now, so setters use it on the vectors without a check
    // of their own.
    return rule->set(given);
}

int uif_table_set_info(table_config *config, int index, int type, uif_data value, uif_data second, uif_data third) {
    return set_info({set_any_info, config, index, value, second, third}, type);
}
int uif_table_set_column_info(table_config *config, int column, int type, uif_data value, uif_data second,
                              uif_data third) {
    return set_info({set_column_info, config, column, value, second, third}, type);
}

// --- applying it ---

// Growable arrays of pairs, as attributes have them.
namespace {
// Owns one growable array for as long as attributes point to it, and frees it at the end of the
// scope.
class pair_array {
public:
    // An empty list skips the append and leaves the array as it was allocated, with no pairs.
    explicit pair_array(const std::vector<number_pair> &pairs) : array(xar_alloc<number_pair>(0, 1)) {
        if (!pairs.empty()) xar_append(&array, static_cast<int>(pairs.size()), pairs.data());
    }
    // A copy would hold the same address, and both destructors would free it.
    pair_array(const pair_array &) = delete;
    pair_array &operator=(const pair_array &) = delete;
    ~pair_array() { xar_free(&array); }
    // Lets an array stand where a plain pointer is wanted. The calls of attr name the pointer type
    // themselves, so that this conversion happens.
    operator const number_pair *() const { return array; }

private:
    number_pair *array;
};
} // namespace

static table_texts texts_to_show(const std::vector<text_or_none> &texts, const std::vector<int> &file_texts) {
    // File marks count from 1 and the vector from 0, hence the + 1 below. A missing text goes on
    // as null and keeps its place.
    table_texts shown(texts.size());
    for (std::size_t i = 0; i < texts.size(); i++)
        shown.add(file_texts, static_cast<int>(i) + 1, texts[i] ? texts[i]->c_str() : nullptr);
    return shown;
}

static void merge(std::vector<int> *in_use, const std::vector<int> &given, const std::vector<int> &more) {
    // A record that marks nothing leaves the list in use as it is. Otherwise the list is built
    // anew from the given one: {1, 3} with more {3, 5} becomes {1, 3, 5}, and a 4 marked by an
    // earlier record is dropped.
    if (more.empty()) return;
    *in_use = given;
    for (const int number : more)
        if (std::ranges::find(given, number) == given.end()) in_use->push_back(number);
}
static void merge_file_lists(table_record *table, const table_config &config) {
    // Has to run before texts_to_show, which looks the texts up in these merged lists.
    merge(&table->file_columns, table->given.file_columns, config.file_columns);
    merge(&table->file_headers, table->given.file_headers, config.file_headers);
    merge(&table->file_row_labels, table->given.file_row_labels, config.file_rows);
}

// What the resource file says counts more.
static int visible_count(const uif_component *component, int given, int wanted, const char *complaint) {
    // With 0 given, the wanted number holds. With 10 given and 8 wanted there is a warning and 10
    // is used; if nothing was wanted, 10 is used quietly.
    if (given == 0) return wanted;
    if (wanted != 0 && wanted != given)
        uif_warning(warning_type::error, complaint, window_name_of(component), component->name);
    return given;
}

static int set_all(uif_component *component, const std::vector<uif_attr> &settings, const uif_attr *attributes, int n) {
    const int result = set_attributes(component, settings);
    // The attributes of the application are applied only if the settings took, and the first
    // failure is what the caller gets.
    return result == uif_done ? set_own_attributes(component, attributes, n) : result;
}

// Row labels: those of the record, or as many as the resource file has.
static void add_row_labels(std::vector<uif_attr> *settings, const table_record &table, const table_config &config,
                           const table_texts &labels) {
    // A record without rows says nothing about labels, so a table that shows none is left without
    // them.
    if (config.rows == 0 && !table.labels_shown) return;
    const int given = static_cast<int>(table.given.row_labels.size());
    // Only the address is kept, so the labels of the caller have to live until the settings are
    // applied.
    settings->push_back(attr(table_setting::row_label_texts, labels.data()));
    settings->push_back(attr(table_setting::row_label_count, config.rows > 0 ? config.rows : given));
}

static int configure(uif_component *component, const table_config &config, const uif_attr *attributes, int n) {
    table_record *const table = table_of(component);
    _uif_table_update_lock(component);
    const int fixed = table->given.columns;
    // A fixed number of columns binds the record, but the present number is accepted too: with 4
    // fixed and 6 in use, 4 and 6 pass and 5 is refused. This comes before the merge, so a refused
    // record leaves the file lists unchanged.
    if (fixed > 0 && config.columns != fixed && config.columns != table->columns) {
        uif_warning(warning_type::error, "table_configure: wrong number of columns %d;%d", table->columns,
                    config.columns);
        return uif_refused;
    }
    merge_file_lists(table, config);
    const table_texts headers = texts_to_show(config.headers, table->file_headers);
    const table_texts labels = texts_to_show(config.row_labels, table->file_row_labels);
    // These are named locals because the settings hold only their addresses, which must stay valid
    // until set_all is back.
    const pair_array editable(config.editable), multi_line(config.multi_line), widths(config.widths);
    const pair_array column_just(config.column_just), header_just(config.header_just);
    // Unlike an update, this sends empty lists too, so the settings of an earlier record do not
    // stay. Row count 0 empties the table, and items have to be given afterwards.
    std::vector<uif_attr> settings = {
        attr(attribute::selected_cells, nullptr),
        attr(attribute::modified_cells, nullptr),
        attr(attribute::row_count, 0),
        attr(attribute::actual_columns, config.columns),
        attr(table_attribute::header_texts, headers.data()),
        attr<const number_pair *>(table_attribute::editable_cells, editable),
        attr<const number_pair *>(table_attribute::multi_line_columns, multi_line),
        attr<const number_pair *>(attribute::column_justify, column_just),
        attr<const number_pair *>(attribute::column_header_justify, header_just),
        attr(attribute::locked_columns, config.locked_columns ? config.locked_columns : table->given.locked_columns)};
    add_row_labels(&settings, *table, config, labels);
    // The resource file has the first say on both visible counts, and a conflict is reported
    // without stopping the call.
    const int rows = visible_count(component, table->given.visible_rows, config.visible_rows,
                                   "InputTable: UIF_VISIBLE_ROWS conflicts with resource file for (%s,%s)");
    const int columns = visible_count(component, table->given.visible_columns, config.visible_columns,
                                      "InputTable: UIF_VISIBLE_COLUMNS conflicts with resource file for (%s,%s)");
    // The display function and the column types are passed as addresses inside the record, which
    // apply keeps alive until this function returns.
    settings.insert(settings.end(), {attr(attribute::visible_rows, rows), attr(attribute::visible_columns, columns),
                                     attr<const number_pair *>(attribute::column_widths, widths),
                                     attr(table_setting::display_function, &config.display),
                                     attr(table_attribute::column_types, &config.column_types)});
    return set_all(component, settings, attributes, n);
}

// Changes a table in use and keeps its rows. Besides the file marks it applies only row labels,
// headers, widths and editable columns, each only if the record has it; the number of columns is
// not compared or set.
static int update(uif_component *component, const table_config &config, const uif_attr *attributes, int n) {
    table_record *const table = table_of(component);
    merge_file_lists(table, config);
    const table_texts headers = texts_to_show(config.headers, table->file_headers);
    const table_texts labels = texts_to_show(config.row_labels, table->file_row_labels);
    const pair_array editable(config.editable), widths(config.widths);
    // Carries the number of headers along with their addresses, and lives until set_all has read
    // it.
    table_headers shown_headers{headers.count(), headers.data()};
    std::vector<uif_attr> settings;
    // Without this flag the null labels of a record made with rows would be sent as well.
    if (config.row_labels_set) add_row_labels(&settings, *table, config, labels);
    settings.push_back(attr(table_attribute::relayout, 1));
    if (config.headers_set) settings.push_back(attr(table_attribute::some_headers, &shown_headers));
    // An empty list means that nothing was said, so the widths in use stay.
    if (!config.widths.empty()) settings.push_back(attr<const number_pair *>(attribute::column_widths, widths));
    if (!config.editable.empty())
        settings.push_back(attr<const number_pair *>(table_attribute::editable_cells, editable));
    return set_all(component, settings, attributes, n);
}

namespace {
// The wording for each way apply can fail. no_config is used without arguments, the other two with
// window and component.
struct complaints {
    const char *no_config, *not_found, *no_table;
};
using apply_function = int(uif_component *, const table_config &, const uif_attr *, int);
} // namespace

// Does what both applying calls share: it takes the record, looks up the table and runs the given
// function on it.
static int apply(apply_function *function, const complaints &texts, const char *window, const char *component,
                 table_config **config, const uif_attr *attributes, int n) {
    // Takes the record from the caller and sets the pointer there to null. It is deleted on every
    // return, also when the table is missing or refuses, so each record can be applied once.
    const std::unique_ptr<table_config> own(config ? std::exchange(*config, nullptr) : nullptr);
    if (!own) {
        uif_warning(warning_type::warning, texts.no_config);
        return uif_refused;
    }
    uif_component *const found = live_component(window, component);
    // A missing component and one of another kind both end up below, where found picks the fitting
    // text.
    if (table_of(found)) return function(found, *own, attributes, n);
    uif_warning(warning_type::warning, found ? texts.no_table : texts.not_found, window, component);
    return uif_refused;
}

// Sets the table up from the record and empties it; uif_table_update is the call that keeps its
// rows.
int uif_table_configure(const char *window, const char *component, table_config **config, uif_attr *attributes, int n) {
    constexpr complaints texts = {"table configure: NULL table_config", "table configure: component (%s,%s) not found",
                                  "table configure: component (%s,%s) is not an InputTable"};
    return apply(configure, texts, window, component, config, attributes, n);
}
int uif_table_update(const char *window, const char *component, table_config **config, uif_attr *attributes, int n) {
    constexpr complaints texts = {"table update: NULL table_config", "table update: component (%s,%s) not found",
                                  "table update: component (%s,%s) is not an InputTable"};
    return apply(update, texts, window, component, config, attributes, n);
}
