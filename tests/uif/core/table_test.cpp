#include "uif/table_calls.h"

#include "uif/callbacks.h"
#include "uif/calls.h"
#include "uif/classes/table/table_record.h"
#include "uif/core/running_application.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class Tables : public running_application {
protected:
    void open(const std::string &attributes) {
        open_popup("parts", "Popup OkButton\ntable \"\" InputTable " + attributes + "\n");
    }
    ~Tables() override {
        if (uif_component *window = live("parts", "parts")) uif_id_destroy_instance(window, component_db::instances);
    }

    static int fill(int rows, const std::vector<const wchar_t *> &texts) {
        return uif_table_set_rows("parts", "table", rows, texts);
    }

    // The rows, with blanks between the cells and "-" for empty ones.
    static std::vector<std::string> rows() {
        std::vector<std::string> result;
        for (int row = 0; row < uif_table_row_count("parts", "table"); row++) {
            std::string line;
            for (int column = 0; column < uif_table_column_count("parts", "table"); column++) {
                const wchar_t *text = nullptr;
                EXPECT_EQ(uif_table_query_value("parts", "table", row, column, &text), 0);
                line += (column ? " " : "") + (text && *text ? to_narrow(text) : "-");
            }
            result.push_back(line);
        }
        return result;
    }
    static std::pair<int, int> current() {
        int row, column;
        uif_table_get_current_cell("parts", "table", &row, &column);
        return {row, column};
    }
};
} // namespace

TEST_F(Tables, RowsAndColumnsComeAndGo) {
    open("ActualColumns 2");
    EXPECT_EQ(fill(2, {L"a1", L"a2", L"b1", L"b2"}), 0);
    EXPECT_THAT(rows(), ElementsAre("a1 a2", "b1 b2"));
    uif_table_set_current_cell("parts", "table", 1, 1);

    const wchar_t *const more[] = {L"n1", L"n2"};
    EXPECT_EQ(uif_table_insert_rows("parts", "table", 1, 1, more), 0);
    EXPECT_EQ(uif_table_append_rows("parts", "table", 1, nullptr), 0);
    EXPECT_THAT(rows(), ElementsAre("a1 a2", "n1 n2", "b1 b2", "- -"));
    EXPECT_EQ(current(), std::pair(2, 1)); // still b2
    EXPECT_EQ(uif_table_delete_rows("parts", "table", 0, 2), 0);
    EXPECT_THAT(rows(), ElementsAre("b1 b2", "- -"));
    EXPECT_EQ(current(), std::pair(0, 1));
    EXPECT_EQ(uif_table_delete_rows("parts", "table", -1, 2), 0);
    EXPECT_EQ(current(), std::pair(-1, -1));
    fill(1, {L"a1", L"a2"});
    EXPECT_EQ(current(), std::pair(-1, -1));
    EXPECT_EQ(uif_table_append_rows("parts", "table", 1, nullptr), 0); // makes the first row current
    EXPECT_EQ(current(), std::pair(0, 0));

    // The number of columns came with the resource file. Only a table without rows can get another.
    const wchar_t *const headers[] = {L"one", L"two", L"three"};
    EXPECT_THAT(reported_by([] { EXPECT_EQ(uif_table_append_columns("parts", "table", 1, nullptr), 0); }),
                HasSubstr("cannot change #columns (2 to 3)"));
    EXPECT_EQ(uif_table_set_headers("parts", "table", 3, headers), 0);
    EXPECT_EQ(uif_table_column_count("parts", "table"), 3);
    const wchar_t *const *texts = nullptr;
    EXPECT_EQ(uif_table_get_headers("parts", "table", &texts), 3);
    EXPECT_STREQ(texts[2], L"three");
    EXPECT_EQ(uif_table_set_row_labels("parts", "table", 2, headers), 0);
    EXPECT_EQ(uif_table_get_row_labels("parts", "table", &texts), 2);
    EXPECT_STREQ(texts[1], L"two");
}

TEST_F(Tables, ColumnsTakeTheirSettingsAlong) {
    open("");
    const wchar_t *const headers[] = {L"Part", L"Count", L"Ready"}, *const states[] = {L"no", L"yes"};
    table_config *config = uif_table_init_info(3, 0);
    for (int column = 0; column < 3; column++)
        uif_table_set_info(config, column, table_info::header, headers[column]);
    uif_table_set_info(config, 1, table_info::justify, justification::right);
    uif_table_set_info(config, 1, table_info::width, 12);
    uif_table_set_info(config, 2, table_info::check, states);
    EXPECT_EQ(uif_table_configure("parts", "table", &config), 0);
    EXPECT_EQ(config, nullptr);
    fill(2, {L"nut", L"7", L"1", L"bolt", L"5", L"0"});

    const wchar_t *const places[] = {L"A", L"B"};
    EXPECT_EQ(uif_table_insert_columns("parts", "table", 1, 1, places), 0);
    EXPECT_THAT(rows(), ElementsAre("nut A 7 1", "bolt B 5 0"));
    const table_record &table = *table_of(live("parts", "table"));
    EXPECT_THAT(table.column_just,
                ElementsAre(justification::left, justification::left, justification::right, justification::left));
    EXPECT_THAT(table.column_widths, ElementsAre(number_pair{3, 12}));

    int kind = 0, count = 0;
    const wchar_t *const *names = nullptr;
    const uif_attr questions[] = {attr(table_cell_attribute::kind, &kind),
                                  attr(table_cell_attribute::option_count, &count),
                                  attr(table_cell_attribute::option_names, &names)};
    EXPECT_EQ(uif_table_query_cell("parts", "table", 1, 3, questions, 3), 0);
    EXPECT_EQ(kind, +column_kind::check);
    ASSERT_EQ(count, 2);
    EXPECT_STREQ(names[1], L"1");
    EXPECT_EQ(uif_table_delete_columns("parts", "table", 0, 2), 0);
    EXPECT_THAT(rows(), ElementsAre("7 1", "5 0"));
    EXPECT_THAT(table.column_widths, ElementsAre(number_pair{1, 12}));
}

