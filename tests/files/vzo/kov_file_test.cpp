/*
 * Checks the KovFile record itself: how it is allocated, copied and freed, how its fields are set,
 * and how it is converted and printed. Fields depend on one another, since type, extension, name
 * and path are kept in step, so the tests often set one and judge the full name built from all.
 * Some state is shared by the process, namely the current directory, the list of allocated records
 * and the run mode, and tests that alter the latter two put them back.
 */
#include "files/vzo/kov_file.h"

#include "base/diagnostics.h"
#include "files/vzo/object_types.h"
#include "support/captured_output.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

// Too long for a host or a device, but allowed as a file name, which a record can hold at greater
// length.
static const std::string thirty_two(32, 'x');

TEST(KovFile, OnlyClosedAllocatedRecordsAreFreed) {
    KovFile *file = nullptr;
    EXPECT_EQ(vzo_alloc_kov_file(&file), 0);
    // Set by hand, without a real stream, and therefore reset below before the record is freed.
    file->is_open = 1;
    EXPECT_EQ(vzo_free_kov_file(&file), VZO_E_NOT_ALLOWED);
    KovFile copy;
    EXPECT_EQ(vzo_copy_kov_file(file, &copy), 0);
    // The open state stays with the original; otherwise two records would claim one stream.
    EXPECT_EQ(copy.is_open, 0);

    file->is_open = 0;
    EXPECT_EQ(vzo_free_kov_file(&file), 0);
    // Freeing clears the caller's pointer, which makes a second call a plain error and not a
    // double free.
    EXPECT_EQ(file, nullptr);
    EXPECT_EQ(vzo_free_kov_file(&file), VZO_E_NOT_VALID);

    KovFile *local = &copy, *current = vzo_get_cur_dir();
    // A record that did not come from vzo_alloc_kov_file is refused. So is the one of the current
    // directory, with a code of its own, and the pointer to it is left alone.
    EXPECT_EQ(vzo_free_kov_file(&local), VZO_E_NOT_VALID);
    EXPECT_EQ(vzo_free_kov_file(&current), VZO_E_INVALID_INPUT);
    EXPECT_EQ(current, vzo_get_cur_dir());
}

TEST(KovFile, DamagedRecordsAreReported) {
    KovFile damaged;
    // The magic number is what marks a record as usable. Without it a record is treated just like
    // a null pointer.
    damaged.magic = 0;
    char text[vzo_name_room];
    for (KovFile *file : {static_cast<KovFile *>(nullptr), &damaged}) {
        EXPECT_EQ(vzo_get_name(file, text), VZO_E_NOT_VALID);
        EXPECT_EQ(vzo_put_name(file, "x"), VZO_E_NOT_VALID);
        EXPECT_EQ(vzo_put_obj_type(file, vzo_directory), VZO_E_NOT_VALID);
        // These two return their answer directly, so they report a bad record as -1 and as not
        // open.
        EXPECT_EQ(vzo_get_obj_type(file), -1);
        EXPECT_EQ(vzo_file_is_open(file), 0);
    }
}

TEST(KovFile, TooLongFieldsAreRefused) {
    KovFile file = file_record("/usr/part1.prt.3");
    EXPECT_EQ(vzo_put_host(&file, thirty_two.c_str()), VZO_E_INVALID_INPUT);
    EXPECT_EQ(vzo_put_device(&file, thirty_two.c_str()), VZO_E_INVALID_INPUT);
    // An extension has at most three characters, and a version ends at 32767.
    EXPECT_EQ(vzo_put_extension(&file, "abcd"), VZO_E_INVALID_INPUT);
    EXPECT_EQ(vzo_put_version(&file, 40000), VZO_E_INVALID_INPUT);
    EXPECT_EQ(vzo_put_name(&file, std::string(251, 'x').c_str()), VZO_E_INVALID_INPUT);
    // None of the refused values above may have changed a part of the record.
    EXPECT_EQ(full_name_of(file), "/usr/part1.prt.3");
    EXPECT_EQ(vzo_put_path(&file, std::string(256, 'x').c_str()), VZO_E_INVALID_INPUT);
    // A path names directories alone, so text behind the closing bracket is an error.
    EXPECT_EQ(vzo_put_path(&file, "[usr]x.c"), VZO_E_INVALID_INPUT);
}

