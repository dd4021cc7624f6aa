// One step of the user's input, as it concerns windows and menus.
#pragma once
#include "graphics/backends/x_device.h"
#include "graphics/input.h"

#include <string_view>

struct x_pick {
    int window = -1; // its id
    vector point = {0, 0, 0};
    int button = 0;
    int held = 0; // the button that is down
    const wchar_t *keys = nullptr;
    menu_row item = {-1, -1};
    input_event event{};
};
int xwn_locate_and_pick(x_pick *pick); // 1 for a press that was taken

void x_type_text(std::wstring_view text); // as if it had come from the keyboard
int xwn_get_char(unsigned *modifiers);    // waits for a key; the address may be null
