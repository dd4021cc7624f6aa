// Reading: volumes, pages, contents and index, as a person does it.
#include "browser/screen/browser_user.h"

TEST(Reading, OpensAVolumeAndTurnsItsPages) {
    library books;
    browser_user user;
    user.choose("lmxvwmnu", "select_btn");
    user.pick_twice("select_volumes_window", "vols", "User Guide");
    user.expect_page({0, 0});
    user.display.keep_picture("open");
    user.press_document("next");
    user.expect_page({0, 1});
}
