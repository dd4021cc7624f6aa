// The version of an object: a major one, which may have a name, and a minor one. As text "release!3.7", or "3.7"
// without a name. The layout of a file's records has a number of its own, the data version (object_header.h).
#pragma once
#include "base/text_destination.h"

struct vers_stamp {
    int major_value = 0;
    wchar_t major_name[32] = L"";
    int minor_value = 0;
};

// 1, or 0 when the text does not read as a version: the stamp may then hold a part of it.
int parse_vers_stamp_str(const char *text, vers_stamp *stamp);
int parse_major_vers(vers_stamp *stamp, const char *text);
int parse_minor_vers(int *minor_value, const char *text);

char *write_vers_stamp_str(narrow_destination text, const vers_stamp *stamp);
char *write_major_vers(const vers_stamp *stamp, narrow_destination text);
char *write_minor_vers(int minor_value, narrow_destination text);
wchar_t *write_vers_stamp_info(wide_destination text, const vers_stamp *stamp); // for people: "release.7"

int stamp_maj_ver_val(const vers_stamp *stamp);
int stamp_min_ver_val(const vers_stamp *stamp);
const wchar_t *stamp_maj_ver_name(const vers_stamp *stamp);

// Where there is no name, the number as text, which is valid until the next call.
const wchar_t *stamp_min_ver_name(const vers_stamp *stamp);
const wchar_t *stamp_maj_ver_usr_name(const vers_stamp *stamp);
const wchar_t *stamp_min_ver_usr_name(const vers_stamp *stamp);

void set_stamp_maj_val(vers_stamp *stamp, int value);
void set_stamp_min_val(vers_stamp *stamp, int value);
void set_stamp_maj_name(vers_stamp *stamp, const wchar_t *name); // at most 31 characters are kept
void set_stamp_maj_name_s(vers_stamp *stamp, const char *name);

void nullify_vers_stamp(vers_stamp *stamp);
void copy_vers_stamp(vers_stamp *destination, const vers_stamp *source);
void increase_vers_stamp(vers_stamp *stamp); // the minor version

// 1 when the first is later, -1 when it is earlier, 0. Under one name, only the minor versions count.
int compare_vers_stamp(const vers_stamp *first, const vers_stamp *second);

int is_null_vers_stamp(const vers_stamp *stamp);
int is_negative_vers_stamp(const vers_stamp *stamp);
int is_positive_vers_stamp(const vers_stamp *stamp);
void vers_stamp_negative(vers_stamp *stamp); // these two change the sign of the major version
void vers_stamp_positive(vers_stamp *stamp);
