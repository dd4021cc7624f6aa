// Takes full names apart: "/u/x/part.prt.3", with a host or a device also "host:/u/x/part.prt" and
// "$device/x/part.prt". full_names.h puts them together.
//
// The parsers return pointers into buffers of their own, valid until the next call of the same parser; a part that is
// not there is null, and results that nobody wants may be null too. Names longer than 256 characters, and those that
// can't be parsed, give 11 and no parts.
#pragma once
#include "base/text_destination.h"

constexpr int name_not_parsed = 11;

// In all notations of the file layer.
int parse_filename(const wchar_t *name, const wchar_t **directory, const wchar_t **base, const wchar_t **extension,
                   const wchar_t **version);

// Names as the operating system has them. What stands in the place of a version must be a number; otherwise the whole
// file name is the base name.
int parse_os_filename(const wchar_t *name, const wchar_t **directory, const wchar_t **base, const wchar_t **extension,
                      const wchar_t **version);
int proj_parse_filename(const char *name, const char **directory, const char **base, const char **extension,
                        const char **version); // the version may be any text

// A member of a family, "instance<generic>.prt". The generic of any other name is its base name.
int generic_parse_filename(const wchar_t *name, const wchar_t **directory, const wchar_t **instance,
                           const wchar_t **generic, const wchar_t **extension, const wchar_t **version);
int get_gen_name(const wchar_t *name, wide_destination result); // the generic's full name; 4 when there is none

int get_host_path_name(const wchar_t *path, const wchar_t **host, const wchar_t **device, const wchar_t **directory,
                       const wchar_t **base, const wchar_t **extension, int *version);

bool is_path_absolute(const wchar_t *path);
bool filepath_is_local(const wchar_t *path);
bool iswsnum(const wchar_t *text); // digits behind an optional sign; also when empty
