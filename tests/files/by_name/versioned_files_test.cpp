/*
 * Opens, finds, renames, copies and deletes real files in a temporary current directory, through
 * names whose version may be given, implied or left out. Most files hold their own names, so
 * reading one back tells which file a call picked. The tests share the rules that a file without a
 * number counts as version 1 and that version 0 asks for the highest one. They also pin down how
 * upper and lower case are matched, which differs between reading and writing.
 */
#include "files/by_name/versioned_files.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/text_codec.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <fcntl.h>

using testing::ElementsAre;

namespace {

// Files that hold their own names.
void make_files(std::initializer_list<const char *> names) {
    for (const char *name : names)
        write_file(name, name);
}

std::string contents_of(std::FILE *file) {
    if (!file) return "not open";
    char text[40] = "";
    // One byte is held back from the read, so the count returned is a valid index for the
    // terminator even when the array is full.
    text[std::fread(text, 1, sizeof text - 1, file)] = '\0';
    std::fclose(file);
    return text;
}

void write_to(std::FILE *file) {
    ASSERT_NE(file, nullptr);
    std::fputs("new", file);
    std::fclose(file);
}

// Pairs the returned version with the name written to the buffer, so that one comparison checks
// both. The name stays empty if the call writes none.
std::pair<int, std::wstring> found_version(const wchar_t *name, bool highest = false) {
    wchar_t found[100] = L"";
    const int version = kov_get_version_name(name, found, highest);
    return {version, found};
}

} // namespace

TEST(VersionedFiles, ReadingTakesTheHighestVersionAndWritingTheNext) {
    temporary_directory here;
    make_files({"a.txt.1", "a.txt.3", "plain.txt", "Upper.Txt", "no.ext.txt.2"});
    // Version -1 leaves the choice to the name: a.txt.1 means that very file, while a.txt, having
    // no number, means the highest, a.txt.3. The unnumbered plain.txt opens as 0 or 1 but not as
    // 2.
    const struct {
        const wchar_t *name;
        int version;
        const char *contents;
    } cases[] = {
        {L"a.txt", 0, "a.txt.3"},       {L"A.TXT", 1, "a.txt.1"},        {L"a.txt", 2, "not open"},
        {L"a.txt", -1, "a.txt.3"},      {L"a.txt.1", -1, "a.txt.1"},     {L"a.txt.2", -1, "not open"},
        {L"plain.txt", 0, "plain.txt"}, {L"plain.txt", 1, "plain.txt"},  {L"plain.txt", 2, "not open"},
        {L"Upper.Txt", 0, "Upper.Txt"}, {L"Upper.Txt", -1, "Upper.Txt"}, {L"no.ext.txt", 0, "no.ext.txt.2"},
        {L"upper.txt", 0, "Upper.Txt"}, {L"missing.txt", 0, "not open"},
    };
    for (const auto &row : cases)
        EXPECT_EQ(contents_of(kov_qel_fopen(row.name, row.version, "r")), row.contents)
            << str_ret(row.name) << row.version;

    // Only writing starts a new version. With 3 the highest, "w" makes a.txt.4, "a" then extends
    // that same file, and O_CREAT makes a.txt.5. Appending to plain.txt keeps it unnumbered, and a
    // name that is new to the directory is stored in lower case with version 1.
    write_to(kov_qel_fopen(L"a.txt", 0, "w"));
    write_to(kov_qel_fopen(L"a.txt", 0, "a"));
    write_to(kov_qel_fopen(L"plain.txt", 0, "a"));
    write_to(kov_fopen("New.Txt", 0, "w"));
    close(kov_qel_open(L"a.txt", 0, O_WRONLY | O_CREAT, 0600));
    EXPECT_THAT(names_in(), ElementsAre("Upper.Txt", "a.txt.1", "a.txt.3", "a.txt.4", "a.txt.5", "new.txt.1",
                                        "no.ext.txt.2", "plain.txt"));
    EXPECT_EQ(read_file("a.txt.4"), "newnew");
    EXPECT_EQ(read_file("plain.txt"), "plain.txtnew");
}

