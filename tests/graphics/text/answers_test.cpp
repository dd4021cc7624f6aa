/*
 * Types answers to the questions of the message window and compares the values, the lines shown
 * and the trail, which is the file that records the answers. The fixture works in a temporary
 * directory and opens a fresh trail there; keys holds what is typed and lines what the window
 * shows, newest first. Several tests put the recorded trail back as input with replay and ask the
 * same questions in the same order, since a replay hands out its answers one after another. Others
 * cover names, patterns, rounding and the file editor.
 */
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/name_patterns.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_catalogue.h"
#include "files/search/search_components.h"
#include "graphics/marked_text.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/text/answers/file_editor.h"
#include "graphics/text/answers/names.h"
#include "graphics/text/answers/number_text.h"
#include "graphics/text/message_window.h"
#include "graphics/text/messages/application_calls.h"
#include "graphics/text/messages/window.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/given_input.h"
#include "support/temporary_directory.h"

#include <cstdio>
#include <random>
#include <unistd.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr char question[] = "New directory name ? ";
constexpr wchar_t question_text[] = L"Name of the new directory: ";

class Answers : public MessageWindow {
protected:
    // The directory member is built before this body runs, so the trail is opened inside it.
    Answers() { trl_open_output(); }
    // Input mode and escape mode belong to the program, not to the fixture, so they are put back
    // for the next test. The directory goes after this body, when the replayed file has been
    // closed.
    ~Answers() override {
        trl_close_input();
        set_input_mode(input_modes::interactive);
        set_escape_mode_enabled(0);
    }

    static std::string trail() {
        std::string text;
        // Later names overwrite earlier ones, so the result is the last trail that names_in lists.
        // That is how the trail of a replay is found beside the first one.
        for (const std::string &name : names_in())
            if (name.starts_with("trail.txt")) text = read_file(name.c_str());
        return text;
    }
    static void replay(const std::string &lines) {
        write_file("old.txt", "!trail file version No. 873\n" + lines);
        ASSERT_TRUE(trl_open_input(L"old.txt"));
        set_input_mode(input_modes::trail);
    }

    const temporary_directory directory;
};

TEST_F(Answers, AreAskedForUntilANumberFits) {
    const int range[] = {1, 10};
    int value = 0;
    // Refused in turn: no number, a number above 10, and one too large for an int. The fourth
    // answer shows that a plus sign is allowed.
    keys() = L"eleven\r11\r99999999999\r+7\r";
    EXPECT_EQ(msg_get(msg_integer, &value, range, question), 0);
    EXPECT_EQ(value, 7);
    const std::wstring again = std::wstring(L"Give a whole number from 1 to 10. ") + question_text;
    EXPECT_THAT(lines(), ElementsAre(again + L"+7", again + L"99999999999", again + L"11",
                                     std::wstring(question_text) + L"eleven"));
    // An empty answer returns 1 and leaves the value alone, whereas the escape key below, \x128,
    // returns -1 and sets the value to the lower end of the range.
    keys() = L"\r";
    EXPECT_EQ(msg_get(msg_integer, &value, range, question), 1);
    EXPECT_EQ(value, 7);
    set_escape_mode_enabled(1);
    keys() = L"5\x128";
    EXPECT_EQ(msg_get(msg_integer, &value, range, question), -1);
    EXPECT_EQ(value, 1);
}

TEST_F(Answers, TakePlainRealsWhileNobodyReadsExpressions) {
    const double range[] = {0.5, 20};
    double value = 3;
    // Three refusals come first: nan, a sum that nobody evaluates here, and 0.4, which is below
    // 0.5. The digits counted afterwards are those of the accepted 12.5, two before the point and
    // one behind it.
    keys() = L"nan\r1+1\r0.4\r12.5\r";
    EXPECT_EQ(msg_get(msg_real, &value, range, question), 0);
    EXPECT_EQ(value, 12.5);
    int before = -1, behind = -1;
    msg_digits(&before, &behind);
    EXPECT_EQ(before, 2);
    EXPECT_EQ(behind, 1);
    keys() = L"\r";
    EXPECT_EQ(msg_get(msg_real, &value, range, question), 1);
    EXPECT_EQ(value, 12.5);
    set_escape_mode_enabled(1);
    keys() = L"5\x128";
    EXPECT_EQ(msg_get(msg_real, &value, range, question), -1);
    EXPECT_EQ(value, 0.5);
}

