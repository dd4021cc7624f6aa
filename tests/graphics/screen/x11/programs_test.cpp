#include "graphics/screen/x11/started_toolkit.h"

#include <cstdlib>

#include <sys/stat.h>

// A program that stands in for the editor of terminals writes down what it is to edit.
TEST(Programs, EditFilesByTheirExactNames) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        write_file("My Plan.TXT", "");
        write_file("vi", "#!/bin/sh\nprintf '%s' \"$1\" > edited\n");
        chmod("vi", 0755);
        setenv("PATH", (std::filesystem::current_path().string() + ":" + std::getenv("PATH")).c_str(), 1);
        const auto edited_by = [&](const char *editor, const wchar_t *file = L"My Plan.TXT") {
            std::filesystem::remove("edited");
            toolkit.base->functions.edit(toolkit.base, file, editor);
            return read_file("edited");
        };
        EXPECT_EQ(edited_by("vi"), "My Plan.TXT");
        EXPECT_EQ(edited_by(""), "My Plan.TXT");               // in a terminal
        EXPECT_EQ(edited_by("no_such_editor"), "My Plan.TXT"); // after a message
        EXPECT_EQ(edited_by("vi", L"+!id"), "./+!id");         // which would be a command
        EXPECT_EQ(edited_by("", L"--eval=x"), "./--eval=x");
    });
}
