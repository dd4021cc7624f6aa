// The kernel answers at once, where it has its module for such questions. Its list of all sockets is there always, but
// takes a millisecond.
#include "files/rpc/rpc_users.h"

#include "base/formatter.h"
#include "files/system/io.h"

#include <fstream>
#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>

namespace {

struct connection {
    sockaddr_in here, there;
};

// A socket that its program has closed has no inode.
struct socket_owner {
    unsigned long inode;
    uid_t user;
};

// Asks for one socket by its two addresses. Nothing is returned when the question can't be sent or
// the answer is not of the expected kind, and the caller then turns to the list.
std::optional<socket_owner> ask_kernel(const connection &asked) {
    struct {
        nlmsghdr header;
        inet_diag_req_v2 wanted;
    } question = {};
    question.header.nlmsg_len = sizeof question;
    question.header.nlmsg_type = SOCK_DIAG_BY_FAMILY;
    question.header.nlmsg_flags = NLM_F_REQUEST;
    question.wanted.sdiag_family = AF_INET;
    question.wanted.sdiag_protocol = IPPROTO_TCP;
    question.wanted.idiag_states = ~0u;
    inet_diag_sockid &id = question.wanted.id;
    // The socket in question is the partner's, so its own address is the source and ours the
    // destination.
    id.idiag_sport = asked.there.sin_port;
    id.idiag_src[0] = asked.there.sin_addr.s_addr;
    id.idiag_dport = asked.here.sin_port;
    id.idiag_dst[0] = asked.here.sin_addr.s_addr;
    // The socket's cookie is unknown, and this value tells the kernel not to compare it.
    id.idiag_cookie[0] = id.idiag_cookie[1] = INET_DIAG_NOCOOKIE;

    struct {
        nlmsghdr header;
        inet_diag_msg found;
    } answer = {};
    const descriptor kernel(socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_SOCK_DIAG));
    // A longer datagram is cut to the size of answer, so attributes behind the message do no harm.
    // An error message has another type.
    const bool has_answer = send(kernel, &question, sizeof question, 0) == sizeof question &&
                            recv(kernel, &answer, sizeof answer, 0) == sizeof answer &&
                            answer.header.nlmsg_type == SOCK_DIAG_BY_FAMILY;
    if (!has_answer) return std::nullopt;
    return socket_owner{answer.found.idiag_inode, answer.found.idiag_uid};
}

std::string text_of(const sockaddr_in &address) {
    return kov_sprintf(nullptr, "%08X:%04X", address.sin_addr.s_addr, ntohs(address.sin_port));
}

std::optional<socket_owner> look_in_list(const connection &asked) {
    const std::string here = text_of(asked.here), there = text_of(asked.there);
    for (const char *list : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        std::ifstream sockets(list);
        std::string rest, number, local, remote, state, queues, timer, retries;
        uid_t user;
        unsigned long timeout, inode;
        // The first line holds the column titles.
        std::getline(sockets, rest);
        while (sockets >> number >> local >> remote >> state >> queues >> timer >> retries >> user >> timeout >>
                   inode &&
               std::getline(sockets, rest))
            if (local.ends_with(there) && remote.ends_with(here)) return socket_owner{inode, user};
    }
    return std::nullopt;
}

} // namespace

std::optional<uid_t> user_at_other_end(int socket) {
    connection asked;
    socklen_t length = sizeof(sockaddr_in);
    if (getsockname(socket, reinterpret_cast<sockaddr *>(&asked.here), &length) != 0 ||
        getpeername(socket, reinterpret_cast<sockaddr *>(&asked.there), &length) != 0 ||
        asked.there.sin_family != AF_INET)
        return std::nullopt;
    std::optional<socket_owner> owner = ask_kernel(asked);
    // The list is read when the kernel gave no answer, not when it answered with inode 0.
    if (!owner) owner = look_in_list(asked);
    // The user beside inode 0 can be 0 as well, which would pass for root.
    return owner && owner->inode ? std::optional(owner->user) : std::nullopt;
}