TEST(KovFile, LongNamesStayWithTheFile) {
    KovFile file = file_record("/usr/a b.c");
    // A name this long does not fit the name field and is kept at the end of the path. Changing
    // the path must therefore carry it along, and a later short name must remove it, or the result
    // would be a file short.c below a directory with the long name.
    EXPECT_EQ(vzo_put_name(&file, ("long " + thirty_two).c_str()), 0);
    EXPECT_EQ(full_name_of(file), "/usr/long " + thirty_two + ".c");
    EXPECT_EQ(vzo_put_path(&file, "[home.u]"), 0);
    EXPECT_EQ(full_name_of(file), "/home/u/long " + thirty_two + ".c");
    EXPECT_EQ(vzo_put_name(&file, "short"), 0);
    EXPECT_EQ(full_name_of(file), "/home/u/short.c");
}

TEST(KovFile, TheTypeFollowsTheExtensionAndLeadsIt) {
    const int prt = extension_to_type("PRT");
    KovFile file = file_record("/usr/X.c.3");
    // Setting the extension also sets the type, and setting the type below writes the extension.
    // The comparison ignores case, as Prt is found like PRT.
    EXPECT_EQ(vzo_put_extension(&file, "Prt"), 0);
    EXPECT_EQ(vzo_get_obj_type(&file), prt);
    EXPECT_EQ(vzo_put_name(&file, "a b"), 0);
    EXPECT_EQ(vzo_get_obj_type(&file), vzo_plain_file) << "no object has such a name";
    EXPECT_EQ(vzo_put_obj_type(&file, prt), 0);
    // The type brought its extension back, but the name with the blank stays, so a record can be
    // given a type that its name alone would not get.
    EXPECT_EQ(full_name_of(file), "/usr/a b.prt.3");
    EXPECT_EQ(vzo_put_obj_type(&file, 9999), VZO_E_INVALID_INPUT);

    EXPECT_EQ(vzo_put_obj_type(&file, vzo_directory), 0);
    // Turning a file into a directory moves its whole name, with extension and version, to the end
    // of the path.
    EXPECT_EQ(full_name_of(file), "/usr/a b.prt.3/");
    EXPECT_EQ(vzo_put_encode(&file, 1), VZO_E_INVALID_INPUT);
    EXPECT_EQ(vzo_put_obj_type(&file, vzo_plain_file), 0);
    EXPECT_EQ(vzo_put_name(&file, "x"), 0);
    // Going back to a plain file does not undo this: the former name remains a directory, and x is
    // a file in it.
    EXPECT_EQ(full_name_of(file), "/usr/a b.prt.3/x");
}

TEST(KovFile, AnEmptyNameLeavesADirectory) {
    KovFile directory = file_record("/usr/");
    EXPECT_EQ(vzo_put_name(&directory, ""), 0);
    EXPECT_EQ(full_name_of(directory), "/usr/");
}

TEST(KovFile, TheCurrentDirectoryFollowsEveryChange) {
    const temporary_directory here = {"sub/", "other/"};
    std::filesystem::create_directory_symlink("sub", "link");
    const std::string top = here.path.string();
    EXPECT_EQ(full_name_of(*vzo_get_cur_dir()), top + "/");

    KovFile link = file_record(top + "/link/"), sub = file_record("sub/"), file = file_record("x.c");
    EXPECT_EQ(vzo_chdir(&sub), 0);
    // vzo_get_cur_dir is asked anew after each change, because its record is brought up to date by
    // the call.
    EXPECT_EQ(full_name_of(*vzo_get_cur_dir()), top + "/sub/");
    EXPECT_EQ(vzo_chdir(&link), 0);
    EXPECT_EQ(full_name_of(*vzo_get_cur_dir()), top + "/link/") << "the name under which it was entered";
    // Called past the library, so the record has to notice the change by itself. The way up from
    // link leads through the real parent of sub, which is the top directory.
    EXPECT_EQ(chdir("../other"), 0);
    EXPECT_EQ(full_name_of(*vzo_get_cur_dir()), top + "/other/");

    // The record holds the relative path sub/, and there is no such directory below other. After
    // either failure the current directory is unchanged.
    EXPECT_EQ(vzo_chdir(&sub), VZO_E_ERROR);
    EXPECT_EQ(vzo_chdir(&file), VZO_E_NOT_VALID);
    EXPECT_EQ(full_name_of(*vzo_get_cur_dir()), top + "/other/");
}

