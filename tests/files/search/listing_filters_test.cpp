/*
 * Checks the filters that thin out directory listings by mask, version and kind, and the matcher
 * for texts with stars. Some listings are made in memory from bare names; where directories must
 * be told from files, a real tree stands behind them. The filters work on arrays of entry pointers
 * and return how many are left, so names_of reads just that many from the front.
 */
#include "files/search/listing_filters.h"

#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <cstring>

using testing::ElementsAre;

namespace {

std::vector<kov_dirent *> make_listing(std::initializer_list<const char *> names) {
    // The store is reset before new entries are made, so entries of an earlier listing should not
    // be used after the next call.
    reset_dirent_store();
    std::vector<kov_dirent *> entries;
    for (const char *name : names)
        entries.push_back(create_kov_dirent(name));
    return entries;
}

std::vector<std::string> names_of(kov_dirent *const *entries, int count) {
    std::vector<std::string> names;
    for (int k = 0; k < count; k++)
        names.emplace_back(entries[k]->name);
    return names;
}

std::vector<std::string> filtered(std::initializer_list<const char *> names, int version) {
    auto entries = make_listing(names);
    return names_of(entries.data(), filter_version(L"", entries.data(), version, static_cast<int>(entries.size())));
}

} // namespace

TEST(ListingFilters, MasksFitNamesWithoutTheirVersions) {
    // Version -1 accepts any version and 3 just that one. An unnumbered x.prt does not fit version
    // 1, although a file search for b.txt.1 does find b.txt. A name with a space fails against
    // *.prt but passes with a lone star.
    const struct {
        const wchar_t *name, *mask;
        int version, fits;
    } cases[] = {
        {L"x.prt.3", L"*.prt", -1, 1}, {L"X.PRT", L"*.prt", -1, 1},    {L"x.prt", L"*.PRT*", 0, 1},
        {L"x.asm", L"*.prt", -1, 0},   {L"x.prt.3", L"*.prt", 2, 0},   {L"x.prt.3", L"*.prt", 3, 1},
        {L"x.prt", L"*.prt", 1, 0},    {L"my x.prt", L"*.prt", -1, 0}, {L"my x.prt", L"*", -1, 1},
        {L"..", L"*", -1, 0},          {L"map.3ds", L"*.3ds", -1, 1},
    };
    for (const auto &[name, mask, version, fits] : cases)
        EXPECT_EQ(include_files_matchmask(L"", name, mask, version), fits) << std::wstring(name) << std::wstring(mask);
}

TEST(ListingFilters, DirectoriesPassWithTheFilesThatFit) {
    const temporary_directory here{"sub.x/", "a.prt.1", "b.asm", "c.txt"};
    kov_dirent **entries;
    const auto by_name = [](const kov_dirent *a, const kov_dirent *b) { return std::strcmp(a->name, b->name); };
    // sub.x passes although neither mask fits it, because masks here apply to files; c.txt drops
    // out. The next call shows that braces hold alternatives just as the comma does, and that case
    // does not matter.
    int count = kov_scandir(L".", &entries, include_files, by_name, L"*.prt,*.asm", -1);
    EXPECT_THAT(names_of(entries, count), ElementsAre("a.prt.1", "b.asm", "sub.x"));
    count = kov_scandir(L".", &entries, include_files, by_name, L"*{.PRT,.ASM}*", -1);
    EXPECT_THAT(names_of(entries, count), ElementsAre("a.prt.1", "b.asm", "sub.x"));
    count = kov_scandir(L".", &entries, include_directories, nullptr, L"SUB*", -1);
    EXPECT_THAT(names_of(entries, count), ElementsAre("sub.x"));
    EXPECT_EQ(include_files(std::wstring(250, L'd').c_str(), L"a.prt.1", L"*", -1), 0);
}

TEST(ListingFilters, OneVersionOfEachNameIsKept) {
    // Version 0 keeps the highest of each name, whatever the order: a.2, a.1, a.3 leaves a.3. A
    // version above 0 keeps exact matches, so the unnumbered c goes, and -1 keeps everything. The
    // endings 3dm and 3ds are no versions, so both maps stay.
    EXPECT_THAT(filtered({"a.1", "a.2", "b.1", "b.3"}, 0), ElementsAre("a.2", "b.3"));
    EXPECT_THAT(filtered({"a.2", "a.1", "a.3"}, 0), ElementsAre("a.3"));
    EXPECT_THAT(filtered({"a.1", "a.2", "b.2", "c"}, 2), ElementsAre("a.2", "b.2"));
    EXPECT_THAT(filtered({"a.1", "a.2"}, -1), ElementsAre("a.1", "a.2"));
    EXPECT_THAT(filtered({"map.3dm", "map.3ds"}, 0), ElementsAre("map.3dm", "map.3ds"));
    EXPECT_THAT(filtered({}, 0), ElementsAre());
}

TEST(ListingFilters, DirectoriesAreTakenOut) {
    const temporary_directory here{"a/", "b", "c/", "d"};
    auto entries = make_listing({"a", "b", "c", "d"});
    kov_dirent **files, **directories;
    int file_count, directory_count;
    // The third argument is the index to start from. With 1, entry 0 is not examined, so a stays
    // among the files although it is a directory.
    separate_dirents(entries.data(), 4, 1, nullptr, L".", &files, &file_count, &directories, &directory_count);
    EXPECT_THAT(names_of(files, file_count), ElementsAre("a", "b", "d"));
    EXPECT_THAT(names_of(directories, directory_count), ElementsAre("c"));
    const int count = filter_out_directories(entries.data(), 4, 1, nullptr, L".");
    EXPECT_THAT(names_of(entries.data(), count), ElementsAre("a", "b", "d"));
}

TEST(ListingFilters, FiltersHavePieces) {
    // Pieces between stars must follow one another without sharing characters: ab does not fit
    // ab*b, as its b is used up. Without a star at an end the text has to begin or end there.
    const struct {
        const wchar_t *text, *filter;
        bool fits;
    } cases[] = {
        {L"abcabc", L"*", true},        {L"abcabc", L"a*c", true},  {L"abcabc", L"*ca*", true},
        {L"abcabc", L"b*", false},      {L"abcabc", L"abc", false}, {L"abc", L"abc", true},
        {L"abcabc", L"a*b", false},     {L"ab", L"ab*b", false},    {L"abcabc", L"*b*b*", true},
        {L"abcabc", L"*b*b*b*", false},
    };
    for (const auto &[text, filter, fits] : cases)
        EXPECT_EQ(wstring_matches_filter(text, filter), fits) << std::wstring(text) << std::wstring(filter);
    EXPECT_EQ(filter_string_to_obj_type(L"*.asm"), 1);
    EXPECT_EQ(filter_string_to_obj_type(L"*.prt*"), 2);
    // An unknown extension gives -2 and a missing filter -1.
    EXPECT_EQ(filter_string_to_obj_type(L"*.zzz"), -2);
    EXPECT_EQ(filter_string_to_obj_type(nullptr), -1);
}
