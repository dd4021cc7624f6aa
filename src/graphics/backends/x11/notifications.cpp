#include "graphics/backends/x11/notifications.h"

#include "base/depot.h"
#include "base/diagnostics.h"
#include "base/plain_output.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <cstdio>
#include <cstring>

#include <poll.h>

namespace {

struct notification {
    char name[16];
    int words[2];
};
static_assert(sizeof(notification) == 24);

depot *queue_of_notifications;

void fail(const char *message) {
    std::fprintf(stderr, "%s\n", message);
    if (!user_run_mode()) crash();
}

int waiting(const char *complaint) {
    int count = 0;
    if (queue_of_notifications && depot_new_requests(queue_of_notifications, &count) != depot_ok) {
        fail(complaint);
        return 0;
    }
    return count;
}

Atom notification_atom(Display *display) {
    static const Atom atom = XInternAtom(display, "X_Notify", False);
    return atom;
}

void send(const window_info &target, const notification &request) {
    XEvent event = {};
    event.xclient.type = ClientMessage;
    event.xclient.window = target.window;
    event.xclient.message_type = notification_atom(target.display);
    event.xclient.format = 8;
    std::memcpy(event.xclient.data.b, request.name, sizeof request.name);
    XSendEvent(target.display, target.window, True, 0, &event);
}

} // namespace

int x11_init_async_queue(int value) {
    constexpr int producers = 2, consumers = 1, capacity = 10;
    if (!queue_of_notifications)
        queue_of_notifications = depot_init(producers, consumers, capacity, sizeof(notification), 0);
    if (!queue_of_notifications) {
        std::fprintf(stderr, "x11_init_async_queue: could not initialize depot.\n");
        crash();
    }
    return value;
}

const char *x_notify(const char *name, int first, int second) {
    notification request = {{}, {first, second}};
    std::strncpy(request.name, name, sizeof request.name - 1);
    x11_init_async_queue(0);
    const int status = depot_produce(queue_of_notifications, &request);
    if (status != depot_ok && status != depot_queue_full) fail("x_notify: depot_produce() failed.");
    return name;
}

int x_send_waiting_notifications() {
    const int count = waiting("send_notify: depot_new_requests() failed.");
    const graph_window *const messages = count ? drawing_window(get_message_window_ptr()) : nullptr;
    if (!messages || !messages->device) return 1;
    notification request;
    for (int i = 0; i < count && depot_consume(queue_of_notifications, &request) == depot_ok; ++i)
        send(*messages->device, request);
    XFlush(messages->device->display);
    return 1;
}

bool x_deliver_notification(const XClientMessageEvent &message) {
    if (message.message_type != notification_atom(message.display)) return false;
    char name[sizeof message.data.b + 1] = {};
    std::memcpy(name, message.data.b, sizeof message.data.b);
    handle_notify_CB(name);
    return true;
}

void handle_first_notify_CB() {
    constexpr int pause = 10; // ms
    notification request;
    if (waiting("handle_first_notify_CB: depot_new_requests() failed.") &&
        depot_consume(queue_of_notifications, &request) == depot_ok) {
        handle_notify_CB(request.name);
        return;
    }
    poll(nullptr, 0, pause);
}
