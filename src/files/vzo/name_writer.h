// Writes records as names. What does not fit the caller's array is refused with VZO_E_INVALID_NAME; an array of
// vzo_name_room characters takes every name.
#pragma once
#include "files/vzo/kov_file.h"

constexpr int vzo_name_room = 512;

// The name for the operating system, with the host in front when there is one. Names of object files are written in
// lower case.
int vzo_get_full_name(const KovFile *rec, narrow_destination name);

// The notation for names that are stored in data: "/////host///device/usr/a.prt.3". The record must be classified.
int vzo_get_neutral_name(const KovFile *rec, narrow_destination name);

enum vzo_name_parts {
    vzo_host_part = 1,
    vzo_device_part = 2,
    vzo_path_part = 4,
    vzo_name_part = 8,
    vzo_extension_part = 16,
    vzo_version_part = 32,

    vzo_directory_parts = 6,    // device and path
    vzo_unversioned_parts = 24, // name and extension
    vzo_file_parts = 56,        // name, extension and version
    vzo_os_parts = 62,          // all but the host: the name to open
};

// As vzo_get_full_name, with only the parts that are asked for.
int vzo_get_file_name(const KovFile *rec, int parts, narrow_destination name);
