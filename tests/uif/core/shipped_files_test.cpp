// Every text file of the framework that we ship is read without a message, and so are those of the gallery.
#include "support/source_path.h"
#include "uif/appearance.h"
#include "uif/commands/command_file.h"
#include "uif/commands/macro_file.h"
#include "uif/core/framework_files.h"
#include "uif/defaults.h"
#include "uif/resources/settings_files.h"
#include "uif/text_files.h"

namespace fs = std::filesystem;

class ShippedFiles : public framework_files {
protected:
    ShippedFiles() {
        uifInitDfltsDatabase();
        _uif_initialize_colors();
    }
};

static void read_settings(const fs::path &path, void (*read)(uif_text_file *)) {
    uif_text_file file(std::fopen(path.c_str(), "r"));
    read(&file);
}

static void read_file(const fs::path &path) {
    const std::string name = path.stem(), extension = path.extension();
    if (extension == ".def") {
        read_settings(path, uif_df_parse_dflt_file_state);
    } else if (extension == ".sys") {
        read_settings(path, uif_dflts_parse_gen_state);
    } else if (extension == ".res") {
        EXPECT_TRUE(uif_find_or_read_entity(name.c_str())) << name;
    } else if (extension == ".cmd") {
        DbDeleteComponent(component_db::entities, "commands"); // of another program
        EXPECT_TRUE(kept(kovuif_get_commands(name.c_str(), ".cmd"))) << name;
        DbDeleteComponent(component_db::entities, "commands");
    } else if (extension == ".mac") {
        EXPECT_TRUE(kovuif_get_macros(name.c_str(), ".mac")) << name;
    } else if (extension != ".cpp" && extension != ".bmp") {
        ADD_FAILURE() << "Nothing reads " << path;
    }
}

static void read_files_of(const fs::path &folder, const std::string &only = "") {
    fs::current_path(folder); // files may name others
    std::vector<fs::path> files;
    std::ranges::copy_if(fs::directory_iterator("."), std::back_inserter(files),
                         [&](const fs::path &file) { return only.empty() || file.extension() == only; });
    std::ranges::sort(files, {}, &fs::path::extension); // macros need the fonts of the defaults file
    for (const fs::path &file : files)
        EXPECT_THAT(reported_by([&] { read_file(file); }), testing::MatchesRegex("(UIF MESSAGE: Parsing [^\n]*\n)*"))
            << file;
}

TEST_F(ShippedFiles, GiveNoMessages) {
    for (const fs::directory_entry &language : fs::directory_iterator(source_path("share/text")))
        if (fs::exists(language.path() / "resource")) read_files_of(language.path() / "resource");
}

TEST_F(ShippedFiles, OfTheGalleryGiveNoMessages) {
    read_files_of(source_path("tests/uif/gallery"));
}

TEST_F(ShippedFiles, OfOtherExamplesDescribeTheirWindowsWithoutMessages) {
    for (const char *const example : {"tests/uif/demo", "tests/graphics/viewer"})
        read_files_of(source_path(example), ".res");
}
