// Every text file of the framework that we ship is read without a message, and so are those of the gallery.
#include "support/source_path.h"
#include "uif/commands/command_file.h"
#include "uif/commands/macro_file.h"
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

// Answers the message that the file was found.
static std::string read_file(const fs::path &path) {
    const std::string name = path.stem(), extension = path.extension();
    if (extension == ".def") {
        read_settings(path, uif_df_parse_dflt_file_state);
    } else if (extension == ".sys") {
        read_settings(path, uif_dflts_parse_gen_state);
    } else if (extension == ".res") {
        EXPECT_TRUE(kovuif_get_resources_of(name.c_str())) << name;
        return "UIF MESSAGE: Parsing file " + name + ".res .\n";
    } else if (extension == ".cmd") {
        DbDeleteComponent(component_db::entities, "commands");
        EXPECT_TRUE(kovuif_get_commands(name.c_str(), ".cmd")) << name;
        return "UIF MESSAGE: Parsing commands file: " + name + ".\n";
    } else if (extension == ".mac") {
        EXPECT_TRUE(kovuif_get_macros(name.c_str(), ".mac")) << name;
        return "UIF MESSAGE: Parsing macros file: " + name + ".\n";
    } else if (extension != ".cpp" && extension != ".bmp") {
        ADD_FAILURE() << "Nothing reads " << path;
    }
    return "";
}

static void read_files_of(const fs::path &folder) {
    fs::current_path(folder); // files may name others
    for (const fs::directory_entry &entry : fs::directory_iterator(".")) {
        std::string expected;
        const std::string messages = reported_by([&] { expected = read_file(entry.path()); });
        EXPECT_EQ(messages, expected) << entry.path();
    }
}

TEST_F(ShippedFiles, GiveNoMessages) {
    uifInitDfltsDatabase();
    for (const fs::directory_entry &language : fs::directory_iterator(source_path("share/text")))
        if (fs::exists(language.path() / "resource")) read_files_of(language.path() / "resource");
}

TEST_F(ShippedFiles, OfTheGalleryGiveNoMessages) {
    uifInitDfltsDatabase();
    read_files_of(source_path("tests/uif/gallery"));
}
