// The commands that every application has: they arrange the client windows.
#pragma once
#include "uif/callbacks.h"

int _uif_is_std_command(const char *name);
uif_callback_fn standard_command_function(const char *name); // null for other names

void _uif_add_std_commands(uif_component *entity); // adds them to the entity "commands"
void _uif_add_std_cmd_callbacks();                 // lets the live ones do their work
