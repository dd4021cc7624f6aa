// The catalogues in share/, as the programs find them.
#include "base/language.h"
#include "base/memory_blocks.h"
#include "base/system_info.h"
#include "base/text_codec.h"
#include "base/wide_strings.h"
#include "environment_setting.h"
#include "files/expect_in_child.h"
#include "files/messages/message_format.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"

namespace {

// What the browser shows.
const int browser_messages[] = {1,   2,   3,   4,   5,   6,   7,   8,   9,   10,  11,  101, 102, 103, 104,
                                105, 107, 108, 109, 110, 111, 112, 113, 114, 115, 116, 117, 118, 119, 120,
                                121, 122, 123, 124, 130, 131, 132, 133, 134, 135, 136, 140, 141, 142, 143,
                                150, 151, 152, 153, 154, 156, 157, 158, 159, 160, 161, 162, 163};

void start_browser_messages() {
    set_language(language_usascii);
    Initialize_Toolkit_File_Man("lumidex", nullptr);
    narrow_path *paths = Get_Msg_Sys_Paths();
    Initialize_Utility_Msg_sys(paths);
    relmem(&paths);
}

} // namespace

TEST(ShippedMessages, TheBrowserHasAllOfItsMessages) {
    const environment_setting installation("LUMIDEX_DIRECTORY", SOURCE_DIRECTORY "/share");
    expect_in_child([] {
        start_browser_messages();
        for (const int tag : browser_messages) {
            const wchar_t *text = ws_mstg_put(nullptr, tag, L"page1.img");
            ASSERT_NE(text, nullptr) << tag;
            EXPECT_FALSE(blankstr(text)) << tag;
            EXPECT_LT(std::wcslen(text), 256u) << tag; // message boxes show no more
        }
        EXPECT_STREQ(ws_mstg_put(nullptr, 5, L"100% as it is\\n"), L"100% as it is\\n");
        EXPECT_STREQ(ws_mstg_put(nullptr, 156, L"page1.img"), L"Page image page1.img");
        EXPECT_NE(std::wcsstr(ws_mstg_put(nullptr, 8), wstr_ret(get_internal_version())), nullptr);
    });
}
