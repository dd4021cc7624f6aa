/*
 * Starts child programs, connects them with the caller through pipes or existing handles, and
 * answers a few questions about the host and user. vzu_popen, vzu_exec and vzu_system all end in
 * vzu_int_create_process, which splits the command into words and runs it in a child with the
 * given descriptors. pipe_ends owns both ends of a pipe until take passes one to a handle, so an
 * early return closes what is left.
 */
#include "files/vzu/vzu_processes.h"

#include "base/host_services.h"
#include "base/pointer_lists.h"
#include "base/string_lists.h"
#include "base/text_conversions.h"
#include "files/system/spawn.h"
#include "files/vzu/misuse.h"

#include <algorithm>
#include <pwd.h>
#include <unistd.h>
#include <utility>

namespace {

// A pipe. The ends that nobody has taken are closed.
class pipe_ends {
public:
    // The values index ends, in the order in which pipe delivers its descriptors: reading is 0,
    // writing 1.
    enum end { reading, writing };

    pipe_ends() = default;
    ~pipe_ends() {
        for (const int descriptor : ends)
            if (descriptor >= 0) close(descriptor);
    }
    // A copy would close the same descriptors a second time.
    pipe_ends(const pipe_ends &) = delete;
    pipe_ends &operator=(const pipe_ends &) = delete;

    int open() { return open_pipe(ends) ? int{vzu_success} : vzu_map_error(); }
    // Gives -1 for a pipe that was never opened, which vzu_int_create_process reads as the
    // caller's own stream.
    int operator[](end which) const { return ends[which]; }
    void take(end which, int data_kind, int buffer_size, vzu_handle **handle) {
        const int access = which == reading ? vzu_for_reading : vzu_for_writing;
        // The exchange leaves -1 behind, so the destructor skips a descriptor that now belongs to
        // the handle.
        vzu_fdopen(std::exchange(ends[which], -1), -1, nullptr, access, vzu_pipe_end, data_kind, buffer_size, handle);
    }

private:
    int ends[2] = {-1, -1};
};

// Descriptors below 0 stand for the caller's own streams.
int vzu_int_create_process(const char *command, int input, int output, int error, process_handle **process) {
    char **words = xtext_from_string(command);
    xar_extend(&words, 1); // the null entry
    // The words are split before the child exists and released below by the caller's side, whether
    // the start succeeded or not. A command without words skips exec_program and ends like one
    // that can't be run. vzu_success therefore says only that there is a child, not that the
    // program was found.
    const pid_t child = spawn([=] {
        if (words[0])
            exec_program({.path = words[0],
                          .arguments = words,
                          .searches_path = true,
                          .input = input,
                          .output = output,
                          .error = error});
        dbg_crash_msg("vzu_int_create_process", "execvp () failed.");
        return 2;
    });
    xar_pblock_free(&words);
    if (child < 0) return vzu_fork_failed;
    if (process) *process = _UNIX_alloc_proc(child);
    return vzu_success;
}

} // namespace

int vzu_pipe(int write_data_kind, int read_data_kind, int write_buffer_size, int read_buffer_size,
             vzu_handle **write_handle, vzu_handle **read_handle) {
    pipe_ends ends;
    const int status = ends.open();
    if (status != vzu_success) return status;
    ends.take(ends.writing, write_data_kind, write_buffer_size, write_handle);
    ends.take(ends.reading, read_data_kind, read_buffer_size, read_handle);
    return vzu_success;
}

int vzu_popen(const char *command, int, int input_buffer_size, int output_buffer_size, vzu_handle **input,
              vzu_handle **output, process_handle **process) {
    pipe_ends to_child, from_child;
    int status = input ? to_child.open() : int{vzu_success};
    if (status == vzu_success && output) status = from_child.open();
    if (status == vzu_success) {
        // Output and errors share one descriptor and so arrive in a single stream. Without output
        // it is -1, and both stay those of the caller.
        const int results = from_child[pipe_ends::writing];
        status = vzu_int_create_process(command, to_child[pipe_ends::reading], results, results, process);
    }
    // On success too, the child's ends in this process are closed when the function returns. If
    // the writing end of from_child stayed open here, reading output would never come to its end,
    // even after the child has finished.
    if (status != vzu_success) return status;
    if (input) to_child.take(pipe_ends::writing, vzu_text, input_buffer_size, input);
    if (output) from_child.take(pipe_ends::reading, vzu_text, output_buffer_size, output);
    return vzu_success;
}

int vzu_exec(const char *command, vzu_handle *input, vzu_handle *output, vzu_handle *error, process_handle **process) {
    vzu_handle *const handles[] = {input, output, error};
    int descriptors[3];
    for (int stream = 0; stream < 3; stream++) {
        // A null handle becomes -1. Handles are flushed before the child starts, so text still in
        // a buffer comes ahead of what the program writes; if a flush fails, no program is
        // started.
        descriptors[stream] = handles[stream] ? vzu_descriptor_of(handles[stream]) : -1;
        if (!handles[stream]) continue;
        // The program goes on where the caller is.
        if (const int status = vzu_fflush(handles[stream]); status != vzu_success) return status;
    }
    return vzu_int_create_process(command, descriptors[0], descriptors[1], descriptors[2], process);
}

int vzu_system(const char *command, process_handle **process) {
    return vzu_exec(command, nullptr, nullptr, nullptr, process);
}

int vzu_get_arg_max(long *value) {
    *value = sysconf(_SC_ARG_MAX);
    return *value >= 0 ? int{vzu_success} : vzu_map_error();
}

static narrow_destination room_of(char *buffer, int size) {
    // A negative size becomes 0; cast directly, -1 would turn into the largest size_t.
    return {buffer, static_cast<std::size_t>(std::max(size, 0))};
}

int vzu_get_computer_name(char *buffer, int size) {
    if (get_hostname(buffer, size)) return 1;
    cut_text(room_of(buffer, size), "UnknownComputer");
    return 0;
}

int vzu_get_user_name(char *buffer, int size) {
    // This is the real user, whereas file permissions are judged by the effective one. The entry
    // lies in storage that a later getpwuid may overwrite, so the name is copied at once.
    const passwd *user = getpwuid(getuid());
    if (user && store_text(room_of(buffer, size), user->pw_name)) return 1;
    if (user) dbg_crash_msg("vzu_get_user_name", "OVERFLOW");
    cut_text(room_of(buffer, size), "UnknownUser");
    return 0;
}