TEST_F(Answers, ShowTheValueOfAnExpression) {
    // The value is 6 for a bad text as well, so "2*" has to be refused because of the result 11.
    // The binding belongs to the program and is undone at the end, because another test expects
    // 1+1 to be refused.
    bound::parse_lf.rebind(static_cast<int (*)(const wchar_t *, double *)>([](const wchar_t *text, double *value) {
        *value = 6;
        return std::wcscmp(text, L"2*3") == 0 ? 0 : 11;
    }));
    double value = 0;
    keys() = L"2*\r2*3\r";
    EXPECT_EQ(msg_get(msg_real, &value, nullptr, question), 0);
    EXPECT_EQ(value, 6);
    EXPECT_THAT(lines()[0], HasSubstr(L"2*3 = 6.00"));
    bound::parse_lf.rebind(nullptr);
}

TEST_F(Answers, KeepOrLoseTheirBlanksAndTheirCase) {
    // The word kinds lose the blanks at both ends but keep the one inside; the line kinds keep
    // them all. For texts the third argument of msg_get is the room in characters, not a range.
    const struct {
        msg_value kind;
        const wchar_t *text;
    } cases[] = {{msg_word, L"my Plan"},
                 {msg_upper_word, L"MY PLAN"},
                 {msg_line, L"  my Plan "},
                 {msg_upper_line, L"  MY PLAN "}};
    for (const auto &expected : cases) {
        wchar_t text[40];
        keys() = L"  my Plan \r";
        EXPECT_EQ(msg_get(expected.kind, text, 40, question), 0);
        EXPECT_STREQ(text, expected.text);
    }
    // Room for five includes the closing null, so four characters are stored. The pasted line feed
    // does not count: "of\ntwo" becomes "oftwo" and is cut to "oftw".
    wchar_t short_text[5];
    keys() = L"abcdefgh\r";
    EXPECT_EQ(msg_get(msg_line, short_text, 5, question), 0);
    EXPECT_STREQ(short_text, L"abcd");
    keys() = L"of\ntwo\r"; // as it comes when lines are pasted
    EXPECT_EQ(msg_get(msg_line, short_text, 5, question), 0);
    EXPECT_STREQ(short_text, L"oftw");
}

// A refused key rings the bell, and here more happens with it.
TEST_F(Answers, AndTheirQuestionStayWhateverHappensMeanwhile) {
    // The bell function is a plain pointer and cannot capture, hence the static.
    static std::wstring seen;
    for (graph_window *each = get_first_window(); each; each = each->next)
        each->functions.ring_bell = [](graph_window *, int) {
            if (!has_open_question()) return 1; // it is only told
            // Making and deleting a window and showing a message in the middle of the question
            // must neither lose the typed "ab" nor leave another line in the window.
            delete_window_(make_window());
            msg_display_ws(L"on a grid point", 1);
            seen = get_shown_msg_line();
            return 1;
        };
    wchar_t text[40];
    // The literal is split because c is a hexadecimal digit and would be read as part of \x112.
    keys() = L"ab\x112"
             L"c\r";
    EXPECT_EQ(msg_get(msg_line, text, 40, question), 0);
    EXPECT_STREQ(text, L"abc");
    EXPECT_EQ(seen, std::wstring(question_text) + L"ab");
    EXPECT_THAT(lines(), ElementsAre(std::wstring(question_text) + L"abc"));
}

TEST_F(Answers, StandInTheTrailAndComeBackFromIt) {
    wchar_t text[40];
    int value = 0;
    const auto ask_everything = [&] {
        msg_get(msg_integer, &value, nullptr, question);
        msg_get(msg_line, text, 40, question);
        return get_yes_no(0, question);
    };
    keys() = L"x\r12\r!no comment\rperhaps\ry\r";
    // The refused x is written to the trail too, so a replay goes through the same refusal before
    // it gets to 12.
    EXPECT_EQ(ask_everything(), 1);
    const std::string written = trail();
    EXPECT_THAT(written, HasSubstr("!Name of the new directory: \nx\n"));
    EXPECT_THAT(written, HasSubstr("YES!\n"));

    // Cleared so that answers left from the first round cannot pass for replayed ones. The replay
    // also gets a new trail, which can then be compared with the old one.
    value = *text = 0;
    trl_open_output();
    replay(written);
    EXPECT_EQ(ask_everything(), 1);
    EXPECT_EQ(value, 12);
    EXPECT_STREQ(text, L"!no comment");
    set_input_mode(input_modes::interactive);
    EXPECT_EQ(trail(), written);
}

