// Where device texts begin. Their sizes are asked for in graphics/draw_primitives.h.
#pragma once

// Leaves out the characters that start left of the window. Each moves x by the advance, to the next pixel; answers the
// rest of the text.
const wchar_t *adjust_horchar_left(const wchar_t *text, float *x, double advance);
