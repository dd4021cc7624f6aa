/*
 * Checks how text becomes a record. parse_to_vzo works on the text alone, while
 * vzo_parse_to_kov_file also puts in environment variables and looks on the disk for directories,
 * so its tests prepare the environment or a temporary directory first. The large table compares
 * the single fields and then the full name written from them, which ties the parser to the writer.
 * The remaining tests cover refused text, version numbers and the variants for wide characters.
 */
#include "files/vzo/name_parser.h"

#include "base/text_codec.h"
#include "files/vzo/object_types.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <cstdlib>

// Longer than the name field, so such a name has to go to the end of the path.
static const std::string forty(40, 'x');

// The whole grammar: every notation, and every way to read what stands behind the name.
TEST(NameParser, ReadsEveryNotation) {
    constexpr int plain = vzo_plain_file, directory = vzo_directory;
    const int prt = extension_to_type("PRT");
    const struct {
        std::string text;
        // Both may come from several notations: alpha is the host in /////alpha, alpha: and
        // \\alpha, and d1 the device in ///d1 and $d1. In \\alpha\C$ the share C$ gives the device
        // C.
        const char *host, *device;
        // The stored form: a blank ends each directory, a leading blank means the root, ^ is the
        // parent, and a blank inside a name becomes a slash. So /usr/lib/../bin/ is kept as " usr
        // lib ^ bin ", and /my docs/ as " my/docs ". A name too long for its field follows the
        // last blank without one of its own, as in " a " plus forty letters.
        std::string path;
        // An extension has one to three characters. With more, as in notes.text.5, the text is not
        // split at all and even the 5 stays in the name.
        const char *name, *extension;
        // Version 0 means that none was given. A last part that is a valid version is taken as
        // one, so file.123 has version 123 and file.123.4 has extension 123 and version 4;
        // file.012 has a leading zero, which makes 012 an extension. The type needs a fitting name
        // too: my file.prt has a blank and is a plain file.
        int version, type;
        const char *full_name = nullptr; // as the text
    } cases[] = {
        // file names
        {"part1.prt.3", "", "", "", "part1", "prt", 3, prt},
        {"part1.PRT.3", "", "", "", "part1", "PRT", 3, prt, "part1.prt.3"},
        {"part1.prt;3", "", "", "", "part1", "prt", 3, prt, "part1.prt.3"},
        {"part1.prt;", "", "", "", "part1", "prt", 0, prt, "part1.prt"},
        {"Part1.c", "", "", "", "Part1", "c", 0, plain},
        {"README", "", "", "", "README", "", 0, plain},
        {"file.123", "", "", "", "file", "", 123, plain},
        {"file.12", "", "", "", "file", "", 12, plain},
        {"file.12345", "", "", "", "file", "", 12345, plain},
        {"file.-2", "", "", "", "file", "", -2, plain},
        {"file.99999", "", "", "", "file.99999", "", 0, plain}, // no version is that high
        {"file.012", "", "", "", "file", "012", 0, plain},
        {"file.123.4", "", "", "", "file", "123", 4, plain},
        {"file.prt.-0", "", "", "", "file.prt.-0", "", 0, plain},
        {"notes.text", "", "", "", "notes.text", "", 0, plain},
        {"notes.text.5", "", "", "", "notes.text.5", "", 0, plain},
        {"notes.2024.txt", "", "", "", "notes.2024.txt", "", 0, plain},
        {"a.b.c.d", "", "", "", "a.b.c.d", "", 0, plain},
        {"a..b", "", "", "", "a..b", "", 0, plain},
        {"a.b.", "", "", "", "a.b.", "", 0, plain},
        {".cshrc", "", "", "", ".cshrc", "", 0, plain},
        {".abc.def", "", "", "", ".abc", "def", 0, plain},
        {".abc.123", "", "", "", ".abc", "123", 0, plain},
        {".abc.", "", "", "", ".abc.", "", 0, plain},
        {"...", "", "", "", "...", "", 0, plain},
        {"my file.prt", "", "", "", "my file", "prt", 0, plain},
        {forty, "", "", forty, "", "", 0, plain},
        {"/a/" + forty + ".prt.3", "", "", " a " + forty, "", "prt", 3, prt},
        // directories
        {"/usr/lib/../bin/", "", "", " usr lib ^ bin ", "", "DIR", 0, directory, "/usr/bin/"},
        {"/", "", "", " ", "", "DIR", 0, directory},
        {"./sub//x/.", "", "", "sub x ", "", "DIR", 0, directory, "sub/x/"},
        {".", "", "", "", "", "DIR", 0, directory, "./"},
        {"..", "", "", "^ ", "", "DIR", 0, directory, "../"},
        {"a/..", "", "", "a ^ ", "", "DIR", 0, directory, "./"},
        {"../x/", "", "", "^ x ", "", "DIR", 0, directory},
        {"/my docs/x.c", "", "", " my/docs ", "x", "c", 0, plain},
        {"\\usr\\..\\x.c", "", "", " usr ^ ", "x", "c", 0, plain, "/x.c"},
        {"/usr\\lib\\x.c", "", "", " ", "usr\\lib\\x", "c", 0, plain},
        {"[usr.model]part1.prt;3", "", "", " usr model ", "part1", "prt", 3, prt, "/usr/model/part1.prt.3"},
        {"[.sub]x.c", "", "", "sub ", "x", "c", 0, plain, "sub/x.c"},
        {"/a]b/x].c", "", "", " a]b ", "x]", "c", 0, plain}, // such a bracket ends nothing
        {"[-.sub]x.c", "", "", "^ sub ", "x", "c", 0, plain, "../sub/x.c"},
        // hosts and devices
        {"/////alpha///d1/usr/x.c", "alpha", "d1", " usr ", "x", "c", 0, plain, "alpha:/usr/x.c"},
        {"/////alpha/x.c", "alpha", "", " ", "x", "c", 0, plain, "alpha:/x.c"},
        {"/////alpha|sub/x.c", "alpha", "", "sub ", "x", "c", 0, plain, "alpha:sub/x.c"},
        {"///d1/usr/x.c", "", "d1", " usr ", "x", "c", 0, plain, "$d1/usr/x.c"},
        {"////usr/x.c", "", "", " usr ", "x", "c", 0, plain, "/usr/x.c"},
        {"///", "", "", " ", "", "DIR", 0, directory, "/"},
        {"alpha:/usr/x.c", "alpha", "", " usr ", "x", "c", 0, plain},
        {"alpha::/usr/x.c", "alpha", "", " usr ", "x", "c", 0, plain, "alpha:/usr/x.c"},
        {"alpha::$d1/usr/x.c", "alpha", "d1", " usr ", "x", "c", 0, plain, "alpha:/usr/x.c"},
        {"/usr/a::b/x.c", "", "", " usr a::b ", "x", "c", 0, plain},
        {"C:\\x.c", "", "", "C: ", "x", "c", 0, plain, "C:/x.c"},
        {"\\\\alpha\\C$\\usr\\x.c", "alpha", "C", " usr ", "x", "c", 0, plain, "alpha:/usr/x.c"},
    };
    for (const auto &[text, host, device, path, name, extension, version, type, full_name] : cases) {
        SCOPED_TRACE(text);
        KovFile file;
        EXPECT_EQ(parse_to_vzo(&file, text.c_str()), 0);
        EXPECT_STREQ(file.host, host);
        EXPECT_STREQ(file.device, device);
        EXPECT_EQ(file.path, path);
        EXPECT_STREQ(file.name, name);
        EXPECT_STREQ(file.extension, extension);
        EXPECT_EQ(file.version, version);
        EXPECT_EQ(file.obj_type, type);
        // Writing the record must give the text back, or the normal form in the last column. There
        // a parent cancels the directory before it, a device behind a host is dropped, and the
        // extension of an object is in lower case.
        EXPECT_EQ(full_name_of(file), full_name ? full_name : text);
    }
}

