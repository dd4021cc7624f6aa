// What a piece of work prints on standard output or standard error.
#pragma once
#include <gtest/gtest.h>

#include <string>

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
