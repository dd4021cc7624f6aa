#include "uif/core/framework_files.h"
#include "uif/resources/keyword_converters.h"
#include "uif/resources/list_converters.h"
#include "uif/resources/words.h"
#include "uif/text_files.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class ValueConverters : public framework_files {
protected:
    const expected_leaks of_values; // their attributes would keep them

    // The value that an attribute has after its text in a file.
    template <class T> T value_of(const char *attribute, const std::wstring &text) {
        int type;
        const int id = kovuif_res_type_from_ws(to_wide(attribute).c_str(), &type);
        std::wstring cut_up = text;
        uif_word value = 0;
        reported = reported_by([&] { uif_cvt_ws_to_arg_val(cut_up.data(), id, type, &value); });
        return word_as<T>(value);
    }
};

std::vector<std::wstring> texts(wchar_t *const *list) {
    const auto elements = xar_elements(list);
    return {elements.begin(), elements.end()};
}

std::vector<std::pair<int, int>> pairs(const number_pair *list) {
    std::vector<std::pair<int, int>> result;
    for (const number_pair &pair : xar_elements(list))
        result.emplace_back(pair.first, pair.second);
    return result;
}

} // namespace

TEST_F(ValueConverters, KeywordsAreFoundWhateverTheirCase) {
    const struct {
        const char *attribute;
        const wchar_t *word;
        int code;
        const char *message;
    } words[] = {
        {"Orientation", L"HORIZONTAL", 2, ""},
        {"Orientation", L"across", 2, "UIF : invalid orientation parameter \"across\". (Assuming Horizontal)"},
        {"DataType", L"float", 2, ""},
        {"LabelJustify", L"Centre", 102, ""},
        {"NodePlacement", L"BottomRightUp", 8, ""},
        {"NodePlacement", L"Below", 1, "Invalid node placement keyword \"Below\". Assuming TopLeftAcross"},
        {"VerticalScrollBarPos", L"x", 2, "Assuming Right"},
        {"Columns", L"12", 12, ""},
        {"Columns", L"-3", -3, ""},
        {"Columns", L"many", 0, "Warning, possible failure from watoi"},
        {"CancelID", L"x", 0, ""},
    };
    for (const auto &expected : words) {
        EXPECT_EQ(value_of<int>(expected.attribute, expected.word), expected.code) << expected.attribute;
        EXPECT_THAT(reported, HasSubstr(expected.message));
        EXPECT_EQ(reported.empty(), !*expected.message) << reported;
    }
}

TEST_F(ValueConverters, ListsHoldWordsAndNumbers) {
    EXPECT_THAT(texts(value_of<wchar_t **>("items", L" One \"Two \"\"words\"\"\" a\\nb ")),
                ElementsAre(L"One", L"Two \"words\"", L"a\nb"));
    EXPECT_THAT(texts(value_of<wchar_t **>("itemList", L"on \"On|Ein\" off")), ElementsAre(L"on", L"Ein", L"off"));
    EXPECT_THAT(xar_elements(value_of<int *>("ColumnOrder", L"3 1 2")), ElementsAre(3, 1, 2));
    EXPECT_THAT(pairs(value_of<number_pair *>("ColumnWidths", L"1, 20 2 ,\t40")),
                ElementsAre(std::pair(1, 20), std::pair(2, 40)));
    EXPECT_THAT(pairs(value_of<number_pair *>("ColumnJustify", L"1, right 3, CENTER 4, up")),
                ElementsAre(std::pair(0, 103), std::pair(2, 102)));
    EXPECT_THAT(reported, HasSubstr("Unknown justification specification (up)"));
    EXPECT_EQ(value_of<void *>("items", L"  "), nullptr);
}

TEST_F(ValueConverters, NumberPairsNeedOneComma) {
    const struct {
        const wchar_t *text;
        const char *message;
    } wrong[] = {
        {L"10 20", "bad separating characters between two values in pair"},
        {L"10,,20", "more than one comma"},
        {L"1234567890123, 1", "Integer too big in first number of pair on line 0 ( Max num chars is 12)."},
        {L"1, 1234567890123", "Integer too big in second number"},
        {L"1, 99999999999", "bad second number in number pair"},
    };
    for (const auto &pair : wrong) {
        EXPECT_EQ(value_of<void *>("RowHeights", pair.text), nullptr);
        EXPECT_THAT(reported, HasSubstr(pair.message));
    }
}