// What is asked, and what came of it.
std::wstring ask_something(unsigned choice) {
    const int whole_range[] = {-50, 999};
    const double real_range[] = {-1, 1e5};
    int whole = 0, answer;
    double real = 0;
    wchar_t text[257] = L"";
    switch (choice % 6) {
    case 0:
        answer = msg_get(msg_integer, &whole, whole_range, question);
        break;
    case 1:
        answer = msg_get(msg_real, &real, real_range, question);
        break;
    case 2:
        answer = msg_get(msg_line, text, 20, question);
        break;
    case 3:
        answer = msg_get(msg_upper_word, text, 256, question);
        break;
    case 4:
        // Choices that reach this case are even, so the remainder by 4 is 0 or 2: choice 4 asks
        // without a default, choice 10 with 'n'.
        answer = get_yes_no(choice % 4 ? 'n' : 0, question);
        break;
    default:
        answer = kov_get_name(256, L" ", nullptr, text);
    }
    wchar_t result[400];
    kov_wsprintf(result, "%d %d %.17g %ws", answer, whole, real, text);
    return result;
}

TEST_F(Answers, AreTheSameInAReplayWhateverWasTyped) {
    const wchar_t useful_keys[] = L"0123456789..-+eyYnNo! !`#@*~/;%\x7f\x128\r\x200\x114\x201\x115\x3\x1\xe9";
    // The seed is fixed, and the standard defines what mt19937 yields, so a failure comes back in
    // the next run.
    std::mt19937 random(11);
    set_escape_mode_enabled(1);
    std::vector<unsigned> asked;
    std::vector<std::wstring> results, replayed;
    for (int i = 0; i < 400; i++) {
        // Keys that the last question did not use must not answer the next one. Up to 11 random
        // keys follow; the size less one keeps the closing null of the literal out.
        keys().clear();
        for (int length = static_cast<int>(random() % 12); length > 0; length--)
            keys() += useful_keys[random() % (std::size(useful_keys) - 1)];
        keys() += L"\r\ry\r"; // answers every question in the end
        asked.push_back(static_cast<unsigned>(random()));
        results.push_back(ask_something(asked.back()));
    }
    const std::string written = trail();
    trl_open_output();
    replay(written);
    for (const unsigned choice : asked)
        replayed.push_back(ask_something(choice));
    EXPECT_EQ(replayed, results);
    EXPECT_EQ(trail(), written);
}

TEST_F(Answers, ComeBackWholeHoweverLongTheyAre) {
    wchar_t text[256], replayed[256];
    // The first answer is cut to 255 characters. The second is stored from position 250 and needs
    // exactly five places for "next" and its null, so the first 250 characters are left to
    // compare: the exclamation mark and 249 x.
    keys() = L"!" + std::wstring(300, L'x') + L"\r" + L"next\r";
    msg_get(msg_line, text, 256, question);
    msg_get(msg_line, text + 250, 5, question);
    const std::wstring typed(text, 250);
    replay(trail());
    msg_get(msg_line, replayed, 256, question);
    EXPECT_EQ(std::wstring(replayed, 250), typed);
    msg_get(msg_line, replayed, 256, question);
    EXPECT_STREQ(replayed, L"next");
}

TEST_F(Answers, EscapeInAReplayAsTheyDid) {
    set_escape_mode_enabled(1);
    // The first question gets the escape in spite of the empty line before it and the blanks
    // behind it.
    replay("\n<ESC>  \nnext\n");
    wchar_t text[40] = L"";
    EXPECT_EQ(msg_get(msg_word, text, 40, question), -1);
    EXPECT_EQ(msg_get(msg_word, text, 40, question), 0);
    EXPECT_STREQ(text, L"next");
}

TEST_F(Answers, KeepPasswordsOutOfTrailAndWindow) {
    wchar_t text[40];
    keys() = L"secret\r";
    EXPECT_EQ(kovmsg_getpasswd_prompt(text, 40, question), 0);
    EXPECT_STREQ(text, L"secret");
    EXPECT_THAT(trail(), HasSubstr("*******\n"));
    EXPECT_THAT(trail(), Not(HasSubstr("secret")));
    for (const std::wstring &line : lines())
        EXPECT_THAT(line, Not(HasSubstr(L"secret")));
}

TEST_F(Answers, WithADefaultSayWhetherItHolds) {
    // With a default the result says whether it holds, so a typed no gives 1 when the default is
    // 'n'. Without one, 1 means yes, and an empty answer is asked for again.
    const struct {
        char by_default;
        const wchar_t *typed;
        int answer;
    } cases[] = {
        {'n', L"\r", 1},  {'n', L"no\r", 1}, {'n', L"yes\r", 0},     {'Y', L"\r", 1},
        {'y', L"N\r", 0}, {0, L"\rno\r", 0}, {0, L"well\ryes\r", 1},
    };
    for (const auto &expected : cases) {
        keys() = expected.typed;
        EXPECT_EQ(get_yes_no(expected.by_default, question), expected.answer) << expected.typed;
        EXPECT_EQ(keys(), L"");
    }
}