TEST(KovFile, WideRecordsNameTheSameFile) {
    // The three shapes are a file with host and version, a directory, and a name too long for its
    // field.
    for (const std::string &text : {std::string("alpha:/usr/x.c.3"), std::string("/usr/lib/"), "/usr/" + thirty_two}) {
        const KovFile file = file_record(text);
        kov_obj_info info;
        KovFile back;
        EXPECT_EQ(vzo_to_kov_obj_info(&file, &info), 0);
        EXPECT_EQ(kov_obj_info_to_vzo(&info, &back), 0);
        EXPECT_EQ(full_name_of(back), text);
    }
    KovFile far = file_record("x");
    // 25 characters fit the device of a KovFile but not that of the wide record, and the
    // conversion fails rather than cutting them.
    EXPECT_EQ(vzo_put_device(&far, "a-device-with-a-long-name"), 0);
    kov_obj_info info;
    EXPECT_EQ(vzo_to_kov_obj_info(&far, &info), VZO_E_INVALID_NAME);
}

TEST(KovFile, DumpsShowTheUsedFields) {
    KovFile *file = nullptr;
    vzo_alloc_kov_file(&file);
    parse_to_vzo(file, "/usr/x.c.3");
    // Host and device are empty and get no line. The path is shown as stored, with blanks around
    // usr, the first of them standing for the root.
    const std::string dump = "The used fields of this file are:\n"
                             "      path:   usr \n"
                             "      name:  x\n"
                             " extension:  c\n"
                             "   version:  3\n"
                             "End of this file.\n\n";
    EXPECT_EQ(printed_by([&] { dump_kov_file(file, nullptr); }), dump);
    EXPECT_THAT(printed_by([] { vzo_file_dump(); }), HasSubstr(dump));
    EXPECT_EQ(printed_by([] { vzo_open_file_dump(); }),
              "Start of open KovFile structure dump:\nEnd of open KovFile structure dump.\n");
    vzo_free_kov_file(&file);
    // vzo_file_dump goes through the allocated records, so a freed one must have left the list.
    EXPECT_THAT(printed_by([] { vzo_file_dump(); }), Not(HasSubstr(dump)));
}

TEST(KovFile, CallsAreTracedOnDemand) {
    KovFile file;
    set_run_mode(trace_vzo);
    EXPECT_EQ(printed_by([&] { vzo_put_host(&file, "alpha"); }),
              "vzo_put_host: Writing the host name alpha to a structure\n");
    // The run mode is global, and later tests that compare printed text would see the trace lines.
    set_run_mode(0);
}

TEST(KovFile, CodesHaveNames) {
    EXPECT_STREQ(vzo_error_to_string(VZO_E_NO_ERROR), "VZO_E_NO_ERROR");
    EXPECT_STREQ(vzo_error_to_string(VZO_E_NOT_ALLOWED), "VZO_E_NOT_ALLOWED");
    EXPECT_STREQ(vzo_error_to_string(VZO_E_ROOT_DIR), "VZO_E_ROOT_DIR");
    // Numbers that belong to no code give null, so a caller has to check before printing.
    EXPECT_EQ(vzo_error_to_string(15), nullptr);
    EXPECT_EQ(vzo_error_to_string(-1), nullptr);
}
