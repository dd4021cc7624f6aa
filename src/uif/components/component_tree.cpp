/*
 * Builds and searches the trees that components form through their children arrays and parent
 * pointers, and holds the rules for which class may contain which. Searches by window name start
 * in a database from DbFindComponent and go on down the tree from the component it gives. Failures
 * of the searches by window and component name, and of the class check, are left in the shared
 * error record of the databases. For live components, it also attaches the uif_gdata that carries
 * the operations of their class.
 */
#include "base/narrow_strings.h"
#include "base/wide_strings.h"
#include "uif/attributes.h"
#include "uif/components.h"
#include "uif/texts.h"
#include "uif/vocabulary.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

namespace {

// Two null names do not match, so a component without a name is not found by a null search.
bool same_name(const char *a, const char *b) {
    return a && b && u_strcmp(a, b) == 0;
}

// Takes the label by value because uif_remove_mnemonic gets a writable buffer; the stored label
// stays as it is.
std::wstring without_mnemonic(std::wstring label) {
    return uif_remove_mnemonic(label.data());
}

// What a class may hold: only the classes of the list, or all but them.
struct children_rule {
    int parent;
    bool only;
    std::array<int, 8> children;
};

// Used with only set to false, so these are the classes that a popup, client or layout must not
// hold.
constexpr std::array<int, 8> windows_and_menus = {
    component_class::cascade_button, component_class::menu,     component_class::main,     component_class::client,
    component_class::popup,          component_class::tool_bar, component_class::menu_bar,
};

constexpr children_rule uif_legal_children[] = {
    {component_class::main, true, {component_class::menu_bar, component_class::tool_bar}},
    {component_class::menu_bar, true, {component_class::cascade_button}},
    {component_class::tool_bar,
     true,
     {component_class::push_button, component_class::separator, component_class::check_button,
      component_class::command}},
    {component_class::menu,
     true,
     {component_class::cascade_button, component_class::push_button, component_class::popup_defer,
      component_class::popup_button, component_class::separator, component_class::check_button,
      component_class::radio_button, component_class::label}},
    {component_class::popup, false, windows_and_menus},
    {component_class::client, false, windows_and_menus},
    {component_class::layout, false, windows_and_menus},
};

} // namespace

// Sets the child's parent pointer but does not enter the child in the parent's array; that takes a
// separate call of _uif_add_children_to_component.
uif_component *_uif_new_component(const char *name, int class_id, const char *entity_reference, uif_component *parent,
                                  uif_component *top_window, int visibility) {
    uif_component *const component = getmem_records<uif_component>();
    component->name = copy_of_s(name);
    component->class_id = class_id;
    component->entity_reference = copy_of_s(entity_reference);
    component->parent = parent;
    component->top_window = top_window;
    component->visibility = visibility;
    component->sensitive = 1;
    component->visible = 1;
    component->foreground = component->background = -1;
    component->input_foreground = component->input_background = -1;
    return component;
}

// The array handed out is the one that children_of refers to, not a copy. A null array asks just
// for the count.
int _uif_get_children(const uif_component *component, uif_component ***array) {
    const std::span children = children_of(component);
    if (array) *array = children.data();
    return static_cast<int>(children.size());
}

uif_component *find_child(const uif_component *parent, const char *name) {
    for (uif_component *const child : children_of(parent))
        if (same_name(child->name, name)) return child;
    return nullptr;
}

// Null entries are skipped. The answer is 1 if at least one child was appended, not how many, and
// the parent pointers of the children are left alone.
int _uif_add_children_to_component(uif_component *component, uif_component *const *array, int n) {
    if (!component || !array || n <= 0) return 0;
    int added = 0;
    for (uif_component *const child : std::span(array, n)) {
        if (!child) continue;
        xar_alloc_or_append(&component->children, 1, 1, &child);
        added = 1;
    }
    return added;
}

int _uif_remove_child_from_component(uif_component *parent, uif_component *child) {
    if (!parent || !child) return 0;
    const std::span children = children_of(parent);
    // A parent with no children at all counts as success, while a child missing among others
    // answers 0.
    if (children.empty()) return 1;
    const auto place = std::ranges::find(children, child);
    if (place == children.end()) return 0;
    xar_remove(&parent->children, static_cast<int>(place - children.begin()), 1);
    return 1;
}

// Releases the array of pointers, without going through the children it names.
void _uif_free_children_info(uif_component *component) {
    if (component) xar_free(&component->children);
}

int _uif_is_legal_child(int parent_class, int child_class) {
    // Stands for parents without a rule, which may hold nothing.
    int error = db_error::no_children_allowed;
    for (const children_rule &rule : uif_legal_children) {
        if (rule.parent != parent_class) continue;
        const bool is_listed = std::ranges::find(rule.children, child_class) != rule.children.end();
        // The child is legal when being listed agrees with the kind of rule. A menu_bar in main is
        // listed and only is true, so it is allowed; a menu in a popup is listed but only is
        // false, so it is an illegal child.
        error = is_listed == rule.only ? db_error::none : db_error::illegal_child;
    }
    return kovuif_datab_set_error(error) == db_error::none;
}

