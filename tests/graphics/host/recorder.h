// A device that writes each call of its functions as a line: the function, the window's id, the arguments.
#pragma once

struct graph_fns;
struct graph_window;

// Takes the place of the device in all windows that are made from now on. The toolkit must have started without
// graphics.
void record_device_calls();
int fill_recorder(graph_fns *table);

// Lines wait while this is 0; it starts at 1.
int set_recording(int on);
