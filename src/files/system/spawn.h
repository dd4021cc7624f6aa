// Child processes: functions that run in one, and programs that take one over.
//
//     int ends[2];
//     open_pipe(ends);
//     const pid_t child = spawn([&] {
//         exec_program({.path = "sort", .arguments = arguments, .searches_path = true, .output = ends[1]});
//         return 1; // there is no such program
//     });
#pragma once
#include <span>
#include <sys/types.h>

// Runs work in a child process, which ends with the status that work returns. The caller's traps, exit handlers and
// buffered output stay out of it. Returns the child's id, or -1 when there can be no further process.
pid_t spawn_(int (*work)(void *), void *data);

template <class Work> pid_t spawn(Work work) {
    return spawn_([](void *data) -> int { return (*static_cast<Work *>(data))(); }, &work);
}

struct program_start {
    const char *path;
    const char *const *arguments;            // the name of the program first, a null pointer last
    bool searches_path = false;              // looks for a path without "/" in the directories of PATH
    int input = -1, output = -1, error = -1; // what becomes the standard streams; -1 leaves them as they are
    std::span<const int> passed_on = {};     // descriptors that the program gets, also those marked close-on-exec
};

// Turns this process into the program. Returns only when that fails, and then the error number.
int exec_program(const program_start &start);

// A pipe (read end first) that programs inherit only when it is passed on. The ends are never standard streams, also
// when this process has closed its own. False on failure, with errno.
bool open_pipe(int (&ends)[2]);
