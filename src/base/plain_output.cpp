#include "base/plain_output.h"

#include <cstdarg>
#include <cstdio>

void plain_printf(const char *format, ...) {
    char text[1001];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    std::fputs(text, stdout);
}