TEST_F(Tables, KeepWhatTheResourceFileSays) {
    open("ActualColumns 3 ColumnJustify ( 1, right ) ColumnWidths ( 2, 20 ) CheckColumns ( 3 no yes ) LockedColumns 1");
    table_config *config = uif_table_init_info(3, 0);
    uif_table_set_info(config, 0, table_info::justify, justification::center);
    uif_table_set_info(config, 1, table_info::justify, justification::center);
    uif_table_set_info(config, 1, table_info::width, 5);
    uif_table_set_info(config, 2, table_info::text);
    EXPECT_EQ(uif_table_configure("parts", "table", &config), 0);
    const table_record &table = *table_of(live("parts", "table"));
    EXPECT_THAT(table.column_just, ElementsAre(justification::right, justification::center, justification::left));
    EXPECT_THAT(table.column_widths, ElementsAre(number_pair{2, 20}));
    EXPECT_EQ(table.column_types[2].kind, +column_kind::check);
    EXPECT_THAT(reported_by([] { uif_table_insert_columns("parts", "table", 0, 1, nullptr); }),
                HasSubstr("cannot insert at column 0 (Locked Column)"));
}

TEST_F(Tables, GiveNewLastColumnsWhatTheResourceFileSays) {
    open("ColumnJustify ( 7, right ) ColumnWidths ( 7, 20 ) CheckColumns ( 7 no yes ) FileDataColumns ( 7 )");
    const wchar_t *const headers[] = {L"1", L"2", L"3", L"4", L"5", L"6", L"7"};
    const table_record &table = *table_of(live("parts", "table"));
    for (const int columns : {7, 3, 7}) {
        EXPECT_EQ(uif_table_set_headers("parts", "table", columns, headers), 0);
        EXPECT_EQ(table.column_just.size(), columns);
    }
    EXPECT_EQ(table.column_just[6], +justification::right);
    EXPECT_THAT(table.column_widths, ElementsAre(number_pair{7, 20}));
    EXPECT_EQ(table.column_types[6].kind, +column_kind::check);
    EXPECT_THAT(table.file_columns, ElementsAre(7));
}

TEST_F(Tables, AreWithoutColumnsOnlyWhenTheyAreWithoutRows) {
    open("");
    fill(1, {L"a", L"b", L"c", L"d", L"e"});
    EXPECT_THAT(reported_by([] { modify_attribute(live("parts", "table"), attribute::actual_columns, 0); }),
                HasSubstr("cannot change #columns (5 to 0)"));
    EXPECT_THAT(rows(), ElementsAre("a b c d e"));
    EXPECT_EQ(uif_table_set_headers("parts", "table", 0, nullptr), 0);
    EXPECT_EQ(uif_table_column_count("parts", "table"), 0);
    EXPECT_EQ(uif_table_append_rows("parts", "table", 1, nullptr), 4);
    const wchar_t *const header = L"one";
    EXPECT_EQ(uif_table_set_headers("parts", "table", 1, &header), 0);
    EXPECT_EQ(uif_table_append_rows("parts", "table", 1, nullptr), 0);
    EXPECT_THAT(rows(), ElementsAre("-"));
}

static int deletes_the_row(uif_word, uif_word, uif_callback_info *info) {
    int row, column;
    const wchar_t *text;
    EXPECT_EQ(uif_table_get_edited_cell(info, &row, &column, &text), 0);
    EXPECT_EQ(std::tuple(row, column, std::wstring(text)), std::tuple(1, 0, L"b"));
    return uif_table_delete_rows("parts", "table", row, 1);
}

TEST_F(Tables, AnEditFailsWhenItsCallbackChangesTheStructure) {
    open("ActualColumns 1");
    fill(3, {L"a", L"b", L"c"});
    const uif_attr when_edited = attr(attribute::callback_reason, +reason::edit);
    uif_set_callback(
        "parts", "table",
        [](uif_word data1, uif_word data2, uif_callback_info *info) -> uif_word {
            return deletes_the_row(data1, data2, info);
        },
        0, 0, &when_edited, 1);
    const cell_place cell{1, 0};
    EXPECT_THAT(reported_by([&] { _uif_table_set_edited_cell(live("parts", "table"), &cell); }),
                HasSubstr("Structure Change to table:  within UIF_EDIT callback"));
    EXPECT_THAT(rows(), ElementsAre("a", "c"));
    int row, column;
    const wchar_t *text;
    EXPECT_EQ(_uif_table_get_edited_cell("parts", "table", &row, &column, &text), 4); // nothing is edited now
}

