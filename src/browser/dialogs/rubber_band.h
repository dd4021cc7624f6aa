// A rectangle that a person draws on the canvas of the document window with the mouse.
#pragma once

// taken is called for each one that is larger than 5 pixels in both directions, with its top left corner on the canvas.
using rectangle_taker = void (*)(int x, int y, int width, int height);
void start_rubber_band(rectangle_taker taken);
void stop_rubber_band();
