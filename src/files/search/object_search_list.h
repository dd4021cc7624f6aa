// The search list for objects. Switches turn its components on and off.
#pragma once
#include "base/text_destination.h"

// Each returns the value given.
int set_temp_search(int on);
int set_baseline_search(int on);
int set_use_project_search(int on); // the project directory comes before the current one
int set_usr_object_dir_search(int on);
int set_format_search(int on);
int set_trail_search(int on);
int set_kov_def_search(int on);
int set_object_library(int on);

int get_format_search();

const char *object_search_list(); // valid until a switch changes

int create_search_list(int unused); // builds the list now; returns its argument

void set_usr_spec_dir(const wchar_t *directory); // is searched first; none when empty
void reset_usr_object_directory();

int set_object_library_search(int value); // uses the library in KOV_LIBRARY_DIR, if there is one
