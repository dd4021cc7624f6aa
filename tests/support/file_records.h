// Records from names and names from records, for the tests of the file layer.
#pragma once
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"

#include <gtest/gtest.h>

#include <string>

inline KovFile file_record(const std::string &name) {
    KovFile file;
    EXPECT_EQ(vzo_parse_to_kov_file(&file, name.c_str()), 0) << name;
    return file;
}

inline std::string full_name_of(const KovFile &file) {
    char name[vzo_name_room];
    return vzo_get_full_name(&file, name) == 0 ? name : "(invalid)";
}
