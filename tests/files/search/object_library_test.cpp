#include "files/search/object_library.h"

#include "files/search/search_components.h"
#include "files/search/search_matches.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include "base/pointer_lists.h"

namespace {

std::string padded(std::string line, std::size_t size) {
    line.resize(size - 1, ' ');
    return line + '\n';
}

void write_catalogue(const char *name, const char *heading) {
    std::string text = padded(heading, 65);
    for (const char *line : {"1 a assemblies", "2 a parts", "2 bolt parts/small", "2 nut parts"})
        text += padded(line, 257);
    write_file(name, text);
}

// Where the library has the file; empty when it has not.
std::string place_of(const char *name, const char *directory = "std.parts/") {
    const KovFile library = file_record(directory);
    KovFile file = file_record(name);
    int is_found = -1;
    const int status = vzo_search_obj_library_match(&library, &file, &is_found);
    EXPECT_EQ(is_found, status == 0);
    return status == 0 ? full_name_of(file) : "";
}

} // namespace

TEST(ObjectLibrary, TheCatalogueTellsWhereObjectsAre) {
    const temporary_directory here{"std.parts/"};
    write_catalogue("std.parts/std_parts.ctg.1", "library 4");
    EXPECT_EQ(place_of("a.asm"), "std.parts/assemblies/a.asm");
    EXPECT_EQ(place_of("a.prt"), "std.parts/parts/a.prt");
    EXPECT_EQ(place_of("bolt.prt"), "std.parts/parts/small/bolt.prt");
    EXPECT_EQ(place_of("nut.prt"), "std.parts/parts/nut.prt");
    EXPECT_EQ(place_of("nut.asm"), "");
    EXPECT_EQ(place_of("zebra.prt"), "");
    EXPECT_EQ(place_of("a.prt", "nowhere/"), "");
}

TEST(ObjectLibrary, AWrongCountDoesNoHarm) {
    const temporary_directory here{"lib/"};
    write_catalogue("lib/lib.ctg.1", "library 2147483647");
    EXPECT_EQ(place_of("bolt.prt", "lib/"), "lib/parts/small/bolt.prt");
    write_catalogue("lib/lib.ctg.1", "library -1");
    EXPECT_EQ(place_of("bolt.prt", "lib/"), "");
    write_file("lib/lib.ctg.1", "");
    EXPECT_EQ(place_of("bolt.prt", "lib/"), "");
}

TEST(ObjectLibrary, ComponentsCanBeLibraries) {
    const temporary_directory here{"lib/"};
    write_catalogue("lib/lib.ctg.1", "library 4");
    kov_search_cmplx_component_set(L"LIB_DIR", L"lib", search_object_library, nullptr);
    int count;
    wchar_t **matches = kov_search_component_matches(L"LIB_DIR", L"Bolt.PRT", &count, 0);
    ASSERT_EQ(count, 1);
    EXPECT_STREQ(matches[0], L"lib/parts/small/bolt.prt");
    xar_pblock_free(&matches);
}
