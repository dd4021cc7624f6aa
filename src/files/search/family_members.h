// Parts and assemblies without files of their own: "bolt<screw>.prt" is a member of the family "screw", and lies in the
// file "screw.prt".
#pragma once
#include "base/text_destination.h"

#include <cstdint>

constexpr int assembly_type = 1, part_type = 2;

// The hook "find_file_fam_name" knows the families: it answers 0 and stores the family whose file, in that directory,
// holds the part or assembly.
using family_finder = std::intptr_t(const wchar_t *directory, const wchar_t *name, wchar_t (*family)[256], int type);

// The full name of a member, made from that of its family's file. 0 when it does not fit.
int name_family_member(const wchar_t *file, const wchar_t *member, const wchar_t *family, wide_destination result);
