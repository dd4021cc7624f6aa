#include "graphics/alarms.h"

#include <algorithm>
#include <ctime>
#include <vector>

namespace {

struct alarm_entry {
    std::time_t due;
    int number; // counts up
    int (*function)(int value);
    int value;
};

std::vector<alarm_entry> alarms;
int last_number = 0;

} // namespace

void kov_set_alarm(int seconds, int (*function)(int value), int value) {
    alarms.push_back({std::time(nullptr) + seconds, ++last_number, function, value});
}

// The newest ones first. The functions may set alarms, which have to wait for the next call; and may call this one.
void kov_check_alarm() {
    const std::time_t now = std::time(nullptr);
    const auto is_due = [now, newest = last_number](const alarm_entry &entry) {
        return entry.due <= now && entry.number <= newest;
    };
    for (;;) {
        const auto found = std::find_if(alarms.rbegin(), alarms.rend(), is_due);
        if (found == alarms.rend()) return;
        const alarm_entry due = *found;
        alarms.erase(std::next(found).base());
        due.function(due.value);
    }
}
