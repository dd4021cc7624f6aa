// What a test asks the browser while it runs. The browser that tests start is the usual one, with a main loop that also
// answers such questions, over a socket that it inherits:
//
//     place print_window ok          where the button is on the screen: x y width height
//     window print_window ok         the same for its whole window, with the frame
//     item select_volumes_window vols 2      the same for an item of a list, counted from 0
//     text stderror text             what a field holds, or else a component's label
//     items select_volumes_window vols       one in each line; those of the main window are its messages
//     active lmxflmnu edit_btn       "yes" or "no"
//
// The answer is empty when there is no such thing, or when it doesn't show. What the user has done before is worked off
// first.
#pragma once

inline constexpr char questions_variable[] = "LUMIDEX_QUESTIONS"; // holds the socket's descriptor
constexpr int longest_answer = 65536;
