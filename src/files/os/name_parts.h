// Takes full names apart and puts them together: "/u/x/part.prt.3", with a host or a device also "host:/u/x/part.prt"
// and "$device/x/part.prt".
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

// Join parts, of which any may be null or empty. 1, or 0 when they are 256 characters or more: the result is then as it
// was.
int kov_cat_full_path_name(const wchar_t *host, const wchar_t *device, const wchar_t *directory, const wchar_t *name,
                           int version, wide_destination result);
int kov_cat_full_path_name_ext(const wchar_t *host, const wchar_t *device, const wchar_t *directory,
                               const wchar_t *base, const wchar_t *extension, int version, wide_destination result);
int proj_make_full_filename(const char *host, const char *device, const char *directory, const char *name,
                            const char *extension, int version, narrow_destination result);

// The path under another host. Without a result, in a buffer that is valid until the next call.
wchar_t *kov_cat_host_and_file_name(const wchar_t *host, const wchar_t *path, wide_destination result);

// The path with another extension, unless that is null or empty, and without its version; valid until the next call.
const wchar_t *make_full_name(const wchar_t *path, const wchar_t *extension);

// The name in a folder below the directory; '%' separates the levels of the folder, as in "%text%color". Returns the
// name given; the result is empty when the parts can't be joined.
const wchar_t *make_filepath(const wchar_t *name, const wchar_t *directory, const wchar_t *subdirectory,
                             wide_destination result);

// "instance<generic>", or only one of them when the other is empty or the same.
int make_family_name(const wchar_t *instance, const wchar_t *generic, wide_destination result);
int proj_make_family_name(const char *instance, const char *generic, narrow_destination result);
