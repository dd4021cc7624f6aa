#include "files/by_name/own_files.h"

#include "files/by_name/stored_names.h"
#include "files/system/io.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

std::FILE *fopen_own(const wchar_t *name, const char *mode) {
    const bool reads = *mode == 'r';
    const std::string path = reads ? stored_name(name) : name_to_write(to_narrow(name));
    const int use = reads ? O_RDONLY : O_WRONLY | O_CREAT | O_NOFOLLOW | (*mode == 'a' ? O_APPEND : 0);
    const int fd = open(path.c_str(), use | O_NONBLOCK | O_CLOEXEC, 0666); // a pipe would wait for a partner
    struct stat status;
    const bool is_file = fd >= 0 && fstat(fd, &status) == 0 && S_ISREG(status.st_mode);
    const bool is_own = reads ? status.st_size <= largest_own_text : status.st_nlink == 1;
    const bool is_good = is_file && is_own && (*mode != 'w' || ftruncate(fd, 0) == 0);
    std::FILE *file = is_good ? fdopen(fd, mode) : nullptr;
    if (fd >= 0 && !file) close(fd);
    return file;
}