TEST(NameParser, RefusesWhatItCannotName) {
    // One table entry uses it as a host and one as a device, and neither field takes 32
    // characters.
    const std::string host(32, 'h');
    // A bracket opens a path at the start of the text, not behind a name. A host or device needs a
    // path after it, a share must end in $, and a directory called ^ could not be told from a
    // parent in the stored path.
    const std::string cases[] = {
        "usr[x]",
        "x[1",
        "/usr/x[1]/y.c",
        "/////",
        "/////alpha",
        "/////" + host + "/x.c",
        "///d1",
        "///" + host + "/x.c",
        "\\\\alpha\\usr\\x.c",
        "\\\\alpha",
        "/a/^/x.c",
        std::string(300, 'x'),
        std::string(300, 'x') + "/y.c",
    };
    KovFile file;
    for (const std::string &text : cases)
        EXPECT_EQ(parse_to_vzo(&file, text.c_str()), VZO_E_INVALID_INPUT) << text;
    EXPECT_EQ(parse_to_vzo(&file, nullptr), VZO_E_INVALID_INPUT);
    EXPECT_EQ(parse_to_vzo(nullptr, "x"), VZO_E_NOT_VALID);
    // The record of the current directory is not to be overwritten by a caller.
    EXPECT_EQ(vzo_parse_to_kov_file(vzo_get_cur_dir(), "x"), VZO_E_INVALID_INPUT);
}

TEST(NameParser, KnowsVersions) {
    // The range is that of a signed 16-bit number, -32768 to 32767, without leading zeros, plus
    // sign or blanks. -0 passes here although 0 does not.
    for (const char *text : {"1", "32767", "-3", "-0", "-32768"})
        EXPECT_TRUE(is_vers_string(text)) << text;
    for (const char *text : {"", "0", "01", "-", "+1", "1a", "32768", " 1"})
        EXPECT_FALSE(is_vers_string(text)) << text;
    EXPECT_FALSE(is_vers_string(nullptr));
}

