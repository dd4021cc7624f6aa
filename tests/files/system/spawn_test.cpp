/*
 * Checks how child processes start programs. spawn runs a function in a child whose result becomes
 * the exit status, and exec_program replaces that child by a program, or returns the error number
 * when it cannot. output_of joins the two: a caller sets the streams inside the child, and the
 * script's output comes back through a pipe.
 */
#include "files/system/spawn.h"

#include "base/trap_stack.h"
#include "files/system/io.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

namespace {

int status_of(pid_t child) {
    int status = -1;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    // A child that was ended by a signal gives -1, which cannot be mistaken for an exit code.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

// What a script writes to the end of a pipe that start gives it. $1 is the end's number.
template <class Start> std::string output_of(const char *script, Start start) {
    int ends[2];
    EXPECT_TRUE(open_pipe(ends));
    const std::string number = std::to_string(ends[1]);
    // The argument after the script becomes $0, so the number of the pipe's end becomes $1.
    const char *const arguments[] = {"sh", "-c", script, "sh", number.c_str(), nullptr};
    const pid_t child = spawn([&] {
        program_start program = {.path = "sh", .arguments = arguments, .searches_path = true};
        start(program, ends[1]);
        return exec_program(program);
    });
    // The parent has to give up its own writing end, or reading would wait for an end of input
    // that never comes.
    close(ends[1]);
    char output[100];
    const ssize_t length = read_all(ends[0], output, sizeof output);
    close(ends[0]);
    EXPECT_EQ(status_of(child), 0);
    return std::string(output, length);
}

} // namespace

TEST(Spawn, AProgramGetsTheStandardStreamsThatItIsGiven) {
    int input[2];
    ASSERT_TRUE(open_pipe(input));
    write_all(input[1], "text", 4);
    // With no writer left, cat meets the end of its input after the four bytes.
    close(input[1]);
    EXPECT_EQ(output_of("cat; echo x >&2",
                        [&](program_start &program, int end) {
                            program.input = input[0];
                            program.output = program.error = end;
                        }),
              "textx\n");
    close(input[0]);
}

TEST(Spawn, StandardStreamsCanChangePlaces) {
    EXPECT_EQ(output_of("echo to error >&2",
                        [](program_start &program, int end) {
                            // The pipe now stands at 1, and output and error ask for each other's
                            // places. Copying 2 to 1 first would overwrite the pipe before it
                            // could be copied to 2, so the old streams have to be kept aside.
                            dup2(end, STDOUT_FILENO);
                            program.output = STDERR_FILENO;
                            program.error = STDOUT_FILENO;
                        }),
              "to error\n");
}

TEST(Spawn, PipesReachAProgramOnlyWhenTheyArePassedOn) {
    // A closed descriptor makes the redirection fail. Its message is thrown away and "true" keeps
    // the exit code 0, which output_of demands.
    const char *const script = "{ echo here >/dev/fd/$1; } 2>/dev/null || true";
    EXPECT_EQ(output_of(script, [](program_start &, int) {}), "");
    // passed_on gets an address and a count, and exec_program runs after the lambda has returned,
    // so the number stands outside the lambda.
    int passed;
    EXPECT_EQ(output_of(script,
                        [&](program_start &program, int end) {
                            passed = end;
                            program.passed_on = {&passed, 1};
                        }),
              "here\n");
}

TEST(Spawn, AProgramThatCannotStartGivesItsError) {
    const char *const arguments[] = {"x", nullptr};
    const auto error_of = [&](const char *path) {
        return status_of(spawn([&] { return exec_program({.path = path, .arguments = arguments}); }));
    };
    // searches_path is not set, so "true" is a path relative to the current directory.
    EXPECT_EQ(error_of("true"), ENOENT); // not looked for in PATH
    EXPECT_EQ(error_of("/"), EACCES);
}

TEST(Spawn, AnErrorInTheChildStaysThere) {
    const pid_t test = getpid();
    // The child inherits the trap that surrounds it. If its error reached that trap, the child
    // would go on with this test as a second process, which the comparison of process numbers
    // would notice. The parent's own run counts as undisturbed.
    const int was_raised = trp_run(
        trap_memory_error, [&] { EXPECT_EQ(status_of(spawn([] { return trp_execute(trap_memory_error); })), 1); });
    EXPECT_EQ(getpid(), test);
    EXPECT_EQ(was_raised, 0);
}

TEST(Spawn, PipesStayClearOfTheStandardStreams) {
    EXPECT_EQ(status_of(spawn([] {
                  // A new pipe takes the lowest free numbers, which would be 0 and 1 after this.
                  // The streams are closed in a child, so the test keeps its own.
                  for (const int stream : {0, 1, 2})
                      close(stream);
                  int ends[2];
                  return open_pipe(ends) && ends[0] > 2 && ends[1] > 2 && write_all(ends[1], "x", 1) ? 0 : 1;
              })),
              0);
}
