// Buttons that run shell commands. Words of a command that begin with "@" name functions of the application, which
// answer what stands in their place.
#pragma once
#include "uif/callbacks.h"

// --- application/execute.cpp ---

uif_callback_function uif_exec_cb; // data1 is the button

using uif_resource_fn = const char *(*)(uif_word user_data, int value, int argc, wchar_t **argv); // null when it fails
void uif_resource_function_add(const char *name, uif_resource_fn function, uif_data user_data = 0, int value = 0);
int uif_resource_function_bound(const char *name);
const char *uif_resource_function_call(const char *name, int argc, wchar_t **argv);
