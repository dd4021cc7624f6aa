/*
 * Joins two handles over the loopback address in a single thread and passes text both ways. The
 * listener must exist before the client connects, and the connection then waits in the queue of
 * the system until it is accepted. Each side flushes when it changes between reading and writing.
 */
#include "files/vzu/vzu_sockets.h"

#include <gtest/gtest.h>

#include <string>

TEST(VzuSockets, BothSidesWriteAndRead) {
    vzu_listener *listener;
    // Port 0 lets the system choose a free port, which comes back through the pointer and is
    // needed for connecting.
    int port = 0;
    ASSERT_EQ(vzu_socket(1, &port, &listener), vzu_success);
    EXPECT_GT(port, 0);
    constexpr int both_ways = vzu_for_reading | vzu_for_writing;
    vzu_handle *client, *server;
    ASSERT_EQ(vzu_connect("127.0.0.1", port, both_ways, vzu_text, 100, &client), vzu_success);
    ASSERT_EQ(vzu_accept(listener, both_ways, vzu_text, 100, &server), vzu_success);

    // Two questions at once: answering the first must not lose the second.
    EXPECT_EQ(vzu_fputs(client, "first?\r\nsecond?\r\n"), vzu_success);
    EXPECT_EQ(vzu_fflush(client), vzu_success);
    for (const std::string question : {"first?\n", "second?\n"}) {
        char line[20];
        EXPECT_EQ(vzu_fgets(server, line, sizeof line), vzu_success);
        EXPECT_EQ(line, question);
        // Both questions may already stand in the server's buffer here, so this flush must keep
        // the unread one. The line ends sent as \r\n are read as \n in text mode.
        EXPECT_EQ(vzu_fflush(server), vzu_success);
        EXPECT_EQ(vzu_fputs(server, line), vzu_success);
        EXPECT_EQ(vzu_fflush(server), vzu_success);
        EXPECT_EQ(vzu_fgets(client, line, sizeof line), vzu_success);
        EXPECT_EQ(line, question);
        EXPECT_EQ(vzu_fflush(client), vzu_success);
    }

    // Text that is too large for the buffer is waited for.
    const std::string text(150, 'x');
    // Three parts of 50 make 150 bytes against a buffer of 100, so one read has to go on over
    // several fillings.
    for (int part = 0; part < 3; part++) {
        vzu_fwrite(client, 50, text.data());
        vzu_fflush(client);
    }
    char received[150];
    int count;
    EXPECT_EQ(vzu_fread(server, sizeof received, &count, received), vzu_success);
    EXPECT_EQ(std::string(received, count), text);

    vzu_fclose(&client);
    EXPECT_EQ(vzu_fgetc(server, received), vzu_end_of_file);
    vzu_fclose(&server);
    EXPECT_EQ(vzu_socket_close(&listener), vzu_success);
    EXPECT_EQ(listener, nullptr);
    // With the listener closed nothing answers at the port. An unknown host has its own code and
    // leaves a null handle.
    EXPECT_NE(vzu_connect("127.0.0.1", port, both_ways, vzu_text, 100, &client), vzu_success);
    EXPECT_EQ(vzu_connect("no such host", port, both_ways, vzu_text, 100, &client), vzu_not_found);
    EXPECT_EQ(client, nullptr);
}
