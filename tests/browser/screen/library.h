// Documentation for a test, in a directory of its own, which is the current one as long as this object lives. Each page
// says by vertical stripes, which run through its whole height, which page of which volume it is.
#pragma once
#include "support/screen_picture.h"
#include "support/temporary_directory.h"

#include <optional>

struct test_volume {
    std::string product = "kov_v", file = "guide", title = "User Guide";
    int pages = 6; // the contents, pages 1-1, 1-2 ..., and the index
    int width = 400, height = 500;
};

class library {
public:
    explicit library(std::initializer_list<test_volume> volumes = {test_volume{}});

    void add(const test_volume &volume); // number 0 is the first that was added

    temporary_directory directory;

private:
    int volumes = 0;
};

// Which page a row of the screen shows whose left edge is at x; nothing where there is none.
struct shown_page {
    int volume, page;
    friend bool operator==(const shown_page &, const shown_page &) = default;
};
std::ostream &operator<<(std::ostream &out, const std::optional<shown_page> &page);
std::optional<shown_page> page_at(const screen_picture &picture, int x, int y);

// Lines of the contents and index pages, each 20 high and 200 wide. Line 0 is the first heading.
int line_top(int line);
constexpr int line_left = 180;
