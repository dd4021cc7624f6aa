// As long as this object lives, writing to a pipe that nobody reads any more fails with EPIPE and raises no SIGPIPE.
// What the process does with that signal otherwise stays as it is.
#pragma once
#include <csignal>

class broken_pipes_fail {
public:
    broken_pipes_fail();
    ~broken_pipes_fail();
    broken_pipes_fail(const broken_pipes_fail &) = delete;
    broken_pipes_fail &operator=(const broken_pipes_fail &) = delete;

private:
    sigset_t usual_mask;
    bool was_pending;
};
