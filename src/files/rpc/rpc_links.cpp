/*
 * Puts stdio streams and XDR coders on descriptors, sockets or given streams, and opens and closes
 * them by the kind of link. A socket link first listens or knows a host and port;
 * wait_for_rpc_connection or make_async_connection then gives it streams, and close_rpc_connection
 * takes them away after the call. For the other kinds these functions only change is_connected.
 */
#include "files/rpc/rpc_links.h"

#include "files/rpc/rpc_partners.h"
#include "files/system/io.h"

#include <cerrno>
#include <cstdint>
#include <fcntl.h>
#include <unistd.h>

namespace {

// The streams read and write through these, so that signals don't cut messages and a partner that has gone is an error
// and no signal.
int descriptor(void *cookie) {
    return static_cast<int>(reinterpret_cast<std::intptr_t>(cookie));
}
ssize_t read_some(void *cookie, char *buffer, std::size_t size) {
    ssize_t count;
    // Only a signal repeats the read. End of input, and a receive limit that has run out, go back
    // to stdio.
    do
        count = read(descriptor(cookie), buffer, size);
    while (count < 0 && errno == EINTR);
    return count;
}
ssize_t write_whole(void *cookie, const char *data, std::size_t size) {
    // A cookie stream expects 0 for a failed write, not a negative count.
    return write_to_partner(descriptor(cookie), data, size) ? static_cast<ssize_t>(size) : 0;
}
int close_descriptor(void *cookie) {
    return close(descriptor(cookie));
}

std::FILE *open_stream(int fd, const char *mode) {
    // The descriptor itself is stored in the pointer, so there is nothing to allocate or to free.
    const auto cookie = reinterpret_cast<void *>(static_cast<std::intptr_t>(fd));
    return fopencookie(cookie, mode, {read_some, write_whole, nullptr, close_descriptor});
}

int use_streams(rpc_stream_link *link, std::FILE *read_stream, std::FILE *write_stream) {
    link->read_stream = read_stream;
    link->write_stream = write_stream;
    xdrstdio_create(&link->encoder, write_stream, XDR_ENCODE);
    xdrstdio_create(&link->decoder, read_stream, XDR_DECODE);
    return link->is_connected = 1;
}

int open_streams(rpc_stream_link *link, int read_fd, int write_fd) {
    link->read_fd = read_fd;
    link->write_fd = write_fd;
    return use_streams(link, open_stream(read_fd, "r"), open_stream(write_fd, "w"));
}

int close_streams(rpc_stream_link *link) {
    // Both streams are opened and closed together, so one null pointer shows that nothing is open,
    // and closing twice does no harm.
    if (!link->write_stream) return 1;
    // Closing writes what is still buffered, so this result tells whether the last output got out.
    const bool has_written = std::fclose(link->write_stream) == 0;
    std::fclose(link->read_stream);
    link->write_stream = link->read_stream = nullptr;
    link->read_fd = link->write_fd = -1;
    return has_written;
}

} // namespace

int get_streams_from_fds(int kind, int read_fd, int write_fd, rpc_stream_link *link) {
    link->is_connected = 0;
    if (kind == rpc_socket_link)
        link->listening_socket = rpc_listen(&link->port);
    else
        open_streams(link, read_fd, write_fd);
    link->kind = kind;
    // Only a socket link can fail here. Its streams come later, with the connection.
    return kind != rpc_socket_link || link->listening_socket >= 0;
}

int get_streams_from_fds(int kind, std::FILE *read_stream, std::FILE *write_stream, rpc_stream_link *link) {
    link->kind = kind;
    return use_streams(link, read_stream, write_stream);
}

int rpc_use_socket(rpc_stream_link *link, int socket) {
    // Each stream closes its own descriptor. With one number for both, the second fclose would
    // close it again, perhaps after something else had got it.
    return socket >= 0 && open_streams(link, socket, fcntl(socket, F_DUPFD_CLOEXEC, 0));
}

bool rpc_has_input(const rpc_stream_link &link) {
    // In glibc's FILE, what was read ahead and not yet used lies between these two pointers.
    return link.read_stream && link.read_stream->_IO_read_ptr < link.read_stream->_IO_read_end;
}

int wait_for_rpc_connection(rpc_stream_link *link) {
    if (link->kind != rpc_socket_link || link->is_connected) return link->is_connected = 1;
    int socket;
    // A stranger or a caller that gave up doesn't end the wait. After other errors the socket is
    // -1, and the result 0.
    do
        socket = rpc_accept_partner(link->listening_socket);
    while (socket < 0 && (errno == EINTR || errno == ECONNABORTED || errno == ECONNREFUSED));
    return rpc_use_socket(link, socket);
}

int make_async_connection(rpc_stream_link *link) {
    if (link->kind != rpc_socket_link || link->is_connected) return link->is_connected = 1;
    return rpc_use_socket(link, rpc_connect(link->host, link->port));
}

int close_rpc_connection(rpc_stream_link *link) {
    link->is_connected = 0;
    return link->kind != rpc_socket_link || close_streams(link);
}

int flush_rpc_connection(rpc_stream_link *link, std::FILE *stream) {
    return link->kind == rpc_no_link || std::fflush(stream) == 0;
}

void rpc_end_link(rpc_stream_link *link) {
    // Streams that were handed over ready-made stay open.
    if (link->kind != rpc_stdio_link) close_streams(link);
    if (link->listening_socket >= 0) close(link->listening_socket);
    link->listening_socket = -1;
    link->is_connected = 0;
}
