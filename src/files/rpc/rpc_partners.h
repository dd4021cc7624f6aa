// Who may connect. Partners are on a host that a channel names, or whose requests this server has served. On this
// machine they are programs of the same user, of root, or of whoever is called. Nobody else gets an answer, and where
// all partners are on this machine, nobody else can ask.
//
// Servers of the RPC library are the exception: the port mapper tells every host about them, and they serve whoever can
// reach them. They only check that a request comes from the host to which its result is to go, and that the one who
// ends the service may. A server that isn't meant for everybody needs a network that keeps strangers out.
#pragma once
#include <netinet/in.h>

bool rpc_find_host(const char *host, sockaddr_in *address); // this machine by its loopback address; also for ""

// The other end of a connected socket.
bool rpc_comes_from(int socket, const char *host);
bool rpc_comes_from_partner(int socket);
void rpc_take_for_partner(int socket); // from now on, all that comes from its host

bool rpc_comes_from_owner(int socket);                 // may end a service: on this machine, its user and root
bool rpc_have_same_user(int socket, int other_socket); // both on this machine

// The address to listen on for all hosts that channels name.
in_addr rpc_listening_address();
bool rpc_listens_there(int socket); // on that address still

// Listening sockets, or -1. In the first call the port may be rpc_any_port, and is stored then; in the second it is 0
// for any.
int rpc_listen(int *port);
int rpc_listen_on(in_addr address, int port);

// -1 also when a stranger was dropped; errno is ECONNREFUSED then. Who leaves at once can't be told from other users of
// this machine.
int rpc_accept_partner(int listening_socket, bool may_have_left = false);
int rpc_connect(const char *host, int port);
