// The program as the help window of a modeller, which has started it and sends it requests over the partner channel:
//     "!kov!file@open!file@!"   the page that explains a button, by its key or else by another one
//     "!kov!search!"            the search dialog, or with "help" the manual
// The first word names the product.
#pragma once
#include <string>
#include <string_view>
#include <vector>

int lmx_init_daemon(); // 1 when a modeller has started the program
int lmx_get_server_mode();

int setup_reference_timeout_CB(); // begins to look for requests

// The fields between the exclamation marks, without empty ones.
struct lmx_request {
    enum { unknown, reference, mode } kind = unknown;
    std::vector<std::string> fields;
};
lmx_request parse_request(std::string_view text);
