// The file that lists an application's commands, one in a line: its label, "Toggle" when it is on or off or "Defer"
// when it opens a dialog, a help text and a short-cut.
//
//     Save HelpText "Saves the volume" ShortCut Ctrl+S
//     Grid Toggle
#pragma once
#include "uif/types.h"

// The entity "commands" of the file; null, with a warning, when there is no such file.
uif_component *kovuif_get_commands(const char *name, const char *extension);
