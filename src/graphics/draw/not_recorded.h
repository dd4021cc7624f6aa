// Drawing that the display list has as one item already, until the end of this object.
#pragma once
#include "graphics/display_lists.h"

class not_recorded {
public:
    not_recorded() : state(suspend_append_mode()) {}
    ~not_recorded() { resume_append_mode(state); }
    not_recorded(const not_recorded &) = delete;

private:
    int state;
};
