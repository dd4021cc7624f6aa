// Where the parts of "dir/a.txt.3" are. Only the file name is searched for dots, and one at its beginning does not
// count.
#pragma once
#include <algorithm>
#include <string_view>

template <class Character> struct dotted_name {
    using view = std::basic_string_view<Character>;

    view name;
    std::size_t file;                  // where the file name begins
    std::size_t first_dot, second_dot; // the end of the name when there is none

    explicit dotted_name(view text)
        : name(text), file(name.rfind('/') + 1), first_dot(std::min(name.find('.', file + 1), name.size())),
          second_dot(std::min(name.find('.', first_dot + 1), name.size())) {}

    view directory() const { return name.substr(0, file); }
    view base() const { return name.substr(file, first_dot - file); }
    view extension() const { return between(first_dot, second_dot); }
    view version() const { return between(second_dot, name.size()); }

private:
    view between(std::size_t dot, std::size_t end) const {
        return dot == end ? view() : name.substr(dot + 1, end - dot - 1);
    }
};
