#include "files/channel/comm_pipes.h"

#include "base/memory_blocks.h"
#include "base/scratch.h"
#include "files/system/io.h"
#include "files/system/spawn.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

namespace {

void fail_with_errno(comm_status *status) {
    *status = {comm_system_error, errno};
}

bool create_pipe(pipe_descriptors *pipe, comm_status *status) {
    int ends[2];
    const bool is_open = open_pipe(ends);
    if (is_open)
        *pipe = {ends[0], ends[1]};
    else
        fail_with_errno(status);
    return is_open;
}

void close_end(int &descriptor) {
    if (descriptor != -1) close(descriptor);
    descriptor = -1;
}

// What the side of the address reads from and writes to.
struct own_ends {
    int &read, &write;
};
own_ends ends_of(comm_address *address) {
    if (address->side == child_side) return {address->first.read, address->second.write};
    return {address->second.read, address->first.write};
}

bool keep_from_programs(int descriptor, comm_status *status) {
    const bool is_open = fcntl(descriptor, F_SETFD, FD_CLOEXEC) == 0;
    if (!is_open) fail_with_errno(status);
    return is_open;
}

// poll also answers for descriptors that are not open, and select does not.
int poll_open_descriptors(pollfd *polled, int count, const timespec *timeout) {
    const int ready = ppoll(polled, count, timeout, nullptr);
    if (std::none_of(polled, polled + count, [](const pollfd &one) { return one.revents & POLLNVAL; })) return ready;
    errno = EBADF;
    return -1;
}

// Wants events of one descriptor of each interface. False when an interface has no such descriptor.
bool pipe_fill_desc_set(pollfd *polled, int count, comm_interface *const *interfaces, int *ready,
                        int comm_interface::*descriptor, short events) {
    std::fill_n(ready, count, 0);
    for (int i = 0; i < count; i++)
        polled[i] = {interfaces[i]->*descriptor, events, 0};
    return std::none_of(polled, polled + count, [](const pollfd &one) { return one.fd == -1; });
}

// A descriptor whose partner has gone is ready, too: the next read or write says so.
void pipe_mark_ready_desc(const pollfd *polled, int count, int *ready) {
    for (int i = 0; i < count; i++)
        ready[i] = polled[i].revents != 0;
}

} // namespace

comm_channel *unix_ipc_pipe_channel_create(comm_status *status) {
    auto channel = static_cast<comm_channel *>(getmem_null(sizeof(comm_channel)));
    if (!channel) {
        status->code = comm_out_of_memory;
        return nullptr;
    }
    if (create_pipe(&channel->first, status)) {
        if (create_pipe(&channel->second, status)) return channel;
        close_end(channel->first.read);
        close_end(channel->first.write);
    }
    relmem(&channel);
    return nullptr;
}

void unix_ipc_pipe_channel_destroy(comm_channel **channel, int flag, int *count, comm_status *status) {
    if (flag != 0) {
        status->code = comm_not_implemented;
        return;
    }
    if (count) *count = 0;
    relmem(channel);
}

void pipe_comm_channel_to_address(const comm_channel *channel, const comm_address_pair *addresses,
                                  comm_status *status) {
    if (!addresses || !addresses->spawner || !addresses->child) {
        status->code = comm_invalid_argument;
        return;
    }
    *addresses->spawner = {channel->kind, spawner_side, channel->first, channel->second};
    *addresses->child = {channel->kind, child_side, channel->first, channel->second};
}

comm_interface *unix_ipc_pipe_interface_open(comm_address *address, int first_mode, int second_mode, int direction,
                                             comm_status *status) {
    if (second_mode != 0) {
        status->code = comm_not_implemented;
        return nullptr;
    }
    const own_ends ends = ends_of(address);
    const bool reads = direction != comm_write_only, writes = direction != comm_read_only;
    if ((reads && !keep_from_programs(ends.read, status)) || (writes && !keep_from_programs(ends.write, status)))
        return nullptr;

    auto interface = static_cast<comm_interface *>(getmem_null(sizeof(comm_interface)));
    if (!interface) {
        status->code = comm_out_of_memory;
        return nullptr;
    }
    if (!reads) close_end(ends.read);
    if (!writes) close_end(ends.write);
    *interface = {address->kind, first_mode, second_mode, 0, direction, ends.read, ends.write};
    return interface;
}

void unix_ipc_pipe_interface_close(comm_interface **interface, int flag, comm_status *status) {
    if (flag != 0) {
        status->code = comm_not_implemented;
        return;
    }
    close_end((*interface)->read_descriptor);
    close_end((*interface)->write_descriptor);
    relmem(interface);
}

void unix_ipc_pipe_invalidate_this_proc(comm_address *address, comm_status *) {
    const own_ends ends = ends_of(address);
    close_end(ends.read);
    close_end(ends.write);
}

// The descriptors of a child that has taken over another program are beyond our reach.
void unix_ipc_pipe_invalidate_child_procs(comm_address *, comm_status *) {}

void unix_ipc_pipe_stream_blocking_read(comm_interface *interface, void *buffer, int size, int *count,
                                        comm_status *status) {
    if (interface->read_descriptor == -1 || size < 0) {
        status->code = comm_invalid_argument;
        return;
    }
    *count = static_cast<int>(TEMP_FAILURE_RETRY(read(interface->read_descriptor, buffer, size)));
    if (*count < 0) fail_with_errno(status);
}

void unix_ipc_pipe_stream_blocking_write(comm_interface *interface, const void *data, int length, int *count,
                                         comm_status *status) {
    if (interface->write_descriptor == -1 || length < 0) {
        status->code = comm_invalid_argument;
        return;
    }
    if (write_to_partner(interface->write_descriptor, data, length))
        *count = length;
    else
        fail_with_errno(status);
}

int unix_ipc_pipe_input_available(comm_interface *interface, comm_status *status) {
    if (interface->read_descriptor == -1) {
        status->code = comm_invalid_argument;
        return 0;
    }
    pollfd polled = {interface->read_descriptor, POLLIN, 0};
    const timespec at_once = {};
    const int ready = poll_open_descriptors(&polled, 1, &at_once);
    if (ready < 0) fail_with_errno(status);
    return ready > 0;
}

void unix_ipc_pipe_wait_for_ready_desc(int read_count, comm_interface *const *read, int *read_ready, int write_count,
                                       comm_interface *const *write, int *write_ready, int exception_count,
                                       const timeval *timeout, comm_status *status) {
    if (exception_count != 0) {
        status->code = comm_not_implemented;
        return;
    }
    scratch<pollfd> polled(read_count + write_count);
    pollfd *const readers = polled, *const writers = readers + read_count;
    if (!pipe_fill_desc_set(readers, read_count, read, read_ready, &comm_interface::read_descriptor, POLLIN) ||
        !pipe_fill_desc_set(writers, write_count, write, write_ready, &comm_interface::write_descriptor, POLLOUT)) {
        status->code = comm_invalid_argument;
        return;
    }
    timespec limit = {};
    if (timeout) limit = {timeout->tv_sec, timeout->tv_usec * 1000};
    if (poll_open_descriptors(readers, read_count + write_count, timeout ? &limit : nullptr) < 0) {
        fail_with_errno(status);
        return;
    }
    pipe_mark_ready_desc(readers, read_count, read_ready);
    pipe_mark_ready_desc(writers, write_count, write_ready);
}
