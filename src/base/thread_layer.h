// The thread interface that the memory layer and the trap stack are written against, in a program that runs one
// thread: locks do nothing, a launched thread runs at once, and thread-local storage is a table of 50 slots. Every
// call returns 0 or an error code.
#pragma once
#include <cstdint>

const char *pt_errno_to_string(int code);
int pt_initialize_threading();

int pt_init_mutex(int *mutex);
int pt_lock_mutex(int mutex);
int pt_unlock_mutex(int mutex);
int pt_destroy_mutex(int *mutex);

int pt_set_num_cpus(int n);
int pt_get_num_cpus(int *n);
int pt_start_threaded_section();
int pt_end_threaded_section();
int pt_launch_thread(void *(*function)(void *data), void *data, int *id);

// A slot holds an int, a word, which can be a pointer, or a double. initial and value point to one of the slot's type.
using pt_tls = int;
enum pt_tls_type { tls_int, tls_word, tls_double };
int pt_init_tls(pt_tls *handle, int type, const void *initial);
int pt_set_tls(pt_tls handle, const void *value);
int pt_get_tls(pt_tls handle, void *value);
int pt_destroy_tls(pt_tls *handle);

int _pt_err_crash(int code);
