// What only the commands need of their stack (commands.h): the rest is for everybody.
#pragma once
#include <string>

std::wstring take_command();  // the next one, which leaves the stack; empty without commands
int kovmenu_dump_cmd_stack(); // prints it
