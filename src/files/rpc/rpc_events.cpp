#include "files/rpc/rpc_events.h"

#include "base/formatter.h"
#include "base/signal_items.h"
#include "files/rpc/rpc_links.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_prodding.h"

#include <cerrno>
#include <fcntl.h>
#include <iterator>
#include <unistd.h>

namespace {

rpc_event_registrar event_registrar;
rpc_event_generator event_generator;
rpc_foreign_program foreign_program;
rpc_signal_handler io_signal_handler;

constexpr const char *event_names[] = {"__PORT", "__PROD"};
volatile std::sig_atomic_t is_registered[std::size(event_names)];

// There is one SIGIO for all sockets, and no telling which one it is about.
void announce_connection(int sig) {
    rpc_post_event(rpc_port_event);
    if (io_signal_handler) io_signal_handler(sig);
}

} // namespace

int setup_async_rpc(rpc_event_registrar registrar, rpc_event_generator generator) {
    event_registrar = registrar;
    event_generator = generator;
    return 1;
}

int setup_prod_funcs(rpc_event_registrar registrar, rpc_event_generator generator, rpc_foreign_program function) {
    foreign_program = function;
    io_signal_handler = prod_signal_handler;
    return setup_async_rpc(registrar, generator);
}

int set_IO_signal_handler_func(rpc_signal_handler handler) {
    io_signal_handler = handler;
    return 1;
}

rpc_event_registrar call_prod_set_cback_func() {
    return event_registrar;
}
rpc_event_generator call_prod_event_gen_func() {
    return event_generator;
}
rpc_foreign_program call_prod_prod_frnpgm_func() {
    return foreign_program;
}
rpc_signal_handler call_IO_signal_handler_func() {
    return io_signal_handler;
}

void rpc_register_event(rpc_event event, rpc_event_callback callback) {
    if (event_registrar) event_registrar(event_names[event], callback);
    is_registered[event] = 1;
}

void rpc_post_event(rpc_event event) {
    if (event_generator && is_registered[event]) event_generator(event_names[event]);
}

void rpc_expect_notices() {
    tlm_set_signal_handler(SIGIO, announce_connection);
}

void rpc_ask_for_notice(int socket, const rpc_notice_messages &messages) {
    if (fcntl(socket, F_SETOWN, getpid()) != 0) kov_printf(messages.owner, errno);
    if (fcntl(socket, F_SETFL, fcntl(socket, F_GETFL) | O_ASYNC) != 0) kov_printf(messages.mode, errno);
}

int rpc_listen_with_notice(int *port, const rpc_notice_messages &messages) {
    *port = rpc_any_port;
    const int socket = rpc_listen(port);
    if (socket < 0) return -1;
    rpc_expect_notices();
    rpc_ask_for_notice(socket, messages);
    return socket;
}
