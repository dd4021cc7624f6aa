// Windows that callbacks have opened and closed, which show and go when the callbacks are over.
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/components/component_watch.h"
#include "uif/instances.h"
#include "uif/warning.h"

#include <algorithm>
#include <vector>

namespace {

// Holds watches instead of plain pointers because a component may be freed between being added and
// being processed; its entry then becomes null and is skipped. When the vector grows, copying the
// watches registers them at their new places.
struct deferred_list {
    const char *refusal;
    std::vector<component_watch> components;
    bool is_processed = false;

    bool holds(const uif_component *component) const {
        // Null is ruled out first, since it would otherwise match an entry whose component has
        // been freed.
        return component &&
               std::ranges::any_of(components, [&](const component_watch &watch) { return watch == component; });
    }

    bool refuses() const {
        if (is_processed) uif_warning(warning_type::error, refusal);
        return is_processed;
    }

    // -1 when the work answered 0 for a component, else 0.
    template <class Work> int process(Work work) {
        // The work may run callbacks that ask for processing again. That inner call does nothing
        // and the outer loop carries on.
        if (is_processed) return 0;
        is_processed = true;
        int result = 0;
        // While this runs, refuses keeps new entries out, so the vector does not grow under the
        // loop.
        for (std::size_t i = 0; i < components.size(); i++)
            if (components[i] && !work(components[i])) result = -1;
        components.clear();
        is_processed = false;
        return result;
    }
};

deferred_list create_list{"Attempt to add to create list whilst processing", {}};
deferred_list destroy_list{"Attempt to add to destroy list whilst processing", {}};

// The window is taken off the screen before it is destroyed. The result of unmanaging is dropped,
// so the destruction alone decides success.
int take_down(uif_component *window) {
    uif_id_unmanage_component(window);
    return uif_id_destroy_instance(window, component_db::instances);
}

} // namespace

int uif_add_to_create_list(uif_component *component) {
    if (create_list.refuses()) return 0;
    create_list.components.push_back(component);
    return 1;
}

int uif_id_in_create_list(const uif_component *component) {
    return create_list.holds(component);
}

int uif_process_create_list() {
    return create_list.process(uif_id_manage_component);
}

void uif_remove_from_create_list(const uif_component *component) {
    // Entries are set to null, not erased, so the positions stay valid if this is called while
    // process is going through the list.
    for (component_watch &watch : create_list.components)
        if (watch == component) watch = nullptr;
}

int uif_id_add_to_destroy_list(uif_component *component) {
    if (destroy_list.refuses()) return 0;
    if (uif_id_in_create_list(component))
        uif_warning(warning_type::warning, "Device %s to be destroyed has yet to be created", component->name);
    // A window asked for twice is entered once and so destroyed once, but both requests answer 1.
    if (!destroy_list.holds(component)) destroy_list.components.push_back(component);
    return 1;
}

int uif_add_to_destroy_list(const char *window) {
    // Checked before the lookup, so a request made during processing is refused with that one
    // error, whatever the name.
    if (destroy_list.refuses()) return 0;
    if (!window) {
        uif_warning(warning_type::warning, "Destroy: null device");
        return 0;
    }
    uif_component *const found = DbFindComponent(component_db::instances, window);
    if (!found) {
        uif_warning(warning_type::warning, "Device %s not found in destroy.", window);
        return 0;
    }
    return uif_id_add_to_destroy_list(found);
}

int uif_id_in_destroy_list(const uif_component *component) {
    return destroy_list.holds(component);
}

int uif_process_destroy_list() {
    return destroy_list.process(take_down);
}