TEST(VersionedFiles, NamesStandForFiles) {
    temporary_directory dir{"x.prt.1", "x.prt.4", "x.prt.7", "a.txt", "lib.2/y.prt.3"};
    using found = std::pair<int, std::wstring>;
    EXPECT_EQ(found_version(L"x.prt"), found(7, L"x.prt.7"));
    EXPECT_EQ(found_version(L"x.prt.4"), found(4, L"x.prt.4"));
    EXPECT_EQ(found_version(L"x.prt.4", true), found(7, L"x.prt.7"));
    // A negative number counts back over the versions that exist, not over the numbers: with 1, 4
    // and 7 on disk, -1 steps from 7 to 4. For the same reason -3 below runs past the oldest one
    // and finds nothing.
    EXPECT_EQ(found_version(L"x.prt.-1"), found(4, L"x.prt.4"));
    // The name found carries .1 although the file on disk has no number, so it can't be handed to
    // a plain fopen.
    EXPECT_EQ(found_version(L"a.txt"), found(1, L"a.txt.1"));
    EXPECT_EQ(found_version(L"a.txt.1"), found(1, L"a.txt.1"));
    EXPECT_EQ(found_version(L"lib.2/y.prt"), found(3, L"lib.2/y.prt.3"));
    for (const wchar_t *name : {L"x.prt.5", L"x.prt.-3", L"x.prt.-99999999999", L"z.prt", L"a.txt.2"})
        EXPECT_EQ(kov_get_version(name), -1) << str_ret(name);
}

TEST(VersionedFiles, ANameWithAVersionTakesNoOther) {
    temporary_directory here;
    make_files({"a.txt.2"});
    // A version in the name and one in the argument exclude each other. Even 0 is refused here,
    // though a.txt.2 exists; -1 is the value that goes with such a name.
    EXPECT_EQ(kov_qel_fopen(L"a.txt.2", 0, "r"), nullptr);
    set_run_mode(1);
    EXPECT_EQ(printed_by([] { EXPECT_EQ(kov_qel_open(L"a.txt.2", 3, O_RDONLY), -1); }),
              "W : kov_qel_open - wrong in_version arg  : file not open\n");
    // The run mode outlives the test, so it is put back for those that follow.
    set_run_mode(0);
    wchar_t name[40];
    int version;
    EXPECT_EQ(contents_of(kov_qel_try_rol_fopen(L"a.txt", name, &version)), "a.txt.2");
    EXPECT_STREQ(name, L"a.txt.2");
    EXPECT_EQ(version, 2);
}

TEST(VersionedFiles, VersionsOnDisk) {
    temporary_directory here;
    make_files({"a.txt.12", "a.txt.9", "a.txt", "b.txt"});
    std::int16_t *versions;
    EXPECT_EQ(kov_get_all_versions(L"a.txt", &versions), 3);
    // Ordered by number, not by text, which would put 12 before 9. The leading 1 is the unnumbered
    // a.txt.
    EXPECT_THAT(xar_elements(versions), ElementsAre(1, 9, 12));
    // The caller owns the array. When there are no versions, as in the next call, the pointer is
    // set to null and there is nothing to free.
    xar_free(&versions);
    EXPECT_EQ(kov_get_all_versions(L"c.txt", &versions), 0);
    EXPECT_EQ(versions, nullptr);
    EXPECT_EQ(kov_get_highest_version(L"a.txt"), 12);
    EXPECT_EQ(kov_file_highest_version("b.txt"), 1);
    EXPECT_EQ(kov_file_highest_version("c.txt"), 0);

    wchar_t name[40] = L"a.txt.5";
    // The 5 in the name doesn't count: the result is one more than the highest on disk, 12 + 1,
    // and it replaces the name in the caller's array.
    EXPECT_EQ(kov_get_new_version_name(name), 1);
    EXPECT_STREQ(name, L"a.txt.13");
    EXPECT_STREQ(get_latest_version_name(L".", L"A.txt"), L"./a.txt.12");
    // The second argument takes the place of the extension, so a.prt with txt asks for the next
    // a.txt. A name with a host before it, as below, comes back unchanged.
    EXPECT_STREQ(get_new_version_name(L"a.prt", L"txt"), L"a.txt.13");
    EXPECT_STREQ(get_new_version_name(L"host:/a.txt", nullptr), L"host:/a.txt");
}

