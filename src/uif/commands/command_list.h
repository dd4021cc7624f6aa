// Commands as the framework knows them: the components of a live menu "commands", whose class data is this record.
#pragma once
#include "uif/commands.h"
#include "uif/commands/indirect_data.h"

// Asks the application whether something holds for a command.
struct command_query {
    uif_callback_fn function = nullptr;
    int reason = -1;
    uif_word data1 = 0, data2 = 0;
};

struct command_data : indirect_data {
    command_query state, active;
};

uif_component *_uif_get_command_list();                        // null for none
command_data *command_data_of(const uif_component *component); // null when it is no command

// May it run now? Not when the application has switched it off, or its query says no.
bool command_can_run(uif_component *command);

void _uif_dump_command_list(); // on standard output
