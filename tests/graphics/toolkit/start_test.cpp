/*
 * The toolkit is started without graphics through run_host, which takes the text of the
 * configuration and the lines for standard input and returns what was printed. The tests compare
 * that text.
 */
#include "graphics/host/run_host.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

TEST(ToolkitStart, NeedsNoScreen) {
    const temporary_directory directory;
    const std::string printed = run_host("graphics NO_GRAPHICS\n", "show 0\ncreate 1 PART\ndelete 2\n");
    EXPECT_THAT(printed, testing::StartsWith("window 0 \"MAIN\" kind 0 class 3 parent 0"));
    EXPECT_THAT(printed, HasSubstr("sees 0 0 to 1000 843.75\n"));
    EXPECT_THAT(printed, testing::EndsWith("\n2\n1\n"));
}

TEST(ToolkitStart, TakesPicksFromStandardInputWithoutAScreen) {
    const temporary_directory directory;
    // R does not end this pick and is only echoed; L does, and 0.5 and 0.25 times 1000 give 500
    // and 250. The second pick meets the end of the input and yields an empty command.
    EXPECT_EQ(run_host("graphics NO_GRAPHICS\n", "pick 1\n0.5 0.25 R\n0.5 0.25 L\nsay next\npick 1\n"),
              "0::  0.500000 0.250000 R\n"
              "0::  0.500000 0.250000 L\n"
              "picked 500 250 with 1\n"
              "next\n"
              "command \n");
}

TEST(ToolkitStart, ReportsErrorsOfItsFilesAndGoesOn) {
    const temporary_directory directory;
    write_file("menu_def.kov", "MAIN\n");
    const std::string printed = run_host("graphics NO_GRAPHICS\nbell loud\n", "say started\n");
    EXPECT_THAT(printed, HasSubstr("ERROR - menu_def.kov, line 1 : 'MAIN' is not valid.\n"));
    EXPECT_THAT(printed, HasSubstr("Error(s) in menu defaults file(s).\n"));
    EXPECT_THAT(printed, HasSubstr("ERROR - config.kov, linenum 2 : Invalid value 'LOUD' for keyword 'BELL'.\n"));
    EXPECT_THAT(printed, testing::EndsWith("Error(s) in configuration file\nstarted\n"));
}

} // namespace
