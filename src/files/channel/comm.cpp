#include "files/channel/comm.h"

#include "files/channel/comm_pipes.h"

#include <algorithm>

const char comm_status_text[5][80] = {
    "No error.", "Function not implemented.", "System error.", "Out of memory.", "Invalid argument.",
};

namespace {

bool is_kind_served(const int *kind, comm_status *status) {
    if (!kind || *kind < 0 || *kind > comm_last_kind)
        status->code = comm_invalid_argument;
    else
        status->code = *kind == comm_pipe ? comm_ok : comm_not_implemented;
    return status->code == comm_ok;
}

// Of any record of this layer.
template <class Record> bool is_served(const Record *record, comm_status *status) {
    return is_kind_served(record ? &record->kind : nullptr, status);
}

bool comm_check_interface_list(int count, comm_interface *const *interfaces) {
    return count == 0 ||
           (count > 0 && interfaces && std::find(interfaces, interfaces + count, nullptr) == interfaces + count);
}

} // namespace

comm_channel *comm_channel_create(const int *kind, comm_status *status) {
    return is_kind_served(kind, status) ? unix_ipc_pipe_channel_create(status) : nullptr;
}

void comm_channel_destroy(comm_channel **channel, int, int flag, int, int *count, comm_status *status) {
    if (is_served(channel ? *channel : nullptr, status)) unix_ipc_pipe_channel_destroy(channel, flag, count, status);
}

void comm_channel_to_address(const comm_channel *channel, const comm_address_pair *addresses, comm_status *status) {
    if (is_served(channel, status)) pipe_comm_channel_to_address(channel, addresses, status);
}

comm_interface *comm_interface_open(comm_address *address, int first_mode, int second_mode, int direction,
                                    comm_status *status) {
    const auto is_flag = [](int mode) { return mode == 0 || mode == 1; };
    if (!is_flag(first_mode) || !is_flag(second_mode) || direction < comm_read_only || direction > comm_read_and_write)
        status->code = comm_invalid_argument;
    else if (is_served(address, status))
        return unix_ipc_pipe_interface_open(address, first_mode, second_mode, direction, status);
    return nullptr;
}

void comm_interface_close(comm_interface **interface, int, int flag, int, comm_status *status) {
    if (is_served(interface ? *interface : nullptr, status)) unix_ipc_pipe_interface_close(interface, flag, status);
}

void comm_invalidate_this_proc(comm_address *address, comm_status *status) {
    if (is_served(address, status)) unix_ipc_pipe_invalidate_this_proc(address, status);
}

void comm_invalidate_child_procs(comm_address *address, comm_status *status) {
    if (is_served(address, status)) unix_ipc_pipe_invalidate_child_procs(address, status);
}

void comm_stream_blocking_read(comm_interface *interface, void *buffer, int size, int *count, comm_status *status) {
    *count = -1;
    if (is_served(interface, status)) unix_ipc_pipe_stream_blocking_read(interface, buffer, size, count, status);
}

void comm_stream_blocking_write(comm_interface *interface, const void *data, int length, int *count,
                                comm_status *status) {
    *count = -1;
    if (is_served(interface, status)) unix_ipc_pipe_stream_blocking_write(interface, data, length, count, status);
}

int comm_input_available(comm_interface *interface, comm_status *status) {
    return is_served(interface, status) ? unix_ipc_pipe_input_available(interface, status) : 0;
}

void comm_wait_for_ready_desc(int read_count, comm_interface *const *read, int *read_ready, int write_count,
                              comm_interface *const *write, int *write_ready, int exception_count,
                              comm_interface *const *exception, int *, const timeval *timeout, comm_status *status) {
    const bool are_lists_good = comm_check_interface_list(read_count, read) &&
                                comm_check_interface_list(write_count, write) &&
                                comm_check_interface_list(exception_count, exception);
    const comm_interface *first = nullptr;
    if (are_lists_good) first = read_count ? *read : write_count ? *write : exception_count ? *exception : nullptr;
    if (is_served(first, status))
        unix_ipc_pipe_wait_for_ready_desc(read_count, read, read_ready, write_count, write, write_ready,
                                          exception_count, timeout, status);
}
