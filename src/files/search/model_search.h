// Finds models and the other objects that have a type (object_types.h). Parts and assemblies may be instances of a
// family: "bolt<screw>.prt" lies in the file of its generic, "screw.prt".
#pragma once
#include "base/text_destination.h"

#include <cstdint>

// Store the full name of an object, which is given without its extension: 1, or 0 when there is none. The first looks
// along the object search list; the second also asks the hooks, one of which may set the flag.
int perform_search(int type, const wchar_t *name, wide_destination result);
int get_full_path_for_model(int type, const wchar_t *name, wide_destination result, int *flag);

// The hooks "search_remote_obj_n_pom_list" and "vrdlinks_search" answer 0 when they don't find the object.
using model_finder = std::intptr_t(int type, const wchar_t *name, wchar_t (*path)[256], int *flag);
