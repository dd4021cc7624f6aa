// What is typed where texts are Unicode.
#include "graphics/screen/x11/started_toolkit.h"

#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "support/language_setting.h"

#include <X11/Intrinsic.h>
#include <X11/keysym.h>

namespace {

// Keys that this keyboard didn't have.
class added_keys {
public:
    // Puts one keysym on each keycode from first on. XSync waits until the server has the new
    // mapping, as this is another connection than the toolkit's.
    explicit added_keys(std::vector<KeySym> added) : display(XOpenDisplay(nullptr)), keysyms(std::move(added)) {
        XChangeKeyboardMapping(display, first, 1, keysyms.data(), static_cast<int>(keysyms.size()));
        XSync(display, False);
    }
    ~added_keys() { XCloseDisplay(display); }
    // A copy would close the same display twice.
    added_keys(const added_keys &) = delete;

    // The first key that the toolkit makes of these.
    int press(graph_window *window, std::initializer_list<KeySym> pressed) const {
        const window_info &info = *window->device;
        for (const KeySym keysym : pressed) {
            XEvent event = {};
            event.xkey.type = KeyPress;
            event.xkey.window = info.window;
            // The keycode is first plus the place in the list: in the first test XK_eacute is at
            // place 2 and so has keycode 202. Only keysyms given to the constructor may be
            // pressed.
            event.xkey.keycode = static_cast<unsigned>(first + (std::ranges::find(keysyms, keysym) - keysyms.begin()));
            XSendEvent(info.display, info.window, False, KeyPressMask, &event);
        }
        window_input input = {};
        // A call may return without a key, so this asks again. Presses that never make a key, such
        // as a dead accent alone, would keep it waiting.
        while (!input.keys || !*input.keys) {
            resize_record *resize;
            input_event event;
            window->functions.get_buttons_pointers(window, &input.window, input.point, &input.picked,
                                                   &input.inside_window, &input.button, &input.held, &input.keys,
                                                   &input.menu_item, &resize, &event);
        }
        return *input.keys;
    }

private:
    static constexpr int first = 200;
    Display *display;
    std::vector<KeySym> keysyms;
};

} // namespace

TEST(TypedLetters, AreToldFromKeysWithoutOne) {
    test_screen screen(true_color_server);
    run_on(screen, [] {
        const language_setting unicode("C.UTF-8");
        // 0x1003042 is X's way to name a Unicode letter: 0x1000000 plus U+3042.
        const added_keys keyboard({XK_eogonek, XK_F1, XK_eacute, XK_dead_acute, XK_e, XK_space, 0x1003042});
        const started_toolkit toolkit;
        const auto press = [&](std::initializer_list<KeySym> pressed) { return keyboard.press(toolkit.base, pressed); };
        EXPECT_EQ(press({XK_F1}), 281);
        // 0 says that the key types no letter.
        EXPECT_EQ(letter_of_key(281), 0);
        const int e_with_tail = press({XK_eogonek});
        // The letter's code U+0119 is 281, the very number of F1. So such a letter needs another
        // key number, and letter_of_key turns that back into the letter.
        EXPECT_NE(e_with_tail, 281);
        EXPECT_EQ(letter_of_key(e_with_tail), L'\u0119');
        EXPECT_EQ(letter_of_key(press({0x1003042})), L'\u3042');
        EXPECT_EQ(press({XK_eacute}), L'\u00E9');
        EXPECT_EQ(press({XK_dead_acute, XK_e}), L'\u00E9');
        EXPECT_EQ(press({XK_dead_acute, XK_space}), L'\'');
    });
}

// Such a framework composes letters itself.
TEST(TypedLetters, AreComposedOnceWhenAFrameworkHandsThemOn) {
    test_screen screen(true_color_server);
    run_on(screen, [] {
        // Static, because the functions bound below are plain pointers and can't capture.
        static Display *display;
        const language_setting unicode("C.UTF-8");
        const added_keys keyboard({XK_dead_acute, XK_e, XK_a});
        XtToolkitInitialize();
        int argc = 0;
        display = XtOpenDisplay(XtCreateApplicationContext(), nullptr, "demo", "Demo", nullptr, 0, &argc, nullptr);
        // The bindings are made before kov_tool_initialize, so that they are there when the
        // toolkit starts.
        const started_toolkit toolkit(graphics_types::x_windows, [] {
            bound::toolkit_get_display_func.bind(+[] { return display; });
            bound::toolkit_get_event_func.bind(+[](XEvent *event, int (*)(int), int, void *) {
                XNextEvent(display, event);
                return XtDispatchEvent(event), 1;
            });
        });
        EXPECT_EQ(keyboard.press(toolkit.base, {XK_dead_acute, XK_e}), L'\u00E9');
        // Nothing of the accent may be left for the next letter.
        EXPECT_EQ(keyboard.press(toolkit.base, {XK_a}), L'a');
    });
}
