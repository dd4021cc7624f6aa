// Steps of filling a record that the parser and the putters share. Only the modules of this folder take them.
#pragma once
#include "files/vzo/kov_file.h"

#include <optional>
#include <string_view>

inline bool is_directory(const KovFile *rec) {
    return kov_file_is_valid(rec) && rec->obj_type == vzo_directory;
}
inline bool is_file(const KovFile *rec) {
    return kov_file_is_valid(rec) && rec->obj_type != vzo_directory;
}

// --- kov_file.cpp ---

// What is open through a record: leaves it to another one, or forgets it.
void hand_over_open_file(KovFile *from, KovFile *to);
void forget_open_file(KovFile *rec);

// Store the directory of a path and keep the file name, or the file name and keep the directory. They leave type,
// extension and version alone; without room they leave the whole record and answer false.
bool put_directory(KovFile *rec, std::string_view path);
bool put_file_name(KovFile *rec, std::string_view name);

// A file that goes into a directory keeps its name. False when the path has no room for it.
bool name_in_directory(const KovFile *file, KovFile *directory);

// Makes the record that of a directory, which has nothing but its path.
bool put_only_directory(KovFile *rec, std::string_view path);

// Whether it can be the name of an object file: others have strange characters, or dots.
bool is_object_name(std::string_view name);
int type_of_extension(const char *extension); // vzo_plain_file when there is no such type

bool is_cur_dir_record(const KovFile *rec);

// --- name_parser.cpp ---

std::optional<int> read_version(std::string_view text); // the whole text; none when is_vers_string refuses it
