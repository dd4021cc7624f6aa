// Windows with texts look the same whether they were changed step by step or are drawn anew.
#include "graphics/screen/x11/started_toolkit.h"

#include "graphics/messages.h"
#include "graphics/text/documents/editor.h"
#include "graphics/text/messages/output.h"
#include "graphics/text/messages/window.h"
#include "graphics/tools.h"
#include "support/language_setting.h"

#include <cstring>
#include <random>

namespace {

constexpr screen_size large_server{1280, 1024, 24};

std::string look(const graph_window *window) {
    const window_info &info = *window->device;
    XImage *const image =
        XGetImage(info.display, info.window, 0, 0, info.width, info.height, AllPlanes, ZPixmap); // bars included
    // The length is given because pixels may hold zero bytes. It takes in any padding at the end
    // of the rows.
    const std::string pixels(image->data, static_cast<std::size_t>(image->bytes_per_line) * image->height);
    XDestroyImage(image);
    return pixels;
}

// Takes the window as it was changed, clears it behind the toolkit's back and has it drawn whole.
// The two pictures must be equal byte for byte.
void expect_same_anew(graph_window *window, int (*redraw)(graph_window *)) {
    const std::string changed = look(window);
    XClearWindow(window->device->display, window->device->window);
    redraw(window);
    // A failure leaves only this function, so a loop that calls it has to ask HasFailure itself.
    ASSERT_TRUE(look(window) == changed);
}

int redraw_messages(graph_window *) {
    display_message_and_help_window();
    return 1;
}
graph_window *message_window() {
    return drawing_window(get_message_window_ptr());
}

// Before each key that is typed, the window must look as drawn anew.
std::wstring keys;
graph_window *(*typed_in)();
int (*redraw_typed)(graph_window *);

int next_key(graph_window *, int *id, double *, int *picked, int *, int *, int *, const wchar_t **typed, menu_row *,
             resize_record **, input_event *) {
    // Outlives the call, because the caller gets a pointer to it. key[1] stays 0 and ends the
    // text.
    static wchar_t key[2];
    expect_same_anew(typed_in(), redraw_typed);
    *id = -1;
    *picked = 0;
    key[0] = keys.front();
    // The last key stays and is given again if more are asked for, so the typed text must not be
    // empty.
    if (keys.size() > 1) keys.erase(0, 1);
    *typed = key;
    return 0;
}

// Replaces the input of the windows that exist now, so it has to come before the call that asks
// for input.
void type(const std::wstring &typed, graph_window *(*window)(), int (*redraw)(graph_window *)) {
    keys = typed;
    typed_in = window;
    redraw_typed = redraw;
    for (graph_window *each = get_first_window(); each; each = each->next)
        each->functions.get_buttons_pointers = next_key;
}

} // namespace

TEST(RedrawnTexts, AreMessagesAndTheirHistory) {
    on_toolkit(large_server, [](started_toolkit &) {
        // The literals are split after \3 because an octal escape would take in a following digit:
        // \34 is one character.
        const wchar_t *texts[] = {L"", L"short", L"gjpqy",
                                  L"\3"
                                  L"4green\3"
                                  L"1 and \3"
                                  L"5gjpqy"};
        std::mt19937 random(5);
        for (int i = 0; i < 100 && !testing::Test::HasFailure(); ++i) {
            const wchar_t *const text = texts[random() % std::size(texts)];
            // 3 and 4 both go to default, so about two turns in five show a message alone.
            switch (random() % 5) {
            case 0:
                append_msg_input(text, prompt_length());
                erprompt();
                break;
            case 1:
                erprompt();
                break;
            case 2:
                append_msg_input(text, prompt_length());
                msg_putwstr(text, 0, 1);
                break;
            default:
                msg_putwstr(text, random() % 4 == 0, random() % 2);
            }
            expect_same_anew(message_window(), redraw_messages);
        }
    });
}

TEST(RedrawnTexts, AreAnswersWhileTheyAreTyped) {
    on_toolkit(large_server, [](started_toolkit &) {
        wchar_t text[40];
        // 0x114 is the left key and 0x115 the right one. Two lefts put the cursor behind g, q
        // comes and is deleted by 0x8, one right passes j, and x makes gjxp.
        type(L"gjp\x114\x114q\x8\x115x\r", message_window, redraw_messages);
        EXPECT_EQ(msg_get(msg_line, text, 40, "New directory name ? "), 0);
        EXPECT_STREQ(text, L"gjxp");
    });
}

TEST(RedrawnTexts, HaveRoomForHighAndWideLetters) {
    on_toolkit(large_server, [](started_toolkit &) {
        const language_setting unicode("C.UTF-8");
        wchar_t text[40];
        // One left goes before the last letter, three deletions take the other three, and q takes
        // their place.
        type(keys_of_text(L"\u0158\u0160\u65E5\u672C") + L"\x114\x8\x8\x8q\r", message_window, redraw_messages);
        EXPECT_EQ(msg_get(msg_line, text, 40, "New directory name ? "), 0);
        EXPECT_STREQ(text, L"q\u672C");
    });
}

TEST(RedrawnTexts, AreDocumentsWhileTheyAreEdited) {
    on_toolkit(large_server, [](started_toolkit &) {
        std::string lines;
        // The lines have from 5 to 77 letters: for i = 10 it is 5 + 70 = 75, for i = 11 it starts
        // over with 5 + 2 = 7.
        for (int i = 0; i < 30; ++i)
            lines += std::string(5 + 7 * i % 75, static_cast<char>('a' + i % 26)) + "\n";
        write_file("text.txt", lines);
        // Types, splits, deletes, pages, turns numbers and typing off, and searches.
        type(
            L"\x11agj\r\x113\x8\x11e\x13c\x11dq\x113\x11a\x113\x13b\x121pp\x8\x128\x113\x119",
            [] { return drawing_window(get_txt_tool_window()); },
            [](graph_window *window) { return txttool_refresh(kov_window_from_drawing_window(window)); });
        // Returns only when the typed keys have led out of the editor.
        EXPECT_EQ(koveditor(L"text.txt", L"text.txt"), 1);
    });
}
