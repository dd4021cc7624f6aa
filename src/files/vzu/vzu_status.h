// What all vzu calls answer. 1 is success.
#pragma once

enum vzu_status {
    vzu_error = 0,
    vzu_success = 1,
    vzu_no_change = 2,
    vzu_end_of_file = 3,
    vzu_misuse = 4, // reported through dbg_crash_msg, with the name of the function; also unknown system errors
    vzu_not_found = 5,
    vzu_io_error = 6,
    vzu_exists = 7,
    vzu_access_denied = 8,
    vzu_quota_exhausted = 9,
    vzu_link_loop = 10,
    vzu_too_long = 11,
    vzu_disk_full = 12,
    vzu_read_only = 13,
    vzu_not_a_directory = 14,
    vzu_fork_failed = 15,
    vzu_bad_argument = 16,
    vzu_bad_pointer = 17,
    vzu_too_many_processes = 18, // or open files of this process
    vzu_too_many_files = 19,
    vzu_no_memory = 20,
    vzu_bad_descriptor = 21,
    vzu_interrupted = 22,
    vzu_record_locked = 23,
    vzu_dead_lock = 24,
    vzu_is_a_directory = 25,
    vzu_no_lock = 26,
    vzu_too_big = 27,
    vzu_is_a_pipe = 28,
    vzu_root_directory = 29,
    vzu_not_owner = 30,
    vzu_text_busy = 31,
    vzu_file_busy = 32,
    vzu_other_file_system = 33,
};

const char *vzu_status_to_msg(int status);
int vzu_map_error(); // the status that errno stands for
