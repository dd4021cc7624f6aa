/*
 * Shows arrays and files in information windows, sends them keys through the event dispatcher, and
 * checks the first visible line and whether the window still exists. newest() finds the window
 * that was opened last, so a test must keep its id before a key that closes it. The destructor
 * returns to interactive input and closes all six document ids, which leaves nothing open for the
 * next test.
 */
#include "base/system_info.h"
#include "graphics/text/documents/information.h"
#include "graphics/toolkit_windows.h"
#include "support/temporary_directory.h"

class InformationWindows : public ToolkitWindows {
protected:
    InformationWindows() { use_device(); }
    ~InformationWindows() override {
        set_input_mode(input_modes::interactive);
        for (int document = 0; document < 6; document++)
            txttool_close(document);
    }

    static int show(int count) {
        std::vector<text_line> lines(count);
        return kov_typearr(lines.data(), count);
    }
    temporary_directory directory;

    static text_window *newest() { return find_text_window(get_txt_tool_window()); }
    static int first_line() { return txttool_get_first_screen_line(newest()->document); }
};

TEST_F(InformationWindows, PageByKeysUntilTheEnd) {
    ASSERT_EQ(show(30), 1);
    const struct {
        int key, first_line;
    } steps[] = {{'b', 0}, {13, 1}, {' ', 25}, {'b', 1}, {'b', 0}, {'x', 0}, {' ', 24}, {13, 25}};
    for (const auto &[key, line] : steps) {
        const wchar_t keys[] = {key, 0};
        EXPECT_EQ(txttool_dispatch_event(newest()->window->drawing->id, keys), 1);
        EXPECT_EQ(first_line(), line) << key;
    }
    const int window = newest()->window->drawing->id;
    // From 25 the next page would begin at 49, behind the last of 30 lines, so space closes the
    // window. Its id then takes no more keys.
    EXPECT_EQ(txttool_dispatch_event(window, L" "), 1);
    EXPECT_FALSE(is_window_id_valid(window));
    EXPECT_EQ(txttool_dispatch_event(window, L" "), 0);
}

TEST_F(InformationWindows, CloseWithTheKeyThatTheirPromptNames) {
    std::vector<text_line> lines(30);
    ASSERT_EQ(kov_typearray(lines.data(), 30, {.prompt = L"e: exit", .quit_key = 'e'}), 1);
    const int window = newest()->window->drawing->id;
    EXPECT_EQ(txttool_dispatch_event(window, L"e"), 1);
    EXPECT_FALSE(is_window_id_valid(window));
}

TEST_F(InformationWindows, FourMayStayOpen) {
    const kov_window *const current = get_current_window_ptr();
    for (int i = 0; i < 4; i++)
        EXPECT_EQ(show(3), 1);
    EXPECT_EQ(get_current_window_ptr(), current);
    // The fifth is refused with 0 while four are open.
    EXPECT_EQ(show(3), 0);
    window_ref *const last = newest()->window;

    // One that waits doesn't count, neither while it is open nor when it closes.
    set_input_mode(input_modes::trail);
    write_file("a.txt", "a\n");
    EXPECT_EQ(typefile_blocking(L"a.txt"), 1);
    set_input_mode(input_modes::interactive);
    // Still refused: the waiting window has come and gone without freeing one of the four places.
    EXPECT_EQ(show(3), 0);

    // The button of the frame closes it as "q" does.
    wchar_t keys[2];
    EXPECT_EQ(delete_application_window(last, keys), 0);
    // Succeeds only because closing by the frame gave a place back.
    EXPECT_EQ(show(3), 1);
}

TEST_F(InformationWindows, CloseWhenAnErrorEndsTheWait) {
    write_file("a.txt", "a\n");
    // The exception starts where input is read, so it passes through typefile_blocking while its
    // window is open.
    get_current_window_address()->functions.get_buttons_pointers =
        [](graph_window *, int *, double *, int *, int *, int *, int *, const wchar_t **, menu_row *, resize_record **,
           input_event *) -> int { throw 1; };
    EXPECT_THROW(typefile_blocking(L"a.txt"), int);
    // A count of -1 means that no document has this id, so the exception left none of the six
    // open.
    for (int document = 0; document < 6; document++)
        EXPECT_EQ(txttool_get_num_of_lines(document), -1);
}

TEST_F(InformationWindows, LeaveNothingWhenOthersDeleteThem) {
    // Twenty rounds go beyond both the four windows and the six documents, so a place that wasn't
    // given back would soon make show() fail.
    for (int i = 0; i < 20; i++) {
        ASSERT_EQ(show(3), 1);
        kov_rid_edit_window(newest()->window);
    }
}
