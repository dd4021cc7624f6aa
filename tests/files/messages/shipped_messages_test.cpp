// The catalogues in share/, as the programs find them.
#include "base/language.h"
#include "base/system_info.h"
#include "base/text_codec.h"
#include "base/wide_strings.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "files/messages/message_paths.h"
#include "files/messages/numbered_format.h"
#include "files/search/installation.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "support/source_path.h"

#include <fstream>
#include <vector>

namespace {

// What the browser shows.
const int browser_messages[] = {1,   2,   3,   4,   5,   6,   7,   8,   9,   10,  11,  101, 102, 103, 104,
                                105, 107, 108, 109, 110, 111, 112, 113, 114, 115, 116, 117, 118, 119, 120,
                                121, 122, 123, 124, 130, 131, 132, 133, 134, 135, 136, 140, 141, 142, 143,
                                150, 151, 152, 153, 154, 156, 157, 158, 159, 160, 161, 162, 163};

// Expects LUMIDEX_DIRECTORY to be set already. Both tests call it in a child process, so the
// language and the messages it sets up don't reach other tests.
void start_messages() {
    set_language(language_usascii);
    Initialize_Toolkit_File_Man("lumidex", nullptr);
    Initialize_Utility_Msg_sys();
}

// Formats a message with arguments as its placeholders want them.
bool can_be_formatted(const wchar_t *text) {
    // A placeholder names its argument by one digit, so ten cover them all. They start as texts;
    // %1d then makes argument 1 the integer 7, and %2f makes argument 2 the number 7.5.
    std::vector<format_arg> arguments(10, format_arg("text"));
    for (const wchar_t *place = text; (place = std::wcschr(place, L'%')); place++) {
        // At the end of the text, place[1] is the closing null, which lies below the digits. So
        // place[2] is read only behind a digit and stays within the text.
        if (place[1] < L'0' || place[1] > L'9') continue;
        if (place[2] == L'd') arguments[place[1] - L'0'] = 7;
        if (std::wcschr(L"efg", place[2])) arguments[place[1] - L'0'] = 7.5;
    }
    wchar_t result[256];
    return msg_fmt_(result, 256, text, format_args(arguments.data(), 10)) == 0 && !blankstr(result);
}

} // namespace

TEST(ShippedMessages, TheBrowserHasAllOfItsMessages) {
    // Set before the child starts, which inherits it.
    const environment_setting installation("LUMIDEX_DIRECTORY", source_path("share").c_str());
    expect_in_child([] {
        start_messages();
        for (const int tag : browser_messages) {
            const wchar_t *text = ws_mstg_put(nullptr, tag, L"page1.img");
            ASSERT_NE(text, nullptr) << tag;
            EXPECT_FALSE(blankstr(text)) << tag;
            EXPECT_LT(std::wcslen(text), 256u) << tag; // message boxes show no more
        }
        // Percent signs and backslashes in an argument must arrive as they are, not be read as
        // placeholders or escapes.
        EXPECT_STREQ(ws_mstg_put(nullptr, 5, L"100% as it is\\n"), L"100% as it is\\n");
        EXPECT_STREQ(ws_mstg_put(nullptr, 156, L"page1.img"), L"Page image page1.img");
        EXPECT_NE(std::wcsstr(ws_mstg_put(nullptr, 8), wstr_ret(get_internal_version())), nullptr);
    });
}

TEST(ShippedMessages, TheToolkitFindsItsMessages) {
    const environment_setting installation("LUMIDEX_DIRECTORY", source_path("share").c_str());
    expect_in_child([] {
        start_messages();
        msg_init(L"msgtxt.ndx");
        std::ifstream file(source_path("share/text/usascii/toolkit.txt"));
        int count = 0;
        // Keys and texts alternate line by line. Empty lines and comments are skipped only where a
        // key is due, so a text may itself be empty or begin with #.
        for (std::string key, text; std::getline(file, key);) {
            if (key.empty() || key[0] == '#') continue;
            std::getline(file, text);
            const wchar_t *found = msg_find_ws(wstr_ret(key.c_str()), 0);
            ASSERT_NE(found, nullptr) << key;
            EXPECT_STREQ(str_ret(found), text.c_str()); // else the key is there twice
            EXPECT_TRUE(can_be_formatted(found)) << key;
            count++;
        }
        // If the file didn't open, the loop would end at once and check nothing; the count makes
        // that fail.
        EXPECT_GT(count, 100);
        wchar_t text[80];
        // The format is itself the key. Its entry is worded differently, with "the trail file is"
        // and a full stop, so a match shows that the catalogue was used and not the key.
        EXPECT_STREQ(smsg_put(text, "Error: trail file out of sequence at line %d", &count),
                     (L"Error: the trail file is out of sequence at line " + std::to_wstring(count) + L".").c_str());
    });
}