TEST_F(Answers, NeedNoMessage) {
    keys() = L"no\r7\r";
    int value = 0;
    printed_by([&] {
        EXPECT_EQ(get_yes_no('y', nullptr), 0);
        EXPECT_EQ(msg_get(msg_integer, &value, nullptr, nullptr), 0);
    });
    EXPECT_EQ(value, 7);
}

// Trails have the English words, so what is no answer in another language must not look like one of these.
TEST_F(Answers, AreUnderstoodInReplaysWhateverTheLanguage) {
    std::filesystem::create_directory("texts");
    write_file("texts/words.ndx", "words.txt\n");
    write_file("texts/words.txt", "QEL ANSWER YES\nOUI\n\nQEL ANSWER NO\nNON\n");
    // The search path and the loaded messages would stay for the rest of the program, so a child
    // process takes them. There y is refused and non gives 0; a replay that took the recorded y
    // for the English yes would give 1.
    expect_in_child([this] {
        kov_search_component_set(L"USER_TEXT_DIR", to_wide((directory / "texts").c_str()).c_str());
        msg_init(L"words.ndx");
        keys() = L"y\rnon\r";
        EXPECT_EQ(get_yes_no(0, question), 0);
        replay(trail());
        EXPECT_EQ(get_yes_no(0, question), 0);
    });
}

TEST_F(Answers, FromStandardInputEndWithIt) {
    const given_input input("  4 \n\x7fword\n");
    set_input_mode(input_modes::standard_input);
    int value = 0;
    wchar_t text[40];
    const int range[] = {2, 9};
    EXPECT_EQ(msg_get(msg_integer, &value, range, question), 0);
    EXPECT_EQ(value, 4);
    EXPECT_EQ(msg_get(msg_word, text, 40, question), 0);
    EXPECT_STREQ(text, L"word");
    // The input has ended. Numbers escape with -1, a question with a default keeps it, and one
    // without counts as no.
    EXPECT_EQ(msg_get(msg_integer, &value, range, question), -1);
    EXPECT_EQ(get_yes_no(0, question), 0);
    EXPECT_EQ(get_yes_no('n', question), 1);
    EXPECT_EQ(kov_get_name(200, L" ", nullptr, text), answer_escaped);
    set_input_mode(input_modes::interactive);
    window_ref *const message_window = get_message_window_ptr();
    set_message_window_ptr(nullptr); // then nobody can type in it
    EXPECT_EQ(msg_get(msg_integer, &value, range, question), -1);
    set_message_window_ptr(message_window);
}

TEST_F(Answers, OfApplicationsFitTheirRoom) {
    wchar_t text[10];
    // Ten characters and a null do not fit into ten places, and the answer is asked for again
    // instead of being cut, as msg_get does with a line.
    keys() = L"0123456789\r012345678\r";
    EXPECT_EQ(kovmsg_getstring_prompt(text, 10, question), 0);
    EXPECT_STREQ(text, L"012345678");
}

TEST_F(Answers, LeaveTheHelpAsItWas) {
    int value, set, enabled;
    for (const int on : {0, 1}) {
        set_hlp_status(1, on);
        keys() = L"5\r";
        EXPECT_EQ(msg_get(msg_integer, &value, nullptr, question), 0);
        get_hlp_status(&set, &enabled);
        EXPECT_EQ(enabled, on);
    }
}

TEST(NumberText, RoundsToWhatIsShown) {
    EXPECT_NEAR(get_rounding_epsilon(-12345, -2), -100, 1e-9);
    // 2.3448 must not be rounded in two steps: by way of 2.345 it would become 2.35. Halves go
    // away from zero on both sides, and zero significant digits give the same as two here.
    EXPECT_EQ(roundoff(2.3448, 2), 2.34);
    EXPECT_EQ(roundoff(2.345, 2), 2.35);
    EXPECT_EQ(roundoff(-2.345, 2), -2.35);
    EXPECT_EQ(roundsig(12345, 3), 12300);
    EXPECT_EQ(roundsig(12345, 0), 12000);
    int before = -1, behind = -1;
    count_digits(L"-12");
    msg_digits(&before, &behind);
    EXPECT_EQ(before, 0);
    EXPECT_EQ(behind, 2);
}

