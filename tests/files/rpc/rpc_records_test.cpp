#include "files/rpc/rpc_records.h"

#include "calculator.h"
#include "files/rpc/rpc_setup.h"

#include <gmock/gmock.h>

namespace {

template <class Record> std::string encoded(bool_t (*coder)(XDR *, Record *), Record record) {
    char bytes[400];
    XDR encoder;
    xdrmem_create(&encoder, bytes, sizeof bytes, XDR_ENCODE);
    return coder(&encoder, &record) ? std::string(bytes, xdr_getpos(&encoder)) : "refused";
}

class RpcRecords : public testing::Test {
protected:
    RpcRecords() { setup_clientside_rpc(2, calculator<call_the_server>()); }

    char host[4] = "box", text[3] = "hi";
    message sent = {7, text};
    rpc_request request = {{host, 5, 1, rpc_word(2, 1), 1}, rpc_word(2, double_it), 9, &sent, {}, false};
};

const std::string header = words({3}) + std::string("box\0", 4) + words({5, 1, 0x20001, 1});
const std::string hi = words({7, 2}) + std::string("hi\0\0", 4);

} // namespace

TEST_F(RpcRecords, HaveTheirLayoutOnTheWire) {
    EXPECT_EQ(encoded(xdr_client_to_server_in, request), header + words({0x20002, 9}) + hi);
    EXPECT_EQ(encoded(xdr_server_to_client_in, request), header + words({0x20002}) + hi);

    const int word = rpc_word(2, double_it);
    EXPECT_EQ(encoded(xdr_client_to_server_out, {rpc_result_follows, word, &sent}), words({0, 0x20002}) + hi);
    EXPECT_EQ(encoded(xdr_server_to_client_out, {rpc_result_follows, word, &sent}), words({0, 0x20002}) + hi);
    EXPECT_EQ(encoded(xdr_client_to_server_out, {rpc_accepted, rpc_word(2, 0), nullptr}), words({1, 0x20000}));
    EXPECT_EQ(encoded(xdr_server_to_client_out, {rpc_failed, rpc_word(2, 0), nullptr}), words({2}));
}

TEST_F(RpcRecords, AreTakenOnlyWhereTheyFit) {
    const struct {
        std::string bytes;
        bool is_taken;
    } replies[] = {
        {words({0, 0x20002}) + hi, true},      {words({1, 0x20000}), true},
        {words({0, 0x20000}), false},          // a result that is none
        {words({0, 0x20004}) + hi, false},     // of another procedure
        {words({0, 0x10002}) + hi, false},     // of another channel
        {words({3, 0x20002}) + hi, false},     // no status
        {words({0, 0x20002, 7, 1001}), false}, // too long
        {words({0, 0x20002, 7, ~0u}), false},  {words({0, 0x20002}), false},
    };
    for (const auto &[bytes, is_taken] : replies) {
        message received = {};
        rpc_reply reply = {0, rpc_word(2, double_it), &received};
        XDR decoder;
        xdrmem_create(&decoder, const_cast<char *>(bytes.data()), bytes.size(), XDR_DECODE);
        EXPECT_EQ(xdr_client_to_server_out(&decoder, &reply) != 0, is_taken) << testing::PrintToString(bytes);
        std::free(received.text);
    }
}