TEST(VersionedFiles, AReadableFileIsFoundInWhateverCaseItIsStored) {
    temporary_directory here;
    make_files({"model.prt", "DATA.TXT.2", "low.UP", "README"});
    // A trailing .1 also matches a file without a number. In contrast data.txt finds nothing,
    // because no highest version is looked up here and only DATA.TXT.2 exists.
    const struct {
        const wchar_t *name;
        const char *found;
    } cases[] = {
        {L"Model.PRT", "model.prt"},   {L"data.txt.2", "DATA.TXT.2"}, {L"Low.up", "low.UP"},
        {L"MODEL.prt.1", "model.prt"}, {L"readme.1", "README"},       {L"data.txt", ""},
    };
    for (const auto &row : cases) {
        wchar_t found[40] = L"";
        EXPECT_EQ(get_real_name(row.name, found), *row.found != '\0');
        EXPECT_STREQ(str_ret(found), row.found);
        EXPECT_EQ(qel_access(row.name, R_OK), *row.found ? 0 : -1);
    }
    // This call does take a version, so 0 reaches DATA.TXT.2 where the plain name above did not.
    EXPECT_EQ(kov_access("data.txt", 0, R_OK), 0);
    EXPECT_EQ(kov_access("data.txt", 3, R_OK), -1);
    EXPECT_EQ(contents_of(qel_fopen(L"MODEL.PRT", "r")), "model.prt");
    write_to(qel_fopen(L"New.TXT", "w"));
    EXPECT_EQ(read_file("new.txt"), "new");
}

// Every call below does something to the file that the name means, and to no other.
TEST(VersionedFiles, OfNamesThatDifferInCaseTheOneAsSpelledIsMeant) {
    // The exact spelling comes first, then the name in lower case, then a name that differs only
    // in case. So Page1.Img means page1.img when both spellings exist, and page1.img means
    // PAGE1.IMG when that is the only one. The file called x or b is a bystander that has to
    // survive.
    const struct {
        std::initializer_list<const char *> files;
        const wchar_t *name;
        const char *meant;
    } cases[] = {
        {{"PAGE1.IMG", "page1.img"}, L"PAGE1.IMG", "PAGE1.IMG"},
        {{"PAGE1.IMG", "page1.img"}, L"page1.img", "page1.img"},
        {{"PAGE1.IMG", "page1.img"}, L"Page1.Img", "page1.img"},
        {{"PAGE1.IMG", "x"}, L"page1.img", "PAGE1.IMG"},
        {{"MyBook.Vol", "x"}, L"MyBook.Vol", "MyBook.Vol"},
        {{"MyBook.Vol", "x"}, L"mybook.vol", "MyBook.Vol"},
        {{"Report.v2.PDF", "x"}, L"report.V2.pdf", "Report.v2.PDF"},
        {{"north.plant.vol", "north.vol"}, L"north.plant.vol", "north.plant.vol"},
        {{"A.TXT", "b"}, L"a.txt.1", "A.TXT"},
    };
    const struct {
        const char *call;
        void (*take)(const wchar_t *name); // away
    } calls[] = {
        {"delete_file", [](const wchar_t *name) { delete_file(name); }},
        {"dms_delete_file", [](const wchar_t *name) { EXPECT_EQ(dms_delete_file(name), 0); }},
        {"kov_delete_file", [](const wchar_t *name) { EXPECT_EQ(kov_delete_file(str_ret(name), -1), 0); }},
        {"file_rename", [](const wchar_t *name) { EXPECT_TRUE(file_rename(name, L"../renamed")); }},
    };
    for (const auto &[files, name, meant] : cases)
        for (const auto &[call, take] : calls) {
            SCOPED_TRACE(std::string(call) + " " + meant);
            // The files live in a subdirectory so that the rename to ../renamed takes its file out
            // of the listing, just as a deletion does. One count then fits all four calls.
            temporary_directory here{"s/"};
            std::filesystem::current_path("s");
            make_files(files);
            // Reading comes before the file is taken away and shows that opening and removing
            // agree on which file is meant.
            EXPECT_EQ(contents_of(qel_fopen(name, "r")), meant);
            EXPECT_EQ(contents_of(kov_qel_fopen(name, -1, "r")), meant);
            EXPECT_EQ(qel_access(name, W_OK), 0);
            take(name);
            EXPECT_EQ(names_in().size(), files.size() - 1);
            EXPECT_FALSE(std::filesystem::exists(meant));
        }
}