// Each case types one refused name, and then a good one.
TEST_F(Answers, SayWhatIsWrongWithAName) {
    // The short "a b" is quoted in its objection, while the name of 21 characters is not.
    const struct {
        const wchar_t *typed, *objection;
    } cases[] = {
        {L".txt", L"The name is missing. Please enter it again: "},
        {L"a..3", L"A version needs an extension in front of it. Please enter it again: "},
        {L"a.txt.b", L"The version must be a number. Please enter it again: "},
        {L"a b.txt", L"a b holds characters that names cannot have. Please enter it again: "},
        {L"a_name_of_20_letters+", L"The name holds characters that names cannot have. Please enter it again: "},
        {L"a_name_of_more_than_thirty_one_letters",
         L"A name or an extension has at most 31 characters. Please enter it again: "},
        {L"a.prt@project", L"a.prt@project is not possible here. Please enter it again: "},
    };
    for (const auto &expected : cases) {
        wchar_t name[257];
        keys() = std::wstring(expected.typed) + L"\rgood.txt.2\r";
        EXPECT_EQ(kov_get_name(256, nullptr, L"Name", name), name_answer::given);
        EXPECT_STREQ(name, L"good.txt.2");
        EXPECT_EQ(lines()[0], std::wstring(expected.objection) + L"good.txt.2");
    }
    keys() = L"a.txt\r1234567890123456789012345678901234567890123456.txt\rplan\r";
    EXPECT_STREQ(get_name(60), L"PLAN");
    EXPECT_EQ(lines()[0], L"This is too long, and not possible here. Please enter it again: plan");
}

TEST_F(Answers, TellPatternsFromNamesWhenThereIsACancelWord) {
    wchar_t name[257];
    // A pattern returns none and leaves the name empty, just as a cancelled question returns none;
    // its parts have to be fetched with get_pattern.
    enable_wild_card();
    keys() = L"/tmp/p*.txt\r";
    EXPECT_EQ(kov_get_name(256, L" ", nullptr, name), name_answer::none);
    EXPECT_STREQ(name, L"");
    const wchar_t *base, *extension, *folder;
    get_pattern(&base, &extension, &folder);
    EXPECT_STREQ(base, L"p*");
    EXPECT_STREQ(extension, L"txt");
    EXPECT_STREQ(folder, L"/tmp/");
    disable_wild_card();
    keys() = L"/no/such/place/a.txt\r";
    EXPECT_EQ(kov_get_name(256, nullptr, nullptr, name), name_answer::none);
    keys() = L"QUIT\r";
    EXPECT_EQ(kov_get_name(256, L"QUIT", nullptr, name), name_answer::none);
    keys() = L"part.prt\r";
    EXPECT_EQ(kov_get_name(256, nullptr, nullptr, name), name_answer::given);
    EXPECT_STREQ(name, L"PART.PRT");
}

TEST_F(Answers, ProveANameWithoutTouchingFilesOfTheUser) {
    write_file("mine.tst", "of the user");
    wchar_t name[64];
    // mine.tst exists and other.tst does not. Both names are accepted, the existing file keeps its
    // text, and nothing but trails is left beside it.
    for (const wchar_t *good : {L"mine", L"other"}) {
        keys() = std::wstring(L"a.b\ra b\r") + good + L"\r";
        EXPECT_EQ(get_filename(L"Name", name, L"QUIT"), 1);
        EXPECT_STREQ(name, good);
    }
    EXPECT_EQ(read_file("mine.tst"), "of the user");
    for (const std::string &file : names_in())
        EXPECT_THAT(file, testing::AnyOf("mine.tst", testing::StartsWith("trail.txt")));
    keys() = L"QUIT\r";
    EXPECT_EQ(get_filename(L"Name", name, L"QUIT"), 0);
}

TEST_F(Answers, TellWhetherTheEditorHasChangedAFile) {
    // This editor writes its own command into the file, so an empty command means closing it
    // without a change. A command of 84 characters is refused with 0, and the old one stays.
    get_current_window_address()->functions.edit = [](graph_window *, const wchar_t *file, const char *editor) {
        if (*editor) write_file(to_narrow(file).c_str(), editor);
        return 0;
    };
    write_file("notes.txt", "old");
    set_kov_editor_command(L"");
    EXPECT_EQ(edit(L"notes.txt"), file_not_edited);
    set_kov_editor_command(L"new");
    EXPECT_EQ(kov_edit(L"notes.txt", -1), file_edited);
    EXPECT_EQ(read_file("notes.txt"), "new");
    EXPECT_EQ(set_kov_editor_command(std::wstring(84, L'x').c_str()), 0);
    EXPECT_STREQ(get_kov_editor_command(), "new");
}

} // namespace
