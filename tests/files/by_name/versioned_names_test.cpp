/*
 * Takes names apart and puts them together as text, without touching a disk. The main test runs
 * the same names through several parsers and records where their answers differ, so a change to
 * one parser shows up against the others. The remaining tests cover leading dots, arrays that are
 * too small and lower-casing in place.
 */
#include "files/by_name/versioned_names.h"

#include "base/text_codec.h"
#include "files/by_name/name_parts.h"
#include "files/vzo/name_parser.h"

#include <gmock/gmock.h>

#include <string>

// What each call takes for a version, side by side. They differ on purpose.
TEST(VersionedNames, EachCallHasItsOwnRuleForVersions) {
    // A version and the name left without it, compared as one value so that a failure shows both.
    struct answer {
        int version;
        std::string rest;
        bool operator==(const answer &) const = default;
    };
    const struct {
        std::string name;
        // Filled from get_version_num, get_asked_version and get_version_from_ascii_fname, in this
        // order. Only the first accepts a semicolon, as in a.txt;3. It also leaves a.txt.0 whole,
        // where the other two drop the .0 but still answer 0.
        answer number, asked, ascii;
        // In a.7 the number follows the only dot, so these two take it for an extension and keep
        // it, while the calls above read version 7.
        std::string os_version, stripped;
        bool is_record_version; // whether the file layer takes what follows the last dot for a version
    } cases[] = {
        {"d.1/a.txt.3", {3, "d.1/a.txt"}, {3, "d.1/a.txt"}, {3, "d.1/a.txt"}, "3", "d.1/a.txt", true},
        {"a.txt;3", {3, "a.txt"}, {0, "a.txt;3"}, {0, "a.txt;3"}, "3", "a.txt;3", false},
        {"a.txt.-2", {-2, "a.txt"}, {-2, "a.txt"}, {0, "a.txt.-2"}, "-2", "a.txt", true},
        {"a.txt.+2", {0, "a.txt.+2"}, {0, "a.txt.+2"}, {0, "a.txt.+2"}, "+2", "a.txt", false},
        {"a.txt.0", {0, "a.txt.0"}, {0, "a.txt"}, {0, "a.txt"}, "0", "a.txt", false},
        {"a.txt.99999", {99999, "a.txt"}, {99999, "a.txt"}, {99999, "a.txt"}, "99999", "a.txt", false},
        {"a.txt.old", {0, "a.txt.old"}, {0, "a.txt.old"}, {0, "a.txt.old"}, "", "a.txt", false},
        {"a.2d", {0, "a.2d"}, {0, "a.2d"}, {0, "a.2d"}, "", "a.2d", false},
        {"a.7", {7, "a"}, {7, "a"}, {7, "a"}, "", "a.7", true},
        {".7", {0, ".7"}, {0, ".7"}, {0, ".7"}, "", ".7", true},
        {"d.7/a", {0, "d.7/a"}, {0, "d.7/a"}, {0, "d.7/a"}, "", "d.7/a", false},
        {"a.7/", {0, "a.7/"}, {0, "a.7/"}, {0, "a.7"}, "", "a.7/", false},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(row.name);
        const wchar_t *const name = wstr_ret(row.name.c_str());
        wchar_t rest[20];
        char narrow_rest[20];
        int version;
        get_version_num(name, &version, rest);
        EXPECT_EQ((answer{version, str_ret(rest)}), row.number);
        version = get_asked_version(name, rest);
        EXPECT_EQ((answer{version, str_ret(rest)}), row.asked);
        version = get_version_from_ascii_fname(row.name.c_str(), narrow_rest);
        EXPECT_EQ((answer{version, narrow_rest}), row.ascii);
        const wchar_t *os_version;
        parse_os_filename(name, nullptr, nullptr, nullptr, &os_version);
        // A null pointer means that no version was found, and is written as an empty string in the
        // table.
        EXPECT_EQ(os_version ? str_ret(os_version) : "", row.os_version);
        strip_version_from_fname(name, rest);
        EXPECT_EQ(str_ret(rest), row.stripped);
        // Gets only what follows the last dot. It turns down 99999, which the three number calls
        // accept.
        EXPECT_EQ(is_vers_string(row.name.c_str() + row.name.rfind('.') + 1), row.is_record_version);
    }
}

TEST(VersionedNames, ADotAtTheBeginningStartsNoExtension) {
    wchar_t directory[20], base[20], extension[20], version[20];
    get_path_name_ext(L"d.x/a.txt.3", directory, base, extension);
    EXPECT_STREQ(directory, L"d.x/");
    EXPECT_STREQ(base, L"a");
    // Without an array for the version, the extension keeps its dot and the number too. With one,
    // as below, it loses both.
    EXPECT_STREQ(extension, L".txt.3");
    get_path_name_ext_ver(L".cshrc.old.3", nullptr, base, extension, version);
    EXPECT_STREQ(base, L".cshrc");
    EXPECT_STREQ(extension, L"old");
    EXPECT_STREQ(version, L"3");
    EXPECT_TRUE(fname_has_version(L"a.txt.3"));
    // The dot that begins .a doesn't count, so .3 is its extension and not a version. The number
    // in the directory is ignored as well.
    EXPECT_FALSE(fname_has_version(L"d.e.3/.a.3"));
    EXPECT_FALSE(fname_has_version(L"notes.old.txt"));
    strip_extension_from_fname(L"d.x/.a.txt.3", base);
    EXPECT_STREQ(base, L"d.x/.a");
}

TEST(VersionedNames, ANameThatDoesNotFitIsNotCut) {
    // Room for five characters and the terminator. Both a.long and a.c.12 need six, so the calls
    // return 0, and the first is seen to leave an empty string. Version 0 is written as 1, and
    // a.c.1 just fits.
    wchar_t little[6] = L"old";
    EXPECT_EQ(strip_version_from_fname(L"a.long.3", little), 0);
    EXPECT_STREQ(little, L"");
    EXPECT_EQ(add_version_to_fname(L"a.c", 12, little), 0);
    EXPECT_EQ(add_version_to_fname(L"a.c", 0, little), 1);
    EXPECT_STREQ(little, L"a.c.1");
}

TEST(VersionedNames, OnlyTheFileNameIsFolded) {
    wchar_t name[] = L"/Usr/A.Txt.3";
    // Source and target are the same array, so the conversion has to work in place. The capital in
    // the directory stays.
    EXPECT_EQ(cnvrt_filenm_only_to_lower(name, name), 1);
    EXPECT_STREQ(name, L"/Usr/a.txt.3");
}