TEST(VersionedFiles, WritingMeansTheNameAsSpelledOrANewOneInLowerCase) {
    temporary_directory here;
    make_files({"PAGE1.IMG", "page1.img", "MyBook.Vol"});
    write_to(qel_fopen(L"PAGE1.IMG", "w"));
    // Unlike reading, writing doesn't settle for a file that differs in case: MyBook.Vol stays as
    // it was and mybook.vol is made beside it.
    write_to(qel_fopen(L"MYBOOK.VOL", "w"));
    write_to(qel_fopen(L"Report.v2.PDF", "w"));
    EXPECT_EQ(qel_copy_file(L"PAGE1.IMG", L"Copy.Img"), 1);
    EXPECT_THAT(names_in(),
                ElementsAre("MyBook.Vol", "PAGE1.IMG", "copy.img", "mybook.vol", "page1.img", "report.v2.pdf"));
    EXPECT_EQ(read_file("page1.img"), "page1.img");
    EXPECT_EQ(read_file("MyBook.Vol"), "MyBook.Vol");
    EXPECT_EQ(contents_of(qel_fopen(L"Report.v2.PDF", "r")), "new");
}

// All versions of such names are kept, found and deleted.
TEST(VersionedFiles, NamesMayEndInNumbersAndBeLong) {
    // With a dot and two digits for the version, this name grows to 47 characters.
    const std::wstring forty_four(44, L'n');
    for (const std::wstring &name :
         {std::wstring(L"notes.2024"), std::wstring(L"run.2024-05-01"), std::wstring(L"x.3dm"),
          std::wstring(L"north.plant.vol"), std::wstring(38, L'n'), forty_four}) {
        SCOPED_TRACE(str_ret(name.c_str()));
        temporary_directory here;
        // True only if opening, writing and closing all succeed. Closing matters because buffered
        // text may fail to reach the disk only then.
        const auto save = [&name](const std::string &text) {
            std::FILE *file = kov_qel_fopen(name.c_str(), 0, "w");
            return file && std::fputs(text.c_str(), file) >= 0 && std::fclose(file) == 0;
        };
        // Twelve versions go past 9, so comparing numbers as text would be noticed: 9 would then
        // beat 12.
        for (int version = 1; version <= 12; version++)
            EXPECT_TRUE(save(std::to_string(version)));
        EXPECT_EQ(names_in().size(), 12u);
        EXPECT_EQ(contents_of(kov_qel_fopen(name.c_str(), 0, "r")), "12");
        EXPECT_EQ(found_version(name.c_str()).first, 12);
        // Each of these two calls removes just the highest version, first 12 and then 11, which
        // leaves 10 as the one to read.
        EXPECT_EQ(kov_delete_file(str_ret(name.c_str()), 0), 0);
        EXPECT_EQ(dms_delete_file(name.c_str()), 0);
        EXPECT_EQ(contents_of(kov_qel_fopen(name.c_str(), 0, "r")), "10");
        // Purging keeps the highest version, so a single file numbered 10 remains.
        EXPECT_TRUE(purge_name(name.c_str(), nullptr));
        EXPECT_EQ(names_in().size(), 1u);
        // The star stands for all versions. The target has none, yet the file keeps its number and
        // becomes other.10.
        EXPECT_TRUE(file_rename((name + L".*").c_str(), L"other"));
        EXPECT_THAT(names_in(), ElementsAre("other.10"));
        EXPECT_TRUE(save("1") && save("2"));
        EXPECT_TRUE(delete_all_files(name.c_str(), nullptr));
        EXPECT_THAT(names_in(), ElementsAre("other.10"));
    }
}

TEST(VersionedFiles, NumbersThatAreNoVersionsBelongToTheName) {
    temporary_directory here;
    make_files({"notes", "notes.1", "notes.0", "notes.007", "plan.1"});
    using found = std::pair<int, std::wstring>;
    // Neither 0 nor a number with leading zeros is a version. The file notes.0 is therefore an
    // unnumbered file of that whole name, and is reported as its version 1.
    EXPECT_EQ(found_version(L"notes.0"), found(1, L"notes.0.1"));
    EXPECT_EQ(found_version(L"notes.007"), found(1, L"notes.007.1"));
    EXPECT_TRUE(file_rename(L"plan.*", L"notes.2024.*"));
    EXPECT_THAT(names_in(), ElementsAre("notes", "notes.0", "notes.007", "notes.1", "notes.2024.1"));
}

