/*
 * Checks how X key symbols become the toolkit's key numbers, by x11_key_to_log_key without any
 * setup and by x_rebind_keysym only once x11_set_keysym_table has made the table.
 */
#include "graphics/screen/x11/started_display.h"

#include "base/language.h"
#include "graphics/backends/x11/server/keys.h"

#include <X11/keysym.h>

TEST(Keys, BecomeLogicalKeys) {
    // The function keys here become 280 plus their number: F1 gives 281 and F20 gives 300. F15 is
    // the exception and comes back unchanged.
    const struct {
        int key, logical;
    } cases[] = {
        {27, 296},      {XK_F16, 296},   {127, 127},     {XK_Left, 276}, {XK_Up, 274},  {XK_Right, 277},
        {XK_Down, 275}, {XK_Prior, 315}, {XK_Next, 316}, {XK_F1, 281},   {XK_F14, 294}, {XK_F15, XK_F15},
        {XK_F17, 297},  {XK_F20, 300},   {-1, 280},      {'a', 'a'},     {13, 13},
    };
    for (const auto &[key, logical] : cases)
        EXPECT_EQ(x11_key_to_log_key(key), logical) << key;
}

TEST(Keys, AreReboundByTheTable) {
    on_started_display(true_color_server, [](const started_display &) {
        EXPECT_EQ(x_rebind_keysym(XK_F1, 0, 0), 0) << "there is no table yet";
        x11_set_keysym_table();
        EXPECT_EQ(x_rebind_keysym(XK_F1, 0, 0), XK_F1);
        EXPECT_EQ(x_rebind_keysym(XK_R8, 0, 0), XK_Up);
        // The last argument decides whether the character counts: 'a' comes back with 1, but 0
        // with 0.
        EXPECT_EQ(x_rebind_keysym(XK_a, 'a', 1), 'a');
        EXPECT_EQ(x_rebind_keysym(XK_a, 'a', 0), 0);
        EXPECT_EQ(x_rebind_keysym(XK_F6, 0, 0), XK_F6);
        // The change of language is enough, x11_set_keysym_table isn't called again.
        set_language(language_japanese);
        EXPECT_EQ(x_rebind_keysym(XK_F6, 0, 0), 17);

        EXPECT_EQ(x_keypad_mask(), 0) << "this server types digits itself";
        EXPECT_EQ(x_rebind_keysym_numlock(7, 101), '0');
        EXPECT_EQ(x_rebind_keysym_numlock(7, 102), 7);
        EXPECT_STREQ(x11_log_key_name(281), "F1");
        EXPECT_EQ(x11_log_key_name(285), nullptr);
    });
}
