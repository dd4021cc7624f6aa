// Copies what files and handles hold, sends it to other processes, and sums it up. A file that is written by its path
// takes the place of the old one when it is complete: until then, and after a failure, the old one stays.
#pragma once
#include "files/vzu/vzu_handles.h"

// length bytes, or the rest of the file for -1, which gives vzu_success. copied may be null.
int vzu_fcopy(vzu_handle *from, vzu_handle *to, std::int64_t length, std::int64_t *copied);

int vzu_copy(const char *from, const char *to); // vzu_no_change when both are the same file

// Copies with every old text, of at most 1023 characters, replaced. from and to may be the same file.
int vzu_replace_string(const char *old_text, const char *new_text, const char *from, const char *to);

// Texts through pipes and sockets, one after the other: the byte 4 ends each of them, and can't be part of one.
int vzu_fsend(vzu_handle *from, vzu_handle *to);
int vzu_send_file(const char *path, vzu_handle *to);
int vzu_frecieve(vzu_handle *from, vzu_handle *to);
int vzu_recieve_file(vzu_handle *from, const char *path);

// Of the whole file: the number of bytes in the upper 16 bits, then 8 bits of their sum and 8 of their exclusive or.
int vzu_calculate_checksum(vzu_handle *handle, std::uint32_t *checksum);
int vzu_calc_checksum_by_path(const char *path, std::uint32_t *checksum);
