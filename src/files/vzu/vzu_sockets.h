// Handles on stream connections between hosts.
#pragma once
#include "files/vzu/vzu_handles.h"

#include <netinet/in.h>

struct vzu_listener {
    int socket;
    sockaddr_in address;
};

// Listens on all addresses of this host. port receives the port when it is 0.
int vzu_socket(int backlog, int *port, vzu_listener **listener);
int vzu_socket_close(vzu_listener **listener);

int vzu_connect(const char *host, int port, int access, int data_kind, int buffer_size, vzu_handle **handle);
int vzu_accept(const vzu_listener *listener, int access, int data_kind, int buffer_size, vzu_handle **handle);
