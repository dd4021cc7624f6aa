// What a program tells the test that runs it.
#pragma once
#include <cstdio>
#include <string>

inline void print(const std::string &line) {
    std::printf("%s\n", line.c_str());
    std::fflush(stdout);
}
