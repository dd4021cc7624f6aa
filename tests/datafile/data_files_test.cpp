#include "dash_style.h"
#include "data_files.h"

#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "base/memory_blocks.h"
#include "files/compress/compressed_files.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/file_records.h"

#include <csignal>
#include <malloc.h>
#include <sys/resource.h>

namespace {

dash_style style_of(int mask) {
    return {L"dashes", L"SOLID LINE", 0, 0, nullptr, mask, 0};
}

int write_style(const wchar_t *name, int mask) {
    dash_style style = style_of(mask);
    return write_record(name, {0, 0}, &dash_style_record, &style);
}

int mask_in(const wchar_t *name) {
    dash_style *style;
    const int status = read_record(name, &dash_style_record, &style);
    return status == 0 ? style->mask : -1;
}

// Opens the file only up to its body; false when it is refused.
bool opens(const wchar_t *name, int data_type, int *sub_class = nullptr) {
    ugc_file *file = ugc_open_input(name, data_type, nullptr, nullptr, nullptr, nullptr, nullptr, sub_class);
    return file && ugc_close_input(file) == 0;
}

} // namespace

TEST(DataFiles, GetANewVersionEachTime) {
    temporary_directory dir;
    EXPECT_EQ(write_style(L"a.lsl", 1), 0);
    EXPECT_EQ(write_style(L"a.lsl", 2), 0);
    EXPECT_EQ(mask_in(L"a.lsl"), 2);
    EXPECT_EQ(mask_in(L"a.lsl.1"), 1);
    EXPECT_EQ(write_style(L"a.lsl.1", 3), 0); // a version by its name is written over
    EXPECT_EQ(mask_in(L"a.lsl.1"), 3);
    set_ugc_force_this_version(1);
    EXPECT_EQ(write_style(L"a.lsl", 4), 0);
    set_ugc_force_this_version(0);
    EXPECT_TRUE(std::filesystem::exists("a.lsl"));
}

TEST(DataFiles, MayBeWrittenAndReadTwoAtATime) {
    temporary_directory dir;
    ugc_file *first = ugc_open_output(L"a.lsl", ugc_linestyle, 887);
    ugc_set_floating_default(0);
    ugc_file *second = ugc_open_output(L"a.lsl", ugc_linestyle, 887);
    dash_style one = style_of(1), two = style_of(2);
    one.offset = two.offset = 25;
    ugc_writestruct(first, 0, &dash_style_record, &one);
    ugc_writestruct(second, 0, &dash_style_record, &two);
    ugc_writestruct(first, 1, &dash_style_record, &one); // with names that only the other file has declared since
    EXPECT_EQ(ugc_close_output(first), 0);
    EXPECT_EQ(ugc_close_output(second), 0);

    first = ugc_open_input(L"a.lsl.1", ugc_linestyle);
    second = ugc_open_input(L"a.lsl.2", ugc_linestyle);
    int mask = 1;
    for (ugc_file *file : {first, second}) {
        ugc_line line;
        dash_style *style;
        ugc_gets(file, line, 0);
        EXPECT_EQ(ugc_readstruct(file, 1, &dash_style_record, &style), 0);
        EXPECT_EQ(kept(style)->mask, mask++);
        EXPECT_EQ(style->offset, 25);
        ugc_close_input(file);
    }
}

// Records that are written and read one by one.
TEST(DataFiles, TakeNoMoreMemoryWhenTheyAreLonger) {
    temporary_directory dir;
    constexpr int count = 30'000, first_part = 1'000;
    dash_style style = style_of(1);
    ugc_file *file = ugc_open_output(L"a.lsl", ugc_linestyle, 887);
    std::size_t used = 0;
    for (int i = 0; i < count; i++) {
        ugc_writestruct(file, 1, &dash_style_record, &style);
        if (i == first_part) used = mallinfo2().uordblks;
    }
    EXPECT_LE(mallinfo2().uordblks, used);
    EXPECT_EQ(ugc_close_output(file), 0);

    file = ugc_open_input(L"a.lsl", ugc_linestyle);
    ugc_line line;
    int found = 0;
    for (; ugc_gets(file, line, 1); found++) {
        dash_style *read;
        EXPECT_EQ(ugc_readstruct(file, 2, &dash_style_record, &read), 0);
        relmem(&read);
        if (found == first_part) used = mallinfo2().uordblks;
    }
    EXPECT_LE(mallinfo2().uordblks, used);
    EXPECT_EQ(found, count);
    ugc_close_input(file);
}

