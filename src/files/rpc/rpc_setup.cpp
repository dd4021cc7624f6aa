/*
 * Brings one side of a channel into use and takes it out of use. Both setup functions first end
 * what the channel had open and then begin it with the new settings; the server side goes on to
 * prepare its main link, in the way its communication type asks for. The reset functions end the
 * service but leave the links alone.
 */
#include "files/rpc/rpc_setup.h"

#include "files/rpc/rpc_prodding.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_services.h"

namespace {

void end_what_is_open(int channel, int next_read_fd) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    reset_client_handles(channel);
    rpc_end_service(entry);
    close_async_connections(channel);
    // A server may be set up anew on the descriptor that its link already reads. That link is left
    // alone, so that the new one can take the descriptor over.
    if (entry->main_link.read_fd != next_read_fd) rpc_end_link(&entry->main_link);
}

// Chooses by comm_type, so the channel must have begun before. A type without a case here gives 0,
// which fails the setup.
int prepare_main_link(int channel, int read_fd, int write_fd) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    switch (entry->comm_type) {
    case rpc_onc_tcp:
        return register_server_rpc_num(channel);
    case rpc_stdio_streams:
        return get_streams_from_fds(rpc_socket_link, -1, -1, &entry->main_link);
    case rpc_pipes:
        return get_streams_from_fds(rpc_descriptor_link, read_fd, write_fd, &entry->main_link);
    }
    return 0;
}

} // namespace

int setup_clientside_rpc(int channel, const rpc_settings &settings, std::intptr_t) {
    if (!get_rpc_table_entry(channel)) return 0;
    end_what_is_open(channel, -1);
    rpc_begin_channel(channel, settings, 0, 0);
    return 1;
}

int setup_serverside_rpc(int channel, const rpc_settings &settings, int program, int read_fd, int write_fd,
                         int generic_comm_type, std::intptr_t) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return rpc_seterr(rpc_setup_failed);
    end_what_is_open(channel, read_fd);
    rpc_begin_channel(channel, settings, program, generic_comm_type_to_specific(generic_comm_type));
    if (prepare_main_link(channel, read_fd, write_fd)) return 1;
    // The channel had begun before its link failed, so its mark is taken back.
    entry->magic = 0;
    return rpc_seterr(rpc_setup_failed);
}

int reset_serverside_rpc(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    rpc_end_service(entry);
    clear_async_request_count();
    return 1;
}

int reset_clientside_rpc(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    rpc_end_service(entry);
    entry->client_program = 0;
    return 1;
}
