#include "base/formatter.h"
#include "uif/resources/word_order.h"
#include "uif/vocabulary.h"

#include <deque>
#include <vector>

namespace {

struct uif_comp_class {
    const char *name;
    int id;
    bool is_primitive, has_ref_entity, has_entity_file;
    uif_class_ops operations;
};

// push_back on a std::deque leaves references to its elements valid. In a std::vector, growth
// would leave the pointers in classes dangling.
std::deque<uif_comp_class> registered;       // their places stay
std::vector<const uif_comp_class *> classes; // sorted by name

const uif_comp_class *class_of(int id) {
    // The order is by name, so a number takes a linear search. If two rows had the same number,
    // the first by name would win.
    const auto found = std::ranges::find(classes, id, &uif_comp_class::id);
    return found == classes.end() ? nullptr : *found;
}

// What stands in for the operations of a class that nobody registered.
int report_dummy_call(const char *operation) {
    kov_printf("****************\n**********************DUMMY DEP %s FUNC CALLED\n", operation);
    return -1;
}
Widget dummy_dep_create_fn(Widget, const char *, uif_component *, uif_attr *, int) {
    report_dummy_call("CREATE");
    return nullptr;
}
int dummy_dep_modify_fn(uif_component *, Widget, uif_attr *, int) {
    return report_dummy_call("MODIFY");
}
int dummy_dep_inquire_fn(uif_component *, Widget, uif_attr *, int) {
    return report_dummy_call("INQUIRE");
}
int dummy_dep_manage_fn(Widget, uif_component *) {
    return report_dummy_call("MANAGE");
}
int dummy_dep_unmanage_fn(Widget, uif_component *) {
    return report_dummy_call("UNMANAGE");
}
int dummy_dep_destroy_fn(Widget, uif_component *) {
    return report_dummy_call("DESTROY");
}
// No entry is null here, while a registered class may have null operations.
constexpr uif_class_ops dummy_operations = {dummy_dep_create_fn, dummy_dep_modify_fn,   dummy_dep_inquire_fn,
                                            dummy_dep_manage_fn, dummy_dep_unmanage_fn, dummy_dep_destroy_fn};

} // namespace

void kovuif_add_comp_class(const char *name, int id, int is_primitive, int has_ref_entity, int has_entity_file,
                           const uif_class_ops &operations) {
    // Only the pointer to the name is stored, so the text must live as long as the registry. Names
    // and numbers aren't checked for duplicates.
    registered.push_back({name, id, is_primitive != 0, has_ref_entity != 0, has_entity_file != 0, operations});
    // Finds the place behind all names that sort before or equal to this one: "List" goes between
    // "Label" and "Menu", whatever the order of registration.
    const auto place =
        std::ranges::partition_point(classes, [&](auto *known) { return u_strcmp(known->name, name) <= 0; });
    classes.insert(place, &registered.back());
}

int kovuif_get_num_classes() {
    return static_cast<int>(classes.size());
}

int kovuif_comp_class_from_ws(const wchar_t *name) {
    const uif_comp_class *const found = find_word(classes, name);
    return found ? found->id : -1;
}

const char *_uif_comp_class_name_from_type(int id) {
    const uif_comp_class *const found = class_of(id);
    return found ? found->name : nullptr;
}

const uif_class_ops &class_operations_of(int id) {
    const uif_comp_class *const found = class_of(id);
    return found ? found->operations : dummy_operations;
}

// An unknown class counts as primitive, and likewise as having a reference and a file in the two
// queries below.
int kovuif_is_primitive_q_from_class_t(int id) {
    const uif_comp_class *const found = class_of(id);
    return !found || found->is_primitive;
}
int kovuif_has_ref_entity_q_from_class_t(int id) {
    const uif_comp_class *const found = class_of(id);
    return !found || found->has_ref_entity;
}
int kovuif_has_entity_file_q_from_class_t(int id) {
    const uif_comp_class *const found = class_of(id);
    return !found || found->has_entity_file;
}
