// This program as a server that a client starts: what it does then stands in a disabled test of the suite RpcRole.
#pragma once
#include "files/rpc/rpc_setup.h"
#include "support/environment_setting.h"

#include <fstream>
#include <string>
#include <vector>

constexpr const char *this_program = "/proc/self/exe";

// Started while this object lives, the program has the role.
class program_role {
public:
    explicit program_role(const char *name)
        : filter("GTEST_FILTER", (std::string("DISABLED_RpcRole.") + name).c_str()) {}

private:
    const environment_setting filter, disabled{"GTEST_ALSO_RUN_DISABLED_TESTS", "1"}, brief{"GTEST_BRIEF", "1"};
};

// For a server over pipes: serves channel 0 with what the client has put on the command line. Returns the extra text.
inline std::string set_up_started_server(const rpc_settings &settings) {
    std::ifstream file("/proc/self/cmdline");
    std::vector<std::string> arguments;
    for (std::string argument; std::getline(file, argument, '\0');)
        arguments.push_back(argument);
    const int serial = std::stoi(arguments.at(1)), read_fd = std::stoi(arguments.at(3)),
              write_fd = std::stoi(arguments.at(4));
    setup_serverside_rpc(0, settings, serial, read_fd, write_fd, rpc_generic_pipes);
    return arguments[2];
}
