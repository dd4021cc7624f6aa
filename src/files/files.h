// Everything that the other subsystems use of the file layer.
#pragma once
#include "files/records/file_management.h"
#include "files/records/kov_file.h"
#include "files/records/name_parser.h"
#include "files/records/name_writer.h"
#include "files/records/path_arithmetic.h"
