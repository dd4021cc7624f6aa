#include "files/channel/partner_process.h"

#include "base/memory_blocks.h"
#include "files/channel/partner_channel.h"

#include <cstdio>

namespace {

bool is_valid(const kov_process *handle) {
    return handle && handle->magic == kov_process_magic;
}

// Makes a handle for the channel that open fills in. Without a channel there is no handle.
template <class Open> int make_handle(kov_process **result, int kind, Open open) {
    auto handle = static_cast<kov_process *>(getmem_null(sizeof(kov_process)));
    if (!handle) return kov_process_no_memory;
    *handle = {kind, kov_process_magic, nullptr};
    const int code = open(&handle->dc);
    if (code == kov_process_ok)
        *result = handle;
    else
        rlsmem(handle);
    return code;
}

struct code_text {
    int code;
    const char *text;
};
constexpr code_text code_texts[] = {
    {kov_process_ok, "Normal successful completion"},
    {kov_process_data_waiting, "There is data to be read"},
    {kov_process_no_channel, "There is not a communication channel between the processes"},
    {kov_process_partner_gone, "The communication partner has exited"},
    {kov_process_nothing_sent, "No packet sent from partner"},
    {kov_process_bad_parameter, "Bad parameter passed into routine"},
    {kov_process_parent_alive, "Parent is still alive"},
    {kov_process_pipe_full, "There was not enough room in the pipe for the full message"},
    {kov_process_too_large, "Message to be sent is too large for the pipe"},
    {kov_process_not_spawned, "The current process is not a child of a kov_process_spawn"},
    {kov_process_second_init, "Child initialisation performed prevoiusly"},
    {kov_process_no_memory, "Bad memory allocation"},
    {kov_process_dependent_error, "Dependent level error"},
    {kov_process_not_supported, "kov_process is not supported on this operating system"},
};

} // namespace

int kov_process_spawn(kov_process **handle, int count, const char *const *arguments) {
    if (!handle) return kov_process_bad_parameter;
    *handle = nullptr;
    if (count < 1 || !arguments || !arguments[0]) return kov_process_bad_parameter;
    return make_handle(handle, spawners_handle,
                       [&](kov_process_dc **dc) { return Unix_kov_process_spawn(dc, count, arguments); });
}

int kov_process_init(kov_process **handle) {
    static bool is_child_initialised;
    if (!handle) return kov_process_bad_parameter;
    *handle = nullptr;
    if (is_child_initialised) return kov_process_second_init;
    is_child_initialised = true;
    return make_handle(handle, childs_handle, Unix_kov_process_init);
}

int kov_process_put(kov_process *handle, const void *data, int length, int *count) {
    int sent = 0;
    const bool is_good = is_valid(handle) && data && length >= 0;
    const int code = is_good ? Unix_kov_process_put(handle->dc, data, length, &sent) : kov_process_bad_parameter;
    if (count) *count = sent;
    return code;
}

int kov_process_get(kov_process *handle, void *buffer, int size, int wait, int *count) {
    int received = 0;
    const bool is_good = is_valid(handle) && buffer && size > 0;
    const int code =
        is_good ? Unix_kov_process_get(handle->dc, buffer, size, wait, &received) : kov_process_bad_parameter;
    if (count) *count = received;
    return code;
}

int kov_process_status(kov_process *handle) {
    if (!is_valid(handle)) return kov_process_bad_parameter;
    if (!UnixPartnerProcessExist(handle->dc)) return kov_process_partner_gone;
    if (!UnixChannelOpen(handle->dc)) return kov_process_no_channel;
    return UnixDataWaiting(handle->dc);
}

int kov_process_free(kov_process *handle) {
    if (!is_valid(handle)) return kov_process_bad_parameter;
    if (handle->kind != spawners_handle && UnixChannelOpen(handle->dc)) return kov_process_parent_alive;
    handle->magic = 0;
    Unix_kov_process_free(handle->dc);
    rlsmem(handle);
    return kov_process_ok;
}

const char *kov_process_errstr(int code) {
    for (const code_text &row : code_texts)
        if (row.code == code) return row.text;
    static char unknown[40];
    std::snprintf(unknown, sizeof unknown, "Unknown error code %d", code);
    return unknown;
}
