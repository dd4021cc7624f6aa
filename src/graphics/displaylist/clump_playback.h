// Clumps are played under the current view, and drawing goes on afterwards as before.
#pragma once
#include "graphics/displaylist/playback_state.h"
#include "graphics/displaylist/recorder.h"

class clump_playback {
public:
    clump_playback(disp_list *list, const view *shown);
    ~clump_playback();
    clump_playback(const clump_playback &) = delete;

private:
    list_played_now use;
    dl_graphics_context context;
    int notifies;
};
