// A pointer to a live component that becomes null when the component is freed, as callbacks may do with any window.
#pragma once
#include "uif/types.h"

class component_watch {
public:
    component_watch(uif_component *watched = nullptr);
    component_watch(const component_watch &other) : component_watch(other.component) {}
    ~component_watch();

    component_watch &operator=(uif_component *watched) {
        component = watched;
        return *this;
    }
    component_watch &operator=(const component_watch &other) { return *this = other.component; }

    operator uif_component *() const { return component; }
    uif_component *operator->() const { return component; }

private:
    friend void end_component_watches(const uif_component *component);

    uif_component *component;
    component_watch *next, *previous; // all that exist
};

void end_component_watches(const uif_component *component); // it is being freed
