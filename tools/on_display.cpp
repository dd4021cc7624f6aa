// Runs a command on a display of its own, for a look at its windows.
#include "support/screen.h"

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <optional>
#include <thread>
#include <unistd.h>

static constexpr char usage[] =
    R"(usage: on_display [-p PICTURE.png] [-t SECONDS] [-s WIDTHxHEIGHTxDEPTH] COMMAND [ARGUMENT...]
Runs the command on an X display of its own with a window manager, in LANG=C, until it ends or the seconds are over.
Then it saves what the display shows, when a picture is wanted, and ends everything that was started there.
The command can be a script that uses the windows:
    on_display -p menu.png sh -c 'build/dev/editor & sleep 1; xdotool keydown alt keydown f keyup f keyup alt; sleep 1'
)";

// The picture's name points into the arguments of main and isn't copied. Empty seconds mean no
// limit.
struct wishes {
    const char *picture = nullptr;
    std::optional<double> seconds;
    screen_size size;
    std::vector<std::string> command;
};

static wishes read_arguments(int count, char **arguments) {
    wishes wanted;
    bool is_clear = true;
    // The plus ends the options at the first word that isn't one, so in "on_display -t 2 ls -l"
    // the -l goes to ls.
    for (int option; (option = getopt(count, arguments, "+p:t:s:")) != -1;) {
        screen_size &size = wanted.size;
        if (option == 'p')
            wanted.picture = optarg;
        else if (option == 't')
            wanted.seconds = std::atof(optarg);
        else
            is_clear = option == 's' && std::sscanf(optarg, "%dx%dx%d", &size.width, &size.height, &size.depth) >= 2;
        if (!is_clear) break;
    }
    wanted.command.assign(arguments + optind, arguments + count);
    if (is_clear && !wanted.command.empty()) return wanted;
    std::fputs(usage, stderr);
    std::exit(2);
}

// Passes on what the program prints, until it ends or the seconds are over.
static void follow(program &shown, std::optional<double> seconds) {
    // How much of the output has been passed on. output() gives everything so far, so after 5
    // characters a text of 12 is printed from the sixth on.
    std::size_t printed = 0;
    const auto print_more = [&] {
        const std::string output = shown.output();
        std::fputs(output.c_str() + printed, stdout);
        std::fflush(stdout);
        printed = output.size();
    };
    const auto start = std::chrono::steady_clock::now();
    // The steady clock isn't disturbed when the system time is changed.
    while (!shown.has_ended() &&
           !(seconds && std::chrono::steady_clock::now() - start > std::chrono::duration<double>(*seconds))) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        print_more();
    }
    // Catches what was printed between the last look and the end.
    print_more();
}

int main(int count, char **arguments) try {
    const wishes wanted = read_arguments(count, arguments);
    screen display(wanted.size);
    // A reference to what the display has started, so it is used only while the display exists.
    program &shown = display.start(wanted.command);
    follow(shown, wanted.seconds);
    if (wanted.picture) display.picture().save(wanted.picture);
    // A command that has ended passes on its own result. One stopped by the time limit counts as
    // success, and waiting for it here could take forever.
    return shown.has_ended() ? shown.wait_for_end() : 0;
} catch (const std::exception &problem) {
    std::fprintf(stderr, "on_display: %s\n", problem.what());
    return 1;
}
