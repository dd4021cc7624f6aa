// What windows show again when they were uncovered. Other drawings are lost then, unless the X server keeps them.
#pragma once
#include <functional>

void keep_drawing(std::function<void()> draw); // in the current window
