#include "dash_style.h"
#include "data_files.h"

#include "base/text_conversions.h"
#include "files/compress/compressed_files.h"
#include "files/system/spawn.h"
#include "files/vzo/file_io.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "support/file_records.h"

#include <csignal>
#include <cstring>
#include <sys/resource.h>

namespace {

// Makes a file whose mask is 5.
void write_style(const wchar_t *name) {
    dash_style style = {L"dashes", L"SOLID LINE", 0, 0, nullptr, 5, 0};
    EXPECT_EQ(write_record(name, {0, 0}, &dash_style_record, &style), 0);
}

// Writes the text over the first place where another one of that length stands.
int edit(const char *name, const std::string &text, const std::string &old_text) {
    const KovFile rec = file_record(name);
    ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
    if (!file) return -1;
    std::int64_t start = 0, place = 0;
    char line[256];
    while (vzo_get_file_position(file->file, &start) == 0 && vzo_fgets(file->file, sizeof line, nullptr, line) == 0)
        if (const char *found = std::strstr(line, old_text.c_str())) place = start + (found - line);
    vzo_set_file_position(file->file, place);
    ugc_append_text(file, text);
    return ugc_close_edit(file);
}

int mask_in(const wchar_t *name) {
    dash_style *style;
    return read_record(name, &dash_style_record, &style) == 0 ? style->mask : -1;
}

} // namespace

TEST(DataFileEdits, ChangeAFileInPlace) {
    temporary_directory dir;
    write_style(L"a.lsl");
    std::string text = read_file("a.lsl.1");
    EXPECT_EQ(edit("a.lsl.1", "mask 8", "mask 5"), 1);
    EXPECT_EQ(mask_in(L"a.lsl"), 8);
    text.replace(text.find("mask 5"), 6, "mask 8");
    EXPECT_EQ(read_file("a.lsl.1"), text);
    EXPECT_EQ(edit("none.lsl", "", ""), -1);
}

TEST(DataFileEdits, BeginBehindTheHeader) {
    temporary_directory dir;
    write_style(L"a.lsl");
    const KovFile rec = file_record("a.lsl.1");
    ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
    ASSERT_TRUE(file);
    EXPECT_EQ(ugc_comment(file, "!new"), 5 + 1);
    EXPECT_EQ(ugc_close_edit(file), 1);
    EXPECT_NE(read_file("a.lsl.1").find("#-END_OF_UGC_HEADER\n#!new\n"), std::string::npos);
    EXPECT_EQ(ugc_close_edit(nullptr), 99);
    EXPECT_FALSE(ugc_vzo_open_edit(&rec, ugc_part));
}

// Files that hold a record between two others, and take another one in its place.
TEST(DataFileEdits, PutARecordInThePlaceOfAnother) {
    temporary_directory dir;
    double dashes[] = {1, 2, 3};
    dash_style outer = {L"outer", L"SOLID LINE", 0, 0, nullptr, 5, 0}, inner = outer;
    std::wcscpy(inner.definition, L"as long as it may be, all of it");
    inner.dash_count = std::size(dashes);
    inner.dashes = dashes;
    const struct {
        const wchar_t *definition;
        int dash_count;
        bool fits;
    } cases[] = {{L"as long as it may be, all of it", 3, true}, // exactly
                 {L"as long as it may be, all of i", 3, true},
                 {L"as long as it may be, all of", 3, true},
                 {L"short", 0, true},
                 {L"as long as it may be, all of it", 4, false}};
    for (const int compact : {0, 1})
        for (const auto &c : cases) {
            SCOPED_TRACE(testing::Message() << to_narrow(c.definition) << c.dash_count << compact);
            ugc_set_type_default(compact);
            ugc_file *file = ugc_open_output(L"a.lsl.1", ugc_linestyle, 887);
            for (dash_style *style : {&outer, &inner, &outer})
                ugc_writestruct(file, 0, &dash_style_record, style);
            ASSERT_EQ(ugc_close_output(file), 0);

            double other_dashes[] = {3, 2, 1, 7.25}; // whose texts are as long
            dash_style changed = inner;
            std::wcscpy(changed.definition, c.definition);
            changed.dash_count = c.dash_count;
            changed.dashes = other_dashes;
            const KovFile rec = file_record("a.lsl.1");
            file = ugc_vzo_open_edit(&rec, ugc_linestyle);
            ASSERT_TRUE(file);
            ugc_writestruct(file, 0, &dash_style_record, &outer);
            ugc_writestruct(file, 0, &dash_style_record, &changed);
            EXPECT_EQ(ugc_close_edit(file), c.fits);

            file = ugc_open_input(L"a.lsl.1", ugc_linestyle);
            ASSERT_TRUE(file);
            for (dash_style *style : {&outer, c.fits ? &changed : &inner, &outer}) {
                ugc_line line;
                dash_style *read = nullptr;
                ASSERT_TRUE(ugc_gets(file, line, 0));
                ASSERT_EQ(ugc_readstruct(file, 1, &dash_style_record, &read), 0);
                EXPECT_EQ(ugc_diffstruct(&dash_style_record, style, kept(read), 1, 0), 0);
            }
            ugc_close_input(file);
        }
}

