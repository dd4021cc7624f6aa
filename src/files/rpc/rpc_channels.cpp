#include "files/rpc/rpc_channels.h"

#include "base/host_services.h"
#include "files/rpc/rpc_prodding.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_services.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int set_up = 321, selected_server_program = 401;

rpc_channel channels[rpc_channel_count];

// What the set-up does not give begins anew.
void begin(rpc_channel *channel, const rpc_settings &settings, int program, int comm_type) {
    *channel = {};
    channel->magic = set_up;
    channel->settings = settings;
    channel->program = program;
    channel->comm_type = comm_type;
}

int prepare_main_link(int channel, int read_fd, int write_fd) {
    rpc_stream_link *link = &channels[channel].main_link;
    switch (channels[channel].comm_type) {
    case rpc_onc_tcp:
        return register_server_rpc_num(channel);
    case rpc_stdio_streams:
        return get_streams_from_fds(rpc_socket_link, -1, -1, link);
    case rpc_pipes:
        return get_streams_from_fds(rpc_descriptor_link, read_fd, write_fd, link);
    }
    return 0;
}

} // namespace

rpc_channel *get_rpc_table_entry(int channel) {
    return channel >= 0 && channel < rpc_channel_count ? &channels[channel] : nullptr;
}

rpc_channel *rpc_ready_channel(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    return entry && entry->magic == set_up ? entry : nullptr;
}

void initialize_table_statics(int channel) {
    if (rpc_channel *entry = get_rpc_table_entry(channel)) {
        const rpc_settings settings = entry->settings;
        const int magic = entry->magic;
        begin(entry, settings, entry->program, entry->comm_type);
        entry->magic = magic;
    }
}

int generic_comm_type_to_specific(int generic) {
    static constexpr int types[] = {rpc_onc_tcp, rpc_pipes, rpc_unsupported};
    return generic >= 0 && generic < static_cast<int>(std::size(types)) ? types[generic] : 0;
}

int get_server_progid() {
    return selected_server_program;
}

int select_server(int channel, int row) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry || row < 0 || row >= entry->server_count) return 0;
    entry->selected_server = row;
    return 1;
}

int lookup_callback_status_from_table(int channel, int function) {
    const rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    for (const rpc_callback_status &row : entry->settings.callback_statuses)
        if (row.function == function) return row.status;
    return 0;
}

// Setting up a side again ends what it had open.

int setup_clientside_rpc(int channel, const rpc_settings &settings, std::intptr_t) {
    if (!reset_client_handles(channel)) return 0;
    reset_clientside_rpc(channel);
    begin(&channels[channel], settings, 0, 0);
    return 1;
}

int setup_serverside_rpc(int channel, const rpc_settings &settings, int program, int read_fd, int write_fd,
                         int generic_comm_type, std::intptr_t) {
    if (!get_rpc_table_entry(channel)) return rpc_setup_failed;
    reset_serverside_rpc(channel);
    close_async_connections(channel);
    if (channels[channel].main_link.read_fd != read_fd) rpc_end_link(&channels[channel].main_link);
    begin(&channels[channel], settings, program, generic_comm_type_to_specific(generic_comm_type));
    if (prepare_main_link(channel, read_fd, write_fd)) return 1;
    channels[channel].magic = 0;
    return rpc_setup_failed;
}

int reset_serverside_rpc(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    rpc_end_service(entry, entry->program);
    clear_async_request_count();
    return 1;
}

int reset_clientside_rpc(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    rpc_end_service(entry, entry->client_program);
    entry->client_program = 0;
    return 1;
}

// Process-wide values

namespace {

int error_number = rpc_no_error;
int timeout_seconds = 2000;

bool environment_sets_timeout() {
    static const bool is_set = [] {
        const char *text = std::getenv("RPC_TIMEOUT");
        const int seconds = text ? std::atoi(text) : 0;
        if (seconds > 0) timeout_seconds = seconds;
        return seconds > 0;
    }();
    return is_set;
}

} // namespace

int rpc_geterr() {
    return error_number;
}

int rpc_seterr(int error) {
    return error_number = error;
}

timeval rpc_timeout() {
    environment_sets_timeout();
    return {timeout_seconds, 0};
}

int rpc_set_timeout(int seconds) {
    const bool is_fixed = environment_sets_timeout();
    const int previous = timeout_seconds;
    if (!is_fixed) timeout_seconds = seconds;
    return previous;
}

const char *rpc_host_name() {
    static char name[256];
    if (!*name) get_hostname(name, sizeof name);
    return name;
}
