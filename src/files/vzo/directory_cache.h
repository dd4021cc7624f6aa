// Keeps what directories hold for as long as they don't change. Everything that lists directories or looks for versions
// reads them here.
#pragma once
#include "files/vzo/directory_names.h"
#include "files/vzo/kov_file.h"

// Whether vzo_set_dir_cache counts: what shall name a new file has to know what is there now.
enum class directory_trust { as_set, none };

// The names in the directory that the record stands for, or in which its file lies.
int read_directory_of(const KovFile *rec, directory_trust trust, std::shared_ptr<const directory_names> *names);

// The same by the operating system's name, which is empty for the current directory. Null when it can't be read.
std::shared_ptr<const directory_names> read_names_in(const std::string &path, directory_trust trust);
