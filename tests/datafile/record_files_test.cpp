#include "dash_style.h"
#include "data_files.h"
#include "menagerie_sample.h"
#include "support/captured_output.h"
#include "support/source_path.h"

#include "base/chunked_array.h"
#include "base/growable_array.h"
#include "base/language.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/text_codec.h"
#include "base/wide_strings.h"

#include <cstring>
#include <sstream>
#include <vector>

namespace {

std::string fixture(const std::string &name) {
    return read_file(source_path("tests/datafile/" + name).c_str());
}

// The lines between the notice and the end line.
std::string body_of(const char *name) {
    const std::string text = read_file(name);
    const std::size_t start = text.find('\n', text.find("\n#Kov/") + 1) + 1;
    return text.substr(start, text.rfind("#END_OF_UGC") - start);
}

std::string body_written(const wchar_t *name, written_form form, dd_entry *descriptor, void *record) {
    EXPECT_EQ(write_record(name, form, descriptor, record), 0);
    return body_of((str_ret(name) + std::string(".1")).c_str());
}

constexpr written_form forms[] = {{1, 1}, {0, 1}, {1, 0}, {0, 0}};

} // namespace

// As the framework sets it at its start.
TEST(RecordReader, TellsTheMemoryDebuggerWhatIsRead) {
    EXPECT_EQ(set_debug_memory_func(debug_memory_ugc_struct_dump), debug_memory_ugc_struct_dump);
    set_debug_memory_func(nullptr);
}

TEST(RecordFiles, HoldTheirFormatByteForByte) {
    temporary_directory dir;
    double dashes[] = {1, 1, 1, 2.5, 0.1, 1.0 / 3};
    dash_style style = {L"long dash", L"ON/OFF DASHES", 1.5, std::size(dashes), dashes, 3, 0};
    const int language = set_language(language_usascii);
    write_record(L"compact.lsl", {1, 1}, &dash_style_record, &style);
    write_record(L"plain.lsl", {0, 0}, &dash_style_record, &style);
    set_language(language);
    for (const char *name : {"compact.lsl", "plain.lsl"}) {
        EXPECT_EQ(read_file((std::string(name) + ".1").c_str()), fixture(name));
    }
}

TEST(RecordFiles, DeclareNamesThatHooksWriteInFrontOfThem) {
    temporary_directory dir;
    for (const char *name : {"a.lsl.1", "a.lsl.2"}) {
        static dd_entry mark = {.name = "mark", .flags = dd_integer};
        ugc_file *file = ugc_open_output(L"a.lsl", ugc_linestyle, 887, nullptr, nullptr, [](ugc_file *output, void *) {
            const int value = 5;
            ugc_putfield(output, 0, &mark, &value, ugc_put_value);
        });
        EXPECT_EQ(ugc_close_output(file), 0);
        EXPECT_NE(read_file(name).find("\n@mark 1 1\n0 1 5\n"), std::string::npos) << name;
    }
}

TEST(RecordFiles, GiveBackEveryField) {
    temporary_directory dir;
    const expected_leaks of_the_samples;
    menagerie all = make_sample(), second = all, third = all;
    all.next = &second;
    second.next = &third;
    second.whole = 2;
    second.home = new_block<cage>({{1, 0.5}});
    third.whole = 3;
    third.home = nullptr;
    for (const written_form form : forms) {
        SCOPED_TRACE(testing::Message() << form.compact << form.floats);
        menagerie *read;
        EXPECT_EQ(write_record(L"a.lsl", form, &menagerie_record, &all), 0);
        EXPECT_EQ(read_record(L"a.lsl", &menagerie_record, &read), 0);
        ASSERT_TRUE(read && read->next && read->next->next);
        EXPECT_EQ(ugc_diffstruct(&menagerie_record, &all, read, 1, 0), 0);
        EXPECT_EQ(read->counted_length, 2);
        EXPECT_EQ(read->used_length, 1);
        EXPECT_EQ(read->inside_length, 3);
        EXPECT_STREQ(read->words[0], "a,b");
        EXPECT_EQ(read->texts[1], nullptr);
        EXPECT_EQ(read->guests[1], nullptr);
        EXPECT_EQ(static_cast<pond *>(read->home)->depths[1], 2.5);
        EXPECT_EQ(static_cast<cage *>(read->next->home)->width, 0.5);
        EXPECT_EQ(read->next->next->home, nullptr);
        EXPECT_EQ(read->next->next->next, nullptr);
    }
}