// The other records of a list stand at the level of the first one.
TEST(DataFileEdits, PutAListInThePlaceOfAnother) {
    temporary_directory dir;
    struct bead {
        int size;
        bead *next;
    };
    static dd_entry fields[] = {{.name = "size", .flags = dd_integer, .offset = offsetof(bead, size)},
                                {.name = "next",
                                 .flags = dd_pointer | dd_chain,
                                 .size = sizeof(bead),
                                 .sub_table = fields,
                                 .sub_count = 2,
                                 .offset = offsetof(bead, next)}};
    static dd_entry record = {
        .name = "Bead", .flags = dd_pointer, .size = sizeof(bead), .sub_table = fields, .sub_count = 2};
    for (const int compact : {0, 1})
        for (const int new_size : {200, 2}) {
            SCOPED_TRACE(testing::Message() << compact << new_size);
            bead last = {100, nullptr}, first = {100, &last}, other = {5, nullptr};
            ugc_set_type_default(compact);
            ugc_file *file = ugc_open_output(L"a.lsl.1", ugc_linestyle, 887);
            ugc_writestruct(file, 0, &record, &first);
            ugc_writestruct(file, 0, &fields[1], &other); // under the name that continues a list
            ASSERT_EQ(ugc_close_output(file), 0);

            last.size = new_size;
            const KovFile rec = file_record("a.lsl.1");
            file = ugc_vzo_open_edit(&rec, ugc_linestyle);
            ugc_writestruct(file, 0, &record, &first);
            EXPECT_EQ(ugc_close_edit(file), 1);

            file = ugc_open_input(L"a.lsl.1", ugc_linestyle);
            for (bead *written : {&first, &other}) {
                ugc_line line;
                bead *read = nullptr;
                ASSERT_TRUE(ugc_gets(file, line, 0));
                ASSERT_EQ(ugc_readstruct(file, 1, &record, &read), 0);
                EXPECT_EQ(ugc_diffstruct(&record, written, kept(read), 1, 0), 0);
            }
            ugc_close_input(file);
        }
}

// Wherever a file was cut off, it holds the record afterwards, or the edit says that it doesn't.
TEST(DataFileEdits, StoreWholeRecordsInFilesThatWereCutOff) {
    const environment_setting no_disk("TMPDIR", "/dev/shm"); // storing a file waits for it
    temporary_directory dir;
    ugc_set_type_default(0);
    write_style(L"a.lsl");
    const std::string whole = read_file("a.lsl.1");
    dash_style style = {L"dashes", L"SOLID LINE", 0, 0, nullptr, 8, 0};
    int stored = 0;
    printed_by([&] {
        for (std::size_t length = whole.find("#Kov/"); length < whole.size(); length++) {
            write_file("a.lsl.1", whole.substr(0, length));
            const KovFile rec = file_record("a.lsl.1");
            ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
            ugc_writestruct(file, 0, &dash_style_record, &style);
            if (ugc_close_edit(file) != 1) continue;
            EXPECT_EQ(mask_in(L"a.lsl"), 8) << length;
            stored++;
        }
    });
    EXPECT_GT(stored, 0);
}

