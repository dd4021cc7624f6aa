// Requests to run callbacks, from code that must not do so itself: it may have interrupted anything. They wait in a
// queue until the event loop sends them to the program's own window.
#pragma once
#include "graphics/backends/x_device.h"

int x11_init_async_queue(int value);
const char *x_notify(const char *name, int first, int second);   // dropped when the queue is full
int x_send_waiting_notifications();                              // answers 1
bool x_deliver_notification(const XClientMessageEvent &message); // false for other messages
