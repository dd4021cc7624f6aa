/*
 * Links all watches into one list, new ones at the head, so that freeing a component can set every
 * watch on it to null, while the watches themselves stay linked until they are destroyed.
 */
#include "uif/components/component_watch.h"

static component_watch *watches;

component_watch::component_watch(uif_component *watched) : component(watched), next(watches), previous(nullptr) {
    if (next) next->previous = this;
    watches = this;
}

component_watch::~component_watch() {
    (previous ? previous->next : watches) = next;
    if (next) next->previous = previous;
}

void end_component_watches(const uif_component *component) {
    for (component_watch *watch = watches; watch; watch = watch->next)
        if (watch->component == component) watch->component = nullptr;
}
