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
        const auto edited_by = [&](const char *editor) {
            std::filesystem::remove("edited");
            toolkit.base->functions.edit(toolkit.base, L"My Plan.TXT", editor);
            return read_file("edited");
        };
        EXPECT_EQ(edited_by("vi"), "My Plan.TXT");
        EXPECT_EQ(edited_by(""), "My Plan.TXT");               // in a terminal
        EXPECT_EQ(edited_by("no_such_editor"), "My Plan.TXT"); // after a message
    });
}
