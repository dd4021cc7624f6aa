// The channel behind a partner's handle, on Unix: two pipes, and what is known about the process at their other end.
#pragma once
#include "files/channel/comm.h"
#include "files/channel/partner_process.h"

enum kov_process_kind { spawners_handle = 1, childs_handle = 2 };
constexpr int kov_process_magic = 0x50434821;

struct kov_process {
    int kind;
    int magic; // 0 once the handle is freed
    struct kov_process_dc *dc;
};

enum kov_channel_state { channel_new = 0, channel_opening = 1, channel_open = 3, channel_broken = 4 };

// What has come through the pipe and was not asked for yet: a small packet takes one system call, and so do several.
struct kov_read_ahead {
    int next, end;
    char bytes[4096];
};

struct kov_process_dc {
    int partner_pid;
    int partner_exist; // 0 once it is known to have gone
    int channel_stat;
    comm_channel *channel; // only the spawner has one
    int packet_left;       // bytes of the current packet that are still to be read
    comm_interface *interface;
    kov_read_ahead ahead;
};

// All return a kov_process_code, and do what the calls of partner_process.h say.
int Unix_kov_process_spawn(kov_process_dc **dc, int count, const char *const *arguments);
int Unix_kov_process_init(kov_process_dc **dc);
int Unix_kov_process_put(kov_process_dc *dc, const void *data, int length, int *count);
int Unix_kov_process_get(kov_process_dc *dc, void *buffer, int size, int wait, int *count);
void Unix_kov_process_free(kov_process_dc *dc);

bool UnixPartnerProcessExist(kov_process_dc *dc);
bool UnixChannelOpen(const kov_process_dc *dc);
int UnixDataWaiting(kov_process_dc *dc); // a code: data waiting, nothing sent, or a failure
