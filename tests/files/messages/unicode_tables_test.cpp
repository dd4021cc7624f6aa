/*
 * Converts Unicode values to wide characters with small mapping files written for the purpose,
 * then converts two of them back or again by single calls. The files lie in different places, and
 * one is absent, so the test covers the search, the message for a file that can't be opened and
 * the stop at a value without a character.
 */
#include "files/messages/unicode_tables.h"

#include "base/language.h"
#include "base/text_codec.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

// jis0201.txt lies in the current directory, jis0208.txt in the installation, and jis0212.txt nowhere.
static void write_mapping_files() {
    write_file("jis0201.txt", "# JIS X 0201, Unicode\n0x41 0x0041\n0xB1 0xFF71\n");
    std::filesystem::create_directories("installed/text/japanese/unicode");
    write_file("installed/text/japanese/unicode/jis0208.txt",
               "0x82A0 0x2422 0x3042\nno numbers\n0x82A2 0x2424 0x7FFFF\n");
}

TEST(UnicodeTables, CharactersComeFromTheMappingFiles) {
    const temporary_directory directory;
    const environment_setting installation("KOV_DIRECTORY", (directory / "installed").c_str());
    write_mapping_files();
    expect_in_child([] {
        set_language(language_japanese);
        const unsigned short codes[] = {0x41, 0, 0x3042, 0xFF71, 0xF000, 0x3044, 0x41};
        // Zeroed, so that the text read from index 2 ends behind the fifth character.
        wchar_t characters[7] = L"";
        int count = 0;
        EXPECT_EQ(printed_by([&] { count = unicode_to_wstr(7, codes, characters); }),
                  "jis0212.txt : can not open this file\n");
        EXPECT_EQ(count, 5); // the next one has no character
        EXPECT_EQ(characters[0], L'A');
        EXPECT_EQ(characters[1], L'\0');
        EXPECT_STREQ(str_ret(characters + 2), "\xA4\xA2\x8E\xB1\xEF\x81\x80"); // the last is user-defined
        EXPECT_EQ(unitowc(0x3042), characters[2]);
        EXPECT_EQ(wchar_usr_def_translate(characters[4]), 0xF000);
    });
}
