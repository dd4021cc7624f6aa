// A person in front of the browser: finds the parts of its windows by their names in the resource files, wherever they
// stand, and uses them with mouse and keyboard.
//
//     library books;
//     browser_user user;
//     user.choose("lmxvwmnu", "select_btn");
//     user.pick_twice("select_volumes_window", "vols", "User Guide");
//     user.expect_page({0, 0});
#pragma once
#include "browser/screen/library.h"
#include "support/test_screen.h"

#include <gmock/gmock.h>

std::string browser_program();

struct place {
    int x = 0, y = 0, width = 0, height = 0;
};

class browser_user {
public:
    explicit browser_user(const std::vector<std::string> &arguments = {}, screen_size size = {});

    // A process that starts it in its own way, from browser_program().
    explicit browser_user(const std::function<int()> &start_browser, screen_size size = {});
    ~browser_user();

    // What shows, waiting until it does. Throws std::runtime_error when it doesn't.
    place find(const std::string &window, const std::string &component);
    place find_window(const std::string &window, const std::string &component); // with its frame
    bool sees(const std::string &window, const std::string &component);
    std::string text(const std::string &window, const std::string &component);
    std::vector<std::string> items(const std::string &window, const std::string &list);
    bool is_active(const std::string &window, const std::string &component);

    void press(const std::string &window, const std::string &component);
    void press_twice(const std::string &window, const std::string &component);
    void choose(const std::string &menu, const std::string &entry);
    void fill(const std::string &window, const std::string &field, const std::string &text);
    void pick(const std::string &window, const std::string &list, const std::string &item);
    void pick_twice(const std::string &window, const std::string &list, const std::string &item);

    void open_volume(const std::string &title);

    // The message that shows, which is answered with the button.
    std::string answer(const std::string &window, const std::string &button = "ok");
    void expect_error(const std::string &part);

    // The document window.
    std::string document_window();
    void press_document(const std::string &button) { press(document_window(), button); }
    std::optional<shown_page> page_at_row(int row); // of the canvas
    void expect_page(const shown_page &page, int row = 10);
    void click_page(int x, int y); // on the canvas
    void drag_on_page(int x1, int y1, int x2, int y2);

    test_screen display;

private:
    std::string ask(const std::string &question);
    place find(const std::string &question);
    // Two clicks in a list make a double click wherever they go, so the list is named.
    void click(const place &target, int clicks = 1, const std::string &list = "");

    int questions = -1;
    std::map<std::string, std::chrono::steady_clock::time_point> last_click; // at a place, or in a list

public:
    program *browser = nullptr;
};
