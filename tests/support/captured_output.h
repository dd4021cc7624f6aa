// What a piece of work prints on standard output or standard error.
#pragma once
#include <gtest/gtest.h>

#include <string>
#include <unistd.h>

template <class Work> std::string printed_by(Work work) {
    testing::internal::CaptureStdout();
    work();
    return testing::internal::GetCapturedStdout();
}

template <class Work> std::string reported_by(Work work) {
    testing::internal::CaptureStderr();
    work();
    return testing::internal::GetCapturedStderr();
}

// For the tests of endings, which look at standard error only.
inline void print_on_standard_error() {
    dup2(STDERR_FILENO, STDOUT_FILENO);
}
