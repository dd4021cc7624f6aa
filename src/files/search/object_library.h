// Libraries of objects. A library is a directory with a catalogue, "parts_1.ctg.1" in "/usr/parts.1/", that tells in
// which directory below it each object lies.
#pragma once
#include "files/vzo/kov_file.h"

// Finds a file by its type and name, and puts the path of its directory into the record. Returns 0 and stores 1 in
// found; else 1 and 0.
int vzo_search_obj_library_match(const KovFile *library, KovFile *file, int *found);
