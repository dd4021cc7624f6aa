#include "uif/components/postponed_work.h"

#include "uif/components/component_watch.h"
#include "uif/xp_app.h"

#include <utility>
#include <vector>

namespace {
struct task {
    component_watch component;
    void (*work)(uif_component *);
};
std::vector<task> tasks;
} // namespace

// The timer serves callbacks that run while the program waits for an event.
void postpone_work(uif_component *component, void (*work)(uif_component *)) {
    if (tasks.empty()) XpAddTimeout([](void *, unsigned long *) { do_postponed_work(); }, nullptr, 0);
    tasks.push_back({component, work});
}

void do_postponed_work() {
    while (!tasks.empty())
        for (const task &next : std::exchange(tasks, {}))
            if (next.component) next.work(next.component);
}
