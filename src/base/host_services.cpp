#include "base/host_services.h"

#include <cstdlib>
#include <cstring>
#include <unistd.h>

int get_hostname(char *buffer, int size) {
    if (size < 1 || gethostname(buffer, size) != 0) return 0;
    buffer[size - 1] = '\0'; // a name that is cut may come without its end
    return 1;
}

int kov_putenv(char *entry) {
    return putenv(entry);
}

int kov_getpid() {
    return getpid();
}

char *vzu_path_to_os(char *path, int kind) {
    if (kind != unix_paths && kind != dos_paths) return path;
    const char separator = kind == unix_paths ? '/' : '\\';
    for (char *p = path; *p; p++)
        if (std::strchr("/\\|", *p)) *p = separator;
    return path;
}
