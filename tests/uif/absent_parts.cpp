// Answers for the parts of the framework that aren't built yet. Whatever is there goes before these; the file goes with
// the last of them.
#include "uif/table_calls.h"
#include "uif/trail.h"
#include "uif/xp_drawing.h"

#define absent [[gnu::weak]]

// Trails.
absent int _uif_set_trail_file_name(const char *) {
    return 0;
}
absent void uif_enable_trail_output(const char *, int, int, const char *, int) {}
absent void _uif_log_locale_to_trail() {}
absent void _uif_log_lang_to_trail() {}
absent void uif_log_trail_event(uif_component *, int, void *) {}
absent void _uif_log_window_create(uif_component *, int) {}
absent void _uif_log_trail_message(const char *, const char *, const wchar_t *) {}
absent int uif_set_trail_file(const wchar_t *, const char *, int) {
    return 1;
}
absent int _uif_validate_trail_locale() {
    return 1;
}
absent int _uif_validate_trail_lang() {
    return 1;
}
absent void uif_do_trail_event() {}
absent void _uif_trail_set_error() {}
absent void _uif_trl_ply_reset_window(uif_component *) {}
absent void uif_trl_input_versions(int *version, int *number) {
    *version = *number = -1;
}

// Tables.
absent int uif_table_set_items(const char *, const char *, int, const void *, uif_attr *, int) {
    return 4;
}

// The server, for programs without the widget layer.
absent const char *XpServerVendor() {
    return nullptr;
}
absent int XpAllocColor(int, const wchar_t *, const int *, int **) {
    return 1;
}
