#include "uif/warning.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "uif/trail.h"

#include <cstdlib>
#include <cstring>

namespace {

const char *prefix_of(int type) {
    switch (type) {
    case warning_type::message:
        return "UIF MESSAGE: ";
    case warning_type::warning:
        return "UIF WARNING: ";
    case warning_type::error:
        return "UIF *ERROR*: ";
    case warning_type::trail_error:
        return "UIF TRAIL_ERROR: ";
    case warning_type::trace:
        return nullptr;
    default:
        return "UIF: ";
    }
}

bool is_error(int type) {
    return type == warning_type::error || type == warning_type::trail_error;
}

bool is_shown(int type, int level) {
    return level >= 2 || type == warning_type::warning || is_error(type);
}

bool stops_program(int type, int level) {
    return (level >= 3 && type == warning_type::error) || (level >= 4 && type == warning_type::warning);
}

} // namespace

int uif_warning_args(int type, const char *format, format_args args) {
    static const int level = uif_get_debug_level();
    if (level == 0) return type;
    if (is_error(type)) _uif_trail_set_error();
    if (is_shown(type, level)) uif_output(prefix_of(type), format, args);
    if (stops_program(type, level)) uif_crash();
    return type;
}

void uif_output(const char *prefix, const char *format, format_args args) {
    const char *text = kov_vsprintf(nullptr, format, args);
    if (!text) return;
    if (prefix) kov_fputs(prefix, stderr);
    kov_fputs(text, stderr);
    const std::size_t length = std::strlen(text);
    if (length == 0 || text[length - 1] != '\n') kov_fputs("\n", stderr);
}

int uif_get_debug_level() {
    const char *text = std::getenv("UIF_DEBUG_LEVEL");
    const long level = text ? std::strtol(text, nullptr, 10) : 0;
    return level >= 0 && level <= 4 ? static_cast<int>(level) : 0;
}

void uif_crash() {
    crash();
}
