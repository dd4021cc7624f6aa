// The browser as the help window of a modeller, which a process of its own plays here.
#include "browser/screen/browser_user.h"
#include "files/channel/partner_process.h"
#include "files/system/spawn.h"

#include <array>
#include <thread>
#include <unistd.h>

using testing::ElementsAre;
using testing::HasSubstr;
using namespace std::chrono_literals;

namespace {

class modeller {
public:
    modeller() { open_pipe(requests); }
    ~modeller() {
        for (const int end : requests)
            close(end);
    }

    void send(const std::string &request) {
        EXPECT_EQ(write(requests[1], request.data(), request.size()), static_cast<ssize_t>(request.size()));
    }
    void die() { send("."); }

    // In its own process.
    int run() {
        const std::string program = browser_program();
        const std::array arguments{program.c_str(), "-run_mode", "1", "-start_mode", "help"};
        kov_process *browser;
        if (kov_process_spawn(&browser, arguments.size(), arguments.data()) != kov_process_ok) return 1;
        std::array<char, 256> request;
        for (ssize_t length; (length = read(requests[0], request.data(), request.size())) > 0 && request[0] != '.';)
            kov_process_put(browser, request.data(), static_cast<int>(length), nullptr);
        return 0;
    }

private:
    int requests[2];
};

void make_bookmark(browser_user &user) {
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.press("bookmarks_window", "apply");
    user.fill("new_bookmark_window", "bookm_name", "mine");
    user.press("new_bookmark_window", "ok");
}

void save_bookmarks_when_asked(browser_user &user) {
    EXPECT_THAT(user.answer("bookmark_error"), HasSubstr("bookmarks have changed"));
    user.fill("save_bookmarks_window", "file_name", "mine");
    user.press("save_bookmarks_window", "ok");
    EXPECT_TRUE(becomes_true([] { return std::filesystem::exists("mine.bmk"); }));
}

} // namespace

TEST(Requests, OpenThePageOfAButton) {
    library books{{}, {.product = "other_v", .file = "second", .title = "Second Guide"}};
    modeller parent;
    browser_user user([&] { return parent.run(); });
    EXPECT_FALSE(user.sees("lumidex", "lmxvwmnu")) << "the window shows at the first request";

    parent.send("!nothing!file@open!!");
    user.find("lumidex", "lmxvwmnu");
    parent.send("!kov!file@nowhere!FILE@SAVE!");
    user.expect_page({0, 2});
    user.find("select_volumes_window", "vols"); // the request is done; until then, others are dropped
    parent.send("!other!file@open!x@y!");
    user.expect_page({1, 1});
    user.find("select_volumes_window", "vols");
    parent.send("!kov!no@page!x@y!");
    EXPECT_TRUE(becomes_true([&] { return user.browser->output().find("No match found") != std::string::npos; }));
    user.find("select_volumes_window", "vols");
    EXPECT_THAT(user.items("select_volumes_window", "vols"), ElementsAre("Second Guide")) << "the product stays";
    parent.send("!kov!search!");
    user.find("search_window", "pattern");
}

TEST(Requests, OpenTheRightPageAfterTheDocumentationWasMadeAnew) {
    library books;
    modeller parent;
    browser_user user([&] { return parent.run(); });
    parent.send("!kov!file@open!!");
    user.expect_page({0, 1});
    user.find("select_volumes_window", "vols");

    books.add({.pages = 9});
    books.add({.file = "valves", .title = "Valves"});
    write_file("docs/VOLUMES/kov_v/usascii/guide.ref", "#Lumidex 1 0\nfile@open!User Guide!1-7\n");
    parent.send("!kov!file@open!!");
    user.expect_page({1, 7});
    user.find("select_volumes_window", "vols");
    EXPECT_TRUE(becomes_true([&] { return user.items("select_volumes_window", "vols").size() == 2; }));

    // The same where a person uses the window: first the page shows as it is now.
    books.add({.pages = 8});
    user.pick_twice("select_volumes_window", "vols", "User Guide");
    user.expect_page({3, 7});
    books.add({.pages = 8});
    user.press_document("contents");
    user.expect_page({4, 0});
    books.add({.pages = 8});
    user.click_page(line_left + 5, line_top(2) + 5);
    user.expect_page({5, 0});

    // A request that finds nothing has looked for the volumes, too, and leaves an old list on the screen.
    books.add({.title = "New Guide"});
    parent.send("!kov!no@page!!");
    EXPECT_TRUE(becomes_true([&] { return user.browser->output().find("No match found") != std::string::npos; }));
    user.pick_twice("select_volumes_window", "vols", "User Guide");
    user.expect_error("no such volume");
    EXPECT_THAT(user.items("select_volumes_window", "vols"), ElementsAre("New Guide", "Valves"));
}

