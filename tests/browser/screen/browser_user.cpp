/*
 * Plays a user at a browser that runs on a display of its own. Looking and acting go separate
 * ways: questions about windows, fields and lists travel over a socket to the browser, which
 * answers with places or texts, while clicks and keys go through the display like those of a
 * person. An action thus mostly asks where its target is, waits until there is an answer, and
 * clicks into its middle. Pages are recognised from a picture of the display instead. Lasting
 * silence or a missing component ends in an exception, a wrong page or message in a failed
 * expectation.
 */
#include "browser/screen/browser_user.h"

#include "browser/screen/questions.h"
#include "support/source_path.h"

#include <algorithm>
#include <fcntl.h>
#include <sstream>
#include <stdexcept>
#include <sys/socket.h>
#include <thread>

using namespace std::chrono_literals;

std::string browser_program() {
    // The link leads to the running test program, so the browser is found beside it whatever the
    // current directory is.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "answering_lumidex";
}

// On a busy machine, the second click of a double click comes late.
constexpr std::chrono::milliseconds double_click_time = 800ms;

static environment browser_environment(int socket) {
    const std::string share = source_path("share"), here = std::filesystem::current_path();
    // Has to be written before the browser starts, as XENVIRONMENT names it. The time in it is the
    // one that click() waits for.
    write_file("x_resources", "*multiClickTime: " + std::to_string(double_click_time.count()) + "\n");
    return {{questions_variable, std::to_string(socket)},
            {"LUMIDEX_DIRECTORY", share},
            {"KOV_DOCS", here + "/docs"},
            {"KOV_DIRECTORY", here},
            {"XENVIRONMENT", here + "/x_resources"},
            {"HOME", here}};
}

browser_user::browser_user(const std::vector<std::string> &arguments, screen_size size)
    : browser_user(
          [&] {
              std::vector<std::string> command = arguments;
              // The program goes in front of its arguments, as its command line needs it.
              command.insert(command.begin(), browser_program());
              return run_command(command);
          },
          size) {}

browser_user::browser_user(const std::function<int()> &start_browser, screen_size size) : display(size) {
    int ends[2];
    // SOCK_SEQPACKET keeps messages apart, so one send is one question and one recv is one answer.
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends) != 0) throw std::runtime_error("There is no socket");
    questions = ends[0];
    // The browser must not inherit this end. Its own end stays open when the program is started,
    // and the environment tells it the number.
    fcntl(questions, F_SETFD, FD_CLOEXEC);
    browser = &display.start(start_browser, browser_environment(ends[1]));
    // With this copy left open, recv wouldn't notice the end of the browser and would wait until
    // its time is up.
    close(ends[1]);
}

browser_user::~browser_user() {
    close(questions);
}

// --- looking ---

std::string browser_user::ask(const std::string &question) {
    const timeval longest{patience.count(), 0};
    setsockopt(questions, SOL_SOCKET, SO_RCVTIMEO, &longest, sizeof longest);
    std::string answer(longest_answer, '\0');
    // MSG_NOSIGNAL turns writing to a browser that has ended into an error, where a signal would
    // end the test program.
    const bool is_sent = send(questions, question.data(), question.size(), MSG_NOSIGNAL) > 0;
    const ssize_t length = is_sent ? recv(questions, answer.data(), answer.size(), 0) : 0;
    if (length <= 0) throw std::runtime_error("The browser doesn't answer: " + question);
    // The last byte doesn't belong to the text. Thanks to it, an empty answer still has length 1
    // and differs from the 0 of a closed connection.
    answer.resize(length - 1);
    return answer;
}

place browser_user::find(const std::string &question) {
    std::string answer;
    // An empty answer means that the thing isn't there yet, so the question is repeated for up to
    // 10 seconds.
    if (!becomes_true([&] { return !(answer = ask(question)).empty(); }, 10s))
        throw std::runtime_error("There is no " + question);
    place found;
    std::istringstream(answer) >> found.x >> found.y >> found.width >> found.height;
    return found;
}

place browser_user::find(const std::string &window, const std::string &component) {
    return find("place " + window + " " + component);
}

place browser_user::find_window(const std::string &window, const std::string &component) {
    return find("window " + window + " " + component);
}

bool browser_user::sees(const std::string &window, const std::string &component) {
    // Asks once and doesn't wait, unlike find().
    return !ask("place " + window + " " + component).empty();
}

std::string browser_user::text(const std::string &window, const std::string &component) {
    return ask("text " + window + " " + component);
}

std::vector<std::string> browser_user::items(const std::string &window, const std::string &list) {
    // There is one item to a line, and an empty answer gives an empty list.
    std::istringstream answer(ask("items " + window + " " + list));
    std::vector<std::string> items;
    for (std::string item; std::getline(answer, item);)
        items.push_back(item);
    return items;
}

bool browser_user::is_active(const std::string &window, const std::string &component) {
    return ask("active " + window + " " + component) == "yes";
}

// --- mouse and keyboard ---

