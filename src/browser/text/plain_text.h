// A piece of ASCII that is looked for in long texts, at some gigabytes in a second.
#pragma once
#include <string>
#include <string_view>

struct plain_text {
    std::string text; // in lower case unless case counts
    bool is_case_exact = true;

    std::size_t find_in(std::string_view longer) const; // npos when it isn't there
};