TEST(RecordFiles, EndRowsWhereTheyMust) {
    temporary_directory dir;
    struct values {
        int list[30];
        int grid[2][2];
        int column[3][1];
    } record = {{}, {{5, 5}, {1, 2}}, {{1}, {1}, {2}}};
    dd_entry fields[] = {
        {.name = "list", .flags = dd_integer | dd_fixed, .dimensions = {30}, .offset = offsetof(values, list)},
        {.name = "grid", .flags = dd_integer | dd_fixed, .dimensions = {2, 2}, .offset = offsetof(values, grid)},
        {.name = "column", .flags = dd_integer | dd_fixed, .dimensions = {3, 1}, .offset = offsetof(values, column)},
    };
    dd_entry descriptor = {.name = "Values", .size = sizeof record, .sub_table = fields, .sub_count = 3};
    for (int i = 0; i < 30; i++)
        record.list[i] = 1000 + i / 2 * (i > 3);
    EXPECT_EQ(body_written(L"plain.lsl", {0, 1}, &descriptor, &record),
              "0 Values \n"
              "1 list [30]\n"
              "2 list 4*1000,2*1002,2*1003,2*1004,2*1005,2*1006,2*1007,2*1008,2*1009,2*1010,\n"
              "2 2*1011,2*1012,2*1013,2*1014\n"
              "1 grid [2][2]\n"
              "2 grid[0] 2*5\n"
              "2 grid[1] 1,2\n"
              "1 column [3][1]\n"
              "2 column[0] 1\n"
              "2 column[1] 1\n"
              "2 column[2] 2\n");
}

TEST(RecordFiles, RefuseTextsThatWouldComeBackAsOthers) {
    temporary_directory dir;
    dash_style style = {L"dashes", L"NULL", 0, 0, nullptr, 5, 0};
    for (const wchar_t *text : {L"NULL", L"two\nlines", L"end\r"}) {
        std::wcscpy(style.definition, text);
        const std::string printed = printed_by([&] {
            EXPECT_EQ(write_record(L"a.lsl", {0, 0}, &dash_style_record, &style), -1);
        });
        EXPECT_NE(printed.find("definition"), std::string::npos) << printed;
    }
    EXPECT_EQ(names_in(), std::vector<std::string>{});
}

TEST(RecordFiles, RefuseNamesThatReadersWouldCut) {
    const expected_leaks of_the_records;
    temporary_directory dir;
    struct part {
        int number;
        part *next;
    } second = {8, nullptr}, first = {7, &second}, *read;
    const std::string longest(35, 'n'), longer = longest + 'n';
    for (const auto &[number, next] :
         {std::pair{longest, std::string("next")}, {"number", longest}, {longer, "next"}, {"number", longer}})
        for (const int compact : {0, 1}) {
            dd_entry fields[] = {{.name = number.c_str(), .flags = dd_integer},
                                 {.name = next.c_str(),
                                  .flags = dd_pointer | dd_chain,
                                  .size = sizeof(part),
                                  .sub_table = fields,
                                  .sub_count = 2,
                                  .offset = offsetof(part, next)}};
            dd_entry record = fields[1];
            record.name = longer.c_str(); // which readers needn't find
            record.flags = dd_pointer;
            int status;
            const std::string printed = printed_by([&] {
                status = write_record(L"a.lsl", {compact, 1}, &record, &first);
            });
            if (number == longer || next == longer) {
                EXPECT_EQ(status, -1);
                EXPECT_NE(printed.find(longer), std::string::npos);
                continue;
            }
            EXPECT_EQ(status, 0);
            EXPECT_EQ(read_record(L"a.lsl", &record, &read), 0);
            EXPECT_EQ(ugc_diffstruct(&record, &first, read, 1, 0), 0);
        }
}