TEST(DataFiles, StayAsTheyWereWhenTheDiskIsFull) {
    temporary_directory dir;
    EXPECT_EQ(write_style(L"a.lsl.1", 1), 0);
    const std::string before = read_file("a.lsl.1");
    expect_in_child([] {
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit little = {1000, 1000};
        setrlimit(RLIMIT_FSIZE, &little);
        double dashes[1000];
        for (int i = 0; i < 1000; i++)
            dashes[i] = i;
        dash_style style = {L"many", L"", 0, 1000, dashes, 2, 0};
        EXPECT_EQ(write_record(L"a.lsl.1", {1, 1}, &dash_style_record, &style), -1);
        EXPECT_EQ(write_record(L"new.lsl", {1, 1}, &dash_style_record, &style), -1);
    });
    EXPECT_EQ(read_file("a.lsl.1"), before);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator("."), {}), 1);
}

TEST(DataFiles, StayAsTheyWereWhenTheProgramEndsMeanwhile) {
    temporary_directory dir;
    EXPECT_EQ(write_style(L"a.lsl.1", 1), 0);
    expect_in_child([] {
        ugc_file *file = ugc_open_output(L"a.lsl.1", ugc_linestyle, 887);
        dash_style style = style_of(2);
        for (int i = 0; i < 1000; i++)
            ugc_writestruct(file, 1, &dash_style_record, &style);
        ugc_open_output(L"a.lsl", ugc_linestyle, 887);
    });
    EXPECT_EQ(mask_in(L"a.lsl"), 1);
}

TEST(DataFiles, RefuseWhatCouldNotBeReadBack) {
    temporary_directory dir;
    struct note {
        char *text;
        char letters[2];
    };
    dd_entry fields[] = {
        {.name = "text", .flags = dd_string | dd_pointer, .offset = offsetof(note, text)},
        {.name = "letters", .flags = dd_character | dd_fixed, .dimensions = {2}, .offset = offsetof(note, letters)},
    };
    dd_entry descriptor = {.name = "Note", .size = sizeof(note), .sub_table = fields, .sub_count = 2};
    std::string longest(1021 - 7, 'x'), too_long = longest + "x", two_lines = "a\nb", with_return = "a\r";
    struct {
        std::string *text;
        char letter;
        int result;
    } const cases[] = {
        {&longest, 'a', 0}, {&too_long, 'a', -1}, {&two_lines, 'a', -1}, {&with_return, 'a', -1}, {&longest, ',', -1}};
    for (const auto &c : cases) {
        SCOPED_TRACE(c.text->substr(0, 4) + c.letter);
        note record = {c.text->data(), {'a', c.letter}};
        const std::string printed = printed_by([&] {
            EXPECT_EQ(write_record(L"note.lsl", {0, 0}, &descriptor, &record), c.result);
        });
        EXPECT_EQ(printed.find(c.letter == ',' ? "letters" : "text") != printed.npos, c.result == -1) << printed;
    }
}

// Each record of a compact file declares its names anew, and there are only so many.
TEST(DataFiles, SayWhichRecordHasNoRoom) {
    temporary_directory dir;
    dash_style style = style_of(1);
    ugc_file *file = ugc_open_output(L"a.lsl", ugc_linestyle, 887);
    EXPECT_GT(ugc_writestruct(file, 0, &dash_style_record, &style), 0);
    const int names_of_each = file->name_id;
    int written = 1;
    while (ugc_writestruct(file, 0, &dash_style_record, &style) > 0)
        written++;
    EXPECT_EQ(written, (ugc_most_names - 1) / names_of_each);
    EXPECT_EQ(ugc_writestruct(file, 0, &dash_style_record, &style), -1);
    EXPECT_EQ(ugc_close_output(file), -1);
}

