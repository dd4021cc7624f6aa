#include "files/by_name/full_names.h"

#include "support/temporary_directory.h"

#include <gmock/gmock.h>

TEST(FullNames, AreJoinedFromTheirParts) {
    const struct {
        const wchar_t *host, *device, *directory;
        int version;
        const wchar_t *path;
        const char *narrow;
    } cases[] = {
        {L"h", nullptr, L"d", 4, L"h:d/n.prt.4", "h:d/n.prt.4"},
        {L"h", L"v", L"/d/", 0, L"h:/d/n.prt", "h:/d/n.prt"},
        {L"h", L"", L"", 0, L"h:/n.prt", "h:/n.prt"},
        {L"", L"v", L"/d/", 0, L"$v/d/n.prt", "$v/d/n.prt"},
        {L"", L"v", L"", 0, L"$v/n.prt", "$v/n.prt"},
        {nullptr, nullptr, L"d", -1, L"d/n.prt.-1", "d/n.prt"},
        {nullptr, nullptr, nullptr, 0, L"n.prt", "n.prt"},
    };
    const auto narrow = [](const wchar_t *text) {
        return text ? std::string(text, text + std::wcslen(text)) : std::string();
    };
    for (const auto &row : cases) {
        wchar_t path[40];
        char narrow_path[40];
        EXPECT_EQ(kov_cat_full_path_name_ext(row.host, row.device, row.directory, L"n", L"prt", row.version, path), 1);
        EXPECT_STREQ(path, row.path);
        proj_make_full_filename(narrow(row.host).c_str(), narrow(row.device).c_str(), narrow(row.directory).c_str(),
                                "n", "prt", row.version, narrow_path);
        EXPECT_STREQ(narrow_path, row.narrow);
    }
}

TEST(FullNames, WhatHasNoRoomIsNotJoined) {
    wchar_t path[300] = L"as it was", few[] = L"as it was";
    EXPECT_EQ(kov_cat_full_path_name(nullptr, nullptr, L"sixsix", L"abc", 0, few), 0);
    EXPECT_STREQ(few, L"as it was");
    const std::wstring directory(250, L'd');
    EXPECT_EQ(kov_cat_full_path_name(nullptr, nullptr, directory.c_str(), L"sixsix", 0, path), 0);
    EXPECT_STREQ(path, L"as it was");
    EXPECT_EQ(kov_cat_full_path_name(nullptr, nullptr, directory.c_str(), L"four", 7, path), 1);
    EXPECT_EQ(path, directory + L"/four"); // without room for the version
    EXPECT_STREQ(kov_cat_host_and_file_name(L"host", (directory + L"/four").c_str(), nullptr), L"");
}

TEST(FullNames, OnePartCanBeReplaced) {
    EXPECT_STREQ(kov_cat_host_and_file_name(L"new", L"old:/usr/a.prt.2", nullptr), L"new:/usr/a.prt.2");
    EXPECT_STREQ(make_full_name(L"old:/Usr/A.PRT.2", L"TXT"), L"/Usr/a.txt");
    EXPECT_STREQ(make_full_name(L"A.Prt", nullptr), L"a.prt");
}

TEST(FullNames, FoldersLieBelowTheirDirectory) {
    temporary_directory here;
    std::filesystem::create_directory("inst");
    const struct {
        const wchar_t *directory, *folder, *path;
    } cases[] = {
        {L"inst", L"%text%color", L"inst/text/color/menu_def.kov"},
        {L"/no/such", L"text", L"/no/such/text/menu_def.kov"},
        {L"inst/", nullptr, L"inst/menu_def.kov"},
        {L"", L"%text", L"text/menu_def.kov"},
        {nullptr, nullptr, L"menu_def.kov"},
        {L"usr[x]", nullptr, L""},
    };
    for (const auto &row : cases) {
        const wchar_t *const name = L"menu_def.kov";
        wchar_t path[256] = L"as it was";
        EXPECT_EQ(make_filepath(name, row.directory, row.folder, path), name);
        EXPECT_STREQ(path, row.path);
    }
}

TEST(FullNames, AFamilyMemberNamesItsGeneric) {
    wchar_t name[40];
    char narrow[40];
    make_family_name(L"bolt", L"screw", name);
    EXPECT_STREQ(name, L"bolt<screw>");
    make_family_name(L"screw", L"screw", name);
    EXPECT_STREQ(name, L"screw");
    make_family_name(L"bolt", nullptr, name);
    EXPECT_STREQ(name, L"bolt");
    proj_make_family_name("", "screw", narrow);
    EXPECT_STREQ(narrow, "screw");
}
