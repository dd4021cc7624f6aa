// The base window and the message window for tests, on a device that only remembers a little.
#pragma once
#include "graphics/window_calls.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

struct test_device {
    int refuses = 0; // how many of the next windows
    std::vector<std::wstring> titles;
    std::vector<int> unmapped, mapped; // ids
    int frames = 0;
};
test_device &the_device();

class ToolkitWindows : public testing::Test {
protected:
    ToolkitWindows();
    ~ToolkitWindows() override;

    static kov_window *make_window(int kind = 1);
    static void click_in(graph_window *window); // whenever somebody waits for a pick
    static void use_device();                   // from now on windows stand on the device
};