TEST(DataFiles, FailWithTheirUserData) {
    temporary_directory dir;
    expect_in_child([] {
        kov_rebind(
            "load_user_data", +[](ugc_file *, KovFile *) { return set_top_level_storage_error(); });
        EXPECT_EQ(write_style(L"a.lsl", 1), -1);
    });
    EXPECT_TRUE(std::filesystem::is_empty("."));
}

TEST(DataFiles, AreNoDirectories) {
    temporary_directory dir;
    for (const wchar_t *name : {L"", L"./", L"absent/a.lsl"})
        EXPECT_FALSE(ugc_open_output(name, ugc_linestyle, 887)) << name;
    EXPECT_TRUE(std::filesystem::is_empty("."));
}

TEST(DataFiles, AreOnlyOpenedAsWhatTheyHold) {
    temporary_directory dir;
    const auto write_header = [](const char *name, const std::string &rest) {
        write_file(name, "#UGC:1 " + rest + " 0 0 0 @\n1 a b\n");
    };
    write_header("style.lsl", "LINESTYLE 887 360");
    write_header("later.lsl", "LINESTYLE 887 361");
    write_header("part.lsl", "PART/CAST 887 360");
    write_header("other.lsl", "NOTHING 887 360");
    write_file("empty.lsl", "");
    write_file("text.lsl", "Some text\n");
    EXPECT_TRUE(opens(L"style.lsl", ugc_linestyle));
    EXPECT_FALSE(opens(L"style.lsl", ugc_part));
    EXPECT_FALSE(opens(L"later.lsl", ugc_linestyle));
    EXPECT_TRUE(opens(L"later.lsl", ugc_any_type));
    int sub_class;
    EXPECT_TRUE(opens(L"part.lsl", ugc_any_type, &sub_class));
    EXPECT_STREQ(find_sub_class_name(sub_class), "CAST");
    for (const wchar_t *name : {L"other.lsl", L"empty.lsl", L"text.lsl", L"absent.lsl"})
        EXPECT_FALSE(opens(name, ugc_any_type)) << name;
}

TEST(DataFiles, AreFoundThroughLinks) {
    temporary_directory dir;
    const auto link = [](const wchar_t *name, const wchar_t *target) {
        EXPECT_EQ(ugc_write_new_link_file(name, ugc_linestyle, 0, 1, 1, nullptr, target), 1);
    };
    EXPECT_EQ(write_style(L"target.lsl", 5), 0);
    link(L"one.lsl", L"target.lsl.1");
    link(L"two.lsl", L"one.lsl");
    link(L"itself.lsl", L"itself.lsl");
    link(L"here.lsl", L"there.lsl");
    link(L"there.lsl", L"here.lsl");
    write_file("old.lsl", "#UGC LINESTYLE -1 target.lsl\n");
    EXPECT_EQ(mask_in(L"one.lsl"), 5);
    EXPECT_EQ(mask_in(L"two.lsl"), 5);
    EXPECT_EQ(mask_in(L"old.lsl"), 5);
    EXPECT_EQ(get_loading_link_file(), 1);
    EXPECT_FALSE(opens(L"itself.lsl", ugc_linestyle));
    EXPECT_FALSE(opens(L"here.lsl", ugc_linestyle));
    EXPECT_TRUE(opens(L"here.lsl", ugc_any_type)); // the link itself
    EXPECT_EQ(ugc_write_new_link_file(L"blank.lsl", ugc_linestyle, 0, 1, 1, nullptr, L"no one.lsl"), 0);
    EXPECT_EQ(ugc_write_new_link_file(L"untyped.lsl", 0, 0, 1, 1, nullptr, L"target.lsl.1"), 0);
    EXPECT_FALSE(std::filesystem::exists("untyped.lsl")) << "nobody could open it";

    mkfifo("pipe.lsl", 0600); // to which nobody writes
    link(L"to_pipe.lsl", L"pipe.lsl");
    link(L"to_device.lsl", L"/dev/zero");
    for (const wchar_t *name : {L"pipe.lsl", L"to_pipe.lsl", L"to_device.lsl"})
        EXPECT_FALSE(opens(name, ugc_linestyle)) << name;
}

