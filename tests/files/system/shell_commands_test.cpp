/*
 * Checks how command lines are formatted, quoted, given to a shell and waited for.
 * kov_exec_command returns the raw wait status, while kov_system_call reports its own success and
 * hands the command's exit code back through a pointer. Many tests change PATH, because csh is
 * looked for there and another shell steps in when none is found. Files that the commands create
 * in a temporary directory show what has really run.
 */
#include "files/system/shell_commands.h"

#include "support/environment_setting.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <csignal>
#include <cstring>

namespace {

int exit_code_of(const char *command) {
    int exit_code = -7;
    // The command goes in as an argument of "%s", so percent signs in it reach the shell
    // unchanged. The starting value -7 shows whether a code was stored.
    EXPECT_EQ(kov_system_call(&exit_code, run_and_wait, "%s", command), 0);
    return exit_code;
}

bool appears(const char *name) {
    // The wait lasts about five seconds at most: 500 tries with 10 ms between them.
    for (int tries = 0; tries < 500; tries++, usleep(10000))
        if (std::filesystem::exists(name)) return true;
    return false;
}

} // namespace

TEST(ShellCommands, TheExitCodeOfTheCommandComesBack) {
    // A raw wait status has the exit code in its second byte, so 3 appears as 768.
    EXPECT_EQ(kov_exec_command(run_and_wait, "exit %d", 3), 3 << 8);
    EXPECT_EQ(exit_code_of("exit 3"), 3);
    EXPECT_EQ(exit_code_of("exit 127"), 127); // not to be taken for a shell that is missing
    const environment_setting without_csh("PATH", "/nowhere");
    EXPECT_EQ(exit_code_of("exit 4"), 4);
    // The leading dash must not make the command an option of the shell. It is a program that does
    // not exist, hence 127.
    EXPECT_EQ(exit_code_of("-x 2>/dev/null"), 127);
}

TEST(ShellCommands, ASignalThatEndsTheShellIsNoExitCode) {
    // $$ is the shell's own process number. A death by signal puts the signal's number into the
    // low bits of the raw status, without an exit code.
    EXPECT_EQ(kov_exec_command(run_and_wait, "kill -9 $$"), SIGKILL);
    EXPECT_EQ(exit_code_of("kill -9 $$"), 0);
}

TEST(ShellCommands, TheStatusArrivesWhateverTheProgramDoesWithItsChildren) {
    static int interrupts;
    // With SIGCHLD ignored the system discards the status of ended children, so a plain wait would
    // find nothing. The call has to get the status all the same and leave SIG_IGN in place, as is
    // checked below.
    const auto usual = std::signal(SIGCHLD, SIG_IGN);
    std::signal(SIGINT, [](int) { interrupts++; });
    EXPECT_EQ(exit_code_of(("kill -2 " + std::to_string(getpid()) + "; exit 5").c_str()), 5);
    EXPECT_EQ(interrupts, 0); // meant for the command
    std::raise(SIGINT);
    EXPECT_EQ(interrupts, 1);
    EXPECT_EQ(std::signal(SIGCHLD, usual), SIG_IGN);
    std::signal(SIGINT, SIG_DFL);
}

TEST(ShellCommands, NobodysShellInTheCurrentDirectoryRuns) {
    temporary_directory here;
    write_file("csh", "#!/bin/sh\ntouch ran\n");
    std::filesystem::permissions("csh", std::filesystem::perms::owner_all);
    // An empty entry in PATH means the current directory, just as "." does. The csh written above
    // would leave the file "ran".
    for (const char *directories : {".:/bin", ":/bin"}) {
        const environment_setting path("PATH", directories);
        EXPECT_EQ(exit_code_of("exit 6"), 6);
        EXPECT_FALSE(std::filesystem::exists("ran")) << directories;
    }
}

TEST(ShellCommands, NothingRunsWhenNoShellCanBeStarted) {
    temporary_directory here;
    // This csh is found and executable, but the system cannot run it. Unlike a PATH without any
    // csh, this gives an error and no other shell takes over.
    write_file("csh", "not a program");
    std::filesystem::permissions("csh", std::filesystem::perms::owner_all);
    const environment_setting only_here("PATH", here.path.c_str());
    int exit_code = -7;
    EXPECT_EQ(kov_exec_command(run_and_wait, "exit 0"), -1);
    EXPECT_EQ(kov_exec_command(run_in_background, "exit 0"), -1);
    EXPECT_EQ(kov_system_call(&exit_code, run_and_wait, "exit 3"), 100);
    EXPECT_EQ(exit_code, 0);
}

