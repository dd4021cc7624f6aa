// The loops that run commands. They nest: what an item does may open a menu and run a loop of its own.
#pragma once
#include <string>

std::wstring get_a_command();              // from the stack, else from the user
const wchar_t *what_is_previous_command(); // the one before the current one
