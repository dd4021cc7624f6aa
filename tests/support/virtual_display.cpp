#include "support/virtual_display.h"

#include "files/system/spawn.h"

#include <fcntl.h>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

// Runs the server until this process is told to hang up, which the death of its parent does too. The server ends
// orderly, so that it leaves no lock behind, and then everybody else in the process group, with this process.
static int guard_server(const std::vector<std::string> &server_command, int number_pipe) {
    sigset_t hang_up;
    sigemptyset(&hang_up);
    sigaddset(&hang_up, SIGHUP);
    sigprocmask(SIG_BLOCK, &hang_up, nullptr);
    prctl(PR_SET_PDEATHSIG, SIGHUP);

    const pid_t server = spawn([&] {
        fcntl(number_pipe, F_SETFD, 0);
        return run_command(server_command);
    });
    close(number_pipe);
    int signal;
    sigwait(&hang_up, &signal);
    kill(server, SIGTERM);
    waitpid(server, nullptr, 0);
    return kill(0, SIGKILL);
}

static std::string read_line(int pipe) {
    std::string line;
    for (char c; read(pipe, &c, 1) == 1 && c != '\n';)
        line += c;
    return line;
}

virtual_display::virtual_display(screen_size size) {
    char directory[] = "/tmp/display.XXXXXX";
    int number[2];
    if (!mkdtemp(directory) || !open_pipe(number)) throw std::runtime_error("There is no room for a display");
    const std::string screen =
        std::to_string(size.width) + "x" + std::to_string(size.height) + "x" + std::to_string(size.depth);
    const std::vector<std::string> server = {
        "Xvfb", "-displayfd", std::to_string(number[1]), "-screen", "0", screen, "-fbdir", directory, "-noreset"};
    guard = std::make_unique<program>(
        "Xvfb",
        [&] {
            close(number[0]);
            return guard_server(server, number[1]);
        },
        program_options{.end_signal = SIGHUP});
    close(number[1]);
    display_name = ":" + read_line(number[0]);
    close(number[0]);
    // The server draws into this file, which needs no name for that and so is never left behind.
    frame_buffer = open((std::string(directory) + "/Xvfb_screen0").c_str(), O_RDONLY | O_CLOEXEC);
    std::filesystem::remove_all(directory);
    if (display_name == ":") throw std::runtime_error("The display doesn't start. " + guard->output());
}

virtual_display::~virtual_display() {
    close(frame_buffer);
}

screen_picture virtual_display::picture() const {
    return screen_picture(frame_buffer);
}