// Searches depth first, the component before its children, so the first match in that order wins.
// A component without a name ends the search on its branch, and what lies below it is not reached.
uif_component *uif_id_get_component(uif_component *root, const char *name) {
    if (!root || !root->name || !name || !*name) return nullptr;
    if (same_name(root->name, name)) return root;
    for (uif_component *const child : children_of(root))
        if (uif_component *const found = uif_id_get_component(child, name)) return found;
    return nullptr;
}

uif_component *uif_get_component_of_entity(const char *window, const char *component, int db) {
    uif_component *const root = DbFindComponent(db, window);
    uif_component *const found = uif_id_get_component(root, component);
    // The error argument tells the two failures apart: 0 when the window was not found, 1 when the
    // window exists but the component in it does not.
    if (!found) kovuif_datab_set_error(db_error::not_found, root != nullptr);
    return found;
}

// Looks at direct children alone and compares both labels with their mnemonics removed.
uif_component *_uif_get_comp_by_label(const uif_component *parent, const wchar_t *text) {
    if (!text) return nullptr;
    const std::wstring wanted = without_mnemonic(text);
    for (uif_component *const child : children_of(parent)) {
        const auto *const label = resource_as<const wchar_t *>(child, attribute::label);
        // The comparison stops at the length of the wanted text, so "Save" also matches a child
        // labelled "Save As" if that one comes first.
        if (label && wu_strncmp(without_mnemonic(label).c_str(), wanted.c_str(), static_cast<int>(wanted.size())) == 0)
            return child;
    }
    return nullptr;
}

// The old alias is released first, so this can be called again after the alias resource has
// changed. The answer tells whether there is an alias now.
int _uif_set_trail_alias(uif_component *component) {
    rlsmem(component->trail_alias);
    component->trail_alias = narrow_copy(resource_as<wchar_t *>(component, attribute::alias));
    return component->trail_alias != nullptr;
}

uif_component *_uif_find_trail_alias(const char *menu, const char *alias, int db) {
    const uif_component *const parent = DbFindComponent(db, menu);
    // Aliases are looked up in menus alone; a window of another class gives null even if a child
    // has that alias.
    if (!parent || parent->class_id != component_class::menu) return nullptr;
    for (uif_component *const child : children_of(parent))
        if (same_name(child->trail_alias, alias)) return child;
    return nullptr;
}

uif_component *uif_get_parent_of(const uif_component *component) {
    return component ? component->parent : nullptr;
}
uif_component *_uif_id_component_parent(const uif_component *component) {
    return uif_get_parent_of(component);
}

// Null gives 0, so callers can ask for the class of a top_window that may not be set.
int _uif_id_type_component(const uif_component *component) {
    return component ? component->class_id : 0;
}
int uif_type_component(const char *window, const char *component, int db) {
    return _uif_id_type_component(uif_get_component_of_entity(window, component, db));
}

int _uif_id_is_uif_defined(const uif_component *component) {
    return component ? component->uif_defined : 0;
}
void _uif_id_set_uif_defined(uif_component *component, int flag) {
    if (component) component->uif_defined = flag != 0;
}

// Hands back the data that was there before, so that the caller can restore or release it. Null
// means either no component or no earlier data.
void *uif_id_set_user_data(uif_component *component, void *data) {
    return component ? std::exchange(component->class_data, data) : nullptr;
}
void *uif_set_user_data(const char *window, const char *component, void *data) {
    return uif_id_set_user_data(uif_get_component_of_entity(window, component, component_db::instances), data);
}

// A popup counts as blocking unless its blocking resource reads 2.
int _uif_is_blocking_popup(const uif_component *component) {
    return component && component->class_id == component_class::popup &&
           _uif_id_get_resource(component, attribute::blocking) != 2;
}

// Goes by the order of the children: in a parent with a label and the radio buttons A and B, the
// answer is 1 for A and 0 for B.
int uif_is_first_radio_button(const uif_component *component) {
    if (!component) return 0;
    const std::span siblings = children_of(component->parent);
    const auto first = std::ranges::find(siblings, component_class::radio_button, &uif_component::class_id);
    return first != siblings.end() && *first == component;
}

// --- what live components have on the screen ---

uif_gdata *uif_gdata_initialise(int class_id) {
    uif_gdata *const gdata = getmem_records<uif_gdata>();
    gdata->ops = class_operations_of(class_id);
    return gdata;
}

// Covers what lies below the component but not the component itself, whose gdata the caller has to
// provide. Existing gdata is kept, so running it again adds just what is absent.
void init_gdatas_in_tree(uif_component *component) {
    for (uif_component *const child : children_of(component)) {
        init_gdatas_in_tree(child);
        if (!child->gdata) child->gdata = uif_gdata_initialise(child->class_id);
    }
}

int uif_gdata_of(uif_component *component, const char *name, uif_gdata **gdata) {
    if (!component || !name || !gdata) {
        kovuif_datab_set_error(db_error::null_pointer);
        return 0;
    }
    // The search begins at the parent where there is one, so siblings can be found by name as well
    // as the component's own descendants.
    const uif_component *const found = uif_id_get_component(component->parent ? component->parent : component, name);
    if (!found) {
        kovuif_datab_set_error(db_error::not_found);
        return 0;
    }
    *gdata = found->gdata;
    return 1;
}
