#include "uif/trail.h"

#include "uif/core/running_application.h"
#include "uif/trail/trail_text.h"

#include <fstream>

namespace {
class Trails : public running_application {
protected:
    Trails() {
        uif_oos_crash_policy(replay_failure::go_on, nullptr);
        reported_by([] { set_trail_directory("demo"); });
    }
    ~Trails() override {
        uif_trl_stop_output();
        uif_set_trail_mode(0);
    }

    static void record() { uif_enable_trail_output("demo", 4, 7, "Demo", 0); }

    // The lines of the newest trail from the first event on, without comments.
    std::vector<std::string> recorded() {
        int newest = 0;
        std::filesystem::path path;
        for (const auto &file : std::filesystem::directory_iterator(directory.path)) {
            const std::string name = file.path().filename();
            if (!name.starts_with("demo_trl.txt.")) continue;
            const int version = std::stoi(name.substr(name.rfind('.') + 1));
            if (version > newest) newest = version, path = file.path();
        }
        std::vector<std::string> lines;
        std::ifstream in(path);
        for (std::string line; std::getline(in, line);)
            if (!line.starts_with('!')) lines.push_back(line);
        return lines;
    }

    // What is reported while a trail with these events is replayed.
    std::string replay(const std::string &events, const char *version = "4") {
        write_file("given.txt", "! Trail file version No. " + std::string(version) + " 7 demo\n! Demo\n" + events);
        return reported_by([] {
            ASSERT_EQ(uif_set_trail_file(L"given.txt", "demo", 4), 0);
            while (uif_trail_mode())
                uif_do_trail_event();
        });
    }
};

std::string joined(const std::vector<std::string> &lines) {
    std::string text;
    for (const std::string &line : lines)
        text += line + "\n";
    return text;
}

constexpr char form[] = "Popup OkButton\n"
                        "name \"Name:\" InputPanel\n"
                        "count \"Count:\" InputPanel DataType integer\n"
                        "text \"\" TextArea Rows 3\n"
                        "kind \"Kind\" List items ( One \"Two words\" Three )\n"
                        "choice \"Choice\" OptionButton items ( Red Green )\n"
                        "grid \"Grid\" CheckButton\n"
                        "first \"First\" RadioButton SetOn\n"
                        "second \"Second\" RadioButton\n"
                        "bar \"\" Scrollbar\n"
                        "press \"&Press\" PushButton\n";
} // namespace

TEST_F(Trails, ReplayToTheSameTrail) {
    open_popup("everything", form);
    record();
    null_widgets::type("everything", "name", L"Anna \"A\" \\ \u00e9");
    null_widgets::type("everything", "count", L"12");
    null_widgets::select("everything", "kind", {1});
    null_widgets::select("everything", "choice", {1});
    null_widgets::press("everything", "grid");
    null_widgets::press("everything", "second");
    _uif_scrollbar_CB(live("everything", "bar"), scroll_reason::page_increment, 30);
    null_widgets::press("everything", "press");
    const std::vector<std::string> first = recorded();
    ASSERT_GE(first.size(), 12u) << joined(first);

    record();
    EXPECT_THAT(replay(joined(first), "3"), testing::Not(testing::HasSubstr("out of sequence")));
    EXPECT_EQ(joined(recorded()), joined(first));
    int scroll_reason = -1;
    uif_scrollbar_get_reason("everything", "bar", &scroll_reason);
    EXPECT_EQ(scroll_reason, 0);
}

TEST_F(Trails, HoldTypingAndFocusBack) {
    open_popup("typed", "Popup OkButton\na \"A\" InputPanel\nb \"B\" InputPanel\n");
    record();
    null_widgets::type("typed", "a", L"x");
    null_widgets::type("typed", "b", L"y");
    null_widgets::type("typed", "a", L"xyz");
    EXPECT_THAT(recorded(), testing::IsEmpty());
    null_widgets::press("typed", "ok");
    EXPECT_THAT(recorded(), testing::ElementsAre("# modify \"typed\" \"a\" ", "  \"xyz\" ", "# modify \"typed\" \"b\" ",
                                                 "  \"y\" ", "# pick \"typed\" \"ok\" "));
}

