// Stands in for whoever brings the calls of graphics/alarms.h.
#include "graphics/alarms.h"

[[gnu::weak]] void kov_set_alarm(int, int (*)(int value), int) {}
[[gnu::weak]] void kov_check_alarm() {}