// A count may have a default, which older programs left in the place of 0.
TEST(RecordFiles, CountNoElementsThatTheyDoNotHold) {
    temporary_directory dir;
    struct row {
        int count, *values, seat_count, seats[2];
    } * read;
    dd_entry fields[] = {
        {.name = "count", .flags = dd_integer, .default_text = "3"},
        {.name = "values", .flags = dd_integer | dd_counted, .count_field = "count", .offset = offsetof(row, values)},
        {.name = "seat_count", .flags = dd_integer, .default_text = "4", .offset = offsetof(row, seat_count)},
        {.name = "seats",
         .flags = dd_integer | dd_counted_inline,
         .dimensions = {2},
         .count_field = "seat_count",
         .offset = offsetof(row, seats)}};
    dd_entry record = {.name = "Row", .flags = dd_pointer, .size = sizeof(row), .sub_table = fields, .sub_count = 4};
    write_data_file("a.lsl", 887, "0 Row ->\n");
    EXPECT_EQ(read_record(L"a.lsl", &record, &read), 0);
    EXPECT_EQ(read->count, 0);
    EXPECT_EQ(read->seat_count, 2);
    relmem(&record.defaults_image);
}

// Each list goes on at the level of its first record, with the same name as that of the menageries.
TEST(RecordFiles, MayHoldListsThatNobodyKnows) {
    const expected_leaks of_the_records;
    temporary_directory dir;
    for (const char *list : {"1 zoo ->\n2 whole 5\n1 next ->\n2 whole 6\n1 next NULL\n",
                             "1 home(cave) ->\n2 width 5.\n1 next ->\n2 width 6.\n",
                             "1 zoo ->\n2 keeper ->\n3 age 50\n2 whole 5\n1 next ->\n2 whole 6\n",
                             "1 visitor ->\n2 legs 2\n1 next ->\n2 whole 6\n1 next NULL\n"}) {
        const std::string herd = "2 herd \n3 legs 3\n2 next ->\n3 legs 5\n2 next NULL\n2 herd \n3 legs 6\n";
        for (const auto &[version, dimensions] : {std::pair{887, "[2]"}, {9, "->"}}) {
            SCOPED_TRACE(list + std::to_string(version));
            write_data_file("a.lsl", version,
                            "0 Menagerie ->\n1 whole 1\n" + std::string(list) + "1 herd " + dimensions + "\n" + herd +
                                "1 small 3\n0 next NULL\n");
            menagerie *read;
            EXPECT_EQ(read_record(L"a.lsl", &menagerie_record, &read), 0);
            EXPECT_EQ(read->next, nullptr);
            EXPECT_EQ(read->whole, 1);
            EXPECT_EQ(read->small, 3);
            ASSERT_EQ(xar_count_func(&read->herd), 2);
            EXPECT_EQ(read->herd[1].legs, 6);
        }
    }
}

TEST(RecordFiles, MayHoldEachRecordOfAListInTheOneBefore) {
    const expected_leaks of_the_records;
    temporary_directory dir;
    write_data_file("a.lsl", 887,
                    "0 Menagerie ->\n1 whole 1\n1 next ->\n2 wide_word \n2 next ->\n3 whole 3\n3 next NULL\n");
    menagerie *read;
    EXPECT_EQ(read_record(L"a.lsl", &menagerie_record, &read), 0);
    ASSERT_TRUE(read->next && read->next->next);
    EXPECT_EQ(read->next->next->whole, 3);
    EXPECT_EQ(read->next->next->next, nullptr);
}

// For older programs, the next part was a field like any other one.
TEST(RecordFiles, MayHoldListsThatWereNone) {
    const expected_leaks of_the_records;
    temporary_directory dir;
    struct part {
        int number;
        part *content, *next;
    };
    const auto make_fields = [](std::vector<dd_entry> &fields, int next_flags) {
        fields = {{.name = "number", .flags = dd_integer, .offset = offsetof(part, number)},
                  {.name = "content", .flags = dd_pointer, .offset = offsetof(part, content)},
                  {.name = "next", .flags = dd_pointer | next_flags, .offset = offsetof(part, next)}};
        for (dd_entry &field : fields) {
            field.size = sizeof(part);
            field.sub_table = fields.data();
            field.sub_count = 3;
        }
        dd_entry record = fields[1];
        record.name = "Part";
        return record;
    };
    part screws[] = {{7, nullptr, &screws[1]}, {8, nullptr, nullptr}}, wheel = {6, screws, nullptr};
    part cars[] = {{1, &wheel, &cars[1]}, {2, screws, &cars[2]}, {3, &wheel, &cars[3]}, {4, nullptr, nullptr}};
    std::vector<dd_entry> old_fields, fields;
    dd_entry old_record = make_fields(old_fields, 0), record = make_fields(fields, dd_chain);
    for (const int compact : {0, 1}) {
        part *read;
        EXPECT_EQ(write_record(L"a.lsl", {compact, 1}, &old_record, cars), 0);
        EXPECT_EQ(read_record(L"a.lsl", &record, &read), 0);
        EXPECT_EQ(ugc_diffstruct(&record, cars, read, 1, 0), 0);

        fields[1].name = "unknown";
        EXPECT_EQ(read_record(L"a.lsl", &record, &read), 0);
        for (const part &car : cars) {
            ASSERT_TRUE(read);
            EXPECT_EQ(read->number, car.number);
            read = read->next;
        }
        EXPECT_EQ(read, nullptr);
        fields[1].name = "content";
    }
}