// Two edits of the same file at once: the second one to end doesn't know what the first one has stored.
TEST(DataFileEdits, AreNotStoredOverOthers) {
    temporary_directory dir;
    write_style(L"a.lsl");
    const KovFile rec = file_record("a.lsl.1");
    ugc_file *first = ugc_vzo_open_edit(&rec, ugc_linestyle), *second = ugc_vzo_open_edit(&rec, ugc_linestyle);
    dash_style style = {L"dashes", L"SOLID LINE", 0, 0, nullptr, 8, 0};
    ugc_writestruct(first, 0, &dash_style_record, &style);
    style.mask = 9;
    ugc_writestruct(second, 0, &dash_style_record, &style);
    EXPECT_EQ(ugc_close_edit(first), 1);
    EXPECT_EQ(ugc_close_edit(second), 0);
    EXPECT_EQ(mask_in(L"a.lsl"), 8);
}

// Each stored edit adds one to the number in the file.
TEST(DataFileEdits, AreNotLostWhenSeveralProcessesStoreThem) {
    const environment_setting no_disk("TMPDIR", "/dev/shm"); // storing a file waits for it
    temporary_directory dir;
    write_data_file("a.lsl", 887, "#1000\n0 Style ->\n");
    const auto add_one = [] {
        const KovFile rec = file_record("a.lsl");
        ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
        std::int64_t start;
        char line[16];
        vzo_get_file_position(file->file, &start);
        vzo_fgets(file->file, sizeof line, nullptr, line);
        vzo_set_file_position(file->file, start);
        ugc_comment(file, std::to_string(std::atoi(line + 1) + 1).c_str());
        return ugc_close_edit(file);
    };
    std::vector<pid_t> children;
    for (int i = 0; i < 8; i++)
        children.push_back(spawn([=] {
            int stored = 0;
            printed_by([&] {
                for (int edits = 0; edits < 100; edits++)
                    stored += add_one();
            });
            return stored;
        }));
    int sum = 1000;
    for (const pid_t child : children) {
        int status;
        EXPECT_EQ(waitpid(child, &status, 0), child);
        sum += WEXITSTATUS(status);
    }
    EXPECT_NE(read_file("a.lsl").find("\n#" + std::to_string(sum) + "\n"), std::string::npos) << sum;
}

// Older programs began to count again with each edit.
TEST(DataFileEdits, GiveEachNameItsOwnNumberAgain) {
    temporary_directory dir;
    write_data_file(
        "a.lsl", 887,
        "@Style 1 0\n0 1 ->\n@name 2 10\n1 2 dashes\n@definition 3 10\n1 3 SOLID LINE\n@offset 4 2\n1 4 0.\n"
        "@mask 1 1\n1 1 5\n@end_offset 5 2\n1 5 0.\n",
        true);
    dash_style style = {L"dashes", L"SOLID LINE", 0, 0, nullptr, 8, 0};
    const KovFile rec = file_record("a.lsl");
    ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
    ugc_writestruct(file, 0, &dash_style_record, &style);
    EXPECT_EQ(ugc_close_edit(file), 1);
    const std::string text = read_file("a.lsl");
    for (const char *name : {"@Style 2 ", "@name 3 ", "@definition 4 ", "@offset 5 ", "@mask 6 ", "@end_offset 7 "})
        EXPECT_NE(text.find(name), std::string::npos) << name;
}

// What is written by itself behind a record, or below a line that is, uses the names that the record has declared.
TEST(DataFileEdits, KeepNamesThatOtherLinesUse) {
    temporary_directory dir;
    dd_entry all = dash_style_record, fewer = all, group = {.name = "group"};
    fewer.sub_count = 3;
    dash_style style = {L"dashes", L"SOLID LINE", 0, 0, nullptr, 5, 0};
    for (const bool is_below : {false, true}) {
        ugc_file *file = ugc_open_output(L"a.lsl.1", ugc_linestyle, 887);
        ugc_writestruct(file, 0, &all, &style);
        if (is_below) ugc_putfield(file, 0, &group, nullptr, ugc_put_value);
        ugc_putfield(file, is_below, ugc_find_dd_entry(&all, "mask"), &style.mask, ugc_put_value);
        ASSERT_EQ(ugc_close_output(file), 0);
        const std::string before = read_file("a.lsl.1");
        for (dd_entry *type : {&all, &fewer}) {
            SCOPED_TRACE(testing::Message() << is_below << (type == &all));
            const KovFile rec = file_record("a.lsl.1");
            file = ugc_vzo_open_edit(&rec, ugc_linestyle);
            ugc_writestruct(file, 0, type, &style);
            EXPECT_EQ(ugc_close_edit(file), type == &all);
            EXPECT_EQ(read_file("a.lsl.1"), before);
        }
    }
}

