/*
 * Turns path text into records, applies one path operation to them and compares the full name that
 * comes out. The names are mostly made up and need not exist on disk, but going up from a relative
 * name depends on the working directory, and comparing hosts depends on the name of this machine.
 * Failures show in the return code, and joins and relative paths must then leave the output record
 * as it was.
 */
#include "files/vzo/path_arithmetic.h"

#include "base/host_services.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

TEST(PathArithmetic, JoinsPaths) {
    const struct {
        const char *base, *relative, *joined;
    } cases[] = {
        {"/a/b/", "c/", "/a/b/c/"},
        {"/a/b/", "../c/", "/a/c/"},
        {"/a/b/", "../../../c/", "/c/"}, // the root is its own parent
        {"/a/b/../", "../", "/"},
        {"a/", "../../c/", "../c/"},
        {"../a/", "../../", "../../"},
        {"alpha:/a/", "b/", "alpha:/a/b/"},
        {"/a/", "./", "/a/"},
    };
    for (const auto &[base, relative, joined] : cases) {
        // The same record is base and output, so the result must not overwrite the base while it
        // is still being read.
        KovFile directory = file_record(base);
        const KovFile below = file_record(relative);
        EXPECT_EQ(vzo_build_path(&directory, &below, &directory), 0) << base;
        EXPECT_EQ(full_name_of(directory), joined) << base << " and " << relative;
    }
    const KovFile base = file_record("/a/"), absolute = file_record("/b/"), nowhere = file_record(".");
    KovFile out = file_record("x/");
    EXPECT_EQ(vzo_build_path(&base, &absolute, &out), VZO_E_ROOT_DIR);
    EXPECT_EQ(vzo_build_path(&nowhere, &out, &out), VZO_E_INVALID_NAME);
    // Each half has 251 characters and fits into a record, but joined they would have 502, which
    // is refused. After three failures the output still has to be "x/".
    const KovFile deep = file_record(std::string(250, 'd') + "/");
    EXPECT_EQ(vzo_build_path(&deep, &deep, &out), VZO_E_INVALID_NAME);
    EXPECT_EQ(full_name_of(out), "x/");
}

TEST(PathArithmetic, GoesDown) {
    const struct {
        const char *directory, *component, *below;
    } cases[] = {{"/a/", "b", "/a/b/"}, {"/", "b c", "/b c/"}, {".", "b", "b/"}, {"/a/", "b/c", "/a/b/c/"}};
    for (const auto &[directory, component, below] : cases) {
        KovFile rec = file_record(directory);
        EXPECT_EQ(vzo_make_subdir(&rec, component, &rec), 0);
        EXPECT_EQ(full_name_of(rec), below);
    }
    KovFile remote = file_record("."), file = file_record("/a/x.c");
    // A host makes the result absolute: "." and "b" give "b/" in the table above, but with the
    // host alpha they give "alpha:/b/".
    vzo_put_host(&remote, "alpha");
    EXPECT_EQ(vzo_make_subdir(&remote, "b", &remote), 0);
    EXPECT_EQ(full_name_of(remote), "alpha:/b/");
    EXPECT_EQ(vzo_make_subdir(&remote, std::string(255, 'd').c_str(), &remote), VZO_E_INVALID_NAME);
    EXPECT_EQ(vzo_make_subdir(&file, "b", &file), VZO_E_NOT_VALID);
}

TEST(PathArithmetic, GoesUp) {
    // Must exist before the table is filled, because the parents of "x.c", "sub/" and "." are
    // worked out from the working directory.
    const temporary_directory here;
    const std::string top = here.path.string(), above = here.path.parent_path().string();
    const struct {
        std::string text, parent;
    } cases[] = {
        {"/a/b/c.txt", "/a/b/"},
        {"/a/b/", "/a/"},
        {"/a/", "/"},
        {"/a/b/../", "/"},
        {"/a/" + std::string(40, 'x'), "/a/"},
        {"x.c", top + "/"},
        {"sub/", top + "/"},
        {".", above + "/"},
    };
    for (const auto &[text, parent] : cases) {
        KovFile out;
        const KovFile rec = file_record(text);
        EXPECT_EQ(vzo_make_parent(&rec, &out), 0) << text;
        EXPECT_EQ(full_name_of(out), parent) << text;
        EXPECT_EQ(out.obj_type, vzo_directory);
    }
    // Going up from the root is an error here, whereas a join with too many "../" just stays at
    // the root.
    KovFile root = file_record("/");
    EXPECT_EQ(vzo_make_parent(&root, &root), VZO_E_ROOT_DIR);
}

TEST(PathArithmetic, FindsTheWayBetweenDirectories) {
    char host[256];
    ASSERT_TRUE(get_hostname(host, sizeof host));
    // A way exists only downwards and on the same host. "/ab/" begins with the letters of "/a" but
    // is not below it. Host names are compared without regard to case, and a path without a host
    // belongs to this machine.
    const struct {
        std::string from, to;
        const char *relative; // null: there is none
    } cases[] = {
        {"/a/", "/a/b/c/", "b/c/"},
        {"/a/", "/a/", "./"},
        {"/a/", "/ab/", nullptr},
        {"/a/b/", "/a/", nullptr},
        {"alpha:/a/", "ALPHA:/a/b/", "b/"},
        {"alpha:/a/", "/a/b/", nullptr},
        {std::string(host) + ":/a/", "/a/b/", "b/"},
        {"///d1/a/", "/a/b/", nullptr},
        {"./", "/a/", nullptr},
    };
    for (const auto &[from, to, relative] : cases) {
        const KovFile base = file_record(from), target = file_record(to);
        // Filled beforehand, so that a result of 1 can be seen to leave the output alone.
        KovFile out = file_record("before/");
        EXPECT_EQ(vzo_get_relative_path(&base, &target, &out), relative ? 0 : 1) << from << " to " << to;
        EXPECT_EQ(full_name_of(out), relative ? relative : "before/") << from << " to " << to;
    }
}

TEST(PathArithmetic, TakesRecordsApart) {
    const KovFile file = file_record("alpha:/usr/model/part1.prt.3"), directory = file_record("/usr/my model/");
    // The new record belongs to the caller, who has to free it.
    KovFile *own = extract_vzo_dir(&file);
    ASSERT_NE(own, nullptr);
    EXPECT_EQ(full_name_of(*own), "alpha:/usr/model/");
    EXPECT_EQ(vzo_free_kov_file(&own), 0);
    EXPECT_STREQ(vzo_extract_path_tail(&directory), "my model");
    EXPECT_EQ(vzo_extract_path_tail(&file), nullptr);
}

TEST(PathArithmetic, KnowsThisHost) {
    char host[256];
    ASSERT_TRUE(get_hostname(host, sizeof host));
    KovFile file;
    // A record without a host counts as local.
    EXPECT_EQ(vzo_is_local(&file), 1);
    for (char *letter = host; *letter; letter++)
        *letter = static_cast<char>(std::toupper(*letter));
    ASSERT_EQ(vzo_put_host(&file, host), 0);
    EXPECT_EQ(vzo_is_local(&file), 1);
    vzo_put_host(&file, "no-such-host.invalid");
    EXPECT_EQ(vzo_is_local(&file), 0);
    // Null gives -1, which a plain truth test would take for local.
    EXPECT_EQ(vzo_is_local(nullptr), -1);
}