TEST_F(ValueConverters, CommandsKeepTheBracketsOfFunctions) {
    const struct {
        const wchar_t *text;
        std::vector<std::wstring> words;
        const char *message;
    } commands[] = {
        {L"cp @marked [ all ] /tmp", {L"cp", L"@marked", L"[", L"all", L"]", L"/tmp"}, ""},
        {L"cp @marked[all]", {L"cp", L"@marked", L"[", L"all", L"]"}, ""},
        {L"@a @b", {L"@a", L"@b"}, ""},
        {L"cp [ x", {L"cp"}, "Invalid use of function parameter delimiter '['"},
        {L"@a x[", {L"@a"}, "Invalid position of function parameter delimiter '['"},
        {L"cp ]", {L"cp"}, "Invalid use of function parameter delimiter ']'"},
        {L"@a [ @b ]", {L"@a", L"["}, "cannot have nested functions"},
    };
    for (const auto &command : commands) {
        EXPECT_EQ(texts(value_of<wchar_t **>("ExecuteArgs", command.text)), command.words);
        EXPECT_THAT(reported, HasSubstr(command.message));
    }
}

TEST_F(ValueConverters, ColumnsOfTablesHaveTheirOwnTexts) {
    const auto *options = value_of<uif_column_texts *>("OptionColumns", L"2 on On off Off ; 4 yes Yes no No");
    ASSERT_EQ(xar_elements(options).size(), 2u);
    EXPECT_EQ(options[1].column, 3);
    EXPECT_THAT(texts(options[1].texts), ElementsAre(L"yes", L"Yes", L"no", L"No"));
    EXPECT_EQ(xar_elements(value_of<uif_column_texts *>("OptionColumns", L"1 a A ; x")).size(), 1u);
    EXPECT_THAT(reported, HasSubstr("Malformed OptionColumns data"));
    EXPECT_EQ(value_of<void *>("CheckColumns", L"1 Yes ;"), nullptr);
    EXPECT_THAT(reported, HasSubstr("Should have two labels for CheckColumns"));
}

TEST_F(ValueConverters, RecordsBeginWithTheirName) {
    uif_attr **types = value_of<uif_attr **>("NodeType", L"Name part HelpText \"A part\" Name group");
    ASSERT_EQ(xar_elements(types).size(), 2u);
    EXPECT_STREQ(attr_value<char *>(types[0][0]), "part");
    EXPECT_STREQ(attr_value<wchar_t *>(types[0][1]), L"A part");
    uif_attr **columns = value_of<uif_attr **>("TreeColumn", L"Name c1 Width 80 Justify center");
    EXPECT_EQ(columns[0][1].value, 80);
    EXPECT_EQ(columns[0][2].value, justification::left);
    const struct {
        const wchar_t *text;
        const char *message;
    } wrong[] = {
        {L"HelpText x Name n", "No Node Type Name to apply attribute <HelpText> to"},
        {L"Name n Colour red", "Invalid keyword <Colour> for Node Type"},
        {L"Name n HelpText", "NodeType requires type/value pairs"},
    };
    for (const auto &type : wrong) {
        EXPECT_EQ(value_of<void *>("NodeType", type.text), nullptr);
        EXPECT_THAT(reported, HasSubstr(type.message));
    }
}

// With the flag on, a backslash at the end of a line stays in the text and counts as a blank.
TEST_F(ValueConverters, EscapesCanBeKept) {
    write_file("escapes", "one \\\ntwo \"a\\nb\"\n");
    for (const int keeps : {0, 1}) {
        _uif_set_include_escape(keeps);
        uif_text_file file(std::fopen("escapes", "r"));
        wchar_t *line = file.next_line();
        EXPECT_STREQ(line, keeps ? L"one \\\ntwo \"a\\nb\"" : L"one two \"a\\nb\"");
        EXPECT_STREQ(next_token(&line), L"one");
        EXPECT_STREQ(next_token(&line), L"two");
        EXPECT_STREQ(next_token(&line), keeps ? L"a\\nb" : L"a\nb");
        EXPECT_EQ(next_token(&line), nullptr);
    }
    _uif_set_include_escape(0);
}
