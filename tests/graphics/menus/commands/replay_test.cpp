// What a user does in menus lies in the trail, and a replay does it again.
#include "graphics/host/run_host.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <random>

namespace {

// MAIN opens VIEW and VIEW opens MORE. In each of the three, the item named like its own menu
// leaves with 0, while DONE leaves VIEW with 1 and MORE with 2. The numbers tell items of the same
// name apart: NOW says 11 in MAIN but 21 in VIEW. ASK, SURE and HEIGHT are in all three menus, so
// a question can come up at any depth.
const std::string menus = R"(menu_items MAIN VIEW FILE NOW ASIDE PICK TOGGLE SECOND STICKY ASK SURE HEIGHT
menu_items VIEW ZOOM NOW MORE PICK ASK SURE HEIGHT DONE
menu_items MORE ZOOM FIT DONE ASK SURE HEIGHT
leaving_item MAIN MAIN 0
leaving_item VIEW VIEW 0
leaving_item MORE MORE 0
opening_item MAIN VIEW VIEW
opening_item VIEW MORE MORE
leaving_item VIEW DONE 1
leaving_item MORE DONE 2
picking_item MAIN PICK
picking_item VIEW PICK
say_item MAIN FILE 10
say_item MAIN NOW 11
say_item MAIN ASIDE 12
say_item VIEW ZOOM 20
say_item VIEW NOW 21
say_item MORE ZOOM 30
say_item MORE FIT 31
command_item MAIN ASK ask_line Name
command_item MAIN SURE ask_yes_no none Sure
command_item MAIN HEIGHT ask_real 0 9 Height
command_item VIEW ASK ask_line Name
command_item VIEW SURE ask_yes_no none Sure
command_item VIEW HEIGHT ask_real 0 9 Height
command_item MORE ASK ask_line Name
command_item MORE SURE ask_yes_no none Sure
command_item MORE HEIGHT ask_real 0 9 Height
item_priority MAIN NOW 2
say_item MAIN TOGGLE 13
say_item MAIN SECOND 14
picking_item MAIN STICKY
item_priority MAIN TOGGLE 4
item_priority MAIN SECOND 5
item_priority MAIN ASIDE 3
item_priority VIEW NOW 2
default_item MORE FIT
sticky_item MAIN STICKY 1
sticky_item MAIN ASK 1
)";

std::string run(const std::string &commands) {
    const std::string printed = run_host("graphics NO_GRAPHICS\n", menus + commands);
    // What the host prints while the menus are set up is cut off. If MAIN was not opened, find
    // returns npos, which min turns into the size. The result is then empty, whereas substr would
    // throw for npos.
    return printed.substr(std::min(printed.find("MAIN opened"), printed.size()));
}

// Questions bring their answers along.
std::string any_commands(std::mt19937 &random) {
    // A semicolon parts an item from its answers, so that a question and its answers are drawn as
    // one entry. The 77 for HEIGHT lies outside its range of 0 to 9, and 7.5 follows it.
    static const char *const lines[] = {"#VIEW",           "#FILE",          "#TOGGLE",    "#SECOND",
                                        "#STICKY",         "#S!LONG",        "#",          "##",
                                        "#VIEW@MAIN",      "#NOW",           "#ASIDE",     "#PICK",
                                        "#ZOOM",           "#MORE",          "#FIT",       "#DONE",
                                        "0.25 0.5 L",      "0.5 0.25 R",     "#NOBODY",    "#ASK;!plan 7",
                                        "#SURE;perhaps;n", "#HEIGHT;77;7.5", "#ZOOM@VIEW", "0.125 0.75 L",
                                        "#NOW@MAIN"};
    std::string script;
    // The remainder of the raw random number is used because the standard fixes the output of
    // mt19937 but not that of its distributions. The same seed thus gives the same script with any
    // library.
    for (int i = 0; i < 60; i++)
        (script += lines[random() % std::size(lines)]) += '\n';
    std::ranges::replace(script, ';', '\n');
    return script;
}

// What the items do. Input that is left once the first menu has been left is none of the host's commands.
std::string without_echo(const std::string &printed) {
    std::istringstream lines(printed);
    // getline takes the line ends away and they are put back here, so a last line without one gets
    // one too.
    std::string rest;
    for (std::string line; std::getline(lines, line);)
        if (line.find("::  ") == line.npos && !line.starts_with("host: unknown command")) (rest += line) += '\n';
    return rest;
}

} // namespace

TEST(MenuReplay, SaysWhyATrailCannotBeRead) {
    const temporary_directory here{"empty.txt"};
    // The name is given without .txt, and a version such as .3 is refused. The host goes on after
    // each refusal, so one run shows all three messages.
    EXPECT_EQ(run_host("graphics NO_GRAPHICS\n", "replay nothing\nreplay a.txt.3\nreplay empty\n"),
              "nothing was not found. \nGive the name of the trail without a version. \n"
              "empty holds nothing that could be replayed. \n");
}