// A file without an end line: only its last record may grow.
TEST(DataFileEdits, LeaveWhatStandsBehindARecord) {
    temporary_directory dir;
    dash_style style = {L"dashes", L"SOLID LINE", 0, 0, nullptr, 5, 0};
    dd_entry *mask = ugc_find_dd_entry(&dash_style_record, "mask");
    for (const int compact : {0, 1})
        for (const bool is_last : {false, true}) {
            SCOPED_TRACE(testing::Message() << compact << is_last);
            ugc_set_type_default(compact);
            set_ugc_write_tail(0);
            ugc_file *file = ugc_open_output(L"a.lsl.1", ugc_linestyle, 887);
            ugc_writestruct(file, 0, &dash_style_record, &style);
            if (!is_last) ugc_putfield(file, 0, mask, &style.mask, ugc_put_value);
            EXPECT_EQ(ugc_close_output(file), 0);
            set_ugc_write_tail(1);

            dash_style longer = style;
            std::wcscpy(longer.definition, L"ALTERNATING DASHES");
            const KovFile rec = file_record("a.lsl.1");
            file = ugc_vzo_open_edit(&rec, ugc_linestyle);
            ugc_writestruct(file, 0, &dash_style_record, &longer);
            EXPECT_EQ(ugc_close_edit(file), is_last);
        }
}

TEST(DataFileEdits, TakeOnlyLinesThatFit) {
    temporary_directory dir;
    const auto replace_mask = [](const char *line) {
        const KovFile rec = file_record("a.lsl.1");
        ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
        const std::string text = read_file("a.lsl.1");
        vzo_set_file_position(file->file, static_cast<std::int64_t>(text.find("1 mask")));
        ugc_puts(file, line, 1);
        return ugc_close_edit(file);
    };
    write_style(L"a.lsl");
    EXPECT_EQ(replace_mask("mask 8"), 1);
    EXPECT_EQ(replace_mask("mask 19"), 0);
    EXPECT_EQ(replace_mask("mask "), 0);
    EXPECT_EQ(mask_in(L"a.lsl"), 8);
}

TEST(DataFileEdits, LeaveFilesCompressed) {
    temporary_directory dir;
    set_compress_output_files(1);
    write_style(L"a.lsl");
    set_compress_output_files(0);
    write_style(L"b.lsl");
    KovFile plain = file_record("b.lsl.1"), whole = file_record("c.lsl");
    EXPECT_EQ(vzo_compress_file(&plain, &whole), 0);
    for (const char *name : {"a.lsl.1", "c.lsl.1"}) {
        EXPECT_EQ(edit(name, "mask 9", "mask 5"), 1);
        EXPECT_EQ(read_file(name).find("mask"), std::string::npos);
    }
    EXPECT_EQ(read_file("a.lsl.1").substr(0, 5), "#UGC:");
    EXPECT_EQ(mask_in(L"a.lsl"), 9);
    EXPECT_EQ(mask_in(L"c.lsl"), 9);
}

TEST(DataFileEdits, ChangeNothingWhenTheyFail) {
    temporary_directory dir;
    write_style(L"a.lsl");
    const std::string before = read_file("a.lsl.1");
    expect_in_child([] {
        const KovFile rec = file_record("a.lsl.1");
        ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit little = {500, 500};
        setrlimit(RLIMIT_FSIZE, &little);
        ugc_append_text(file, "#");
        EXPECT_EQ(ugc_close_edit(file), 0);
    });
    expect_in_child([] {
        const KovFile rec = file_record("a.lsl.1");
        ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
        ugc_append_text(file, std::string(100'000, 'x'));
    });
    EXPECT_EQ(read_file("a.lsl.1"), before);
}
