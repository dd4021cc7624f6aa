// Packets between a program and one partner that it starts as its child:
//
//     kov_process *browser;                             kov_process *modeller;
//     kov_process_spawn(&browser, 3, arguments);        kov_process_init(&modeller);
//     kov_process_put(browser, text, size, nullptr);    kov_process_get(modeller, buffer, size, 1, &count);
//
// On the pipe, a packet is its length (4 bytes in the host's order) and that many bytes.
#pragma once

struct kov_process;

enum kov_process_code {
    kov_process_ok = 0,
    kov_process_data_waiting = 1,
    kov_process_no_channel = 1001,
    kov_process_partner_gone = 1002,
    kov_process_nothing_sent = 1003,
    kov_process_bad_parameter = 2001,
    kov_process_parent_alive = 2002,
    kov_process_pipe_full = 2003,
    kov_process_too_large = 2004,
    kov_process_not_spawned = 2005,
    kov_process_second_init = 2006,
    kov_process_no_memory = 3002,
    kov_process_dependent_error = 3003,
    kov_process_not_supported = 3004,
};

// Starts the program arguments[0], a path, and does not wait for it: one that can't be started shows later as a partner
// that has gone. The handle is null on failure.
int kov_process_spawn(kov_process **handle, int count, const char *const *arguments);

// Opens the channel to the process that started this program. Only the first call does; without such a process, it
// returns kov_process_not_spawned. The handle is null on failure.
int kov_process_init(kov_process **handle);

// Sends one packet. It waits while the pipe is full. The count, which may be null, is 0 on failure.
int kov_process_put(kov_process *handle, const void *data, int length, int *count);

// Reads the next packet whole, or as much of it as the buffer holds: the following calls get the rest, and meanwhile
// the status is kov_process_data_waiting. A partner that dies in the middle leaves a part. With wait 0 the answer is
// kov_process_nothing_sent as long as that has not come, of which up to 4 KB are awaited. The count, which may be null,
// is 0 on failure and for an empty packet.
int kov_process_get(kov_process *handle, void *buffer, int size, int wait, int *count);

// Data is also waiting when the partner has closed its end: the next kov_process_get then fails.
int kov_process_status(kov_process *handle);

// Closes the channel, by which the partner learns that it is alone. A child can't leave a channel that is still open:
// kov_process_parent_alive.
int kov_process_free(kov_process *handle);

// The text for an unknown code is valid until the next call.
const char *kov_process_errstr(int code);
