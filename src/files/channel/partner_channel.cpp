#include "files/channel/partner_channel.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/host_services.h"
#include "base/memory_blocks.h"
#include "files/channel/startup_query.h"
#include "files/system/spawn.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace {

template <class... Arguments> void kovp_error(const char *format, const Arguments &...args) {
    if (get_run_mode() == 0) return;
    std::fputs("KOV P> ", stderr);
    kov_fprintf(stderr, format, args...);
}

// The error of a system call that failed, 0 when none did.
int kovp_get_error_status(const comm_status &status) {
    return status.code == comm_system_error ? status.saved_errno : 0;
}

// True when there was nothing to report.
bool report_error(const comm_status &status) {
    if (status.code == comm_ok) return true;
    if (status.code < comm_ok || status.code > comm_invalid_argument)
        std::fprintf(stderr, "Error status %d out of range.\n", status.code);
    else
        std::fprintf(stderr, "Error: %s\n", comm_status_text[status.code]);
    if (status.code == comm_system_error) std::fprintf(stderr, "%s\n", std::strerror(status.saved_errno));
    return false;
}

kov_process_dc *new_record() {
    return static_cast<kov_process_dc *>(getmem_null(sizeof(kov_process_dc)));
}

// Registers or finds the child's address.
int ask_name_service(int request, comm_address *address) {
    const char *const version = "G-01-07";
    char query[500];
    int status = nsvc_failure;
    if (nsvc_format_query(version, version, kov_getpid(), "Unix_kov_process_spawn", request, "PPchild", query,
                          sizeof query))
        nsvc_query(0, query, address, sizeof *address, &status);
    return status;
}

// A process that only inherits the environment of a partner has another id, and is none.
bool UnixIsSpawnedChild() {
    static int is_spawned_child = 2; // not known yet
    comm_address address;
    if (is_spawned_child == 2) is_spawned_child = ask_name_service(nsvc_request_address, &address) == nsvc_ok;
    return is_spawned_child;
}

// Partners whose handle was freed while they still ran. Nobody else waits for them, and they would stay in the table of
// processes.
std::vector<pid_t> &former_partners() {
    static std::vector<pid_t> all;
    return all;
}
void collect_former_partners() {
    std::erase_if(former_partners(), [](pid_t partner) { return waitpid(partner, nullptr, WNOHANG) != 0; });
}

// A child that has ended exists until its state is collected. Other children are left to those who started them.
bool is_running(const kov_process_dc *dc) {
    const bool is_our_child = dc->channel != nullptr;
    const pid_t ended = is_our_child ? waitpid(dc->partner_pid, nullptr, WNOHANG) : -1;
    if (ended >= 0) return ended == 0;
    return kill(dc->partner_pid, 0) == 0 || errno == EPERM; // a process of another user exists, too
}

// In the child, which keeps its id when it becomes the partner's program.
int become_partner(comm_address *own, int count, const char *const *arguments) {
    if (!report_error({ask_name_service(nsvc_register_address, own), 0})) return 1;
    std::vector<const char *> list(arguments, arguments + count);
    list.push_back(nullptr);
    const int ends[] = {own->first.read, own->second.write};
    const int error = exec_program({.path = list[0], .arguments = list.data(), .passed_on = ends});
    if (error == ENOENT)
        std::fprintf(stderr, "Cannot exec %s - No such file or directory\n", list[0]);
    else
        kovp_error("Child: execv failed, errno = %d\n", error);
    return 1;
}

// Creates the channel and starts the partner. On failure the ends that are still open are those in the addresses.
bool start_partner(kov_process_dc *dc, const comm_address_pair &addresses, int count, const char *const *arguments) {
    const int kind = comm_pipe;
    comm_status status;
    dc->channel = comm_channel_create(&kind, &status);
    if (!report_error(status)) return false;
    comm_channel_to_address(dc->channel, &addresses, &status);
    if (!report_error(status)) return false;

    dc->partner_pid = spawn([&] { return become_partner(addresses.child, count, arguments); });
    if (dc->partner_pid < 0) {
        kovp_error("Unix_kov_process_spawn: fork failed, errno = %d\n", errno);
        return false;
    }
    dc->partner_exist = 1;
    dc->channel_stat = channel_opening;
    comm_invalidate_this_proc(addresses.child, &status);
    dc->interface = comm_interface_open(addresses.spawner, 0, 0, comm_read_and_write, &status);
    return report_error(status);
}

