// Byte streams between a process and its child. The process creates a channel and derives an address for either side
// from it. After the fork, each process closes the ends of the other side and opens an interface on its own address.
//
// Every call reports through its comm_status and prints nothing. Pipes are the only kind of channel that there is.
#pragma once
#include <sys/time.h>

enum comm_kind { comm_pipe = 0, comm_last_kind = 6 };

enum comm_code { comm_ok, comm_not_implemented, comm_system_error, comm_out_of_memory, comm_invalid_argument };
struct comm_status {
    int code;
    int saved_errno; // only set with comm_system_error
};
extern const char comm_status_text[5][80];

struct pipe_descriptors {
    int read, write;
};

struct comm_channel {
    int kind;
    pipe_descriptors first, second; // to the child, to the spawner
};

enum comm_side { spawner_side, child_side };
struct comm_address {
    int kind;
    int side;
    pipe_descriptors first, second; // -1 when closed through this address
};
static_assert(sizeof(comm_address) == 24);

struct comm_address_pair {
    comm_address *spawner, *child;
};

enum comm_direction { comm_read_only, comm_write_only, comm_read_and_write };
struct comm_interface {
    int kind;
    int first_mode, second_mode;
    int reserved;
    int direction;
    int read_descriptor, write_descriptor; // -1 when it does not go that way
};

// Null on failure.
comm_channel *comm_channel_create(const int *kind, comm_status *status);

// Releases the record and clears the variable; the descriptors belong to the addresses and interfaces. flag must be 0.
void comm_channel_destroy(comm_channel **channel, int, int flag, int, int *count, comm_status *status);

void comm_channel_to_address(const comm_channel *channel, const comm_address_pair *addresses, comm_status *status);

// Takes over the ends that the address gives its side, and closes the one that the direction does not need. No program
// that this process starts inherits them. The modes are 0 or 1; pipes know no second mode. Null on failure.
comm_interface *comm_interface_open(comm_address *address, int first_mode, int second_mode, int direction,
                                    comm_status *status);
void comm_interface_close(comm_interface **interface, int, int flag, int, comm_status *status); // flag must be 0

// Closes the ends that this address gives its side: to be called with the address of the other side.
void comm_invalidate_this_proc(comm_address *address, comm_status *status);
void comm_invalidate_child_procs(comm_address *address, comm_status *status);

// One read of up to size bytes, which waits for the first of them. The count is 0 at the end of the input, -1 on
// failure.
void comm_stream_blocking_read(comm_interface *interface, void *buffer, int size, int *count, comm_status *status);

// Writes everything. A partner that has gone gives the system error EPIPE and no signal. The count is -1 on failure.
void comm_stream_blocking_write(comm_interface *interface, const void *data, int length, int *count,
                                comm_status *status);

int comm_input_available(comm_interface *interface, comm_status *status); // 1 also at the end of the input

// Waits until one of the interfaces can be read or written, for ever when timeout is null, and sets the flags of those
// that are ready. Pipes know no exceptions.
void comm_wait_for_ready_desc(int read_count, comm_interface *const *read, int *read_ready, int write_count,
                              comm_interface *const *write, int *write_ready, int exception_count,
                              comm_interface *const *exception, int *exception_ready, const timeval *timeout,
                              comm_status *status);
