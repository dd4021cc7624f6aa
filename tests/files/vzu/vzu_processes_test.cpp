/*
 * Starts real commands through the process functions and checks what passes through their handles
 * and the status they end with. A test starts a child, fills or drains the handles it shares with
 * it, and then waits in one helper that also frees the process handle, so each handle goes there
 * once. A name buffer that is too small is expected to give 0.
 */
#include "files/vzu/vzu_processes.h"

#include "base/diagnostics.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

namespace {

// The start value of -1000 is no possible exit status, so a wait that writes nothing fails the
// comparison in the caller.
int status_of(process_handle *process) {
    int status = -1000;
    EXPECT_EQ(kov_wait_for_subproc(1, &process, &status), 0);
    kov_free_proc_handle(process);
    return status;
}

} // namespace

TEST(VzuProcesses, AProgramIsWrittenToAndRead) {
    const temporary_directory directory;
    vzu_handle *input, *output;
    process_handle *process;
    ASSERT_EQ(vzu_popen("sort -r", 0, 100, 100, &input, &output, &process), vzu_success);
    EXPECT_EQ(vzu_fputs(input, "one\ntwo\n"), vzu_success);
    // The input has to be closed before the first read: sort prints nothing until its input ends,
    // so both sides would wait for each other.
    EXPECT_EQ(vzu_fclose(&input), vzu_success);
    char text[20];
    EXPECT_EQ(vzu_fgets(output, text, sizeof text), vzu_success);
    EXPECT_STREQ(text, "two\n");
    EXPECT_EQ(vzu_fgets(output, text, sizeof text), vzu_success);
    EXPECT_EQ(vzu_fgets(output, text, sizeof text), vzu_end_of_file);
    vzu_fclose(&output);
    EXPECT_EQ(status_of(process), 0);
}

TEST(VzuProcesses, AProgramGoesOnWhereTheHandlesAre) {
    const temporary_directory directory;
    write_file("in.txt", "first\nsecond\nthird\n");
    vzu_handle *input, *output;
    vzu_fopen("in.txt", vzu_open_read, vzu_text, 100, &input);
    vzu_fopen("out.txt", vzu_open_new, vzu_text, 100, &output);
    char line[20];
    vzu_fgets(input, line, sizeof line);
    vzu_fputs(output, "rest:\n");
    process_handle *process;
    // One buffer of 100 bytes has room for all 19 bytes of in.txt, yet cat must begin at "second",
    // behind the line already taken, and its output must come after the buffered "rest:".
    EXPECT_EQ(vzu_exec("cat", input, output, nullptr, &process), vzu_success);
    EXPECT_EQ(status_of(process), 0);
    vzu_fclose(&input);
    vzu_fclose(&output);
    EXPECT_EQ(read_file("out.txt"), "rest:\nsecond\nthird\n");
}

TEST(VzuProcesses, AMissingProgramShowsInTheChild) {
    dbg_set_allow_print(1);
    for (const char *command : {"no_such_program x", ""}) {
        process_handle *process;
        EXPECT_NE(reported_by([&] {
                      EXPECT_EQ(vzu_system(command, &process), vzu_success);
                      // The start itself succeeds, since execvp fails in the child. The failure
                      // shows in the exit status, where 2 is the value of ENOENT.
                      EXPECT_EQ(status_of(process), 2);
                  }).find("vzu_int_create_process : ***\n\texecvp () failed."),
                  std::string::npos);
    }
    dbg_set_allow_print(0);
}

TEST(VzuNames, NamesThatDoNotFitGetStandIns) {
    char name[300], small[4];
    EXPECT_EQ(vzu_get_user_name(name, sizeof name), 1);
    // One byte has room for the terminator alone, which leaves an empty string.
    EXPECT_EQ(vzu_get_user_name(small, 1), 0);
    EXPECT_STREQ(small, "");
    EXPECT_EQ(vzu_get_computer_name(name, sizeof name), 1);
    EXPECT_EQ(vzu_get_computer_name(small, 0), 0);
}