TEST(NameParser, PutsInVariables) {
    setenv("TEST_TOP", "/home/u", 1);
    // With the 8 characters of /123456/ before it this makes 258, so the text is too long after
    // the variable is put in, not before.
    setenv("TEST_LONG", std::string(250, 'x').c_str(), 1);
    const struct {
        // A variable's name ends at a slash, backslash, dot or bracket. Inside brackets the dot
        // separates directories, so $TEST_TOP.model gives /home/u/model, while outside it stays,
        // as in /home/u.v. The slash that begins a value does not double the one before it. A name
        // that is not set, or a lone $, is left as it stands.
        const char *text, *full_name;
    } cases[] = {
        {"$TEST_TOP/x.c", "/home/u/x.c"},
        {"$TEST_TOP.v/x.c", "/home/u.v/x.c"},
        {"$TEST_TOP\\lib\\x.c", "/home/u/lib/x.c"},
        {"[$TEST_TOP.model]x.c", "/home/u/model/x.c"},
        {"/a/$TEST_TOP/$TEST_TOP", "/a/home/u/home/u"},
        {"$NO_SUCH/x.c", "$NO_SUCH/x.c"},
        {"/a$/$TEST_TOP", "/a$/home/u"},
    };
    for (const auto &[text, full_name] : cases) {
        KovFile file;
        EXPECT_EQ(vzo_parse_to_kov_file(&file, text), 0) << text;
        EXPECT_EQ(full_name_of(file), full_name) << text;
    }
    KovFile file;
    EXPECT_EQ(vzo_parse_to_kov_file(&file, "/123456/$TEST_LONG"), VZO_E_INVALID_INPUT);
    // The environment outlives the test, so the variables are taken out again.
    unsetenv("TEST_TOP");
    unsetenv("TEST_LONG");
}

TEST(NameParser, LooksForDirectories) {
    const temporary_directory here = {"sub.x/", "my docs/", "part.prt", "Models.new/", "old.prt/"};
    std::filesystem::create_directory(forty);
    // A bare name is a directory if one with that name is found on disk, even if it looks like a
    // file with an extension, as old.prt does. The name then moves to the path and takes the
    // spelling from the disk, so OLD.PRT becomes "old.prt ". Names that are files, or are not
    // there, get their type from the text.
    const struct {
        std::string text, path;
        int type;
    } cases[] = {
        {forty, forty + " ", vzo_directory},
        {"sub.x", "sub.x ", vzo_directory},
        {"my docs", "my/docs ", vzo_directory},
        {"part.prt", "", extension_to_type("PRT")},
        {"part.c", "", vzo_plain_file},
        {"my part.prt", "", vzo_plain_file},
        {"Models.new", "Models.new ", vzo_directory},
        {"OLD.PRT", "old.prt ", vzo_directory},
    };
    for (const auto &[text, path, type] : cases) {
        KovFile file;
        EXPECT_EQ(vzo_parse_to_kov_file(&file, text.c_str()), 0) << text;
        EXPECT_EQ(file.path, path);
        EXPECT_EQ(file.obj_type, type) << text;
    }
}

TEST(NameParser, DirectoriesNeedNoSlashAndNeedNotExist) {
    temporary_directory dir{"sub/a"};
    // The first pair spells out its type, from which the other braces get theirs. The name later
    // is not on disk and still becomes a directory, unlike in vzo_parse_to_kov_file, and an empty
    // text means the current one.
    for (const auto &[name, path] : {std::pair(L"sub", "sub/"), {L"sub/", "sub/"}, {L"later", "later/"}, {L"", "./"}}) {
        KovFile directory;
        EXPECT_TRUE(parse_directory(name, &directory));
        EXPECT_EQ(full_name_of(directory), path);
    }
    KovFile directory;
    EXPECT_FALSE(parse_directory(nullptr, &directory));
}

TEST(NameParser, GivesWideComponents) {
    wchar_t host[32], path[32], name[32], extension[32], few[4];
    int version;
    const wchar_t *text = L"alpha:/usr/../part1.prt.3";
    // Null stands for a part that is not wanted, here the device.
    EXPECT_EQ(vzo_parse_to_components(text, host, nullptr, path, name, extension, &version), 0);
    EXPECT_STREQ(host, L"alpha");
    // The path is written out and not given in its stored form, so usr and the parent behind it
    // cancel.
    EXPECT_STREQ(path, L"/");
    EXPECT_STREQ(name, L"part1");
    EXPECT_STREQ(extension, L"prt");
    EXPECT_EQ(version, 3);
    // Three letters and the terminating null fit into few, so part1 is refused and not cut.
    EXPECT_EQ(vzo_parse_to_components(text, nullptr, nullptr, nullptr, few, nullptr, nullptr), VZO_E_INVALID_NAME);
}
