// Channels over two pipes: what comm.h dispatches to for the kind comm_pipe, with the same arguments. Only comm.cpp
// calls it, and has checked the arguments.
#pragma once
#include "files/channel/comm.h"

comm_channel *unix_ipc_pipe_channel_create(comm_status *status);
void unix_ipc_pipe_channel_destroy(comm_channel **channel, int flag, int *count, comm_status *status);
void pipe_comm_channel_to_address(const comm_channel *channel, const comm_address_pair *addresses, comm_status *status);

comm_interface *unix_ipc_pipe_interface_open(comm_address *address, int first_mode, int second_mode, int direction,
                                             comm_status *status);
void unix_ipc_pipe_interface_close(comm_interface **interface, int flag, comm_status *status);
void unix_ipc_pipe_invalidate_this_proc(comm_address *address, comm_status *status);
void unix_ipc_pipe_invalidate_child_procs(comm_address *address, comm_status *status);

void unix_ipc_pipe_stream_blocking_read(comm_interface *interface, void *buffer, int size, int *count,
                                        comm_status *status);
void unix_ipc_pipe_stream_blocking_write(comm_interface *interface, const void *data, int length, int *count,
                                         comm_status *status);
int unix_ipc_pipe_input_available(comm_interface *interface, comm_status *status);

void unix_ipc_pipe_wait_for_ready_desc(int read_count, comm_interface *const *read, int *read_ready, int write_count,
                                       comm_interface *const *write, int *write_ready, int exception_count,
                                       const timeval *timeout, comm_status *status);
