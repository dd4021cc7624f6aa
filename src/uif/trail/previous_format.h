// Trails of version 1, which nothing writes any more:
//
//     # "files" "names" 26 3 0 0 0
//     {
//      4,0 0 %a.txt
//     }
#pragma once
#include "uif/trail/replay.h"

// Replays one event of the file that is open, and answers what came of it. The error mark tells of errors that are
// reported meanwhile.
int replay_previous_event(bool &has_error, replayed_names &names);
