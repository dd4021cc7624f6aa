// Answers for the parts of the framework that the core's tests can do without as long as they aren't built. Whatever
// is there goes before these; the file goes with the last of them.
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/commands.h"
#include "uif/trail.h"
#include "uif/xp_drawing.h"

#define absent [[gnu::weak]]

absent const char *uif_application_name() {
    return "demo";
}
absent void _uif_trail_set_error() {}
absent void uif_add_class_callback_type(int, int) {}
absent int _uif_may_contain_indirect(const uif_component *) {
    return 0;
}
absent const char *XpServerVendor() {
    return "sun";
}
absent int XpAllocColor(int, const wchar_t *, const int *, int **) {
    return 1;
}
