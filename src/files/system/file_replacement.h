// Writes a file that may exist already, so that the old one survives every failure: the new contents get a name of
// their own, and take the old one's place when they are complete. Owner and permissions stay.
//
//     file_replacement file("/u/a.txt");
//     ... write to file.fd and close it ...
//     if (success) success = file.finish();
//
// A device, and a file whose directory takes no others, is written itself.
#pragma once
#include <string>
#include <sys/types.h>

class file_replacement {
public:
    explicit file_replacement(const char *path, mode_t mode = 0644); // the mode of a file that is not there yet
    ~file_replacement();                                             // without a finish, the old file stays
    file_replacement(const file_replacement &) = delete;
    file_replacement &operator=(const file_replacement &) = delete;

    bool finish();

    // The same for a file that must be new, under any name in the target's directory. False, with EEXIST in errno, when
    // the name has been taken meanwhile: another one may do.
    bool finish_new(const char *name);

    int fd = -1; // -1 when the file can't be written; to be closed by the caller

private:
    void open_draft(mode_t mode);

    std::string target, draft;
};

// Whether both are the same file, which can't be copied to itself.
bool is_same_file(int fd, const char *path);
bool is_same_file(int fd, int other_fd);
