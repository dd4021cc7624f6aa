/*
 * Opens, accepts and judges TCP connections. The checks first ask whether the other end is on this
 * machine: if so, the user who owns that end counts, otherwise its host, which must be named by a
 * channel or be in served_hosts. The same names decide whether listening sockets are bound to the
 * loopback address or to all interfaces. Sockets that pass get their options in ready_for_use, and
 * others are closed by give_up, which leaves the reason in errno.
 */
#include "files/rpc/rpc_partners.h"

#include "base/narrow_strings.h"
#include "files/rpc/rpc_channels.h"
#include "files/rpc/rpc_dispatch.h"
#include "files/rpc/rpc_users.h"
#include "files/system/hosts_and_users.h"

#include <algorithm>
#include <cerrno>
#include <ifaddrs.h>
#include <netinet/tcp.h>
#include <optional>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

constexpr int first_port = 6000, last_port = 6999, most_waiting = 5;

sockaddr *generic(sockaddr_in *address) {
    return reinterpret_cast<sockaddr *>(address);
}

sockaddr_in address_of(in_addr host, int port = 0) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr = host;
    return address;
}

const in_addr loopback_address = {htonl(INADDR_LOOPBACK)};

bool is_own_address(in_addr host) {
    if (ntohl(host.s_addr) >> IN_CLASSA_NSHIFT == IN_LOOPBACKNET) return true;
    ifaddrs *interfaces;
    if (getifaddrs(&interfaces) != 0) return false;
    bool is_own = false;
    // An interface without an address has a null ifa_addr. Addresses are compared in network
    // order, as they are stored.
    for (const ifaddrs *next = interfaces; next && !is_own; next = next->ifa_next)
        is_own = next->ifa_addr && next->ifa_addr->sa_family == AF_INET &&
                 reinterpret_cast<const sockaddr_in *>(next->ifa_addr)->sin_addr.s_addr == host.s_addr;
    freeifaddrs(interfaces);
    return is_own;
}

// Tries the name as given, then in lower case. Entries that aren't IPv4 count as not found, since
// the callers read the addresses as in_addr.
const hostent *look_up(const char *host) {
    const hostent *entry = kov_gethostbyname(host);
    if (!entry) {
        std::string lower_case(host);
        std::transform(begin(lower_case), end(lower_case), begin(lower_case), lowercase);
        entry = kov_gethostbyname(lower_case.c_str());
    }
    return entry && entry->h_addrtype == AF_INET ? entry : nullptr;
}

in_addr first_address(const hostent *entry) {
    return *reinterpret_cast<const in_addr *>(entry->h_addr_list[0]);
}

bool is_this_machine(const char *host) {
    // The empty name and the machine's own name need no look-up.
    if (!*host || u_strcmp(host, rpc_host_name()) == 0) return true;
    const hostent *entry = look_up(host);
    return entry && is_own_address(first_address(entry));
}

bool has_address(const char *host, in_addr address) {
    const hostent *entry = *host ? look_up(host) : nullptr;
    // Compares all addresses of the host, as a partner may connect from another one than the
    // first. An empty or unknown name has none.
    for (char **next = entry ? entry->h_addr_list : nullptr; next && *next; next++)
        if (reinterpret_cast<const in_addr *>(*next)->s_addr == address.s_addr) return true;
    return false;
}

// Whether any host that a channel names passes the test.
template <class Test> bool any_named_host(Test test) {
    for (int i = 0; const rpc_channel *channel = get_rpc_table_entry(i); i++) {
        if (test(channel->reverse_link.host)) return true;
        for (int row = 0; row < channel->server_count; row++)
            if (test(channel->servers[row].link.host)) return true;
    }
    // The host of the current caller counts too, when there is one.
    const char *caller = rpc_callee_info().host;
    return caller && test(caller);
}

bool peer_address(int socket, in_addr *host) {
    sockaddr_in address;
    socklen_t length = sizeof address;
    if (getpeername(socket, generic(&address), &length) != 0 || address.sin_family != AF_INET) return false;
    *host = address.sin_addr;
    return true;
}

// A user who can't be determined is not taken for the own one.
bool is_own_user(std::optional<uid_t> user) {
    return user && (*user == 0 || *user == geteuid());
}

// Whether a server to which this process is connected belongs to that user.
bool is_called(uid_t user) {
    for (int i = 0; const rpc_channel *channel = get_rpc_table_entry(i); i++)
        for (int row = 0; row < channel->server_count; row++) {
            const rpc_server_row &server = channel->servers[row];
            int socket = server.link.read_fd;
            // With a client handle of the RPC library, the connection is the handle's socket and
            // not the link's descriptor.
            if (server.client) clnt_control(server.client, CLGET_FD, reinterpret_cast<char *>(&socket));
            if (user_at_other_end(socket) == user) return true;
        }
    return false;
}

// Addresses in network order, without duplicates. Entries stay as long as the process runs.
std::vector<in_addr_t> served_hosts;

bool is_served(in_addr host) {
    return std::find(begin(served_hosts), end(served_hosts), host.s_addr) != end(served_hosts);
}