// For a channel that failed: the code says whether the partner has gone, too.
int break_channel(kov_process_dc *dc) {
    dc->channel_stat = channel_broken;
    return UnixPartnerProcessExist(dc) ? kov_process_no_channel : kov_process_partner_gone;
}

int check_channel(const kov_process_dc *dc) {
    if (!dc->partner_exist) return kov_process_partner_gone;
    return UnixChannelOpen(dc) ? kov_process_ok : kov_process_no_channel;
}

int read_pipe(kov_process_dc *dc, void *buffer, int size, int *count) {
    comm_status status;
    comm_stream_blocking_read(dc->interface, buffer, size, count, &status);
    if (report_error(status)) return kov_process_ok;
    *count = 0;
    return break_channel(dc);
}

// Waits only when nothing is there. The count is 0 when the partner has closed its end.
int UnixChannelRead(kov_process_dc *dc, void *buffer, int size, int *count) {
    kov_read_ahead &ahead = dc->ahead;
    if (ahead.next == ahead.end) {
        if (size >= static_cast<int>(sizeof ahead.bytes)) return read_pipe(dc, buffer, size, count);
        ahead.next = 0;
        const int code = read_pipe(dc, ahead.bytes, sizeof ahead.bytes, &ahead.end);
        if (code != kov_process_ok) return code;
    }
    *count = std::min(size, ahead.end - ahead.next);
    std::memcpy(buffer, ahead.bytes + ahead.next, *count);
    ahead.next += *count;
    return kov_process_ok;
}

// Whether there is something in the pipe. The end of the input looks like that.
int look_into_pipe(kov_process_dc *dc) {
    const timeval at_once = {};
    comm_status status;
    int is_ready;
    comm_wait_for_ready_desc(1, &dc->interface, &is_ready, 0, nullptr, nullptr, 0, nullptr, nullptr, &at_once, &status);
    if (status.code == comm_ok) return is_ready ? kov_process_ok : kov_process_nothing_sent;
    if (!UnixPartnerProcessExist(dc)) return kov_process_partner_gone;
    kovp_error("synchronise_with_partner: select failed, error = %d\n", kovp_get_error_status(status));
    return kov_process_dependent_error;
}

// Whether a packet has begun.
int synchronise_with_partner(kov_process_dc *dc) {
    return dc->ahead.next < dc->ahead.end ? int{kov_process_ok} : look_into_pipe(dc);
}

// Takes what has come out of the pipe until so many bytes are at hand. At the end of the input there are fewer.
int gather(kov_process_dc *dc, int wanted) {
    kov_read_ahead &ahead = dc->ahead;
    wanted = std::min(wanted, static_cast<int>(sizeof ahead.bytes));
    while (ahead.end - ahead.next < wanted) {
        if (const int code = look_into_pipe(dc)) return code;
        std::memmove(ahead.bytes, ahead.bytes + ahead.next, ahead.end - ahead.next);
        ahead.end -= std::exchange(ahead.next, 0);
        int count;
        const int code =
            read_pipe(dc, ahead.bytes + ahead.end, static_cast<int>(sizeof ahead.bytes) - ahead.end, &count);
        if (code != kov_process_ok || count == 0) return code;
        ahead.end += count;
    }
    return kov_process_ok;
}

// For those who don't wait: a partner may stop in the middle of a packet. What is longer than the bytes that can be
// kept begins as soon as these are there.
int gather_packet(kov_process_dc *dc, int size) {
    const kov_read_ahead &ahead = dc->ahead;
    int length = dc->packet_left, header = 0;
    if (length == 0) {
        header = sizeof length;
        const int code = gather(dc, header);
        if (code != kov_process_ok || ahead.end - ahead.next < header) return code;
        std::memcpy(&length, ahead.bytes + ahead.next, sizeof length);
    }
    return gather(dc, header + std::clamp(length, 0, std::min<int>(size, sizeof ahead.bytes)));
}

// Reads the length of the next packet. One of 0 or less is a packet without contents.
int begin_packet(kov_process_dc *dc) {
    int length;
    char *place = reinterpret_cast<char *>(&length), *const end = place + sizeof length;
    while (place < end) {
        int count;
        const int code = UnixChannelRead(dc, place, static_cast<int>(end - place), &count);
        if (code != kov_process_ok) return code;
        if (count == 0) {
            kovp_error("Unix_kov_process_get: Failed to read pkt size\n");
            return kov_process_dependent_error;
        }
        place += count;
    }
    dc->packet_left = std::max(length, 0);
    return kov_process_ok;
}

} // namespace

