// The words of resource files: the names of attributes and of component classes, with what is known of each. Names are
// compared without regard to case.
#pragma once
#include "base/text_destination.h"
#include "uif/types.h"

// --- attributes; resources/vocabulary.cpp ---

// Ids may carry the mark inherited_attribute, which a name shows by a "*" at its end; -1 when unknown.
int kovuif_res_type_from_ws(const wchar_t *name, int *value_type = nullptr);
int kovuif_res_val_type_from_res_type(int id);                      // a value_type of attributes.h
int kovuif_res_name_from_res_type(narrow_destination name, int id); // 1, or 0 when unknown

// --- classes; resources/class_registry.cpp ---

// They are registered once, at start-up, with their operations and the reasons for which they call callbacks.
void kovuif_add_comp_class(const char *name, int id, int is_primitive, int has_ref_entity, int has_entity_file,
                           const uif_class_ops &operations);
int kovuif_get_num_classes();
int kovuif_comp_class_from_ws(const wchar_t *name); // -1 when unknown
const char *_uif_comp_class_name_from_type(int id); // null when unknown
const uif_class_ops &class_operations_of(int id);   // those of an unknown class report that they were called

// These are 1 for unknown classes.
int kovuif_is_primitive_q_from_class_t(int id);    // it can't contain components
int kovuif_has_ref_entity_q_from_class_t(int id);  // it may open a window of another file
int kovuif_has_entity_file_q_from_class_t(int id); // it stands in a file of its own

// --- mnemonics; resources/mnemonics.cpp ---

// The letter behind an "&" in the label of a menu's entry, unique in its menu.
int _uif_can_have_mnemonic(const uif_component *parent, int class_id);
wchar_t *uif_remove_mnemonic(wchar_t *label);                    // answers the label
int _uif_get_inline_mnemonic(wchar_t *label, wchar_t *mnemonic); // takes it out of the label; 0 unless there is one

// Sees to it that the label has a valid mnemonic when it needs one. An explicit mnemonic (null for none) is marked in
// the label, which may move for that. 0, with a message, when it has none.
int _uif_validate_mnemonic(const uif_component *parent, int class_id, const wchar_t *name, wchar_t **label,
                           const wchar_t *mnemonic);
