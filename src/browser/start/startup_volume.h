// Finds out what the command line asks for, and leaves it in the settings "start_mode", "title", "page_id" and "text"
// for the first window.
#pragma once
#include <string>

struct startup_steps {
    int (*wait_for_requests)();                             // prepares them, for start_mode "help"
    void (*no_reference)(const std::wstring &menu_at_pick); // nothing is known about it
};

// Returns 0 when there is nothing of the kind that was asked for.
int setup_startup_volume(const startup_steps &steps);
int setup_reference_volume(const startup_steps &steps);
int setup_text_volume();
