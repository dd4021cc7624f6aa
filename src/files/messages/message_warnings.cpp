/*
 * Keeps the debug level and, depending on it, prints warnings; the caller gets its format back.
 */
#include "files/messages/message_warnings.h"

#include "base/diagnostics.h"
#include "base/formatter.h"

#include <string_view>

namespace {

int debug_level;

}

int mstg_set_debug_level(int level) {
    return debug_level = level;
}
int mstg_get_debug_level() {
    return debug_level;
}

const char *mstg_warning_(const char *fmt, format_args args) {
    if (debug_level <= 0) return fmt;
    const char *text = kov_vsprintf(nullptr, fmt, args);
    // When formatting yields null, the bare format is reported instead.
    const std::string_view message = text ? text : fmt;
    std::fprintf(stderr, "MSTG: %s%s", message.data(), message.ends_with('\n') ? "" : "\n");
    if (debug_level > 1) crash();
    return fmt;
}
