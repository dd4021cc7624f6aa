// Puts full names together from the parts that name_parts.h finds in them.
#pragma once
#include "base/text_destination.h"

// Join parts, of which any may be null or empty. The first two answer 1, or 0 when the parts are 256 characters or more
// together, or have no room in the result: it is then as it was. The third one answers 0, or 3 with an empty result.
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
