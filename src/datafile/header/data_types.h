// What a data file can hold: the data types, the object types that the object database has for them, and the
// sub-classes that may qualify them ("PART/BULK").
#pragma once

enum ugc_data_type_code {
    ugc_part = 1,
    ugc_assembly = 2,
    ugc_linestyle = 15,
    ugc_any_type = 29,        // open a file of any type, up to its body; a link file itself
    ugc_any_linked_type = 35, // the same, but the target of a link file
    ugc_without_header = 48,  // write a body only
    ugc_instance_part = 50,
    ugc_instance_assembly = 51,
};

struct ugc_data_type {
    const char *name;
    int code;
    int object_type; // -2: none
};

const char *find_dname(int code);      // null when there is none
int find_b_obj_type(const char *text); // -3 when there is none
const char *find_b_obj_name(int object_type);
int find_ugc_type_from_db_type(int object_type); // -1 when there is none

// The code of the type whose name the text begins with, so that a sub-class may follow; 0 when there is none. The names
// stand in data_types.cpp: "DRAWING", "LAYOUT", "REPORT" and others.
int find_dtype(const char *text);

constexpr int sub_class_count = 12;         // number 0 is none
const char *find_sub_class_name(int index); // "" when there is none
int find_sub_class(const char *name);       // -1 when there is none

// Types whose files begin with the path of an instance.
bool has_instance_path(int data_type);
