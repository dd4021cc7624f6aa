// What the running program knows about itself: its name, and the directory where it is installed. That is the value of
// an environment variable, LUMIDEX_DIRECTORY for the program "lumidex".
#pragma once
#include "base/text_destination.h"

#include <cstdio>

int set_application_name(const char *name); // and the installation directory, when its variable is set
void set_system_dir(const char *directory);

// "KOV" unless another was set.
const char *get_application_name(); // valid until the next call
const wchar_t *get_application_name_ws();

const char *get_system_variable_name(); // valid until the next call of the formatter

// The installation directory. Without one, the program ends with status 4.
const wchar_t *system_dir();

// Whether an open file may say which programs are started: one of the user's, of root's or of the installation. Anybody
// may leave others in a directory where people work.
bool may_start_programs(std::FILE *file);
bool lies_in(std::FILE *file, const wchar_t *directory); // whatever links led to the open file; null is no directory

const wchar_t *home_dir(); // without '/' at its end; empty without HOME

// Start the file layer. The directory is that of the environment variable when null; without one, the program ends with
// status 4.
int Initialize_Core_system();
int Initialize_Toolkit_File_Man(const char *name, const char *directory);

// The full name of a program: as it stands, or else along PATH. 0; 4 when there is none; 100 without a name or a PATH.
int kov_which(const char *command, narrow_destination result);

// What a link leads to in the end. 100 when that can't be found out, as for links in a circle.
int kov_resolve_symbolic_links(const char *path, narrow_destination result);

// Where a program is installed: "/opt/lumidex/" for "/opt/lumidex/bin/lumidex".
int find_kov_directory_from_command(const char *command, narrow_destination result);
