// A small application over RPC. Its server and its client offer the same functions, which can call each other to any
// depth, and die on the way.
#pragma once
#include "base/diagnostics.h"
#include "base/memory_blocks.h"
#include "files/rpc/rpc_calls.h"

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <string>

struct message {
    int number;
    char *text;
};

inline bool_t code_message(XDR *xdrs, void *record, int procedure) {
    if (procedure == 0) return true;
    const auto sent = static_cast<message *>(record);
    return xdr_int(xdrs, &sent->number) && xdr_string(xdrs, &sent->text, 1000);
}

enum calculator_function {
    double_it = 2,
    descend = 4,
    die,
    answer_nothing,
    call_back,
    kill_caller,
    run_out_of_memory,
    procedure_count
};

// The caller of the other side, whichever side this is.
using other_side = int (*)(int function, rpc_request *request, rpc_reply *reply);
inline int call_the_server(int function, rpc_request *request, rpc_reply *reply) {
    return call_server(0, get_server_progid(), function, request, reply, 1);
}
inline int call_the_client(int function, rpc_request *request, rpc_reply *reply) {
    return call_client(0, function, request, reply, 1);
}

struct outcome {
    int success;
    int number;
    std::string text;
};

template <other_side call> outcome ask(int function, int number, std::string text = "") {
    message sent = {number, text.data()};
    rpc_request request = {};
    request.procedure = function;
    request.arguments = &sent;
    rpc_reply reply = {};
    outcome result = {call(function, &request, &reply), 0, ""};
    if (const auto received = static_cast<message *>(reply.result)) {
        result.number = received->number;
        if (received->text) result.text = received->text;
        std::free(received->text);
        relmem(&reply.result);
    }
    return result;
}

inline rpc_reply *reply_with(int number, const std::string &text) {
    static std::string kept;
    static message sent;
    static rpc_reply reply;
    kept = text;
    sent = {number, kept.data()};
    reply = {0, 0, &sent};
    return &reply;
}
inline const message &arguments_of(const rpc_request *request) {
    return *static_cast<const message *>(request->arguments);
}

inline rpc_reply *double_message(rpc_request *request) {
    const auto &[number, text] = arguments_of(request);
    return reply_with(2 * number, std::string(text) + text);
}

// Lets the other side do the rest, and counts the steps that succeeded.
template <other_side call> rpc_reply *descend_further(rpc_request *request) {
    const auto &[number, text] = arguments_of(request);
    if (number == 0) return reply_with(0, "bottom");
    const outcome below = ask<call>(descend, number - 1, text);
    return reply_with(below.number + below.success, below.text);
}

// By the signal that the number says, if it says one.
inline rpc_reply *end_process(rpc_request *request) {
    if (arguments_of(request).number) raise(arguments_of(request).number);
    std::_Exit(0);
}
inline rpc_reply *reply_nothing(rpc_request *) {
    return nullptr;
}

// Calls the function of the other side that the number names, and replies with the outcome.
template <other_side call> rpc_reply *call_other_side(rpc_request *request) {
    const outcome result = ask<call>(arguments_of(request).number, 0, arguments_of(request).text);
    return reply_with(result.success, result.text);
}

// The text is its process id.
inline rpc_reply *kill_process(rpc_request *request) {
    kill(std::atoi(arguments_of(request).text), SIGKILL);
    return reply_with(0, "");
}

inline rpc_reply *exhaust_memory(rpc_request *) {
    error_break("Memory error.");
    return reply_with(0, "there was some left");
}

template <other_side call>
inline const rpc_procedure procedures[procedure_count] = {
    {},
    {},
    {double_message, {}},
    {},
    {descend_further<call>, {}},
    {end_process, {}},
    {reply_nothing, {}},
    {call_other_side<call>, {}},
    {kill_process, {}},
    {exhaust_memory, {}},
};

template <other_side call> rpc_settings calculator() {
    return {procedures<call>,
            procedure_count,
            {code_message, code_message, code_message, code_message},
            {sizeof(message), sizeof(message), sizeof(message), sizeof(message)}};
}

// What numbers look like on the wire: four bytes each, the most significant one first.
inline std::string words(std::initializer_list<unsigned> values) {
    std::string bytes;
    for (const unsigned value : values)
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes += static_cast<char>(value >> shift);
    return bytes;
}
