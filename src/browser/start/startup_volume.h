// Finds out what the command line asks for, and leaves it in the settings "start_mode", "title", "page_id" and "text"
// for the first window.
#pragma once

// start_mode "help" waits for requests of the modeller, which the function given prepares. Returns 0 when there is
// nothing of the kind that was asked for.
int setup_startup_volume(int (*wait_for_requests)());
int setup_reference_volume();
int setup_text_volume();