TEST_F(Trails, ForgetTypingInWindowsThatGo) {
    open_popup("gone", "Popup OkButton\na \"A\" InputPanel\n");
    open_popup("stays", "Popup OkButton\n");
    record();
    null_widgets::type("gone", "a", L"x");
    uif_id_destroy_instance(live("gone", "gone"), component_db::instances);
    null_widgets::press("stays", "ok");
    EXPECT_THAT(recorded(), testing::ElementsAre("# pick \"stays\" \"ok\" "));
}

TEST_F(Trails, EndWithAReasonAndALine) {
    open_popup("faults", "Popup OkButton\nbutton \"B\" PushButton\nlist \"L\" List items ( One )\n");
    const struct {
        const char *events, *complaint;
    } cases[] = {
        {"# pick \"nowhere\" \"ok\" \n", "Component does not exist ok in nowhere"},
        {"# select \"faults\" \"button\" \n", "Invalid action for component button in faults"},
        {"# on \"faults\" \"button\" \n", "Trail file component type wrong button in faults"},
        {"# select \"faults\" \"list\" \n  One \n", "Trail file component data error list in faults"},
        {"# shortcut \"CTRL+Z\"  \n", "No Shortcut defined for CTRL+Z"},
        {"# fly \"faults\" \"button\" \n", "Error reading trail file"},
        {"# pick \"faults\n", "Error reading trail file"},
        {"nonsense\n", "Error reading trail file"},
    };
    for (const auto &[events, complaint] : cases) {
        const std::string reported = replay(events, "3");
        EXPECT_THAT(reported, testing::HasSubstr(complaint));
        EXPECT_THAT(reported, testing::HasSubstr("uif trail file out of sequence line 3\n"));
    }
    uif_set_active("faults", "button", 0);
    EXPECT_THAT(replay("# pick \"faults\" \"button\" \n", "3"),
                testing::HasSubstr("either not sensitive or not visible"));
}

TEST_F(Trails, OfOthersAreRefused) {
    const auto opening = [&](const char *header) {
        write_file("other.txt", std::string(header) + "\n! Class\n");
        return reported_by([] { EXPECT_EQ(uif_set_trail_file(L"other.txt", "demo", 4), 1); });
    };
    EXPECT_THAT(opening("! Trail file version No. 4 7 editor"), testing::HasSubstr("Different application"));
    EXPECT_THAT(opening("! Trail file version No. 5 7 demo"), testing::HasSubstr("Error opening file"));
    EXPECT_THAT(opening("! Trail"), testing::HasSubstr("Error opening file"));
    EXPECT_THAT(reported_by([] { EXPECT_EQ(uif_set_trail_file(L"missing", "demo", 4), 1); }),
                testing::HasSubstr("Error opening file"));
}

TEST_F(Trails, OfTheFirstVersionAreStillReplayed) {
    open_popup("old", "Popup OkButton\nname \"N\" InputPanel\nlist \"L\" List items ( %One %Two )\n");
    const std::string reported = replay("# \"old\" \"name\" 24 4 0 0 0\n{\n 0,0 0 %Ann\n}\n"
                                        "# \"old\" \"list\" 26 3 0 0 0\n{\n 1,0 0 %Two\n}\n",
                                        "1");
    EXPECT_THAT(reported, testing::Not(testing::HasSubstr("out of sequence")));
    const wchar_t *name = nullptr;
    EXPECT_EQ(uif_query_value("old", "name", &name), 1);
    EXPECT_STREQ(name, L"%Ann");
    int *positions = nullptr;
    ASSERT_EQ(uif_list_get_selections("old", "list", &positions), 1);
    EXPECT_EQ(positions[0], 1);
}

TEST_F(Trails, EachRunWritesAFileOfItsOwn) {
    record();
    record();
    EXPECT_TRUE(std::filesystem::exists(directory.path / "demo_trl.txt.1"));
    EXPECT_TRUE(std::filesystem::exists(directory.path / "demo_trl.txt.2"));
}

TEST(TrailWords, ReadWhatWasWritten) {
    for (const wchar_t *text : {L"", L"plain", L"a \"quoted\" word", L"back\\slash\\", L"\\\"", L"\u00fc\u4e2d"}) {
        const std::wstring line = L"  7 " + trail_quoted(text) + L" rest";
        trail_words words(line);
        int number = 0;
        std::wstring read;
        EXPECT_TRUE(words.number(number) && words.text(read));
        EXPECT_EQ(read, text);
        EXPECT_FALSE(words.number(number) || words.text(read));
    }
}
