// The versions of a file that its directory holds: of "a.prt" these are "a.prt.1", "a.prt.2" and so on, and "a.prt"
// itself as version 0. For plain files and interchange files, names that differ only in case count as well.
#pragma once
#include "base/text_destination.h"
#include "files/vzo/kov_file.h"

#include <cstdint>
#include <vector>

class file_replacement; // system/file_replacement.h

// The version for an operation on the file; the record stays as it is. A mode is one of
//     vzo_own_version      what stands in the record
//     vzo_highest_version  VZO_E_NOT_FOUND when there is no such file
//     vzo_new_version      one that is not there yet; VZO_E_NOT_ALLOWED for a plain file that has no versions
// VZO_E_NO_ACCESS when the directory can't be read.
int vzo_get_file_vers(const KovFile *rec, int mode, int *version);

// All of them in the order of the directory, as a new growable array that the caller frees. Returns their count, or -1.
int vzo_get_versions(const KovFile *rec, int **versions);

// The same two for whoever goes on to do something with the files: the records name them as the disk does, where the
// asked name may differ in case. An interchange file in upper case then counts as a plain file, since no other name is
// written like that. choose_version changes the record only when there is such a version; list_versions answers false
// when the directory can't be read.
int choose_version(KovFile *rec, int mode);
bool list_versions(const KovFile *rec, std::vector<KovFile> *files);

// Others may make versions at the same time, so a new one is only ours when the file did not exist before. Makes the
// version that the record names or, where there is one already, the next. make(record) answers VZO_E_EXIST when the
// version is there.
template <class Make> int make_free_version(KovFile *rec, Make make) {
    int code;
    while ((code = make(*rec)) == VZO_E_EXIST && rec->version < INT16_MAX)
        rec->version++;
    return code;
}

// The same for a file that has been written already, in the record's directory.
int finish_free_version(KovFile *rec, file_replacement *written);