TEST(ShellCommands, ABackgroundCommandIsNotWaitedFor) {
    temporary_directory here;
    // The fourth field of the stat file is the parent's process number. The pause gives an
    // intermediate parent time to end, and the renaming makes "parent" appear with its contents
    // complete.
    const char *const tell_parent = "sleep 1; cut -d ' ' -f 4 /proc/$$/stat >draft; mv draft parent; exit 3";
    int exit_code = -7;
    EXPECT_EQ(kov_system_call(&exit_code, run_in_background, "%s", tell_parent), 0);
    EXPECT_THAT(names_in(), testing::IsEmpty());
    EXPECT_EQ(exit_code, 0);
    ASSERT_TRUE(appears("parent"));
    EXPECT_NE(read_file("parent"), std::to_string(getpid()) + "\n") << "somebody would have to wait for it";
}

TEST(ShellCommands, WhatDoesNotFitIsRefusedAndNotCut) {
    temporary_directory here;
    // The rest of the command has 8 characters, so 2038 times x make 2046 in all, which is
    // accepted. One more is refused with 100.
    const std::string fits(2046 - std::strlen("echo  >a"), 'x'), longer = fits + "x";
    int exit_code = -7;
    EXPECT_EQ(kov_system_call(&exit_code, run_and_wait, "echo %s >a", fits.c_str()), 0);
    EXPECT_EQ(read_file("a"), fits + "\n");
    EXPECT_EQ(kov_system_call(&exit_code, run_and_wait, "echo %s >b", longer.c_str()), 100);
    EXPECT_EQ(exit_code, -1);
    EXPECT_EQ(kov_exec_command(run_and_wait, "echo %s >b", std::string(512, 'x').c_str()), -1);
    EXPECT_EQ(kov_exec_command(run_and_wait, "echo >b; echo %d", "text"), -1); // a conversion that does not fit
    EXPECT_EQ(kov_exec_command(run_and_wait, nullptr), -1);
    // No refused command has run even in part, or there would be a file "b".
    EXPECT_EQ(names_in(), std::vector<std::string>{"a"});
}

TEST(ShellCommands, ATextAloneIsNoFormat) {
    temporary_directory here;
    // dcl_com takes the text literally, so %d asks for no argument.
    EXPECT_EQ(dcl_com("echo 100%d >100%"), 0);
    EXPECT_EQ(read_file("100%"), "100%d\n");
}

TEST(ShellCommands, QuotedNamesReachTheCommandAsTheyAre) {
    temporary_directory here;
    std::string name = "a";
    // Joined together, these pieces hold quotes, history marks, line ends, substitutions and
    // patterns. If any part escaped the quoting, a command could create "b", and the list of names
    // at the end would show it.
    for (const char *piece : {"'", "!", "\n", "\\", "$HOME", "`touch b`", "\"", " ;touch b\n", "\\!", "\\'", "\\\n",
                              "*", "~", "{a,b}", "größe", "\\"})
        name += piece;
    const auto write_and_read = [&](const std::string &text) {
        EXPECT_EQ(exit_code_of(("printf %s " + shell_quote(text.c_str()) + " >out").c_str()), 0);
        return read_file("out");
    };
    EXPECT_EQ(write_and_read(name), name);
    EXPECT_EQ(write_and_read(""), "");
    // The same quoting has to hold for the shell that steps in for csh, which treats "!"
    // differently.
    const environment_setting without_csh("PATH", "/nowhere");
    EXPECT_EQ(write_and_read(name), name);
    EXPECT_EQ(names_in(), std::vector<std::string>{"out"});
}

TEST(ShellCommands, HooksStandAroundEachCommand) {
    static std::vector<int> calls;
    const shell_hook remember = [](int value) { return calls.push_back(value), value; };
    EXPECT_EQ(set_dcl_com_start_func(remember), remember);
    set_dcl_com_end_func(remember);
    kov_exec_command(run_and_wait, "exit 2");
    set_dcl_com_start_func(nullptr);
    set_dcl_com_end_func(nullptr);
    kov_exec_command(run_and_wait, "exit 3");
    // The start hook gets 0 and the end hook the raw status, 512 for the exit code 2. The second
    // command adds nothing, as both hooks are gone by then.
    EXPECT_EQ(calls, (std::vector<int>{0, 2 << 8}));
    EXPECT_EQ(dcl_com_end_func(7), 7);
}

TEST(ShellCommands, WordsAreSplitAtBlanks) {
    char buffer[9];
    char *words[4];
    // "ls", "-l" and "ab" take 3 bytes each with their terminators, exactly the 9 of the buffer.
    // The fourth pointer is needed for the closing null.
    EXPECT_EQ(split_command_words("  ls  -l ab ", buffer, sizeof buffer, words, 4), 0);
    EXPECT_STREQ(words[0], "ls");
    EXPECT_STREQ(words[2], "ab");
    EXPECT_EQ(words[3], nullptr);
    EXPECT_EQ(split_command_words("ls -l abc", buffer, sizeof buffer, words, 4), -1); // the buffer is full
    // These words need just 8 bytes, but four words and the null need five pointers.
    EXPECT_EQ(split_command_words("a b c d", buffer, sizeof buffer, words, 4), -1);
}
