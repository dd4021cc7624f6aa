// Messages about memory, traps and the end of the program. They are formatted in a buffer on the stack and allocate
// nothing, so they also appear when memory has run out, and may be written from inside the allocator.
#pragma once

// To standard output, as printf; cut after 1000 characters.
void plain_printf(const char *format, ...) __attribute__((format(printf, 1, 2)));
