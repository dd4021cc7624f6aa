#include "files/by_name/own_files.h"

#include "support/temporary_directory.h"

TEST(OwnFiles, AreNeitherLinksNorPipes) {
    const temporary_directory here = {"victim"};
    std::filesystem::create_symlink("victim", "link");
    std::filesystem::create_symlink("new", "dangling");
    std::filesystem::create_hard_link("victim", "hard");
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    for (const char *mode : {"a", "w"})
        for (const wchar_t *name : {L"link", L"dangling", L"hard", L"pipe"})
            EXPECT_FALSE(fopen_own(name, mode)) << mode;
    EXPECT_FALSE(fopen_own(L"pipe", "r"));
    write_file("huge", "");
    std::filesystem::resize_file("huge", 1ull << 40);
    EXPECT_FALSE(fopen_own(L"huge", "r"));
    EXPECT_EQ(read_file("victim"), "victim");
    for (const char *mode : {"w", "a", "r"}) {
        std::FILE *file = fopen_own(L"mine", mode);
        ASSERT_TRUE(file) << mode;
        if (*mode != 'r') std::fputs(mode, file);
        std::fclose(file);
    }
    EXPECT_EQ(read_file("mine"), "wa");
}
