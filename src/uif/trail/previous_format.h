// Trails of version 1, which nothing writes any more:
//
//     # "files" "names" 26 3 0 0 0
//     {
//      4,0 0 %a.txt
//     }
#pragma once
#include "uif/trail/trail_event.h"

// Replays the next event of the file that is open. Answers a replay_result; the event gets the names for messages.
int uif_do_trail_event_prev(uif_trl_event *event);
