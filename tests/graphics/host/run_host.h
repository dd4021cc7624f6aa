// Runs the host program in a test.
#pragma once
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

// What the host program prints. The current directory is the user's, too. With "--record" as option it has a device.
inline std::string run_host(const std::string &configuration, const std::string &script,
                            const std::string &options = "") {
    write_file("config.kov", configuration);
    write_file("script", script);
    const std::string host = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "toolkit_host";
    EXPECT_EQ(std::system(("env -u DISPLAY HOME=\"$PWD\" '" + host + "' " + options + " script > printed").c_str()), 0);
    return read_file("printed");
}