TEST(Requests, TheSearchWindowStandsInFrontAndTakesWhatIsTyped) {
    library books;
    modeller parent;
    browser_user user([&] { return parent.run(); }, {1024, 768});
    parent.send("!kov!file@open!!");
    user.expect_page({0, 1}); // its window stands above the main window
    user.find("select_volumes_window", "vols");
    for (const char *text : {"first", "second"}) {
        parent.send("!kov!search!");
        user.find("search_window", "pattern");
        user.display.type(text);
        EXPECT_TRUE(becomes_true([&] { return user.text("search_window", "pattern") == text; }, 5s))
            << user.text("search_window", "pattern");
        const place field = user.find("search_window", "pattern");
        const auto colour_at = [&](int x) {
            return user.display.picture().at(field.x + x, field.y + field.height / 2);
        };
        EXPECT_EQ(colour_at(field.width - 10), colour_at(field.width / 3));
        user.choose("lmxflmnu", "exit_btn");
        becomes_true([&] { return !user.sees("lumidex", "lmxvwmnu"); });
    }
}

TEST(Requests, AModellerThatDiesTakesNoBookmarksAlong) {
    library books;
    modeller parent;
    browser_user user([&] { return parent.run(); });
    parent.send("!kov!file@open!!");
    user.expect_page({0, 1});
    user.choose("lmxflmnu", "exit_btn");
    EXPECT_TRUE(becomes_true([&] { return !user.sees("lumidex", "lmxvwmnu"); })) << "it only hides";
    EXPECT_FALSE(user.sees("volume#1", "g_window"));
    parent.send("!kov!file@save!!");
    user.expect_page({0, 2});
    make_bookmark(user);
    parent.die();
    save_bookmarks_when_asked(user);
    user.choose("lmxflmnu", "exit_btn");
    EXPECT_THROW(user.text("lumidex", "lumidex"), std::runtime_error);
}

TEST(Requests, ComeAfterBookmarksWereNotSavedAndMayEndWhileTheBrowserAsksAboutThem) {
    library books;
    modeller parent;
    browser_user user([&] { return parent.run(); });
    parent.send("!kov!file@open!!");
    user.expect_page({0, 1});
    make_bookmark(user);
    user.choose("lmxflmnu", "exit_btn");
    user.press("bookmark_error", "apply"); // don't save
    EXPECT_TRUE(becomes_true([&] { return !user.sees("lumidex", "lmxvwmnu"); }));
    parent.send("!kov!file@save!!");
    user.expect_page({0, 2});
    make_bookmark(user);
    user.choose("lmxflmnu", "exit_btn");
    user.find("bookmark_error", "ok");
    parent.die();
    std::this_thread::sleep_for(1500ms); // the browser looks for its modeller once a second
    save_bookmarks_when_asked(user);
}

TEST(Requests, PagesComeToTheFrontOfAMainWindowThatWasUsedLast) {
    library books;
    modeller parent;
    browser_user user([&] { return parent.run(); }, {1024, 768});
    parent.send("!kov!file@open!!");
    user.expect_page({0, 1});
    const auto click_title = [&](int from_right) {
        const place window = user.find_window("lumidex", "lumidex");
        user.display.xdotool({"mousemove", std::to_string(window.x + window.width - from_right),
                              std::to_string(window.y + 15), "click", "1"});
    };
    const struct {
        const char *name;
        std::function<void()> hide;
        const char *request;
        int page;
    } ways[] = {{"minimise", [&] { click_title(32); }, "!kov!file@save!!", 2},
                {"exit", [&] { user.choose("lmxflmnu", "exit_btn"); }, "!kov!file@open!!", 1}};
    constexpr auto until_raised = 1s; // the window manager raises a window some time after it got the focus
    for (const auto &[name, hide, request, page] : ways) {
        SCOPED_TRACE(name);
        user.find("select_volumes_window", "vols");
        click_title(250);
        std::this_thread::sleep_for(until_raised);
        hide();
        EXPECT_TRUE(becomes_true([&] { return !user.sees("lumidex", "lmxvwmnu"); }));
        parent.send(request);
        user.expect_page({0, page});
        std::this_thread::sleep_for(until_raised);
        user.expect_page({0, page});
    }
}

TEST(Requests, WithoutAnAnswerBringTheMainWindowToTheFrontWhichSaysSo) {
    library books;
    modeller parent;
    browser_user user([&] { return parent.run(); }, {1024, 768});
    const struct {
        const char *request, *subject;
    } cases[] = {{"!kov!no@page!x@y!", "no@page"}, {"!nothing!file@open!!", "nothing"}, {"!kov!tour!", "tour"}};
    constexpr auto until_raised = 1s;
    const auto is_covered = [&user] { return user.page_at_row(10) != shown_page{0, 1}; };
    for (const auto &[request, subject] : cases) {
        parent.send("!kov!file@open!!");
        user.expect_page({0, 1}); // above the main window
        user.find("select_volumes_window", "vols");
        for (const char *const state : {"shows", "is hidden"}) {
            SCOPED_TRACE(std::string(request) + " while the browser " + state);
            parent.send(request);
            EXPECT_TRUE(becomes_true(is_covered, 5s));
            std::this_thread::sleep_for(until_raised);
            EXPECT_TRUE(is_covered());
            EXPECT_THAT(user.items("lumidex", "lumidex").back(), HasSubstr(subject));
            user.choose("lmxflmnu", "exit_btn");
            EXPECT_TRUE(becomes_true([&] { return !user.sees("lumidex", "lmxvwmnu"); }));
        }
    }
}
