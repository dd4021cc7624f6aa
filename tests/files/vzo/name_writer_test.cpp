/*
 * Checks how a record is written back as text, in neutral form, in chosen parts and as a full
 * name. Records are made from text by file_record or filled through vzo_put_path, then written
 * into a buffer and compared. Two rules run through the tests: a neutral name read again gives the
 * same neutral name, and a text that does not fit is an error.
 */
#include "files/vzo/name_writer.h"

#include "support/file_records.h"

namespace {

// Turns a failure into a text, so that it can be compared like any name.
std::string neutral_name_of(const KovFile &file) {
    char name[vzo_name_room];
    return vzo_get_neutral_name(&file, name) == 0 ? name : "(invalid)";
}

} // namespace

TEST(NameWriter, NeutralNamesLeadBackToTheSameFile) {
    const std::string forty(40, 'x');
    const struct {
        // A host is written as /////alpha, with | before a relative path. Names of objects go to
        // lower case, as Part1.PRT does, while the plain file Notes.c keeps its capital.
        std::string text, neutral;
    } cases[] = {
        {"/usr/model/Part1.PRT.3", "/usr/model/part1.prt.3"},
        {"alpha:/usr/Notes.c", "/////alpha/usr/Notes.c"},
        {"/////alpha///d1/usr/x.c", "/////alpha///d1/usr/x.c"},
        {"alpha::usr/x.c", "/////alpha|usr/x.c"},
        {"/x.c", "/x.c"},
        {"x.c", "x.c"},
        {"../x.c", "../x.c"},
        {"/no such/x.c", "/no such/x.c"},
        {"/a/../b/", "/b/"},
        {"/", "/"},
        {".", "./"},
        {"/usr/" + forty + ".c.2", "/usr/" + forty + ".c.2"},
    };
    for (const auto &[text, neutral] : cases) {
        const KovFile file = file_record(text);
        EXPECT_EQ(neutral_name_of(file), neutral) << text;
        EXPECT_EQ(neutral_name_of(file_record(neutral)), neutral) << text;
    }
    // A record that was never given a name or a type has no neutral name.
    EXPECT_EQ(neutral_name_of(KovFile{}), "(invalid)") << "an unclassified record";
}

TEST(NameWriter, WritesTheAskedParts) {
    const std::string forty(40, 'x');
    const struct {
        std::string text;
        // The parts are bits that can be joined. For a directory its last component counts as the
        // file part, so /usr/no such/ gives "no such" and the root gives nothing; a file without a
        // path has the directory part ./.
        int parts;
        std::string name;
    } cases[] = {
        {"alpha:/usr/x.prt.3", vzo_os_parts, "/usr/x.prt.3"},
        {"alpha:/usr/x.prt.3", vzo_host_part | vzo_path_part, "alpha:/usr/"},
        {"/usr/x.prt.3", vzo_file_parts, "x.prt.3"},
        {"/usr/x.prt.3", vzo_unversioned_parts, "x.prt"},
        {"/usr/x.prt.3", vzo_directory_parts, "/usr/"},
        {"x.c", vzo_directory_parts, "./"},
        {"/a/" + forty + ".c.2", vzo_file_parts, forty + ".c.2"},
        {"/a/" + forty + ".c.2", vzo_directory_parts, "/a/"},
        {"/usr/no such/", vzo_file_parts, "no such"},
        {"/", vzo_file_parts, ""},
    };
    for (const auto &[text, parts, expected] : cases) {
        char name[vzo_name_room];
        const KovFile file = file_record(text);
        EXPECT_EQ(vzo_get_file_name(&file, parts, name), 0);
        EXPECT_EQ(name, expected) << text << ", parts " << parts;
    }
}

// A parent removes the directory before it, but what remains is not gone through again: in
// /a/b/../c/../d/ the b goes and c/.. stays. A parent behind the root or behind another parent has
// nothing to remove. A ^ within a longer name is an ordinary character.
TEST(NameWriter, CancelsParentsInOnePass) {
    const struct {
        const char *path, *written;
    } cases[] = {
        {"/usr/lib/../bin/", "/usr/bin/"},
        {"/a/b/../c/../d/", "/a/c/../d/"},
        {"/../a/", "/../a/"},
        {"../../a/../b/", "../../b/"},
        {"/a^/../^b/", "/^b/"},
        {"/usr\\lib/", "/usr/lib/"},
    };
    for (const auto &[path, written] : cases) {
        KovFile file;
        char text[vzo_name_room];
        EXPECT_EQ(vzo_put_path(&file, path), 0);
        EXPECT_EQ(vzo_get_path(&file, text), 0);
        EXPECT_STREQ(text, written) << path;
    }
}

TEST(NameWriter, NeverCutsAName) {
    const KovFile file = file_record("/usr/part1.prt.3");
    // The name has 16 characters and does not fit. The old text shows that a failed call empties
    // the buffer instead of leaving it alone.
    char small[12] = "before";
    EXPECT_EQ(vzo_get_full_name(&file, small), VZO_E_INVALID_NAME);
    EXPECT_STREQ(small, "");
    EXPECT_EQ(vzo_get_full_name(&file, nullptr), VZO_E_NOT_VALID);

    std::string longest = "h:/";
    // Parents behind the root are not cancelled, so none is lost in writing. The loop stops at 3 +
    // 83 * 3 = 252 characters, and x.c makes it 255. Stored, a parent takes two characters, so the
    // text grows when written and must still fit.
    while (longest.size() < 250)
        longest += "../";
    char name[vzo_name_room];
    const KovFile far = file_record(longest + "x.c");
    EXPECT_EQ(vzo_get_full_name(&far, name), 0);
    EXPECT_EQ(name, longest + "x.c");
}