// Where null pointers are not written, a list of two ends without a word, and the next car may follow either way.
TEST(RecordFiles, MayHoldShortListsThatNobodyKnows) {
    const expected_leaks of_the_records;
    temporary_directory dir;
    struct car {
        int number;
        car *next;
    };
    dd_entry fields[] = {{.name = "number", .flags = dd_integer},
                         {.name = "next",
                          .flags = dd_pointer | dd_chain,
                          .size = sizeof(car),
                          .sub_table = fields,
                          .sub_count = 2,
                          .offset = offsetof(car, next)}};
    dd_entry record = fields[1];
    record.flags = dd_pointer;
    const std::string first = "0 Car ->\n1 number 1\n1 part ->\n",
                      screws = "2 screw ->\n3 size 4\n2 next ->\n3 size 8\n";
    const std::pair<std::string, std::vector<int>> files[] = {
        {"2 weight 5\n1 next ->\n2 weight 6\n" + screws + "0 next ->\n1 number 2\n0 next ->\n1 number 3\n", {1, 2, 3}},
        {"2 weight 5\n1 next ->\n" + screws, {1}}, // the part's weight was left out
        {"2 number 5\n1 next ->\n2 number 6\n" + screws, {1}},
        {"2 number 5\n1 next ->\n2 number 6\n" + screws + "0 next NULL\n", {1}},
        {"2 number 5\n1 next ->\n2 number 6\n" + screws + "2 next NULL\n1 next NULL\n", {1}},
        {"2 weight 5\n1 next ->\n2 number 2\n", {1, 2}},
        {"2 weight 5\n1 next ->\n2 part ->\n3 weight 5\n2 next ->\n3 number 3\n3 next NULL\n", {1, 0, 3}},
    };
    for (const auto &[rest, expected] : files) {
        write_data_file("a.lsl", 887, first + rest);
        car *read;
        EXPECT_EQ(read_record(L"a.lsl", &record, &read), 0);
        std::vector<int> numbers;
        for (; read; read = read->next)
            numbers.push_back(read->number);
        EXPECT_EQ(numbers, expected) << rest;
    }
}

// Older programs gave the numbers of a record again when they edited the one before it.
TEST(RecordFiles, MayGiveANumberToSeveralNames) {
    temporary_directory dir;
    write_data_file("a.lsl", 887,
                    "@Style 1 0\n0 1 ->\n@mask 2 1\n1 2 3\n@end_offset 3 2\n1 3 1.\n"
                    "@Style 3 0\n0 3 ->\n@mask 1 1\n1 1 4\n",
                    true);
    ugc_file *file = ugc_open_input(L"a.lsl", ugc_linestyle);
    for (const int mask : {3, 4}) {
        ugc_line line;
        dash_style *style = nullptr;
        ASSERT_TRUE(ugc_gets(file, line, 0) && ugc_is_name_in_str(file, line, "Style"));
        EXPECT_EQ(ugc_readstruct(file, 1, &dash_style_record, &style), 0);
        EXPECT_EQ(kept(style)->mask, mask);
        EXPECT_EQ(style->end_offset, mask == 3 ? 1 : 0.5);
    }
    ugc_close_input(file);
}

TEST(RecordFiles, MayHaveBeenSavedByAnotherEditor) {
    temporary_directory dir;
    for (const char *name : {"compact.lsl", "plain.lsl"}) {
        std::string text = "\xEF\xBB\xBF";
        for (const char character : fixture(name))
            text += character == '\n' ? "\r\n" : std::string(1, character);
        write_file("a.lsl", text);
        dash_style *style;
        EXPECT_EQ(read_record(L"a.lsl", &dash_style_record, &style), 0);
        EXPECT_STREQ(style->definition, L"ON/OFF DASHES");
        ASSERT_EQ(style->dash_count, 6);
        EXPECT_EQ(style->dashes[3], 2.5);
    }
}
