/*
 * Opens both ends of a pipe channel in one process and passes text between them, so no child has
 * to be started. Each test begins with a fresh spawner and child interface, and calls report
 * through one shared status, which has to be checked before the next call overwrites it. The tests
 * cover reading, writing, closing, waiting and the requests that are refused.
 */
#include "files/channel/comm.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <fcntl.h>
#include <functional>
#include <string>

namespace {

// The interfaces of both sides, in one process.
class Comm : public testing::Test {
protected:
    // The order matters: the addresses are taken from the channel before it is destroyed, and the
    // interfaces are opened from them afterwards. The descriptors therefore have to outlive the
    // channel.
    void SetUp() override {
        const int kind = comm_pipe;
        comm_channel *channel = comm_channel_create(&kind, &status);
        const comm_address_pair both = {&spawner_address, &child_address};
        comm_channel_to_address(channel, &both, &status);
        comm_channel_destroy(&channel, 0, 0, 0, nullptr, &status);
        spawner = comm_interface_open(&spawner_address, 0, 0, comm_read_and_write, &status);
        child = comm_interface_open(&child_address, 0, 0, comm_read_and_write, &status);
    }
    // A test may have closed the child already, which leaves a null pointer, so closing has to
    // accept that.
    void TearDown() override {
        comm_interface_close(&spawner, 0, 0, 0, &status);
        comm_interface_close(&child, 0, 0, 0, &status);
    }

    int write(comm_interface *interface, const char *text) {
        int count;
        comm_stream_blocking_write(interface, text, std::char_traits<char>::length(text), &count, &status);
        return count;
    }
    std::string read(comm_interface *interface) {
        char text[100];
        int count;
        comm_stream_blocking_read(interface, text, sizeof text, &count, &status);
        // A negative count is a failure and zero is the end of the input. They are kept apart as
        // "failed" and an empty string.
        return count < 0 ? "failed" : std::string(text, count);
    }

    comm_address spawner_address, child_address;
    comm_interface *spawner, *child;
    comm_status status;
};

} // namespace

TEST_F(Comm, EachSideReadsWhatTheOtherWrites) {
    EXPECT_EQ(write(spawner, "there"), 5);
    // What the spawner writes doesn't come back to it, as there is one pipe for each direction.
    EXPECT_EQ(comm_input_available(spawner, &status), 0);
    EXPECT_EQ(comm_input_available(child, &status), 1);
    EXPECT_EQ(read(child), "there");
    EXPECT_EQ(write(child, "back"), 4);
    EXPECT_EQ(read(spawner), "back");
}

TEST_F(Comm, AClosedSideIsTheEndOfTheInputAndABrokenPipe) {
    write(child, "last words");
    comm_interface_close(&child, 0, 0, 0, &status);
    EXPECT_EQ(child, nullptr);
    // Text written before the close can still be read. Only then does the end show, as an empty
    // read with an ok status.
    EXPECT_EQ(read(spawner), "last words");
    EXPECT_EQ(read(spawner), "");
    EXPECT_EQ(status.code, comm_ok);
    // Writing to a pipe without a reader raises SIGPIPE, which ends a process by default. The
    // signal has to be held off for the call to return -1 with EPIPE.
    EXPECT_EQ(write(spawner, "x"), -1);
    EXPECT_EQ(status.code, comm_system_error);
    EXPECT_EQ(status.saved_errno, EPIPE);
}

TEST_F(Comm, AnInterfaceOfOneDirectionClosesItsOtherEnd) {
    // Remembered as a number, because the reader opened next shares the descriptors of this child
    // and closes the one for writing.
    const int unneeded = child->write_descriptor;
    comm_interface *reader = comm_interface_open(&child_address, 0, 0, comm_read_only, &status);
    EXPECT_EQ(child_address.second.write, -1);
    EXPECT_EQ(fcntl(unneeded, F_GETFD), -1);
    write(spawner, "x");
    EXPECT_EQ(read(reader), "x");
    EXPECT_EQ(write(reader, "x"), -1);
    EXPECT_EQ(status.code, comm_invalid_argument);
    // Otherwise the teardown would close the same numbers again, and by then they could belong to
    // other files.
    child->read_descriptor = child->write_descriptor = -1; // they were those of the reader
    comm_interface_close(&reader, 0, 0, 0, &status);
}

TEST_F(Comm, AWaitFindsTheInterfacesThatAreReady) {
    write(spawner, "x");
    comm_interface *const all[] = {spawner, child};
    const timeval at_once = {0, 0};
    // The 7s are neither answer, so a 0 afterwards proves that the entry was written.
    int can_read[] = {7, 7}, can_write[] = {7, 7};
    comm_wait_for_ready_desc(2, all, can_read, 2, all, can_write, 0, nullptr, nullptr, &at_once, &status);
    EXPECT_EQ(status.code, comm_ok);
    EXPECT_EQ(can_read[0], 0);
    EXPECT_EQ(can_read[1], 1);
    EXPECT_EQ(can_write[0] + can_write[1], 2);
    // A null timeout waits without limit. It returns here because the x is still unread.
    comm_wait_for_ready_desc(2, all, can_read, 0, nullptr, nullptr, 0, nullptr, nullptr, nullptr, &status);
    EXPECT_EQ(can_read[1], 1);
}

TEST_F(Comm, WhatCannotBeServedIsRefused) {
    const auto create = [&](int kind) { EXPECT_EQ(comm_channel_create(&kind, &status), nullptr); };
    const auto open = [&](int second_mode, int direction) {
        EXPECT_EQ(comm_interface_open(&child_address, 0, second_mode, direction, &status), nullptr);
    };
    const auto wait = [&](int readers, comm_interface *reader, int exceptions) {
        int ready;
        const timeval at_once = {0, 0};
        comm_wait_for_ready_desc(readers, &reader, &ready, 0, nullptr, nullptr, exceptions, &child, &ready, &at_once,
                                 &status);
    };
    // A copy, so that the bad descriptor doesn't get into the child that the teardown closes. The
    // number is far above those a test process normally has open.
    comm_interface stale = *child;
    stale.read_descriptor = 0xfff0;
    // The requests are stored and run only in the loop below, so each status is checked right
    // after the call that set it.
    const struct {
        const char *what;
        std::function<void()> request;
        int code;
    } cases[] = {
        {"a kind to come", [&] { create(3); }, comm_not_implemented},
        {"no kind", [&] { create(7); }, comm_invalid_argument},
        {"a mode that pipes don't know", [&] { open(1, comm_read_only); }, comm_not_implemented},
        {"no direction", [&] { open(0, 3); }, comm_invalid_argument},
        {"nothing to wait for", [&] { wait(0, nullptr, 0); }, comm_invalid_argument},
        {"a list with a gap", [&] { wait(1, nullptr, 0); }, comm_invalid_argument},
        {"exceptions", [&] { wait(1, child, 1); }, comm_not_implemented},
        {"a descriptor that is not open", [&] { wait(1, &stale, 0); }, comm_system_error},
    };
    for (const auto &[what, request, code] : cases) {
        request();
        EXPECT_EQ(status.code, code) << what;
    }
}
