// How a program that was started as a partner learns the ends of its channel: its process registers them in its
// environment before it becomes the program, which then asks for them. Both happen through a small structured text.
#pragma once
#include "files/channel/comm.h"

#include <string>

enum nsvc_request { nsvc_request_address, nsvc_register_address };

// Writes the text of a query. 0 when there is no such request or the buffer is too small, else 1.
int nsvc_format_query(const char *query_version, const char *caller_version, int process, const char *caller_name,
                      int request, const char *argument, char *buffer, int size);

// Answers a query. The answer is a comm_address: read by a registration, filled by a request, and untouched when that
// fails. authentication must be 0, and is the result.
enum nsvc_status { nsvc_ok = 0, nsvc_bad_arguments = 1, nsvc_failure = 5 };
int nsvc_query(int authentication, const char *query, comm_address *answer, int answer_size, int *status);

// What a query says about its caller, and its answer.
struct nsvc_context {
    std::string version, id, name;
    comm_address *answer;
    int answer_size;
};

// 0 on success, else 1.
int unix_nsvc_regppc_address(const nsvc_context *context); // of the process that the query names
int unix_nsvc_getppc_address(const nsvc_context *context); // of this process

// The first place of the pattern in the text from start to end, end included; null when there is none.
const char *scan_string_first_match(const char *start, const char *end, const char *pattern);
