// The windows of the gallery are read without a message.
#include "uif/core/framework_files.h"

class GalleryFiles : public framework_files {};

TEST_F(GalleryFiles, GiveNoMessages) {
    std::filesystem::current_path(SOURCE_DIRECTORY "/tests/uif/gallery"); // files name others
    for (const auto &entry : std::filesystem::directory_iterator(".")) {
        if (entry.path().extension() != ".res") continue;
        const std::string name = entry.path().stem();
        const std::string messages = reported_by([&] { EXPECT_TRUE(kovuif_get_resources_of(name.c_str())) << name; });
        EXPECT_EQ(messages, "UIF MESSAGE: Parsing file " + name + ".res .\n");
    }
}
