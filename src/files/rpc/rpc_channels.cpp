#include "files/rpc/rpc_channels.h"

#include "base/host_services.h"

#include <cstdlib>

namespace {

constexpr int set_up = 321, selected_server_program = 401;

rpc_channel channels[rpc_channel_count];

} // namespace

rpc_channel *get_rpc_table_entry(int channel) {
    return channel >= 0 && channel < rpc_channel_count ? &channels[channel] : nullptr;
}

rpc_channel *rpc_ready_channel(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    return entry && entry->magic == set_up ? entry : nullptr;
}

void rpc_begin_channel(int channel, const rpc_settings &settings, int program, int comm_type) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    entry->magic = set_up;
    entry->settings = settings;
    entry->program = program;
    entry->comm_type = comm_type;
    initialize_table_statics(channel);
}

void initialize_table_statics(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return;
    static const rpc_channel fresh = {};
    const rpc_channel_identity kept = *entry;
    *entry = fresh;
    static_cast<rpc_channel_identity &>(*entry) = kept;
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
