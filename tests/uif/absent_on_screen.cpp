// Answers for the parts of the framework that tests on a screen need and that aren't built yet. Whatever is there goes
// before these; the file goes with the last of them.
#include "uif/trail.h"

#define absent [[gnu::weak]]

absent void _uif_trail_set_error() {}
absent void uif_log_trail_event(uif_component *, int, void *) {}
absent void _uif_log_window_create(uif_component *, int) {}
