// The types of objects that are stored in files, and the file extension of each. Where several types share an
// extension, the first one in the table stands for it.
#pragma once

struct obj_ext_row {
    int type;
    int second, third; // -1 when there is none
    const char *extension;
};
const obj_ext_row *get_obj_ext_tbl_ptr(int *count); // the last row is an end mark of type -1

// Extensions are compared without regard to case; -2 when unknown.
int extension_to_type(const char *extension);
int ext_to_type(const wchar_t *extension);
bool is_obj_extension(const wchar_t *extension);

// In upper case, empty for an unknown type. The wide text is valid until the next call.
const char *type_to_extension(int type);
const wchar_t *object_extension(int type);

// A pattern that finds the files of these types, as "*.PRT*" or "*{.PRT,.ASM}*"; valid until the next call.
const char *get_object_extension_filter(const int *types, int count);
