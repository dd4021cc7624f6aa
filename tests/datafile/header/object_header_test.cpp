#include "datafile/header/object_header.h"

#include "base/function_registry.h"
#include "datafile/header/data_types.h"
#include "datafile/header/header_metadata.h"
#include "files/vzo/file_io.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <cwchar>

namespace {

struct read_header {
    int length;
    std::string text;
    std::wstring target, message;
};

read_header read_header_of(const std::string &contents) {
    temporary_directory dir;
    write_file("a.lsl", contents);
    KovFile file = file_record("a.lsl");
    EXPECT_EQ(vzo_fopen(&file, vzo_own_version, "r"), 0);
    char text[longest_header] = "";
    wchar_t target[100] = L"", message[100] = L"";
    const int length = file_get_header(L"a.lsl", &file, text, target, message);
    vzo_close(&file);
    return {length, text, target, message};
}

} // namespace

TEST(ObjectHeaders, AreReadInEveryFormat) {
    struct {
        const char *text;
        int count, format, data_version, long_term_number, language, float_form, compact, product;
    } const cases[] = {
        {"#UGC:2 PART 887 360 1 1 1 7 8 9 \\\n#-END_OF_UGC_HEADER\n", 10, 2, 887, 360, 1, 1, 1, 7},
        {"#UGC:1 PART 700 359 2 1 0 @0    0    \n", 7, 1, 700, 359, 2, 1, 0, 0},
        {"#UGC PART 100 release!3 7 358 0 0 1 @name\n", 7, 0, 100, 358, 0, 0, 1, 0},
        {"#UGC:1 PART 5\n", 3, 1, 5, -1, -1, 0, 0, 0},
        {"#UGC PART\n", 2, 0, 0, -1, -1, 0, 0, 0},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.text);
        object_header header;
        EXPECT_EQ(parse_file_header_lines(c.text, &header, nullptr), c.count);
        EXPECT_STREQ(header.data_type_name, "PART");
        EXPECT_EQ(header.format, c.format);
        EXPECT_EQ(header.data_version, c.data_version);
        EXPECT_EQ(header.long_term_number, c.long_term_number);
        EXPECT_EQ(header.language, c.language);
        EXPECT_EQ(header.float_form, c.float_form);
        EXPECT_EQ(header.compact, c.compact);
        EXPECT_EQ(header.product_numbers[0], c.product);
    }
}

TEST(ObjectHeaders, AreToldFromOtherText) {
    const std::string first = "#UGC:2 PART 887 360 0 1 1 0 0 0 \\\n", end = "#-END_OF_UGC_HEADER\n";
    EXPECT_EQ(read_header_of(first + "#- VERS 0 0 \\\n# left out\n" + end + "1 body\n").text,
              first + "#- VERS 0 0 \\\n" + end);
    struct {
        std::string text;
        const wchar_t *message;
    } const refused[] = {
        {"", L"a.lsl  : can not open for reading\n"},
        {"#OTHER PART 887\n", L""},
        {"#=BINARY:2 PART 887\n", L""},
        {"#UGC:2 PART\n", L"a.lsl  : can not open for reading, bad magic number\n"},
        {first + "1 body\n", L"Error in header_file\n"},
        {first + "#- VERS 0 0", L"Error in header_file\n"},
        {first + std::string(100, '#') + "\n", L"Error in header_file\n"},
        {"#UGC:2 PART 887 " + std::string(2000, 'x'), L"Error in header_file\n"},
    };
    for (const auto &r : refused) {
        const read_header header = read_header_of(r.text);
        EXPECT_EQ(header.length, 0) << r.text;
        EXPECT_EQ(header.message, r.message) << r.text;
    }
    EXPECT_EQ(read_header_of("#UGC:1 PART -1 other.prt\n").target, L"other.prt");
    EXPECT_EQ(read_header_of("#UGC:1 PART -2 0\nother.prt\n").target, L"other.prt");
    EXPECT_EQ(read_header_of("#UGC:1 PART -2 0\nother.prt\n").length, -1);
}

namespace {

// The object of the tests, and what reading tells about it.
int unload(void *, int *major, int *minor, const wchar_t **identity, const wchar_t **revision, const wchar_t **release,
           const wchar_t **, int *id) {
    *major = 3;
    *minor = 7;
    *identity = L"host:wheel";
    *revision = L"rev, a";
    *release = L"r1";
    id[0] = id[1] = id[2] = 5;
    return 1;
}
std::wstring told;
int load(void *, int major, int minor, const wchar_t *identity, const wchar_t *revision, const wchar_t *release,
         int sub_class, const int *id) {
    wchar_t text[200];
    std::swprintf(text, std::size(text), L"%d.%d %ls %ls %ls %d %d", major, minor, identity, revision ? revision : L"-",
                  release ? release : L"-", sub_class, id ? id[2] : 0);
    told = text;
    return 1;
}
int sub_class_of_object(void *) {
    return find_sub_class("CAST");
}

} // namespace

TEST(ObjectHeaders, TellAboutTheirObject) {
    kov_rebind("unload_pmeta", unload);
    kov_rebind("alloc_and_load_pmeta", load);
    kov_rebind("pmeta_get_sub_class", sub_class_of_object);
    int object;
    object_header header = {.data_type_name = "PART/MOLD"}, read;
    EXPECT_EQ(parse_file_header_lines(make_file_header_lines(header, &object).c_str(), &read, &object), 10);
    EXPECT_STREQ(read.data_type_name, "PART/CAST");
    EXPECT_EQ(told, L"3.7 host:wheel rev, a r1 10 5");
    header.format = 1;
    EXPECT_EQ(parse_file_header_lines(make_file_header_lines(header, &object).c_str(), &read, &object), 7);
    EXPECT_EQ(told, L"3.7 host:wheel - - 10 0");
    parse_file_header_lines("#UGC PART 100 release!3 7 358 0 0 1 @wheel\n", &read, &object);
    EXPECT_EQ(told, L"3.7 wheel - - 0 0");

    EXPECT_EQ(type_of_metadata(&object), 3);
    EXPECT_EQ(type_of_metadata(nullptr), 1);
    EXPECT_EQ(type_of_metadata_db_id(L"wheel"), 2);
}
