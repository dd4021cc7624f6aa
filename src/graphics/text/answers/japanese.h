// The window in which Japanese is typed: a line of output, which becomes the answer, above the input that is being
// converted, above a line that tells the mode.
#pragma once

constexpr int longest_japanese_line = 100;

int initialize_conversion_window(); // 1 when there is the window, and an input method for it
int gets_kanji(wchar_t (&line)[longest_japanese_line + 1], int conversion_type); // 0, or -1 without the window

int kanji_disp_msg_line(int mode); // shows the mode's text; -1 for none of the four