TEST_F(Tables, RefuseWhatIsNotThere) {
    open("ActualColumns 2");
    fill(2, {L"a", L"b", L"c", L"d"});
    const std::string complaints = reported_by([] {
        const wchar_t *text;
        EXPECT_EQ(uif_table_query_value("parts", "table", -1, 0, &text), 4);
        EXPECT_EQ(uif_table_query_value("parts", "nowhere", 0, 0, &text), 4);
        EXPECT_EQ(uif_table_insert_rows("parts", "table", 3, 1, nullptr), 4);
        EXPECT_EQ(uif_table_delete_rows("parts", "table", 1, 2), 4);
        EXPECT_EQ(uif_table_delete_columns("parts", "table", -1, 2), 4);
        EXPECT_EQ(uif_table_query_cell("parts", "table", 2, 0, nullptr, 0), 4);
        EXPECT_EQ(uif_table_query_cell("parts", "ok", 0, 0, nullptr, 0), 4);
        uif_table_set_current_cell("parts", "table", 0, 2);
        table_config *config = uif_table_init_info(2, 1);
        EXPECT_EQ(uif_table_set_info(config, 2, table_info::editable, 1), 4);
        EXPECT_EQ(uif_table_set_info(config, 1, table_info::row_label, L"x"), 4);
        EXPECT_EQ(uif_table_set_info(config, 0, table_info::visible_rows, 0), 4);
        EXPECT_EQ(uif_table_set_info(config, 0, 99), 4);
        EXPECT_EQ(uif_table_set_column_info(config, 0, table_info::width, 5), 4); // has to do with the whole table
        EXPECT_EQ(uif_table_set_column_info(config, 2, table_info::display, nullptr), 4);
        EXPECT_EQ(uif_table_update("parts", "nowhere", &config), 4);
        EXPECT_EQ(uif_table_update("parts", "table", &config), 4); // it's gone
    });
    for (const char *complaint :
         {"Table query invalid cell -1 0", "table query value: component (parts,nowhere) not found",
          "Table: cannot insert at row 3 (of 2)", "Invalid number of rows to delete: 2 from 1 (currently 2)",
          "Invalid number of columns to delete: 2 from 0 (currently 2)", "invalid cell: (2,0)",
          "component (parts,ok) is not an InputTable", "set invalid current cell at (0,2)",
          "uif_table_set_info: invalid column number: 2", "invalid row number: 1", "invalid visible_row count: 0",
          "invalid attr_type: 99", "uif_table_set_column_info: invalid attr_type: 111",
          "uif_table_set_column_info: invalid column number: 2", "table update: component (parts,nowhere) not found",
          "table update: NULL table_config"})
        EXPECT_THAT(complaints, HasSubstr(complaint));
    EXPECT_THAT(rows(), ElementsAre("a b", "c d"));
    EXPECT_THAT(reported_by([] { uif_table_set_items("parts", "table", -1, nullptr); }),
                HasSubstr("Invalid file name"));
}

TEST_F(Tables, ReadNoMoreTextsThanAreGiven) {
    open("ActualColumns 3");
    const wchar_t *const texts[] = {L"a", L"b", L"c", L"d"};
    EXPECT_EQ(uif_table_set_rows("parts", "table", 1, texts), 0);
    const std::string complaints = reported_by([&] {
        EXPECT_EQ(uif_table_set_rows("parts", "table", 2, texts), 4);
        EXPECT_EQ(uif_table_append_columns("parts", "table", 5, std::vector(texts, texts + 4)), 4);
    });
    EXPECT_THAT(complaints, HasSubstr("6 texts are needed, only 4 are given, component (parts,table)"));
    EXPECT_THAT(complaints, HasSubstr("5 texts are needed, only 4 are given"));
    EXPECT_THAT(rows(), ElementsAre("a b c"));
}

TEST_F(Tables, GiveFileNamesAsTheApplicationWritesThem) {
    open("ActualColumns 2 FileDataColumns ( 2 )");
    fill(1, {L"/tmp/a", L"/tmp/b"});
    EXPECT_THAT(rows(), ElementsAre("/tmp/a /tmp/b"));
}

TEST(ColumnSettings, IndicesFollowTheirRows) {
    const struct {
        int index, change, position, count, expected;
    } cases[] = {
        {3, 2, 3, 7, 5},  {2, 2, 3, 7, 2},  {3, -2, 0, 3, 1}, {1, -2, 0, 3, 0},
        {4, -2, 3, 3, 2}, {0, -1, 0, 0, 0}, {9, -1, 2, 4, 3},
    };
    for (const auto &[index, change, position, count, expected] : cases)
        EXPECT_EQ(shift_index(index, change, position, count), expected) << index << ' ' << change << ' ' << position;
}
