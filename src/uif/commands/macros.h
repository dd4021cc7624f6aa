// Macros as the framework knows them: the components of a live menu "macros", whose class data is this record.
#pragma once
#include "uif/commands.h"
#include "uif/commands/indirect_data.h"

#include <string>
#include <vector>

enum class operation_kind { unknown, invalid, command, macro }; // unknown until it runs for the first time

struct macro_operation {
    std::string name;
    operation_kind kind = operation_kind::unknown;
    uif_component *target = nullptr;
};

struct macro_data : indirect_data {
    std::vector<macro_operation> operations;
};

uif_component *_uif_get_macro_list(); // null for none
uif_component *_uif_get_macro_by_name(const char *name);
int _uif_is_macro_component(const uif_component *component);
macro_data *macro_data_of(const uif_component *component); // null when it is no macro

// A macro without operations; null, with an error, when a command or macro has the name.
uif_component *_uif_new_macro(const char *name);

int let_run_macro(uif_component *button); // that which it stands for

// Debugging aids, on standard output.
void dump_macro(const uif_component *macro);
void dump_macros();

// --- macro_run.cpp ---

void dump_macro_stack(); // from the running one down, on standard output