TEST(DataFiles, MayBeCompressed) {
    temporary_directory dir;
    set_compress_output_files(1);
    EXPECT_EQ(write_style(L"a.lsl", 6), 0);
    set_compress_output_files(0);
    EXPECT_EQ(read_file("a.lsl.1").find("mask"), std::string::npos);
    EXPECT_EQ(mask_in(L"a.lsl"), 6);

    EXPECT_EQ(write_style(L"b.lsl", 7), 0);
    KovFile plain = file_record("b.lsl.1"), whole = file_record("c.lsl");
    EXPECT_EQ(vzo_compress_file(&plain, &whole), 0);
    EXPECT_EQ(mask_in(L"c.lsl"), 7);
}

TEST(DataFiles, TakeTheirFormFromTheDefaults) {
    temporary_directory dir;
    const auto form_of_next = [&] {
        ugc_file *file = ugc_open_output(L"a.lsl", ugc_linestyle, 887);
        const int form = 10 * file->compact + file->float_form;
        ugc_close_output(file);
        return form;
    };
    ugc_set_type_default(0);
    EXPECT_EQ(form_of_next(), 1);
    ugc_set_floating_default(0);
    EXPECT_EQ(form_of_next(), 10);
    EXPECT_EQ(form_of_next(), 11);
    set_run_mode(plain_data_files);
    EXPECT_EQ(form_of_next(), 0);
    set_run_mode(0);
}

TEST(DataFiles, OfPartsTellThePathOfAnInstance) {
    temporary_directory dir;
    const std::wstring longest(256, L'ü');
    for (const wchar_t *path : {L"wheel/hub", longest.c_str(), L"NULL"}) {
        ugc_put_inst_path(path);
        double dashes[] = {1, 2};
        dash_style style = {L"dashes", L"SOLID LINE", 0, 2, dashes, 4, 0};
        ugc_file *file = ugc_open_output(L"a.prt.1", ugc_part, 700);
        ugc_writestruct(file, 0, &dash_style_record, &style);
        EXPECT_EQ(ugc_close_output(file), 0);
        ugc_put_inst_path(L"other");
        file = ugc_open_input(L"a.prt.1", ugc_part);
        ASSERT_TRUE(file);
        EXPECT_STREQ(ugc_get_inst_path(), path);
        const bool is_instance = path != std::wstring(L"NULL");
        EXPECT_EQ(file->pending_level, is_instance ? -1 : 0); // an instance is left to the caller
        EXPECT_TRUE(!is_instance || ugc_get_level_vers_seq(file, nullptr, nullptr));
        ugc_line line;
        dash_style *read;
        ugc_gets(file, line, 0);
        EXPECT_EQ(ugc_readstruct(file, 1, &dash_style_record, &read), 0);
        EXPECT_EQ(kept(read)->dash_count, 2);
        ugc_close_input(file);
    }
}

TEST(DataFiles, ComplainInTestRunsUnlessSilenced) {
    temporary_directory dir;
    write_data_file("a.lsl", 887, "0 Style ->\n1 mask 4\n1 future 5\n#END_OF_UGC\nmore\n");
    for (const char *setting : {"", "false"})
        expect_in_child([=] {
            setenv("UGC_DEBUG", setting, 1);
            EXPECT_EQ(printed_by([] { EXPECT_EQ(mask_in(L"a.lsl"), 4); }), "");
            set_run_mode(1);
            const std::string printed = printed_by([] { EXPECT_EQ(mask_in(L"a.lsl"), 4); });
            EXPECT_EQ(printed.find("future -does not exist") != printed.npos, !*setting);
            EXPECT_EQ(printed.find("-END_OF_UGC is not the end of file") != printed.npos, !*setting);
        });
}

TEST(DataFiles, OfOtherHostsNeedSomeoneToSendThem) {
    temporary_directory dir;
    KovFile away = file_record("a.lsl");
    vzo_put_host(&away, "elsewhere.invalid");
    EXPECT_FALSE(ugc_vzo_open_input(&away, ugc_linestyle));
    ugc_file *file = ugc_vzo_open_output(&away, ugc_linestyle, 887);
    ASSERT_TRUE(file);
    EXPECT_EQ(ugc_close_output(file), -1);
}
