// The browser is a shell script that keeps what it gets.
#include "files/channel/help_link.h"

#include "base/system_info.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <csignal>

namespace {

// Both variables are needed before the browser counts as usable. The path is made absolute so that
// it holds wherever the browser is started from.
void install_browser(const char *name, const std::string &script) {
    write_file(name, "#!/bin/sh\n" + script);
    std::filesystem::permissions(name, std::filesystem::perms::owner_all);
    setenv("LUMIDEX", std::filesystem::absolute(name).c_str(), 1);
    setenv("KOV_DOCS", "docs", 1);
}

// Its process is in "browser", its arguments in "arguments", and the packets in "packets".
void install_server() {
    // The script finds its pipe through a variable named after its own process number in eight hex
    // digits: process 4660 looks for KovP_00001234. Of a value such as 5_6 it keeps the part
    // before the underscore, reads that as hex and opens /dev/fd/5. Since exec keeps the process
    // number, the one in "browser" is that of the running cat.
    install_browser("server", "echo $$ >browser; echo \"$@\" >arguments\n"
                              "eval ends=\\$KovP_$(printf %08x $$)\n"
                              "exec cat </dev/fd/$((0x${ends%_*})) >>packets\n");
}

void expect_file(const char *name, const std::string &text) {
    // The script works at its own pace, so the file is polled for up to about ten seconds. The
    // check after the loop then reports any difference.
    for (int tries = 0; tries < 1000 && read_file(name) != text; tries++)
        usleep(10'000);
    EXPECT_EQ(read_file(name), text);
}

// Four bytes of length, lowest first, then the text and its terminator, which is counted: "one"
// gives 4, 0, 0, 0, the three letters and a zero. Only the lowest byte is filled in, so the text
// may have at most 254 characters.
std::string packet(const std::string &text) {
    return std::string(1, static_cast<char>(text.size() + 1)) + std::string(3, '\0') + text + '\0';
}

} // namespace

TEST(HelpLink, AHelpKeyReachesTheBrowserAsAReference) {
    const temporary_directory here;
    expect_in_child([] {
        install_server();
        EXPECT_EQ(kov_set_help_application_name("app1"), 1);
        // The name can be set once only. The packet below still carries app1.
        EXPECT_EQ(kov_set_help_application_name("app2"), 0);
        EXPECT_EQ(display_lumidex_help(L"x@y&menu1@pick1"), 1);
        // The part after the ampersand comes first in the reference, and the part before it last.
        const std::string first = packet("!app1!menu1@pick1!x@y!");
        expect_file("packets", first);
        expect_file("arguments", "-start_mode help\n");
        EXPECT_EQ(send_lumidex_reference("!app1!search!"), 1);
        expect_file("packets", first + packet("!app1!search!"));
    });
}

TEST(HelpLink, ABrowserThatWasClosedIsStartedAgain) {
    const temporary_directory here;
    expect_in_child([] {
        install_server();
        EXPECT_EQ(can_use_lumidex(), 1);
        EXPECT_EQ(send_lumidex_reference("one"), 1);
        expect_file("packets", packet("one"));
        const int browser = std::stoi(read_file("browser"));
        kill(browser, SIGKILL);
        siginfo_t ended;
        // Waits until the process has really ended, but WNOWAIT leaves its status uncollected, so
        // the code under test can still find out about the death by itself.
        waitid(P_PID, browser, &ended, WEXITED | WNOWAIT);
        EXPECT_EQ(send_lumidex_reference("two"), 1);
        // The script appends to "packets", so the text sent to the first browser is still there.
        expect_file("packets", packet("one") + packet("two"));
        EXPECT_NE(std::stoi(read_file("browser")), browser);
    });
}

TEST(HelpLink, KeysWithoutAMainPartAreRefused) {
    const temporary_directory here;
    expect_in_child([] {
        install_server();
        EXPECT_EQ(display_lumidex_help(nullptr), 0);
        // In turn: an empty key, one without an ampersand, one with nothing before it, one whose
        // second part lacks its @ half, and one that is too long.
        for (const std::wstring &key : {std::wstring(), std::wstring(L"a@b"), std::wstring(L"&m@p"),
                                        std::wstring(L"a@b&m"), L"a@b&m@" + std::wstring(300, L'p')})
            EXPECT_EQ(display_lumidex_help(key.c_str()), 0) << key;
        EXPECT_FALSE(std::filesystem::exists("arguments")) << "the browser was started";
    });
}

TEST(HelpLink, TheBrowserIsLookedForOnceAfterEachConfiguration) {
    const temporary_directory here;
    expect_in_child([] {
        install_server();
        unsetenv("KOV_DOCS");
        EXPECT_EQ(can_use_lumidex(), 0);
        EXPECT_EQ(send_lumidex_reference("one"), 0);
        setenv("KOV_DOCS", "docs", 1);
        // The earlier answer is kept, so restoring the variable isn't enough. Only a new
        // configuration makes it look again, and 0 keeps the browser off.
        EXPECT_EQ(can_use_lumidex(), 0);
        EXPECT_EQ(set_lumidex_config(0), 0);
        EXPECT_EQ(can_use_lumidex(), 0);
        set_lumidex_config(1);
        EXPECT_EQ(can_use_lumidex(), 1);
    });
}

TEST(HelpLink, TheBrowserCanBeStartedAhead) {
    const temporary_directory here;
    expect_in_child([] {
        install_server();
        EXPECT_EQ(set_lumidex_daemon(1), -1);
        // The call returns the previous setting: -1 at first, and now the 1 set just before.
        EXPECT_EQ(set_lumidex_daemon(0), 1);
        EXPECT_EQ(spawn_lumidex_process(), 1);
        expect_file("arguments", "-start_mode help\n");
        set_input_mode(1);
        EXPECT_EQ(spawn_lumidex_process(), 0);
        EXPECT_EQ(get_lumidex_daemon(), 0);
    });
}

TEST(HelpLink, TextIsShownFromAFile) {
    const temporary_directory here;
    expect_in_child([] {
        // The quote, the semicolon and the spaces in this name would break an unquoted shell
        // command. The script moves its sixth argument, the text file, out of the way to be looked
        // at.
        install_browser("it's; a browser", "echo \"$1 $2 $3 $4 $5\" >arguments; mv \"$6\" shown\n");
        kov_set_help_application_name("app 1");
        wchar_t lines[3][lumidex_line_length] = {L"first", L"", L"third"};
        // The line fills its array completely, so reading it has to stop at the array's length and
        // not look for a zero.
        std::fill_n(lines[1], lumidex_line_length, L'x'); // no room for a terminator
        EXPECT_NE(display_lumidex_text(lines, 3), 0);
        // Read without polling, so the browser must have finished by the time the call returns.
        // The space in "app 1" stays within one argument; split in two, it would make "-text" the
        // sixth and the move would fail.
        EXPECT_EQ(read_file("shown"), "first\n" + std::string(lumidex_line_length, 'x') + "\nthird\n");
        EXPECT_EQ(read_file("arguments"), "-app app 1 -start_mode tmptext -text\n");
    });
}
