// Standard input for a test: lines that it gives. They stand in the file "lines" of the current directory.
#pragma once
#include "support/temporary_directory.h"

#include <cstdio>
#include <string>
#include <unistd.h>

class given_input {
public:
    explicit given_input(const std::string &lines = "") { give(lines); }
    ~given_input() {
        dup2(usual_input, STDIN_FILENO);
        close(usual_input);
        std::clearerr(stdin);
    }
    given_input(const given_input &) = delete;

    void give(const std::string &lines) {
        write_file("lines", lines);
        std::freopen("lines", "r", stdin);
    }

private:
    const int usual_input = dup(STDIN_FILENO);
};
