// Every text file of the framework that we ship is read without a message.
#include "uif/core/framework_files.h"
#include "uif/defaults.h"
#include "uif/resources/settings_files.h"
#include "uif/text_files.h"

namespace fs = std::filesystem;

class ShippedFiles : public framework_files {};

static void read_settings(const fs::path &path, void (*read)(uif_text_file *)) {
    uif_text_file file(std::fopen(path.c_str(), "r"));
    read(&file);
}

TEST_F(ShippedFiles, GiveNoMessages) {
    uifInitDfltsDatabase();
    for (const fs::directory_entry &language : fs::directory_iterator(SOURCE_DIRECTORY "/share/text")) {
        if (!fs::exists(language.path() / "resource")) continue;
        fs::current_path(language.path() / "resource"); // files may name others
        for (const fs::directory_entry &entry : fs::directory_iterator(".")) {
            const std::string name = entry.path().stem(), extension = entry.path().extension();
            std::string expected;
            const std::string messages = reported_by([&] {
                if (extension == ".def") {
                    read_settings(entry.path(), uif_df_parse_dflt_file_state);
                } else if (extension == ".sys") {
                    read_settings(entry.path(), uif_dflts_parse_gen_state);
                } else if (extension == ".res") {
                    expected = "UIF MESSAGE: Parsing file " + name + ".res .\n";
                    EXPECT_TRUE(kovuif_get_resources_of(name.c_str())) << name;
                } else {
                    ADD_FAILURE() << "Nothing reads " << entry.path();
                }
            });
            EXPECT_EQ(messages, expected) << entry.path();
        }
    }
}
