// An empty directory that is the current one as long as this object lives.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <unistd.h>

class temporary_directory {
public:
    temporary_directory() {
        std::filesystem::create_directory(path);
        std::filesystem::current_path(path);
    }
    ~temporary_directory() {
        std::filesystem::current_path(home);
        std::filesystem::remove_all(path);
    }
    temporary_directory(const temporary_directory &) = delete;
    temporary_directory &operator=(const temporary_directory &) = delete;

    const std::filesystem::path home = std::filesystem::current_path(),
                                path = std::filesystem::temp_directory_path() / ("test." + std::to_string(getpid()));
};

inline void write_file(const char *name, const std::string &text) {
    std::ofstream(name, std::ios::binary) << text;
}

inline std::string read_file(const char *name) {
    std::ostringstream text;
    text << std::ifstream(name, std::ios::binary).rdbuf();
    return text.str();
}
