#include "graphics/trail.h"

#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/toolkit_windows.h"
#include "graphics/trail/comment_actions.h"
#include "graphics/trail/edit_blocks.h"
#include "graphics/trail/reading.h"
#include "graphics/trail/writing.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <csignal>
#include <sys/resource.h>

namespace {

const std::string header = "!trail file version No. 873\n";

class Trail : public ToolkitWindows {
protected:
    const temporary_directory directory;

    Trail() { trl_open_output(); }
    ~Trail() override {
        trl_close_input();
        trl_close_output();
        set_input_mode(input_modes::interactive);
        trl_set_input_version(0);
    }

    static std::string written() {
        trl_close_output();
        return read_file("trail.txt.1");
    }
    static bool open(const std::string &lines) {
        write_file("given.txt", lines);
        bool opened = false;
        said = printed_by([&] { opened = trl_open_input(L"given"); });
        return opened;
    }
    static std::vector<std::string> rest() {
        std::vector<std::string> lines;
        for (narrow_trail_line line; trl_get(line);)
            lines.push_back(line);
        return lines;
    }
    static inline std::string said;
};

TEST_F(Trail, HasALineForEachInput) {
    vector point = {500, 250, 0};
    kov_put_trail(point, nullptr, pick_code::left);
    vector key = {3, 8, 0};
    kov_put_trail(key, nullptr, 8);
    kov_put_trail(nullptr, "View", 0);
    kov_put_trail(nullptr, "#S^", 0);
    trl_comment(("a\n" + std::string(300, 'b')).c_str());
    trl_enable_output(0);
    trl_put("nothing\n");
    EXPECT_EQ(written(), header + "0.500000 0.250000 L\n3.000000 8.000000 D\n#View\n!a\n!" + std::string(253, 'b') +
                             "\n!" + std::string(47, 'b') + "\n");
}

TEST_F(Trail, HoldsWhatWasSaidBeforeACrash) {
    trl_comment("last words");
    EXPECT_EQ(read_file("trail.txt.1"), header + "!last words\n");
}

// Others may work in the same directory.
TEST_F(Trail, IsNobodyElsesToReadOrToPrevent) {
    EXPECT_EQ(mode_of("trail.txt.1"), 0600u);
    trl_close_output();
    write_file("trail.txt.32767", "");
    EXPECT_NE(printed_by([] { EXPECT_FALSE(trl_open_output()); }).find("No trail is written"), std::string::npos);
    trl_put("goes nowhere\n");
}

TEST_F(Trail, KeepsWholeLinesOnAFullDisk) {
    trl_put("#ONE\n");
    const std::string before = read_file("trail.txt.1");
    expect_in_child([&] {
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit full = {before.size() + 2, RLIM_INFINITY}, unlimited = {RLIM_INFINITY, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &full);
        for (const char *line : {"#TWO\n", "#THREE\n"}) {
            trl_put(line);
            trl_report_error();
        }
        EXPECT_EQ(read_file("trail.txt.1"), before);
        setrlimit(RLIMIT_FSIZE, &unlimited);
        trl_put("#FOUR\n");
        EXPECT_EQ(trl_close_output(), 1);
    });
    const std::string said = "!The trail cannot be written for now: File too large (" +
                             std::filesystem::current_path().string() + "/trail.txt.1).\n";
    EXPECT_EQ(read_file("trail.txt.1"), before + "#TWO\n" + said + "#THREE\n#FOUR\n");
}

TEST_F(Trail, WritesTheSameTrailAgain) {
    const std::string lines = "#Change_Window 0\n0.500000 0.250000 L\n0.100000 0.100000 R\n3.000000 8.000000 D\n";
    ASSERT_TRUE(open(header + lines));
    set_input_mode(input_modes::trail);
    printed_by([] {
        vector point;
        int button;
        for (int i = 0; i < 3; ++i)
            kov_get_pick(point, &button, 8191, 0);
    });
    EXPECT_EQ(written(), header + lines);
}

int ran;
int count_words(int count, const wchar_t *const *words) {
    ran = 10 * ran + count;
    return std::wcscmp(words[count - 1], L"stop") != 0;
}

TEST_F(Trail, RunsActionsBeforeTheLineBehindThem) {
    ran = 0;
    trl_on_comment("count", count_words);
    ASSERT_TRUE(open(header + "!!>count a b\nfirst\n`COUNT\n` count plain\n!unknown\nsecond\n`marker L10\nthird\n"
                              "`count stop\nfourth\n"));
    narrow_trail_line line;
    EXPECT_STREQ(trl_get(line), "first\n");
    EXPECT_EQ(ran, 3);
    EXPECT_STREQ(trl_look(line), "second\n");
    EXPECT_EQ(ran, 3);
    EXPECT_EQ(trl_goto_label(L"L1"), 0);
    EXPECT_STREQ(trl_get(line), "third\n");
    EXPECT_EQ(ran, 3) << "the second one was passed over";
    EXPECT_EQ(trl_get(line), nullptr);

    ran = 0;
    ASSERT_TRUE(open(header + "`count stop\n`count a b\nfirst\n"));
    EXPECT_EQ(trl_get(line), nullptr);
    EXPECT_EQ(ran, 2) << "nothing runs behind the one that ends the trail";
}

// Each of them gets it in a replay, too.
TEST_F(Trail, HasOneValueForAllCallbacksOfAGroup) {
    set_using_new_device_code(1);
    const int group = create_action_group("TURN", {action_input::first_dial});
    register_callback(ag_dummy_callback, 0, {group});
    register_callback([](std::intptr_t, std::span<const fired_action>) { return 1; }, 0, {group});
    input_event event = {.kind = event_dial, .modifiers = 0, .window = 0, .dial = {1, 0.5, 0}};
    process_event(&event, 0);
    set_using_new_device_code(0);
    EXPECT_EQ(written(), header + "*TURN 0.500000 \n");
}

TEST_F(Trail, RunsNoActionsThatItPassesOver) {
    ran = 0;
    trl_on_comment("count", count_words);
    trl_on_comment("go", [](int, const wchar_t *const *) { return static_cast<int>(trl_goto_label(L"there") == 0); });
    ASSERT_TRUE(open(header + "`go\n`count a\nfirst\n`count a b\n`marker there\n`count\nsecond\n"));
    narrow_trail_line line;
    EXPECT_STREQ(trl_get(line), "second\n");
    EXPECT_EQ(ran, 1);
}

TEST_F(Trail, IsRefusedUnlessItCanBeRead) {
    const struct {
        const char *contents;
        const wchar_t *name;
        const char *message;
    } cases[] = {
        {"", L"given", "empty"},    {"no header\n", L"given", "empty"}, {"!x\n!y\n", L"given", "empty"},
        {"!x\n", L"other", "find"}, {"!x\n", L"given.txt.3", "ersion"},
    };
    for (const auto &[contents, name, message] : cases) {
        write_file("given.txt", contents);
        int opened = 1;
        printed_by([&] { opened = trl_open_input(name); });
        EXPECT_EQ(opened, 0) << message;
    }
    EXPECT_TRUE(open("\n\n!trail version No. 400\nline\n"));
    EXPECT_THAT(said, testing::HasSubstr("header of trail file is corrupted"));
    EXPECT_TRUE(trl_vers_is_less(401));
    EXPECT_FALSE(trl_vers_is_less(400));
}

TEST_F(Trail, GivesWayToOneThatItStarts) {
    static int ended;
    ended = 0;
    trl_on_close_input([] { return ++ended; });
    write_file("second.txt", header + "#THREE\n");
    ASSERT_TRUE(open(header + "#ONE\n#TWO\n"));
    set_input_mode(input_modes::trail);
    EXPECT_EQ(execute_trail_low(1, L"second"), 1);
    EXPECT_EQ(ended, 1);
    EXPECT_THAT(rest(), testing::ElementsAre("#THREE\n"));
    trl_on_close_input(nullptr);
}

TEST_F(Trail, CutsLongLines) {
    ASSERT_TRUE(open(header + std::string(300, 'x') + "\n"));
    EXPECT_THAT(rest(), testing::ElementsAre(std::string(254, 'x') + "\n", std::string(46, 'x') + "\n"));
}

TEST_F(Trail, KeepsWhatTheUserTyped) {
    const std::vector<std::wstring> texts = {L"plan 7", L"!a", L"`b", L"\b", L""};
    for (const std::wstring &text : texts)
        trl_put_text(text.c_str());
    ASSERT_TRUE(open(written()));
    for (const std::wstring &text : texts) {
        wchar_t read[81] = L"nothing";
        ASSERT_TRUE(trl_get_text(read, 81));
        EXPECT_EQ(read, text);
    }
}

TEST_F(Trail, BringsBackEditedFiles) {
    const std::string long_line(600, 'x');
    const std::string contents[] = {"a\n\nb\n", "no newline",   "", "\n", long_line + "\n!c\n^d\n+e\n@ endedit\n",
                                    "\n\n",     "\xff\xc3(\r\n"};
    for (const std::string &text : contents) {
        write_file("notes.txt", text);
        put_trl_edit(L"notes.txt");
    }
    ASSERT_TRUE(open(written()));
    for (const std::string &text : contents) {
        write_file("notes.txt", "old");
        printed_by([] { get_trl_edit(L"notes.txt"); });
        EXPECT_EQ(read_file("notes.txt"), text);
    }
    write_file("notes.txt", "old");
    EXPECT_THAT(printed_by([] { get_trl_edit(L"notes.txt"); }), testing::HasSubstr("W-Incorrect trailfile"));
    EXPECT_EQ(read_file("notes.txt"), "old");
}

} // namespace
