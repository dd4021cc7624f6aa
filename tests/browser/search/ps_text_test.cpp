#include "browser/search/ps_text.h"

#include "browser/text/text_case.h"

#include "../damaged_files.h"
#include "support/language_setting.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>
#include <random>
#include <vector>

namespace {

using testing::ElementsAre;
using lines = std::vector<std::wstring>;

// Every line of the text with its page before and its place behind it.
lines text_of(const std::string &file, const plain_text &wanted = {}) {
    const temporary_directory dir;
    write_file("a.ps", file);
    ps_text text("a.ps", wanted);
    lines found;
    for (ps_line line; text.read(line);)
        found.push_back(std::to_wstring(line.page) + L": " + line.text.characters() + L" " +
                        std::to_wstring(int(line.x)) + L"," + std::to_wstring(int(line.y)));
    return found;
}

const std::string prolog = "%!PS-Adobe-3.0\n%%Title: User Guide\n/FMBEGINPAGE { save } bind def\n";

} // namespace

TEST(PsText, JoinsStringsOfOneHeight) {
    EXPECT_THAT(text_of(prolog + "FMBEGINPAGE\n"
                                 "(Hello ) 72 700 T\n"
                                 "0 setgray\n"
                                 "(world) 130.5 700 S\n"
                                 "(Next line) 72 688 P\n"
                                 "(no text) 72 688 moveto\n"
                                 "(Without a place) T\n"
                                 "(Nowhere) 1e99 nan T\n"
                                 "(Last line) 72 0.5 T"),
                ElementsAre(L"0: Hello world 72,700", L"0: Next line 72,688", L"0: Without a place 0,0",
                            L"0: Nowhere 0,0", L"0: Last line 72,0"));
}

TEST(PsText, LinesBelongToThePageOnWhichTheyBegin) {
    EXPECT_THAT(text_of(prolog + "FMBEGINPAGE\n(Foot of page 0) 72 20 T\nFMBEGINPAGE\n(Foot of page 1) 72 20 T\n"
                                 "FMBEGINPAGE\nFMBEGINPAGE\n(Page 3) 72 700 T\n"),
                ElementsAre(L"0: Foot of page 0 72,20", L"1: Foot of page 1 72,20", L"3: Page 3 72,700"));
    EXPECT_THAT(text_of("text\r\n%%LUMDX of pages\r\n%%LUMDX\r\n(A) 1 2 T\r\n%%LUMDX\r\n(B) 1 2 T\r\n"),
                ElementsAre(L"0: A 1,2", L"1: B 1,2"));
}

TEST(PsText, CodesStandForTheLettersOfTheVector) {
    const language_setting language("C.UTF-8");
    std::string vector = "/DiacriticEncoding [\n";
    for (int k = 0; k < 256; k++)
        vector += k == 233 ? "/germandbls " : k == 140 ? "/Aacute\n" : k == 141 ? "/bullet " : "/.notdef ";
    vector += "\n] def\n";
    const std::string text =
        "FMBEGINPAGE\n(\\351 \\214 \\215 \\101 \\050x\\051 a\\)b \\\\101) 1 2 T\n(caf\xC3\xA9 caf\xE9) 1 3 T\n";
    EXPECT_THAT(text_of(prolog + text),
                ElementsAre(L"0: \u00E9 \u008C \u008D A (x) a)b \\101 1,2", L"0: caf\u00E9 caf\u00E9 1,3"));
    EXPECT_THAT(text_of(prolog + vector + text),
                ElementsAre(L"0: \u00DF \u00C1 ? A (x) a)b \\101 1,2", L"0: caf\u00E9 caf\u00E9 1,3"));
    EXPECT_THAT(text_of(prolog + "/DiacriticEncoding [\n" + text), ElementsAre()); // it never ends
}

TEST(PsText, LongLinesAreNoText) {
    const std::string fitting = "(" + std::string(199 - 8, 'x') + ") 1 2 T\n", longer = "(x" + fitting.substr(1);
    const std::string endless(1'000'000, 'x');
    EXPECT_EQ(text_of(prolog + longer + fitting + longer + endless + " (x) 1 2 T\n" + "(End) 1 3 T").size(), 2u);
}

// Whatever stands between them: strings of one height, which are joined, and lines and characters of all kinds.
TEST(PsText, PassesOverNoLineWithTheWantedText) {
    constexpr const char *texts[] = {"a ", "surface ", "corner ", "ed", "ge ", "The EDGE ", "e\\144ge ", "caf\xE9 "};
    constexpr const char *places[] = {" 72 700 T\n",   " 72 700.0 T\n", " 72 690 S\n", " 72 690.5 T\n",
                                      " 72 680 P\r\n", " 72 1 670 T\n", " T\n",        " moveto\n"};
    constexpr const char *others[] = {"0 setgray\n", "%%LUMDX\n", "FMBEGINPAGE\n", "edge\n", "\n", "(T\n", "] def\n"};
    std::minstd_rand dice;
    const auto any = [&dice](const auto &choice) { return choice[dice() % std::size(choice)]; };
    const auto with_edge = [](lines all) {
        std::erase_if(all, [](const std::wstring &line) { return in_lower_case(line).find(L"edge") == line.npos; });
        return all;
    };
    for (int round = 0; round < 60; round++) {
        std::string file = round % 2 ? "text\n%%LUMDX\n" : "%!PS\n%%Title: Edges\n";
        const int length = round ? 30 : 30'000; // the first one takes several readings
        for (int k = 0; k < length; k++) {
            if (k == length / 2) file += "/DiacriticEncoding [\n/a /b\n";
            file += dice() % 4 ? std::string("(") + any(texts) + any(texts) + ")" + any(places) : any(others);
        }
        const lines all = text_of(file), found = text_of(file, {"edge", false});
        ASSERT_EQ(with_edge(found), with_edge(all)) << file.substr(0, 2000);
        EXPECT_LT(found.size(), round ? all.size() + 1 : all.size() * 3 / 4);
    }
}

TEST(PsText, SurvivesDamagedFiles) {
    const std::string sound = "text\n%%LUMDX\n/DiacriticEncoding [\n/a /b\n] def\n%%LUMDX\n(\\351 \\050x\\051 \xC3\xA9 "
                              "\\)b) 72 700 T\n(caf\xE9) 1e3 7 T\n(a) 1 7 T";
    with_damaged_copies(sound, 5000, [&sound](const char *damaged) {
        ps_text text(damaged, {"a", true});
        for (ps_line line; text.read(line);)
            ASSERT_LE(line.text.size(), sound.size());
    });
}
