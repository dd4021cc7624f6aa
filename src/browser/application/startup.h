// The start of the program below its first window.
#pragma once
#include "uif/types.h"

// Starts the core, the files, the messages and the framework. 0, or 4 when there is no main window.
int Initialize_Utility_UI(int *argc, char **argv, const char *application_name, const char *class_name,
                          int trail_number, const uif_attr *attributes, int n);

// Opens what the settings ask for: the page of a reference, or a text.
void load_startup_volume();
