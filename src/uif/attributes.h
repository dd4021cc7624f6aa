// The attributes of components: growable arrays of uif_attr, each of which owns its value, as the type of its value
// says. An id counts with its mark inherited_attribute, unless it is said otherwise.
#pragma once
#include "uif/attribute_values.h"
#include "uif/class_data.h"

namespace value_type {
enum : int {
    flag = 0,    // it is there or not, its value is 0
    string = 1,  // wchar_t *
    integer = 2, // int
    keyword = 3, // int
    pair = 4,    // number_pair *
    list = 5,    // a growable array; copies of it share what its elements point to, which stays
};
}

// The elements of lists: wchar_t * in lists of texts, char * in conflict_accel, int or number_pair in lists of numbers,
// uif_attr * in node_type and tree_column, and this in check_columns and option_columns.
struct uif_column_texts {
    int column;      // from 0
    wchar_t **texts; // growable; names and labels by turns in option_columns
};

// --- components/attribute_lists.cpp ---

// The first attribute with the id; null, or 0, when there is none. Flags have the value 0: find them.
uif_attr *_uif_id_find_resource(const uif_component *component, int id);
uif_word _uif_id_get_resource(const uif_component *component, int id);
uif_word _uif_id_get_resource_last(const uif_component *component, int id); // the last one

inline bool has_resource(const uif_component *component, int id) {
    return _uif_id_find_resource(component, id) != nullptr;
}
template <class T> T resource_as(const uif_component *component, int id) {
    return word_as<T>(_uif_id_get_resource(component, id));
}

// Both treat all attributes with the id, and answer whether there was one.
int _uif_id_free_resource(uif_component *component, int id);
int _uif_id_deactivate_resource(uif_component *component, int id); // the widgets no longer see it

// Appends {id, value, 0}; the array takes the value over. A null array is created.
void uif_add_xar_arg(uif_attr **list, int id, uif_data value);

// Puts copies of n attributes into the list; each takes the place of the one that has its id, whatever their marks. 0
// when one of them is unknown, and left out.
int _uif_merge_resources(const uif_attr *attributes, int n, uif_attr **list);

// Copies of everything, null for an empty list.
uif_attr *_uif_copy_resource_list(const uif_attr *list);
uif_attr *_uif_inherited_resources(const uif_attr *list); // only those that sub-components inherit

void _uif_clear_inherited_marks(uif_attr *list);
void _uif_free_resource_list(uif_attr **list);

void copy_resource_item(const uif_attr *from, uif_attr *to);
void free_resource_item(uif_attr *attribute);