// The browser drops clicks that come while it works, so the second one waits until it has answered the first.
void browser_user::click(const place &target, int clicks, const std::string &list) {
    const std::string x = std::to_string(target.x + target.width / 2), y = std::to_string(target.y + target.height / 2);
    // Two clicks into one list may count as a double click even on different items, so they share
    // one entry in last_click. Elsewhere the spot decides.
    const std::string clicked = list.empty() ? x + "," + y : list;
    // Keeps this click from joining an earlier one as a double click. For a target that wasn't
    // clicked before, the stored time is zero, so there is no wait.
    std::this_thread::sleep_until(last_click[clicked] + double_click_time + 50ms);
    display.xdotool({"mousemove", x, y, "click", "1"});
    for (int further = 1; further < clicks; further++) {
        ask("active lumidex lumidex");
        display.xdotool({"click", "1"});
    }
    last_click[clicked] = std::chrono::steady_clock::now();
}

void browser_user::press(const std::string &window, const std::string &component) {
    click(find(window, component));
}

void browser_user::press_twice(const std::string &window, const std::string &component) {
    click(find(window, component), 2);
}

void browser_user::choose(const std::string &menu, const std::string &entry) {
    press("lumidex", menu);
    press(menu, entry);
}

void browser_user::fill(const std::string &window, const std::string &field, const std::string &text) {
    // The click gives the field the keyboard, without which the keys below would go elsewhere.
    press(window, field);
    display.press("ctrl+slash"); // selects what is there
    display.press("Delete");
    if (!text.empty()) display.type(text);
}

static std::string item_question(browser_user &user, const std::string &window, const std::string &list,
                                 const std::string &item) {
    std::vector<std::string> items;
    const auto is_listed = [&] {
        // Kept outside the lambda, so the position below is counted in the same answer in which
        // the item was found.
        items = user.items(window, list);
        return std::ranges::count(items, item) > 0;
    };
    if (!becomes_true(is_listed, 10s)) throw std::runtime_error(list + " of " + window + " has no " + item);
    // Positions count from 0, and of several equal items the first is taken.
    return "item " + window + " " + list + " " + std::to_string(std::ranges::find(items, item) - items.begin());
}

void browser_user::pick(const std::string &window, const std::string &list, const std::string &item) {
    click(find(item_question(*this, window, list, item)), 1, window + " " + list);
}

void browser_user::pick_twice(const std::string &window, const std::string &list, const std::string &item) {
    click(find(item_question(*this, window, list, item)), 2, window + " " + list);
}

// From the last time the dialog may still be there, behind other windows and with the volume of then. Only a user who
// waits until it is ready hits it.
void browser_user::open_volume(const std::string &title) {
    constexpr char dialog[] = "select_volumes_window";
    choose("lmxvwmnu", "select_btn");
    // The results of both waits are ignored: when the time is up, the next step is tried all the
    // same.
    becomes_true([&] { return text(dialog, "sel").empty(); });
    pick(dialog, "vols", title);
    becomes_true([&] { return text(dialog, "sel") == title; });
    press(dialog, "ok");
}

std::string browser_user::answer(const std::string &window, const std::string &button) {
    // text() doesn't wait, so find() has to make sure first that the message is there.
    find(window, "text");
    const std::string message = text(window, "text");
    press(window, button);
    return message;
}

void browser_user::expect_error(const std::string &part) {
    EXPECT_THAT(answer("stderror"), testing::HasSubstr(part));
}

// --- the document window ---

std::string browser_user::document_window() {
    constexpr int most_windows = 20;
    std::string found;
    const auto is_there = [&] {
        // Tries the numbers 1 to 19 and keeps the last that is seen, so the highest number wins
        // when several windows are open.
        for (int number = 1; number < most_windows; number++)
            if (const std::string name = "volume#" + std::to_string(number); sees(name, "g_window")) found = name;
        return !found.empty();
    };
    if (!becomes_true(is_there)) throw std::runtime_error("There is no document window");
    return found;
}

std::optional<shown_page> browser_user::page_at_row(int row) {
    const place canvas = find(document_window(), "g_window");
    // Looks at a single picture, without waiting for the page to be drawn.
    return page_at(display.picture(), canvas.x, canvas.y + row);
}

void browser_user::expect_page(const shown_page &page, int row) {
    const place canvas = find(document_window(), "g_window");
    std::optional<shown_page> shown;
    // shown keeps what the latest picture had, so a failure tells which page was there instead.
    becomes_true([&] { return (shown = page_at(display.picture(), canvas.x, canvas.y + row)) == page; }, 5s);
    EXPECT_EQ(shown, std::optional(page)) << "at row " << row;
}

void browser_user::click_page(int x, int y) {
    const place canvas = find(document_window(), "g_window");
    click({canvas.x + x, canvas.y + y});
}

void browser_user::drag_on_page(int x1, int y1, int x2, int y2) {
    const place canvas = find(document_window(), "g_window");
    const auto at = [&](int x, int y) {
        return std::vector{std::to_string(canvas.x + x), std::to_string(canvas.y + y)};
    };
    // The stop halfway makes the pointer move more than once while the button is down. From
    // 200,100 to 300,160 it is at 250,130, counted from the corner of the canvas.
    const auto from = at(x1, y1), middle = at((x1 + x2) / 2, (y1 + y2) / 2), to = at(x2, y2);
    display.xdotool({"mousemove", from[0], from[1], "mousedown", "1", "mousemove", middle[0], middle[1], "mousemove",
                     to[0], to[1], "mouseup", "1"});
}