TEST(MenuReplay, TellsTextsApartThatDifferInCapitals) {
    const temporary_directory here;
    const std::string lines = "#readme\n#DONE SELECT\n";
    EXPECT_THAT(run_host("graphics NO_GRAPHICS\n", "choose_texts T README readme\n" + lines),
                testing::EndsWith("\nreadme\n"));
    // The trail is a header line that ends in 873, followed by the commands just as they were
    // given.
    EXPECT_THAT(read_file("trail.txt.1"), testing::EndsWith("873\n" + lines));
    // Blanks behind a text don't matter here, unlike those in the names of files further down.
    EXPECT_THAT(run_host("graphics NO_GRAPHICS\n", "choose_texts T README readme\n#readme  \n#DONE SELECT\n"),
                testing::EndsWith("\nreadme\n"));
}

TEST(MenuReplay, RunsNestedMenusFromAScript) {
    const temporary_directory here;
    // The first PICK takes the point, 0.25 and 0.5 becoming 250 and 500. The second gets MORE
    // instead, which ends the pick and opens that menu. FILE belongs to MAIN, so the two inner
    // menus are left first, and MORE runs its default item FIT on the way, hence item 31.
    EXPECT_EQ(without_echo(run("run_menu MAIN\n#VIEW\n#ZOOM\n#PICK\n0.25 0.5 L\n#PICK\n#MORE\n#FILE\n")),
              "MAIN opened\n"
              "VIEW opened\nitem 20\npicked 250 500 with 1\nno pick, but MORE\n"
              "MORE opened\nitem 31\nMORE left with 0\nVIEW left with 0\nitem 10\n"
              "MAIN left with 0\n");
}

TEST(MenuReplay, LeavesMenusByTheirTitles) {
    const temporary_directory here;
    // ## leaves the innermost menu, first VIEW and then MAIN, with the 0 of their title items.
    // After that the host reads its own commands again, as the last line shows.
    EXPECT_EQ(without_echo(run("run_menu MAIN\n#VIEW\n##\n#FILE\n##\nsay at the end\n")),
              "MAIN opened\nVIEW opened\nVIEW left with 0\nitem 10\nMAIN left with 0\nat the end\n");
}

TEST(MenuReplay, GoesOnWithTheScriptBehindATrail) {
    const temporary_directory here;
    // The trail holds one command and doesn't leave the menu. The ## that does so has to come from
    // the script, once the trail is used up.
    write_file("first.txt", "!trail file version No. 873\n#FILE\n");
    const std::string printed = run_host(
        "graphics NO_GRAPHICS\n", menus + "record 0\ntrail first.txt\nrun_menu MAIN\n##\nsay at the end\n", "--record");
    EXPECT_THAT(printed, testing::EndsWith("item 10\nMAIN left with 0\nat the end\n"));
}

TEST(MenuReplay, TellsFilesApartThatDifferInABlank) {
    const temporary_directory here{"readme.1", "readme .1"};
    // The blank behind readme belongs to the name here: it picks "readme .1" and not "readme.1".
    // The trail must keep it, or a replay would choose the other file.
    const std::string chosen = run_host("graphics NO_GRAPHICS\n", "choose_files *\n#readme \n#DONE SELECT\n");
    EXPECT_THAT(chosen, testing::HasSubstr("/readme .1\n"));
    EXPECT_THAT(read_file("trail.txt.1"), testing::HasSubstr("#readme \n"));
}

TEST(MenuReplay, DoesTheSameAgain) {
    // The generator lives outside the loop, so the rounds get different scripts, and a fixed seed
    // makes a failure come back in the next run.
    std::mt19937 random(3);
    for (int i = 0; i < 25; i++) {
        const temporary_directory here;
        // The directory is new in each round, so this run writes version 1 of the trail and the
        // replay below version 2. The commands must be declared before the run that uses them.
        const std::string commands = any_commands(random), done = without_echo(run("run_menu MAIN\n" + commands));
        const std::string trail = read_file("trail.txt.1");
        write_file("first.txt", trail);
        // The replay gets no commands but the trail. It has to do the same things and also write
        // the same trail again, or a replay of a replay could drift away.
        EXPECT_EQ(without_echo(run("trail first.txt\nrun_menu MAIN\n")), done) << commands << trail;
        EXPECT_EQ(read_file("trail.txt.2"), trail) << commands;
        // EXPECT_EQ doesn't end the test, so the loop is left by hand after the first script that
        // fails.
        if (testing::Test::HasFailure()) break;
    }
}
