/*
 * Opens TCP connections over IPv4 and wraps them in buffered handles. A server calls vzu_socket
 * once and vzu_accept for each connection, and ends with vzu_socket_close; a client needs just
 * vzu_connect. Both kinds of connection pass through wrap, and failures after a system call go
 * through vzu_map_error, mostly by way of give_up.
 */
#include "files/vzu/vzu_sockets.h"

#include "base/memory_blocks.h"
#include "files/system/hosts_and_users.h"

#include <cerrno>
#include <cstring>
#include <netinet/tcp.h>
#include <unistd.h>

namespace {

int new_socket() {
    // SOCK_CLOEXEC keeps the connection out of programs that this process starts.
    return socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
}

bool is_port(int port) {
    // Checked before the cast to 16 bits, which would turn 65536 into 0.
    return port >= 0 && port <= 0xFFFF;
}

// Closes the socket, if there is one, and returns the status of what went wrong.
int give_up(int socket) {
    // The status is taken first, because close may change errno.
    const int status = vzu_map_error();
    if (socket >= 0) close(socket);
    return status;
}

void wrap(int socket, int access, int data_kind, int buffer_size, vzu_handle **handle) {
    const int on = 1;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on); // the handle has a buffer: what leaves it is to go
    vzu_fdopen(-1, socket, nullptr, access, vzu_inet_socket, data_kind, buffer_size, handle);
}

} // namespace

int vzu_socket(int backlog, int *port, vzu_listener **listener) {
    *listener = nullptr;
    if (!is_port(*port)) return vzu_bad_argument;
    // The zeroed address means all addresses of the host. bind reads this variable and getsockname
    // later overwrites it, so with port 0 it ends up holding the port that the system chose. *port
    // changes only on success.
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(*port));
    const auto any_address = reinterpret_cast<sockaddr *>(&address);
    socklen_t length = sizeof address;

    const int socket = new_socket(), on = 1;
    if (socket < 0) return give_up(socket);
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on); // else a restarted program waits for its port
    if (bind(socket, any_address, length) != 0 || listen(socket, backlog) != 0 ||
        getsockname(socket, any_address, &length) != 0)
        return give_up(socket);
    *port = ntohs(address.sin_port);
    *listener = getmem_records<vzu_listener>();
    **listener = {socket, address};
    return vzu_success;
}

int vzu_socket_close(vzu_listener **listener) {
    if (!*listener) return vzu_no_change;
    // The memory is released even when close fails; the status is kept for the return.
    const int status = close((*listener)->socket) == 0 ? int{vzu_success} : vzu_map_error();
    relmem(listener);
    return status;
}

int vzu_connect(const char *host, int port, int access, int data_kind, int buffer_size, vzu_handle **handle) {
    *handle = nullptr;
    if (!is_port(port)) return vzu_bad_argument;
    const hostent *entry = kov_gethostbyname(host);
    if (!entry || entry->h_addrtype != AF_INET) return vzu_not_found;
    int status = vzu_not_found;
    // The addresses are tried in order until one answers. If none does, the status of the last
    // attempt is returned, and an empty list leaves vzu_not_found.
    for (char **next = entry->h_addr_list; *next; next++) {
        sockaddr_in address = {};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        std::memcpy(&address.sin_addr, *next, sizeof address.sin_addr);
        // Each address gets a new socket, since the state of one whose connect failed is
        // unspecified.
        const int socket = new_socket();
        if (socket >= 0 && connect(socket, reinterpret_cast<sockaddr *>(&address), sizeof address) == 0) {
            wrap(socket, access, data_kind, buffer_size, handle);
            return vzu_success;
        }
        status = give_up(socket);
    }
    return status;
}

int vzu_accept(const vzu_listener *listener, int access, int data_kind, int buffer_size, vzu_handle **handle) {
    *handle = nullptr;
    // A signal, or a peer that left before it was accepted, is no failure of the listener, so the
    // call is repeated.
    int socket;
    do
        socket = accept4(listener->socket, nullptr, nullptr, SOCK_CLOEXEC);
    while (socket < 0 && (errno == EINTR || errno == ECONNABORTED));
    if (socket < 0) return vzu_map_error();
    wrap(socket, access, data_kind, buffer_size, handle);
    return vzu_success;
}
