#include "files/rpc/rpc_servers.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_services.h"
#include "files/rpc/rpc_setup.h"
#include "files/system/spawn.h"
#include "files/system/subprocess.h"

#include <cerrno>
#include <cstring>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace {

constexpr int connection_tries = 3;

bool is_free(const rpc_server_row &row) {
    return row.program == 0;
}

// A free row of the same host, else a new one, else any free one; null when there is none.
rpc_server_row *find_free_row(rpc_channel *channel, const std::wstring &host) {
    rpc_server_row *end = channel->servers + channel->server_count, *found = nullptr;
    for (rpc_server_row *row = channel->servers; row < end; row++)
        if (is_free(*row) && (!found || row->host == host)) found = row;
    const bool is_of_same_host = found && found->host == host;
    if (is_of_same_host || channel->server_count == rpc_most_servers) return found;
    channel->server_count++;
    return end;
}

bool connect_to_service(rpc_server_row *row, int tries) {
    row->client = rpc_reach_service(row->link.host, row->program, tries);
    return row->client;
}

// Servers that were given up may take a while to end.
void bury_ended_servers(int given_up = 0) {
    static std::vector<pid_t> leaving;
    if (given_up) leaving.push_back(given_up);
    std::erase_if(leaving, [](pid_t server) { return waitpid(server, nullptr, WNOHANG) != 0; });
}

bool start_over_pipes(rpc_server_row *row) {
    static int serial_number;
    int to_server[2] = {-1, -1}, from_server[2];
    if (!open_pipe(to_server) || !open_pipe(from_server)) {
        kov_printf("client cannot create pipe: %s\n", std::strerror(errno));
        for (const int end : to_server)
            if (end >= 0) close(end);
        return false;
    }
    row->program = ++serial_number;
    row->process = kovdevelop_spawn_server(row->path, row->extra_text, row->program, to_server[0], from_server[1]);
    get_streams_from_fds(rpc_descriptor_link, from_server[0], to_server[1], &row->link);
    if (!row->process) rpc_end_link(&row->link);
    return row->process;
}

bool open_server(rpc_server_row *row) {
    switch (row->comm_type) {
    case rpc_onc_tcp:
        row->link.kind = rpc_no_link;
        return connect_to_service(row, connection_tries);
    case rpc_stdio_streams:
        row->link.kind = rpc_socket_link;
        return true;
    case rpc_pipes:
        return start_over_pipes(row);
    }
    kov_printf("selected communication type not supported\n");
    return false;
}

} // namespace

int add_rpc_server(int channel, const char *host, int program, int generic_comm_type, const char *path,
                   const char *extra_text) {
    rpc_channel *entry = rpc_ready_channel(channel);
    if (!entry) return -1;
    rpc_server_row *row = find_free_row(entry, to_wide(host));
    if (!row) {
        kov_printf("an RPC channel has room for %d servers only\n", rpc_most_servers);
        return -1;
    }
    remove_rpc_server(row);
    const int index = static_cast<int>(row - entry->servers);
    if (!store_text<char>(row->link.host, host) || !store_wide(row->host, host) ||
        !reg_kovdevelop_server_stuff(channel, index, path, extra_text))
        return -1;
    row->comm_type = generic_comm_type_to_specific(generic_comm_type);
    row->program = program;
    if (entry->service && !rpc_listens_there(entry->service->xp_fd)) reset_clientside_rpc(channel);
    if (open_server(row)) return index;
    row->program = 0;
    return -1;
}

int kovdevelop_spawn_server(const char *path, const char *extra_text, int serial, int read_fd, int write_fd) {
    bury_ended_servers();
    const std::string numbers[] = {std::to_string(serial), std::to_string(read_fd), std::to_string(write_fd)};
    const char *const arguments[] = {path,   numbers[0].c_str(), extra_text, numbers[1].c_str(), numbers[2].c_str(),
                                     nullptr};
    const int passed_on[] = {read_fd, write_fd};
    const pid_t server = spawn([&] {
        exec_program({.path = path, .arguments = arguments, .passed_on = passed_on});
        return 1;
    });
    close(read_fd);
    close(write_fd);
    if (server > 0) return server;
    kov_printf("Can't fork to spawn\n");
    return 0;
}

int reg_kovdevelop_server_stuff(int channel, int row, const char *path, const char *extra_text) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    return entry && row >= 0 && row < entry->server_count &&
           store_text<char>(entry->servers[row].path, path ? path : "") &&
           store_text<char>(entry->servers[row].extra_text, extra_text ? extra_text : "");
}

int reattach_to_server(int, rpc_server_row *row) {
    rpc_client_destroy(row->client);
    row->client = nullptr;
    return row->comm_type == rpc_onc_tcp && connect_to_service(row, connection_tries);
}

int remove_rpc_server(rpc_server_row *row) {
    if (!row) return 0;
    rpc_client_destroy(row->client);
    rpc_end_link(&row->link);
    bury_ended_servers(row->process);
    *row = {};
    return 1;
}

int reset_client_handles(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    for (int row = 0; row < entry->server_count; row++)
        remove_rpc_server(&entry->servers[row]);
    return 1;
}

int make_rpc_connection(rpc_server_row *row) {
    return make_async_connection(&row->link);
}

bool rpc_server_is_alive(rpc_server_row *row) {
    if (row->program == 0) return false;
    if (row->comm_type != rpc_onc_tcp) {
        if (row->process && !kov_process_is_running(row->process)) row->program = 0;
        return row->program;
    }
    constexpr int tries = 5;
    CLIENT *probe = rpc_reach_service(row->link.host, row->program, tries);
    rpc_client_destroy(probe);
    if (probe) return true;
    clnt_pcreateerror(row->link.host);
    row->program = 0;
    return false;
}
