#include "dash_style.h"
#include "data_files.h"

#include "files/compress/compressed_files.h"
#include "files/vzo/file_io.h"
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