// A partner that stops in the middle of a message must not hold up this process for longer than the limit.
int ready_for_use(int socket, timeval limit) {
    const int on = 1;
    // Sends small messages at once instead of holding them back until earlier ones are
    // acknowledged.
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // A read that exceeds the limit fails with EAGAIN, which the streams of a link don't retry.
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    return socket;
}

// Takes the error as an argument, because close may change errno before the caller sees it.
int give_up(int socket, int error) {
    if (socket >= 0) close(socket);
    errno = error;
    return -1;
}

int new_socket() {
    return socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
}

} // namespace

// The port in the address is 0; a caller that connects must fill it in, as rpc_connect does.
bool rpc_find_host(const char *host, sockaddr_in *address) {
    if (is_this_machine(host)) {
        *address = address_of(loopback_address);
        return true;
    }
    const hostent *entry = look_up(host);
    if (entry) *address = address_of(first_address(entry));
    return entry;
}

bool rpc_comes_from(int socket, const char *host) {
    in_addr peer;
    if (!peer_address(socket, &peer)) return false;
    // A local connection can come from any address of this machine, so the name is only asked
    // whether it means this machine.
    return is_own_address(peer) ? is_this_machine(host) : has_address(host, peer);
}

static bool comes_from_host_of_partner(int socket) {
    in_addr peer;
    // Names come last, since they may need look-ups.
    return peer_address(socket, &peer) && (is_own_address(peer) || is_served(peer) ||
                                           any_named_host([=](const char *host) { return has_address(host, peer); }));
}

bool rpc_comes_from_partner(int socket) {
    in_addr peer;
    // For a distant host the user can't be asked, so the host decides. A socket without an IPv4
    // peer is refused there too.
    if (!peer_address(socket, &peer) || !is_own_address(peer)) return comes_from_host_of_partner(socket);
    const std::optional<uid_t> user = user_at_other_end(socket);
    return is_own_user(user) || (user && is_called(*user));
}

bool rpc_comes_from_owner(int socket) {
    in_addr peer;
    if (!peer_address(socket, &peer)) return false;
    // Stricter than for partners on this machine: the user of a server that is being called isn't
    // enough.
    return is_own_address(peer) ? is_own_user(user_at_other_end(socket)) : rpc_comes_from_partner(socket);
}

bool rpc_have_same_user(int socket, int other_socket) {
    const std::optional<uid_t> user = user_at_other_end(socket);
    // Without the first test, two unknown users would compare equal.
    return user && user == user_at_other_end(other_socket);
}

void rpc_take_for_partner(int socket) {
    in_addr peer;
    if (peer_address(socket, &peer) && !is_served(peer)) served_hosts.push_back(peer.s_addr);
}

in_addr rpc_listening_address() {
    // A single distant name is enough to listen on all interfaces.
    const bool has_distant_partner = any_named_host([](const char *host) { return !is_this_machine(host); });
    return has_distant_partner ? in_addr{htonl(INADDR_ANY)} : loopback_address;
}

bool rpc_listens_there(int socket) {
    sockaddr_in address;
    socklen_t length = sizeof address;
    // A socket on all interfaces always fits. One on the loopback address stops fitting as soon as
    // a channel names a distant host.
    return getsockname(socket, generic(&address), &length) == 0 &&
           (address.sin_addr.s_addr == INADDR_ANY || address.sin_addr.s_addr == rpc_listening_address().s_addr);
}

int rpc_listen(int *port) {
    // With rpc_any_port, 6000 to 6999 are tried in turn; with 7010, for example, just that one.
    // The port is stored only on success, so after a failure rpc_any_port is still there for
    // another attempt.
    const bool takes_any = *port == rpc_any_port;
    const int last = takes_any ? last_port : *port;
    const in_addr address = rpc_listening_address();
    for (int tried = takes_any ? first_port : *port; tried <= last; tried++) {
        const int socket = rpc_listen_on(address, tried);
        if (socket < 0) continue;
        *port = tried;
        return socket;
    }
    return -1;
}

int rpc_listen_on(in_addr host, int port) {
    const int socket = new_socket(), on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on); // else a restarted program waits for its port
    sockaddr_in address = address_of(host, port);
    const bool is_listening = bind(socket, generic(&address), sizeof address) == 0 && listen(socket, most_waiting) == 0;
    // Without a socket, bind fails on -1, and give_up has nothing to close.
    return is_listening ? socket : give_up(socket, errno);
}

int rpc_accept_partner(int listening_socket, bool may_have_left) {
    const int socket = accept4(listening_socket, nullptr, nullptr, SOCK_CLOEXEC);
    if (socket < 0) return -1;
    constexpr timeval limit = {10, 0}; // who connects has something to say
    // Once the other end has closed, its user can't be found any more, so only its host is checked
    // for a caller who may have left.
    const bool is_partner = may_have_left ? comes_from_host_of_partner(socket) : rpc_comes_from_partner(socket);
    return is_partner ? ready_for_use(socket, limit) : give_up(socket, ECONNREFUSED);
}

int rpc_connect(const char *host, int port) {
    sockaddr_in address;
    if (!rpc_find_host(host, &address)) return -1;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    const int socket = new_socket();
    if (connect(socket, generic(&address), sizeof address) != 0) return give_up(socket, errno);
    // This side waits for a server to do its work, so the general limit applies and not the short
    // one for those who connect.
    return ready_for_use(socket, rpc_timeout());
}
