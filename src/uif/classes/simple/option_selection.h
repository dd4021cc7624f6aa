// Which option of an option button is selected.
#pragma once
#include "uif/class_data.h"

// One of the three says it: a choice (by its index, or by its name when a trail of today is replayed), a name, or an
// index. What names no option is reported and changes nothing: then the answer is false.
struct option_request {
    option_choice *choice = nullptr;
    bool replayed = false;
    const wchar_t *name = nullptr;
    int index = 0;
};
bool select_option(OptionButtonData *options, const option_request &request);