int Unix_kov_process_spawn(kov_process_dc **result, int count, const char *const *arguments) {
    collect_former_partners();
    kov_process_dc *dc = new_record();
    if (!dc) return kov_process_no_memory;
    comm_address spawner = {comm_pipe, spawner_side, {-1, -1}, {-1, -1}}, child = spawner;
    if (start_partner(dc, {&spawner, &child}, count, arguments)) {
        dc->channel_stat = channel_open;
        *result = dc;
        return kov_process_ok;
    }
    comm_status status;
    comm_invalidate_this_proc(&child, &status);
    comm_invalidate_this_proc(&spawner, &status);
    Unix_kov_process_free(dc);
    return kov_process_dependent_error;
}

int Unix_kov_process_init(kov_process_dc **result) {
    if (!UnixIsSpawnedChild()) return kov_process_not_spawned;
    kov_process_dc *dc = new_record();
    if (!dc) return kov_process_no_memory;
    comm_address own;
    comm_status status = {ask_name_service(nsvc_request_address, &own), 0};
    if (status.code == nsvc_ok) dc->interface = comm_interface_open(&own, 0, 0, comm_read_and_write, &status);
    if (!report_error(status)) {
        Unix_kov_process_free(dc);
        return kov_process_dependent_error;
    }
    dc->partner_pid = getppid();
    dc->partner_exist = 1;
    dc->channel_stat = channel_open;
    *result = dc;
    return kov_process_ok;
}

int Unix_kov_process_put(kov_process_dc *dc, const void *data, int length, int *count) {
    if (!UnixChannelOpen(dc)) return kov_process_no_channel;
    // What fits goes out at once with the length: the partner then never finds half a small packet.
    char start[PIPE_BUF];
    const int in_start = std::min(length, static_cast<int>(sizeof start - sizeof length));
    std::memcpy(start, &length, sizeof length);
    std::memcpy(start + sizeof length, data, in_start);
    comm_status status;
    int written;
    comm_stream_blocking_write(dc->interface, start, static_cast<int>(sizeof length) + in_start, &written, &status);
    if (status.code == comm_ok && in_start < length)
        comm_stream_blocking_write(dc->interface, static_cast<const char *>(data) + in_start, length - in_start,
                                   &written, &status);
    if (report_error(status)) {
        *count = length;
        return kov_process_ok;
    }
    return kovp_get_error_status(status) == EPIPE ? break_channel(dc) : kov_process_dependent_error;
}

int Unix_kov_process_get(kov_process_dc *dc, void *buffer, int size, int wait, int *count) {
    int code = check_channel(dc);
    if (code == kov_process_ok && !wait) code = gather_packet(dc, size);
    if (code == kov_process_ok && dc->packet_left == 0) code = begin_packet(dc);
    if (code != kov_process_ok) return code;

    char *place = static_cast<char *>(buffer), *const end = place + std::min(size, dc->packet_left);
    while (place < end && code == kov_process_ok) {
        int read = 0;
        code = UnixChannelRead(dc, place, static_cast<int>(end - place), &read);
        if (code == kov_process_ok && read == 0) code = break_channel(dc); // the rest of the packet will never come
        place += read;
        dc->packet_left -= read;
    }
    *count = static_cast<int>(place - static_cast<char *>(buffer));
    return *count > 0 ? kov_process_ok : code; // the next call finds the channel as it is now
}

void Unix_kov_process_free(kov_process_dc *dc) {
    comm_status status;
    comm_interface_close(&dc->interface, 0, 0, 0, &status);
    if (dc->channel && dc->partner_exist) former_partners().push_back(dc->partner_pid);
    comm_channel_destroy(&dc->channel, 0, 0, 0, nullptr, &status);
    rlsmem(dc);
    collect_former_partners();
}

bool UnixPartnerProcessExist(kov_process_dc *dc) {
    if (dc->partner_exist && is_running(dc)) return true;
    dc->channel_stat = channel_broken;
    dc->partner_exist = 0;
    return false;
}

bool UnixChannelOpen(const kov_process_dc *dc) {
    return dc->channel_stat == channel_open;
}

int UnixDataWaiting(kov_process_dc *dc) {
    if (dc->packet_left > 0) return kov_process_data_waiting;
    const int code = synchronise_with_partner(dc);
    return code == kov_process_ok ? kov_process_data_waiting : code;
}
