// Components and the trees they form, and the databases that know the trees by name. Names are equal without regard to
// case, and unique in a tree and in a database. In messages a component is called "component@window".
#pragma once
#include "base/growable_array.h"
#include "uif/types.h"

namespace component_db {
enum : int {
    entities = 0,  // as they were read from resource files
    instances = 1, // live windows
    hidden = 2,    // windows that are kept until they are wanted again
};
}

// --- databases; components/component_databases.cpp ---

// The databases hold trees, they do not own them. Null when there is no such tree; adding one whose name is missing or
// in use is refused with a warning. Add and delete answer 1 when done, else 0.
uif_component *DbFindComponent(int db, const char *name);
int DbAddComponent(int db, uif_component *component);
int DbDeleteComponent(int db, const char *name);
uif_component *find_window_by_trail_name(const char *name); // a live one that trails call so
void ShowTrees();                                           // on standard error

inline uif_component *kovuif_resource_find_entity(const char *name) {
    return DbFindComponent(component_db::entities, name);
}
inline uif_component *kovuif_instance_find_entity(const char *name, void *, int db) {
    return DbFindComponent(db, name);
}

// Why the last call of these databases and trees was refused. The text is a format for the names of a component and
// its window, and of the second component and its window.
namespace db_error {
enum : int {
    none = 0,
    top_level_exists = 1,
    entity_name_in_use = 2,
    component_name_in_use = 3,
    not_found = 4, // its argument: 1 when the window was found, else 0
    illegal_type = 5,
    null_pointer = 6,
    list_update = 7,
    circular_reference = 8,
    unexpected_instance = 9,
    illegal_child = 10,
    no_children_allowed = 11,
};
}
int kovuif_datab_set_error(int code, int argument = -1);            // answers the code
int kovuif_resource_error_arg(int *argument, const char **message); // the code; each address may be null
int uif_res_db_err(int code); // reports it as a warning about the line that is being read; answers its argument

// --- trees; components/component_tree.cpp ---

// A component without attributes, children and widget. The names are copied and may be null.
uif_component *_uif_new_component(const char *name, int class_id, const char *entity_reference, uif_component *parent,
                                  uif_component *top_window, int visibility);

// The children, for use in a range-based for; none for null.
inline std::span<uif_component *> children_of(const uif_component *component) {
    return xar_elements(component ? component->children : nullptr);
}
uif_component *find_child(const uif_component *parent, const char *name);                         // null for none
int _uif_get_children(const uif_component *component, uif_component ***array);                    // their number
int _uif_add_children_to_component(uif_component *component, uif_component *const *array, int n); // 0 when all are null
int _uif_remove_child_from_component(uif_component *parent, uif_component *child);                // 0 when it is none
void _uif_free_children_info(uif_component *component);
int _uif_is_legal_child(int parent_class, int child_class); // when not, the error says why

// The first component of the name in the tree, the root included, parents before their children.
uif_component *uif_id_get_component(uif_component *root, const char *name);

// The component of a window; the window itself has its name twice.
uif_component *uif_get_component_of_entity(const char *window, const char *component, int db);

// The first child whose label begins with the text, without regard to case and mnemonics.
uif_component *_uif_get_comp_by_label(const uif_component *parent, const wchar_t *text);

// Entries of menus go by their alias in trails.
int _uif_set_trail_alias(uif_component *component); // from its attribute; 1 when it has one
uif_component *_uif_find_trail_alias(const char *menu, const char *alias, int db);

// What a component has on the screen. The first takes the operations from the class and leaves the widget null, the
// second does so for all descendants that lack it. The third looks for a name among the siblings and below: 1, or 0
// and an error.
uif_gdata *uif_gdata_initialise(int class_id);
void init_gdatas_in_tree(uif_component *component);
int uif_gdata_of(uif_component *component, const char *name, uif_gdata **gdata);

inline Widget widget_of(const uif_component *component) {
    return component && component->gdata ? component->gdata->widget : nullptr;
}

// Null or 0 for null.
uif_component *uif_get_parent_of(const uif_component *component);
uif_component *_uif_id_component_parent(const uif_component *component);
int _uif_id_type_component(const uif_component *component);
int uif_type_component(const char *window, const char *component, int db);
int _uif_id_is_uif_defined(const uif_component *component);
void _uif_id_set_uif_defined(uif_component *component, int flag);

// Both answer the class data that was there before.
void *uif_id_set_user_data(uif_component *component, void *data);
void *uif_set_user_data(const char *window, const char *component, void *data);

int _uif_is_blocking_popup(const uif_component *component);
int uif_is_first_radio_button(const uif_component *component); // among its siblings

// --- components/component_dump.cpp ---

void dump_entity(const uif_component *component); // prints a tree with all attributes to standard output