TEST(VersionedFiles, AllVersionsAreRenamedTogether) {
    temporary_directory here;
    make_files({"x.dat.1", "x.dat.2", "u.dat", "y.dat.2"});
    // Each file keeps its number under the new name, so x.dat.2 replaces the y.dat.2 that was
    // there, as its contents show below.
    EXPECT_TRUE(file_rename(L"X.dat.*", L"y.dat"));
    EXPECT_TRUE(file_rename(L"u.dat.*", L"v.dat.*"));
    // No x.dat is left by now, so both calls have nothing to rename and fail.
    EXPECT_FALSE(file_rename(L"x.dat.*", L"z.dat"));
    EXPECT_FALSE(file_rename(L"x.dat", L"y.dat.2"));
    EXPECT_THAT(names_in(), ElementsAre("v.dat.1", "y.dat.1", "y.dat.2"));
    EXPECT_EQ(read_file("y.dat.2"), "x.dat.2");
    // Version 0 picks the highest, y.dat.2, and gives it the number 7. The older y.dat.1 stays
    // behind.
    EXPECT_TRUE(kov_rename_file("y.dat", 0, "w.dat", 7));
    EXPECT_THAT(names_in(), ElementsAre("v.dat.1", "w.dat.7", "y.dat.1"));
}

TEST(VersionedFiles, AFailedCopyLeavesTheTargetAsItWas) {
    temporary_directory here;
    make_files({"a", "b"});
    std::filesystem::create_directory("d");
    EXPECT_EQ(qel_copy_file(L"a", L"c"), 1);
    EXPECT_EQ(read_file("c"), "a");
    // Opening the target for writing first would empty the source, as they are the same file.
    EXPECT_EQ(qel_copy_file(L"a", L"a"), 0);
    EXPECT_EQ(read_file("a"), "a");
    EXPECT_EQ(qel_copy_file(L"d", L"b"), 0); // opens, but can't be read
    EXPECT_EQ(read_file("b"), "b");
    // The listing also shows that no partial or temporary file is left beside the others.
    EXPECT_THAT(names_in(), ElementsAre("a", "b", "c", "d/"));

    // A single byte stays in the stream's buffer, and /dev/full refuses it only when it is
    // flushed. The copy must flush before it can report success. The input is still open after the
    // failure and is used again.
    std::FILE *in = std::fopen("a", "r"), *full = std::fopen("/dev/full", "w");
    EXPECT_FALSE(dms_copy_opened_file(in, full, false, true));
    std::rewind(in);
    EXPECT_TRUE(dms_copy_opened_file(in, std::fopen("b", "w"), true, true));
    EXPECT_EQ(read_file("b"), "a");
}

TEST(VersionedFiles, OneVersionOrAllOfThemAreDeleted) {
    temporary_directory here;
    make_files({"a.txt.1", "a.txt.2", "a.txt.5", "b.txt", "c.txt.1", "c.txt", "d.txt.3", "e.txt.3"});
    EXPECT_TRUE(purge_name(L"a.prt", L"txt"));
    // Having nothing to purge counts as success.
    EXPECT_TRUE(purge_name(L"missing.txt", nullptr));
    EXPECT_EQ(read_file("a.txt.5"), "a.txt.5");
    EXPECT_EQ(kov_delete_file("b.txt", 0), 0);
    EXPECT_EQ(kov_delete_file("b.txt", 0), 0); // nothing is left
    // A version that is missing while others exist is an error, unlike the case above where no
    // file is left at all.
    EXPECT_EQ(kov_delete_file("d.txt", 2), -1);
    EXPECT_EQ(dms_delete_file(L"D.txt"), 0);
    // This takes the unnumbered c.txt along with c.txt.1.
    EXPECT_TRUE(delete_all_files(L"c.txt", nullptr));
    delete_file(L"E.TXT.3");
    EXPECT_THAT(names_in(), ElementsAre("a.txt.5"));
}

TEST(VersionedFiles, OpeningIsTriedAgainOnlyWhenTheFileIsThere) {
    temporary_directory here;
    EXPECT_EQ(retry_fopen(L"a.txt", 2, "r", 0, 5), nullptr);
    // Taken before the file is made, with two seconds of tolerance below for coarse file times and
    // a slow run.
    const auto start = time(nullptr);
    make_files({"a.txt.2"});
    std::int64_t modified;
    EXPECT_EQ(kov_get_mdate(L"a.txt.2", &modified), 1);
    EXPECT_NEAR(static_cast<double>(modified), static_cast<double>(start), 2);
    // The name is taken as it stands: a.txt.2 exists, but its number isn't filled in.
    EXPECT_EQ(kov_get_cdate(L"a.txt", &modified), 0);
    EXPECT_EQ(contents_of(retry_fopen(L"a.txt", 2, "r", 0, 1)), "a.txt.2");
}
